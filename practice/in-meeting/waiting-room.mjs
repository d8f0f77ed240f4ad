// Where people wait until a host lets them in. When no host does, the server does after a while.
import { Refusal, textOf } from '../http.mjs';

export class WaitingRoom {
  /** Until people are let in without a host; 0 for never. */
  admitAfterSeconds = 5;

  constructor({ realtime, meetings }) {
    this.realtime = realtime;
    meetings.on('started', (meeting) => {
      for (const key of meeting.waiting.keys()) this.#admitLater(meeting, key);
    });
  }

  list(meeting) {
    return [...meeting.waiting].map(([participantKey, { name, since }]) => ({
      ...{ participantKey, participantName: name, answeredRing: meeting.answeredRing.has(participantKey) },
      ...{ isGuest: participantKey.startsWith('g:'), requestedAt: since },
    }));
  }

  #announce(meeting) {
    const topic = `/topic/meeting/${meeting.uuid}/hosts`;
    this.realtime.publish(topic, { eventType: 'WAITING_LIST_UPDATED', waitingParticipants: this.list(meeting) });
  }

  #request(meeting, member) {
    if (!member) throw new Refusal(403, 'authentication_required');
    meeting.denied.delete(member.chatId);
    if (meeting.isRunning && !meeting.mustWait(member)) return 'ADMITTED';
    this.knock(meeting, member);
    return 'WAITING';
  }

  knock(meeting, { chatId, name }) {
    meeting.waiting.set(chatId, { name, since: Date.now() });
    this.#announce(meeting);
    if (meeting.isRunning) this.#admitLater(meeting, chatId);
  }

  #admitLater(meeting, key) {
    if (!this.admitAfterSeconds) return;
    const asked = meeting.waiting.get(key);
    setTimeout(() => {
      if (meeting.isRunning && meeting.waiting.get(key) === asked) this.decide(meeting, key, true);
    }, 1000 * this.admitAfterSeconds).unref();
  }

  /** Lets someone in, or not. */
  decide(meeting, key, admitted) {
    meeting.waiting.delete(key);
    (admitted ? meeting.admitted : meeting.denied).add(key);
    const eventType = admitted ? 'PARTICIPANT_ADMITTED' : 'PARTICIPANT_DENIED';
    this.realtime.publish(`/queue/participant/${key}`, { eventType, meetingUuid: meeting.uuid });
    this.#announce(meeting);
  }

  routes() {
    const decide = (admitted) => ({ meeting, body }) => this.decide(meeting, textOf(body, 'participantKey'), admitted);
    return {
      'POST /meetings/{m}/waiting-room/request': ['guest', ({ meeting, member }) => ({ status: this.#request(meeting, member) })],
      'POST /meetings/{m}/waiting-room/leave': ['guest', ({ meeting, member }) => {
        meeting.admitted.delete(member?.chatId);
        if (meeting.waiting.delete(member?.chatId)) this.#announce(meeting);
      }],
      'GET /meetings/{m}/waiting-room': ['moderator', ({ meeting }) => ({ waitingParticipants: this.list(meeting) })],
      'POST /meetings/{m}/waiting-room/admit': ['moderator', decide(true)],
      'POST /meetings/{m}/waiting-room/deny': ['moderator', decide(false)],
    };
  }
}
