/*
 * Plays the audio attachments of messages. The first toggle() asks links_ for an address, builds a
 * player and listens to it; from then on follow() turns what the player reports into the state
 * that listeners see. Failures of either step end in fail(), which drops the player so that a
 * later toggle() can start over.
 */
#include "providers/chat/chat_sounds.h"

#include <glib.h>

#include "core/network/web_client.h"
#include "l10n/texts.h"

using namespace std::chrono_literals;

namespace app {

using Phase = media::PlayerState::Phase;

constexpr int kShort = 2 << 20;  // several minutes of speech

/// The address to play from. Many recordings don't say how long they are, nor where in the file a moment is: then
/// seeking works only with the whole file.
static Task<std::string> wholeIfShort(std::string address, const ChatAttachment& file) {
  // A file of unknown size counts as kShort and is played from its address, as is one of exactly
  // 2097152 bytes; one byte less is fetched whole.
  if (!address.starts_with("http") || file.sizeBytes.value_or(kShort) >= kShort) co_return address;
  const auto reply = co_await webClientProvider()->send({.path = address, .limit = kShort});
  if (!reply) co_return address;
  const std::unique_ptr<char, void (*)(gpointer)> data(
      g_base64_encode(reinterpret_cast<const guchar*>(reply->data.data()), reply->data.size()), g_free);
  co_return "data:application/octet-stream;base64," + std::string(data.get());
}

ChatSound::ChatSound(ChatAttachment file, std::shared_ptr<ChatLinks> links)
    : StateNotifier({.length = std::chrono::milliseconds(file.durationMs.value_or(0))}),
      file_(std::move(file)),
      links_(std::move(links)) {}

Task<void> ChatSound::toggle() {
  // Covers the wait for the links below, when player_ is still null: a second press would
  // otherwise build a second player.
  if (state().loading) co_return;
  if (player_) {
    player_->state().playing ? player_->pause() : player_->play();
    co_return;
  }
  update([](auto& now) { now.loading = true; });
  const auto links = co_await links_->of(file_);
  if (!links || !links->viewUrl) co_return fail(links ? texts.chat_accessDenied : fileFailure(links.error()));
  player_ = std::make_shared<media::Player>(*media_->speakers, co_await wholeIfShort(*links->viewUrl, file_));
  following_ = player_->listen([this](const media::PlayerState& now) { follow(now); });
  player_->play();
}

void ChatSound::seek(std::chrono::milliseconds position) {
  if (player_) player_->seek(position);
}

void ChatSound::follow(const media::PlayerState& now) {
  if (now.phase == Phase::failed) {
    g_message("[chat] a sound can't be played: %s", now.error.c_str());
    return fail(texts.chat_accessDenied);
  }
  if (!now.playing) {
    // Reset on pause, at the end and on failure, so the speakers are held only while something
    // plays.
    hearing_.reset();
  } else if (!hearing_) {
    hearing_ = media_->hear();
  }
  update([&](ChatSoundState& sound) {
    sound.loading = now.phase == Phase::opening;
    sound.playing = now.playing && !sound.loading;
    sound.position = now.phase == Phase::ended ? 0ms : now.position;
    // Never shrinks: with 60 s from the attachment and 12 s known to the player, it stays 60 s.
    sound.length = std::max(sound.length, now.length);  // from the network, sometimes only a part is known
  });
}

/// The next toggle() begins anew.
void ChatSound::fail(const std::string& reason) {
  player_ = nullptr;
  hearing_.reset();
  update([&](ChatSoundState& sound) {
    sound.loading = sound.playing = false;
    sound.position = 0ms;
    sound.reason = reason;
    // Makes two failures with the same reason unequal as states.
    ++sound.failures;
  });
}

std::shared_ptr<ChatSound> ChatSounds::of(const ChatAttachment& file, const std::shared_ptr<ChatLinks>& links) {
  // Without an id the url is the key. `links` matters only on the first call for an attachment;
  // later calls return the sound made then.
  const std::string name = file.id ? std::to_string(*file.id) : file.url.value_or("");
  auto& sound = sounds_[name];
  if (!sound) sound = std::make_shared<ChatSound>(file, links);
  return sound;
}

}  // namespace app
