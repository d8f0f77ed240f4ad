import assert from 'node:assert/strict';
import { createHash, randomBytes } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { after, test } from 'node:test';
import { start } from './support.mjs';

const { address, call, signIn, close } = await start();
after(close);

const practice = (path, body) => call(`POST /practice/${path}`, { body });
const newestMail = async (to) => (await call(`GET /practice/mails?to=${to}`)).mails[0];
const tokenOf = (link) => new URL(link).searchParams.values().next().value;
const profile = (session, expected) => call('GET /users/profile', { token: session.accessToken, ...expected });

test('wrong passwords are refused, and after five of them the right one too', async () => {
  const body = { username: 'ben', password: 'wrong' };
  for (let i = 0; i < 5; i++) await call('POST /auth/login', { status: 401, body });
  await call('POST /auth/login', { status: 429, body: { username: 'ben', password: 'practice' } });
  assert.equal((await call('POST /auth/login', { status: 401, body: { username: 'dan', password: 'practice' } })).code, 'ACCOUNT_DISABLED');
});

test('registration leads through the code in the mail', async () => {
  const email = 'rosa@example.org';
  const form = { email, password: 'practice', confirmPassword: 'practice', firstName: 'Rosa', lastName: '', organizationName: '' };
  assert.equal((await call('POST /auth/register', { body: form })).verificationEmailSent, email);
  await call('POST /auth/register', { status: 409, body: form });
  await call('POST /auth/resend-verification', { status: 429, body: { email } });

  const refusal = await call('POST /auth/login', { status: 401, body: { username: email, password: 'practice' } });
  assert.equal(refusal.code, 'EMAIL_NOT_VERIFIED');
  const { code } = await newestMail(email);
  const wrong = code === '000000' ? '000001' : '000000';
  assert.equal((await call('POST /auth/verify-email', { status: 400, body: { email, code: wrong } })).code, 'INVALID_CODE');
  await call('POST /auth/verify-email', { body: { email, code } });
  assert.equal((await signIn(email)).user.emailVerified, true);

  await call('POST /auth/login', { status: 401, body: { username: 'uma', password: 'practice' } });
  const { code: old } = await newestMail('uma@example.org');
  await practice('expire-codes');
  assert.equal((await call('POST /auth/verify-email', { status: 400, body: { email: 'uma', code: old } })).code, 'CODE_EXPIRED');
});

test('a refresh token serves once; an expired access token is refused without a code', async () => {
  await practice('token-seconds', { seconds: 1 });
  const session = await signIn('anna');
  await practice('token-seconds', { seconds: 900 });
  await sleep(1000);
  assert.equal((await profile(session, { status: 401 })).code, undefined);
  const { data } = await call('POST /auth/refresh', { body: session });
  await profile(data);
  await call('POST /auth/refresh', { status: 401, body: session });
  await practice('expire-tokens');
  await profile(data, { status: 401 });
  await profile((await call('POST /auth/refresh', { body: data })).data);
});

test('with the same key, a restarted server knows who was signed in', async () => {
  const key = randomBytes(32);
  const first = await start({ key });
  const session = await first.signIn('anna');
  await first.close();
  const second = await start({ key });
  after(second.close);
  assert.equal((await second.call('GET /users/profile', { token: session.accessToken })).user.username, 'anna');
  await second.call('POST /auth/refresh', { body: session });
  await second.call('POST /auth/refresh', { body: session, status: 401 });
  assert.equal((await profile(session, { status: 401 })).code, 'TOKEN_UNUSABLE');
});

test('a new password ends the other sessions, and only those', async () => {
  const [here, there] = [await signIn('anna'), await signIn('anna')];
  const body = { currentPassword: 'practice', newPassword: 'practice2' };
  await call('POST /users/password', { status: 400, token: here.accessToken, body: { ...body, currentPassword: 'x' } });
  const { data } = await call('POST /users/password', { token: here.accessToken, body });
  await profile(data);
  assert.equal((await profile(there, { status: 401 })).code, 'SESSION_REVOKED');
  await call('POST /auth/refresh', { status: 401, body: there });

  await call('POST /auth/forgot-password', { body: { email: 'anna@example.org' } });
  const token = tokenOf((await newestMail('anna@example.org')).link);
  const validate = `GET /auth/reset-password/validate?token=${token}`;
  assert.equal((await call(validate)).valid, true);
  await call('POST /auth/reset-password', { body: { token, newPassword: 'practice' } });
  assert.equal((await call(validate)).valid, false);
  await call('POST /auth/reset-password', { status: 400, body: { token, newPassword: 'practice' } });
  await signIn('anna');
});

test('an invitation makes one account, or is declined once', async () => {
  const invite = async (email) => {
    await practice('invite', { email });
    return tokenOf((await newestMail(email)).link);
  };
  const token = await invite('ivo@example.org');
  assert.deepEqual(await call(`GET /auth/invitation-info?token=${token}`), { valid: true, email: 'ivo@example.org' });
  await call('POST /auth/accept-invite', { status: 409, body: { token, username: 'anna', password: 'practice' } });
  await call('POST /auth/accept-invite', { body: { token, username: 'ivo', password: 'practice' } });
  assert.deepEqual(await call(`GET /auth/invitation-info?token=${token}`), { valid: false });
  await signIn('ivo');

  const other = await invite('una@example.org');
  await call(`POST /auth/invitation-decline?token=${other}`);
  await call(`POST /auth/invitation-decline?token=${other}`, { status: 410 });
});

test('the browser gives a code that only its asker can use, once', async () => {
  const codeVerifier = 'a'.repeat(64);
  const redirectUri = 'http://localhost:4711';
  const ask = async (choice, changes) => {
    const query = new URLSearchParams({
      ...{ response_type: 'code', redirect_uri: redirectUri, state: 'mine', code_challenge_method: 'S256', choice },
      code_challenge: createHash('sha256').update(codeVerifier).digest('base64url'),
      ...changes,
    });
    const response = await fetch(`${address}/practice/browser-sign-in?${query}`, { redirect: 'manual' });
    return response.status === 302 ? Object.fromEntries(new URL(response.headers.get('location')).searchParams) : response.status;
  };
  assert.deepEqual(await ask('decline'), { error: 'access_denied', state: 'mine' });
  assert.equal(await ask('accept', { redirect_uri: 'http://example.org' }), 400);
  assert.equal(await ask(''), 200);

  const exchange = async (status, changes) => {
    const { code } = await ask('accept');
    const body = { code, codeVerifier, redirectUri, ...changes };
    return { body, ...(await call('POST /auth/google/desktop', { status, body })) };
  };
  await exchange(400, { codeVerifier: 'b'.repeat(64) });
  await exchange(400, { redirectUri: 'http://localhost:4712' });
  const { body, data } = await exchange(200);
  assert.equal(data.user.username, 'anna');
  await call('POST /auth/google/desktop', { status: 400, body });
});

test('a portal signs its user in with a ticket, who then chooses a password', async () => {
  const ticket = tokenOf((await practice('portal-link')).link);
  const { data } = await call('POST /sso/consume', { body: { ticket } });
  assert.deepEqual([data.user.passwordLoginEnabled, data.user.provisionedVia], [false, 'PORTAL_SSO']);
  await call('POST /sso/consume', { status: 400, body: { ticket } });
  await call('POST /users/password', { token: data.accessToken, body: { newPassword: 'practice', username: 'pet' } });
  assert.equal((await signIn('pet')).user.passwordLoginEnabled, true);
});

test('calls fail on purpose, and are counted', async () => {
  const session = await signIn('anna');
  await practice('rest/fail', { call: 'POST /auth/refresh', status: 500, times: 2 });
  for (const status of [500, 500, 200]) await call('POST /auth/refresh', { status, body: session });
  const { log } = await call('GET /practice/log?call=POST+/auth/refresh');
  assert.deepEqual(log.slice(-3).map(({ status }) => status), [500, 500, 200]);

  const askedAt = Date.now();
  await practice('rest/silence', { seconds: 0.3 });
  await call('GET /public/config');
  assert(Date.now() - askedAt >= 300);

  await practice('rest/delay', { seconds: 0.2 });
  const before = Date.now();
  await Promise.all([call('GET /public/config'), call('GET /public/config')]);
  await call('GET /public/config');
  assert(Date.now() - before >= 400);
  await practice('rest/delay', { seconds: 0 });

  await practice('off', { seconds: 3 });
  await sleep(300);
  await assert.rejects(fetch(address), ({ cause }) => cause.code === 'ECONNREFUSED');
  while (!(await fetch(address).catch(() => undefined))) await sleep(100);

  await practice('disable', { user: 'anna' });
  assert.equal((await profile(session, { status: 401 })).code, 'ACCOUNT_DISABLED');
});
