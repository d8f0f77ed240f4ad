// Stands in for the desktop's notifications, and for somebody who clicks on them.
#pragma once

#include <map>
#include <vector>

#include "support/message_bus.h"

// Plays the desktop's side of the notification interface on a bus connection of its own, and keeps
// what is on the screen in a map that a test can compare. A Notify call goes through onCall to
// show, which fills the map and answers with the number; click and close act for the person and
// send signals back. GDBus delivers the calls in the main context of the thread that made the
// object, so nothing is answered unless that context runs.
class NotificationServer {
 public:
  struct Message {
    std::string title, text, desktopEntry;
    bool operator==(const Message&) const = default;
  };

  explicit NotificationServer(const MessageBus& bus, std::vector<const char*> abilities = {})
      : abilities_(std::move(abilities)), connection_(bus.connect(kName)) {
    static const GDBusInterfaceVTable calls = {onCall, nullptr, nullptr, {}};
    GDBusNodeInfo* description = g_dbus_node_info_new_for_xml(kDescription, nullptr);
    object_ = g_dbus_connection_register_object(connection_, kPath, description->interfaces[0], &calls, this, nullptr,
                                                nullptr);
    g_dbus_node_info_unref(description);
  }
  NotificationServer(const NotificationServer&) = delete;
  ~NotificationServer() {
    g_dbus_connection_unregister_object(connection_, object_);  // else calls that have already come still reach it
    g_dbus_connection_close_sync(connection_, nullptr, nullptr);
    g_object_unref(connection_);
  }

  /// The notifications on the screen, by their numbers.
  std::map<guint32, Message> shown;

  /// Older desktops send no token.
  void click(guint32 id, const char* token = "token") {
    // The token goes out before the action, so that a program already holds it when it reacts to
    // the click.
    if (token) tell("ActivationToken", g_variant_new("(us)", id, token));
    tell("ActionInvoked", g_variant_new("(us)", id, "default"));
    close(id);
  }
  void close(guint32 id) {
    // An unknown number erases nothing, but the signal still goes out.
    shown.erase(id);
    tell("NotificationClosed", g_variant_new("(uu)", id, 2));
  }

 private:
  static constexpr const char *kName = "org.freedesktop.Notifications", *kPath = "/org/freedesktop/Notifications";
  static constexpr const char* kDescription = R"(<node><interface name="org.freedesktop.Notifications">
    <method name="GetCapabilities"><arg type="as" direction="out"/></method>
    <method name="Notify">
      <arg type="s"/><arg type="u"/><arg type="s"/><arg type="s"/><arg type="s"/><arg type="as"/><arg type="a{sv}"/>
      <arg type="i"/><arg type="u" direction="out"/>
    </method>
    <method name="CloseNotification"><arg type="u"/></method>
  </interface></node>)";

  void tell(const char* signal, GVariant* arguments) {
    g_dbus_connection_emit_signal(connection_, nullptr, kPath, kName, signal, arguments, nullptr);
  }
  guint32 show(GVariant* arguments) {
    guint32 replaced = 0;
    const char *title = nullptr, *text = nullptr, *entry = "";
    GVariant* hints = nullptr;
    // The strings are borrowed from the arguments, while the hints come as a reference that has to
    // be released.
    g_variant_get(arguments, "(&su&s&s&sas@a{sv}i)", nullptr, &replaced, nullptr, &title, &text, nullptr, &hints,
                  nullptr);
    g_variant_lookup(hints, "desktop-entry", "&s", &entry);
    // Numbers start at 1. If 1 is shown, a Notify that replaces 1 keeps the number and overwrites
    // the message; once 1 is closed, the same call gets a fresh number, such as 2.
    const guint32 id = shown.contains(replaced) ? replaced : ++last_;
    shown[id] = {title, text, entry};
    // The entry points into the hints, so they may go only after the message has copied it.
    g_variant_unref(hints);
    return id;
  }
  static void onCall(GDBusConnection*, const char*, const char*, const char*, const char* method, GVariant* arguments,
                     GDBusMethodInvocation* call, gpointer data) {
    auto& self = *static_cast<NotificationServer*>(data);
    GVariant* answer = nullptr;
    if (g_str_equal(method, "GetCapabilities")) {
      GVariant* names = g_variant_new_strv(self.abilities_.data(), gssize(self.abilities_.size()));
      answer = g_variant_new("(@as)", names);
    } else if (g_str_equal(method, "Notify")) {
      answer = g_variant_new("(u)", self.show(arguments));
    } else {
      // Only CloseNotification is left, as GDBus turns down methods that the description lacks.
      // Its answer stays null, which makes an empty reply.
      guint32 id = 0;
      g_variant_get(arguments, "(u)", &id);
      self.close(id);
    }
    g_dbus_method_invocation_return_value(call, answer);
  }

  // Holds pointers only: the strings must live as long as the server.
  const std::vector<const char*> abilities_;
  guint32 last_ = 0;
  guint object_ = 0;
  GDBusConnection* const connection_;
};
