// What is there to begin with. All ids are fixed, so that links to these meetings keep working.
import { weekdayOf } from './recurrence.mjs';

const HOUR = 3_600_000;

export function addSampleAccounts(accounts) {
  const add = (username, firstName, lastName, details) =>
    accounts.add({ username, firstName, lastName, email: `${username}@example.org`, password: 'practice', ...details });
  return {
    anna: add('anna', 'Anna', 'Berger'),
    ben: add('ben', 'Ben', 'Okafor'),
    uma: add('uma', 'Uma', 'Rao', { emailVerified: false }),
    dan: add('dan', 'Dan', 'Novak', { isActive: false }),
    petra: add('petra', 'Petra', 'Lind', { password: undefined, passwordLoginEnabled: false, provisionedVia: 'PORTAL_SSO' }),
  };
}

export function addSampleContacts(contacts, { anna, ben }) {
  contacts.add(anna, 'Ben Okafor', ben.email);
  contacts.add(anna, 'Lena Fox', 'lena@example.com');
  contacts.add(ben, 'Anna Berger', anna.email);
}

/** What was said and recorded a week ago. */
export function addSampleSession({ meetings, sessions, chat, cloudRecording }, { anna, ben }) {
  const meeting = meetings.get('weekly');
  const startedAt = Date.parse(meeting.plan.scheduledStartTime) - 24 * HOUR;
  const endedAt = startedAt + HOUR / 2;
  const people = [ben, anna].map((user) => meeting.memberFor(user));
  const say = ({ chatId, name }, minute, content) =>
    chat.compose(meeting, { senderChatId: chatId, senderName: name, messageType: 'CHAT', content, sentAt: new Date(startedAt + minute * 60_000).toISOString() });
  const [host, guest] = people;
  const session = sessions.add(meeting, {
    ...{ startedAt, endedAt, peak: people.length },
    visits: people.map(({ identity, chatId, name, user }, i) => ({ identity, chatId, name, email: user.email, from: startedAt + i * 60_000, until: endedAt })),
    messages: [
      say(host, 2, 'Good morning! Three topics today: the release, the new office, the summer party.'),
      say(guest, 4, 'The notes of last week are at https://example.org/notes/last-week'),
      say(host, 21, 'The release is on Thursday then.'),
      say(guest, 29, 'Thanks, everybody. See you next week!'),
    ],
  });
  const times = { startedAt, endedAt };
  cloudRecording.add(meeting, undefined, times);
  cloudRecording.add(meeting, session, { ...times, failed: true });
  cloudRecording.add(meeting, session, { ...times, onTheWeb: true });
  cloudRecording.add(meeting, session, times);
}

export function addSampleMeetings(meetings, { anna, ben }) {
  const soon = Math.ceil((12 * Date.now()) / HOUR + 2) * (HOUR / 12); // in ten to fifteen minutes: a host can start it without a question
  const add = (host, meetingUuid, title, startsIn, minutes, details) => {
    const start = soon + startsIn * HOUR;
    const meeting = meetings.add(host, {
      ...{ meetingUuid, title },
      scheduledStartTime: new Date(start).toISOString(),
      scheduledEndTime: new Date(start + minutes * 60_000).toISOString(),
      ...details,
    });
    meeting.invite({ user: host === anna ? ben : anna });
    return meeting;
  };
  const running = (...meeting) => meetings.start(add(...meeting));
  running(ben, 'stand-up', 'Stand-up', -1, 120, { description: 'What we did, what we do, what is in the way.' });
  running(ben, 'budget', 'Budget', -1, 180, { isPasswordProtected: true, meetingPassword: '246810' });
  running(ben, 'interview', 'Interview', -1, 180, { waitingRoomEnabled: true });
  meetings.get('interview').plan.ringAtStart = true; // from now on: nobody is there yet to be called
  add(anna, 'design-review', 'Design review', 0, 45);
  // Its next time is tomorrow.
  add(ben, 'weekly', 'Weekly planning', -24 * 6, 30, {
    ...{ recurringRoom: true, seriesPublicId: 'weekly-planning', recurrenceUnit: 'WEEK', recurrenceInterval: 1 },
    recurrenceDaysOfWeek: weekdayOf(soon + 24 * HOUR),
  });
}
