// What every participant of a room has: a state that the others are told, and tracks that they can receive.
// A `Client` is one that speaks the LiveKit protocol; an `Actor` is played by the server.
import { ConnectionQuality, DataPacket_Kind, ParticipantInfo, ParticipantInfo_State, TrackInfo, TrackType } from '@livekit/protocol';
import { newSid } from './room.mjs';

export class Participant {
  tracks = new Map(); // by sid: { info, source }; the source is there once media is
  #left = false;

  constructor(room, { identity, name, metadata, attributes, permission }) {
    this.room = room;
    const now = Date.now();
    this.info = new ParticipantInfo({
      ...{ identity, name, metadata, attributes, permission },
      sid: newSid('PA'),
      state: ParticipantInfo_State.JOINED,
      joinedAt: BigInt(Math.floor(now / 1000)),
      joinedAtMs: BigInt(now),
    });
  }

  get hasLeft() {
    return this.#left;
  }

  /** To be called when the room has taken it in. */
  start() {}

  /** What the room tells it, as a message of the signalling protocol. */
  send(_name, _value) {}

  /** To be called when another's track has media, or has none any more. */
  offerTrack(_other, _track) {}
  dropTrack(_track) {}

  receiveData(_bytes, _reliable) {}

  /** Gives a `DataPacket` of this participant to the people it is meant for. */
  spreadData(packet, reliable) {
    packet.kind = reliable ? DataPacket_Kind.RELIABLE : DataPacket_Kind.LOSSY;
    packet.participantIdentity = this.info.identity;
    packet.participantSid = this.info.sid;
    const bytes = Buffer.from(packet.toBinary());
    const wanted = packet.destinationIdentities;
    for (const other of this.room.others(this)) {
      if (!wanted.length || wanted.includes(other.info.identity)) other.receiveData(bytes, reliable);
    }
  }

  setActive() {
    this.info.state = ParticipantInfo_State.ACTIVE;
    this.room.announce(this);
    this.rate(ConnectionQuality.EXCELLENT);
  }

  /** Tells everybody how good its connection is. */
  rate(quality) {
    const updates = [{ participantSid: this.info.sid, quality }];
    for (const p of this.room.audience(this)) p.send('connectionQuality', { updates });
  }

  mayPublish(source) {
    const { canPublish, canPublishSources } = this.info.permission;
    return canPublish && (!canPublishSources.length || canPublishSources.includes(source));
  }

  /** `details` are fields of `TrackInfo`. */
  addTrack(details) {
    const info = new TrackInfo({
      ...details,
      sid: newSid('TR'),
      mimeType: details.type === TrackType.AUDIO ? 'audio/opus' : 'video/VP8',
      simulcast: details.layers?.length > 1,
      disableRed: true,
    });
    const track = { info };
    this.tracks.set(info.sid, track);
    return track;
  }

  publish(track, source) {
    track.source = source;
    track.info.mid = source.mid;
    track.info.mimeType = source.codec.mimeType;
    this.#announceTracks();
    for (const other of this.room.others(this)) other.offerTrack(this, track);
  }

  unpublish(track) {
    this.tracks.delete(track.info.sid);
    const dropped = this.room.others(this).map((other) => other.dropTrack(track));
    // A real server isn't in a hurry either: its tiny pictures come before the news.
    Promise.all(dropped).then(() => this.#left || this.#announceTracks());
  }

  #announceTracks() {
    // Only tracks with media: a client given a track without any would wait for it in vain.
    this.info.tracks = [...this.tracks.values()].filter((t) => t.source).map((t) => t.info);
    this.info.isPublisher = this.info.tracks.length > 0;
    this.room.announce(this);
  }

  setMuted(sid, muted, byServer = false) {
    const track = this.tracks.get(sid);
    if (!track) return;
    track.info.muted = muted;
    if (byServer) this.send('mute', { sid, muted });
    if (track.source) this.room.announce(this);
  }

  /** `changes` are fields of `ParticipantPermission`. */
  setPermission(changes) {
    Object.assign(this.info.permission, changes);
    for (const track of this.tracks.values()) {
      if (!this.mayPublish(track.info.source)) this.withdraw(track);
    }
    this.room.announce(this);
  }

  /** Ends a track for its sender. */
  withdraw(track) {
    this.unpublish(track);
    this.send('trackUnpublished', { trackSid: track.info.sid });
  }

  /** `changes` are `name`, `metadata` and `attributes`; an empty attribute is taken away. */
  describe({ name, metadata, attributes = {} }) {
    if (name) this.info.name = name;
    if (metadata) this.info.metadata = metadata;
    for (const [key, value] of Object.entries(attributes)) {
      if (value) this.info.attributes[key] = value;
      else delete this.info.attributes[key];
    }
    this.room.announce(this);
  }

  leave(reason) {
    if (this.#left) return false;
    this.#left = true;
    for (const track of this.tracks.values()) {
      for (const other of this.room.others(this)) other.dropTrack(track);
    }
    this.info.state = ParticipantInfo_State.DISCONNECTED;
    this.info.disconnectReason = reason;
    this.info.tracks = [];
    this.room.remove(this);
    return true;
  }
}
