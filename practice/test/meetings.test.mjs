import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { start } from './support.mjs';

const { call, signIn, close } = await start();
after(close);
const anna = (await signIn('anna')).accessToken;
const ben = (await signIn('ben')).accessToken;

const inOneHour = (minutes = 60) => new Date(Date.now() + minutes * 60_000).toISOString().slice(0, 19);
const plan = { title: 'Plan', scheduledStartTime: inOneHour(), scheduledEndTime: inOneHour(90), maxParticipants: 10 };

test('a meeting is created, started, ended and deleted by its host alone', async () => {
  const { meeting } = await call('POST /meetings', { token: anna, body: plan });
  assert.equal(meeting.meetingStatus, 'SCHEDULED');
  assert.equal(meeting.scheduledStartTime, `${plan.scheduledStartTime}.000Z`);
  const path = `/meetings/${meeting.meetingUuid}`;
  for (const name of [`POST ${path}/start`, `POST ${path}/end`, `DELETE ${path}`, `GET ${path}`]) {
    await call(name, { token: ben, status: 403 });
  }
  assert.equal((await call(`POST ${path}/start`, { token: anna })).meeting.meetingStatus, 'STARTED');
  assert.deepEqual(await call(`GET /meetings/public/${meeting.meetingUuid}/joinability`), { canJoin: true });
  assert.equal((await call(`POST ${path}/end`, { token: anna })).meeting.meetingStatus, 'ENDED');
  const { reason } = await call(`GET /meetings/public/${meeting.meetingUuid}/joinability`);
  assert.equal(reason, 'LINK_EXPIRED');
  await call(`POST ${path}/start`, { token: anna, status: 409 });
  await call(`DELETE ${path}`, { token: anna });
  await call(`GET /meetings/public/${meeting.meetingUuid}`, { status: 404 });
});

test('the lists hold what is hosted and what one is invited to', async () => {
  const hosted = (await call('GET /meetings/host/my-meetings', { token: ben })).meetings.map((m) => m.meetingUuid);
  const invited = (await call('GET /meetings/participant/my-meetings', { token: anna })).meetings.map((m) => m.meetingUuid);
  assert.deepEqual(hosted, ['stand-up', 'budget', 'interview', 'weekly']);
  assert.deepEqual(invited, hosted);
});

test('secrets are for those who are invited', async () => {
  assert.equal((await call('GET /meetings/budget', { token: anna })).meeting.meetingPassword, '246810');
  const { meeting } = await call('GET /meetings/public/budget');
  assert.equal(meeting.isPasswordProtected, true);
  for (const secret of ['meetingPassword', 'dialInPin', 'participants']) assert(!(secret in meeting), secret);
});

test('unsound plans are refused, with the field at fault', async () => {
  for (const [change, field] of [
    [{ title: ' ' }, 'title'],
    [{ scheduledEndTime: plan.scheduledStartTime }, 'scheduledEndTime'],
    [{ isPasswordProtected: true }, 'meetingPassword'],
    [{ recurrenceUnit: 'NOFIXED' }, 'recurrenceUnit'],
    [{ recurrenceUnit: 'WEEK', recurrenceDaysOfWeek: [] }, 'recurrenceDaysOfWeek'],
    [{ hostTimeZone: 'Europe/Nowhere' }, 'hostTimeZone'],
  ]) {
    const { errors } = await call('POST /meetings', { token: anna, status: 422, body: { ...plan, ...change } });
    assert.deepEqual(Object.keys(errors), [field]);
  }
  await call('POST /meetings', { token: anna, status: 400, body: { ...plan, maxParticipants: '10' } });
  const refusal = await call('POST /meetings', { token: anna, status: 402, body: { ...plan, maxParticipants: 101 } });
  assert.deepEqual([refusal.metricKey, refusal.limit, refusal.requested], ['meeting.participants.max', 100, 101]);
});

test('a meeting keeps its places on a smaller plan, where only fewer people may come', async () => {
  const limit = (limit) => call('POST /practice/limit', { body: { metricKey: 'meeting.participants.max', limit } });
  const { meeting } = await call('POST /meetings', { token: anna, body: plan });
  const path = `/meetings/${meeting.meetingUuid}`;
  await limit(0);
  await call(`PUT ${path}`, { token: anna, status: 402, body: { title: 'Plan', maxParticipants: 10 } });
  assert.equal((await call(`PUT ${path}`, { token: anna, body: { title: 'Plan' } })).meeting.maxParticipants, 10);
  await call(`POST ${path}/start`, { token: anna });
  assert.equal((await call(`POST ${path}/livekit/token`, { token: anna, status: 402, body: {} })).limit, 0);
  await limit(100);
  await call(`POST ${path}/livekit/token`, { token: anna, body: {} });
  await call(`DELETE ${path}`, { token: anna });
});

test('what the plan does not include is refused, and stays where it was', async () => {
  const change = (feature, on) => call('POST /practice/feature', { body: { feature, on } });
  const { meeting } = await call('POST /meetings', { token: anna, body: { ...plan, waitingRoomEnabled: true } });
  await change('waiting_room', false);
  assert.equal((await call('GET /entitlements', { token: anna })).features['feature.waiting_room'], 'NONE');
  await call('POST /meetings', { token: anna, status: 402, body: { ...plan, waitingRoomEnabled: true } });
  const path = `/meetings/${meeting.meetingUuid}`;
  await call(`PUT ${path}`, { token: anna, body: { title: 'Still with a waiting room' } });
  await call(`POST ${path}/start`, { token: anna });
  await change('cloud_recording', false);
  await call(`POST ${path}/livekit/recording/start`, { token: anna, status: 402 });
  await change('cloud_recording', true);
  await call(`POST ${path}/livekit/recording/start`, { token: anna });
  await call(`DELETE ${path}`, { token: anna });
  await change('waiting_room', true);
});

test('a personal room is found by its number and can be started again', async () => {
  const { user } = await signIn('anna');
  const id = user.personalMeetingId;
  for (const _ of [1, 2]) {
    const { meeting } = await call('POST /meetings/personal/start', { token: anna });
    assert.equal(meeting.meetingStatus, 'STARTED');
    assert.equal(meeting.meetingUuid, id);
    await call(`POST /meetings/${id}/end`, { token: anna });
  }
  const meetingId = '1234567890123456';
  await call('PUT /meetings/personal/meeting-id', { token: anna, body: { meetingId } });
  await call(`GET /meetings/${meetingId}`, { token: anna });
  await call(`GET /meetings/${id}`, { token: anna, status: 404 });
});
