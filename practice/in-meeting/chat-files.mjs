// Files and links in the chat of a meeting.
import { fileOf, Refusal } from '../http.mjs';

const MAX_FILE = 100_000_000;

export class ChatFiles {
  #count = 0;
  #attached = new Map(); // by id: { meeting, key }

  constructor({ files }) {
    this.files = files;
  }

  /** What a message tells of the files that it names by their keys. */
  attach(meeting, named) {
    if (!Array.isArray(named)) return [];
    return named.map(({ objectKey, width, height }) => {
      const { name, type, data } = this.files.get(objectKey);
      const id = ++this.#count;
      this.#attached.set(id, { meeting, key: objectKey });
      return { id, fileName: name, mimeType: type, sizeBytes: data.length, width, height };
    });
  }

  /** Nothing is fetched: what a page says of itself is made up. */
  #preview(address) {
    if (!URL.canParse(address) || !/^https?:/.test(address)) throw new Refusal(422, 'Only web pages have a preview.');
    const { host, pathname } = new URL(address);
    const title = decodeURI(pathname).split('/').findLast(Boolean)?.replaceAll('-', ' ') ?? host;
    const imageUrl = `${this.files.address}/practice/picture`;
    return { url: address, title, description: `What ${host} says about it.`, siteName: host, imageUrl };
  }

  routes() {
    return {
      'POST /meetings/{m}/chat/attachments': ['participant', async ({ meeting, body }) => {
        meeting.checkLive();
        const file = fileOf(body);
        if (file.size > MAX_FILE) throw new Refusal(413, 'Files can have up to 100 MB.');
        return { objectKey: await this.files.keep(file), fileName: file.name, mimeType: file.type, sizeBytes: file.size };
      }],
      'GET /meetings/{m}/chat/attachments/{id}/links': ['participant', ({ meeting, params }) => {
        const attached = this.#attached.get(Number(params.id));
        if (attached?.meeting !== meeting) throw new Refusal(404, 'This file is not here any more.');
        const { key } = attached;
        const viewUrl = this.files.url(key);
        const isPicture = this.files.get(key).type.startsWith('image/');
        return { viewUrl, downloadUrl: this.files.url(key, true), thumbnailUrl: isPicture ? viewUrl : undefined };
      }],
      'GET /meetings/{m}/chat/unfurl': ['participant', ({ query }) => ({ preview: this.#preview(query.get('url')) })],
    };
  }
}
