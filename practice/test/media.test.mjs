// Two and more native LiveKit clients in a room of the media server. The tests build on each other.
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { after, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import {
  AudioSource,
  AudioStream,
  DataPacketKind,
  dispose,
  DisconnectReason,
  LocalAudioTrack,
  LocalVideoTrack,
  RoomEvent,
  TrackKind,
  TrackPublishOptions,
  TrackSource,
  VideoBufferType,
  VideoCodec,
  VideoSource,
  VideoStream,
} from '@livekit/rtc-node';
import { SimulateScenarioKind } from '@livekit/rtc-ffi-bindings';
import { Media } from '../media/media.mjs';
import { firstFrame, join, next, request, setMuted, startTone, startVideo, watch } from './native.mjs';

const WIDTH = 640;
const HEIGHT = 360;
const RESUME_SECONDS = 2;
const ROOM = 'test';

const media = new Media({ resumeSeconds: RESUME_SECONDS });
await media.start();
const tokenOf = (identity, rights) => media.grant({ room: ROOM, identity, name: identity }, rights).token;
const enter = (identity, rights) => join(media.address, tokenOf(identity, rights));

const alice = await enter('alice');
const arrival = next(alice, RoomEvent.ParticipantConnected);
const bob = await enter('bob');
const audioSource = new AudioSource(48_000, 1);
const videoSource = new VideoSource(WIDTH, HEIGHT);
const largeSource = new VideoSource(1280, 720);
const microphone = LocalAudioTrack.createAudioTrack('mic', audioSource);
const camera = LocalVideoTrack.createVideoTrack('cam', videoSource);
const timers = [startTone(audioSource), startVideo(videoSource, WIDTH, HEIGHT), startVideo(largeSource, 1280, 720)];
const asCamera = (options) => new TrackPublishOptions({ source: TrackSource.SOURCE_CAMERA, ...options });
const asMicrophone = new TrackPublishOptions({ source: TrackSource.SOURCE_MICROPHONE });
let micPublication;
let cameraPublication;

after(async () => {
  for (const timer of timers) clearInterval(timer);
  await dispose();
  await media.kill();
});

test('sound and picture arrive, and who speaks is told', async () => {
  assert.equal((await arrival)[0].identity, 'bob');
  assert(bob.remoteParticipants.has('alice'));
  const gotAudio = next(bob, RoomEvent.TrackSubscribed, (track) => track.kind === TrackKind.KIND_AUDIO);
  const gotVideo = next(bob, RoomEvent.TrackSubscribed, (track) => track.kind === TrackKind.KIND_VIDEO);
  const speaking = next(bob, RoomEvent.ActiveSpeakersChanged, (speakers) => speakers[0]?.identity === 'alice');
  micPublication = await alice.localParticipant.publishTrack(microphone, asMicrophone);
  cameraPublication = await alice.localParticipant.publishTrack(camera, asCamera());
  const [audioTrack] = await gotAudio;
  const [videoTrack, videoPublication] = await gotVideo;
  assert.equal(videoPublication.source, TrackSource.SOURCE_CAMERA);
  await firstFrame(new AudioStream(audioTrack), (frame) => frame.data.some((sample) => Math.abs(sample) > 6000));
  await firstFrame(new VideoStream(videoTrack), ({ frame }) => {
    const i420 = frame.convert(VideoBufferType.I420);
    return frame.width === WIDTH && Math.abs(i420.data[(WIDTH * HEIGHT) / 2] - 200) < 10;
  });
  await speaking;
});

test('data passes in both directions', async () => {
  for (const [from, to, reliable, topic] of [[alice, bob, true, 'chat'], [bob, alice, false, 'cursor']]) {
    const sent = new Uint8Array(reliable ? 60_000 : 1000).fill(7);
    const received = next(to, RoomEvent.DataReceived, (_payload, _from, _kind, t) => t === topic);
    await from.localParticipant.publishData(sent, { reliable, topic });
    const [payload, sender, kind] = await received;
    assert.deepEqual(payload, sent);
    assert.equal(sender.identity, from.localParticipant.identity);
    assert.equal(kind, reliable ? DataPacketKind.KIND_RELIABLE : DataPacketKind.KIND_LOSSY);
  }
});

test('muting is told, by whomever it was done', async () => {
  for (const [mute, event] of [[true, RoomEvent.TrackMuted], [false, RoomEvent.TrackUnmuted]]) {
    const changed = next(bob, event);
    setMuted(microphone, mute);
    assert.equal((await changed)[0].sid, micPublication.sid);
  }
  const muted = [alice, bob].map((room) => next(room, RoomEvent.TrackMuted));
  media.order('mute', ROOM, 'alice', 'microphone', true);
  for (const [publication] of await Promise.all(muted)) assert.equal(publication.sid, micPublication.sid);
});

test('a broken signalling connection is resumed; media that was forgotten begins anew', async () => {
  const resumed = next(bob, RoomEvent.Reconnected);
  await bob.simulateScenario(SimulateScenarioKind.SIMULATE_SIGNAL_RECONNECT);
  await resumed;
  const sid = () => alice.remoteParticipants.get('bob')?.sid;
  const before = sid();
  const [again, returned] = [next(bob, RoomEvent.Reconnected), next(alice, RoomEvent.ParticipantConnected)];
  media.order('drop', ROOM, 'bob', true);
  await Promise.all([again, returned]);
  assert.notEqual(sid(), before);
});

test('tracks go on coming when an answer was lost', async () => {
  const tone = () => alice.localParticipant.publishTrack(LocalAudioTrack.createAudioTrack('tone', audioSource), asMicrophone);
  const resumed = next(bob, RoomEvent.Reconnected);
  media.order('drop', ROOM, 'bob', false, 0, 1); // what he says within this second
  const first = await tone();
  await resumed;
  const arrived = next(bob, RoomEvent.TrackSubscribed, (_, { sid }) => sid !== first.sid);
  const second = await tone();
  await arrived;
  for (const { sid } of [first, second]) await alice.localParticipant.unpublishTrack(sid);
});

test('a track is taken back and published again', async () => {
  const withdrawn = next(bob, RoomEvent.TrackUnpublished);
  await alice.localParticipant.unpublishTrack(cameraPublication.sid, false);
  await withdrawn;
  const again = next(bob, RoomEvent.TrackSubscribed);
  const camera2 = LocalVideoTrack.createVideoTrack('cam2', videoSource);
  await alice.localParticipant.publishTrack(camera2, asCamera({ simulcast: false }));
  await firstFrame(new VideoStream((await again)[0]), ({ frame }) => frame.width === WIDTH);
});

test('pictures that come back again and again are the right ones', async () => {
  const cameras = [];
  for (const [source, width] of [[videoSource, WIDTH], [largeSource, 1280]]) {
    const arrived = next(bob, RoomEvent.TrackSubscribed);
    const track = LocalVideoTrack.createVideoTrack('page', source);
    await alice.localParticipant.publishTrack(track, asCamera({ simulcast: false }));
    cameras.push({ publication: (await arrived)[1], width });
    cameras.at(-1).publication.setSubscribed(false);
  }
  for (const { publication, width } of [...cameras, ...cameras, ...cameras]) {
    const arrived = next(bob, RoomEvent.TrackSubscribed, (_, { sid }) => sid === publication.sid);
    publication.setSubscribed(true);
    await firstFrame(new VideoStream((await arrived)[0]), ({ frame }) => frame.width === width);
    publication.setSubscribed(false);
  }
  for (const { publication } of cameras) await alice.localParticipant.unpublishTrack(publication.sid, false);
});

async function sees(seen, width) {
  for (let tries = 0; !seen.widths[width]; tries++) {
    assert(tries < 100, `${width}: ${JSON.stringify(seen.widths)}`);
    await sleep(100);
  }
}

test('tiny pictures push the last ones out of the decoder when a track ends', async () => {
  for (const [codec, tiny] of [['VP8', 8], ['H264', 2]]) {
    const { sid, received } = await publishLarge(VideoCodec[codec], false);
    const seen = watch(received);
    await sees(seen, 1280);
    await alice.localParticipant.unpublishTrack(sid, false);
    await sees(seen, tiny);
  }
});

async function publishLarge(videoCodec, simulcast) {
  const arrived = next(bob, RoomEvent.TrackSubscribed);
  const track = LocalVideoTrack.createVideoTrack('large', largeSource);
  const { sid } = await alice.localParticipant.publishTrack(track, asCamera({ videoCodec, simulcast }));
  const [received, publication] = await arrived;
  return { sid, received, publication };
}

for (const [codec, simulcast] of [['VP8', false], ['VP8', true], ['H264', true], ['VP9', true], ['AV1', true]]) {
  test(`a large camera has its full size from the start: ${codec}${simulcast ? ' simulcast' : ''}`, async () => {
    const { sid, received } = await publishLarge(VideoCodec[codec], simulcast);
    const seen = watch(received);
    const count = () => Object.values(seen.widths).reduce((sum, pictures) => sum + pictures, 0);
    for (let tries = 0; count() < 20 && tries < 100; tries++) await sleep(100);
    const widths = Object.keys(seen.widths);
    await alice.localParticipant.unpublishTrack(sid, false);
    assert.deepEqual(widths, ['1280']);
  });
}

test('each receiver gets the size it asks for, and what nobody needs is not sent', async () => {
  const carol = await enter('carol');
  const carolSees = next(carol, RoomEvent.TrackSubscribed, (_, { name }) => name === 'large');
  const large = await publishLarge(VideoCodec.VP8, true);
  const receivers = [large, { received: (await carolSees)[0], publication: (await carolSees)[1] }];
  const seen = receivers.map(({ received }) => watch(received));
  const quality = (value) => ['setRemoteTrackPublicationQuality', { quality: value }];
  const size = (width, height) => ['updateRemoteTrackPublicationDimension', { width, height }];
  const enabled = (value) => ['enableRemoteTrackPublication', { enabled: value }];
  /** Pictures sent of the newest track; the others stay in the statistics. */
  async function sentByLayer() {
    const { publisherStats } = await alice.getRtcStats();
    const streams = publisherStats.flatMap(({ stats }) => (stats.case === 'outboundRtp' ? [stats.value.outbound] : []));
    const newest = Math.max(...streams.map(({ mid }) => mid));
    return new Map(streams.filter(({ mid }) => +mid === newest).map(({ rid, framesSent }) => [rid, framesSent]));
  }
  for (const [requests, widths, layers] of [
    [[quality(0), quality(2)], [320, 1280], 'fhq'],
    [[quality(1), quality(0)], [640, 320], 'hq'],
    [[size(320, 180), size(180, 320)], [320, 320], 'q'],
    [[enabled(false), size(600, 340)], [undefined, 640], 'hq'],
    [[enabled(true), enabled(false)], [320, undefined], 'q'],
  ]) {
    receivers.forEach(({ publication }, i) => {
      const [name, value] = requests[i];
      request(name, { trackPublicationHandle: publication.ffiHandle.handle, ...value });
    });
    const expected = [...widths.map((width) => `${width ?? ''}`), layers].join(' | ');
    for (let tries = 1, got; got !== expected; tries++) {
      assert(tries < 25, `${JSON.stringify(requests)}: ${got} instead of ${expected}`);
      for (const one of seen) one.widths = {};
      const before = await sentByLayer();
      await sleep(400);
      const after = await sentByLayer();
      const sent = [...after.keys()].filter((rid) => after.get(rid) > before.get(rid)).sort().join('');
      got = [...seen.map((one) => Object.keys(one.widths).join()), sent].join(' | ');
    }
  }
  await carol.disconnect();
});

test('what a token forbids has no effect', async () => {
  const publishAudio = (room) => {
    room.localParticipant.publishTrack(LocalAudioTrack.createAudioTrack('mic', audioSource), asMicrophone).catch(() => {});
  };
  const sendData = (room) => room.localParticipant.publishData(new Uint8Array(1), { reliable: true });
  const free = await enter('free', { canPublishSources: ['camera', 'microphone'] });
  for (const [rights, act, event] of [
    [{ canPublish: false }, publishAudio, RoomEvent.TrackPublished],
    [{ canPublishSources: ['camera'] }, publishAudio, RoomEvent.TrackPublished],
    [{ canPublishData: false }, sendData, RoomEvent.DataReceived],
  ]) {
    // Both send, and bob first hears of the one who may.
    const bound = await enter('bound', rights);
    const first = next(bob, event);
    act(bound);
    await sleep(500);
    act(free);
    assert.equal((await first)[1].identity, 'free', JSON.stringify(rights));
    await bound.disconnect();
  }
  await free.disconnect();

  const erin = await enter('erin', { canSubscribe: false });
  let subscribed = 0;
  erin.on(RoomEvent.TrackSubscribed, () => subscribed++);
  await sleep(300);
  assert.equal(subscribed, 0);
  media.order('permit', ROOM, 'erin', { canSubscribe: true });
  await next(erin, RoomEvent.TrackSubscribed);
  await erin.disconnect();

  assert.equal((await fetch(`${media.address.replace('ws', 'http')}/rtc/validate?access_token=x`)).status, 401);
});

test('rights that are cut end what was sent with them', async () => {
  const withdrawn = next(bob, RoomEvent.TrackUnpublished);
  media.order('permit', ROOM, 'alice', { canPublishSources: ['microphone'] });
  assert.equal((await withdrawn)[0].source, TrackSource.SOURCE_CAMERA);
  const kept = [...bob.remoteParticipants.get('alice').trackPublications.values()].map(({ source }) => source);
  assert(kept.includes(TrackSource.SOURCE_MICROPHONE), `${kept}`);
});

test('a killed client is noticed', async () => {
  const joined = next(bob, RoomEvent.ParticipantConnected);
  const program = "import('ws').then(({ WebSocket }) => new WebSocket(process.argv[1]))";
  const victim = spawn(process.execPath, ['-e', program, `${media.address}/rtc?access_token=${tokenOf('victim')}`]);
  await joined;
  victim.kill('SIGKILL');
  const killedAt = Date.now();
  assert.equal((await next(bob, RoomEvent.ParticipantDisconnected))[0].identity, 'victim');
  const seconds = (Date.now() - killedAt) / 1000;
  assert(seconds >= RESUME_SECONDS && seconds < RESUME_SECONDS + 1, `${seconds} s`);
});

test('a silent server is waited for', async () => {
  let lost = false;
  bob.on(RoomEvent.Disconnected, () => {
    lost = true;
  });
  const askedAt = Date.now();
  media.order('silence', 3);
  const answer = next(alice, RoomEvent.ParticipantMetadataChanged);
  media.order('describe', ROOM, 'bob', { metadata: 'new' });
  await answer;
  assert(Date.now() - askedAt >= 3000);
  assert(!lost);
});

test('removal, and the end of the room', async () => {
  const removed = next(bob, RoomEvent.Disconnected);
  const departure = next(alice, RoomEvent.ParticipantDisconnected, ({ identity }) => identity === 'bob');
  media.order('remove', ROOM, 'bob');
  assert.equal((await removed)[0], DisconnectReason.PARTICIPANT_REMOVED);
  await departure;
  const closed = next(alice, RoomEvent.Disconnected);
  media.order('endRoom', ROOM);
  assert.equal((await closed)[0], DisconnectReason.ROOM_DELETED);
});
