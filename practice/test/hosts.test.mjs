import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { start } from './support.mjs';

const { call, signIn, close } = await start();
after(close);

test('administrators see who is invited and what has become of it', async () => {
  await call('POST /practice/account', { body: { username: 'olga', role: 'ADMIN' } });
  const token = (await signIn('olga')).accessToken;
  const hosts = (query = '') => call(`GET /admin/hosts?size=50${query}`, { token });
  const before = await hosts();
  for (const name of ['kim', 'lee', 'max']) {
    await call('POST /admin/users/invite', { token, body: { name, email: `${name}@example.com` } });
  }
  const { mails } = await call('GET /practice/mails?to=lee@example.com');
  const link = mails[0].declineLink ?? mails[0].link;
  await call(`POST /auth/invitation-decline?token=${link.split('token=')[1]}`);
  const { hosts: [max, lee, kim], pendingInvitations, totalHosts } = await hosts();
  assert.deepEqual([max.status, lee.status, kim.status], ['PENDING', 'REJECTED', 'PENDING']);
  assert.deepEqual([pendingInvitations, totalHosts], [before.pendingInvitations + 2, before.totalHosts]);
  assert.equal((await hosts('&status=REJECTED')).totalElements, 1);
  assert.equal((await hosts('&to=2001-01-01')).totalElements, 0);
  await call(`DELETE /admin/users/invitations/${max.id}`, { token });
  const revoked = (await call('GET /practice/mails?to=max@example.com')).mails[0].link;
  assert.deepEqual(await call(`GET /auth/invitation-info?token=${revoked.split('token=')[1]}`), { valid: false });
  await call('POST /practice/expire-codes');
  assert.equal((await hosts('&q=kim')).hosts[0].status, 'EXPIRED');
});
