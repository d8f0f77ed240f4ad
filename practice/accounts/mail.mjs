// Mails are not sent: they wait on the practice page.
// What they carry (a code, a link) serves once, for a while.
import { randomBytes, randomInt } from 'node:crypto';

const KEPT = 100;

export const isAddress = (text) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);

export class Mailbox {
  mails = []; // newest first

  send(to, subject, details) {
    this.mails.unshift({ to, subject, ...details, at: new Date().toISOString() });
    this.mails.length = Math.min(this.mails.length, KEPT);
  }
}

/** Things that are given out once and can be redeemed once: links, invitations, tickets. */
export class Vouchers {
  #open = new Map(); // by token: { value, until }

  constructor(lifeMs) {
    this.lifeMs = lifeMs;
  }

  issue(value) {
    const token = randomBytes(18).toString('base64url');
    this.#open.set(token, { value, until: Date.now() + this.lifeMs });
    return token;
  }

  /** What a token stands for, if it can still be redeemed. */
  look(token) {
    const voucher = this.#open.get(token);
    return voucher?.until > Date.now() ? voucher.value : undefined;
  }

  redeem(token) {
    const value = this.look(token);
    this.#open.delete(token);
    return value;
  }

  expireAll() {
    for (const voucher of this.#open.values()) voucher.until = 0;
  }
}

/** The one-time code that proves an e-mail address. */
export class OneTimeCode {
  #wrong = 0;
  #until;
  text = String(randomInt(1_000_000)).padStart(6, '0');

  constructor(lifeMs) {
    this.sentAt = Date.now();
    this.#until = this.sentAt + lifeMs;
  }

  /** "right", "wrong", "expired", or "blocked" after too many tries. */
  check(text) {
    if (this.#wrong >= 5) return 'blocked';
    if (this.#until <= Date.now()) return 'expired';
    if (text === this.text) return 'right';
    this.#wrong++;
    return 'wrong';
  }

  expire() {
    this.#until = 0;
  }
}
