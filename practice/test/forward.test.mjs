// What receivers get of a track whose packets are lost, or late.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { RtpHeader, RtpPacket } from 'werift';
import { Output, Source } from '../media/forward.mjs';
import { CODECS } from '../media/webrtc.mjs';

test('pictures go on after a packet that comes again too late', async () => {
  const feedback = { requestKeyFrame() {}, requestPackets() {} };
  const camera = new Source({ kind: 'video', codec: CODECS.video[0], rids: [], feedback });
  const seen = [];
  new Output(camera, ({ payload }) => seen.push(payload[2])).open();
  const receive = (number, isKey) =>
    camera.layers[0].receive(new RtpPacket(new RtpHeader({ sequenceNumber: number, timestamp: 3000 * number }), Buffer.of(0x10, isKey ? 0 : 1, number)));
  receive(1, true);
  receive(2);
  receive(4);
  await sleep(150); // nobody waits for the third any more
  receive(3);
  receive(5, true);
  receive(6);
  assert.deepEqual(seen, [1, 2, 5, 6]);
});
