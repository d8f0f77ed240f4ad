// A film from the user's own disk, on its way to everybody in the meeting.
//
//   if (!co_await isFilm(file)) ...
//   upload_->begin(file);       it plays as soon as it is there
#pragma once

#include "core/network/http_client.h"
#include "providers/room/room_reconnect_controller.h"
#include "providers/room/shared_media_provider.h"

namespace app {

class SharedMediaRemoteDatasource;

/// Whether players like ours would show a picture.
Task<bool> isFilm(std::string file);

struct SharedMediaUploadState {
  std::string film;     ///< its name; empty: there is none
  int percent = 0;      ///< how much of it has been sent
  std::string failure;  ///< why it won't come, for people
  bool operator==(const SharedMediaUploadState&) const = default;
};

/// One at a time. It ends with the meeting, with the user's right to play videos, and when somebody else begins one.
class SharedMediaUpload : public StateNotifier<SharedMediaUploadState> {
 public:
  explicit SharedMediaUpload(std::string meetingId);
  ~SharedMediaUpload() override;

  /// In place of the one before.
  void begin(const std::string& file);
  /// Ends the upload, and forgets why it failed.
  void end();

 private:
  Task<void> send(std::string file);
  void fail(std::string reason);
  void follow();
  void followVideo(const SharedMediaState& media);

  const std::string meetingId_;
  const std::shared_ptr<SharedMediaRemoteDatasource> service_;
  const std::shared_ptr<SharedMediaController> media_ = sharedMediaNotifierProvider(meetingId_);
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<RoomReconnectController> reconnect_ = roomReconnectControllerProvider();
  const std::shared_ptr<CoHostNotifier> coHosts_ = coHostProvider();
  std::shared_ptr<Transfer> transfer_;  // null: nothing is on its way
  std::string video_;                   // the latest that all watch or have watched
  Subscription progress_;
  std::vector<Subscription> subscriptions_;
};
inline Provider<SharedMediaUpload, std::string> sharedMediaUploadProvider;

}  // namespace app
