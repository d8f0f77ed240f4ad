// Files that people sent. They are kept in memory, and served under addresses that nobody can guess.
import { randomBytes } from 'node:crypto';
import { Refusal, Reply } from './http.mjs';

export class Files {
  /** Of the server, as soon as it has one. */
  address = '';
  #all = new Map(); // by key: { name, type, data }

  /** The key of a file that came with a form. */
  async keep(file) {
    const key = randomBytes(18).toString('base64url');
    this.#all.set(key, { name: file.name, type: file.type, data: Buffer.from(await file.arrayBuffer()) });
    return key;
  }

  get(key) {
    const file = this.#all.get(key);
    if (!file) throw new Refusal(404, 'This file is not here any more.');
    return file;
  }

  /** Where it is seen, or with `toSave` saved. */
  url(key, toSave = false) {
    return `${this.address}/files/${key}${toSave ? '?save=1' : ''}`;
  }

  pages() {
    return { 'GET /files/{key}': ['anyone', ({ params, query, headers }) => serve(this.get(params.key), headers.range, query.has('save'))] };
  }
}

/** Players ask for a film piece by piece. */
function serve({ name, type, data }, range, toSave) {
  const headers = { 'Content-Type': type || 'application/octet-stream', 'Accept-Ranges': 'bytes' };
  if (toSave) headers['Content-Disposition'] = `attachment; filename*=UTF-8''${encodeURIComponent(name)}`;
  const [, first, last] = range?.match(/^bytes=(\d+)-(\d*)$/) ?? [];
  const send = (status, part) => new Reply(status, { ...headers, 'Content-Length': part.length }, part);
  if (first === undefined) return send(200, data);
  const end = Math.min(Number(last || data.length - 1), data.length - 1);
  if (Number(first) > end) throw new Refusal(416, 'The file is shorter.');
  headers['Content-Range'] = `bytes ${first}-${end}/${data.length}`;
  return send(206, data.subarray(Number(first), end + 1));
}
