import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { start } from './support.mjs';

const { call, signIn, close } = await start();
after(close);
const token = (await signIn('anna')).accessToken;

test('there can be as many contacts, past meetings and messages as one wants', async () => {
  const lists = async () => {
    const { contacts } = await call('GET /users/me/contacts', { token });
    const { meetings } = await call('GET /meetings/previous-sessions?limit=100000', { token });
    const { messages } = await call('GET /meetings/stand-up/chat?limit=100000', { token });
    return [contacts.length, meetings.length, messages.length];
  };
  const before = await lists();
  for (let i = 0; i < 2; i++) await call('POST /practice/fill', { body: { contacts: 1000, pastMeetings: 1000, messages: 1000 } });
  assert.deepEqual(await lists(), before.map((count) => count + 2000));
  await call('POST /practice/fill', { body: { meeting: 'weekly', messages: 1 }, status: 409 });
});

test("a user's preferences can be set from outside", async () => {
  await call('POST /practice/settings', { body: { retentionDays: 45 } });
  assert.equal((await call('GET /users/me/settings', { token })).retentionDays, 45);
  await call('POST /practice/settings', { body: { retentionDays: 'long' }, status: 422 });
});

test('after a reset all is as in the beginning, at the same address', async () => {
  const titles = async () => (await call('GET /practice/meetings')).meetings.map(({ title, status }) => [title, status]);
  await call('POST /practice/reset');
  const before = await titles();
  await call('POST /practice/meeting/end');
  await call('POST /practice/account', { body: { username: 'eve' } });
  assert.notDeepEqual(await titles(), before);

  await call('POST /practice/reset');
  assert.deepEqual(await titles(), before);
  await call('GET /users/me/contacts', { token, status: 401 });
  await call('POST /auth/login', { body: { username: 'eve', password: 'practice' }, status: 401 });
  await signIn('anna');
});
