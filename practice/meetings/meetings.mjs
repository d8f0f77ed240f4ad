// All meetings: finding, planning, starting and ending them.
import { EventEmitter } from 'node:events';
import { Refusal, textOf } from '../http.mjs';
import { Meeting, OPTIONS } from './meeting.mjs';

const ZONE = /(Z|[+-]\d\d:?\d\d)$/;

/** Tells "started" and "ended" (with why) of each meeting. */
export class Meetings extends EventEmitter {
  all = new Map(); // by uuid
  #count = 0;

  constructor(plan) {
    super();
    this.plan = plan;
  }

  add(host, settings) {
    const meeting = new Meeting(++this.#count, host, settings);
    this.all.set(meeting.uuid, meeting);
    return meeting;
  }

  /** By uuid, by the public id of a series, or by the personal id of its host. */
  find(id) {
    if (!id) return undefined;
    const isMeant = ({ plan, host }) => plan.seriesPublicId === id || (plan.isPersonal && host.personalMeetingId === id);
    return this.all.get(id) ?? [...this.all.values()].find(isMeant);
  }

  get(id) {
    const meeting = this.find(id);
    if (!meeting) throw new Refusal(404, 'Meeting not found.');
    return meeting;
  }

  start(meeting) {
    if (meeting.isRunning) return;
    if (meeting.closedReason()) throw new Refusal(409, 'This meeting is over.');
    const running = [...this.all.values()].filter(({ isRunning, host }) => isRunning && host === meeting.host);
    this.plan.check('tenant.meetings.concurrent.max', running.length + 1);
    meeting.start();
    this.emit('started', meeting);
  }

  /** `reason`, when it was not the host: DURATION_EXPIRED, HOST_ALONE or MAX_RUNTIME. */
  end(meeting, reason) {
    if (!meeting.isRunning) return;
    meeting.end();
    this.emit('ended', meeting, reason);
    meeting.forget();
  }

  personalRoom(user) {
    const own = [...this.all.values()].find(({ plan, host }) => plan.isPersonal && host === user);
    const now = new Date().toISOString();
    const title = `${user.firstName ?? user.username}'s room`;
    const settings = { title, isPersonal: true, noFixedTime: true, scheduledStartTime: now, scheduledEndTime: now };
    return own ?? this.add(user, settings);
  }

  routes() {
    const view = (meeting, user) => ({ meeting: meeting.viewFor(user) });
    const list = (user, belongs) => {
      const meetings = [...this.all.values()].filter((meeting) => belongs(meeting) && !meeting.plan.isPersonal);
      return { meetings: meetings.map((meeting) => meeting.viewFor(user)) };
    };
    return {
      'GET /meetings/host/my-meetings': ['user', ({ user }) => list(user, (meeting) => meeting.isHost(user))],
      'GET /meetings/participant/my-meetings': ['user', ({ user }) => list(user, (meeting) => meeting.isKnown(user) && !meeting.isHost(user))],
      'POST /meetings': ['user', ({ user, body }) => view(this.#create(user, body), user)],
      'POST /meetings/personal/start': ['user', ({ user }) => {
        const room = this.personalRoom(user);
        this.start(room);
        return view(room, user);
      }],
      'POST /meetings/{m}/start': ['host', ({ user, meeting }) => {
        this.start(meeting);
        return view(meeting, user);
      }],
      'POST /meetings/{m}/end': ['host', ({ user, meeting }) => {
        this.end(meeting);
        return view(meeting, user);
      }],
      'DELETE /meetings/{m}': ['host', ({ meeting }) => {
        this.end(meeting);
        this.all.delete(meeting.uuid);
      }],
      'GET /meetings/{m}': ['user', ({ user, meeting }) => {
        checkKnown(meeting, user);
        return view(meeting, user);
      }],
      'GET /meetings/{m}/participants': ['user', ({ user, meeting }) => {
        checkKnown(meeting, user);
        return { participants: meeting.participants() };
      }],
      'GET /meetings/public/{m}': ['anyone', ({ meeting }) => ({ meeting: meeting.publicView() })],
      'GET /meetings/public/{id}/joinability': ['anyone', ({ params }) => {
        const meeting = this.find(params.id);
        const reason = meeting ? meeting.closedReason() : 'NOT_FOUND';
        return { canJoin: !reason, reason };
      }],
    };
  }

  #create(user, body) {
    const plan = readPlan(body);
    const errors = {};
    if (!plan.title) errors.title = 'Give the meeting a title.';
    if (!plan.scheduledStartTime) errors.scheduledStartTime = 'Choose a start.';
    if (!(plan.scheduledEndTime > plan.scheduledStartTime)) errors.scheduledEndTime = 'The end must be after the start.';
    if (plan.isPasswordProtected && !plan.meetingPassword) errors.meetingPassword = 'Choose a passcode.';
    const [message] = Object.values(errors);
    if (message) throw new Refusal(422, message, { errors });
    this.plan.check('meeting.participants.max', plan.maxParticipants ?? 0);
    return this.add(user, plan);
  }
}

function checkKnown(meeting, user) {
  if (!meeting.isKnown(user)) throw new Refusal(403, 'You are not invited to this meeting.');
}

const TEXTS = [
  ...['title', 'description', 'meetingPassword', 'hostTimeZone'],
  ...['recurrenceUnit', 'recurrenceEndDate', 'recurrenceMonthlyMode', 'recurrenceNthWeekday'],
];
const NUMBERS = ['recurrenceInterval', 'recurrenceOccurrences', 'recurrenceDayOfMonth', 'recurrenceNth', 'hostTzOffsetMinutes'];
const TYPES = {
  ...Object.fromEntries(Object.entries(OPTIONS).map(([key, value]) => [key, typeof value])),
  ...Object.fromEntries(TEXTS.map((key) => [key, 'string'])),
  ...Object.fromEntries(NUMBERS.map((key) => [key, 'number'])),
  recurringRoom: 'boolean',
};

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
