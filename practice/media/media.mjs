// The media server as the other areas see it: tokens, orders, and the news of who has come and gone.
import { fork } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { EventEmitter, once } from 'node:events';
import { signToken } from '../jwt.mjs';

const TOKEN_SECONDS = 6 * 3600;

/** It begins once it gets its settings. */
function forkWorker() {
  return fork(new URL('worker.mjs', import.meta.url), { serialization: 'advanced' });
}
let nextWorker; // is ready by the time it is wanted: on a busy machine it takes seconds to load

/** Tells "joined" and "left" (room, identity, name), and "ready" and "gone" of the whole server. */
export class Media extends EventEmitter {
  #worker;
  #port = 0;
  #secret = randomBytes(32).toString('hex');

  /** `resumeSeconds`: how long somebody whose connection broke may stay away before they are taken for gone. */
  constructor({ resumeSeconds = 10 } = {}) {
    super();
    this.resumeSeconds = resumeSeconds;
  }

  get address() {
    return `ws://127.0.0.1:${this.#port}`;
  }

  async start() {
    this.#worker = nextWorker ?? forkWorker();
    nextWorker = undefined;
    for (const end of [this.#worker, this.#worker.channel]) end.ref();
    this.#worker.send({ port: this.#port, secret: this.#secret, resumeSeconds: this.resumeSeconds });
    this.#worker.on('message', ({ event, port, room, identity, name }) => {
      if (port) this.#port = port;
      this.emit(event, room, identity, name);
    });
    await once(this, 'ready');
    nextWorker ??= forkWorker();
    for (const end of [nextWorker, nextWorker.channel]) end.unref(); // it doesn't keep the program from ending
  }

  /** Ends it, with all its connections and rooms. False: it is away already. */
  async kill() {
    const worker = this.#worker;
    if (!worker) return false;
    this.#worker = undefined;
    worker.kill('SIGKILL');
    await once(worker, 'exit');
    this.emit('gone');
    return true;
  }

  /** See `orders` in worker.mjs. */
  order(name, ...args) {
    this.#worker?.send([name, ...args]);
  }

  /** Answers once it has begun, so that nothing that is asked afterwards is heard. */
  async silence(seconds) {
    if (!this.#worker) return;
    const waiting = new AbortController();
    this.order('silence', seconds);
    await Promise.race(['silent', 'gone'].map((event) => once(this, event, { signal: waiting.signal })));
    waiting.abort();
  }

  /** What lets a member of a meeting into its room. */
  token(meeting, member) {
    const { identity, name } = member;
    const rights = { canSubscribe: true, canPublishData: true, ...rightsOf(meeting, member) };
    return this.grant({ room: meeting.uuid, identity, name, metadata: describe(meeting, member) }, rights);
  }

  /** `rights` as in the `video` claim of a LiveKit token. */
  grant({ room, identity, name, metadata }, rights = {}) {
    const expiry = Math.floor(Date.now() / 1000) + TOKEN_SECONDS;
    const claims = { sub: identity, name, metadata, exp: expiry, video: { roomJoin: true, room, ...rights } };
    return { token: signToken(claims, this.#secret), expiresAt: expiry * 1000 };
  }
}

/** What the others learn of a participant: `metadata` of the media server. */
export function describe(meeting, { chatId, user }) {
  const role = meeting.isHost(user) ? 'host' : meeting.coHosts.has(chatId) ? 'cohost' : undefined;
  return JSON.stringify({ chatId, role, avatarUrl: user?.profilePictureUrl });
}

/** What a participant may send, as fields of a permission. */
export function rightsOf(meeting, member) {
  const { participantAudioOn, participantVideoOn, participantScreenShareOn } = meeting.plan;
  const sources = [
    ...(participantAudioOn ? ['microphone'] : []),
    ...(participantVideoOn ? ['camera'] : []),
    ...(participantScreenShareOn ? ['screen_share', 'screen_share_audio'] : []),
  ];
  const isFree = meeting.mayModerate(member) || sources.length === 4;
  return { canPublish: isFree || sources.length > 0, canPublishSources: isFree ? [] : sources };
}
