// A video that all watch together: the server knows where it is, and who steers it.
import { execFile } from 'node:child_process';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { fileOf, Refusal } from '../http.mjs';

const SHORT_FILM = fileURLToPath(new URL('recording.mp4', import.meta.url));

export class SharedMedia {
  #sessions = new Map(); // by meeting
  #film; // the key of five minutes of it

  constructor({ realtime, meetings, files }) {
    Object.assign(this, { realtime, files });
    meetings.on('ended', (meeting) => this.#sessions.delete(meeting));
    realtime.onSend('shared-media', (meeting, member, { session }) => this.#share(meeting, member, session));
    realtime.onSend('shared-media/sync', (meeting) => this.#tell(meeting));
  }

  /** Five minutes. */
  film() {
    this.#film ??= (async () => {
      const folder = await mkdtemp(join(tmpdir(), 'film-'));
      const command = ['-v', 'error', '-stream_loop', '37', '-i', SHORT_FILM, '-c', 'copy', '-movflags', '+faststart', join(folder, 'film.mp4')];
      await promisify(execFile)('ffmpeg', command);
      const film = new File([await readFile(join(folder, 'film.mp4'))], 'Film.mp4', { type: 'video/mp4' });
      await rm(folder, { recursive: true });
      return this.files.keep(film);
    })();
    return this.#film;
  }

  /** Acts as a host who is in the meeting without a client; what `changes` doesn't name stays as it was. */
  direct(meeting, changes) {
    const controllerChatId = `u:${meeting.host.id}`;
    const session = { positionMs: 0, rate: 1, state: 'playing', ...this.#sessions.get(meeting), ...changes };
    this.#share(meeting, { user: meeting.host, chatId: controllerChatId }, { ...session, controllerChatId, anchorTsMs: Date.now() });
  }

  /** Only hosts can begin. The one who began steers, and other hosts may take over. */
  #share(meeting, member, session) {
    const controllerChatId = this.#sessions.get(meeting)?.controllerChatId;
    if (!session || (member.chatId !== controllerChatId && !meeting.mayModerate(member))) return;
    this.#sessions.set(meeting, { ...session, controllerChatId: session.controllerChatId ?? member.chatId });
    this.#tell(meeting);
    if (session.provider === 'none') this.#sessions.delete(meeting);
  }

  #tell(meeting) {
    const session = this.#sessions.get(meeting);
    if (session) this.realtime.publish(`/topic/meeting/${meeting.uuid}`, { type: 'SHARED_MEDIA', session });
  }

  routes() {
    return {
      'POST /meetings/{m}/shared-media/upload': ['moderator', ({ meeting, body }) => {
        meeting.checkLive();
        const file = fileOf(body);
        if (!file.type.startsWith('video/')) throw new Refusal(422, 'Choose a video.');
        return { objectKey: this.files.keep(file) };
      }],
      'GET /meetings/{m}/shared-media/link': ['participant', ({ query }) => {
        const key = query.get('key') ?? '';
        this.files.get(key);
        return { url: this.files.url(key) };
      }],
    };
  }
}
