// Puts the areas together and answers HTTP.
import { once } from 'node:events';
import { createServer } from 'node:http';
import { Accounts } from './accounts/accounts.mjs';
import { browserPageRoutes } from './accounts/browser-page.mjs';
import { Mailbox } from './accounts/mail.mjs';
import { profileRoutes } from './accounts/profile.mjs';
import { SignIn } from './accounts/sign-in.mjs';
import { createCallers } from './callers.mjs';
import { answer, readBody, Refusal, Reply, Routes } from './http.mjs';
import { Meetings } from './meetings/meetings.mjs';
import { Plan } from './meetings/plan.mjs';
import { addSampleAccounts, addSampleMeetings } from './meetings/samples.mjs';
import { practiceRoutes } from './page/calls.mjs';
import { Traffic } from './traffic.mjs';

/** `port` 0: the system chooses one. The answer's `close()` ends everything. */
export async function startService({ port = 0 } = {}) {
  const mailbox = new Mailbox();
  const accounts = new Accounts({ onChange() {} });
  const signIn = new SignIn(accounts, mailbox);
  const plan = new Plan();
  const meetings = new Meetings(plan);
  const traffic = new Traffic();
  const callers = createCallers({ accounts, meetings });

  const routes = new Routes();
  for (const table of [signIn.routes(), profileRoutes(), plan.routes(), meetings.routes(), configRoutes]) {
    routes.add('/api', table);
  }
  const parts = { accounts, mailbox, signIn, traffic };
  for (const table of [browserPageRoutes(parts), practiceRoutes(parts)]) routes.add('', table);
  addSampleMeetings(meetings, addSampleAccounts(accounts));

  async function respond(request, response, { who, call, params }, search) {
    const asked = { params, query: new URLSearchParams(search), headers: request.headers };
    const body = await readBody(request);
    const result = await call({ ...asked, body, ...callers[who](asked) });
    if (!(result instanceof Reply)) return answer(response, 200, result);
    response.writeHead(result.status, result.headers).end(result.text);
  }

  const server = createServer(async (request, response) => {
    const [path, search] = request.url.split('?', 2);
    const isApi = path.startsWith('/api/');
    let name;
    try {
      const route = routes.find(request.method, path);
      name = route.name.replace('/api', '');
      if (isApi) await traffic.pass(name);
      await respond(request, response, route, search);
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(error);
      answer(response, error.status ?? 500, error.body ?? { message: 'Something went wrong.' });
    }
    if (isApi) traffic.note(name, path, response.statusCode);
  });
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');

  return {
    address: `http://127.0.0.1:${server.address().port}`,
    close() {
      server.close();
      server.closeAllConnections();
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
