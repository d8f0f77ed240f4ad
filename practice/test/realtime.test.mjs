import assert from 'node:assert/strict';
import { setTimeout as sleep } from 'node:timers/promises';
import { after, test } from 'node:test';
import { parseFrame, writeFrame } from '../realtime/stomp.mjs';
import { start, StompClient } from './support.mjs';

const { realtime, call, signIn, close } = await start();
after(close);
const practice = (path, body) => call(`POST /practice/${path}`, { body });
const anna = await signIn('anna');
const ben = await signIn('ben');
const bearer = ({ accessToken }) => ({ Authorization: `Bearer ${accessToken}` });
const enter = async (meeting, session, body = {}) =>
  (await call(`POST /meetings/${meeting}/livekit/token`, { token: session?.accessToken, body })).token;

test('frames are read as they are written, and damaged ones are refused', () => {
  const headers = { destination: '/a:b', note: 'line\nback\\slash' };
  assert.deepEqual(parseFrame(writeFrame('SEND', headers, 'körper\n\nmore')), { command: 'SEND', headers, body: 'körper\n\nmore' });
  assert.equal(writeFrame('SEND', { 'a:b': 'c\n' }, 'x'), 'SEND\na\\cb:c\\n\n\nx\0');
  assert.deepEqual(parseFrame('\n\r\nCONNECT\r\nhost:a\\cb\r\nhost:second\r\n\r\n\0\n').headers, { host: 'a\\cb' });
  assert.equal(parseFrame('\n\n'), undefined);
  for (const text of ['SEND', 'SEND\n\nno end', 'SEND\nbroken\n\n\0']) assert.throws(() => parseFrame(text), undefined, text);
});

test('who is not known is refused', async () => {
  for (const headers of [{}, { Authorization: 'Bearer x' }, { 'X-Meeting-Id': 'stand-up', 'X-Chat-Token': 'x' }]) {
    const client = await StompClient.open(realtime, headers);
    const { command, body } = await client.next();
    assert.equal(command, 'ERROR');
    assert.match(body, /Unauthorized/);
    await client.closed;
  }
});

test('two accounts see each other in a meeting, and nobody else does', async () => {
  const tokens = [await enter('stand-up', anna, { deviceId: 'a' }), await enter('stand-up', ben, { deviceId: 'b' })];
  const [a, b] = [await StompClient.connect(realtime, bearer(anna)), await StompClient.connect(realtime, bearer(ben))];
  const outsider = await StompClient.connect(realtime, { 'X-Meeting-Id': 'stand-up', 'X-Guest-Name': 'Zoe' });
  for (const client of [a, b, outsider]) for (const end of ['', '/participants', '/chat']) client.subscribe(`/topic/meeting/stand-up${end}`);
  await a.sync();
  await outsider.sync();

  const hand = { type: 'PARTICIPANT_EVENT', eventType: 'HAND_RAISED', participantId: 'someone else', participantName: '' };
  b.send('/app/meeting/stand-up/participant/hand-raise', hand);
  const raised = await a.nextBody();
  assert.deepEqual([raised.eventType, raised.participantId, raised.participantName], ['HAND_RAISED', tokens[1].participantId, 'Ben Okafor']);

  a.send('/app/meeting/stand-up/chat', { content: ' Hi @[Ben](u:2) ', clientMessageId: 'c1', contentType: 'TEXT' });
  const said = await b.nextBody(({ content }) => content);
  assert.deepEqual([said.content, said.clientMessageId, said.senderChatId, said.mentions], ['Hi @[Ben](u:2)', 'c1', 'u:1', ['u:2']]);
  b.send('/app/meeting/stand-up/chat', { content: 'Reply', replyToId: said.id });
  b.send('/app/meeting/stand-up/chat/edit', { messageId: said.id, content: 'not mine' });
  b.send('/app/meeting/stand-up/chat/read', { lastReadMessageId: said.id });
  assert.equal((await a.nextBody(({ replyTo }) => replyTo)).replyTo.content, said.content);
  assert.deepEqual(await a.nextBody(({ op }) => op), { op: 'RECEIPT', senderChatId: 'u:2', senderName: 'Ben Okafor', lastReadMessageId: said.id });
  a.send('/app/meeting/stand-up/chat/edit', { messageId: said.id, content: 'Hello' });
  assert.equal((await b.nextBody(({ op }) => op === 'EDIT')).content, 'Hello');

  const history = `GET /meetings/stand-up/chat?sinceId=${said.id}`;
  const headers = { 'X-Chat-Token': tokens[0].chatToken };
  assert.deepEqual((await call(history, { headers })).messages.map(({ content }) => content), ['Reply']);
  await call(history, { headers: { 'X-Chat-Token': 'x' }, status: 403 });
  assert.deepEqual(outsider.received, []);
  for (const client of [a, b, outsider]) client.close();
});

test('a private message reaches its two people alone', async () => {
  const guest = await enter('stand-up', undefined, { guestParticipantId: 'zoe', participantName: 'Zoe' });
  const zoe = await StompClient.connect(realtime, { 'X-Meeting-Id': 'stand-up', 'X-Participant-Id': guest.participantId, 'X-Chat-Token': guest.chatToken });
  const [a, b] = [await StompClient.connect(realtime, bearer(anna)), await StompClient.connect(realtime, bearer(ben))];
  for (const client of [zoe, a, b]) {
    client.subscribe('/user/queue/meeting/stand-up/chat');
    await client.sync();
  }
  a.send('/app/meeting/stand-up/chat', { content: 'Psst', recipientChatId: guest.chatParticipantId });
  for (const client of [zoe, a]) assert.equal((await client.nextBody()).content, 'Psst');
  assert.deepEqual(b.received, []);
  for (const client of [a, b, zoe]) client.close();
});

test('what belongs to others is refused, and ends the connection', async () => {
  for (const act of [
    (client) => client.subscribe(`/topic/user/${ben.user.id}/session`),
    (client) => client.subscribe('/queue/participant/u:2'),
    (client) => client.subscribe('/topic/meeting/nowhere'),
    (client) => client.send('/app/meeting/budget/chat', { content: 'I am not in there' }),
  ]) {
    const client = await StompClient.connect(realtime, bearer(anna));
    act(client);
    assert.equal((await client.next()).command, 'ERROR');
    await client.closed;
  }
});

test('other devices hear of a change to the account', async () => {
  const client = await StompClient.connect(realtime, bearer(ben));
  for (const topic of ['session', 'profile']) client.subscribe(`/topic/user/${ben.user.id}/${topic}`);
  await client.sync();
  await practice('rename', { user: 'ben', firstName: 'Benjamin' });
  assert.match((await client.next()).headers.destination, /profile$/);
  await practice('revoke', { user: 'ben' });
  assert.match((await client.next()).headers.destination, /session$/);
  client.close();
});

test('the channel falls silent, and is dropped', async () => {
  const client = await StompClient.connect(realtime, bearer(anna));
  client.subscribe('/topic/meeting/stand-up/participants');
  await client.sync();
  const askedAt = Date.now();
  await practice('realtime/silence', { seconds: 0.4 });
  await practice('member/hand', { user: 'Mira Holm' });
  assert.equal((await client.nextBody()).participantName, 'Mira Holm');
  assert(Date.now() - askedAt >= 400);

  await practice('realtime/drop', { seconds: 3 });
  await client.closed;
  await assert.rejects(StompClient.connect(realtime, bearer(anna)));
  await sleep(3000);
  (await StompClient.connect(realtime, bearer(anna))).close();
});
