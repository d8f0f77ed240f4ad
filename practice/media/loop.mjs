// A short recording, played again and again as if it came from a camera or a microphone.
// It was encoded once (make-loops.mjs), so that playing it costs next to nothing.
import { existsSync, readFileSync } from 'node:fs';
import { RtpHeader, RtpPacket } from 'werift';
import { Source } from './forward.mjs';
import { CODECS } from './webrtc.mjs';

const MAX_PAYLOAD = 1100;
/** What was missed in a longer pause of the process is left out. */
const MAX_BEHIND = 5;
const UPDATE_EVERY = 10;

const fileOf = (name) => new URL(`loops/${name}`, import.meta.url);

/** The pictures of an IVF file, each as `{ key, payloads }`: the payloads of its RTP packets. */
function readPictures(file) {
  const pictures = [];
  for (let at = 32; at < file.length; ) {
    const size = file.readUInt32LE(at);
    const picture = file.subarray(at + 12, at + 12 + size);
    const payloads = [];
    for (let part = 0; part < size; part += MAX_PAYLOAD) {
      const descriptor = part ? 0x00 : 0x10; // the first packet says that a picture starts (RFC 7741)
      payloads.push(Buffer.concat([Buffer.of(descriptor), picture.subarray(part, part + MAX_PAYLOAD)]));
    }
    pictures.push({ key: (picture[0] & 1) === 0, payloads });
    at += 12 + size;
  }
  return { pieces: pictures, size: [file.readUInt16LE(12), file.readUInt16LE(14)], fps: file.readUInt32LE(16) };
}

/** The Opus packets of an Ogg file (RFC 3533), in the same form. */
function readSound(file) {
  const packets = [];
  let packet = [];
  for (let at = 0; at < file.length; ) {
    const lengths = file.subarray(at + 27, at + 27 + file[at + 26]);
    at += 27 + lengths.length;
    for (const length of lengths) {
      packet.push(file.subarray(at, at + length));
      at += length;
      if (length === 255) continue; // goes on in the next segment
      packets.push({ key: true, payloads: [Buffer.concat(packet)] });
      packet = [];
    }
  }
  return packets.slice(2); // after the two headers
}

const cache = new Map();
function load(read, name) {
  if (!cache.has(name)) cache.set(name, read(readFileSync(fileOf(name))));
  return cache.get(name);
}

/** Its `source` plays while anyone receives it. */
export class Loop {
  isPaused = false;
  #pieces; // by name of the simulcast layer
  #length;
  #position;
  #intervalMs;
  #sequences = {};
  #timer;
  #startedAt;
  #count; // pieces played since then
  #jump = false;

  /** A loop has key frames at the same places in all its sizes. */
  static ofPictures(name, position = 0) {
    const files = ['q', 'h', 'f'].filter((layer) => existsSync(fileOf(`${name}-${layer}.ivf`)));
    const loaded = files.map((layer) => load(readPictures, `${name}-${layer}.ivf`));
    const pieces = Object.fromEntries(files.map((layer, i) => [layer, loaded[i].pieces]));
    const loop = new Loop('video', pieces, 1000 / loaded[0].fps, position);
    loop.sizes = loaded.map(({ size }) => size);
    return loop;
  }

  static ofSound(name) {
    return new Loop('audio', { f: load(readSound, `${name}.ogg`) }, 20, 0);
  }

  constructor(kind, pieces, intervalMs, position) {
    this.kind = kind;
    this.#pieces = pieces;
    this.#intervalMs = intervalMs;
    this.#length = Object.values(pieces)[0].length;
    this.#position = position % this.#length;
    this.source = new Source({ kind, mid: '0', codec: CODECS[kind][0], rids: Object.keys(pieces), feedback: this });
    this.source.layers.forEach((layer, i) => {
      layer.ssrc = i + 1;
    });
    this.source.onDemand = (quality) => (quality < 0 ? this.#stop() : this.#start());
  }

  #start() {
    if (this.#timer) return;
    this.#startedAt = performance.now();
    this.#count = 0;
    this.#timer = setInterval(() => this.#tick(), this.#intervalMs);
  }

  #stop() {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  /** Instead of letting anyone wait for the next key frame, the loop goes on there. */
  requestKeyFrame() {
    this.#jump = true;
  }

  requestPackets() {}

  #tick() {
    const due = Math.floor((performance.now() - this.#startedAt) / this.#intervalMs);
    if (due - this.#count > MAX_BEHIND) {
      this.#count = due - 1;
      this.#jump = true;
    }
    for (; this.#count < due; this.#count++) {
      if (!this.isPaused) this.#play();
      if (this.#count % UPDATE_EVERY === 0) this.source.update();
    }
  }

  #play() {
    const { codec, outputs, layers } = this.source;
    const [pieces] = Object.values(this.#pieces);
    while (this.#jump && !pieces[this.#position].key) this.#position = (this.#position + 1) % this.#length;
    this.#jump = false;
    const time = this.#startedAt + this.#count * this.#intervalMs;
    const timestamp = Math.round((time * codec.clockRate) / 1000) >>> 0;
    for (const layer of layers) {
      layer.touch();
      if (![...outputs].some((output) => output.uses(layer))) continue;
      const { payloads } = this.#pieces[layer.rid][this.#position];
      payloads.forEach((payload, i) => {
        const sequenceNumber = ((this.#sequences[layer.rid] ?? 0) + 1) & 0xffff;
        this.#sequences[layer.rid] = sequenceNumber;
        const header = new RtpHeader({ sequenceNumber, timestamp, marker: i === payloads.length - 1 });
        layer.receive(new RtpPacket(header, payload));
      });
    }
    // The encoder spends next to nothing on silence.
    if (this.kind === 'audio') this.source.noteLevel(pieces[this.#position].payloads[0].length > 40 ? 18 : 60);
    this.#position = (this.#position + 1) % this.#length;
  }
}
