#include "app.h"

#include "core/utils/window_activity.h"
#include "l10n/texts.h"
#include "media/devices.h"
#include "providers/auth/profile_sync.h"
#include "providers/meetings/meeting_rooms_provider.h"
#include "providers/plan_limits_provider.h"
#include "providers/server_config_provider.h"
#include "providers/websocket_keepalive_provider.h"
#include "services/host_services.h"
#include "ui/widgets/common/common.h"

namespace app {

ZunaroApp::ZunaroApp(const ModuleHost& host)
    : hostServices_(hostServicesProvider.replace([messenger = host.messenger] { return messenger; })) {
  GtkWidget* window = GTK_WIDGET(host.window);
  applyLanguage();
  openLink(host.arguments);
  auto* pages = new RootView;
  setPage(dismissKeyboardOnTapOutside(pages->root()));
  listenForBack(window);  // first: a dialog keeps all keys to itself
  gtk_container_add(GTK_CONTAINER(window), root());
  gtk_widget_show_all(root());
  pip_->manage(host.window);
  spawn(askService());

  const auto openLater = [this](std::string, Value arguments) { return openLink(std::move(arguments)); };
  laterStarts_ = host.messenger->handle(kLaunchChannel, openLater);
  // Later, because the control that changes the language is on one of these pages.
  languageChanges_ = localeProvider()->listen([this, pages](const auto&) {
    rebuildSoon_.start(std::chrono::milliseconds(0), [this, pages] {
      applyLanguage();
      pages->rebuild();
    });
  });
  ui::onEvent(window, "delete-event", [close = ui::Action([this] { return closeWindow(); })](GdkEvent*) {
    close();
    return true;
  });
  ui::on(window, "notify::is-active", [this, window] {
    lostKeyboard_ = SleeplessClock::now();
    followActivity(GTK_WINDOW(window));
  });
  ui::onEvent(window, "window-state-event", [](GdkEvent* event) {
    windowHiddenProvider()->set(event->window_state.new_window_state & GDK_WINDOW_STATE_ICONIFIED);
    return false;
  });
}

void ZunaroApp::openLink(const std::vector<std::string>& arguments) {
  const auto link = linkAmong(arguments);
  const auto location = link ? locationOfLink(*link) : std::nullopt;
  if (location && handledLinks_.add(*link)) follow(*location);
}

/// Of many links in quick succession only the last one counts, as each would build its page.
void ZunaroApp::follow(const std::string& location) {
  nextLocation_ = location;
  if (linkPause_.running()) return;
  // The page is new each time: somebody who comes back to a link wants to join, and not the form that they left.
  router_->go(std::exchange(nextLocation_, ""), ValueMap{{"followed", double(g_get_monotonic_time())}});
  linkPause_.start(std::chrono::milliseconds(100), [this] {
    if (!nextLocation_.empty()) follow(nextLocation_);
  });
}

Task<MethodReply> ZunaroApp::openLink(Value arguments) {
  std::vector<std::string> words;
  for (const Value& word : *arguments.as<ValueList>()) words.push_back(*word.as<std::string>());
  openLink(words);
  co_return Value();
}

/// Learns what the service offers and which versions it supports, and listens to it from then on.
Task<void> ZunaroApp::askService() {
  co_await ui::painted(root());
  media::prepareDevices();
  serverConfigProvider();
  planLimitsProvider();
  webSocketKeepAliveProvider();
  profileSyncProvider();
}

Task<void> ZunaroApp::closeWindow() {
  if (pip_->state()) co_return pip_->openFull();  // as its own close button
  GtkWidget* window = gtk_widget_get_toplevel(root());
  if (co_await formExitCoordinatorProvider()->mayLeave("")) gtk_widget_destroy(window);
}

void ZunaroApp::applyLanguage() {
  setToolkitLanguage(localeProvider()->state());  // first: it may bring the system's languages back
  setLocale(localeProvider()->resolved());
  gtk_widget_set_default_direction(isRightToLeft() ? GTK_TEXT_DIR_RTL : GTK_TEXT_DIR_LTR);
}

/// As the window manager sees it, where it says so.
static bool isInFront(GtkWindow* window) {
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wdeprecated-declarations"  // nothing else in GTK asks for it
  GdkWindow* front = gdk_screen_get_active_window(gtk_window_get_screen(window));
#pragma clang diagnostic pop
  if (!front) return false;
  g_object_unref(front);
  return front == gtk_widget_get_window(GTK_WIDGET(window));
}

/// The desktop holds the keyboard while the volume key is down. GTK takes that for a loss of the focus, and hears
/// nothing more before it ends, even if the user really goes to another window meanwhile.
void ZunaroApp::followActivity(GtkWindow* window) {
  constexpr std::chrono::seconds kLongestHold{10};  // a locked screen keeps the keyboard for longer
  const auto activity = windowActiveProvider();
  const bool hasKeyboard = gtk_window_is_active(window);
  const bool isHeld =
      !hasKeyboard && activity->state() && isInFront(window) && SleeplessClock::now() - lostKeyboard_ < kLongestHold;
  activity->set(hasKeyboard || isHeld);
  if (isHeld) holding_.start(std::chrono::milliseconds(50), [=, this] { followActivity(window); });
}

/// The back key, Alt with the arrow that points back, and the back button of a mouse.
void ZunaroApp::listenForBack(GtkWidget* window) {
  ui::onEvent(window, "key-press-event", [this](GdkEvent* event) {
    const guint arrow = isRightToLeft() ? GDK_KEY_Right : GDK_KEY_Left;
    const bool alt = (event->key.state & gtk_accelerator_get_default_mod_mask()) == GDK_MOD1_MASK;
    return (event->key.keyval == GDK_KEY_Back || (alt && event->key.keyval == arrow)) && goBack();
  });
  GtkGesture* press = gtk_gesture_multi_press_new(window);
  g_object_set_data_full(G_OBJECT(window), "back", press, g_object_unref);
  gtk_gesture_single_set_button(GTK_GESTURE_SINGLE(press), 8);
  gtk_event_controller_set_propagation_phase(GTK_EVENT_CONTROLLER(press), GTK_PHASE_CAPTURE);
  ui::on(press, "pressed", [this, press] {
    if (goBack()) gtk_gesture_set_state(press, GTK_EVENT_SEQUENCE_CLAIMED);
  });
}

bool ZunaroApp::goBack() {
  const bool inMeeting = router_->state().top().route.name() == "meetingRoom";
  if (inMeeting && roomExitCoordinatorProvider()->goesBack()) return true;
  if (!covering().empty()) return false;
  if (router_->canPop()) {
    router_->pop();
  } else if (isWideLayout() && router_->location() == "/meetings" && !meetingRoomsProvider()->state().opened.empty()) {
    meetingRoomsProvider()->showList();
  } else if (!isWideLayout() && router_->state().branch.value_or(Branch::home) != Branch::home) {
    router_->goBranch(Branch::home);
  } else {
    return false;
  }
  return true;
}

}  // namespace app
