// One client on the realtime channel: who it is, what it may hear and say.
import { parseFrame, writeFrame } from './stomp.mjs';

const HEART_BEAT_MS = 10_000;
/** Three beats may be missed. */
const PATIENCE_MS = 3.5 * HEART_BEAT_MS;
const MEETING_TOPIC = /^(\/(?:topic|user\/queue)\/meeting\/)([^/]+)((?:\/(?:participants|hosts|chat))?)$/;

export class Connection {
  isConnected = false; // its CONNECT frame was accepted
  user;
  /** "u:…" with an account, "g:…" without. */
  chatId;
  subscriptions = new Map(); // by id: { destination, topic }; the topic names a meeting by its uuid
  #messages = 0;
  #heldBack = [];
  #receipt; // what the present frame asks for
  #heardAt = Date.now();

  constructor(realtime, socket) {
    Object.assign(this, { realtime, socket });
    socket.on('message', (data) => this.#hear(data.toString()));
    socket.on('error', () => {}); // "close" follows
    const timer = setInterval(() => this.#beat(), HEART_BEAT_MS);
    socket.on('close', () => clearInterval(timer));
  }

  #beat() {
    if (this.realtime.isSilent) return;
    if (Date.now() - this.#heardAt > PATIENCE_MS) return this.socket.terminate();
    if (this.isConnected) this.socket.send('\n');
  }

  #hear(text) {
    this.#heardAt = Date.now();
    if (this.realtime.isSilent) return this.#heldBack.push(() => this.#hear(text));
    try {
      const frame = parseFrame(text);
      if (frame) this.#handle(frame);
    } catch (error) {
      this.#refuse(error.message);
    }
  }

  #say(...frame) {
    const text = writeFrame(...frame);
    if (this.realtime.isSilent) this.#heldBack.push(() => this.socket.send(text));
    else this.socket.send(text);
  }

  describe() {
    return { who: this.chatId, subscriptions: [...this.subscriptions.values()].map(({ destination }) => destination) };
  }

  catchUp() {
    for (const act of this.#heldBack.splice(0)) act();
  }

  /** After an ERROR frame comes the end. */
  #refuse(reason) {
    this.#say('ERROR', { message: reason, ...(this.#receipt && { 'receipt-id': this.#receipt }) }, reason);
    this.socket.close();
  }

  #handle({ command, headers, body }) {
    this.#receipt = headers.receipt;
    if (!this.isConnected && !['CONNECT', 'STOMP'].includes(command)) return this.#refuse('Unauthorized: connect first.');
    this.#carryOut(command, headers, body);
    this.realtime.note(this.chatId, { command, headers });
    if (headers.receipt) this.#say('RECEIPT', { 'receipt-id': headers.receipt });
    if (command === 'DISCONNECT') this.socket.close();
  }

  #carryOut(command, headers, body) {
    switch (command) {
      case 'CONNECT':
      case 'STOMP':
        return this.#connect(headers);
      case 'SUBSCRIBE':
        return this.#subscribe(headers.id, headers.destination ?? '');
      case 'UNSUBSCRIBE':
        return this.subscriptions.delete(headers.id);
      case 'SEND':
        return this.#receive(headers.destination, body);
      case 'DISCONNECT':
        return undefined;
      default:
        return this.#refuse(`Unknown command: ${command}`);
    }
  }

  #connect(headers) {
    const token = headers.Authorization?.replace(/^Bearer /, '');
    try {
      if (token) this.user = this.realtime.accounts.authenticate(token).user;
      this.chatId = this.user ? `u:${this.user.id}` : this.#checkGuest(headers);
    } catch (error) {
      return this.#refuse(`Unauthorized: ${error.message}`);
    }
    this.isConnected = true;
    this.#say('CONNECTED', { version: '1.2', 'heart-beat': `${HEART_BEAT_MS},${HEART_BEAT_MS}` });
  }

  /** The chat id of a guest. Guests belong to one meeting; while they wait they have no chat token yet. */
  #checkGuest({ 'X-Meeting-Id': id, 'X-Chat-Token': chatToken, 'X-Participant-Id': waitingId = '' }) {
    const meeting = this.realtime.meetings.get(id);
    this.guestOf = { meeting, chatToken };
    if (!chatToken) return waitingId.startsWith('g:') ? waitingId : undefined;
    const member = meeting.memberByToken(chatToken);
    if (!member) throw new Error('the chat token is not valid.');
    return member.chatId;
  }

  /** This client as a participant of a meeting, if it was let in. */
  memberOf(meeting) {
    if (this.user) return meeting.members.get(this.chatId);
    return this.guestOf.meeting === meeting ? meeting.memberByToken(this.guestOf.chatToken) : undefined;
  }

  /**
   * What can never be this client's is refused at once. For meetings the right is looked at with each message:
   * people subscribe before they are let in, become co-hosts, and are removed.
   */
  #subscribe(id, destination) {
    const meeting = this.#meetingIn(destination);
    if (!meeting && !this.#isOwn(destination)) return this.#refuse(`Access denied: ${destination}`);
    const topic = meeting ? destination.replace(MEETING_TOPIC, `$1${meeting.uuid}$3`) : destination;
    this.subscriptions.set(id, { destination, topic });
  }

  #isOwn(destination) {
    if (destination === `/queue/participant/${this.chatId}`) return true;
    const own = [`/topic/user/${this.user?.id}/session`, `/topic/user/${this.user?.id}/profile`];
    return !!this.user && [...own, '/user/queue/ring', '/user/queue/ring-status'].includes(destination);
  }

  #meetingIn(destination) {
    const [, , id] = destination.match(MEETING_TOPIC) ?? [];
    return id && this.realtime.meetings.find(id);
  }

  #mayHear(topic) {
    const meeting = this.#meetingIn(topic);
    if (!meeting) return true;
    const member = this.memberOf(meeting);
    return topic.endsWith('/hosts') ? !!member && meeting.mayModerate(member) : !!member;
  }

  deliver(topic, text) {
    for (const [subscription, { destination, topic: wanted }] of this.subscriptions) {
      if (wanted !== topic || !this.#mayHear(topic)) continue;
      this.#say('MESSAGE', { subscription, destination, 'message-id': ++this.#messages, 'content-type': 'application/json' }, text);
    }
  }

  #receive(destination = '', text) {
    const [, id, name] = destination.match(/^\/app\/meeting\/([^/]+)\/(.+)$/) ?? [];
    const receive = this.realtime.receiver(name);
    const meeting = receive && this.realtime.meetings.find(id);
    const member = meeting && this.memberOf(meeting);
    if (!member) return this.#refuse(`Access denied: ${destination}`);
    receive(meeting, member, JSON.parse(text));
  }
}
