// The boards of a meeting. People draw over the media server; here is which board is open, and what was kept.
import { fileOf, Refusal, Reply } from '../http.mjs';

export class Whiteboards {
  #open = new Map(); // sessions by meeting
  #kept = []; // newest first: { id, boardUuid, meeting, sessionId, title, opCount, board, image, createdAt, updatedAt }
  #count = 0;

  constructor({ realtime, meetings, sessions }) {
    Object.assign(this, { realtime, sessions });
    meetings.on('ended', (meeting) => this.#open.delete(meeting));
    realtime.onSend('whiteboard', (meeting, member, { session }) => {
      if (session && meeting.mayModerate(member)) this.show(meeting, session);
    });
    realtime.onSend('whiteboard/sync', (meeting) => this.#tell(meeting));
  }

  /** Opens a board for all, or closes it. */
  show(meeting, session) {
    this.#open.set(meeting, session);
    this.#tell(meeting);
  }

  #tell(meeting) {
    const session = this.#open.get(meeting);
    if (session) this.realtime.publish(`/topic/meeting/${meeting.uuid}`, { type: 'WHITEBOARD', session });
  }

  /** Puts marks on the open board, in the copy that the server keeps. */
  add(meeting, marks) {
    const session = this.#open.get(meeting);
    if (session?.state !== 'open') throw new Refusal(409, 'No whiteboard is open.');
    const kept = this.#find(meeting, session.boardUuid) ?? this.#begin(meeting, session.boardUuid);
    const { ops = [], epoch = session.epoch ?? 0 } = kept.board ?? {};
    kept.board = { v: 1, epoch, ops: [...marks.map((mark) => ({ ...mark, ep: epoch })), ...ops] };
    kept.opCount = kept.board.ops.length;
  }

  #begin(meeting, boardUuid) {
    const kept = { id: ++this.#count, boardUuid, meeting, sessionId: this.sessions.running(meeting)?.id, createdAt: new Date().toISOString() };
    this.#kept.unshift(kept);
    return kept;
  }

  #find(meeting, id) {
    return this.#kept.find((kept) => kept.meeting === meeting && [String(kept.id), kept.boardUuid].includes(id));
  }

  async #keep({ meeting, params, query, body }) {
    meeting.checkLive();
    const kept = this.#find(meeting, params.board) ?? this.#begin(meeting, params.board);
    let board;
    try {
      board = JSON.parse(await fileOf(body, 'board').text());
    } catch {
      throw new Refusal(400, 'The board is damaged.');
    }
    const image = body.image ? Buffer.from(await fileOf(body, 'image').arrayBuffer()) : kept.image;
    Object.assign(kept, { board, image, opCount: Number(query.get('opCount') ?? 0), title: query.get('title') ?? kept.title, updatedAt: new Date().toISOString() });
  }

  #download({ meeting, params, query }) {
    const kept = this.#find(meeting, params.board);
    const format = query.get('format');
    if (kept && format === 'json') return new Reply(200, { 'Content-Type': 'application/json' }, JSON.stringify(kept.board));
    if (!kept?.image || format !== 'png') throw new Refusal(404, 'This board is not there.');
    return new Reply(200, { 'Content-Type': 'image/png' }, kept.image);
  }

  routes() {
    const view = ({ meeting, board, image, ...kept }) => ({ ...kept, hasImage: !!image });
    return {
      'GET /meetings/{m}/whiteboards': ['reader', ({ meeting }) => ({ whiteboards: this.#kept.filter((kept) => kept.meeting === meeting).map(view) })],
      'GET /meetings/{m}/whiteboards/{board}/download': ['reader', (call) => this.#download(call)],
      'GET /meetings/{m}/whiteboards/{board}/live': ['participant', ({ meeting, params }) => this.#find(meeting, params.board)?.board],
      'POST /meetings/{m}/whiteboards/{board}/snapshot': ['participant', (call) => this.#keep(call)],
    };
  }
}
