// What goes through the REST interface, and what goes wrong there on purpose.
import { setTimeout as sleep } from 'node:timers/promises';
import { Refusal } from './http.mjs';

const KEPT = 1000;

export class Traffic {
  log = []; // oldest first: { at, call, path, status }
  delay = 0; // seconds that each call takes, as on a slow line
  #silentUntil = 0;
  #failures = []; // { call, status, body, times }
  #breaks = new Map(); // seconds by call

  /** For this many seconds nothing is answered; then everything that came meanwhile. */
  silence(seconds) {
    this.#silentUntil = Date.now() + 1000 * seconds;
  }

  /**
   * The next `times` uses of a call, as "POST /auth/refresh" or "POST /meetings/{m}/end", fail like this. With status 0
   * the call is carried out, but its answer gets lost.
   */
  fail({ call, status = 500, times = 1, ...body }) {
    if (!/^[A-Z]+ \//.test(call)) throw new Refusal(400, '"call" must be like "POST /auth/refresh".');
    this.#failures.push({ call, status, times, body: { message: 'Refused on purpose.', ...body } });
  }

  /**
   * The next answer to this call comes in chunks, and only half of it: after this many seconds the connection closes.
   */
  breakOff(call, seconds) {
    this.#breaks.set(call, seconds);
  }

  /** To be called before a call is answered: breaks off the answer if that is due. */
  damage(call, response) {
    const seconds = this.#breaks.get(call);
    if (!this.#breaks.delete(call)) return;
    response.end = (content) => {
      response.write(content.slice(0, content.length >> 1));
      setTimeout(() => response.socket?.end(), 1000 * seconds).unref();
    };
  }

  /** To be awaited before a call is carried out. Tells whether its answer gets lost. */
  async pass(call) {
    if (this.delay) await sleep(1000 * this.delay);
    while (this.#silentUntil > Date.now()) await sleep(this.#silentUntil - Date.now());
    const failure = this.#failures.find((failure) => failure.call === call && failure.times > 0);
    if (!failure) return false;
    failure.times--;
    if (failure.status === 0) return true;
    throw Object.assign(new Refusal(failure.status, ''), { body: failure.body });
  }

  note(call, path, status) {
    this.log.push({ at: new Date().toISOString(), call, path, status });
    if (this.log.length > KEPT) this.log.shift();
  }
}
