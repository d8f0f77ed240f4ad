// What hosts begin for all who are in a meeting, or should be.
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { start, StompClient } from './support.mjs';

const { realtime, call, signIn, close } = await start();
after(close);
const [anna, ben] = [(await signIn('anna')).accessToken, (await signIn('ben')).accessToken];
const bearer = (token) => ({ Authorization: `Bearer ${token}` });
const enter = async (token) => (await call('POST /meetings/stand-up/livekit/token', { token, body: {} })).token;

test('who is called hears it on every device until one answers', async () => {
  const headers = { 'X-Chat-Token': (await enter(ben)).chatToken };
  const host = await StompClient.connect(realtime, bearer(ben));
  const devices = [await StompClient.connect(realtime, bearer(anna)), await StompClient.connect(realtime, bearer(anna))];
  host.subscribe('/topic/meeting/stand-up/hosts');
  for (const device of devices) device.subscribe('/user/queue/ring');
  for (const client of [host, ...devices]) await client.sync();

  const ring = (targets, status) => call('POST /meetings/stand-up/ring', { headers, body: { targets }, status });
  await ring(['u:1']);
  const [{ event, ringId, callerName }] = await Promise.all(devices.map((device) => device.nextBody()));
  assert.deepEqual([event, callerName], ['RING_START', 'Ben Okafor']);
  assert.equal((await host.nextBody()).state, 'RINGING');
  await ring(['u:1'], 409);
  await call(`POST /meetings/rings/${ringId}/accept`, { token: ben, status: 404 });
  assert.equal((await call(`POST /meetings/rings/${ringId}/accept`, { token: anna })).meetingUuid, 'stand-up');
  for (const device of devices) assert.equal((await device.nextBody()).event, 'RING_CANCEL');
  assert.equal((await host.nextBody()).state, 'ACCEPTED');
  assert.equal((await call(`GET /meetings/rings/${ringId}`, { token: anna })).ringing, false);
  for (const client of [host, ...devices]) client.close();
});

test('a shared video and a board reach who comes later; only hosts begin', async () => {
  await enter(ben);
  await enter(anna);
  const [host, guest] = [await StompClient.connect(realtime, bearer(ben)), await StompClient.connect(realtime, bearer(anna))];
  guest.subscribe('/topic/meeting/stand-up');
  await guest.sync();
  const video = (sourceId) => ({ type: 'SHARED_MEDIA', session: { provider: 'youtube', sourceId, state: 'playing' } });
  guest.send('/app/meeting/stand-up/shared-media', video('mine'));
  host.send('/app/meeting/stand-up/shared-media', video('film'));
  const { session } = await guest.nextBody();
  assert.deepEqual([session.sourceId, session.controllerChatId], ['film', 'u:2']);
  guest.send('/app/meeting/stand-up/shared-media/sync', {});
  assert.deepEqual((await guest.nextBody()).session, session);

  host.send('/app/meeting/stand-up/whiteboard', { type: 'WHITEBOARD', session: { boardUuid: 'b', state: 'open' } });
  assert.equal((await guest.nextBody()).type, 'WHITEBOARD');
  for (const client of [host, guest]) client.close();
});
