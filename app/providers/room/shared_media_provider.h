// A video that everybody in the meeting watches together. One of them, the controller, decides where it is;
// the others follow.
#pragma once

#include "data/models/shared_media_session.h"
#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/meeting_events.h"
#include "providers/room/meeting_sync.h"

namespace app {

struct SharedMediaState {
  std::optional<SharedMediaSession> session;  ///< none if there is no video
  int starts = 0;                             ///< how many videos the user has begun; the same one may come twice
  std::string myChatId;                       ///< empty until the user is in the meeting

  bool isLocalController() const {
    return session && !myChatId.empty() && session->controllerChatId.value_or("") == myChatId;
  }
  bool operator==(const SharedMediaState&) const = default;
};

class SharedMediaController : public StateNotifier<SharedMediaState> {
 public:
  explicit SharedMediaController(std::string meetingId);

  // They hold once the service has told everybody. False: the channel is closed, and nobody hears of it.
  bool startYoutube(const std::string& videoId);
  /// `key` is the service's name for what was uploaded, `title` the file's.
  bool startFile(const std::string& key, const std::string& title);
  bool stop();
  /// Where the video is now; for the controller only.
  void publishState(std::chrono::milliseconds position, const std::string& state, double rate = 1);

 private:
  void askForSession();
  void receive(const MeetingEvent& event);
  bool start(SharedMediaSession session);
  bool publish(const SharedMediaSession& session);

  const std::string meetingId_;
  const std::shared_ptr<WebSocketNotifier> channel_ = webSocketNotifierProvider();
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<MeetingEvents> events_ = meetingEventsProvider(meetingId_);
  std::optional<std::int64_t> startingSince_;  // when the user began a video that the service hasn't announced yet
  Timer answer_;
  std::vector<Subscription> subscriptions_;
  MeetingSync sync_{meetingId_, [this] { askForSession(); }};
};
inline Provider<SharedMediaController, std::string> sharedMediaNotifierProvider;

/// By this computer's clock, as the controller's does: since 1970.
std::int64_t nowMs();

/// Whether the user may stop the video: whoever began it may, and any host once that person has left.
bool mayStop(const SharedMediaState& media, const RoomState& room, const std::set<std::string>& coHosts);

}  // namespace app
