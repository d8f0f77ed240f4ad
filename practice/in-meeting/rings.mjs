// Calling people who are invited to a running meeting and not there.
import { randomUUID } from 'node:crypto';
import { fullName } from '../accounts/accounts.mjs';
import { Refusal } from '../http.mjs';

const RING_MS = 45_000;

export class Rings {
  #all = new Map(); // by id: { id, meeting, caller, callee, state, timer }

  constructor({ realtime, profile, meetings }) {
    Object.assign(this, { realtime, profile });
    meetings.on('started', (meeting) => {
      if (meeting.plan.ringAtStart) this.#callAll(meeting, meeting.host, undefined, 'AUTO_START');
    });
    meetings.on('ended', (meeting) => {
      for (const ring of this.#all.values()) if (ring.meeting === meeting) this.#end(ring, 'TIMEOUT');
    });
  }

  #isRinging(meeting, user) {
    return [...this.#all.values()].some((ring) => ring.meeting === meeting && ring.callee === user && ring.state === 'RINGING');
  }

  /** Who is invited and not there, and why they cannot be called, if so. */
  candidates(meeting) {
    const isMissing = ({ user, identity }) => !meeting.isHost(user) && !meeting.present.has(identity);
    return meeting.people.filter(isMissing).map(({ user, email, chatId, name }) => {
      const reason = !user ? 'GUEST' : this.#isRinging(meeting, user) ? 'RINGING' : this.profile.settingsOf(user).incomingCallRing ? 'RINGABLE' : 'OPTED_OUT';
      return { canonicalId: user ? `u:${user.id}` : chatId ?? email, displayName: name ?? (user ? fullName(user) : email), ringable: reason === 'RINGABLE', reason };
    });
  }

  #callAll(meeting, caller, wanted = () => true, kind = 'MEETING') {
    const called = this.candidates(meeting).filter(({ canonicalId, ringable }) => ringable && wanted(canonicalId));
    for (const { canonicalId } of called) this.call(meeting, caller, meeting.people.find(({ user }) => user && `u:${user.id}` === canonicalId).user, kind);
    return called.length;
  }

  call(meeting, caller, callee, kind = 'MEETING') {
    const ring = { id: randomUUID(), meeting, caller, callee, state: 'RINGING' };
    this.#all.set(ring.id, ring);
    ring.timer = setTimeout(() => this.#end(ring, 'TIMEOUT'), RING_MS).unref();
    this.#tell(ring, {
      ...{ event: 'RING_START', ringId: ring.id, publicJoinId: meeting.plan.seriesPublicId ?? meeting.uuid, expiresAt: Date.now() + RING_MS },
      ...{ meetingTitle: meeting.plan.title, callerName: fullName(caller), kind },
    });
    this.#report(ring);
  }

  #tell({ callee }, body) {
    this.realtime.publishTo(`u:${callee.id}`, '/user/queue/ring', body);
  }

  /** To all hosts. */
  #report({ meeting, callee, state }) {
    this.realtime.publish(`/topic/meeting/${meeting.uuid}/hosts`, { event: 'RING_STATUS', canonicalId: `u:${callee.id}`, state });
  }

  #end(ring, state) {
    if (ring.state !== 'RINGING') return;
    clearTimeout(ring.timer);
    ring.state = state;
    // The person's other devices fall silent too.
    this.#tell(ring, { event: 'RING_CANCEL', ringId: ring.id });
    this.#report(ring);
  }

  routes() {
    const own = ({ params, user }) => {
      const ring = this.#all.get(params.r);
      if (ring?.callee !== user) throw new Refusal(404, 'Nobody is calling.');
      return ring;
    };
    return {
      'GET /meetings/{m}/ring/candidates': ['moderator', ({ meeting }) => ({ candidates: this.candidates(meeting) })],
      'POST /meetings/{m}/ring': ['moderator', ({ meeting, member, body }) => {
        meeting.checkLive();
        const { targets = [], all } = body;
        const called = this.#callAll(meeting, member.user ?? meeting.host, (id) => all === true || targets.includes(id));
        if (!called && !all) throw new Refusal(409, 'This person cannot be called now.');
      }],
      'GET /meetings/rings/{r}': ['user', (call) => ({ ringing: own(call).state === 'RINGING' })],
      'POST /meetings/rings/{r}/accept': ['user', (call) => {
        const ring = own(call);
        if (ring.state !== 'RINGING') throw new Refusal(409, 'The call is over.');
        this.#end(ring, 'ACCEPTED');
        ring.meeting.answeredRing.add(`u:${ring.callee.id}`);
        return { meetingUuid: ring.meeting.uuid };
      }],
      'POST /meetings/rings/{r}/decline': ['user', (call) => this.#end(own(call), call.body.busy === true ? 'BUSY' : 'DECLINED')],
    };
  }
}
