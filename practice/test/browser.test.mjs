// LiveKit's JavaScript client in Chromium, with a native client in the same room.
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { dispose, RoomEvent, TrackKind, VideoStream } from '@livekit/rtc-node';
import { Media } from '../media/media.mjs';
import { hasChromium, launchChromium } from './chromium.mjs';
import { firstFrame, join, next } from './native.mjs';

const LIBRARY = readFileSync(new URL('../node_modules/livekit-client/dist/livekit-client.umd.js', import.meta.url), 'utf8');
const ROOM = 'web';

test('browsers and native clients share a room', { skip: !hasChromium && 'Chromium is not installed' }, async (t) => {
  const media = new Media();
  await media.start();
  // Camera and microphone are only given to a page with an origin.
  const pages = createServer((_, response) => response.setHeader('Content-Type', 'text/html').end('<title>test</title>'));
  await once(pages.listen(0, '127.0.0.1'), 'listening');
  const chromium = await launchChromium();
  t.after(async () => {
    await chromium.close();
    pages.close();
    await dispose();
    await media.kill();
  });

  async function openClient(identity) {
    const page = await chromium.open(`http://127.0.0.1:${pages.address().port}/`);
    await page.evaluate(LIBRARY);
    await page.run(
      async (url, token) => {
        window.room = new LivekitClient.Room({
          adaptiveStream: false,
          dynacast: true,
          // Small, and on a busy machine fewer but not smaller: the tests look at sizes.
          videoCaptureDefaults: { resolution: { width: 640, height: 360, frameRate: 30 } },
          publishDefaults: { degradationPreference: 'maintain-resolution' },
        });
        room.on('trackSubscribed', (track) => document.body.append(track.attach()));
        /** Width and number of the pictures received so far. */
        window.received = async (identity) => {
          const [publication] = room.remoteParticipants.get(identity)?.videoTrackPublications.values() ?? [];
          const stats = await publication?.track?.receiver.getStats();
          const stream = [...(stats?.values() ?? [])].find(({ type }) => type === 'inbound-rtp');
          return { width: stream?.frameWidth, count: stream?.framesDecoded ?? 0 };
        };
        /** Number of the pictures sent so far in a size. */
        window.sent = async (width) => {
          const [{ track }] = room.localParticipant.videoTrackPublications.values();
          const streams = [...(await track.sender.getStats()).values()].filter(({ type }) => type === 'outbound-rtp');
          return streams.find(({ frameWidth }) => frameWidth === width)?.framesSent;
        };
        await room.connect(url, token);
        await room.localParticipant.enableCameraAndMicrophone();
      },
      media.address,
      media.grant({ room: ROOM, identity, name: identity }).token,
    );
    return page;
  }

  const native = await join(media.address, media.grant({ room: ROOM, identity: 'native' }).token);
  const camera = next(native, RoomEvent.TrackSubscribed, (track) => track.kind === TrackKind.KIND_VIDEO);
  const one = await openClient('one');
  await t.test('the native client sees the browser in full size from the first picture', async () => {
    const { frame } = await firstFrame(new VideoStream((await camera)[0]), () => true);
    assert.equal(frame.width, 640);
  });

  const two = await openClient('two');
  await t.test('two browsers see each other', async () => {
    const seen = async (identity) => (await received(identity)).count > 0;
    await one.until(seen, 'two');
    await two.until(seen, 'one');
  });

  await t.test('size and rate are as asked for', async () => {
    // Width, and the part of the pictures sent in that size. How many those are depends on how busy the machine is.
    for (const [method, argument, width, least, most] of [
      ['setVideoQuality', 2, 640, 0.7, 1.3],
      ['setVideoFPS', 5, 640, 0, 0.6],
      ['setVideoFPS', 30, 640, 0.7, 1.3],
      ['setVideoDimensions', { width: 320, height: 180 }, 320, 0.7, 1.3],
    ]) {
      await two.run((method, argument) => {
        [...room.remoteParticipants.get('one').videoTrackPublications.values()][0][method](argument);
      }, method, argument);
      const count = async () => [await two.run(() => received('one')), await one.run((width) => sent(width), width)];
      for (let tries = 1, good = false; !good; tries++) {
        const [before, sentBefore] = await count();
        await sleep(1000);
        const [after, sentAfter] = await count();
        const part = (after.count - before.count) / (sentAfter - sentBefore);
        good = after.width === width && part >= least && part <= most;
        assert(good || tries < 30, `${method}(${JSON.stringify(argument)}): ${after.width} wide, ${part} of the pictures`);
      }
    }
  });

  await t.test('what the server decides reaches the client itself', async () => {
    media.order('mute', ROOM, 'one', 'microphone', true);
    await one.until(() => !room.localParticipant.isMicrophoneEnabled);
    media.order('permit', ROOM, 'one', { canPublishSources: ['microphone'] });
    await one.until(() => !room.localParticipant.isCameraEnabled);
    media.order('permit', ROOM, 'one', { canPublish: false });
    await two.until(() => !room.remoteParticipants.get('one').trackPublications.size);
  });
});
