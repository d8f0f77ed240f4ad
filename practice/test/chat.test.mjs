import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { start, StompClient } from './support.mjs';

const { realtime, call, signIn, close } = await start();
after(close);
const practice = (path, body) => call(`POST /practice/${path}`, { body });

/** Somebody in the stand-up who hears its chat. */
async function join(name) {
  const { accessToken } = await signIn(name);
  const { token } = await call('POST /meetings/stand-up/livekit/token', { token: accessToken, body: { deviceId: name } });
  const client = await StompClient.connect(realtime, { Authorization: `Bearer ${accessToken}` });
  for (const topic of ['/topic/meeting/stand-up', '/topic/meeting/stand-up/chat', '/user/queue/meeting/stand-up/chat']) client.subscribe(topic);
  await client.sync();
  const headers = { 'X-Chat-Token': token.chatToken };
  return {
    chatId: token.chatParticipantId,
    say: (message, act = '') => client.send(`/app/meeting/stand-up/chat${act}`, message),
    hear: (accept) => client.nextBody(accept),
    ask: (path, more) => call(path.replace(' ', ' /meetings/stand-up/chat'), { headers, ...more }),
    leave: () => client.close(),
  };
}
await practice('account', { username: 'eve' });
const [ben, anna, eve] = [await join('ben'), await join('anna'), await join('eve')];
after(() => [ben, anna, eve].forEach((one) => one.leave()));

test('what is sent twice is said once, and quotes stay in their conversation', async () => {
  anna.say({ content: 'Psst', recipientChatId: ben.chatId, clientMessageId: 'a' });
  const { id } = await ben.hear(({ content }) => content === 'Psst');
  anna.say({ content: 'Psst', recipientChatId: ben.chatId, clientMessageId: 'a' });
  ben.say({ content: 'To all', replyToId: id });
  ben.say({ content: 'To you', replyToId: id, recipientChatId: anna.chatId });
  assert.equal((await anna.hear(({ content }) => content === 'To all')).replyTo, undefined);
  assert.equal((await anna.hear(({ content }) => content === 'To you')).replyTo.content, 'Psst');
  anna.say({ messageId: id }, '/delete');
  await ben.hear(({ op }) => op === 'DELETE');
  const { messages } = await ben.ask('GET ');
  assert.deepEqual(messages.filter(({ messageType }) => messageType === 'CHAT').map(({ content }) => content), ['', 'To all', 'To you']);
  assert.deepEqual(messages.at(-1).replyTo.content, '', 'nothing of it is left in answers');
});

test('a file is there for those who see its message, until that is deleted', async () => {
  await practice('member/say', { user: 'anna', to: 'ben', file: 'photo' });
  const { id: messageId, attachments } = await ben.hear(({ attachments }) => attachments?.length);
  const [{ id, width, height }] = attachments;
  assert.ok(width > height && height > 100, `${width} × ${height}`);
  const links = `GET /attachments/${id}/links`;
  assert.ok((await ben.ask(links)).viewUrl);
  await eve.ask(links, { status: 404 });
  ben.say({ messageId }, '/delete'); // the host, but it isn't his
  anna.say({ messageId }, '/delete');
  await ben.hear(({ op }) => op === 'DELETE');
  await ben.ask(links, { status: 404 });
  for (const file of ['film', 'sound', 'document']) await practice('member/say', { user: 'anna', file });
  await call('POST /practice/member/say', { body: { file: 'nothing' }, status: 422 });
});

test('all are told who may write, and of the end', async () => {
  await ben.ask('PUT /permission', { body: { chatPermission: 'NO_ONE' } });
  assert.equal((await anna.hear(({ type }) => type === 'MEETING_UPDATED')).data.eventData.chatPermission, 'NO_ONE');
  await practice('meeting/end');
  assert.equal((await anna.hear(({ eventType }) => eventType === 'MEETING_ENDED')).messageType, 'SYSTEM');
});
