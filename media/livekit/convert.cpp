#include "media/livekit/convert.h"

#include "toolkit/name.h"

namespace media::core {

Source sourceOf(pb::TrackSource source) {
  switch (source) {
    case pb::SOURCE_CAMERA:
      return Source::camera;
    case pb::SOURCE_MICROPHONE:
      return Source::microphone;
    case pb::SOURCE_SCREENSHARE:
      return Source::screen;
    case pb::SOURCE_SCREENSHARE_AUDIO:
      return Source::screenAudio;
    default:
      return Source::unknown;
  }
}

pb::TrackSource toCore(Source source) {
  switch (source) {
    case Source::camera:
      return pb::SOURCE_CAMERA;
    case Source::microphone:
      return pb::SOURCE_MICROPHONE;
    case Source::screen:
      return pb::SOURCE_SCREENSHARE;
    case Source::screenAudio:
      return pb::SOURCE_SCREENSHARE_AUDIO;
    case Source::unknown:
      break;
  }
  return pb::SOURCE_UNKNOWN;
}

ConnectionQuality qualityOf(pb::ConnectionQuality quality) {
  switch (quality) {
    case pb::QUALITY_POOR:
      return ConnectionQuality::poor;
    case pb::QUALITY_GOOD:
      return ConnectionQuality::good;
    case pb::QUALITY_EXCELLENT:
      return ConnectionQuality::excellent;
    case pb::QUALITY_LOST:
      return ConnectionQuality::lost;
  }
  return ConnectionQuality::unknown;
}

Room::End endOf(pb::DisconnectReason reason) {
  switch (reason) {
    case pb::ROOM_DELETED:
    case pb::ROOM_CLOSED:
      return Room::End::roomDeleted;
    case pb::PARTICIPANT_REMOVED:
      return Room::End::removed;
    case pb::DUPLICATE_IDENTITY:
      return Room::End::joinedElsewhere;
    case pb::STATE_MISMATCH:
    case pb::JOIN_FAILURE:
      return Room::End::sessionExpired;
    case pb::SERVER_SHUTDOWN:
      return Room::End::serverShutdown;
    default:
      return Room::End::connectionLost;
  }
}

Permissions permissionsOf(const pb::ParticipantPermission& given) {
  Permissions made{.publish = given.can_publish()};
  for (const int source : given.can_publish_sources())
    made.sources.push_back(sourceOf(static_cast<pb::TrackSource>(source)));
  return made;
}

Participant participantOf(const pb::ParticipantInfo& info) {
  Participant made{.sid = info.sid(),
                   .identity = info.identity(),
                   .name = app::plainName(info.name()),
                   .metadata = info.metadata(),
                   .isPhone = info.kind() == pb::PARTICIPANT_KIND_SIP};
  if (info.has_permission()) made.permissions = permissionsOf(info.permission());
  return made;
}

/// LiveKit's native clients don't say what a track is (camera, microphone …), unless told to.
static Source sourceOf(const pb::TrackPublicationInfo& info) {
  if (info.source() != pb::SOURCE_UNKNOWN) return sourceOf(info.source());
  return info.kind() == pb::KIND_VIDEO ? Source::camera : Source::microphone;
}

Publication publicationOf(const pb::TrackPublicationInfo& info) {
  return {.sid = info.sid(),
          .source = sourceOf(info),
          .isVideo = info.kind() == pb::KIND_VIDEO,
          .muted = info.muted(),
          .encrypted = info.encryption_type() != pb::NONE};
}

SendStats statsOf(const pb::GetStatsCallback& reply) {
  SendStats stats;
  for (const auto& entry : reply.stats()) {
    if (entry.has_codec()) stats.codec = entry.codec().codec().mime_type();
    if (!entry.has_outbound_rtp()) continue;
    constexpr const char* kReasons[] = {"none", "cpu", "bandwidth", "other"};
    const auto& sent = entry.outbound_rtp().outbound();
    stats.bytes += entry.outbound_rtp().sent().bytes_sent();
    stats.layers.push_back({.rid = sent.rid(),
                            .width = static_cast<int>(sent.frame_width()),
                            .height = static_cast<int>(sent.frame_height()),
                            .fps = sent.frames_per_second(),
                            .limitedBy = kReasons[sent.quality_limitation_reason()]});
  }
  return stats;
}

}  // namespace media::core
