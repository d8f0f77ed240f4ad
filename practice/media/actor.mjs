// A participant that the server plays: with moving picture and sound, so that nobody practises alone.
import { DataPacket, ParticipantInfo_Kind, TrackSource, TrackType, VideoLayer } from '@livekit/protocol';
import { Output } from './forward.mjs';
import { Loop } from './loop.mjs';
import { Participant } from './participant.mjs';

const FACES = ['mira', 'jonas', 'sade', 'kenji'];
const PERMISSION = { canPublish: true, canSubscribe: true, canPublishData: true, canPublishSources: [] };

export class Actor extends Participant {
  #number;

  /** `number` decides on the face, and keeps people from moving in step. */
  constructor(room, { number = 0, isPhone = false, ...grants }) {
    super(room, { attributes: {}, permission: PERMISSION, ...grants });
    if (isPhone) this.info.kind = ParticipantInfo_Kind.SIP;
    this.#number = number;
  }

  start() {
    this.setActive();
    const face = FACES[this.#number % FACES.length];
    if (this.info.kind !== ParticipantInfo_Kind.SIP) this.#play(Loop.ofPictures(face, 37 * this.#number), { name: 'camera', source: TrackSource.CAMERA });
    this.#play(Loop.ofSound('hum'), { name: 'microphone', source: TrackSource.MICROPHONE });
  }

  #play(loop, details) {
    const { kind, sizes } = loop;
    const layers = sizes?.map(([width, height], quality) => new VideoLayer({ quality, width, height }));
    const [width, height] = sizes?.at(-1) ?? [];
    const type = kind === 'audio' ? TrackType.AUDIO : TrackType.VIDEO;
    const track = this.addTrack({ type, layers, width, height, ...details });
    track.loop = loop;
    this.publish(track, loop.source);
  }

  /** Sees people in a small tile, so that their clients have as much to do as in a real meeting. */
  offerTrack(other, { source }) {
    if (other instanceof Actor || source.kind !== 'video') return;
    const seen = new Output(source, () => {});
    seen.open();
    seen.configure({ quality: 0 });
  }

  #trackOf(source) {
    return [...this.tracks.values()].find(({ info }) => info.source === source);
  }

  share(on) {
    const shared = this.#trackOf(TrackSource.SCREEN_SHARE);
    if (on && !shared) this.#play(Loop.ofPictures('slides'), { name: 'screen', source: TrackSource.SCREEN_SHARE });
    if (!on && shared) this.unpublish(shared);
  }

  /** Does what a host asks: to be heard, or seen. */
  receiveData(bytes) {
    const { case: kind, value } = DataPacket.fromBinary(bytes).value;
    if (kind !== 'user' || value.topic !== 'request') return;
    const isVideo = Buffer.from(value.payload).includes('"video"');
    const track = this.#trackOf(isVideo ? TrackSource.CAMERA : TrackSource.MICROPHONE);
    if (track) this.setMuted(track.info.sid, false);
  }

  setMuted(sid, muted) {
    super.setMuted(sid, muted);
    const track = this.tracks.get(sid);
    if (track) track.loop.isPaused = muted;
  }
}
