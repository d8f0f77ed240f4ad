// Native LiveKit clients for tests, with pictures and sounds to send.
import assert from 'node:assert/strict';
import { FfiRequest, livekitFfiRequest } from '@livekit/rtc-ffi-bindings';
import { AudioFrame, Room, VideoBufferType, VideoFrame, VideoStream } from '@livekit/rtc-node';

const TIMEOUT_MS = 60_000; // busy machines take their time

function withTimeout(promise, what) {
  let timer;
  const late = new Promise((_, reject) => {
    timer = setTimeout(() => reject(new Error(`timeout: ${what}`)), TIMEOUT_MS);
  });
  return Promise.race([promise, late]).finally(() => clearTimeout(timer));
}

/** The arguments of the next such event for which `accept` holds. */
export function next(room, event, accept = () => true) {
  const arrived = new Promise((resolve) => {
    const listener = (...args) => {
      if (!accept(...args)) return;
      room.off(event, listener);
      resolve(args);
    };
    room.on(event, listener);
  });
  return withTimeout(arrived, event);
}

/** `prepare` may listen to events before they come. */
export async function join(address, token, prepare = () => {}) {
  const room = new Room();
  prepare(room);
  await withTimeout(room.connect(address, token, { autoSubscribe: true, dynacast: true }), 'connect');
  return room;
}

/** For what the native library can do and the Node package has no function for. */
export const request = (name, value) => livekitFfiRequest(new FfiRequest({ message: { case: name, value } }).toBinary());
export const setMuted = (track, mute) => request('localTrackMute', { trackHandle: track.ffi_handle.handle, mute });

/** Moving stripes above one colour: luminance 200 is told apart from black and from noise. */
export function startVideo(source, width, height) {
  const pictures = Array.from({ length: 16 }, (_, step) => {
    const data = new Uint8Array((width * height * 3) / 2).fill(128);
    data.fill(200, 0, width * height);
    for (let i = 0; i < (width * height) / 4; i++) data[i] = (i % width) + 16 * step;
    return new VideoFrame(data, width, height, VideoBufferType.I420);
  });
  let count = 0;
  return setInterval(() => source.captureFrame(pictures[count++ % 16]), 33);
}

export function startTone(source) {
  let time = 0;
  return setInterval(() => {
    const samples = new Int16Array(480);
    for (let i = 0; i < samples.length; i++) samples[i] = 12_000 * Math.sin((2 * Math.PI * 440 * time++) / 48_000);
    source.captureFrame(new AudioFrame(samples, 48_000, 1, samples.length)).catch(() => {});
  }, 10);
}

export async function firstFrame(stream, accept) {
  const reader = stream.getReader();
  const search = async () => {
    for (;;) {
      const { value, done } = await reader.read();
      assert(!done, 'stream ended');
      if (accept(value)) return value;
    }
  };
  const value = await withTimeout(search(), 'frame');
  await reader.cancel();
  return value;
}

/** Counts the pictures of a track by width. */
export function watch(track) {
  const seen = { widths: {} };
  (async () => {
    for await (const { frame: { width } } of new VideoStream(track)) seen.widths[width] = (seen.widths[width] ?? 0) + 1;
  })();
  return seen;
}
