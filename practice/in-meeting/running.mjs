// What happens while a meeting runs: who is there, who is told what, and how it ends.
import { describe, rightsOf } from '../media/media.mjs';

/** Practice participants, in the order in which they come. */
const PEOPLE = ['Mira Holm', 'Jonas Weber', 'Sade Cole', 'Kenji Mori', 'Inés Vidal', 'Omar Haddad', 'Priya Nair', 'Tom Ellis', 'Lena Fox'];
const POLICIES = ['participantAudioOn', 'participantVideoOn', 'participantScreenShareOn'];

export class Running {
  #endings = new Map(); // by meeting: timer

  constructor({ meetings, media, realtime, localRecording }) {
    Object.assign(this, { meetings, media, realtime });
    meetings.on('started', (meeting) => this.addPerson(meeting));
    meetings.on('ended', (meeting, reason) => {
      clearTimeout(this.#endings.get(meeting));
      realtime.announce(meeting, 'MEETING_ENDED', { reason });
      media.order('endRoom', meeting.uuid);
    });

    media.on('joined', (room, identity) => {
      const meeting = meetings.find(room);
      if (meeting?.isRunning) meeting.present.set(identity, Date.now()); // else by a token from before the end
    });
    media.on('left', (room, identity) => {
      const meeting = meetings.find(room);
      meeting?.present.delete(identity);
      if (meeting) localRecording.stop(meeting, identity);
    });
    media.on('gone', () => {
      for (const meeting of meetings.all.values()) meeting.present.clear();
    });
    media.on('ready', () => {
      for (const meeting of meetings.all.values()) {
        for (const member of meeting.members.values()) if (member.isPractice) this.#enter(meeting, member);
      }
    });

    realtime.onSend('participant/hand-raise', (meeting, member, { eventType }) => {
      if (['HAND_RAISED', 'HAND_LOWERED'].includes(eventType)) this.raiseHand(meeting, member, eventType === 'HAND_RAISED');
    });
  }

  /** One more practice participant, perhaps on the telephone. */
  addPerson(meeting, isPhone = false) {
    const number = [...meeting.members.values()].filter(({ isPractice }) => isPractice).length;
    const name = PEOPLE[number] ?? `Guest ${number + 1}`;
    const member = meeting.letIn({ ...meeting.guestMember(`practice-${number + 1}`, name), isPractice: true, isPhone, number });
    this.#enter(meeting, member);
    return member;
  }

  #enter(meeting, member) {
    const { identity, name, number, isPhone } = member;
    this.media.order('addActor', meeting.uuid, { identity, name, number, isPhone, metadata: describe(meeting, member) });
    // One voice is enough.
    if (number > 0) this.media.order('mute', meeting.uuid, identity, 'microphone', true);
  }

  raiseHand(meeting, { identity, name }, isUp) {
    this.realtime.publish(`/topic/meeting/${meeting.uuid}/participants`, {
      ...{ type: 'PARTICIPANT_EVENT', eventType: isUp ? 'HAND_RAISED' : 'HAND_LOWERED' },
      ...{ participantId: identity, participantName: name, timestamp: new Date().toISOString() },
    });
  }

  mute(meeting, member, source = 'microphone', muted = true) {
    this.media.order('mute', meeting.uuid, member.identity, source, muted);
    if (source === 'microphone') {
      this.realtime.announceMember(meeting, muted ? 'PARTICIPANT_MUTED' : 'PARTICIPANT_UNMUTED', member);
    }
  }

  /** Clients do it themselves. */
  muteAll(meeting) {
    this.realtime.announceMember(meeting, 'MUTE_ALL_REQUESTED');
    for (const { identity, isPractice } of meeting.members.values()) {
      if (isPractice) this.media.order('mute', meeting.uuid, identity, 'microphone', true);
    }
  }

  setCoHost(meeting, member, isCoHost) {
    if (isCoHost) meeting.coHosts.add(member.chatId);
    else meeting.coHosts.delete(member.chatId);
    this.media.order('describe', meeting.uuid, member.identity, { metadata: describe(meeting, member) });
    this.media.order('permit', meeting.uuid, member.identity, rightsOf(meeting, member));
    this.realtime.announceMember(meeting, 'ROLE_CHANGED', member, { newRole: isCoHost ? 'COHOST' : 'PARTICIPANT' });
  }

  stopScreenShare(meeting, { identity }) {
    for (const source of ['screen_share', 'screen_share_audio']) this.media.order('stop', meeting.uuid, identity, source);
  }

  rename(meeting, member, name) {
    member.name = name;
    this.media.order('describe', meeting.uuid, member.identity, { name });
  }

  /** Whoever is in a meeting with them sees their new picture. */
  describeUser(user) {
    for (const meeting of this.meetings.all.values()) {
      for (const member of meeting.members.values()) {
        if (member.user !== user) continue;
        this.media.order('describe', meeting.uuid, member.identity, { metadata: describe(meeting, member) });
      }
    }
  }

  remove(meeting, member) {
    meeting.admitted.delete(member.chatId);
    this.media.order('remove', meeting.uuid, member.identity);
  }

  /** What all but hosts may send. `policy` has some of `POLICIES`. */
  setPolicy(meeting, policy) {
    for (const key of POLICIES) if (typeof policy[key] === 'boolean') meeting.plan[key] = policy[key];
    for (const member of meeting.members.values()) {
      this.media.order('permit', meeting.uuid, member.identity, rightsOf(meeting, member));
    }
    this.realtime.announce(meeting, 'MEETING_UPDATED', Object.fromEntries(POLICIES.map((key) => [key, meeting.plan[key]])));
  }

  /** Where all but hosts may write. */
  setChatPermission(meeting, chatPermission) {
    meeting.plan.chatPermission = chatPermission;
    this.realtime.announce(meeting, 'MEETING_UPDATED', { chatPermission });
  }

  /** The meeting ends by itself after so many seconds, and everybody is warned; without a number it goes on. */
  endAfter(meeting, seconds, reason = 'DURATION_EXPIRED') {
    clearTimeout(this.#endings.get(meeting));
    meeting.endsAt = undefined;
    if (!seconds) return this.realtime.announce(meeting, 'MEETING_EXPIRY_CANCELLED');
    Object.assign(meeting, { endsAt: Date.now() + 1000 * seconds, endReason: reason });
    this.#endings.set(meeting, setTimeout(() => this.meetings.end(meeting, reason), 1000 * seconds).unref());
    const minutesRemaining = Math.ceil(seconds / 60);
    this.realtime.announce(meeting, 'MEETING_EXPIRING', { secondsRemaining: seconds, minutesRemaining, reason });
  }
}
