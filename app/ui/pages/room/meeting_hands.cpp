#include "ui/pages/room/meeting_hands.h"

#include "providers/preferences/display_prefs_provider.h"
#include "providers/room/room_provider.h"
#include "services/ui_sound_service.h"

using namespace ui;

namespace app {

MeetingHands::MeetingHands(El page, const std::string& meetingId) : events_(meetingEventsProvider(meetingId)) {
  setRoot(page);
  hands_->set({});
  localHandRaisedProvider()->set(false);
  raised_ = events_->on(WsEventType::handRaised, [this](const MeetingEvent& event) { raise(event.identity); });
  lowered_ = events_->on(WsEventType::handLowered, [this](const MeetingEvent& event) {
    hands_->update([&](auto& up) { up.erase(event.identity); });
  });
}

void MeetingHands::raise(const std::string& identity) {
  if (identity.empty()) return;
  hands_->update([&](auto& up) { up.insert(identity); });
  const auto* self = roomNotifierProvider()->state().self();
  const bool isMine = self && self->identity == identity;
  if (!isMine && displayPrefsProvider()->state().handRaiseChime)
    uiSoundServiceProvider()->playHandRaise(*localMediaProvider()->speakers);
}

}  // namespace app
