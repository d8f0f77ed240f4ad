/*
 * Uploads a film from the disk and starts it as the shared video once the service has given it a
 * key. The Transfer made in begin() also serves as the upload's identity: send() keeps its own
 * pointer and gives up when transfer_ is no longer the same. Meanwhile the listeners watch the
 * room, the reconnecting, the co-hosts and the shared video. They stop the upload through end(),
 * which leaves no trace, or through fail(), which keeps the film's name beside the reason.
 */
#include "providers/room/shared_media_upload.h"

#include <filesystem>

#include "core/utils/text.h"
#include "data/datasources/shared_media_remote_datasource.h"
#include "l10n/texts.h"
#include "media/playout/player.h"
#include "providers/room/room_failure.h"
#include "services/api_error_text.h"
#include "toolkit/name.h"

using namespace std::chrono_literals;

namespace app {

Task<bool> isFilm(std::string file) {
  using Phase = media::PlayerState::Phase;
  const auto devices = localMediaProvider();
  const auto player = std::make_shared<media::Player>(*devices->speakers, file);
  const Completer<bool> opened;
  const auto opening = player->listen([opened](const media::PlayerState& now) {
    if (now.phase != Phase::opening) opened.complete(now.phase != Phase::failed);
  });
  if (!co_await opened.future()) co_return false;
  bool hasPicture = false;  // else it is only a sound
  // hasPicture is read right after this call, so only a frame that is handed over during it
  // counts.
  const auto first = player->picture()->tap([&](const media::FramePtr&) { hasPicture = true; });
  co_return hasPicture;
}

/// By the end of its name, which may hold anything.
static std::string typeOf(const std::string& file) {
  std::string type = lowerCase(std::filesystem::path(file).extension());
  // This takes the dot away too: "Trip.MP4" becomes video/mp4. A name without an ending also
  // counts as mp4.
  std::erase_if(type, [](char c) { return !g_ascii_isalnum(c); });
  return "video/" + (type.empty() ? "mp4" : type);
}

static std::string nameOf(const std::string& file) {
  const std::unique_ptr<char, decltype(&g_free)> name(g_filename_display_basename(file.c_str()), g_free);
  const std::string plain = plainName(name.get());
  return plain.empty() ? texts.chat_typeVideo : plain;
}

SharedMediaUpload::SharedMediaUpload(std::string meetingId)
    : StateNotifier({}), meetingId_(std::move(meetingId)), service_(sharedMediaRemoteDatasourceProvider()) {
  const auto changed = [this](auto&&...) { follow(); };
  subscriptions_.push_back(room_->listen(changed));
  subscriptions_.push_back(reconnect_->listen(changed));
  subscriptions_.push_back(coHosts_->listen(changed));
  subscriptions_.push_back(media_->listen([this](const SharedMediaState& media) { followVideo(media); }));
}

SharedMediaUpload::~SharedMediaUpload() { end(); }

void SharedMediaUpload::begin(const std::string& file) {
  end();
  set({.film = nameOf(file)});
  transfer_ = std::make_shared<Transfer>();
  progress_ =
      transfer_->sent.listen([this](double sent) { update([&](auto& now) { now.percent = int(100 * sent); }); });
  // send() copies transfer_ and reads the film's name from the state, so both have to be set
  // before it starts.
  spawn(send(file));
  // The listeners tell of changes; a meeting that is already over is noticed here.
  follow();
}

void SharedMediaUpload::end() {
  // Dropped first, so that no late percentage gets into the emptied state.
  progress_ = {};
  if (const auto transfer = std::exchange(transfer_, nullptr)) transfer->stop.request_stop();
  set({});
}

void SharedMediaUpload::fail(std::string reason) {
  // end() empties the state, so the name is saved before.
  const std::string film = state().film;
  end();
  set({.film = film, .failure = std::move(reason)});
}

Task<void> SharedMediaUpload::send(std::string file) {
  const auto transfer = transfer_;
  const std::string name = state().film;
  const auto key = co_await service_->uploadVideo(
      room_->state().pass(), {.fileName = name, .contentType = typeOf(file), .file = file}, transfer);
  // Another pointer means that end() or begin() came in between, and the result is dropped.
  if (transfer != transfer_) co_return;
  if (!key || key->empty()) {
    g_warning("Shared media upload failed: %s", key ? "no key" : key.error().message.c_str());
    // An empty key is a failure without an error, so error() may be asked only if there is no key.
    const bool hasReason = !key && key.error().status;
    co_return fail(hasReason ? apiErrorText(key.error(), texts.room_sharedMediaUploadFailed)
                             : texts.room_sharedMediaUploadFailed);
  }
  // The film may be there before the user is back from a loss.
  while (!room_->state().isLive() || !media_->startFile(*key, name)) {
    // Tried again every second until the room is live and the channel takes the start.
    co_await sleepFor(1s);
    if (transfer != transfer_) co_return;
  }
  end();
}

/// The upload goes on while the client may still come back to the meeting by itself.
void SharedMediaUpload::follow() {
  if (!transfer_) return;
  const RoomState& room = room_->state();
  const auto* rule = room.failure ? &ruleFor(*room.failure) : nullptr;
  const bool hasLeft = room.phase == RoomState::Phase::disconnected || (rule && rule->isAlwaysTerminal());
  // Without participants the role isn't judged, so an emptied room doesn't pass for a lost right.
  const bool isHostNoMore = room.self() && !isEffectiveHost(room, coHosts_->state());
  if (hasLeft || isHostNoMore) return end();  // the user is told of that anyway
  const bool hasGivenUp = reconnect_->state().phase == RoomReconnectStatus::Phase::exhausted;
  if (rule && (hasGivenUp || !rule->allowsComingBack())) fail(texts.room_sharedMediaUploadFailed);
}

void SharedMediaUpload::followVideo(const SharedMediaState& media) {
  if (!media.session) return;
  const std::string video = media.session->provider + media.session->sourceId;
  // Noted even while nothing is on its way, so that a video that already plays isn't taken for a
  // new one during a later upload. A new position of the same video gives the same text and
  // changes nothing.
  const bool isAnother = std::exchange(video_, video) != video;
  if (transfer_ && isAnother && !media.isLocalController()) fail(texts.room_sharedMediaOtherBegan);
}

}  // namespace app
