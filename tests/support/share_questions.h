// Stands in for a Wayland desktop that asks what to share. Nobody answers.
#pragma once

#include <algorithm>
#include <string>

#include "support/message_bus.h"

// Answers the portal's screen cast calls up to the point where a person would have to choose.
// onCall works out a request path from the caller's name and token; CreateSession and
// SelectSources get their Response at once, while Start only puts a request object at that path,
// on which the caller can call Close. The two counters show how many questions were put and how
// many Close calls came.
class ShareQuestions {
 public:
  explicit ShareQuestions(const MessageBus& bus) : connection_(bus.connect("org.freedesktop.portal.Desktop")) {
    offer(kPath, 0);
  }
  ShareQuestions(const ShareQuestions&) = delete;
  ~ShareQuestions() {
    g_dbus_connection_close_sync(connection_, nullptr, nullptr);
    g_object_unref(connection_);
    g_dbus_node_info_unref(description_);
  }

  int asked = 0, withdrawn = 0;

 private:
  static constexpr const char* kPath = "/org/freedesktop/portal/desktop";
  static constexpr const char* kDescription = R"(<node>
    <interface name="org.freedesktop.portal.ScreenCast">
      <method name="CreateSession"><arg type="a{sv}"/><arg type="o" direction="out"/></method>
      <method name="SelectSources"><arg type="o"/><arg type="a{sv}"/><arg type="o" direction="out"/></method>
      <method name="Start"><arg type="o"/><arg type="s"/><arg type="a{sv}"/><arg type="o" direction="out"/></method>
    </interface>
    <interface name="org.freedesktop.portal.Request"><method name="Close"/></interface></node>)";

  void offer(const char* path, int interface) {
    static const GDBusInterfaceVTable calls = {onCall, nullptr, nullptr, {}};
    g_dbus_connection_register_object(connection_, path, description_->interfaces[interface], &calls, this, nullptr,
                                      nullptr);
  }
  static void onCall(GDBusConnection* connection, const char* sender, const char*, const char*, const char* method,
                     GVariant* arguments, GDBusMethodInvocation* call, gpointer data) {
    auto& self = *static_cast<ShareQuestions*>(data);
    // Comes first because Close has no arguments, and so no options to read below.
    if (g_str_equal(method, "Close")) {
      ++self.withdrawn;
      return g_dbus_method_invocation_return_value(call, nullptr);
    }
    // The options are the last argument of all three methods: child 0 of CreateSession, 1 of
    // SelectSources, 2 of Start.
    GVariant* options = g_variant_get_child_value(arguments, g_variant_n_children(arguments) - 1);
    const char* token = "";
    g_variant_lookup(options, "handle_token", "&s", &token);
    // A caller ":1.42" with the token "t" gets ".../request/1_42/t". It can work out this path
    // itself and listen there before it calls. It has to send a token, as an object path can't end
    // in a slash.
    std::string who = sender + 1;
    std::ranges::replace(who, '.', '_');
    const std::string request = std::string(kPath) + "/request/" + who + "/" + token;
    g_variant_unref(options);
    if (g_str_equal(method, "Start")) {
      ++self.asked;
      self.offer(request.c_str(), 1);
    } else {
      // This signal leaves before the method's own reply, so only a caller that already listens at
      // the path gets it.
      GVariant* done = g_variant_new_parsed("(uint32 0, {'session_handle': <%s>})", (request + "/session").c_str());
      g_dbus_connection_emit_signal(connection, nullptr, request.c_str(), "org.freedesktop.portal.Request", "Response",
                                    done, nullptr);
    }
    g_dbus_method_invocation_return_value(call, g_variant_new("(o)", request.c_str()));
  }

  // Kept for the whole life, since each Start registers another object from it.
  GDBusNodeInfo* const description_ = g_dbus_node_info_new_for_xml(kDescription, nullptr);
  GDBusConnection* const connection_;
};
