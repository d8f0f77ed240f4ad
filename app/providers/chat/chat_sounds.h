// The sounds that a chat's messages carry. They play on while their message is out of sight.
//
//   watch(root(), sounds->of(attachment), [this](const ChatSoundState& now) { ... });
#pragma once

#include "media/playout/player.h"
#include "providers/chat/chat_files.h"
#include "providers/devices/local_media_provider.h"

namespace app {

struct ChatSoundState {
  bool loading = false, playing = false;
  std::chrono::milliseconds position{}, length{};
  int failures = 0;  ///< rises whenever it can't be played
  std::string reason;
  bool operator==(const ChatSoundState&) const = default;
};

class ChatSound : public StateNotifier<ChatSoundState> {
 public:
  ChatSound(ChatAttachment file, std::shared_ptr<ChatLinks> links);

  Task<void> toggle();
  void seek(std::chrono::milliseconds position);  ///< nothing happens before the first toggle()
  bool canSeek() const { return player_ != nullptr; }

 private:
  void follow(const media::PlayerState& now);
  void fail(const std::string& reason);

  const ChatAttachment file_;
  const std::shared_ptr<ChatLinks> links_;
  const std::shared_ptr<LocalMedia> media_ = localMediaProvider();
  std::shared_ptr<media::Player> player_;
  Subscription following_;
  std::optional<Subscription> hearing_;  // keeps the speakers open, also outside meetings
};

class ChatSounds {
 public:
  std::shared_ptr<ChatSound> of(const ChatAttachment& file, const std::shared_ptr<ChatLinks>& links);

 private:
  std::map<std::string, std::shared_ptr<ChatSound>> sounds_;
};

}  // namespace app
