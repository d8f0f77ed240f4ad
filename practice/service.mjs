// Puts the areas together and answers HTTP.
import { once } from 'node:events';
import { createServer } from 'node:http';
import { pipeline } from 'node:stream/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import { Accounts } from './accounts/accounts.mjs';
import { Administration } from './accounts/administration.mjs';
import { browserPageRoutes } from './accounts/browser-page.mjs';
import { Contacts } from './accounts/contacts.mjs';
import { Mailbox } from './accounts/mail.mjs';
import { Profile } from './accounts/profile.mjs';
import { SignIn } from './accounts/sign-in.mjs';
import { createCallers } from './callers.mjs';
import { Files } from './files.mjs';
import { answer, isForm, readBody, Refusal, Reply, Routes } from './http.mjs';
import { admissionRoutes } from './in-meeting/admission.mjs';
import { Chat } from './in-meeting/chat.mjs';
import { ChatFiles } from './in-meeting/chat-files.mjs';
import { CloudRecording } from './in-meeting/cloud-recording.mjs';
import { LocalRecording } from './in-meeting/local-recording.mjs';
import { peopleRoutes } from './in-meeting/people.mjs';
import { Rings } from './in-meeting/rings.mjs';
import { Running } from './in-meeting/running.mjs';
import { SharedMedia } from './in-meeting/shared-media.mjs';
import { WaitingRoom } from './in-meeting/waiting-room.mjs';
import { Whiteboards } from './in-meeting/whiteboards.mjs';
import { Media } from './media/media.mjs';
import { Meetings } from './meetings/meetings.mjs';
import { Plan } from './meetings/plan.mjs';
import { planningRoutes } from './meetings/planning.mjs';
import { Reports } from './meetings/reports.mjs';
import { addSampleAccounts, addSampleContacts, addSampleMeetings, addSampleSession } from './meetings/samples.mjs';
import { Sessions } from './meetings/sessions.mjs';
import { videoSite } from './page/video-site.mjs';
import { pages, practiceRoutes } from './page/calls.mjs';
import { Realtime } from './realtime/realtime.mjs';
import { Traffic } from './traffic.mjs';

const LOOPBACK = '127.0.0.1';
const REALTIME_PATH = '/ws/meetings-native';

/** In the order in which they are made: each gets those before it. */
const AREAS = {
  ...{ profile: Profile, contacts: Contacts, administration: Administration },
  ...{ meetings: Meetings, realtime: Realtime, media: Media, sessions: Sessions, reports: Reports },
  ...{ localRecording: LocalRecording, running: Running, waitingRoom: WaitingRoom, rings: Rings, chatFiles: ChatFiles, chat: Chat },
  ...{ cloudRecording: CloudRecording, sharedMedia: SharedMedia, whiteboards: Whiteboards },
};

/** `port` 0: the system chooses one. `key` signs tokens. The answer's `close()` ends everything. */
export async function startService({ port = 0, key, resumeSeconds } = {}) {
  let now; // what is kept in memory, and the calls that reach it
  const begin = async () => {
    now = await assemble({ key, resumeSeconds, goAway, reset });
  };

  // Clients keep connections for a minute. If they end first here, a request may be lost that is sent at that moment.
  // A film may take an hour to come.
  const take = (request, response) => handle(now, request, response);
  const server = createServer({ keepAliveTimeout: 65_000, requestTimeout: 0 }, take).on('checkContinue', take);
  server.on('upgrade', (request, stream, head) => {
    const [path] = request.url.split('?');
    if (path !== REALTIME_PATH) return stream.end('HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n');
    const accepted = now.realtime.upgrade(request, stream, head);
    now.traffic.note(`GET ${path}`, path, accepted ? 101 : 503);
  });
  async function listen(port) {
    server.listen(port, LOOPBACK);
    try {
      await once(server, 'listening');
    } catch (error) {
      if (error.code !== 'EADDRINUSE') throw error;
      await sleep(100); // another program has taken it while we were away
      return listen(port);
    }
    now.files.address = addressOf(server);
  }
  function hangUp() {
    server.close();
    server.closeAllConnections();
    now.realtime.drop();
  }
  /** Nobody can reach the service for so long. */
  async function goAway(seconds) {
    if (!server.listening) return;
    const { port } = server.address();
    hangUp();
    await sleep(1000 * seconds);
    await listen(port);
  }
  /** As if it had just been started, at the same address. */
  async function reset() {
    const { realtime, media } = now;
    await begin();
    now.files.address = addressOf(server);
    realtime.drop();
    await media.kill();
  }

  await begin();
  await listen(port);
  const address = addressOf(server);
  return {
    address,
    api: `${address}/api`,
    realtime: `${address.replace('http', 'ws')}${REALTIME_PATH}`,
    media: now.media.address,
    close() {
      hangUp();
      return now.media.kill();
    },
  };
}

const addressOf = (server) => `http://${LOOPBACK}:${server.address().port}`;

/** All areas with their samples. */
async function assemble({ key, ...ways }) {
  const onChange = (user, topic) => {
    parts.realtime.publish(`/topic/user/${user.id}/${topic}`, {});
    if (topic === 'profile') parts.running.describeUser(user);
  };
  const accounts = new Accounts({ key, onChange });
  const mailbox = new Mailbox();
  const signIn = new SignIn(accounts, mailbox);
  const [files, plan, traffic] = [new Files(), new Plan(), new Traffic()];
  const published = { googleAuthEnabled: true, dialInNumbers: ['+49 30 1234 5678', '+1 555 0100'] };
  const parts = { accounts, mailbox, signIn, files, plan, traffic, published, ...ways };
  for (const [name, Area] of Object.entries(AREAS)) parts[name] = new Area(parts);

  const routes = new Routes();
  for (const area of Object.values(parts)) if (area?.routes) routes.add('/api', area.routes());
  for (const table of [configRoutes(parts), planningRoutes(parts), admissionRoutes(parts), peopleRoutes(parts)]) routes.add('/api', table);
  for (const table of [files.pages(), parts.cloudRecording.pages(), pages, browserPageRoutes(parts), videoSite(parts), practiceRoutes(parts)]) routes.add('', table);

  await parts.media.start();
  const users = addSampleAccounts(accounts);
  addSampleContacts(parts.contacts, users);
  addSampleMeetings(parts.meetings, users);
  addSampleSession(parts, users);
  return { ...parts, all: routes, callers: createCallers(parts) };
}

async function respond(callers, request, response, { who, call, params }, search) {
  const asked = { params, query: new URLSearchParams(search), headers: request.headers };
  const sender = isForm(request) && callers[who](asked); // somebody who may not send a film is told so before it comes
  if (request.headers.expect) response.writeContinue();
  asked.body = await readBody(request);
  const result = await call({ ...asked, ...(sender || callers[who](asked)) });
  if (!(result instanceof Reply)) return answer(response, 200, result);
  response.writeHead(result.status, result.headers);
  if (!(result.content instanceof Blob)) return response.end(result.content);
  await pipeline(result.content.stream(), response).catch(() => {}); // players take what they need
}

async function handle({ all, callers, traffic }, request, response) {
  const [path, search] = request.url.split('?', 2);
  const isApi = path.startsWith('/api/');
  let name;
  try {
    const route = all.find(request.method, path);
    name = route.name.replace('/api', '');
    const isLost = isApi && (await traffic.pass(name));
    if (isLost) response.end = () => request.socket.destroy();
    traffic.damage(name, response);
    await respond(callers, request, response, route, search);
  } catch (error) {
    if (error.code === 'ECONNRESET') return; // the client has gone
    if (!(error instanceof Refusal)) console.error(error);
    answer(response, error.status ?? 500, error.body ?? { message: 'Something went wrong.' });
  }
  if (isApi) traffic.note(name, path, response.statusCode);
}

const configRoutes = ({ published }) => ({
  'GET /public/config': ['anyone', () => ({
    serverTime: Date.now(),
    ...published,
    appUpdate: Object.fromEntries(['windows', 'macos', 'linux', 'android', 'ios'].map(platform => [platform,
      { latestVersion: '0.0.0', minSupportedVersion: '0.0.0', downloadUrl: `https://meet.example.org/download/${platform}` }])),
  })],
});
