#include "toolkit/widgets/drawn_once.h"

#include "toolkit/widgets/component.h"

namespace ui {

namespace {

class DrawnOnce : public Component {
 public:
  explicit DrawnOnce(El content) : content_(content) {
    setRoot(El(gtk_event_box_new()).add(content));
    on(root(), "realize", [this] { listen(gtk_widget_get_window(root())); });
    on(root(), "unmap", [this] { picture_.reset(); });  // GTK doesn't tell of changes in what is hidden
    on(root(), "notify::scale-factor", [this] { picture_.reset(); });
    const auto paint = +[](GtkWidget*, cairo_t* cr, gpointer self) -> gboolean {
      static_cast<DrawnOnce*>(self)->paint(cr);
      return TRUE;  // instead of the content
    };
    g_signal_connect(root(), "draw", G_CALLBACK(paint), this);
  }

 private:
  /// Hears when anything in the content is to be redrawn. GDK tells a window of that, but not of what lies below it.
  void listen(GdkWindow* window) {
    gdk_window_set_pass_through(window, TRUE);
    g_object_set_data(G_OBJECT(window), "drawn-once", this);
    gdk_window_set_invalidate_handler(window, [](GdkWindow* window, cairo_region_t*) {
      static_cast<DrawnOnce*>(g_object_get_data(G_OBJECT(window), "drawn-once"))->picture_.reset();
    });
  }

  void paint(cairo_t* cr) {
    auto picture = picture_;
    if (!picture) {
      // Kept before it is drawn: what changes meanwhile is drawn next time.
      picture_ = picture = {gdk_window_create_similar_surface(gtk_widget_get_window(root()), CAIRO_CONTENT_COLOR_ALPHA,
                                                              gtk_widget_get_allocated_width(root()),
                                                              gtk_widget_get_allocated_height(root())),
                            cairo_surface_destroy};
      cairo_t* content = cairo_create(picture.get());
      gtk_container_propagate_draw(root().as<GtkContainer>(), content_, content);
      cairo_destroy(content);
    }
    cairo_set_source_surface(cr, picture.get(), 0, 0);
    cairo_paint(cr);
  }

  El content_;
  std::shared_ptr<cairo_surface_t> picture_;
};

}  // namespace

El drawnOnce(El content) { return make<DrawnOnce>(content); }

}  // namespace ui
