// A room of the media server: who is in it, and what they are told of each other.
import { randomBytes } from 'node:crypto';
import { DisconnectReason, Room as RoomInfo } from '@livekit/protocol';
import { CODECS } from './webrtc.mjs';

const SPEAKER_INTERVAL_MS = 400;
const SPEAKING_LEVEL = 0.02; // about -34 dBov
const LEVEL_STEPS = 8;

export const newSid = (prefix) => `${prefix}_${randomBytes(6).toString('hex')}`;
export const enabledCodecs = [...CODECS.audio, ...CODECS.video].map(({ mimeType }) => ({ mime: mimeType }));

export class Room {
  participants = new Map(); // by identity
  #levels = new Map(); // of those who speak, by sid
  #timer = setInterval(() => this.#updateSpeakers(), SPEAKER_INTERVAL_MS);

  /** `report(event, participant)` is told who has "joined" and "left"; `onClose` that the room is gone. */
  constructor(name, { report, onClose }) {
    Object.assign(this, { name, report, onClose });
    const now = Date.now();
    this.info = new RoomInfo({
      sid: newSid('RM'),
      name,
      creationTime: BigInt(Math.floor(now / 1000)),
      creationTimeMs: BigInt(now),
      enabledCodecs,
    });
  }

  currentInfo() {
    const participants = this.visible();
    this.info.numParticipants = participants.length;
    this.info.numPublishers = participants.filter((p) => p.tracks.size).length;
    return this.info;
  }

  others(participant) {
    return [...this.participants.values()].filter((p) => p !== participant);
  }

  /** The others whom `participant` may know of; without one, all whom anybody may know of. */
  visible(participant) {
    return this.others(participant).filter((p) => !p.info.permission.hidden);
  }

  /** The people who may know of `participant`. */
  audience(participant) {
    return participant.info.permission.hidden ? [participant] : [...this.participants.values()];
  }

  /** A newcomer replaces somebody who has the same identity. */
  add(participant) {
    const previous = this.participants.get(participant.info.identity);
    this.participants.set(participant.info.identity, participant);
    previous?.leave(DisconnectReason.DUPLICATE_IDENTITY);
    participant.start();
    this.announce(participant, this.audience(participant).filter((p) => p !== participant));
    this.report('joined', participant);
  }

  /** Tells everyone (or `receivers`) the present state of a participant. */
  announce(participant, receivers = this.audience(participant)) {
    participant.info.version++;
    const participants = [participant.info.clone()];
    for (const receiver of receivers) receiver.send('update', { participants });
  }

  /** Clients show that the service records. */
  setRecording(isOn) {
    this.info.activeRecording = isOn;
    for (const p of this.participants.values()) p.send('roomUpdate', { room: this.currentInfo() });
  }

  remove(participant) {
    const { identity, sid } = participant.info;
    this.#levels.delete(sid);
    if (this.participants.get(identity) === participant) {
      this.participants.delete(identity);
      this.report('left', participant);
    }
    this.announce(participant);
    if (!this.participants.size) this.close();
  }

  /** Ends the room for everyone. */
  close(reason = DisconnectReason.ROOM_DELETED) {
    clearInterval(this.#timer);
    this.onClose();
    for (const participant of this.participants.values()) participant.leave(reason);
  }

  /** As a real server, it tells only whose level has changed. */
  #updateSpeakers() {
    const speakers = [];
    for (const { info, tracks } of this.visible()) {
      const levels = [...tracks.values()].map(({ info, source }) => (info.muted ? 0 : source?.takeLevel() ?? 0));
      const loudest = Math.max(0, ...levels);
      const level = loudest < SPEAKING_LEVEL ? 0 : Math.ceil(loudest * LEVEL_STEPS) / LEVEL_STEPS;
      if (level === (this.#levels.get(info.sid) ?? 0)) continue;
      if (level) this.#levels.set(info.sid, level);
      else this.#levels.delete(info.sid);
      speakers.push({ sid: info.sid, level, active: level > 0 });
    }
    if (speakers.length) for (const p of this.participants.values()) p.send('speakersChanged', { speakers });
  }

  /** For somebody who begins to receive a person who is speaking already: they haven't been told yet. */
  tellLevel(receiver, { info: { sid } }) {
    const level = this.#levels.get(sid);
    if (level) receiver.send('speakersChanged', { speakers: [{ sid, level, active: true }] });
  }
}
