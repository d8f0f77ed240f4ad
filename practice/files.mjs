// Files that people sent, served under addresses that nobody can guess. Large ones lie on disk.
import { randomBytes } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { Refusal, Reply } from './http.mjs';

export class Files {
  /** Of the server, as soon as it has one. */
  address = '';
  /** How many seconds it takes until a part of a file arrives. */
  delay = 0;
  #all = new Map(); // by key

  /** The key of a file that came with a form. */
  keep(file) {
    const key = randomBytes(18).toString('base64url');
    this.#all.set(key, file);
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
    return {
      'GET /files/{key}': ['anyone', async ({ params, query, headers }) => {
        await sleep(1000 * this.delay);
        return serve(this.get(params.key), headers.range, query.has('save'));
      }],
    };
  }
}

/** Players ask for a film piece by piece. */
function serve(file, range, toSave) {
  const headers = { 'Content-Type': file.type || 'application/octet-stream', 'Accept-Ranges': 'bytes' };
  if (toSave) headers['Content-Disposition'] = `attachment; filename*=UTF-8''${encodeURIComponent(file.name)}`;
  const [, first, last] = range?.match(/^bytes=(\d+)-(\d*)$/) ?? [];
  const send = (status, part) => new Reply(status, { ...headers, 'Content-Length': part.size }, part);
  if (first === undefined) return send(200, file);
  const end = Math.min(Number(last || file.size - 1), file.size - 1);
  if (Number(first) > end) throw new Refusal(416, 'The file is shorter.');
  headers['Content-Range'] = `bytes ${first}-${end}/${file.size}`;
  return send(206, file.slice(Number(first), end + 1));
}
