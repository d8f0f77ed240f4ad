// A shared video from the video site, in a page of the service's web application that embeds it.
#pragma once

#include <atomic>

#include "media/tracks.h"
#include "providers/devices/local_media_provider.h"
#include "ui/widgets/room/shared_media/shared_player.h"
#include "ui/widgets/room/shared_media/youtube_external_card.h"
#include "web_video/web_video.h"

namespace app {

class SharedYoutubePlayer : public SharedPlayer {
 public:
  /// With controls, the user can move the video to another position. Without them, nothing in the page can be pressed.
  SharedYoutubePlayer(SharedMediaSession session, bool hasControls, bool muted);

  void play() override { command("playVideo"); }
  void pause() override { command("pauseVideo"); }
  void seek(std::chrono::milliseconds position) override;
  /// Not muted in the page: WebKit stops silent videos that nobody sees, as behind the mini window.
  void setMuted(bool muted) override { *muted_ = muted; }
  void follow(const SharedMediaSession& session) override;

 private:
  void load();
  void command(const char* name, const std::string& arguments = "[]");
  void receive(const std::string& message);
  void onGone();
  void watch();
  void fail(std::optional<int> refusal = {});

  const std::shared_ptr<LocalMedia> media_ = localMediaProvider();
  const std::shared_ptr<media::AudioTrack> sound_ = media::AudioTrack::create("web-video");
  const media::Tap heard_ = media_->speakers->play(*sound_);
  SharedMediaSession session_;
  const bool hasControls_;
  const std::shared_ptr<std::atomic<bool>> muted_ = std::make_shared<std::atomic<bool>>();
  std::unique_ptr<WebVideo> web_;
  YoutubeExternalCard* card_ = nullptr;  // once it has failed
  int state_ = -1;                       // as the site numbers them
  bool wasHeard_ = false, wasAskedAgain_ = false, hasPlayed_ = false;
  Timer patience_, silence_, leaving_;
};

}  // namespace app
