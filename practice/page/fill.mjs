// Contacts, past meetings and chat messages by the thousand, for lists that people scroll through.
import { Refusal } from '../http.mjs';

const FIRST_NAMES = ['Amélie', 'Bilal', 'Chloé', 'Dmitri', 'Émile', 'Farida', 'Göran', 'Hana', 'Íñigo', 'Jonas', 'Kenji', 'Łucja', 'Mira'];
const LAST_NAMES = ['Ångström', 'Becker', 'Çelik', 'Duarte', 'Fox', 'García', 'Haddad', 'Ivanova', 'Khan', 'Novák', 'Sen'];
const SUBJECTS = ['Budget', 'Design review', 'Hiring', 'Release', 'Retrospective', 'Support', 'Roadmap'];
const MESSAGES = [
  'Good morning!',
  'Can you see my screen?',
  'The notes are at https://example.org/notes',
  'I would move the release by a week. The tests are green, but nobody has tried it with a slow connection yet, and we said that we would.',
  '👍',
  'Agreed.\nWho tells the others?',
];
const HOUR = 3_600_000;

const pick = (list, i) => list[i % list.length];
const nameOf = (i) => `${pick(FIRST_NAMES, i)} ${pick(LAST_NAMES, i)}`;

/** A short wave, as it stands on whiteboards. They fill the board row by row. */
export function strokeOf(identity, i) {
  const [x, y] = [((i % 50) + 0.1) / 50, ((Math.floor(i / 50) % 50) + 0.5) / 50];
  const points = Array.from({ length: 16 }, (_, n) => [x + n / 1000, y + Math.sin(n / 2) / 200]);
  return { t: 's', id: `${identity}_${Date.now()}_${i}`, by: identity, ep: 0, c: 0xff2563eb, w: 0.004, tl: 'pen', p: points.flat() };
}

export class Fill {
  #count = 0; // of everything that was added

  constructor({ contacts, meetings, sessions, chat, cloudRecording, whiteboards }) {
    Object.assign(this, { contacts, meetings, sessions, chat, cloudRecording, whiteboards });
  }

  addContacts(user, count) {
    for (let i = 0; i < count; i++) this.contacts.add(user, nameOf(i), `contact-${++this.#count}@example.com`);
  }

  /** Adds one every five hours, back from now. Every tenth was recorded. */
  addPastMeetings(user, count) {
    for (let i = 0; i < count; i++) {
      const startedAt = Date.now() - 5 * HOUR * (i + 1);
      const endedAt = startedAt + HOUR / 2;
      const [scheduledStartTime, scheduledEndTime] = [startedAt, endedAt].map((time) => new Date(time).toISOString());
      const meeting = this.meetings.add(user, { title: `${pick(SUBJECTS, i)} ${++this.#count}`, scheduledStartTime, scheduledEndTime });
      Object.assign(meeting, { status: 'ENDED', startedAt, endedAt });
      const { identity, chatId, name } = meeting.memberFor(user);
      const session = this.sessions.add(meeting, { startedAt, endedAt, peak: 1, visits: [{ identity, chatId, name, email: user.email, from: startedAt, until: endedAt }] });
      if (i % 10 === 9) this.cloudRecording.add(meeting, session, { startedAt, endedAt });
    }
  }

  /** Adds strokes to the open board as the server keeps it: everybody who opens it from now on has them. */
  addStrokes(meeting, count) {
    this.whiteboards.add(meeting, Array.from({ length: count }, (_, i) => strokeOf('fill', i)));
  }

  /** Adds messages from the people in the meeting, one after another. */
  addMessages(meeting, count) {
    const people = [...meeting.members.values()];
    if (!people.length) throw new Refusal(409, 'Nobody is in the meeting.');
    for (let i = 0; i < count; i++) this.chat.say(meeting, pick(people, i), { content: pick(MESSAGES, i) });
  }
}
