// Every road into an account: password, registration, recovery, invitation, the browser, single sign-on.
import { createHash } from 'node:crypto';
import { Refusal, textOf } from '../http.mjs';
import { fullName } from './accounts.mjs';
import { isAddress, OneTimeCode, Vouchers } from './mail.mjs';

const MINUTE = 60_000;
const RESEND_MS = MINUTE;
const MIN_PASSWORD = 8;

export class SignIn {
  codes = new Map(); // by user: OneTimeCode
  resetLinks = new Vouchers(30 * MINUTE);
  invitations = new Vouchers(7 * 24 * 60 * MINUTE);
  invitationAnswers = new Map(); // by token: ACCEPTED or REJECTED
  tickets = new Vouchers(MINUTE);
  /** What the browser's sign-in page gives out: { user, challenge, redirectUri }. */
  browserCodes = new Vouchers(MINUTE);

  constructor(accounts, mailbox) {
    Object.assign(this, { accounts, mailbox });
  }

  sendCode(user) {
    const code = new OneTimeCode(10 * MINUTE);
    this.codes.set(user, code);
    this.mailbox.send(user.email, 'Verify your e-mail address', { code: code.text });
  }

  invite(email) {
    if (!isAddress(email)) throw new Refusal(400, 'An e-mail address is needed.');
    const token = this.invitations.issue({ email });
    this.mailbox.send(email, 'You are invited to QARN Meeting', {
      link: `zunaro://accept-invite?token=${token}`,
      declineLink: `zunaro://decline-invite?token=${token}`,
    });
    return token;
  }

  /** What has become of an invitation. */
  invitationStatus(token) {
    return this.invitationAnswers.get(token) ?? (this.invitations.look(token) ? 'PENDING' : 'EXPIRED');
  }

  sendResetLink(user) {
    const link = `zunaro://reset-password?token=${this.resetLinks.issue(user)}`;
    this.mailbox.send(user.email, 'Reset your password', { link });
  }

  /** A link with which a portal signs its user in. */
  portalLink(user) {
    return `zunaro://sso?ticket=${this.tickets.issue(user)}`;
  }

  /** No code, link or ticket given out so far can be used any more. */
  expireAll() {
    for (const code of this.codes.values()) code.expire();
    for (const vouchers of [this.resetLinks, this.invitations, this.tickets, this.browserCodes]) vouchers.expireAll();
  }

  routes() {
    return {
      'POST /auth/login': ['anyone', ({ body }) => this.#login(body)],
      'POST /auth/refresh': ['anyone', ({ body }) => ({ data: this.accounts.refresh(textOf(body, 'refreshToken')) })],
      'POST /auth/register': ['anyone', ({ body }) => this.#register(body)],
      'POST /auth/verify-email': ['anyone', ({ body }) => this.#verify(body)],
      'POST /auth/resend-verification': ['anyone', ({ body }) => this.#resend(body)],
      'POST /auth/forgot-password': ['anyone', ({ body }) => this.#forgot(body)],
      'GET /auth/reset-password/validate': ['anyone', ({ query }) => ({ valid: !!this.resetLinks.look(query.get('token')) })],
      'POST /auth/reset-password': ['anyone', ({ body }) => this.#reset(body)],
      'GET /auth/invitation-info': ['anyone', ({ query }) => this.#invitation(query.get('token'))],
      'POST /auth/accept-invite': ['anyone', ({ body }) => this.#accept(body)],
      'POST /auth/invitation-decline': ['anyone', ({ query }) => this.#decline(query.get('token'))],
      'POST /auth/google/desktop': ['anyone', ({ body }) => this.#fromBrowser(body)],
      'POST /sso/consume': ['anyone', ({ body }) => this.#fromPortal(body)],
      'POST /users/password': ['user', ({ body, session }) => this.#changePassword(body, session)],
    };
  }

  #login(body) {
    const user = this.accounts.checkPassword(textOf(body, 'username'), body.password);
    if (user.isActive && !user.emailVerified) {
      this.sendCode(user);
      throw new Refusal(401, 'Please verify your e-mail address first.', { code: 'EMAIL_NOT_VERIFIED' });
    }
    return { data: this.accounts.signIn(user) };
  }

  #register(body) {
    const email = textOf(body, 'email');
    const errors = { ...passwordErrors(body.password, 'password') };
    if (!isAddress(email)) errors.email = 'Enter a valid e-mail address.';
    if (body.confirmPassword !== body.password) errors.confirmPassword = 'The passwords differ.';
    if (!textOf(body, 'firstName')) errors.firstName = 'Enter your name.';
    refuseFor(errors);
    if (this.accounts.find(email)) throw new Refusal(409, 'An account with this e-mail address already exists.');
    const [firstName, lastName] = [textOf(body, 'firstName'), textOf(body, 'lastName')];
    const user = this.accounts.add({ email, password: body.password, firstName, lastName, emailVerified: false });
    this.sendCode(user);
    return { success: true, message: 'Registration successful. Please verify your e-mail.', verificationEmailSent: email };
  }

  #verify(body) {
    const user = this.accounts.find(textOf(body, 'email'));
    const code = this.codes.get(user);
    const result = code?.check(textOf(body, 'code')) ?? 'wrong';
    if (result === 'blocked') throw new Refusal(429, 'Too many wrong codes. Please request a new one.');
    if (result === 'expired') throw new Refusal(400, 'This code has expired.', { code: 'CODE_EXPIRED' });
    if (result === 'wrong') throw new Refusal(400, 'This code is not right.', { code: 'INVALID_CODE' });
    this.codes.delete(user);
    user.emailVerified = true;
    return { message: 'E-mail verified.' };
  }

  #resend(body) {
    const user = this.accounts.find(textOf(body, 'email'));
    if (Date.now() - (this.codes.get(user)?.sentAt ?? 0) < RESEND_MS) {
      throw new Refusal(429, 'Please wait before you request another code.');
    }
    // Who has an account is nobody's business.
    if (user && !user.emailVerified) this.sendCode(user);
    return { message: 'A new code is on its way.' };
  }

  #forgot(body) {
    const user = this.accounts.find(textOf(body, 'email'));
    if (user) this.sendResetLink(user);
    return { message: 'If there is such an account, a link is on its way.' };
  }

  #reset(body) {
    refuseFor(passwordErrors(body.newPassword, 'newPassword'));
    const user = this.resetLinks.redeem(textOf(body, 'token'));
    if (!user) throw new Refusal(400, 'This reset link is invalid or has expired.');
    Object.assign(user, { password: body.newPassword, passwordLoginEnabled: true });
    this.accounts.endSessions(user);
    return { message: 'Password changed.' };
  }

  #invitation(token) {
    const invitation = this.invitations.look(token);
    return { valid: !!invitation, ...(invitation && { email: invitation.email }) };
  }

  #accept(body) {
    const [token, username] = [textOf(body, 'token'), textOf(body, 'username')];
    const invitation = this.invitations.look(token);
    if (!invitation) throw new Refusal(400, 'This invitation is invalid or has expired.');
    refuseFor({ ...passwordErrors(body.password, 'password'), ...(!username && { username: 'Choose a user name.' }) });
    const { email } = invitation;
    if (this.accounts.find(username)) throw new Refusal(409, 'This user name is taken.');
    if (this.accounts.find(email)) throw new Refusal(409, 'An account with this e-mail address already exists.');
    this.invitations.redeem(token);
    this.invitationAnswers.set(token, 'ACCEPTED');
    this.accounts.add({ email, username, password: body.password, provisionedVia: 'INVITATION' });
    return { message: 'Account created.' };
  }

  #decline(token) {
    if (!this.invitations.redeem(token)) throw new Refusal(410, 'This invitation is no longer open.');
    this.invitationAnswers.set(token, 'REJECTED');
    return { message: 'Invitation declined.' };
  }

  /** The browser's sign-in page gave the client a code; only the client that asked for it knows the verifier. */
  #fromBrowser(body) {
    const grant = this.browserCodes.redeem(textOf(body, 'code'));
    const challenge = createHash('sha256').update(textOf(body, 'codeVerifier')).digest('base64url');
    if (grant?.challenge !== challenge || grant.redirectUri !== textOf(body, 'redirectUri')) {
      throw new Refusal(400, 'Google sign-in failed. Please try again.');
    }
    return { data: this.accounts.signIn(grant.user) };
  }

  #fromPortal(body) {
    const user = this.tickets.redeem(textOf(body, 'ticket'));
    if (!user) throw new Refusal(400, 'This sign-in link has been used or has expired.');
    return { data: this.accounts.signIn(user) };
  }

  /** People who came by a portal or the browser have no password yet, and may choose a user name along with it. */
  #changePassword(body, session) {
    const { user } = session;
    if (user.passwordLoginEnabled && user.password !== body.currentPassword) {
      throw new Refusal(400, 'The current password is not right.');
    }
    refuseFor(passwordErrors(body.newPassword, 'newPassword'));
    const username = textOf(body, 'username') || user.username;
    if (![undefined, user].includes(this.accounts.find(username))) throw new Refusal(409, 'This user name is taken.');
    Object.assign(user, { username, password: body.newPassword, passwordLoginEnabled: true });
    const data = this.accounts.signIn(user);
    this.accounts.endSessions(user, { except: this.accounts.authenticate(data.accessToken) });
    this.mailbox.send(user.email, `The password of ${fullName(user)} was changed`, {});
    return { data };
  }
}

function passwordErrors(password, key) {
  const good = typeof password === 'string' && password.length >= MIN_PASSWORD;
  return good ? {} : { [key]: `Use at least ${MIN_PASSWORD} characters.` };
}

function refuseFor(errors) {
  const [message] = Object.values(errors);
  if (message) throw new Refusal(422, message, { errors });
}
