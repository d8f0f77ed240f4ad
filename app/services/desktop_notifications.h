// Messages of the desktop, for users who are at another window.
//
//   notifications_->show("waiting:" + id_, texts.room_waitingNotifyTitle, texts.room_waitingNotifyBody(name));
//   notifications_->withdraw("waiting:" + id_);
//
//   watch(root(), notificationTapProvider(), [this](const std::string& key) {
//     if (key != "waiting:" + id_) return;
//     notificationTapProvider()->set("");
//     openParticipants();
//   });
//
// Without a bus, or a server on it that shows them, nothing happens.
#pragma once

#include <gio/gio.h>

#include <cstdint>
#include <map>
#include <string>

#include "toolkit/async/turns.h"
#include "toolkit/state/provider.h"

namespace app {

/// The key of the message that was clicked, once the window is in front. Whoever has dealt with it empties it.
inline Provider<ValueNotifier<std::string>> notificationTapProvider{Keep::always};

class DesktopNotifications : public Lifetime {
 public:
  /// `bus`: the session's. It may be null.
  explicit DesktopNotifications(GDBusConnection* bus = programsBus());
  ~DesktopNotifications();

  /// Replaces the message that was last shown with this key, if it is still there.
  void show(const std::string& key, std::string title, std::string text) {
    wish(key, Message{std::move(title), std::move(text)});
  }
  void withdraw(const std::string& key) { wish(key, std::nullopt); }

 private:
  struct Message {
    std::string title, text;
  };
  using Wish = std::optional<Message>;      // none: it shall go
  using Reply = std::shared_ptr<GVariant>;  // null if the call has failed

  static GDBusConnection* programsBus();
  void wish(const std::string& key, Wish wish);
  Task<void> fulfil(std::string key);
  Task<std::uint32_t> notify(Message message, std::uint32_t replaced);
  Task<Reply> call(const char* method, GVariant* arguments);
  void heed(const std::string& signal, GVariant* arguments);

  GDBusConnection* const bus_;
  guint signals_ = 0, server_ = 0;
  Turns turns_;
  std::map<std::string, Wish> wishes_;          // by key; of two, the newer one counts
  std::map<std::string, std::uint32_t> shown_;  // the server's numbers
  std::string activationToken_;                 // comes just before its click
};
inline Provider<DesktopNotifications> desktopNotificationsProvider{Keep::always};

}  // namespace app
