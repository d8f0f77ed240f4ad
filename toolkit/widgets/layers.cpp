#include "toolkit/widgets/layers.h"

#include "toolkit/widgets/layout.h"

namespace ui {

constexpr int kShadow = 24;  // the margin of .modal and .menu in app.css

Layers::Layers() {
  setRoot(El(gtk_overlay_new()).css("app"));
  auto place = +[](GtkOverlay*, GtkWidget* child, GdkRectangle* result, Layers* self) -> gboolean {
    return self->place(child, result);
  };
  g_signal_connect(root(), "get-child-position", G_CALLBACK(place), this);
  on(root(), "size-allocate", [this] {
    const bool narrow = gtk_widget_get_allocated_width(root()) < layout::kNarrow;
    if (narrow != std::exchange(narrow_, narrow)) app::spawn(adapt());
  });
}

app::Task<void> Layers::adapt() {
  co_await app::sleepFor(0ms);  // a style change during size-allocate would lose its resize
  for (const Layer& layer : layers_) {
    if (layer.kind == Kind::Modal) setClass(gtk_bin_get_child(GTK_BIN(layer.surface)), "sheet", narrow_);
  }
}

Layers& Layers::of(GtkWidget* widget) {
  GtkWidget* overlay = gtk_bin_get_child(GTK_BIN(gtk_widget_get_toplevel(widget)));
  return *static_cast<Layers*>(g_object_get_data(G_OBJECT(overlay), "component"));
}

void Layers::setPage(El page) {
  if (GtkWidget* old = gtk_bin_get_child(GTK_BIN(root()))) gtk_widget_destroy(old);
  gtk_container_add(GTK_CONTAINER(root()), page);
  gtk_widget_show_all(page);
}

int Layers::open(Kind kind, El content, GtkWidget* anchor, std::function<void()> dismiss) {
  GtkWidget* focus = gtk_window_get_focus(GTK_WINDOW(gtk_widget_get_toplevel(root())));
  Layer layer{++lastId_, kind, nullptr, nullptr, anchor, focus, dismiss};
  if (focus) g_object_ref(focus);
  if (kind != Kind::Toast) {
    layer.barrier = gtk_event_box_new();
    El(layer.barrier).css(kind == Kind::Modal ? "barrier" : "barrier clear");
    onEvent(layer.barrier, "button-press-event", [dismiss](GdkEvent*) { return dismiss(), true; });
    gtk_overlay_add_overlay(GTK_OVERLAY(root()), layer.barrier);
  }
  layer.surface = gtk_event_box_new();
  onEvent(layer.surface, "button-press-event", [surface = layer.surface, dismiss](GdkEvent* e) {
    GtkAllocation card;  // the shadow around the card belongs to the outside
    gtk_widget_get_allocation(gtk_bin_get_child(GTK_BIN(surface)), &card);
    const GdkRectangle inside{kShadow, kShadow, card.width - 2 * kShadow, card.height - 2 * kShadow};
    const GdkRectangle point{int(e->button.x), int(e->button.y), 1, 1};
    if (dismiss && !gdk_rectangle_intersect(&inside, &point, nullptr)) dismiss();
    return true;
  });
  const char* classes[] = {"modal", "menu", "toast"};
  gtk_container_add(GTK_CONTAINER(layer.surface), content.css(classes[int(kind)]));
  if (kind == Kind::Modal) setClass(content, "sheet", narrow_);
  layers_.push_back(layer);
  gtk_overlay_add_overlay(GTK_OVERLAY(root()), layer.surface);
  if (layer.barrier) gtk_widget_show_all(layer.barrier);
  gtk_widget_show_all(layer.surface);
  if (kind != Kind::Toast) gtk_widget_child_focus(layer.surface, GTK_DIR_TAB_FORWARD);
  return layer.id;
}

std::function<void()> Layers::closeNext() {
  return [this, id = lastId_ + 1, alive = lifetime()] {
    if (*alive) close(id);
  };
}

void Layers::close(int id) {
  const auto found = std::find_if(layers_.begin(), layers_.end(), [id](auto& l) { return l.id == id; });
  if (found == layers_.end() || found->closing) return;
  found->closing = true;  // stays in place while it fades out
  const Layer layer = *found;
  if (layer.previousFocus) {
    if (layer.kind != Kind::Toast && gtk_widget_get_mapped(layer.previousFocus)) {
      gtk_widget_grab_focus(layer.previousFocus);
    }
    g_object_unref(layer.previousFocus);
  }
  app::spawn(removeAfterTransition(layer));
}

app::Task<void> Layers::removeAfterTransition(Layer layer) {
  for (GtkWidget* widget : {layer.surface, layer.barrier}) {
    if (widget) gtk_widget_set_sensitive(widget, FALSE), setClass(widget, "closing", true);
  }
  co_await app::sleepFor(kTransition);
  gtk_widget_destroy(layer.surface);
  if (layer.barrier) gtk_widget_destroy(layer.barrier);
  std::erase_if(layers_, [&](auto& l) { return l.id == layer.id; });
}

bool Layers::place(GtkWidget* surface, GdkRectangle* result) {
  const int width = gtk_widget_get_allocated_width(root());
  const int height = gtk_widget_get_allocated_height(root());
  const auto layer = std::find_if(layers_.begin(), layers_.end(),
                                  [&](auto& l) { return l.surface == surface; });
  if (layer == layers_.end()) return false;  // a barrier: fills the window
  const bool sheet = layer->kind == Kind::Modal && narrow_;
  const int shadow = sheet || layer->kind == Kind::Toast ? 0 : kShadow;
  int wide = 0, tall = 0;
  gtk_widget_get_preferred_width(surface, nullptr, &wide);
  if (layer->kind == Kind::Modal) {
    wide = sheet ? width : layout::dialog(width, height, wide - 2 * shadow, 0).width + 2 * shadow;
  }
  gtk_widget_get_preferred_height_for_width(surface, wide, nullptr, &tall);
  wide -= 2 * shadow, tall -= 2 * shadow;
  layout::Rect rect{(width - wide) / 2, height - tall - 96, wide, tall};  // a toast
  if (layer->kind == Kind::Modal) {
    rect = sheet ? layout::bottomSheet(width, height, tall) : layout::dialog(width, height, wide, tall);
  } else if (layer->kind == Kind::Menu) {
    layout::Rect anchor{0, 0, gtk_widget_get_allocated_width(layer->anchor),
                        gtk_widget_get_allocated_height(layer->anchor)};
    gtk_widget_translate_coordinates(layer->anchor, root(), 0, 0, &anchor.x, &anchor.y);
    const bool rtl = gtk_widget_get_direction(root()) == GTK_TEXT_DIR_RTL;
    rect = layout::menu(width, height, anchor, wide, tall, rtl);
  }
  *result = {rect.x - shadow, rect.y - shadow, rect.width + 2 * shadow, rect.height + 2 * shadow};
  return true;
}

bool Layers::handleKey(const GdkEventKey& key) {
  const auto top = std::find_if(layers_.rbegin(), layers_.rend(),
                                [](auto& l) { return l.kind != Kind::Toast && !l.closing; });
  if (top == layers_.rend()) return false;
  if (key.keyval == GDK_KEY_Escape) return top->dismiss(), true;
  const bool back = key.keyval == GDK_KEY_ISO_Left_Tab;
  if (key.keyval != GDK_KEY_Tab && !back) return false;
  const auto direction = back ? GTK_DIR_TAB_BACKWARD : GTK_DIR_TAB_FORWARD;
  GtkWidget* surface = top->surface;  // Tab stays inside the top layer
  if (!gtk_widget_child_focus(surface, direction)) gtk_widget_child_focus(surface, direction);
  return true;
}

app::Future<std::optional<bool>> showConfirm(GtkWidget* context, const Confirm& options) {
  return showModal<bool>(context, [&](Close<bool> close) {
    const char* style = options.destructive ? "filled danger" : "filled";
    El buttons = row(12, {button(options.cancel, "quiet", [close] { close(false); }).id("cancel"),
                         button(options.accept, style, [close] { close(true); }).id("accept")});
    return column(0, {text(options.title, "title"), paragraph(options.message, "body secondary"), buttons.align(GTK_ALIGN_END)}).css("confirm");
  });
}

app::Future<std::optional<int>> showMenu(GtkWidget* anchor, const std::vector<MenuItem>& items) {
  auto& layers = Layers::of(anchor);
  app::Completer<std::optional<int>> answer;
  Close<int> close = [answer, closeLayer = layers.closeNext()](std::optional<int> choice) {
    answer.complete(choice);
    closeLayer();
  };
  El list = column(0);
  for (int i = 0; i < int(items.size()); ++i) {
    const auto& [iconName, caption, destructive] = items[i];
    list.add(pressable(row(12, {icon(iconName.c_str(), 20), text(caption)}), caption,
                       destructive ? "menu-item danger" : "menu-item", [close, i] { close(i); }));
  }
  layers.open(Layers::Kind::Menu, list, anchor, [close] { close(std::nullopt); });
  return answer.future();
}

static app::Task<void> toast(Layers& layers, std::string message) {
  const int id = layers.open(Layers::Kind::Toast, row(12, {icon("check", 20), text(message)}),
                             nullptr, nullptr);
  co_await app::sleepFor(3s);
  layers.close(id);
}
void showToast(GtkWidget* context, const std::string& message) {
  app::spawn(toast(Layers::of(context), message));
}

}  // namespace ui
