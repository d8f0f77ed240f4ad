// A participant at the other end of the LiveKit signalling protocol.
import {
  DataPacket,
  DisconnectReason,
  JoinResponse,
  LeaveRequest_Action,
  ParticipantInfo_State,
  ReconnectResponse,
  RequestResponse_Reason,
  ServerInfo,
  SignalRequest,
  SignalResponse,
  SignalTarget,
} from '@livekit/protocol';
import { WebSocket } from 'ws';
import { HIGH } from './forward.mjs';
import { Participant } from './participant.mjs';
import { enabledCodecs } from './room.mjs';
import { Publisher, Subscriber } from './webrtc.mjs';

const PROTOCOL_VERSION = 16;
const PING_INTERVAL_S = 10;
const PING_TIMEOUT_S = 30;

/** The quality that a receiver's settings ask for: the smallest layer about as large as the size, if one is given. */
function wantedQuality({ quality, width, height }, { layers }) {
  if (!width || !height) return quality;
  // Turned pictures have their sides exchanged, so the shorter ones are compared.
  const enough = layers.filter((layer) => Math.min(layer.width, layer.height) >= 0.9 * Math.min(width, height));
  return Math.min(HIGH, ...enough.map((layer) => layer.quality));
}

export class Client extends Participant {
  /** To be set: what it asks for from now on doesn't come, until it connects anew. */
  starves = false;
  #socket;
  #missed = []; // messages of the time without a socket
  #resumeTimer;
  #lastSequence = 0; // of its reliable packets: after resuming, a client repeats those that follow

  /** `resumeMs`: how long a client may be without a socket before it is taken for gone. */
  constructor(room, grants, { socket, autoSubscribe, resumeMs }) {
    super(room, grants);
    Object.assign(this, { firstSocket: socket, autoSubscribe, resumeMs });
    this.publisher = new Publisher({ onData: (data, reliable) => this.#forwardData(data, reliable) });
    this.subscriber = new Subscriber({
      onOffer: (sdp) => this.send('offer', { type: 'offer', sdp }),
      onConnected: () => {
        if (this.info.state === ParticipantInfo_State.JOINED) this.setActive();
      },
    });
  }

  start() {
    this.#attach(this.firstSocket);
    this.send('join', new JoinResponse({
      room: this.room.currentInfo(),
      participant: this.info,
      otherParticipants: this.room.visible(this).map((p) => p.info),
      serverInfo: new ServerInfo({ version: '1.9.0', protocol: PROTOCOL_VERSION }),
      serverVersion: '1.9.0',
      subscriberPrimary: true,
      // Clients connect for publishing at once. Otherwise libwebrtc gets the first pictures before it knows
      // the bandwidth, and makes them small.
      fastPublish: true,
      // Not zero: the native client makes a timer of it, and panics.
      pingInterval: PING_INTERVAL_S,
      pingTimeout: PING_TIMEOUT_S,
      enabledPublishCodecs: enabledCodecs,
    }));
    this.subscriber.negotiate();
    this.#offerAll();
  }

  #offerAll() {
    for (const other of this.room.others(this)) {
      for (const track of other.tracks.values()) this.offerTrack(other, track);
    }
  }

  /** The client lost its socket and has a new one; connections and tracks stay. */
  resume(socket) {
    const missed = this.#missed.splice(0);
    this.#attach(socket);
    this.send('reconnect', new ReconnectResponse({ lastMessageSeq: this.#lastSequence }));
    for (const bytes of missed) socket.send(bytes);
    // Without this list the native client takes the tracks of the others for unpublished.
    this.send('update', { participants: this.room.visible(this).map((p) => p.info) });
    this.subscriber.reconnect();
  }

  #attach(socket) {
    clearTimeout(this.#resumeTimer);
    this.#socket?.close();
    this.#socket = socket;
    // In order, one at a time: an offer must be applied before the candidates that follow it.
    let queue = Promise.resolve();
    socket.on('message', (data) => {
      queue = queue
        .then(() => {
          const { message } = SignalRequest.fromBinary(data);
          const isLate = message.case === 'answer' && socket !== this.#socket; // the offer was repeated meanwhile
          return isLate || this.#handle(message);
        })
        .catch((error) => this.hasLeft || console.error(`${this.info.identity}:`, error));
    });
    socket.on('error', () => {}); // "close" follows
    socket.on('close', () => {
      if (this.hasLeft || socket !== this.#socket) return;
      this.#resumeTimer = setTimeout(() => this.leave(DisconnectReason.SIGNAL_CLOSE), this.resumeMs);
    });
  }

  /**
   * Breaks the socket, as a bad network does; for so many seconds no media comes through either. What the client says
   * in the seconds before it notices is lost.
   */
  drop(seconds, unnoticed) {
    const socket = this.#socket;
    if (unnoticed) {
      socket.removeAllListeners('message');
      setTimeout(() => socket.terminate(), 1000 * unnoticed);
    } else {
      socket.terminate();
    }
    if (!seconds) return;
    const mend = [this.publisher.cut(), this.subscriber.cut()];
    setTimeout(() => mend.forEach((act) => act()), 1000 * seconds);
  }

  send(name, value) {
    if (!this.#socket) return; // what happens before the join message is in it
    const bytes = new SignalResponse({ message: { case: name, value } }).toBinary();
    if (this.#socket.readyState === WebSocket.OPEN) this.#socket.send(bytes);
    else if (name !== 'offer') this.#missed.push(bytes); // offers are repeated
  }

  async #handle({ case: name, value }) {
    switch (name) {
      case 'offer': {
        const codecs = new Map([...this.tracks.values()].map((track) => [track.cid, track.codec]));
        // The browser client waits for the answer that has the id of its offer.
        this.send('answer', { type: 'answer', id: value.id, sdp: await this.publisher.answer(value.sdp, codecs) });
        return this.#updateTracks();
      }
      case 'answer':
        return this.subscriber.acceptAnswer(value.sdp);
      case 'trickle': {
        const connection = value.target === SignalTarget.PUBLISHER ? this.publisher : this.subscriber;
        return connection.addIceCandidate(JSON.parse(value.candidateInit));
      }
      case 'addTrack':
        return this.#requestTrack(value);
      case 'mute':
        return this.setMuted(value.sid, value.muted);
      case 'subscription': {
        // The native client names each track in both places.
        const sids = new Set([...value.trackSids, ...value.participantTracks.flatMap((p) => p.trackSids)]);
        return this.#eachTrack(sids, (other, track) => (value.subscribe ? this.#subscribe(other, track) : this.dropTrack(track)));
      }
      case 'trackSetting':
        return this.#eachTrack(value.trackSids, (_, { source, info }) => {
          const { disabled: paused, fps } = value;
          this.subscriber.configure(source, { quality: wantedQuality(value, info), paused, fps });
        });
      case 'updateMetadata': {
        const allowed = this.info.permission.canUpdateMetadata;
        const reason = allowed ? RequestResponse_Reason.OK : RequestResponse_Reason.NOT_ALLOWED;
        this.send('requestResponse', { requestId: value.requestId, reason });
        return allowed && this.describe(value);
      }
      case 'leave':
        return this.leave(DisconnectReason.CLIENT_INITIATED);
      case 'ping':
        return this.send('pong', BigInt(Date.now()));
      case 'pingReq':
        return this.send('pongResp', { lastPingTimestamp: value.timestamp, timestamp: BigInt(Date.now()) });
    }
  }

  #requestTrack(request) {
    const { cid, name, type, source, muted, width, height, layers, stereo, disableDtx, encryption, stream } = request;
    if (!this.mayPublish(source)) {
      const reason = RequestResponse_Reason.NOT_ALLOWED;
      return this.send('requestResponse', { reason, request: { case: 'addTrack', value: request } });
    }
    const details = { name, type, source, muted, width, height, layers, stereo, disableDtx, encryption, stream };
    const track = this.addTrack(details);
    Object.assign(track, { cid, codec: request.simulcastCodecs[0]?.codec });
    this.send('trackPublished', { cid, track: track.info });
  }

  /** Matches the announced tracks with those of the last offer. */
  #updateTracks() {
    for (const track of this.tracks.values()) {
      const source = this.publisher.sources.get(track.cid);
      if (track.source && track.source !== source) this.unpublish(track);
      else if (source && !track.source) {
        if (source.kind === 'video') source.onDemand = (quality) => this.#requestLayers(track, quality);
        this.publish(track, source);
      }
    }
  }

  /** Lets the client pause the layers above the highest that is wanted, as `dynacast`. */
  #requestLayers({ info }, highest) {
    const qualities = [0, 1, HIGH].map((quality) => ({ quality, enabled: quality <= highest }));
    this.send('subscribedQualityUpdate', {
      trackSid: info.sid,
      subscribedQualities: qualities,
      subscribedCodecs: [{ codec: info.mimeType.replace('video/', '').toLowerCase(), qualities }],
    });
  }

  offerTrack(other, track) {
    if (this.autoSubscribe) this.#subscribe(other, track);
  }

  #subscribe(other, track) {
    if (!track.source || this.starves || !this.info.permission.canSubscribe || other.info.permission.hidden) return;
    // The client finds the publication by this stream id.
    this.subscriber.add(track.source, `${other.info.sid}|${track.info.sid}`);
    other.send('trackSubscribed', { trackSid: track.info.sid });
    this.room.tellLevel(this, other);
  }

  dropTrack({ source }) {
    return source && this.subscriber.remove(source);
  }

  #eachTrack(sids, action) {
    for (const other of this.room.others(this)) {
      for (const sid of sids) if (other.tracks.get(sid)?.source) action(other, other.tracks.get(sid));
    }
  }

  setPermission(changes) {
    const couldSubscribe = this.info.permission.canSubscribe;
    super.setPermission(changes);
    const { canSubscribe } = this.info.permission;
    if (canSubscribe && !couldSubscribe) this.#offerAll();
    if (!canSubscribe) this.subscriber.removeAll();
  }

  #forwardData(data, reliable) {
    if (!this.info.permission.canPublishData) return;
    const packet = DataPacket.fromBinary(data);
    if (reliable) this.#lastSequence = Math.max(this.#lastSequence, packet.sequence);
    this.spreadData(packet, reliable);
  }

  receiveData(bytes, reliable) {
    this.subscriber.sendData(bytes, reliable);
  }

  leave(reason) {
    if (!this.hasLeft && reason !== DisconnectReason.CLIENT_INITIATED) {
      this.send('leave', { reason, action: LeaveRequest_Action.DISCONNECT });
    }
    if (!super.leave(reason)) return;
    clearTimeout(this.#resumeTimer);
    this.#socket.close();
    this.publisher.close();
    this.subscriber.close();
  }
}
