/*
 * A button that shows the kind of speakers in use and opens a menu to change them. Its icon
 * follows the media state and its visibility the list of output devices, each by its own watch.
 * choose() only passes on the choice; the icon changes once the state names other speakers.
 */
#include "ui/widgets/room/controls/audio_output_button.h"

#include "ui/widgets/room/controls/device_menu.h"

using namespace ui;

namespace app {

static const char* iconOf(const std::optional<Device>& speakers) {
  // With no speakers chosen it counts as a plain speaker, so there is an icon for that too.
  switch (speakers ? DeviceService::classifyAudioOutputDevice(*speakers) : AudioOutputType::speaker) {
    case AudioOutputType::bluetooth:
      return "bluetooth";
    case AudioOutputType::headphones:
      return "headphones";
    case AudioOutputType::earpiece:
      return "phone_in_talk";
    case AudioOutputType::speaker:
    case AudioOutputType::other:
      break;
  }
  return "volume_up";
}

AudioOutputButton::AudioOutputButton() {
  setRoot(iconButton("volume_up", texts.room_audioOutput, "bar-button", [this] { return choose(); }));
  root().id("audio-output");
  watch(root(), media_, &LocalMediaState::speakers,
        [this](const std::optional<Device>& speakers) { root().icon(iconOf(speakers)); });
  watch(root(), audioOutputDevicesProvider(), [this](const DeviceList& all) { root().visible(!all.empty()); });
}

Task<void> AudioOutputButton::choose() {
  // A menu closed without a choice gives nothing, and the device in use is left as it is.
  if (const auto choice = co_await showSpeakerMenu(root())) co_await media_->switchAudioOutputDevice(choice->id);
}

}  // namespace app
