// One person in the list of participants: who they are, what they are doing, and what one may do about it.
#pragma once

#include "core/utils/unseen.h"
#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/participant_actions.h"
#include "providers/room/room_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

class ParticipantRow : public ui::Component {
 public:
  /// `panel` carries out what is asked for, because the row goes when one scrolls on.
  ParticipantRow(std::string identity, ui::Component& panel, const Unseen& listMoved);

 private:
  struct Device {
    ui::El button;
    std::optional<ParticipantAction> action;  // without one, the button is only a sign
    Unseen change;                            // when somebody else turns the device on or off
  };
  void refresh();
  void showName(const media::Participant& participant);
  void showMicrophone(const media::Participant& participant, const ParticipantActionFacts& facts);
  void showCamera(const media::Participant& participant, const ParticipantActionFacts& facts);
  void offer(Device& device, const std::optional<OfferedAction>& offered);
  void showVoice();

  const std::string identity_;
  ui::Component& panel_;
  const Unseen& listMoved_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<CoHostNotifier> coHosts_ = coHostProvider();
  media::ParticipantPtr shown_;
  ui::El avatar_, name_, role_, sharing_, hand_;
  Device microphone_, camera_;
  Unseen moved_;
  Timer voice_;
  int voiceStep_ = 0;
};

}  // namespace app
