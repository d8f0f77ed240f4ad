// Somebody who only listens, without mouse or keys.
#include "support/message_bus.h"
#include "support/person.h"

namespace {

/// Of Xfce, whose session manager can't keep the screen on.
class PowerManager {
 public:
  // The first connection only has to exist under the session manager's name: no object is
  // registered on it, so asking it to keep the screen on can't succeed. The second one answers
  // onCall.
  explicit PowerManager(const MessageBus& bus)
      : session_(bus.connect("org.xfce.SessionManager")), connection_(bus.connect("org.freedesktop.PowerManagement")) {
    static const GDBusInterfaceVTable calls = {onCall, nullptr, nullptr, {}};
    GDBusNodeInfo* description = g_dbus_node_info_new_for_xml(kDescription, nullptr);
    g_dbus_connection_register_object(connection_, "/org/freedesktop/PowerManagement/Inhibit",
                                      description->interfaces[0], &calls, this, nullptr, nullptr);
    // The registration holds its own reference to the interface, so the description can go.
    g_dbus_node_info_unref(description);
  }
  // GDBus holds a pointer to this object for onCall, so it must stay where it is until the
  // destructor closes the connection.
  PowerManager(const PowerManager&) = delete;
  ~PowerManager() {
    g_dbus_connection_close_sync(connection_, nullptr, nullptr);
    g_object_unref(connection_);
    g_object_unref(session_);
  }

  /// Who keeps the screen on, by the numbers given to them.
  std::map<guint32, std::string> awake;

 private:
  static constexpr const char* kDescription = R"(<node><interface name="org.freedesktop.PowerManagement.Inhibit">
    <method name="Inhibit"><arg type="s"/><arg type="s"/><arg type="u" direction="out"/></method>
    <method name="UnInhibit"><arg type="u"/></method>
  </interface></node>)";

  static void onCall(GDBusConnection*, const char*, const char*, const char*, const char* method, GVariant* arguments,
                     GDBusMethodInvocation* call, gpointer data) {
    auto& self = *static_cast<PowerManager*>(data);
    // Stays null for UnInhibit, which gives a reply without values.
    GVariant* answer = nullptr;
    if (g_str_equal(method, "Inhibit")) {
      const char* who = nullptr;
      g_variant_get(arguments, "(&s&s)", &who, nullptr);
      self.awake[++self.last_] = who;
      answer = g_variant_new("(u)", self.last_);
    } else {
      // Can only be UnInhibit: GDBus turns down methods that the description doesn't list.
      guint32 number = 0;
      g_variant_get(arguments, "(u)", &number);
      self.awake.erase(number);
    }
    g_dbus_method_invocation_return_value(call, answer);
  }

  // The first number given out is 41.
  guint32 last_ = 40;
  GDBusConnection *const session_, *const connection_;
};

TEST(Awake, TheScreenStaysOnXfceAsLongAsTheMeetingLasts) {
  PracticeServer server;
  const MessageBus bus;
  PowerManager power(bus);
  Person anna(server, {.bus = bus.address()});
  anna.signIn("anna");
  EXPECT_TRUE(power.awake.empty());
  anna.join("stand-up");
  // Compares the whole map, so a second request, or one under another name, would fail here.
  EXPECT_TRUE(waitFor([&] { return power.awake == std::map<guint32, std::string>{{41, "QARN Meeting"}}; }));
  anna.press("leave");
  // Empty only if the client gives back the very number it got; erasing an unknown one changes
  // nothing.
  EXPECT_TRUE(waitFor([&] { return power.awake.empty(); }));
}

}  // namespace
