// The realtime channel: STOMP over a WebSocket. Areas publish here, and take what clients send.
import { randomUUID } from 'node:crypto';
import { WebSocketServer } from 'ws';
import { Connection } from './connection.mjs';

const KEPT_FRAMES = 1000;

export class Realtime {
  connections = new Set();
  frames = []; // what clients sent lately, oldest first: { at, who, command, destination, guest, headers }
  #sockets = new WebSocketServer({ noServer: true, handleProtocols: (offered) => offered.values().next().value });
  #receivers = new Map(); // by the end of a destination: what a member's SEND does
  #awayUntil = 0;
  #silentUntil = 0;

  constructor({ accounts, meetings }) {
    Object.assign(this, { accounts, meetings });
  }

  get isSilent() {
    return this.#silentUntil > Date.now();
  }

  /** Whether the client was accepted. */
  upgrade(request, stream, head) {
    if (this.#awayUntil > Date.now()) {
      stream.destroy();
      return false;
    }
    this.#sockets.handleUpgrade(request, stream, head, (socket) => {
      const connection = new Connection(this, socket);
      this.connections.add(connection);
      socket.on('close', () => this.connections.delete(connection));
    });
    return true;
  }

  /** `receive(meeting, member, body)` gets what members send to /app/meeting/{m}/`name`. */
  onSend(name, receive) {
    this.#receivers.set(name, receive);
  }

  note(who, { command, headers }) {
    const { destination, 'X-Guest-Name': guest } = headers;
    // Names only: some values are secrets.
    this.frames.push({ at: new Date().toISOString(), who, command, destination, guest, headers: Object.keys(headers) });
    if (this.frames.length > KEPT_FRAMES) this.frames.shift();
  }

  receiver(name) {
    return this.#receivers.get(name);
  }

  /** `accept`, if given, chooses among the connections that may hear it. */
  publish(destination, body, accept = () => true) {
    const text = JSON.stringify(body);
    for (const connection of this.connections) if (accept(connection)) connection.deliver(destination, text);
  }

  /** To the devices of one person in a meeting, by chat id. */
  publishTo(chatId, destination, body) {
    this.publish(destination, body, (connection) => connection.chatId === chatId);
  }

  /** An event of a meeting, for all in it; `about` is the member it is about, if any. */
  announce(meeting, type, { topic = '', about, ...eventData } = {}) {
    this.publish(`/topic/meeting/${meeting.uuid}${topic}`, {
      type,
      eventId: randomUUID(),
      timestamp: new Date().toISOString(),
      data: { ...(about && { liveKitIdentity: about.identity, participantName: about.name }), eventData },
    });
  }

  announceMember(meeting, type, about, eventData) {
    this.announce(meeting, type, { topic: '/participants', about, ...eventData });
  }

  /** Breaks the connections, and refuses new ones for so long. */
  drop(seconds = 0, accept = () => true) {
    this.#awayUntil = Date.now() + 1000 * seconds;
    for (const connection of this.connections) if (accept(connection)) connection.socket.terminate();
  }

  /** Connections stay open, but nothing is heard and nothing said for so long. */
  silence(seconds) {
    this.#silentUntil = Date.now() + 1000 * seconds;
    setTimeout(() => {
      for (const connection of this.connections) connection.catchUp();
    }, 1000 * seconds + 1);
  }

  close() {
    this.drop();
    this.#sockets.close();
  }
}
