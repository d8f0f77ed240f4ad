// KDE's wallet where nobody has made one yet, and somebody who presses "Cancel" whenever it asks to.
#pragma once

#include <string_view>

#include "support/message_bus.h"

// Offers a secret service without any stored items, in which making a collection always needs a
// prompt that is then dismissed. A client opens a session, finds nothing, asks for a collection
// and is sent to the prompt object; calling Prompt there counts the question and reports it as
// cancelled. Both objects share onCall, which tells the calls apart by method name alone.
class Wallet {
 public:
  explicit Wallet(const MessageBus& bus) : connection_(bus.connect("org.freedesktop.secrets")) {
    static const GDBusInterfaceVTable calls = {onCall, nullptr, nullptr, {}};
    GDBusNodeInfo* description = g_dbus_node_info_new_for_xml(kDescription, nullptr);
    // In the order of the interfaces in kDescription, since one index picks both: 0 is the
    // service, 1 the prompt.
    const char* const paths[] = {"/org/freedesktop/secrets", kQuestion};
    for (int i = 0; i < 2; ++i)
      objects_[i] = g_dbus_connection_register_object(connection_, paths[i], description->interfaces[i], &calls, this,
                                                      nullptr, nullptr);
    g_dbus_node_info_unref(description);
  }
  Wallet(const Wallet&) = delete;
  ~Wallet() {
    // Both registrations hold a pointer to this object, so they go before the connection is
    // closed.
    for (const guint object : objects_) g_dbus_connection_unregister_object(connection_, object);
    g_dbus_connection_close_sync(connection_, nullptr, nullptr);
    g_object_unref(connection_);
  }

  /// How often it has asked.
  int questions = 0;

 private:
  static constexpr const char* kQuestion = "/org/freedesktop/secrets/prompt/p0";
  static constexpr const char* kDescription = R"(<node>
    <interface name="org.freedesktop.Secret.Service">
      <method name="OpenSession">
        <arg type="s"/><arg type="v"/><arg type="v" direction="out"/><arg type="o" direction="out"/>
      </method>
      <method name="SearchItems">
        <arg type="a{ss}"/><arg type="ao" direction="out"/><arg type="ao" direction="out"/>
      </method>
      <method name="CreateCollection">
        <arg type="a{sv}"/><arg type="s"/><arg type="o" direction="out"/><arg type="o" direction="out"/>
      </method>
    </interface>
    <interface name="org.freedesktop.Secret.Prompt"><method name="Prompt"><arg type="s"/></method></interface>
  </node>)";

  static void onCall(GDBusConnection* connection, const char* caller, const char*, const char* interface,
                     const char* method, GVariant* arguments, GDBusMethodInvocation* call, gpointer self) {
    const std::string_view name = method;
    const char* encryption = "";
    // Only OpenSession has a string to read here; the last two branches below depend on it.
    if (name == "OpenSession") g_variant_get_child(arguments, 0, "&s", &encryption);
    if (name == "SearchItems") {
      // An empty list has no type of its own, so the text must name it.
      g_dbus_method_invocation_return_value(call, g_variant_new_parsed("(@ao [], @ao [])"));
    } else if (name == "CreateCollection") {
      // The path "/" stands for no collection yet, which sends the client to the prompt in the
      // second place.
      g_dbus_method_invocation_return_value(call, g_variant_new("(oo)", "/", kQuestion));
    } else if (name == "Prompt") {
      ++static_cast<Wallet*>(self)->questions;
      g_dbus_method_invocation_return_value(call, nullptr);
      // Follows the empty reply and goes to the caller alone. The leading true says that the
      // prompt was dismissed.
      g_dbus_connection_emit_signal(connection, caller, kQuestion, interface, "Completed",
                                    g_variant_new_parsed("(true, <@ao []>)"), nullptr);  // no path, as others send
    } else if (std::string_view(encryption) == "plain") {
      g_dbus_method_invocation_return_value(call,
                                            g_variant_new_parsed("(<''>, %o)", "/org/freedesktop/secrets/session"));
    } else {
      // Whatever isn't "plain" is refused, so a client that first proposes encryption has to ask
      // again with "plain" to get a session.
      g_dbus_method_invocation_return_error(call, G_DBUS_ERROR, G_DBUS_ERROR_NOT_SUPPORTED, "%s", encryption);
    }
  }

  GDBusConnection* const connection_;
  guint objects_[2];
};
