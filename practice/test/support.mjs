// A practice server of its own for a test file, and a caller of its REST interface.
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { WebSocket } from 'ws';
import { parseFrame, writeFrame } from '../realtime/stomp.mjs';
import { startService } from '../service.mjs';

export async function start(options) {
  const service = await startService(options);

  /** `call('POST /auth/login', { body, token, headers })` gives the answer's body; other than 200 is a failure. */
  async function call(name, { status = 200, body, token, headers = {} } = {}) {
    const [method, path] = name.split(' ');
    const response = await fetch(`${service.address}${path.startsWith('/practice') ? '' : '/api'}${path}`, {
      method,
      headers: { ...headers, ...(token && { Authorization: `Bearer ${token}` }) },
      body: body && JSON.stringify(body),
    });
    const answer = await response.json();
    assert.equal(response.status, status, `${name}: ${JSON.stringify(answer)}`);
    return answer;
  }

  /** The tokens and the user of a new sign-in. */
  async function signIn(username, password = 'practice') {
    return (await call('POST /auth/login', { body: { username, password } })).data;
  }

  return { ...service, call, signIn };
}

/** A client of the realtime channel that keeps what it received until it is asked for. */
export class StompClient {
  received = []; // frames, oldest first
  #wakeUp = () => {};
  #subscriptions = 0;

  constructor(socket) {
    this.socket = socket;
    this.closed = new Promise((resolve) => socket.on('close', resolve));
    socket.on('message', (data) => {
      const frame = parseFrame(data.toString());
      if (frame) this.received.push(frame);
      this.#wakeUp();
    });
  }

  /** Without waiting for the answer to CONNECT. */
  static async open(url, headers) {
    const socket = new WebSocket(url);
    const client = new StompClient(socket);
    await once(socket, 'open');
    client.write('CONNECT', { 'accept-version': '1.0,1.1,1.2', 'heart-beat': '10000,10000', ...headers });
    return client;
  }

  static async connect(url, headers) {
    const client = await StompClient.open(url, headers);
    assert.equal((await client.next()).command, 'CONNECTED');
    return client;
  }

  write(...frame) {
    this.socket.send(writeFrame(...frame));
  }

  subscribe(destination) {
    this.write('SUBSCRIBE', { id: `sub-${this.#subscriptions++}`, destination });
  }

  send(destination, body) {
    this.write('SEND', { destination }, JSON.stringify(body));
  }

  /** The next frame that `accept` wants; what comes before it is dropped. */
  async next(accept = () => true) {
    const deadline = Date.now() + 20_000;
    for (;;) {
      const frame = this.received.shift();
      if (frame && accept(frame)) return frame;
      if (frame) continue;
      assert(Date.now() < deadline, 'nothing came');
      await Promise.race([new Promise((resolve) => (this.#wakeUp = resolve)), sleep(100)]);
    }
  }

  async nextBody(accept = () => true) {
    return JSON.parse((await this.next(({ body }) => accept(JSON.parse(body)))).body);
  }

  /** Returns when the server has dealt with everything sent so far. */
  async sync() {
    this.write('SUBSCRIBE', { id: 'sync', destination: '/topic/meeting/stand-up', receipt: 'sync' });
    await this.next(({ command }) => command === 'RECEIPT');
    this.write('UNSUBSCRIBE', { id: 'sync' });
  }

  close() {
    this.socket.close();
  }
}
