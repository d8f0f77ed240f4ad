// Files and links in the chat of a meeting.
import { readFileSync } from 'node:fs';
import { fileOf, Refusal } from '../http.mjs';
import { pictureSize } from './picture-size.mjs';

const MAX_FILE = 100_000_000;
/** What practice participants have to send: name, type, and where it lies. */
const SAMPLES = {
  photo: ['Mountain lake.jpg', 'image/jpeg', '../../app/assets/images/backgrounds/mountain_lake.jpg'],
  film: ['Demo.mp4', 'video/mp4', 'recording.mp4'],
  sound: ['Hum.ogg', 'audio/ogg', '../media/loops/hum.ogg'],
  document: ['Read me.txt', 'text/plain', '../README.md'],
};

export class ChatFiles {
  #count = 0;
  #keys = new Map(); // of the files, by the id that they have in a message
  #details = new Map(); // by key

  constructor({ files, sessions }) {
    Object.assign(this, { files, sessions });
  }

  /** What a message tells of the files that it names by their keys. */
  attach(named) {
    if (!Array.isArray(named)) return [];
    return named.map(({ objectKey }) => {
      this.files.get(objectKey); // or it is refused
      const id = ++this.#count;
      this.#keys.set(id, objectKey);
      return { id, ...this.#details.get(objectKey) };
    });
  }

  async #keep(file) {
    const objectKey = this.files.keep(file);
    const size = file.type.startsWith('image/') && pictureSize(Buffer.from(await file.arrayBuffer()));
    const details = { fileName: file.name, mimeType: file.type, sizeBytes: file.size, ...size };
    this.#details.set(objectKey, details);
    return { objectKey, ...details };
  }

  /** As if somebody had uploaded it: "photo", "film", "sound" or "document". */
  sample(kind) {
    if (!Object.hasOwn(SAMPLES, kind)) throw new Refusal(422, `There is no ${kind}: choose ${Object.keys(SAMPLES).join(', ')}.`);
    const [name, type, place] = SAMPLES[kind];
    return this.#keep(new File([readFileSync(new URL(place, import.meta.url))], name, { type }));
  }

  /** Whoever sees the message sees its files. */
  #keyFor(member, meeting, id) {
    const isThere = this.sessions.messagesFor(member.chatId, meeting).some(({ attachments }) => attachments?.some((file) => file.id === id));
    if (!isThere) throw new Refusal(404, 'This file is not here any more.');
    return this.#keys.get(id);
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
        return this.#keep(file);
      }],
      'GET /meetings/{m}/chat/attachments/{id}/links': ['reader', ({ meeting, member, params }) => {
        const key = this.#keyFor(member, meeting, Number(params.id));
        const viewUrl = this.files.url(key);
        const isPicture = this.files.get(key).type.startsWith('image/');
        return { viewUrl, downloadUrl: this.files.url(key, true), thumbnailUrl: isPicture ? viewUrl : undefined };
      }],
      'GET /meetings/{m}/chat/unfurl': ['participant', ({ query }) => ({ preview: this.#preview(query.get('url')) })],
    };
  }
}
