// What took place: every run of a meeting, with who was there and what was said.
import { Refusal } from '../http.mjs';

export class Sessions {
  all = []; // oldest first: { id, meeting, title, startedAt, endedAt, visits, messages, recordings, peak }

  constructor({ meetings, media }) {
    this.meetings = meetings;
    meetings.on('started', (meeting) => this.add(meeting, { startedAt: Date.now() }));
    meetings.on('ended', (meeting) => {
      const session = this.running(meeting);
      if (!session) return;
      Object.assign(session, { endedAt: Date.now(), messages: meeting.messages });
      for (const visit of session.visits) visit.until ??= session.endedAt;
    });
    media.on('joined', (room, identity) => this.#noteVisit(meetings.find(room), identity));
    media.on('left', (room, identity) => {
      const visit = this.running(meetings.find(room))?.visits.findLast((visit) => visit.identity === identity);
      if (visit) visit.until ??= Date.now();
    });
  }

  /** `visits`: who came and went: { identity, chatId, name, email, from, until }. */
  add(meeting, details) {
    const session = { id: this.all.length + 1, meeting, title: meeting.plan.title, visits: [], messages: [], recordings: [], peak: 0, ...details };
    this.all.push(session);
    this.all.sort((a, b) => a.startedAt - b.startedAt);
    return session;
  }

  running(meeting) {
    return meeting && this.all.findLast((session) => session.meeting === meeting && !session.endedAt);
  }

  #noteVisit(meeting, identity) {
    const session = this.running(meeting);
    const member = session && meeting.memberByIdentity(identity);
    if (!member) return;
    const { chatId, name, user } = member;
    session.visits.push({ identity, chatId, name, email: user?.email, from: Date.now() });
    session.peak = Math.max(session.peak, session.visits.filter(({ until }) => !until).length);
  }

  /** Newest first. */
  of(meeting) {
    return this.all.filter((session) => session.meeting === meeting).reverse();
  }

  #get(meeting, id) {
    const session = this.of(meeting).find((session) => String(session.id) === id);
    if (!session) throw new Refusal(404, 'This session is not known.');
    return session;
  }

  #view(session) {
    const { id, title, startedAt, endedAt, peak, visits } = session;
    return {
      ...{ id, title, startedAt: iso(startedAt), endedAt: iso(endedAt), status: endedAt ? 'ENDED' : 'LIVE' },
      durationSeconds: Math.round(((endedAt ?? Date.now()) - startedAt) / 1000),
      peakParticipants: peak,
      attendeeCount: new Set(visits.map(({ identity }) => identity)).size,
      messageCount: messagesOf(session).filter(({ messageType }) => messageType === 'CHAT').length,
      recordingCount: session.recordings.length,
    };
  }

  /** A row in the list of all past meetings. */
  #row(session, user) {
    const { attendeeCount, startedAt, endedAt, messageCount } = this.#view(session);
    const meeting = { ...session.meeting.viewFor(user), title: session.title, meetingStatus: 'ENDED' };
    const details = { sessionParticipants: attendeeCount, sessionHasChat: messageCount > 0, hasRecording: session.recordings.length > 0 };
    return { ...meeting, sessionId: session.id, sessionStartedAt: startedAt, sessionEndedAt: endedAt, ...details };
  }

  #previous(user, limit) {
    const isMine = ({ meeting, endedAt }) => endedAt && meeting.isKnown(user) && this.meetings.find(meeting.uuid) === meeting;
    return this.all.filter(isMine).reverse().slice(0, limit).map((session) => this.#row(session, user));
  }

  /** What `chatId` may read of a session, or of all sessions of a meeting, oldest first. */
  messagesFor(chatId, meeting, session) {
    const sessions = session ? [session] : this.of(meeting).reverse();
    const isForMe = ({ recipientChatId, senderChatId }) => !recipientChatId || [recipientChatId, senderChatId].includes(chatId);
    return sessions.flatMap((session) => messagesOf(session).filter(isForMe));
  }

  #transcript({ meeting, member, params, query }) {
    const session = params.s && this.#get(meeting, params.s);
    const offset = 60_000 * Number(query.get('tzOffsetMinutes') ?? 0);
    const withEvents = query.get('includeEvents') === 'true';
    const lines = this.messagesFor(member.chatId, meeting, session)
      .filter((message) => !message.deleted && (withEvents || message.messageType === 'CHAT'))
      .map(({ sentAt, senderName, content, attachments = [] }) => {
        const time = new Date(Date.parse(sentAt) + offset).toISOString().slice(0, 16).replace('T', ' ');
        return `[${time}] ${senderName}: ${[content, ...attachments.map(({ fileName }) => fileName)].filter(Boolean).join(' ')}`;
      });
    return { transcript: lines.join('\n') };
  }

  routes() {
    const transcript = (call) => this.#transcript(call);
    return {
      'GET /meetings/previous-sessions': ['user', ({ user, query }) => ({ meetings: this.#previous(user, Number(query.get('limit') ?? 50)) })],
      'GET /meetings/{m}/sessions': ['reader', ({ meeting }) => ({ sessions: this.of(meeting).map((session) => this.#view(session)) })],
      'GET /meetings/{m}/sessions/{s}/chat': ['reader', ({ meeting, member, params }) => ({
        messages: this.messagesFor(member.chatId, meeting, this.#get(meeting, params.s)),
      })],
      'GET /meetings/{m}/chat/export': ['reader', transcript],
      'GET /meetings/{m}/sessions/{s}/chat/export': ['reader', transcript],
    };
  }
}

/** While a session runs, its messages are still with the meeting. */
const messagesOf = ({ endedAt, messages, meeting }) => (endedAt ? messages : meeting.messages);

const iso = (time) => (time === undefined ? undefined : new Date(time).toISOString());
