// Puts the areas together and answers HTTP.
import { once } from 'node:events';
import { createServer } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import { Accounts } from './accounts/accounts.mjs';
import { browserPageRoutes } from './accounts/browser-page.mjs';
import { Mailbox } from './accounts/mail.mjs';
import { profileRoutes } from './accounts/profile.mjs';
import { SignIn } from './accounts/sign-in.mjs';
import { createCallers } from './callers.mjs';
import { answer, readBody, Refusal, Reply, Routes } from './http.mjs';
import { admissionRoutes } from './in-meeting/admission.mjs';
import { Chat } from './in-meeting/chat.mjs';
import { LocalRecording } from './in-meeting/local-recording.mjs';
import { Running } from './in-meeting/running.mjs';
import { WaitingRoom } from './in-meeting/waiting-room.mjs';
import { Media } from './media/media.mjs';
import { Meetings } from './meetings/meetings.mjs';
import { Plan } from './meetings/plan.mjs';
import { addSampleAccounts, addSampleMeetings } from './meetings/samples.mjs';
import { pages, practiceRoutes } from './page/calls.mjs';
import { Realtime } from './realtime/realtime.mjs';
import { Traffic } from './traffic.mjs';

const LOOPBACK = '127.0.0.1';
const REALTIME_PATH = '/ws/meetings-native';

/** `port` 0: the system chooses one. `key` signs tokens. The answer's `close()` ends everything. */
export async function startService({ port = 0, key, resumeSeconds } = {}) {
  const mailbox = new Mailbox();
  const accounts = new Accounts({ key, onChange: (user, topic) => realtime.publish(`/topic/user/${user.id}/${topic}`, {}) });
  const signIn = new SignIn(accounts, mailbox);
  const plan = new Plan();
  const meetings = new Meetings(plan);
  const realtime = new Realtime({ accounts, meetings });
  const media = new Media({ resumeSeconds });
  const localRecording = new LocalRecording({ realtime });
  const running = new Running({ meetings, media, realtime, localRecording });
  const waitingRoom = new WaitingRoom({ meetings, realtime });
  const chat = new Chat({ meetings, realtime });
  const traffic = new Traffic();

  const server = createServer((request, response) => handle(request, response));
  server.on('upgrade', (request, stream, head) => {
    const [path] = request.url.split('?');
    if (path !== REALTIME_PATH) return stream.end('HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n');
    const accepted = realtime.upgrade(request, stream, head);
    traffic.note(`GET ${path}`, path, accepted ? 101 : 503);
  });
  async function listen(port) {
    server.listen(port, LOOPBACK);
    await once(server, 'listening');
  }
  function hangUp() {
    server.close();
    server.closeAllConnections();
    realtime.drop();
  }
  /** Nobody can reach the service for so long. */
  async function goAway(seconds) {
    const { port } = server.address();
    hangUp();
    await sleep(1000 * seconds);
    await listen(port);
  }

  const routes = new Routes();
  const parts = { accounts, mailbox, signIn, plan, meetings, realtime, media, running, localRecording, waitingRoom, chat, traffic, goAway };
  for (const area of [signIn, plan, meetings, waitingRoom, chat, localRecording]) routes.add('/api', area.routes());
  for (const table of [configRoutes, profileRoutes, admissionRoutes({ media, meetings })]) routes.add('/api', table);
  for (const table of [pages, browserPageRoutes(parts), practiceRoutes(parts)]) routes.add('', table);
  const callers = createCallers({ accounts, meetings });

  async function respond(request, response, { who, call, params }, search) {
    const asked = { params, query: new URLSearchParams(search), headers: request.headers, body: await readBody(request) };
    const result = await call({ ...asked, ...callers[who](asked) });
    if (!(result instanceof Reply)) return answer(response, 200, result);
    response.writeHead(result.status, result.headers).end(result.text);
  }

  async function handle(request, response) {
    const [path, search] = request.url.split('?', 2);
    const isApi = path.startsWith('/api/');
    let name;
    try {
      const route = routes.find(request.method, path);
      name = route.name.replace('/api', '');
      if (isApi) await traffic.pass(name);
      await respond(request, response, route, search);
    } catch (error) {
      if (error.code === 'ECONNRESET') return; // the client has gone
      if (!(error instanceof Refusal)) console.error(error);
      answer(response, error.status ?? 500, error.body ?? { message: 'Something went wrong.' });
    }
    if (isApi) traffic.note(name, path, response.statusCode);
  }

  await media.start();
  addSampleMeetings(meetings, addSampleAccounts(accounts));
  await listen(port);
  const address = `http://${LOOPBACK}:${server.address().port}`;
  return {
    address,
    api: `${address}/api`,
    realtime: `${address.replace('http', 'ws')}${REALTIME_PATH}`,
    media: media.address,
    close() {
      hangUp();
      return media.kill();
    },
  };
}

const configRoutes = {
  'GET /public/config': ['anyone', () => ({
    serverTime: Date.now(),
    googleAuthEnabled: true,
    dialInNumbers: ['+49 30 1234 5678', '+1 555 0100'],
    appUpdate: { linux: { latestVersion: '0.0.0', minSupportedVersion: '0.0.0', downloadUrl: '' } },
  })],
};
