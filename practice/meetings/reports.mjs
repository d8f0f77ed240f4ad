// Which meetings took place, who was there and for how long: as pages, and as tables to keep.
import { Refusal, Reply } from '../http.mjs';

const MINUTE = 60_000;

export class Reports {
  constructor({ sessions }) {
    this.sessions = sessions;
  }

  #meetings({ user, query }) {
    const id = query.get('meetingId');
    const [from, to] = [dayOf(query, 'from') ?? 0, (dayOf(query, 'to') ?? Infinity) + 24 * 60 * MINUTE];
    const isWanted = ({ meeting, startedAt, endedAt }) =>
      endedAt && meeting.isHost(user) && startedAt >= from && startedAt < to && (!id || [meeting.uuid, meeting.plan.seriesPublicId].includes(id));
    return this.sessions.all.filter(isWanted).reverse().map(meetingRow);
  }

  #page(call) {
    const all = this.#meetings(call);
    const [page, size] = [Number(call.query.get('page') ?? 0), Number(call.query.get('size') ?? 10)];
    if (!(page >= 0 && size > 0)) throw new Refusal(400, 'There is no such page.');
    const rows = all.slice(page * size, (page + 1) * size);
    return { rows, page, size, totalElements: all.length, totalPages: Math.ceil(all.length / size) };
  }

  #participants({ meeting, query }) {
    const [session, unique] = [query.get('sessionId'), query.get('unique') === 'true'];
    const visits = this.sessions.of(meeting).filter(({ id }) => !session || String(id) === session).flatMap(({ visits }) => visits);
    const byPerson = new Map();
    for (const visit of visits) {
      const key = unique ? visit.chatId : visit;
      byPerson.set(key, [...(byPerson.get(key) ?? []), visit]);
    }
    return [...byPerson.values()].map(participantRow);
  }

  routes() {
    const asTable = (rows) => (call) => table(rows(call), call.query.get('tz'));
    const participants = (call) => this.#participants(call);
    return {
      'GET /reports/meetings': ['user', (call) => this.#page(call)],
      'GET /reports/meetings/export': ['user', asTable((call) => this.#meetings(call))],
      'GET /reports/meetings/{m}/participants': ['host', (call) => ({ rows: participants(call) })],
      'GET /reports/meetings/{m}/participants/export': ['host', asTable(participants)],
    };
  }
}

function dayOf(query, key) {
  const text = query.get(key);
  if (!text) return undefined;
  if (!/^\d{4}-\d\d-\d\d$/.test(text)) throw new Refusal(400, `"${key}" must be a day.`);
  return Date.parse(text);
}

const minutes = (visits) => Math.round(visits.reduce((sum, { from, until = Date.now() }) => sum + until - from, 0) / MINUTE);

const meetingRow = ({ id, meeting, title, startedAt, endedAt, visits }, index) => ({
  ...{ serial: index + 1, sessionId: id, meetingUuid: meeting.uuid, topic: title },
  ...{ hostName: meeting.host.username, hostEmail: meeting.host.email },
  ...{ startTime: new Date(startedAt).toISOString(), endTime: new Date(endedAt).toISOString() },
  participants: new Set(visits.map(({ chatId }) => chatId)).size,
  durationMinutes: Math.round((endedAt - startedAt) / MINUTE),
  totalParticipantMinutes: minutes(visits),
});

/** `visits`: all visits of one person, who gets one row for them. */
const participantRow = (visits, index) => ({
  ...{ serial: index + 1, name: visits[0].name, email: visits[0].email },
  joinTime: new Date(visits[0].from).toISOString(),
  leaveTime: visits.at(-1).until && new Date(visits.at(-1).until).toISOString(),
  durationMinutes: minutes(visits),
  ...{ guest: visits[0].chatId.startsWith('g:'), inWaitingRoom: false, sessions: visits.length },
});

/** As CSV, with times by the clock of a time zone. */
function table(rows, timeZone = 'UTC') {
  let clock;
  try {
    clock = new Intl.DateTimeFormat('sv', { timeZone, dateStyle: 'short', timeStyle: 'short' });
  } catch {
    throw new Refusal(400, `There is no time zone "${timeZone}".`);
  }
  const cell = (value = '', key) => {
    const text = key.endsWith('Time') && value ? clock.format(new Date(value)) : String(value);
    return /[",\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
  };
  const keys = Object.keys(rows[0] ?? {});
  const lines = [keys, ...rows.map((row) => keys.map((key) => cell(row[key], key)))];
  return new Reply(200, { 'Content-Type': 'text/csv; charset=utf-8' }, lines.map((line) => `${line.join(',')}\n`).join(''));
}
