#include "web_video.h"

#include <dlfcn.h>
#include <gio/gunixsocketaddress.h>
#include <glib/gstdio.h>
#include <webkit2/webkit2.h>

#include <array>
#include <filesystem>
#include <memory>
#include <thread>
#include <utility>

namespace {

// YtBridge is defined among the page's own scripts, and only a script of ours, in a world of its own, can pass messages
// on to the client. Frames of other sites reach neither.
constexpr char kWorld[] = "client", kName[] = "YtBridge";
constexpr char kPageSide[] =
    "window.YtBridge = {postMessage: detail => dispatchEvent(new CustomEvent('yt-bridge', "
    "{detail}))}";
constexpr char kOurSide[] =
    "addEventListener('yt-bridge', e => "
    "webkit.messageHandlers.YtBridge.postMessage(String(e.detail)))";

// Without user namespaces (containers, some systems) WebKit would end the whole program.
bool sandboxWorks() {
  const char* command[] = {"bwrap", "--unshare-user", "--ro-bind", "/", "/", "true", nullptr};
  int status = 1;
  return g_spawn_sync(nullptr, const_cast<char**>(command), nullptr,
                      GSpawnFlags(G_SPAWN_SEARCH_PATH | G_SPAWN_STDERR_TO_DEV_NULL), nullptr, nullptr, nullptr, nullptr,
                      &status, nullptr) &&
         status == 0;
}

/// Programs can also reach a display whose socket has no file, but not from inside the sandbox. WebKit would end the
/// whole program then, too.
bool sandboxReachesDisplay() {
  const std::string display = gdk_display_get_name(gdk_display_get_default());
  const std::string socket = "/tmp/.X11-unix/X" + display.substr(1, display.find('.') - 1);
  return !display.starts_with(':') || std::filesystem::exists(socket);
}

/// Beside this library.
std::string insideFolder() {
  Dl_info here;
  dladdr(reinterpret_cast<void*>(insideFolder), &here);
  return std::filesystem::canonical(here.dli_fname).parent_path() / "web_video";
}

std::string pageOf(const std::string& address) { return address.substr(0, address.find_first_of("?#")); }

/// Turns off the calendars, suggestions and error messages of form fields: WebKit shows them without asking anybody.
void forgoPopovers(WebKitSettings* settings) {
  g_autoptr(WebKitFeatureList) features = webkit_settings_get_all_features();
  for (gsize i = 0; i < webkit_feature_list_get_length(features); ++i) {
    WebKitFeature* feature = webkit_feature_list_get(features, i);
    const std::string name = webkit_feature_get_identifier(feature);
    if (name.starts_with("InputType") || name == "DataListElement" || name == "InteractiveFormValidation")
      webkit_settings_set_feature_enabled(settings, feature, FALSE);
  }
}

class Player : public WebVideo {
 public:
  explicit Player(Hooks hooks) : hooks_(std::make_shared<Hooks>(std::move(hooks))) {
    static const std::string inside = insideFolder();
    WebKitWebContext* context = webkit_web_context_new_ephemeral();  // nothing is kept on disk
    g_signal_connect(context, "download-started",
                     G_CALLBACK(+[](WebKitWebContext*, WebKitDownload* download) { webkit_download_cancel(download); }),
                     nullptr);
    listen();
    static const bool sandbox = sandboxWorks();
    if (sandbox && sandboxReachesDisplay()) {
      webkit_web_context_set_sandbox_enabled(context, TRUE);
      webkit_web_context_add_path_to_sandbox(context, folder_.c_str(), FALSE);
      webkit_web_context_add_path_to_sandbox(context, inside.c_str(), TRUE);
    }
    webkit_web_context_set_web_extensions_directory(context, inside.c_str());
    webkit_web_context_set_web_extensions_initialization_user_data(context,
                                                                   g_variant_new_string((folder_ + "/sound").c_str()));

    manager_ = webkit_user_content_manager_new();
    g_signal_connect_swapped(
        manager_, "script-message-received::YtBridge", G_CALLBACK(+[](Player* self, WebKitJavascriptResult* result) {
          g_autofree char* text = jsc_value_to_string(webkit_javascript_result_get_js_value(result));
          self->hooks_->message(text);
        }),
        this);
    webkit_user_content_manager_register_script_message_handler_in_world(manager_, kName, kWorld);

    constexpr auto kWhere = WEBKIT_USER_CONTENT_INJECT_TOP_FRAME;
    constexpr auto kWhen = WEBKIT_USER_SCRIPT_INJECT_AT_DOCUMENT_START;
    for (WebKitUserScript* script :
         {webkit_user_script_new(kPageSide, kWhere, kWhen, nullptr, nullptr),
          webkit_user_script_new_for_world(kOurSide, kWhere, kWhen, kWorld, nullptr, nullptr)}) {
      webkit_user_content_manager_add_script(manager_, script);
      webkit_user_script_unref(script);
    }

    WebKitSettings* settings =
        webkit_settings_new_with_settings("enable-fullscreen", FALSE, nullptr);  // it would take the whole window
    forgoPopovers(settings);
    WebKitWebsitePolicies* policies =
        webkit_website_policies_new_with_policies("autoplay", WEBKIT_AUTOPLAY_ALLOW, nullptr);
    view_ = WEBKIT_WEB_VIEW(
        g_object_ref_sink(g_object_new(WEBKIT_TYPE_WEB_VIEW, "web-context", context, "user-content-manager", manager_,
                                       "settings", settings, "website-policies", policies, nullptr)));
    constexpr GdkRGBA kBlack{0, 0, 0, 1};
    webkit_web_view_set_background_color(view_, &kBlack);  // until the page is there
    for (gpointer object : {gpointer(context), gpointer(settings), gpointer(policies)}) g_object_unref(object);

    g_signal_connect_swapped(view_, "decide-policy", G_CALLBACK(decide), this);
    // Links to new windows and window.open alike.
    g_signal_connect_swapped(view_, "create",
                             G_CALLBACK(+[](Player* self, WebKitNavigationAction* action) -> GtkWidget* {
                               self->handOn(webkit_uri_request_get_uri(webkit_navigation_action_get_request(action)));
                               return nullptr;
                             }),
                             this);
    g_signal_connect_swapped(view_, "web-process-terminated", G_CALLBACK(+[](Player* self) { self->hooks_->gone(); }),
                             this);
    g_signal_connect_swapped(view_, "event", G_CALLBACK(notePress), this);
    // No page shows a window of its own.
    g_signal_connect(view_, "authenticate",
                     G_CALLBACK(+[](WebKitWebView*, WebKitAuthenticationRequest* request) -> gboolean {
                       webkit_authentication_request_cancel(request);
                       return TRUE;
                     }),
                     nullptr);
    for (const char* signal : {"context-menu", "script-dialog", "permission-request", "print", "run-file-chooser",
                               "run-color-chooser", "show-option-menu", "show-notification"})
      g_signal_connect(view_, signal, G_CALLBACK(+[]() -> gboolean { return TRUE; }), nullptr);
  }

  ~Player() override {
    g_signal_handlers_disconnect_by_data(view_, this);
    g_signal_handlers_disconnect_by_data(manager_, this);
    gtk_widget_destroy(GTK_WIDGET(view_));
    g_object_unref(view_);
    g_object_unref(manager_);
    g_socket_service_stop(sounds_);
    g_socket_listener_close(G_SOCKET_LISTENER(sounds_));
    g_object_unref(sounds_);
    g_unlink((folder_ + "/sound").c_str());
    g_rmdir(folder_.c_str());
  }

  GtkWidget* widget() override { return GTK_WIDGET(view_); }

  void load(const std::string& address) override {
    page_ = pageOf(address);
    webkit_web_view_load_uri(view_, address.c_str());
  }

  void command(const std::string& name, const std::string& arguments) override {
    const std::string script = "ytCommand(\"" + name + "\", " + arguments + ")";
    webkit_web_view_evaluate_javascript(view_, script.c_str(), -1, nullptr, nullptr, nullptr, nullptr, nullptr);
  }

  void terminate() override { webkit_web_view_terminate_web_process(view_); }

 private:
  // Only an answer tells whether it is for the page itself or for a frame in it.
  static gboolean decide(Player* self, WebKitPolicyDecision* decision, WebKitPolicyDecisionType type) {
    if (type != WEBKIT_POLICY_DECISION_TYPE_RESPONSE) return FALSE;
    auto* const response = WEBKIT_RESPONSE_POLICY_DECISION(decision);
    const std::string address = webkit_uri_response_get_uri(webkit_response_policy_decision_get_response(response));
    if (!webkit_response_policy_decision_is_main_frame_main_resource(response) || pageOf(address) == self->page_)
      return FALSE;
    webkit_policy_decision_ignore(decision);
    self->handOn(address);
    return TRUE;
  }

  static gboolean notePress(Player* self, GdkEvent* event) {
    if (event->type == GDK_BUTTON_PRESS || event->type == GDK_TOUCH_BEGIN || event->type == GDK_KEY_PRESS)
      self->pressedAt_ = g_get_monotonic_time();
    return FALSE;
  }

  /// Hands on one link for each press of the user. WebKit's own sign of a press is no use: it takes each command() for
  /// one.
  void handOn(const std::string& address) {
    constexpr gint64 kSoon = 5 * G_USEC_PER_SEC;
    const gint64 pressedAt = std::exchange(pressedAt_, 0);
    if (pressedAt && g_get_monotonic_time() - pressedAt < kSoon) hooks_->outside(address);
  }

  void listen() {
    folder_ = std::string(g_get_user_runtime_dir()) + "/web-video-XXXXXX";
    g_mkdtemp(folder_.data());
    sounds_ = g_socket_service_new();
    GSocketAddress* at = g_unix_socket_address_new((folder_ + "/sound").c_str());
    g_socket_listener_add_address(G_SOCKET_LISTENER(sounds_), at, G_SOCKET_TYPE_STREAM, G_SOCKET_PROTOCOL_DEFAULT,
                                  nullptr, nullptr, nullptr);
    g_object_unref(at);
    g_signal_connect(sounds_, "incoming",
                     G_CALLBACK(+[](GSocketService*, GSocketConnection* from, GObject*, Player* self) -> gboolean {
                       std::thread(hear, G_IO_STREAM(g_object_ref(from)), self->hooks_).detach();
                       return FALSE;
                     }),
                     this);
  }

  static void hear(GIOStream* from, std::shared_ptr<Hooks> hooks) {
    std::array<int16_t, 480> piece;
    gsize got = 0;
    while (g_input_stream_read_all(g_io_stream_get_input_stream(from), piece.data(), sizeof piece, &got, nullptr,
                                   nullptr) &&
           got == sizeof piece)
      hooks->sound(piece);
    g_object_unref(from);
  }

  const std::shared_ptr<Hooks> hooks_;
  WebKitUserContentManager* manager_ = nullptr;
  WebKitWebView* view_ = nullptr;
  GSocketService* sounds_ = nullptr;
  std::string folder_, page_;
  gint64 pressedAt_ = 0;
};

}  // namespace

extern "C" G_MODULE_EXPORT WebVideo* makeWebVideo(WebVideo::Hooks hooks) { return new Player(std::move(hooks)); }
