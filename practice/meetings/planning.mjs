// Planning a meeting, changing the plan, and inviting people to it.
import { isAddress } from '../accounts/mail.mjs';
import { Refusal, textOf } from '../http.mjs';
import { OPTIONS } from './meeting.mjs';

const ZONE = /(Z|[+-]\d\d:?\d\d)$/;
const TEXTS = [
  ...['title', 'description', 'meetingPassword', 'hostTimeZone'],
  ...['recurrenceUnit', 'recurrenceEndDate', 'recurrenceMonthlyMode', 'recurrenceNthWeekday'],
];
const UNITS = ['DAY', 'WEEK', 'MONTH'];
const NUMBERS = ['recurrenceInterval', 'recurrenceOccurrences', 'recurrenceDayOfMonth', 'recurrenceNth', 'hostTzOffsetMinutes'];
const TYPES = {
  ...Object.fromEntries(Object.entries(OPTIONS).map(([key, value]) => [key, typeof value])),
  ...Object.fromEntries(TEXTS.map((key) => [key, 'string'])),
  ...Object.fromEntries(NUMBERS.map((key) => [key, 'number'])),
  recurringRoom: 'boolean',
};

export const planningRoutes = ({ accounts, mailbox, meetings, plan, running }) => {
  const view = (meeting, user) => ({ meeting: meeting.viewFor(user) });

  function update(meeting, body) {
    const changes = readPlan(body);
    const changed = { ...meeting.plan, ...changes };
    if (body.recurrenceEndRule && body.recurrenceEndRule !== 'BY_DATE') delete changed.recurrenceEndDate;
    if (body.recurrenceEndRule && body.recurrenceEndRule !== 'AFTER_OCCURRENCES') delete changed.recurrenceOccurrences;
    if (!changed.isPasswordProtected) delete changed.meetingPassword;
    check(changed, plan, meeting.plan);
    checkPlaces(changes, plan);
    if (changed.waitingRoomEnabled && !meeting.plan.waitingRoomEnabled) meeting.admitPresent();
    Object.assign(meeting, { plan: changed, updatedAt: Date.now() });
    meeting.setPin();
    if (meeting.isRunning) running.setPolicy(meeting, changes);
  }

  function invite(meeting, host, emails) {
    if (!Array.isArray(emails) || !emails.length) throw new Refusal(422, 'Name somebody to invite.');
    const wrong = emails.find((email) => typeof email !== 'string' || !isAddress(email));
    if (wrong) throw new Refusal(422, `${wrong} is not an e-mail address.`);
    for (const email of emails) {
      const user = accounts.find(email);
      if (!meeting.people.some((person) => person.email === email || (user && person.user === user))) {
        meeting.invite(user ? { user } : { email });
      }
      const link = `zunaro://join/${meeting.plan.seriesPublicId ?? meeting.uuid}`;
      mailbox.send(email, `${host.firstName} invites you: ${meeting.plan.title}`, { link });
    }
  }

  return {
    'POST /meetings': ['user', ({ user, body }) => {
      const planned = readPlan(body);
      check(planned, plan);
      checkPlaces(planned, plan);
      return view(meetings.add(user, planned), user);
    }],
    'PUT /meetings/{m}': ['host', ({ user, meeting, body }) => {
      update(meeting, body);
      return view(meeting, user);
    }],
    'PUT /meetings/personal/meeting-id': ['user', ({ user, body }) => {
      const personalMeetingId = textOf(body, 'meetingId');
      if (!/^[1-9]\d{15}$/.test(personalMeetingId)) throw new Refusal(422, 'The id has 16 digits and does not begin with 0.');
      const isTaken = [...accounts.users.values()].some((other) => other !== user && other.personalMeetingId === personalMeetingId);
      if (isTaken) throw new Refusal(409, 'This id is taken.');
      if (meetings.personalRoom(user).isRunning) throw new Refusal(409, 'Somebody is in the room.');
      accounts.update(user, { personalMeetingId });
      return view(meetings.personalRoom(user), user);
    }],
    'POST /meetings/{m}/dial-in-pin/regenerate': ['host', ({ user, meeting }) => {
      if (!meeting.plan.dialInEnabled) throw new Refusal(409, 'Nobody can dial in to this meeting.');
      delete meeting.plan.dialInPin;
      meeting.setPin();
      return view(meeting, user);
    }],
    'POST /meetings/{m}/invitations/send': ['host', ({ user, meeting, body }) => {
      invite(meeting, user, body.emails);
      return { message: body.emails.length === 1 ? 'Invitation sent' : `${body.emails.length} invitations sent` };
    }],
    'DELETE /meetings/{m}/participants/{id}': ['host', ({ meeting, params }) => {
      const index = meeting.people.findIndex(({ id }) => String(id) === params.id);
      if (index < 0) throw new Refusal(404, 'This person is not invited.');
      if (meeting.isHost(meeting.people[index].user)) throw new Refusal(409, 'The host cannot be removed.');
      meeting.people.splice(index, 1);
    }],
  };
};

/** `before`: what the meeting had already, which it keeps. */
function check(planned, plan, before = {}) {
  const errors = {};
  if (!planned.title) errors.title = 'Give the meeting a title.';
  if (!planned.scheduledStartTime) errors.scheduledStartTime = 'Choose a start.';
  if (!planned.isPersonal && !(planned.scheduledEndTime > planned.scheduledStartTime)) errors.scheduledEndTime = 'The end must be after the start.';
  if (planned.isPasswordProtected && !planned.meetingPassword) errors.meetingPassword = 'Choose a passcode.';
  if (planned.recurrenceUnit && !UNITS.includes(planned.recurrenceUnit)) errors.recurrenceUnit = 'Meetings repeat by day, week or month.';
  if (planned.recurrenceUnit === 'WEEK' && !planned.recurrenceDaysOfWeek) errors.recurrenceDaysOfWeek = 'Choose a day of the week.';
  if (planned.hostTimeZone && !isZone(planned.hostTimeZone)) errors.hostTimeZone = 'There is no such time zone.';
  const [message] = Object.values(errors);
  if (message) throw new Refusal(422, message, { errors });
  if (planned.waitingRoomEnabled && !before.waitingRoomEnabled) plan.require('waiting_room');
  if (planned.dialInEnabled && !before.dialInEnabled) plan.require('sip_dial_in');
}

/** A meeting that has more already, from a larger plan, keeps them if nothing is said of them. */
function checkPlaces({ maxParticipants = 0 }, plan) {
  plan.check('meeting.participants.max', maxParticipants);
}

function isZone(timeZone) {
  try {
    return !!new Intl.DateTimeFormat('en-US', { timeZone });
  } catch {
    return false;
  }
}

/** What a request says of a meeting. Other members are ignored. */
function readPlan(body) {
  const plan = {};
  for (const [key, type] of Object.entries(TYPES)) {
    if (body[key] === undefined || body[key] === null) continue;
    if (typeof body[key] !== type) throw new Refusal(400, `"${key}" must be a ${type}.`);
    plan[key] = type === 'string' ? body[key].trim() : body[key];
  }
  for (const key of ['scheduledStartTime', 'scheduledEndTime']) {
    const text = textOf(body, key);
    const time = Date.parse(ZONE.test(text) ? text : `${text}Z`); // without a zone it is UTC
    if (!Number.isNaN(time)) plan[key] = new Date(time).toISOString();
  }
  if (Array.isArray(body.recurrenceDaysOfWeek)) plan.recurrenceDaysOfWeek = body.recurrenceDaysOfWeek.join(',');
  return plan;
}
