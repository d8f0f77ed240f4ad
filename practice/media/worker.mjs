// The media server, in a process of its own that can be killed: it speaks the LiveKit protocol with clients, and takes orders
// (the functions in `orders`) from the rest of the service.
import { once } from 'node:events';
import { createServer } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import { ConnectionQuality, DataPacket, DisconnectReason, LeaveRequest_Action, SignalResponse, TrackSource, TrackType, UserPacket } from '@livekit/protocol';
import { WebSocketServer } from 'ws';
import { readToken } from '../jwt.mjs';
import { Actor } from './actor.mjs';
import { Client } from './client.mjs';
import { Room } from './room.mjs';

process.on('disconnect', () => process.exit()); // the service has ended
const [{ port, secret, resumeSeconds }] = await once(process, 'message');
const rooms = new Map(); // by name
const offlineUntil = new Map(); // by identity
const slowUntil = new Map();

// Trouble with one client must not end the rooms of the others.
process.on('unhandledRejection', (error) => console.error(error));

const sourcesOf = (names = []) => names.map((name) => TrackSource[name.toUpperCase()]);

const tokenOf = (request, query) => query.get('access_token') ?? request.headers.authorization?.replace(/^Bearer /, '') ?? '';

/** What the token of a request allows; undefined when it is no good. */
function readGrants(request, query) {
  const { exp, video, sub: identity, name, metadata, attributes = {} } = readToken(tokenOf(request, query), secret) ?? {};
  if (!video?.roomJoin || !video.room || !identity || exp * 1000 < Date.now()) return undefined;
  const permission = {
    canPublish: video.canPublish ?? true,
    canSubscribe: video.canSubscribe ?? true,
    canPublishData: video.canPublishData ?? true,
    canPublishSources: sourcesOf(video.canPublishSources),
    canUpdateMetadata: video.canUpdateOwnMetadata ?? false,
    hidden: video.hidden ?? false,
  };
  return { room: video.room, identity, name, metadata, attributes, permission };
}

const isOffline = (grants) => Date.now() < offlineUntil.get(grants?.identity);

function roomCalled(name) {
  if (!rooms.has(name)) {
    const report = (event, { info }) => process.send({ event, room: name, identity: info.identity, name: info.name });
    rooms.set(name, new Room(name, { report, onClose: () => rooms.delete(name) }));
  }
  return rooms.get(name);
}

function connect(socket, grants, query) {
  if (query.get('reconnect') === '1') {
    const participant = rooms.get(grants.room)?.participants.get(grants.identity);
    if (participant?.info.sid === query.get('sid')) return participant.resume(socket);
    const value = { reason: DisconnectReason.STATE_MISMATCH, action: LeaveRequest_Action.RECONNECT };
    socket.send(new SignalResponse({ message: { case: 'leave', value } }).toBinary());
    return socket.close();
  }
  const autoSubscribe = query.get('auto_subscribe') !== '0';
  const room = roomCalled(grants.room);
  room.add(new Client(room, grants, { socket, autoSubscribe, resumeMs: 1000 * resumeSeconds }));
}

const orders = {
  endRoom: (room) => rooms.get(room)?.close(),
  remove: (...who) => find(...who)?.leave(DisconnectReason.PARTICIPANT_REMOVED),
  /** The client doesn't try again by itself, but may join anew. */
  lose: (...who) => find(...who)?.leave(DisconnectReason.SERVER_SHUTDOWN),
  addActor(name, details) {
    const room = roomCalled(name);
    room.add(new Actor(room, details));
  },
  /** `source`: a name of LiveKit's TrackSource, in any case. */
  mute(room, identity, source, muted) {
    const participant = find(room, identity);
    for (const { info } of tracksOf(participant, source)) participant.setMuted(info.sid, muted, true);
  },
  /** As on a real server, which has no other way: the right to send it is taken, and given back. */
  stop(room, identity, source) {
    const participant = find(room, identity);
    if (!tracksOf(participant, source).length) return;
    const { canPublishSources: before } = participant.info.permission;
    const all = before.length ? before : sourcesOf(['camera', 'microphone', 'screen_share', 'screen_share_audio']);
    participant.setPermission({ canPublishSources: all.filter((other) => !sourcesOf([source]).includes(other)) });
    participant.setPermission({ canPublishSources: before });
  },
  permit(room, identity, { canPublishSources, ...changes }) {
    find(room, identity)?.setPermission({ ...changes, ...(canPublishSources && { canPublishSources: sourcesOf(canPublishSources) }) });
  },
  describe: (room, identity, changes) => find(room, identity)?.describe(changes),
  /** What its client could have said: `content` becomes JSON. For everybody, or only `to` these identities. */
  say: (room, identity, topic, content, to) => orders.send(room, identity, topic, Buffer.from(JSON.stringify(content)), to),
  send(room, identity, topic, payload, to = []) {
    const value = new UserPacket({ topic, payload });
    find(room, identity)?.spreadData(new DataPacket({ destinationIdentities: to, value: { case: 'user', value } }), true);
  },
  record: (room, isOn) => rooms.get(room)?.setRecording(isOn),
  /** Only an `Actor` begins to share when told so; everybody can be stopped. */
  share(room, identity, on) {
    const participant = find(room, identity);
    if (participant?.share) participant.share(on);
    else if (!on) orders.stop(room, identity, 'screen_share');
  },
  /**
   * Breaks the signalling connection; `forget`: the media with it, so that the client must begin anew. For so many
   * seconds the client has no network at all; for `slow` seconds it waits for an answer, while its media go on.
   */
  drop(room, identity, forget = false, seconds = 0, unnoticed = 0, slow = 0) {
    const participant = find(room, identity);
    offlineUntil.set(identity, Date.now() + 1000 * seconds);
    slowUntil.set(identity, Date.now() + 1000 * slow);
    if (participant) participant.resumeMs = 1000 * (resumeSeconds + slow);
    participant?.drop?.(seconds, unnoticed);
    if (forget) participant?.leave(DisconnectReason.CONNECTION_TIMEOUT);
  },
  thin(room, identity, isThin) {
    const participant = find(room, identity);
    participant.subscriber.isThin = isThin;
    participant.rate(isThin ? ConnectionQuality.POOR : ConnectionQuality.EXCELLENT);
  },
  starve: (room, identity) => Object.assign(find(room, identity), { starves: true }),
  /** Hears and says nothing for so long, like a process that hangs. */
  silence(seconds) {
    process.send({ event: 'silent' });
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 1000 * seconds);
  },
};

/** LiveKit's native clients don't say what it is, unless told to. */
const sourceOf = ({ source, type }) => source || (type === TrackType.AUDIO ? TrackSource.MICROPHONE : TrackSource.CAMERA);

const tracksOf = (participant, source) =>
  [...(participant?.tracks.values() ?? [])].filter(({ info }) => sourcesOf([source]).includes(sourceOf(info)));

const find = (room, identity) => rooms.get(room)?.participants.get(identity);

process.on('message', ([name, ...args]) => orders[name](...args));

const server = createServer((request, response) => {
  const { pathname, searchParams } = new URL(request.url, 'http://localhost');
  response.setHeader('Access-Control-Allow-Origin', '*');
  response.setHeader('Access-Control-Allow-Headers', '*');
  const grants = readGrants(request, searchParams);
  if (isOffline(grants)) return request.destroy();
  // Clients ask here why their socket was refused. There is no /rtc/v1: told 404, they use /rtc. A real server repeats the
  // token, too.
  if (pathname === '/rtc/validate') {
    response.writeHead(grants ? 200 : 401).end(grants ? 'success' : `invalid token: ${tokenOf(request, searchParams)}, error: expired`);
  } else {
    response.writeHead(pathname === '/' ? 200 : 404).end();
  }
});

const sockets = new WebSocketServer({ noServer: true });
server.on('upgrade', async (request, stream, head) => {
  const { pathname, searchParams } = new URL(request.url, 'http://localhost');
  const grants = readGrants(request, searchParams);
  if (isOffline(grants)) return stream.destroy();
  if (pathname === '/rtc' && grants) {
    const wait = slowUntil.get(grants.identity) - Date.now();
    if (wait > 0) {
      // As with a real server, a socket opens only once there is an answer. Clients never close one on which none came.
      stream.on('error', () => {}).resume(); // to notice who gives up
      await sleep(wait);
    }
    return sockets.handleUpgrade(request, stream, head, (socket) => connect(socket, grants, searchParams));
  }
  const status = pathname === '/rtc' ? '401 Unauthorized' : '404 Not Found';
  stream.end(`HTTP/1.1 ${status}\r\nContent-Length: 0\r\nConnection: close\r\n\r\n`);
});

const listen = () => server.listen(port, '127.0.0.1');
server.on('listening', () => process.send({ event: 'ready', port: server.address().port }));
server.on('error', (error) => {
  if (error.code !== 'EADDRINUSE') throw error;
  setTimeout(listen, 100); // another program has taken it while we were away
});
listen();
