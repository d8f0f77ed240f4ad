// Emojis that people send each other in a meeting. Each is there for a few seconds.
#pragma once

#include "providers/preferences/display_prefs_provider.h"
#include "providers/room/room_provider.h"

namespace app {

struct Reaction {
  int id = 0;
  std::string emoji, identity;  ///< whose it is, as on the media server
  bool operator==(const Reaction&) const = default;
};

/// Its state has all reactions that are on screen now, the latest last. Whoever shows them looks at
/// `DisplayPrefs::showReactions`.
class ReactionsNotifier : public StateNotifier<std::vector<Reaction>> {
 public:
  explicit ReactionsNotifier(std::chrono::milliseconds life = std::chrono::milliseconds(5500));

  /// Nothing happens while the user wants no reactions.
  void send(const std::string& emoji);
  /// Null if there is none.
  const Reaction* latestOf(const std::string& identity) const;

 private:
  void receive(const media::DataPacket& packet);
  Task<void> show(std::string emoji, std::string identity);

  const std::chrono::milliseconds life_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const Subscription packets_;
  int last_ = 0;
};
inline Provider<ReactionsNotifier> reactionsProvider;

}  // namespace app
