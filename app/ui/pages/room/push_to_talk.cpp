#include "ui/pages/room/push_to_talk.h"

#include "core/utils/window_activity.h"
#include "ui/widgets/room/room_action.h"
#include "ui/widgets/shell/desktop_pip.h"

#ifdef GDK_WINDOWING_X11
#include <gdk/gdkx.h>
#endif

using namespace ui;

namespace app {

constexpr int kFromTop = 12;
constexpr std::chrono::milliseconds kLongerThanABlank{500}, kToTheNextBlank{2000};

static bool isField(GtkWidget* widget) { return GTK_IS_EDITABLE(widget) || GTK_IS_TEXT_VIEW(widget); }

/// Also while another program holds the keyboard. Elsewhere than on X11 nobody can tell.
static bool isDown(guint16 key) {
#ifdef GDK_WINDOWING_X11
  GdkDisplay* display = gdk_display_get_default();
  char keys[32] = {};
  if (GDK_IS_X11_DISPLAY(display)) XQueryKeymap(GDK_DISPLAY_XDISPLAY(display), keys);
  return keys[key / 8] >> key % 8 & 1;
#else
  return false;
#endif
}

PushToTalk::PushToTalk(El page) {
  setRoot(page);
  on(root(), "map", [this] { listenTo(gtk_widget_get_toplevel(root())); });
  // The release of the key goes to another window then.
  watch(root(), windowActiveProvider(), [this](bool active) {
    if (!active) release();
  });
  watch(root(), room_, [this](const RoomState& room) {
    if (std::exchange(wasOn_, room.microphoneWanted) && !wasOn_) sign_.hide();  // as when a host mutes
  });
}

/// The next meeting begins as silent as this one was.
PushToTalk::~PushToTalk() {
  release();
  stopListening();
}

/// The window gets its keys before the button that has the keyboard, which Space would press.
void PushToTalk::listenTo(GtkWidget* window) {
  stopListening();
  window_ = WidgetMark(window);
  for (const char* signal : {"key-press-event", "key-release-event"})
    g_signal_connect(window, signal, G_CALLBACK(onKey), this);
  g_signal_connect(window, "set-focus", G_CALLBACK(onFocus), this);
  g_signal_connect_swapped(window, "notify::is-active", G_CALLBACK(+[](PushToTalk* self) { self->lookAtKey(); }), this);
}

void PushToTalk::stopListening() {
  if (GtkWidget* window = window_.get()) g_signal_handlers_disconnect_by_data(window, this);
}

gboolean PushToTalk::onKey(GtkWidget*, GdkEventKey* key, gpointer self) {
  auto* talk = static_cast<PushToTalk*>(self);
  if (key->keyval != GDK_KEY_space) {
    if (g_unichar_isgraph(gdk_keyval_to_unicode(key->keyval))) talk->typing_.start(kToTheNextBlank, [] {});
    return FALSE;
  }
  talk->key_ = key->hardware_keycode;
  return key->type == GDK_KEY_PRESS ? talk->press() : talk->release();
}

void PushToTalk::onFocus(GtkWidget* window, GtkWidget*, gpointer self) {
  const std::unique_ptr<GdkEvent, decltype(&gdk_event_free)> cause(gtk_get_current_event(), gdk_event_free);
  guint pressed = 0;
  const bool isByUser =
      cause && (gdk_event_get_keyval(cause.get(), &pressed) || gdk_event_get_button(cause.get(), &pressed));
  bool& interrupted = static_cast<PushToTalk*>(self)->interrupted_;
  interrupted = !isByUser && (interrupted || isField(focusOf(window)));
}

/// Whether a key is for the page, and not for a text field, or for a menu or a question above the page.
bool PushToTalk::isForPage() const {
  GtkWidget* focus = focusOf(root());
  if (isField(focus)) return false;
  return !focus || focus == root().operator GtkWidget*() || gtk_widget_is_ancestor(focus, root());
}

bool PushToTalk::press() {
  if (desktopPipProvider()->state()) return false;  // the window manager gives it the keyboard when other windows go
  if (held_ || holding_.running()) return true;     // a held key is pressed again and again
  if ((interrupted_ || typing_.running()) && isForPage()) {
    holding_.start(kLongerThanABlank, [this] { interrupted_ = false, typing_.stop(), press(); });
    return true;
  }
  if (!room_->state().isLive() || !isForPage() || room_->state().microphoneWanted) return false;
  held_ = true;
  spawn(turnOnMicrophone(*this));  // or tells why not
  talking_ = room_->state().microphoneWanted;
  if (!talking_) return true;
  const El sign = row(8, {icon("mic-fill", 16), text(texts.room_pushToTalkOnAir)})
                      .css("on-air")
                      .id("on-air")
                      .role(ATK_ROLE_NOTIFICATION);
  const auto place = [](Size window, El content) -> Rect {
    const Size size = measure(content, window.width);
    return {(window.width - size.width) / 2, kFromTop, size.width, size.height};
  };
  sign_.show(root(), {.content = sign, .place = place}, std::nullopt);
  return true;
}

/// The desktop holds the keyboard while the volume key is down, and gets the release of Space then.
void PushToTalk::lookAtKey() {
  if (!held_ && !holding_.running()) return;
  if (!isDown(key_))
    release();
  else
    looking_.start(std::chrono::milliseconds(50), [this] { lookAtKey(); });
}

bool PushToTalk::release() {
  holding_.stop();
  held_ = false;
  if (!std::exchange(talking_, false)) return false;
  sign_.hide();
  spawn(media_->setMicrophoneEnabled(false));
  return true;
}

}  // namespace app
