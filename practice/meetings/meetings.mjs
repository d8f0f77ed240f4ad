// All meetings: finding, starting and ending them.
import { EventEmitter } from 'node:events';
import { Refusal } from '../http.mjs';
import { Meeting } from './meeting.mjs';

/** Tells "started" and "ended" (with why) of each meeting. */
export class Meetings extends EventEmitter {
  all = new Map(); // by uuid
  #count = 0;

  constructor({ accounts, plan }) {
    super();
    Object.assign(this, { accounts, plan });
  }

  add(host, settings) {
    const meeting = new Meeting(++this.#count, host, settings);
    this.all.set(meeting.uuid, meeting);
    return meeting;
  }

  /** By uuid, by the public id of a series, or by the personal id of a user. */
  find(id) {
    if (!id) return undefined;
    const known = this.all.get(id) ?? [...this.all.values()].find(({ plan }) => plan.seriesPublicId === id);
    const owner = known ? undefined : [...this.accounts.users.values()].find((user) => user.personalMeetingId === id);
    return owner ? this.personalRoom(owner) : known;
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

  /** Every user has one, whose id is their personal one. */
  personalRoom(user) {
    const own = [...this.all.values()].find(({ plan, host }) => plan.isPersonal && host === user);
    const now = new Date().toISOString();
    const title = `${user.firstName ?? user.username}'s room`;
    const { personalMeetingId } = user;
    if (own && own.uuid !== personalMeetingId) this.#move(own, personalMeetingId);
    const settings = { title, meetingUuid: personalMeetingId, isPersonal: true, noFixedTime: true, scheduledStartTime: now, scheduledEndTime: now };
    return own ?? this.add(user, settings);
  }

  #move(meeting, uuid) {
    this.all.delete(meeting.uuid);
    meeting.plan.meetingUuid = uuid;
    this.all.set(uuid, meeting);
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
}

function checkKnown(meeting, user) {
  if (!meeting.isKnown(user)) throw new Refusal(403, 'You are not invited to this meeting.');
}
