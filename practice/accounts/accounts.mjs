// Who has an account, and which devices are signed in.
import { randomBytes } from 'node:crypto';
import { Refusal } from '../http.mjs';
import { readToken, signToken } from '../jwt.mjs';

const WRONG_PASSWORDS = 5;
const LOCKED_MS = 60_000;

export class Accounts {
  users = new Map(); // by id
  /** How long access tokens last, in seconds. */
  tokenSeconds = 900;
  #sessions = new Map(); // by id: { id, user, refreshes, ended: a code }
  #key;
  #generation = 0;

  /**
   * `onChange(user, topic)` is told what other devices of the user should hear: "session" or "profile".
   * With the `key` of an earlier start, people who were signed in then still are.
   */
  constructor({ onChange, key = randomBytes(32) }) {
    this.onChange = onChange;
    this.#key = key;
  }

  add({ email, username = email, password, ...details }) {
    const now = new Date().toISOString();
    const id = this.users.size + 1;
    const user = {
      ...{ id, email, username, password },
      personalMeetingId: String(4_200_000_000_000_000 + id * 7_654_321_098_765),
      ...{ isActive: true, emailVerified: true, passwordLoginEnabled: true, provisionedVia: 'DIRECT', role: 'USER' },
      ...{ createdAt: now, updatedAt: now, wrongPasswords: 0, lockedUntil: 0 },
      ...details,
    };
    this.users.set(id, user);
    return user;
  }

  /** By e-mail address or user name. */
  find(login) {
    const name = login.toLowerCase();
    return [...this.users.values()].find((u) => u.email.toLowerCase() === name || u.username.toLowerCase() === name);
  }

  checkPassword(login, password) {
    const user = this.find(login);
    if (user?.lockedUntil > Date.now()) throw new Refusal(429, 'Too many attempts. Please wait a minute and try again.');
    if (!user?.passwordLoginEnabled || user.password !== password) {
      if (user && ++user.wrongPasswords >= WRONG_PASSWORDS) {
        user.wrongPasswords = 0;
        user.lockedUntil = Date.now() + LOCKED_MS;
      }
      throw new Refusal(401, 'Invalid username or password');
    }
    user.wrongPasswords = 0;
    return user;
  }

  /** Changes what other devices of the same user show. */
  update(user, changes) {
    Object.assign(user, changes, { updatedAt: new Date().toISOString() });
    this.onChange(user, 'profile');
  }

  /** Signs in a new device of a user. Gives the answer of every sign-in. */
  signIn(user) {
    if (!user.isActive) throw new Refusal(401, 'This account has been deactivated.', { code: 'ACCOUNT_DISABLED' });
    const session = this.#addSession(randomBytes(12).toString('hex'), user);
    return { ...this.#newTokens(session), user: userResponse(user) };
  }

  #addSession(id, user, refreshes = 0) {
    const session = { id, user, refreshes };
    this.#sessions.set(id, session);
    return session;
  }

  #newTokens(session) {
    const exp = Math.floor(Date.now() / 1000) + this.tokenSeconds;
    const claims = { sub: session.user.email, session: session.id, refreshes: ++session.refreshes };
    return {
      accessToken: signToken({ ...claims, exp, generation: this.#generation }, this.#key),
      refreshToken: signToken(claims, this.#key),
      tokenType: 'Bearer',
      expiresIn: this.tokenSeconds,
    };
  }

  /** An unknown session is from before a restart. */
  #sessionOf({ sub, session: id, refreshes }) {
    const user = this.find(sub);
    return this.#sessions.get(id) ?? (user && this.#addSession(id, user, refreshes));
  }

  /** Each refresh token serves once. */
  refresh(token) {
    const claims = readToken(token, this.#key);
    const session = claims && !claims.exp && this.#sessionOf(claims);
    if (!session) throw new Refusal(401, 'Please sign in again.');
    this.#checkAlive(session);
    if (claims.refreshes !== session.refreshes) throw new Refusal(401, 'This refresh token has been used.');
    return this.#newTokens(session);
  }

  /** The session that an access token belongs to. */
  authenticate(token) {
    const claims = readToken(token, this.#key);
    const session = claims?.exp && this.#sessionOf(claims);
    if (!session) throw new Refusal(401, 'This session is not known.', { code: 'TOKEN_UNUSABLE' });
    this.#checkAlive(session);
    // Without a code: the client is to refresh.
    const expired = claims.exp * 1000 <= Date.now() || claims.generation < this.#generation;
    if (expired) throw new Refusal(401, 'Token expired');
    return session;
  }

  #checkAlive({ user, ended }) {
    if (!user.isActive) throw new Refusal(401, 'This account has been deactivated.', { code: 'ACCOUNT_DISABLED' });
    if (ended) throw new Refusal(401, 'You have been signed out.', { code: ended });
  }

  /** Signs out all devices of a user, but `except` one. `code` is what they are told. */
  endSessions(user, { except, code = 'SESSION_REVOKED' } = {}) {
    for (const session of this.#sessions.values()) {
      if (session.user === user && session !== except) session.ended ??= code;
    }
    this.onChange(user, 'session');
  }

  setActive(user, isActive) {
    user.isActive = isActive;
    this.onChange(user, 'session');
  }

  /** The server takes all access tokens given out so far for expired. */
  expireTokens() {
    this.#generation++;
  }
}

/** What the client may know of a user. */
export function userResponse({ password, wrongPasswords, lockedUntil, ...user }) {
  return user;
}

export const fullName = ({ firstName, lastName, username }) => [firstName, lastName].filter(Boolean).join(' ') || username;
