#include "ui/pages/room/meeting_roles.h"

#include "core/utils/text.h"

using namespace ui;

namespace app {

MeetingRoles::MeetingRoles(El page, const std::string& meetingId) : events_(meetingEventsProvider(meetingId)) {
  setRoot(page);
  changed_ = events_->on(WsEventType::roleChanged, [this](const MeetingEvent& event) { hear(event); });
  watch(root(), room_, [this](const RoomState& room) { follow(room); });
}

void MeetingRoles::hear(const MeetingEvent& event) {
  const std::string role = event.text("newRole");
  if (role.empty()) return;
  lowerCase(role) == "cohost" ? coHosts_->grant(event.identity) : coHosts_->revoke(event.identity);
  tell();
}

/// Only a change on the media server counts: an event may have come before it.
void MeetingRoles::follow(const RoomState& room) {
  const auto former = std::exchange(marked_, {});
  for (const auto& who : room.participants)
    if (isCoHost(*who)) marked_.insert(who->identity);
  for (const std::string& identity : former)
    if (!marked_.contains(identity)) coHosts_->revoke(identity);
  for (const std::string& identity : marked_)
    if (!former.contains(identity)) coHosts_->grant(identity);
  tell();
}

void MeetingRoles::tell() {
  const auto* self = room_->state().self();
  if (!self) return;
  const bool isCoHost = coHosts_->state().contains(self->identity);
  if (std::exchange(isCoHost_, isCoHost) == !isCoHost)
    showAppToast(root(), isCoHost ? texts.room_youAreCoHost : texts.room_coHostRemovedForYou);
}

}  // namespace app
