// From a published track to its receivers: `Source` is the track, its `Layer`s are the sizes it is sent in,
// and each receiver has an `Output`. Nothing is decoded and no bandwidth is estimated. Pictures go on as they come;
// packets are renumbered, so that a receiver sees one unbroken stream whatever layers it is made of.
import { setTimeout as sleep } from 'node:timers/promises';
import { RtpHeader, RtpPacket } from 'werift';

/** Video qualities of the LiveKit protocol. A track without simulcast has one layer, of the highest. */
export const HIGH = 2;
/** LiveKit clients name their simulcast layers so, from small to large. */
const QUALITIES = { q: 0, h: 1, f: HIGH };

/** How long the following packets wait for one that has to be sent again. */
const LOST_MS = 100;
/** A layer that has been silent for this long is taken for paused by its publisher. */
const SILENT_MS = 1000;
const KEY_FRAME_INTERVAL_MS = 300;
/** VP8 numbers its temporal layers from 0, with two bits. Each adds pictures between those of the layers below. */
const MAX_TEMPORAL = 3;
/** The most packets to ask for at once. */
const MAX_MISSING = 200;

/** Black pictures of 8 × 8 and 2 × 2, as ffmpeg encodes them; H264 with its parameters, all in one packet. */
const TINY_PICTURES = {
  'video/vp8': Buffer.from('1002009d012a080008000047088585889984880202000c0d6000feffab5080', 'hex'),
  'video/h264': Buffer.from(
    '1800186742c00ad91f8888c044000003000400000300083c48992000' + '0568cb83cb20' + '000e658884057fffff0f45000142df80',
    'hex',
  ),
};
const TINY_COUNT = 6;
const TINY_INTERVAL_MS = 33;

const signed16 = (number) => (number << 16) >> 16;

/** What a payload says of its picture; `key`: decoding can start with this packet. */
const readPayload = {
  'audio/opus': () => ({ key: true }),
  'video/vp8': readVp8,
  'video/vp9'(payload) {
    const [flags] = payload;
    const layerAt = flags & 0x80 ? (payload[1] & 0x80 ? 3 : 2) : 1;
    const spatialLayer = flags & 0x20 ? (payload[layerAt] >> 1) & 7 : 0;
    return { key: (flags & 0x48) === 0x08 && spatialLayer === 0 };
  },
  'video/h264'(payload) {
    const first = payload[0] & 31;
    const unit = first === 24 ? payload[3] & 31 : first; // 24: several units in one packet
    return { key: unit === 7 }; // libwebrtc sends the sequence parameters with each key frame, ahead of it
  },
  'video/av1': ([flags]) => ({ key: (flags & 0x08) !== 0 }),
};

/** The payload descriptor of RFC 7741, with the places of the numbers that `Output` rewrites. */
function readVp8(payload) {
  const info = { start: (payload[0] & 0x17) === 0x10, temporal: 0 };
  let at = 1;
  if (payload[0] & 0x80) {
    const flags = payload[at++];
    if (flags & 0x80) {
      info.pictureAt = at;
      at += payload[at] & 0x80 ? 2 : 1;
    }
    if (flags & 0x40) info.baseAt = at++;
    if (flags & 0x30) {
      info.temporal = payload[at] >> 6;
      info.sync = (payload[at++] & 0x20) !== 0;
    }
  }
  info.pictureBegins = at;
  info.key = info.start && (payload[at] & 1) === 0;
  return info;
}

/** One published track. */
export class Source {
  outputs = new Set();
  /** To be set: called with the highest quality that any receiver wants, or -1. */
  onDemand;
  #demand;
  #level = 0;

  /** `feedback` is the `Publisher`; `rids` are the names of the simulcast layers, if any. */
  constructor({ kind, mid, codec, rids, feedback }) {
    Object.assign(this, { kind, mid, codec, feedback });
    this.read = readPayload[codec.mimeType.toLowerCase()];
    // Without simulcast, packets carry no name.
    const names = rids.length ? rids : [undefined];
    this.layers = names.map((rid) => new Layer(this, rid, QUALITIES[rid] ?? HIGH));
    this.layers.sort((a, b) => a.quality - b.quality);
  }

  /** `level` in -dBov, as clients send it along with the sound. */
  noteLevel(level) {
    this.#level = Math.max(this.#level, 10 ** (-level / 20));
  }

  /** The loudest level (0..1) since the last call. */
  takeLevel() {
    const level = this.#level;
    this.#level = 0;
    return level;
  }

  /** The layer for a receiver that wants this quality: the next smaller one if that is not being sent. */
  pick(quality) {
    const sent = this.layers.filter((layer) => layer.sent);
    return sent.findLast((layer) => layer.quality <= quality) ?? sent[0];
  }

  /** A silent layer sends again. When all were silent, the others get time to follow. */
  wake() {
    if (!this.layers.some((layer) => layer.sent)) for (const layer of this.layers) layer.touch();
    this.update();
  }

  /** To be called when what receivers want or what the publisher sends has changed, and now and then. */
  update() {
    const wanted = Math.max(-1, ...[...this.outputs].map((output) => output.demand));
    const demand = wanted < 0 ? wanted : Math.max(wanted, this.layers[0].quality); // there may be no smaller one
    // Clients miss what they are told before they know that their track is published.
    const missed = this.layers.some((layer) => layer.quality > demand && layer.sent);
    if (this.onDemand && (demand !== this.#demand || missed)) {
      const isNew = ({ quality }) => quality > (this.#demand ?? HIGH) && quality <= demand;
      for (const layer of this.layers) if (isNew(layer)) layer.touch(); // it gets time to start
      this.#demand = demand;
      this.onDemand(demand);
    }
    for (const layer of this.layers) layer.update();
    for (const output of this.outputs) output.update();
  }
}

/** One RTP stream of a source, put in order. */
class Layer {
  ssrc;
  highest; // sequence number, with its overflows
  sent = true;
  #next; // the sequence number whose turn it is
  #early = new Map(); // packets after a gap
  #giveUp;
  #heardAt = Date.now();
  #keyWanted = false;
  #keyAskedAt = 0;
  #pictures = { since: 0, counts: [], rates: [] }; // per second, by temporal layer

  constructor(source, rid, quality) {
    Object.assign(this, { source, rid, quality });
  }

  /** From now on it counts as sent, for a while. */
  touch() {
    this.#heardAt = Date.now();
  }

  update() {
    this.sent = Date.now() - this.#heardAt < SILENT_MS;
    if (this.#keyWanted) this.requestKeyFrame();
  }

  /** Repeated until one comes. */
  requestKeyFrame() {
    this.#keyWanted = this.source.kind === 'video';
    if (!this.#keyWanted || !this.ssrc || Date.now() - this.#keyAskedAt < KEY_FRAME_INTERVAL_MS) return;
    this.#keyAskedAt = Date.now();
    this.source.feedback.requestKeyFrame(this.ssrc);
  }

  receive(packet) {
    this.touch();
    if (!this.sent) this.source.wake();
    const { sequenceNumber } = packet.header;
    this.highest ??= sequenceNumber;
    const step = signed16(sequenceNumber - this.highest);
    if (step > 1) this.#askAgain(step - 1);
    if (step > 0) this.highest += step;
    // A lost sound is not worth waiting for.
    if (this.source.kind === 'audio') return this.#forward(packet);
    this.#next ??= sequenceNumber;
    if (signed16(sequenceNumber - this.#next) < 0) return; // once more, or too late
    this.#early.set(sequenceNumber, packet);
    for (let next; (next = this.#early.get(this.#next)); this.#next = (this.#next + 1) & 0xffff) {
      this.#early.delete(this.#next);
      this.#forward(next);
    }
    if (this.#early.size) return;
    clearTimeout(this.#giveUp);
    this.#giveUp = undefined;
  }

  /** The `count` packets after the highest have not come. */
  #askAgain(count) {
    if (this.source.kind === 'audio') return;
    const missing = Array.from({ length: Math.min(count, MAX_MISSING) }, (_, i) => (this.highest + 1 + i) & 0xffff);
    this.source.feedback.requestPackets(this.ssrc, missing);
    this.#giveUp ??= setTimeout(() => {
      this.#giveUp = undefined;
      this.#next = (this.highest + 1) & 0xffff; // what still comes of the lost ones is too late
      this.#early.clear();
      for (const output of this.source.outputs) output.interrupt(this);
    }, LOST_MS);
  }

  #forward(packet) {
    if (!packet.payload.length) return; // padding
    const info = this.source.read(packet.payload);
    if (info.key) this.#keyWanted = false;
    if (info.start) this.#count(info.temporal);
    for (const output of this.source.outputs) output.forward(this, packet, info);
  }

  #count(temporal) {
    const now = Date.now();
    const { since, counts: rates } = this.#pictures;
    if (now - since > 1000) this.#pictures = { since: now, counts: [0, 0, 0, 0], rates };
    this.#pictures.counts[temporal]++;
  }

  /** The lowest temporal layer that, with those below it, has this many pictures per second. */
  temporalFor(fps) {
    let sum = 0;
    const found = this.#pictures.rates.findIndex((rate) => (sum += rate) >= 0.9 * fps);
    return fps && found >= 0 ? found : MAX_TEMPORAL;
  }
}

/** What one receiver gets of a source. */
export class Output {
  #settings = { quality: HIGH, paused: false, fps: 0 };
  #layer; // the layer whose packets are sent
  #target; // the layer that takes over from its next key frame on
  #temporal = MAX_TEMPORAL;
  #skip = false;
  #sequence = 0;
  #timestamp = 0;
  #offset = 0;
  #sentAt = Date.now();
  #picture = 0;
  #base = 0;
  #key; // the last packet with which decoding could start, and what it says of its picture

  /** `send` takes an `RtpPacket`. */
  constructor(source, send) {
    Object.assign(this, { source, send });
  }

  get demand() {
    return this.#settings.paused ? -1 : this.#settings.quality;
  }

  /** Whether it sends the packets of this layer, or is about to. */
  uses(layer) {
    return layer === this.#layer || layer === this.#target;
  }

  configure(settings) {
    this.#settings = settings;
    this.source.update();
  }

  open() {
    if (this.source.outputs.has(this)) return;
    this.source.outputs.add(this);
    this.source.update();
  }

  close() {
    this.source.outputs.delete(this);
    this.source.update();
  }

  update() {
    if (this.#settings.paused) {
      this.#layer = this.#target = undefined;
      return;
    }
    // When nothing is sent at all, as of a still screen, there is nothing better to turn to.
    const target = this.source.pick(this.#settings.quality) ?? this.#target ?? this.source.layers.at(-1);
    if (target === this.#target) return;
    this.#target = target;
    if (target !== this.#layer) target.requestKeyFrame();
  }

  /** Part of the stream of a layer is lost for good. */
  interrupt(layer) {
    if (layer !== this.#layer) return;
    this.#layer = undefined;
    this.requestKeyFrame();
  }

  requestKeyFrame() {
    this.#target?.requestKeyFrame();
  }

  forward(layer, packet, info) {
    const { payload, header } = packet;
    if (layer !== this.#layer) {
      if (layer !== this.#target || !info.key) return;
      this.#layer = layer;
      // Each layer has a clock of its own. The receiver's goes on with the time that has passed.
      this.#offset = this.#now() - header.timestamp;
    }
    if (info.start) this.#skip = this.#isSuperfluous(info);
    if (this.#skip) return;
    if (info.key) this.#key = { payload, info };
    this.#pass(payload, info, (header.timestamp + this.#offset) >>> 0, header.marker);
  }

  #now() {
    const ticks = ((Date.now() - this.#sentAt) * this.source.codec.clockRate) / 1000;
    return this.#timestamp + Math.max(1, Math.round(ticks));
  }

  #pass(payload, info, timestamp, marker) {
    if (info.start) {
      this.#picture++;
      if (!info.temporal) this.#base++;
    }
    if (info.pictureAt) {
      payload = Buffer.from(payload);
      if (payload[info.pictureAt] & 0x80) payload.writeUInt16BE(0x8000 | (this.#picture & 0x7fff), info.pictureAt);
      else payload[info.pictureAt] = this.#picture & 0x7f;
      if (info.baseAt) payload[info.baseAt] = this.#base & 0xff;
    }
    if (timestamp !== this.#timestamp) this.#sentAt = Date.now();
    this.#timestamp = timestamp;
    this.#sequence = (this.#sequence + 1) & 0xffff;
    // A new header: extension ids and padding belong to the publisher's connection.
    this.send(new RtpPacket(new RtpHeader({ sequenceNumber: this.#sequence, timestamp, marker }), payload));
  }

  /** As a real server does once a track is no longer sent: tiny pictures push the last ones out of the decoder. */
  async flush() {
    const tiny = TINY_PICTURES[this.source.codec.mimeType.toLowerCase()];
    if (!tiny || !this.#key) return;
    const { payload, info } = this.#key;
    const picture = Buffer.concat([payload.subarray(0, info.pictureBegins ?? 0), tiny]);
    for (let count = 0; count < TINY_COUNT; count++) {
      this.#pass(picture, info, this.#now() >>> 0, true);
      await sleep(TINY_INTERVAL_MS);
    }
  }

  /** Fewer pictures per second: the upper temporal layers are left out, and taken up again where one allows it. */
  #isSuperfluous({ key, sync, temporal }) {
    const wanted = this.#layer.temporalFor(this.#settings.fps);
    if (key || wanted < this.#temporal) this.#temporal = wanted;
    else if (sync && temporal <= wanted) this.#temporal = Math.max(this.#temporal, temporal);
    return temporal > this.#temporal;
  }
}
