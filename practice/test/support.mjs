// A practice server of its own for a test file, and a caller of its REST interface.
import assert from 'node:assert/strict';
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
