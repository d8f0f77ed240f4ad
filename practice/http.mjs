// What all areas share of HTTP: tables of calls, refusals, reading and answering.
//
// An area offers its calls as a table: `'POST /meetings/{m}/start': [who, call]`. `who` says who may call it
// (callers.mjs); `call` gets one object with `params`, `query`, `body` and the caller, and returns the answer.
import { randomUUID } from 'node:crypto';
import { createWriteStream, openAsBlob, openSync, unlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';

const MAX_BODY = 1_000_000;
const MAX_FORM = 10_000_000; // in memory

/** An answer that says no. `details` stand beside the message, as `code` does. */
export class Refusal extends Error {
  constructor(status, message, details = {}) {
    super(message);
    this.status = status;
    this.body = { message, ...details };
  }
}

/** An answer that is no JSON: a page, a redirection, a file. Its content may be a Blob. */
export class Reply {
  constructor(status, headers, content = '') {
    Object.assign(this, { status, headers, content });
  }
}

/** Calls by method and path. Of several that fit, the one with the fewest parameters is meant. */
export class Routes {
  #routes = [];

  add(prefix, table) {
    for (const [name, [who, call]] of Object.entries(table)) {
      const [method, path] = name.split(' ');
      const segments = (prefix + path).split('/');
      this.#routes.push({ method, segments, who, call, name: `${method} ${prefix}${path}` });
    }
    const parameters = ({ segments }) => segments.filter((segment) => segment.startsWith('{')).length;
    this.#routes.sort((a, b) => parameters(a) - parameters(b));
  }

  /** `path` as it was sent: one percent-encoded segment stays one, whatever it holds. */
  find(method, path) {
    const sent = path.split('/');
    const fits = ({ segments }) =>
      segments.length === sent.length && segments.every((s, i) => s === sent[i] || (s.startsWith('{') && sent[i]));
    const route = this.#routes.find((route) => route.method === method && fits(route));
    if (!route) throw new Refusal(404, `There is no ${method} ${path}.`);
    const params = {};
    route.segments.forEach((segment, i) => {
      if (segment.startsWith('{')) params[segment.slice(1, -1)] = decode(sent[i]);
    });
    return { ...route, params };
  }
}

function decode(segment) {
  try {
    return decodeURIComponent(segment);
  } catch {
    throw new Refusal(400, 'The address is damaged.');
  }
}

export const isForm = ({ headers }) => headers['content-type']?.startsWith('multipart/form-data');

/** The JSON object or the form that came with a request; an empty object when nothing did. */
export async function readBody(request) {
  const type = request.headers['content-type'];
  if (isForm(request) && request.headers['content-length'] > MAX_FORM) return readLargeForm(request, type);
  const pieces = [];
  let size = 0;
  for await (const piece of request) {
    size += piece.length;
    if (size > (isForm(request) ? MAX_FORM : MAX_BODY)) throw new Refusal(413, 'That is too much.');
    pieces.push(piece);
  }
  if (!size) return {};
  if (isForm(request)) return readForm(Buffer.concat(pieces), type);
  let body;
  try {
    body = JSON.parse(Buffer.concat(pieces).toString());
  } catch {
    throw new Refusal(400, 'The request is not JSON.');
  }
  if (body === null || typeof body !== 'object' || Array.isArray(body)) throw new Refusal(400, 'An object is expected.');
  return body;
}

async function readForm(data, type) {
  try {
    return Object.fromEntries(await new Response(data, { headers: { 'Content-Type': type } }).formData());
  } catch {
    throw new Refusal(400, 'The form is damaged.');
  }
}

/** A film, or another single file. It stays on disk, where nobody sees it, until the server ends. */
async function readLargeForm(request, type) {
  const path = join(tmpdir(), randomUUID());
  const disk = openSync(path, 'wx+');
  unlinkSync(path);
  await pipeline(request, createWriteStream('', { fd: disk, autoClose: false })); // which is closed if the client goes
  const form = await openAsBlob(`/proc/self/fd/${disk}`);
  const start = Buffer.from(await form.slice(0, 10_000).arrayBuffer());
  const head = start.subarray(0, start.indexOf('\r\n\r\n') + 4);
  const end = Buffer.from(`\r\n${start.subarray(0, start.indexOf('\r\n'))}--\r\n`);
  const [[key, { name, type: kind }]] = Object.entries(await readForm(Buffer.concat([head, end]), type)); // an empty file
  return { [key]: new File([form.slice(head.length, -end.length)], name, { type: kind }) };
}

/** A file of a form. */
export function fileOf(body, key = 'file') {
  if (!(body[key] instanceof File)) throw new Refusal(400, `"${key}" must be a file.`);
  return body[key];
}

/** A text of a body, trimmed; empty when absent. */
export function textOf(body, key) {
  const value = body[key] ?? '';
  if (typeof value !== 'string') throw new Refusal(400, `"${key}" must be a text.`);
  return value.trim();
}

export function answer(response, status, body) {
  const text = JSON.stringify(body ?? {});
  response.writeHead(status, { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' });
  response.end(text);
}
