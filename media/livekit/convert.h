// What the core's messages say, in the words of media/room.h.
#pragma once

#include "livekit/core.pb.h"
#include "media/room.h"

namespace media::core {

namespace pb = livekit::proto;

Source sourceOf(pb::TrackSource source);
pb::TrackSource toCore(Source source);
ConnectionQuality qualityOf(pb::ConnectionQuality quality);
Room::End endOf(pb::DisconnectReason reason);
Permissions permissionsOf(const pb::ParticipantPermission& given);
Participant participantOf(const pb::ParticipantInfo& info);
Publication publicationOf(const pb::TrackPublicationInfo& info);
SendStats statsOf(const pb::GetStatsCallback& reply);

}  // namespace media::core
