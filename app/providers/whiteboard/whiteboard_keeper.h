// Keeps the open whiteboard with the service, for people who come later and for the day after. It reads what is stored
// when the user comes to the board, and stores what the user does: not each stroke, but once they pause.
//
//   keeper_.follow(session);                                     which board is open now
//   board_.apply(op, rights), keeper_.noteOwn(std::move(op));    will be stored soon
#pragma once

#include "core/network/api_client.h"
#include "data/models/whiteboard_session.h"
#include "providers/room/room_provider.h"
#include "services/whiteboard/archive.h"

namespace app {

/// Stores the rest when it goes.
class WhiteboardKeeper : public Lifetime {
 public:
  using Clock = std::chrono::steady_clock;

  struct Done {
    WbOp op;
    Clock::time_point at;
    std::optional<Clock::time_point> stored;  ///< since when it is known to be in the stored board
  };

  /// Whatever is found in the stored board comes onto `board`, and `show` is called.
  WhiteboardKeeper(std::string meetingId, const std::shared_ptr<RoomNotifier>& room, std::shared_ptr<ApiClient> client,
                   WbBoard& board, std::function<void()> show);
  ~WhiteboardKeeper() { storeRest(); }

  /// Which board is open. To be told while `board` still is the one before.
  void follow(const WhiteboardSession& session);
  void noteOwn(WbOp op);
  /// Others store what they do themselves, but may lose the connection before that.
  void noteOthers(const std::string& author);
  /// Something that others have done didn't arrive. In a while they will have stored it.
  void loadLater();

  /// Completes after two seconds at most; storing goes on if it takes longer.
  Task<void> store();
  /// Stores at once what the service may lack of the user's own, if there is anything.
  void storeRest();
  /// How long it is until the meeting ends by itself. After that the service takes nothing more. So in the last seconds
  /// everything is stored at once, and hosts also store what others do, whose clients may not hurry.
  void setSecondsLeft(std::optional<int> seconds, bool isHost);

  /// What the user has done and newcomers may lack: it isn't stored, or wasn't yet when they read the board.
  const std::vector<Done>& recent() const { return recent_; }

 private:
  void followRoom(const RoomState& room);
  void lookAfterTheGone(const RoomState& room);

  void loadTwice();
  void loadNow();
  Task<void> load();

  bool isEnding() const { return Clock::now() < mayEndUntil_; }
  bool hasUnstored() const;
  bool hasToStore() const { return storesForOthers_ || hasUnstored(); }
  void storeLater();
  void ensureStored();
  Task<void> storeWhatLacks();
  Task<void> storeNow(bool isMerged = false);

  WbBoard& board_;
  const std::function<void()> show_;
  const std::shared_ptr<WhiteboardArchive> archive_;
  MeetingPass pass_;
  bool isInside_ = false;      // the user is in the media room and connected
  WhiteboardSession session_;  // of the open board

  std::vector<Done> recent_;
  int sinceStored_ = 0;                            // how much the user has done since the board was stored
  std::map<std::string, Clock::time_point> drew_;  // when others did something last
  bool storesForOthers_ = false;                   // they may have left without storing what they did
  Clock::time_point mayEndUntil_;                  // the meeting may end at any moment until then
  bool isHost_ = false;                            // of the meeting that is about to end

  CatchUp loading_, storing_;
  struct {
    Timer load, store;
  } next_;
  Subscription following_;
};

}  // namespace app
