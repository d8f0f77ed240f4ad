/*
 * Draws a sliding switch on a GTK toggle button, which holds the value. Its "toggled" signal turns
 * the drawn face, and calls back unless setValue() caused it. switchRow() passes presses on a
 * whole row to the toggle, and appSwitchListTile() builds such a row with its texts.
 */
#include "ui/widgets/common/app_switch.h"

#include "toolkit/widgets/presses.h"
#include "ui/theme/app_colors.h"
#include "ui/widgets/common/switch_row.h"

using namespace ui;

namespace app {

namespace {

constexpr double kWidth = 30, kThumb = 16.154, kTrackWidth = 25.385, kTrackHeight = 9.231;

struct Rgb {
  double red, green, blue;
  // Each channel has eight bits and is scaled to between 0 and 1: 0x66 is 102, which gives 0.4.
  explicit Rgb(Color color)
      : red((color >> 16 & 255) / 255.0), green((color >> 8 & 255) / 255.0), blue((color & 255) / 255.0) {}
  // A part of 0 gives this colour, 1 gives the other.
  Rgb towards(const Rgb& other, double part) const {
    Rgb mixed = *this;
    mixed.red += (other.red - red) * part;
    mixed.green += (other.green - green) * part;
    mixed.blue += (other.blue - blue) * part;
    return mixed;
  }
};

/// Track and thumb slide in opposite directions.
class Face : public Custom {
 public:
  explicit Face(bool on) : on_(root(), on) { root().align(kCenter, kCenter); }
  Size minimum() const override { return {int(kWidth), 16}; }
  void turn(bool on) { on_.moveTo(on); }
  void draw(cairo_t* cr, Size size) override {
    // Mirrors the drawing, so that the sums below need to know only one direction.
    if (rtl()) {
      cairo_translate(cr, size.width, 0);
      cairo_scale(cr, -1, 1);
    }
    const double on = on_.value(), middle = size.height / 2.0;
    const Rgb white(0xFFFFFF), primary(AppColors::primary());
    const auto fill = [&](const Rgb& color) {
      cairo_set_source_rgb(cr, color.red, color.green, color.blue);
      cairo_fill(cr);
    };
    // Off, the track starts at 4.615 and the thumb's centre is at 8.077; on, they are at 0 and
    // 21.923.
    roundedPath(cr, (kWidth - kTrackWidth) * (1 - on), middle - kTrackHeight / 2, kTrackWidth, kTrackHeight,
                kTrackHeight / 2);
    fill(Rgb(0x66686A).towards(primary.towards(white, 0.435), on));
    cairo_arc(cr, kThumb / 2 + (kWidth - kThumb) * on, middle, kThumb / 2, 0, 2 * G_PI);
    fill(Rgb(0xC4C4C4).towards(primary, on));
  }

 private:
  Animated on_;
};

}  // namespace

AppSwitch::AppSwitch(const std::string& name, bool value, std::function<void(bool)> onChanged) {
  const El toggle = ui::toggle(gtk_toggle_button_new());  // brings focus, keyboard and accessibility
  auto* face = new Face(value);
  // Set before the handler is connected, so the first value does not call back.
  gtk_toggle_button_set_active(toggle.as<GtkToggleButton>(), value);
  setRoot(toggle.add(face->root()).label(name).css("switch").align(kEnd, kCenter).enabled(onChanged != nullptr));
  on(toggle, "toggled", [this, face, onChanged = std::move(onChanged)] {
    face->turn(this->value());
    if (!silent_) onChanged(this->value());
  });
}

void AppSwitch::setValue(bool value) {
  // GTK sends "toggled" from within the call below, so the flag need only last that long. The face
  // turns all the same.
  silent_ = true;
  gtk_toggle_button_set_active(root().as<GtkToggleButton>(), value);
  silent_ = false;
}

El switchRow(El content, El toggle) {
  const El row = El(gtk_event_box_new()).add(content);
  GtkGesture* press = onPress(row, [toggle](GtkWidget*) {
    // gtk_button_clicked() does not itself look at whether the button is enabled, so a disabled
    // switch would turn without this check.
    if (gtk_widget_is_sensitive(toggle)) gtk_button_clicked(toggle.as<GtkButton>());
  });
  // It is for the switch, and ends no typing.
  on(press, "drag-begin", [press] { gtk_gesture_set_state(press, GTK_EVENT_SEQUENCE_CLAIMED); });
  return row;
}

El appSwitchListTile(const std::string& title, const std::string& subtitle, bool value,
                     std::function<void(bool)> onChanged) {
  // Read before onChanged is moved into the switch.
  const bool active = onChanged != nullptr;
  auto* toggle = new AppSwitch(title, value, std::move(onChanged));
  const El texts = column(2, {text(title, "tile-title")}).expand().align(kFill, kCenter);
  if (!subtitle.empty()) texts.add(paragraph(subtitle, "tile-subtitle"));
  return switchRow(row(16, {texts, toggle->root()}), toggle->root()).css("tile").css("active", active);
}

}  // namespace app
