/*
 * Prepares the program for pictures and joins all screens into one table. setUpScreens() points
 * the app at the sample server and puts memory and a temporary folder in place of the user's own
 * storage; it has to run before a screen is built. An entry has a name, a function that builds the
 * widget and often a step that works the window afterwards. The table is filled when the program's
 * globals are initialised, so its entries use texts, people and providers only inside functions,
 * which run later.
 */
#include "look/screens.h"

#include <mutex>

#include "look/chat.h"
#include "look/controls.h"
#include "look/gallery.h"
#include "look/lists.h"
#include "look/meetings.h"
#include "look/panels.h"
#include "look/profile.h"
#include "look/room.h"
#include "look/sample_server.h"
#include "look/schedule.h"
#include "look/sign_in.h"
#include "look/whiteboard.h"
#include "providers/preferences/gallery_prefs_provider.h"
#include "providers/room/reactions_provider.h"
#include "support/driver.h"
#include "support/memory_secrets.h"
#include "support/temp_folder.h"
#include "ui/pages/splash/splash_page.h"
#include "ui/widgets/common/app_update_gate.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/plan_limit_dialog.h"
#include "ui/widgets/room/incoming_ring_overlay.h"
#include "ui/widgets/room/room_action_toast.h"
#include "ui/widgets/room/shared_media/youtube_external_card.h"

using namespace app;
using ui::make;

// Can be called again, for instance with another language: the secrets, the storage and the theme
// are set up once, while the background effects, the GTK settings, the language and the direction
// are set on each call.
void setUpScreens(const std::string& language) {
  // The sample server's port is known only once it runs, so the base URL is asked for here and
  // cannot be a constant.
  EnvConfig::runtime.insert({{"API_BASE_URL", sampleServer().address()}, {"GOOGLE_CLIENT_ID", "sample"}});
  static const auto secrets = secretStoreProvider.replace([] {
    auto store = std::make_shared<MemorySecrets>();
    store->entries["access_token"] = ".eyJleHAiOjk5OTk5OTk5OTl9.";  // holds for ever
    store->entries["user_data"] = "{}";                             // half a session counts for none
    return store;
  });
  // Declared before storage because statics are destroyed in reverse order: the replacement is let
  // go before the folder that it uses.
  static const TempFolder folder;  // what the user has stored is neither shown nor changed
  static const auto storage =
      storageServiceProvider.replace([] { return std::make_shared<StorageService>(folder / "preferences.json"); });
  static Subscription effects;  // each time: another test may have let go of the host's services
  // The static keeps the handler alive after this function, and the assignment lets go of the
  // earlier one. The handler answers true to every method on this channel.
  effects = hostServicesProvider()->handle("zunaro/background_effects",
                                           [](std::string, Value) -> Task<MethodReply> { co_return true; });
  static std::once_flag theme;
  std::call_once(theme, [] {
    g_object_set(gtk_settings_get_default(), "gtk-primary-button-warps-slider", FALSE, nullptr);  // KDE's
    setUpTheme();
  });
  // A running animation or a blinking cursor would make a picture depend on the moment at which it
  // is taken.
  g_object_set(gtk_settings_get_default(), "gtk-enable-animations", FALSE, "gtk-cursor-blink", FALSE, nullptr);
  setLocale(language);
  // Asked after setLocale(), since the direction goes with the language. GTK uses it for widgets
  // that have no direction of their own.
  gtk_widget_set_default_direction(isRightToLeft() ? GTK_TEXT_DIR_RTL : GTK_TEXT_DIR_LTR);
}

static void offerUpdate(GtkWidget* window, const AppUpdatePolicy& policy) {
  // The gate is there before the policy is set, and it lives until the window's destroy handler
  // deletes it.
  auto* gate = new AppUpdateGate(ui::Layers::of(window).root());
  ui::on(window, "destroy", [gate] { delete gate; });
  appUpdateProvider()->setPolicy(policy);
}

struct SampleRing : RingNotifier {
  explicit SampleRing(IncomingRing ring) { set(std::move(ring)); }
};

static void ringWith(GtkWidget* window, const IncomingRing& ring) {
  // The replacement is held only during this function, so the overlay has to take the ring while
  // it is constructed. That is also why capturing ring by reference is enough.
  const auto instead = ringProvider.replace([&] { return std::make_shared<SampleRing>(ring); });
  auto* overlay = new IncomingRingOverlay(ui::Layers::of(window).root());
  ui::on(window, "destroy", [overlay] { delete overlay; });
}

// Takes the first list by value, so that it can be extended and returned. The nested calls below
// keep their written order: signing in comes first, then meetings, and the screens written out
// here come last.
static std::vector<Screen> joined(std::vector<Screen> screens, const std::vector<Screen>& more) {
  screens.insert(screens.end(), more.begin(), more.end());
  return screens;
}

/// One line for each screen. Sample data: replace the providers that it watches, in `build`.
const std::vector<Screen> kScreens = joined(
    joined(joined(joined(joined(joined(signInScreens(), meetingScreens()), scheduleScreens()), panelScreens()),
                  joined(joined(chatScreens(), whiteboardScreens()), profileScreens())),
           controlScreens()),
    {
        {"splash", make<SplashPage>},
        {"home-profile", fullHomePage,
         [](GtkWidget* window) {
           // In a narrow window nothing is clicked, and the home page is shown as it is.
           if (isWideLayout()) driver::click(driver::find(window, "profile-menu"));
         }},
        {"update-available", fullHomePage, [](GtkWidget* window) { offerUpdate(window, {.latestVersion = "99.1"}); }},
        {"update-required", fullHomePage,
         [](GtkWidget* window) { offerUpdate(window, {.minSupportedVersion = "99"}); }},
        {"ring", fullHomePage,
         [](GtkWidget* window) {
           ringWith(window, {.ringId = "1",
                             .publicJoinId = "1",
                             .meetingTitle = "Design review: the new booking page",
                             .callerName = "Amara Okafor"});
         }},
        {"ring-at-start", fullHomePage,
         [](GtkWidget* window) {
           ringWith(window, {.ringId = "1", .publicJoinId = "1", .meetingTitle = "Weekly sync", .kind = "AUTO_START"});
         }},
        {"gallery", gallery, [](GtkWidget* window) { gtk_widget_grab_focus(driver::find(window, "first")); }},
        {"gallery-card", [] { return wideModal(gallery()); }},
        {"gallery-dark", [] { return gallery().css("dark"); },
         [](GtkWidget* window) { driver::click(driver::find(window, "menu")); }},
        {"gallery-keyboard", gallery,
         [](GtkWidget* window) {
           // Tab moves the focus on from the first button, as somebody at the keyboard would.
           gtk_widget_grab_focus(driver::find(window, "first-button"));
           driver::press(window, GDK_KEY_Tab);
         }},
        {"gallery-confirm", gallery,
         [](GtkWidget* window) {
           // The result is ignored because nobody answers: the screen is the open dialog.
           std::ignore = showAppConfirm(window, {.title = texts.deleteAccountTitle,
                                                 .message = texts.profileLogoutConfirm,
                                                 .confirmLabel = texts.commonDelete,
                                                 .kind = AppModalKind::destructive});
         }},
        {"plan-limit", gallery,
         [](GtkWidget* window) { std::ignore = showPlanLimitDialog(window, texts.planLimit_concurrentMeetings(2)); }},
        {"gallery-input", gallery,
         [](GtkWidget* window) {
           std::ignore = showAppTextInput(window, {.label = texts.room_changeDisplayName,
                                                   .maxLength = 100,
                                                   .title = texts.room_changeDisplayName,
                                                   .initialValue = "Amara Okafor"});
         }},
        {"gallery-messages",
         [] {
           const ConversationPage page = conversationPage();
           page.show(conversation(5000));
           return page.root;
         }},
        {"gallery-contacts", [] { return contactsPage(5000); },
         [](GtkWidget* window) {
           // The order matters: Tab moves the focus on, and both Down keys go to whatever then has
           // it.
           for (const guint key : {GDK_KEY_Tab, GDK_KEY_Down, GDK_KEY_Down}) driver::press(window, key);
         }},
        {"gallery-menu", gallery, [](GtkWidget* window) { driver::click(driver::find(window, "menu")); }},
        {"room-two", [] { return room({.participants = people(2)}); }},
        {"room-ten", [] { return room({.participants = people(10), .recording = true}); }},
        {"room-reactions",
         [] { return room({.participants = people(4), .raisedHands = {"u0-meeting", "u1-meeting"}}); },
         [](GtkWidget* window) {
           // The raised hands above are identities in the form that meeting() makes, so they
           // belong to the user and the second person. The reaction gets time to appear before the
           // menu is opened.
           reactionsProvider()->send("👏");
           driver::settle();
           driver::click(driver::find(window, "participant-menu"));
         }},
        {"room-crowd",
         [] {
           // 60 people at 49 to a page leave 11 for a second one. The size is set before the room
           // is built, so it holds from the first layout.
           galleryPageSizeProvider()->set(49, true);
           return room({.participants = people(60)});
         }},
        {"room-speaker", [] { return room({.participants = people(7), .speakerView = true}); }},
        {"room-sharing",
         [] {
           auto participants = people(5);
           // Puts a sharing copy in the third person's place, so the list keeps its length and
           // order.
           participants[2] = sharing(participants[2], sharedScreen());
           return room({.participants = participants});
         }},
        {"room-sharing-hand",
         [] {
           auto participants = people(9);
           participants[2] = sharing(participants[2], sharedScreen());
           // The identity is taken from the sharer, so the raised hand and the shared screen
           // belong to the same person.
           return room({.participants = participants, .raisedHands = {participants[2]->identity}});
         }},
        {"room-sharing-late",
         [] {
           auto participants = people(3);
           // A share that is announced but has no track yet. The step below lets two seconds pass,
           // so that anything shown only after a wait can appear.
           participants[2] = sharing(participants[2], nullptr);
           return room({.participants = participants});
         },
         [](GtkWidget*) { letPass(std::chrono::seconds(2)); }},
        {"room-presenting",
         [] {
           auto participants = people(3);
           // Index 0 is the local user, so this is the room as seen by the one who shares.
           participants[0] = sharing(participants[0], sharedScreen());
           return room({.participants = participants});
         }},
        {"room-video", sharedVideo, [](GtkWidget*) { letPass(std::chrono::seconds(1)); }},  // the first picture comes
        {"room-video-upload", [] { return uploadBar({.film = "How we got here.mp4", .percent = 45}); }},
        {"room-video-not-uploaded",
         [] { return uploadBar({.film = "How we got here.mp4", .failure = texts.room_sharedMediaOtherBegan}); }},
        {"room-video-refused",
         [] {
           // 3,725,000 ms are 1 hour, 2 minutes and 5 seconds, so the position has hours as well
           // as minutes.
           return make<YoutubeExternalCard>(SharedMediaSession{.title = "How we got here", .positionMs = 3'725'000},
                                            150, "")
               .css("room");
         }},
        {"room-devices",
         [] {
           const auto lists = deviceListsProvider();
           using Kind = Device::Kind;
           lists->microphones->set({{.kind = Kind::microphone, .id = "1", .name = "Built-in Audio Analog Stereo"},
                                    {.kind = Kind::microphone, .id = "2", .name = "Jabra Evolve2 65 Headset"}});
           lists->speakers->set({{.kind = Kind::speaker, .id = "1", .name = "Built-in Audio Analog Stereo"},
                                 {.kind = Kind::speaker, .id = "2", .name = "Jabra Evolve2 65 Headset"}});
           // Chooses the microphone with id 2, so that the choice is not simply the first entry.
           // The lists and the choice are set before the room is built.
           preMeetingPreferencesProvider()->update([](auto& wishes) { wishes.micDeviceId = "2"; });
           return room({.participants = people(3)});
         },
         [](GtkWidget* window) { driver::click(driver::find(window, "microphone-menu")); }},
        {"mini-one", [] { return miniRoom({.participants = people(1)}); }},
        {"mini-two", [] { return miniRoom({.participants = people(2)}); }},
        {"mini-three", [] { return miniRoom({.participants = people(10)}); }},
        {"mini-sharing",
         [] {
           auto participants = people(2);
           participants[0] = sharing(participants[0], sharedScreen());
           // The user's own share is told twice: by the publication in the list and by
           // screenWanted, which stateOf() passes on.
           return miniRoom({.participants = participants, .recording = true, .state = {.screenWanted = true}});
         }},
        {"mini-waiting", [] { return miniRoom({.participants = people(2), .waiting = {"Ingrid Solberg"}}); }},
        {"mini-reconnecting",
         [] { return miniRoom({.reconnect = {RoomReconnectStatus::Phase::reconnecting, std::chrono::seconds(59)}}); }},
        {"mini-interrupted",
         [] {
           // stateOf() changes only the phase disconnected, so the error and its failure reach the
           // widgets as given.
           return miniRoom({.state = {.phase = RoomState::Phase::error,
                                      .failure = ApiException{.message = "The connection was lost."}}});
         }},
        {"mini-toast", [] { return miniRoom({.participants = people(2)}); },
         [](GtkWidget* window) {
           showRoomActionToast(window, {.message = texts.room_waitingToastEntered("Amara Okafor"),
                                        .primaryLabel = texts.room_toastAdmit,
                                        .onPrimary = [] {},
                                        .secondaryLabel = texts.room_toastView,
                                        .onSecondary = [] {}});
         }},
        {"room-joining", [] { return room({.state = {.phase = RoomState::Phase::connecting}}); }},
        {"room-reconnecting",
         [] { return room({.reconnect = {RoomReconnectStatus::Phase::reconnecting, std::chrono::seconds(59)}}); }},
        {"room-interrupted",
         [] { return room({.participants = people(4), .state = {.phase = RoomState::Phase::reconnecting}}); }},
        {"room-refused",
         [] {
           // There are no participants, so room() leaves the header unfilled, and the refusal
           // travels in the state alone.
           return room({.state = {.phase = RoomState::Phase::error,
                                  .failure = ApiException{.message = "Only members of this organisation can join.",
                                                          .status = 403}}});
         }},
        {"gallery-toast", gallery, [](GtkWidget* window) { showAppToast(window, texts.commonCopied); }},
    });
