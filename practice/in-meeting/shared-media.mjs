// A video that all watch together: the server knows where it is, and who steers it.
import { fileOf, Refusal } from '../http.mjs';

export class SharedMedia {
  #sessions = new Map(); // by meeting

  constructor({ realtime, meetings, files }) {
    Object.assign(this, { realtime, files });
    meetings.on('ended', (meeting) => this.#sessions.delete(meeting));
    realtime.onSend('shared-media', (meeting, member, { session }) => this.#share(meeting, member, session));
    realtime.onSend('shared-media/sync', (meeting) => this.#tell(meeting));
  }

  /** Hosts begin; then who began steers, and hosts may still take over. */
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
      'POST /meetings/{m}/shared-media/upload': ['moderator', async ({ meeting, body }) => {
        meeting.checkLive();
        const file = fileOf(body);
        if (!file.type.startsWith('video/')) throw new Refusal(422, 'Choose a video.');
        return { objectKey: await this.files.keep(file) };
      }],
      'GET /meetings/{m}/shared-media/link': ['participant', ({ query }) => {
        const key = query.get('key') ?? '';
        this.files.get(key);
        return { url: this.files.url(key) };
      }],
    };
  }
}
