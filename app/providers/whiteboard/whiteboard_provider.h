// The whiteboard of the meeting that the user is in: which one is open, what is on it, who may draw. What the user's
// hand does is in whiteboard_drawing.h; docs/whiteboard.md tells how all boards become the same.
//
//   board_ = whiteboardNotifierProvider(meetingId);
//   if (!board_->open()) showAppToast(root(), texts.room_connectingRealtime);
#pragma once

#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/meeting_events.h"
#include "providers/room/meeting_sync.h"
#include "providers/whiteboard/whiteboard_exchange.h"
#include "providers/whiteboard/whiteboard_keeper.h"
#include "providers/whiteboard/whiteboard_state.h"

namespace app {

/// What the whiteboard works with. Tests pass their own, to have several people in one program.
struct WhiteboardDependencies {
  std::shared_ptr<RoomNotifier> room = roomNotifierProvider();
  std::shared_ptr<WebSocketNotifier> channel = webSocketNotifierProvider();
  std::shared_ptr<ApiClient> client = apiClientProvider();
  std::shared_ptr<MeetingEvents> events = nullptr;  ///< null: the meeting's
};

class WhiteboardController : public StateNotifier<WhiteboardState> {
 public:
  explicit WhiteboardController(std::string meetingId, WhiteboardDependencies dependencies = {});

  // For hosts and co-hosts; nothing happens for others. False: without the realtime channel it can't be done at the
  // moment. ("Connecting to realtime channel...")
  bool open();
  Task<bool> close();  ///< stores the board first, for two seconds at most
  bool clear();
  bool setAllowAllDraw(bool allowed);
  /// Takes away all that was drawn by people who have never been host here.
  void clearParticipantInk();

  /// Stores the board with the service now. Completes after two seconds at most; storing goes on if it takes longer.
  Task<void> store() { return keeper_.store(); }
  /// How long it is until the meeting ends by itself. After that the service takes nothing more, so everything is
  /// stored at once in the last seconds.
  void setSecondsLeft(std::optional<int> seconds);

  /// Something that the user is about to do, on the board as it is now.
  WbOp draft(decltype(WbOp::what) what);
  void perform(WbOp op);
  /// Sends a packet to the others as fast as possible: see WbLivePacket and WbCursorPacket.
  void sendLive(std::string packet);
  bool isOwn(const WbOp& mark) const { return mark.by == me_; }
  /// The latest mark of the user's own; null if there is none.
  WbMark ownLatest() const { return board_.lastBy(me_); }

  const std::shared_ptr<ValueNotifier<WbOthers>> others = std::make_shared<ValueNotifier<WbOthers>>();
  /// Counts up when the board is about to close: what is done on it now is still stored.
  const std::shared_ptr<ValueNotifier<int>> closing = std::make_shared<ValueNotifier<int>>();

 private:
  using Clock = std::chrono::steady_clock;

  /// What somebody did without being allowed to. The news that they are may still be on its way.
  struct Early {
    WbOp op;
    Clock::time_point at;
  };

  // Which board is open, as the service tells.
  void askForSession();
  bool announce(const WhiteboardSession& session);
  bool announceOpening();
  void follow(const WhiteboardSession& told);
  void putDownStroke() { closing->set(closing->state() + 1); }

  // Who is there, and what they may do.
  void followRoom(const RoomState& room);
  void followRights();
  bool isModerator(const std::string& identity) const;
  bool mayDraw(const std::string& identity) const;

  // What is on the board.
  void receive(WbOp op);
  void receiveLive(const media::DataPacket& packet);
  void take(WbOp op);
  void takeEarly();
  void expireSoon();
  std::vector<WbOp> toRepeat();
  void show();
  void showOthers();

  const std::string meetingId_;
  const WhiteboardDependencies dependencies_;
  const std::shared_ptr<MeetingEvents> events_;
  const std::shared_ptr<CoHostNotifier> coHosts_ = coHostProvider();

  bool isUpToDate_ = false;    // the service has told which board is open since the last loss
  Timer assumeNoneOpen_;       // strikes if the service doesn't tell
  WhiteboardSession opening_;  // the board that the user has opened last
  Timer openAgain_;            // strikes if the news of it gets lost

  std::string me_;                      // the user's identity in the room
  bool isInside_ = false;               // the user is in the media room and connected
  std::map<std::string, bool> people_;  // who is here or has left, and whether as host or co-host
  Clock::time_point restrictedAt_;      // since when only hosts may draw

  WbBoard board_;             // kept while none is open, as marks may arrive before the news that one is
  WbBoard before_;            // the last one that was closed: copies of its marks may still come, a second late
  WbLive live_;               // what others are drawing at the moment
  std::vector<Early> early_;  // not on the board yet
  Timer expire_;              // drops what stays too long in these two
  int drafts_ = 0;            // so many were made; each has its number in its id

  WhiteboardKeeper keeper_;      // stores the board with the service
  WhiteboardExchange exchange_;  // tells the others what the user does, and the other way round
  std::vector<Subscription> subscriptions_;
  MeetingSync sync_{meetingId_, [this] { askForSession(); }, dependencies_.room, dependencies_.channel};
};
inline Provider<WhiteboardController, std::string> whiteboardNotifierProvider;

}  // namespace app
