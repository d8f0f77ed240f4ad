// Pages in headless Chromium, with a camera and a microphone of its own making.
import { spawn, spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as sleep } from 'node:timers/promises';
import { WebSocket } from 'ws';

export const hasChromium = spawnSync('chromium', ['--version']).status === 0;

export async function launchChromium() {
  const folder = mkdtempSync(join(tmpdir(), 'chromium-'));
  const browser = spawn('chromium', [
    ...['--headless=new', '--no-sandbox', '--disable-gpu', '--remote-debugging-port=0', `--user-data-dir=${folder}`],
    ...['--use-fake-device-for-media-stream=fps=30', '--use-fake-ui-for-media-stream'],
    ...['--autoplay-policy=no-user-gesture-required', '--disable-background-timer-throttling'],
    ...['--disable-renderer-backgrounding', '--disable-backgrounding-occluded-windows'],
  ], { stdio: ['ignore', 'ignore', 'pipe'] });
  let devtools;
  for await (const line of createInterface({ input: browser.stderr })) {
    devtools = line.match(/ws:\/\/([^/]+)\//)?.[1];
    if (devtools) break;
  }
  browser.stderr.resume();

  /** A page at an address; `run(function, ...arguments)` gives what the function returns there. */
  async function open(address) {
    const response = await fetch(`http://${devtools}/json/new?${address}`, { method: 'PUT' });
    const socket = new WebSocket((await response.json()).webSocketDebuggerUrl);
    await new Promise((resolve) => socket.on('open', resolve));
    const calls = new Map();
    let count = 0;
    socket.on('message', (data) => {
      const { id, result, error } = JSON.parse(data);
      calls.get(id)?.(result ?? { exceptionDetails: error });
      calls.delete(id);
    });
    async function evaluate(expression) {
      const params = { expression, awaitPromise: true, returnByValue: true, userGesture: true };
      const { result, exceptionDetails } = await new Promise((resolve) => {
        calls.set(++count, resolve);
        socket.send(JSON.stringify({ id: count, method: 'Runtime.evaluate', params }));
      });
      if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
      return result.value;
    }
    const run = (act, ...args) => evaluate(`(${act})(...${JSON.stringify(args)})`);
    /** Until the function returns something true. Busy machines take their time. */
    async function until(act, ...args) {
      for (const deadline = Date.now() + 60_000; !(await run(act, ...args)); await sleep(100)) {
        if (Date.now() > deadline) throw new Error(`never true: ${act}`);
      }
    }
    // A new page is empty at first, and that is complete, too.
    await until(() => location.href !== 'about:blank' && document.readyState === 'complete');
    return { evaluate, run, until };
  }

  async function close() {
    browser.kill();
    await new Promise((resolve) => browser.on('close', resolve));
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
  return { open, close };
}
