// Joining a meeting by all its hurdles, with native clients where there are pictures to see.
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { AudioStream, dispose, DisconnectReason, RoomEvent, TrackKind, TrackSource, VideoBufferType, VideoStream } from '@livekit/rtc-node';
import { firstFrame, join, next } from './native.mjs';
import { start, StompClient } from './support.mjs';

const { realtime, call, signIn, close } = await start({ resumeSeconds: 1 });
after(async () => {
  await dispose();
  await close();
});
const practice = (path, body) => call(`POST /practice/${path}`, { body });
const anna = (await signIn('anna')).accessToken;
const ben = (await signIn('ben')).accessToken;
const guest = (name) => ({ guestParticipantId: name, participantName: name, takeover: false });
const ask = (meeting, { status, token, ...body }) => call(`POST /meetings/${meeting}/livekit/token`, { status, token, body });
const enter = async (token, prepare) => join(token.wsUrl, token.accessToken, prepare);

test('the practice participant is seen and heard at once', async () => {
  const { token } = await ask('stand-up', guest('zoe'));
  assert.deepEqual([token.participantId, token.chatParticipantId, token.host], ['guest-zoe', 'g:zoe', false]);
  const tracks = {};
  const room = await enter(token, (room) => {
    tracks.video = next(room, RoomEvent.TrackSubscribed, (track) => track.kind === TrackKind.KIND_VIDEO);
    tracks.audio = next(room, RoomEvent.TrackSubscribed, (track) => track.kind === TrackKind.KIND_AUDIO);
  });
  const pictures = new VideoStream((await tracks.video)[0]);
  const { frame } = await firstFrame(pictures, () => true);
  assert.equal(frame.width, 1280);
  const middle = frame.convert(VideoBufferType.I420).data[1280 * 360 + 640];
  assert(middle > 60, `a face, not darkness: ${middle}`);
  await firstFrame(new AudioStream((await tracks.audio)[0]), ({ data }) => data.some((sample) => Math.abs(sample) > 1000));

  const shared = next(room, RoomEvent.TrackSubscribed);
  await practice('member/share', { user: 'Mira Holm' });
  assert.equal((await shared)[1].source, TrackSource.SOURCE_SCREENSHARE);
  const more = next(room, RoomEvent.ParticipantConnected);
  await practice('meeting/people', { count: 1 });
  assert.equal((await more)[0].name, 'Jonas Weber');
  await room.disconnect();
});

test('passcodes: none for who is invited, five tries for others', async () => {
  await ask('budget', { token: anna });
  const refused = async (meetingPassword, status, message) =>
    assert.equal((await ask('budget', { ...guest('zoe'), meetingPassword, status })).message, message);
  await refused(undefined, 403, 'Incorrect meeting password');
  await ask('budget', { ...guest('zoe'), meetingPassword: '246810' });
  for (let i = 0; i < 4; i++) await refused('1', 403, 'Incorrect meeting password');
  await refused('1', 429, 'Too many incorrect password attempts');
  await call('POST /meetings/budget/livekit/verify-passcode', { status: 429, body: { meetingPassword: '246810' } });
});

test('waiting until the server or a host lets one in', async () => {
  await practice('waiting-room', { seconds: 0.3 });
  const readiness = async (id) => (await call(`GET /meetings/interview/livekit/join-readiness?guestParticipantId=${id}`)).readiness;
  const refusal = await ask('interview', { ...guest('zoe'), status: 403 });
  assert.deepEqual(refusal, { message: 'waiting_room_required', waitingRoom: true });
  const waiting = await StompClient.connect(realtime, { 'X-Meeting-Id': 'interview', 'X-Participant-Id': 'g:zoe' });
  waiting.subscribe('/queue/participant/g:zoe');
  await waiting.sync();
  assert.equal((await call('POST /meetings/interview/waiting-room/request', { body: guest('zoe') })).status, 'WAITING');
  assert.equal(await readiness('zoe'), 'WAITING');
  assert.equal((await waiting.nextBody()).eventType, 'PARTICIPANT_ADMITTED');
  assert.equal(await readiness('zoe'), 'READY');
  await ask('interview', guest('zoe'));

  await practice('waiting-room', { seconds: 0 });
  const { token } = await ask('interview', { token: ben });
  assert.equal(token.host, true);
  const host = await StompClient.connect(realtime, { Authorization: `Bearer ${ben}` });
  host.subscribe('/topic/meeting/interview/hosts');
  await host.sync();
  await call('POST /meetings/interview/waiting-room/request', { body: guest('kim') });
  assert.deepEqual((await host.nextBody()).waitingParticipants.map(({ participantKey }) => participantKey), ['g:kim']);
  await call('GET /meetings/interview/waiting-room', { token: anna, status: 403 });
  await call('POST /meetings/interview/waiting-room/deny', { token: ben, body: { participantKey: 'g:kim' } });
  assert.equal(await readiness('kim'), 'DENIED');
  for (const client of [waiting, host]) client.close();
});

test('a meeting that is not open says why', async () => {
  const message = async (meeting, request) => (await ask(meeting, request)).message;
  assert.equal(await message('design-review', { token: ben, status: 409 }), 'Meeting is not currently active');
  assert.equal(await message('stand-up', { status: 403 }), 'authentication_required');
  const { nextOccurrence, ...refusal } = await ask('weekly-planning', { token: ben, status: 409 });
  assert.equal(refusal.message, 'not_in_schedule');
  assert(Date.parse(nextOccurrence) > Date.now());
  await practice('meeting/expire-link', { meeting: 'design-review' });
  assert.equal(await message('design-review', { token: ben, status: 409 }), 'meeting_link_expired');
});

test('the second device of an account is asked, and then replaces the first', async () => {
  const first = await enter((await ask('stand-up', { token: anna, deviceId: 'one', deviceLabel: 'linux' })).token);
  const refusal = await ask('stand-up', { token: anna, deviceId: 'two', status: 409 });
  assert.deepEqual([refusal.message, refusal.deviceLabel], ['already_joined', 'linux']);
  assert(Date.parse(refusal.joinedAt) <= Date.now());
  await ask('stand-up', { token: anna, deviceId: 'one' });
  const replaced = next(first, RoomEvent.Disconnected);
  const second = await enter((await ask('stand-up', { token: anna, deviceId: 'two', takeover: true })).token);
  assert.equal((await replaced)[0], DisconnectReason.DUPLICATE_IDENTITY);

  const removed = next(second, RoomEvent.Disconnected);
  await practice('member/remove', { user: 'anna' });
  assert.equal((await removed)[0], DisconnectReason.PARTICIPANT_REMOVED);
});

test('everybody is told who records, also when the recorder is lost', async () => {
  const { token } = await ask('stand-up', { token: ben });
  const headers = { 'X-Chat-Token': token.chatToken };
  const room = await enter(token);
  const client = await StompClient.connect(realtime, { Authorization: `Bearer ${ben}` });
  client.subscribe('/topic/meeting/stand-up/participants');
  await client.sync();
  const body = { livekitIdentity: token.participantId, displayName: 'Ben' };
  await call('POST /meetings/stand-up/local-recording/start', { headers, body });
  const { type, data } = await client.nextBody();
  assert.deepEqual([type, data.liveKitIdentity, data.participantName], ['LOCAL_RECORDING_STARTED', token.participantId, 'Ben']);
  assert.deepEqual((await call('GET /meetings/stand-up/local-recording', { headers })).recording, [body]);
  const other = (await ask('stand-up', { token: anna })).token;
  await call('POST /meetings/stand-up/local-recording/start', {
    ...{ status: 403, headers: { 'X-Chat-Token': other.chatToken } },
    body: { livekitIdentity: other.participantId },
  });
  await room.disconnect();
  assert.equal((await client.nextBody()).type, 'LOCAL_RECORDING_STOPPED');
  client.close();
});

test('the media server comes back after a crash; a meeting ends for everybody', async () => {
  await practice('media/restart');
  const { token } = await ask('stand-up', { token: anna });
  const room = await enter(token);
  assert.deepEqual([...room.remoteParticipants.values()].map(({ name }) => name).sort(), ['Jonas Weber', 'Mira Holm']);

  const client = await StompClient.connect(realtime, { Authorization: `Bearer ${anna}` });
  client.subscribe('/topic/meeting/stand-up');
  await client.sync();
  const ended = next(room, RoomEvent.Disconnected);
  await practice('meeting/end-after', { seconds: 0.3 });
  const { type, data } = await client.nextBody();
  assert.deepEqual([type, data.eventData.secondsRemaining], ['MEETING_EXPIRING', 0.3]);
  assert.equal((await client.nextBody()).data.eventData.reason, 'DURATION_EXPIRED');
  assert.equal((await ended)[0], DisconnectReason.ROOM_DELETED);
  client.close();
});
