// The keyring of the test's own session, which can be locked as people lock it together with the screen.
#pragma once

#include <gio/gio.h>

#include <atomic>
#include <stdexcept>

class Keyring {
 public:
  /// Takes the desktop's questions whether to unlock it, and never answers them.
  Keyring() {
    filter_ = g_dbus_connection_add_filter(session_, count, &questions_, nullptr);
    prompter_ = g_bus_own_name_on_connection(session_, "org.gnome.keyring.SystemPrompter", G_BUS_NAME_OWNER_FLAGS_NONE,
                                             nullptr, nullptr, nullptr, nullptr);
  }
  Keyring(const Keyring&) = delete;
  ~Keyring() {
    g_bus_unown_name(prompter_);
    g_dbus_connection_remove_filter(session_, filter_);
    g_object_unref(session_);
  }

  void lock() { call("org.freedesktop.Secret.Service", "Lock", g_variant_new_parsed("([%o],)", kDefault)); }
  void unlock() { useMasterPassword("UnlockWithMasterPassword", g_variant_new_object_path(kDefault)); }
  /// With all that is in it, as on a computer where nobody has needed one yet.
  void remove() { call("org.freedesktop.Secret.Collection", "Delete", nullptr, kDefault); }
  void create() {
    useMasterPassword("CreateWithMasterPassword",
                      g_variant_new_parsed("{'org.freedesktop.Secret.Collection.Label': <'login'>}"));
  }
  /// How often this program has had the user asked to unlock or to make it.
  int questions() const { return questions_; }

 private:
  static constexpr const char* kDefault = "/org/freedesktop/secrets/aliases/default";

  /// The one that tools/session has given the keyring.
  void useMasterPassword(const char* method, GVariant* keyring) {
    GVariant* opened = call("org.freedesktop.Secret.Service", "OpenSession", g_variant_new_parsed("('plain', <''>)"));
    const char* path = nullptr;
    g_variant_get(opened, "(v&o)", nullptr, &path);
    call("org.gnome.keyring.InternalUnsupportedGuiltRiddenInterface", method,
         g_variant_new_parsed("(%*, (%o, @ay [], @ay [10], 'text/plain'))", keyring, path));
    g_variant_unref(opened);
  }
  GVariant* call(const char* interface, const char* method, GVariant* arguments,
                 const char* object = "/org/freedesktop/secrets") {
    GVariant* answer = g_dbus_connection_call_sync(session_, "org.freedesktop.secrets", object, interface, method,
                                                   arguments, nullptr, G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr);
    if (!answer) throw std::runtime_error(method);
    return answer;
  }
  static GDBusMessage* count(GDBusConnection*, GDBusMessage* message, gboolean isIncoming, gpointer questions) {
    if (!isIncoming && g_strcmp0(g_dbus_message_get_member(message), "Prompt") == 0)
      ++*static_cast<std::atomic<int>*>(questions);
    return message;
  }

  GDBusConnection* const session_ = g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr);
  guint filter_, prompter_;
  std::atomic<int> questions_ = 0;
};
