// One meeting: what was planned, whether it runs, and who is in it.
import { randomBytes, randomInt, randomUUID } from 'node:crypto';
import { fullName } from '../accounts/accounts.mjs';
import { Refusal } from '../http.mjs';
import { nextOccurrence } from './recurrence.mjs';

const iso = (time) => (time === undefined ? undefined : new Date(time).toISOString());
/** People come a little early. */
const EARLY_MS = 15 * 60_000;

/** What a host may choose, as it is when nothing was chosen. */
export const OPTIONS = {
  maxParticipants: 100,
  isPasswordProtected: false,
  waitingRoomEnabled: false,
  dialInEnabled: false,
  ringAtStart: false,
  recordingEnabled: false,
  joinBeforeHost: false,
  muteOnEntry: false,
  allowParticipantRename: true,
  autoRecord: false,
  recordingLocation: 'CLOUD',
  participantAudioOn: true,
  hostVideoOn: true,
  participantVideoOn: true,
  participantScreenShareOn: true,
  chatPermission: 'EVERYONE',
  noFixedTime: false,
};

export class Meeting {
  status = 'SCHEDULED';
  coHosts = new Set(); // chat ids
  people = []; // who was invited or has come, the host first: { id, user, email, chatId, name, identity, status }
  /** Only people with an account are let in. */
  signInRequired = false;
  linkExpired = false;
  #invitations = 0;
  #passcodeTries = new Map(); // by caller: { wrong, until }

  constructor(id, host, { recurringRoom = false, instant, ...plan }) {
    this.id = id;
    this.host = host;
    this.createdAt = this.updatedAt = Date.now();
    this.plan = { ...OPTIONS, isPersonal: false, isRecurringRoom: recurringRoom, ...plan };
    this.plan.meetingUuid ??= randomUUID();
    if (recurringRoom) {
      this.plan.recurrenceGroupId ??= randomUUID();
      this.plan.seriesPublicId ??= randomBytes(5).toString('hex');
    }
    this.setPin();
    this.invite({ user: host, status: 'ACCEPTED' });
    this.forget();
  }

  /** People who call by telephone need it. */
  setPin() {
    if (this.plan.dialInEnabled) this.plan.dialInPin ??= String(randomInt(100_000, 1_000_000));
    else delete this.plan.dialInPin;
  }

  /** Each run of a meeting begins with nobody in it and an empty chat. */
  forget() {
    this.members = new Map(); // who was let in, by chat id
    this.present = new Map(); // who is connected to the media server, by identity: since when (ms)
    this.waiting = new Map(); // who wants to be let in, by chat id: { name, since }
    this.admitted = new Set(); // chat ids
    this.answeredRing = new Set(); // chat ids of those who were called and come
    this.denied = new Set();
    this.messages = [];
    this.readers = new Map(); // by chat id: { chatId, name, lastReadMessageId }
    this.recorders = new Map(); // who records locally, by identity: { livekitIdentity, displayName }
    this.permittedRecorders = new Set(); // chat ids
    this.endsAt = undefined; // when the server will end it (ms), and why
    this.endReason = undefined;
  }

  get uuid() {
    return this.plan.meetingUuid;
  }

  get isRunning() {
    return this.status === 'STARTED';
  }

  checkLive() {
    if (!this.isRunning) throw new Refusal(409, 'The meeting is not live.');
  }

  /** Whether it takes place again and again, so that it isn't over for good when it ends. */
  get isLasting() {
    return this.plan.isPersonal || this.plan.isRecurringRoom;
  }

  start() {
    this.status = 'STARTED';
    this.startedAt = this.updatedAt = Date.now();
    this.endedAt = undefined;
  }

  end() {
    this.status = this.isLasting ? 'SCHEDULED' : 'ENDED';
    this.endedAt = this.updatedAt = Date.now();
  }

  nextOccurrence() {
    const { isRecurringRoom, noFixedTime } = this.plan;
    return isRecurringRoom && !noFixedTime ? nextOccurrence(this.plan) : undefined;
  }

  /** Why nobody can join by the link any more, if so. */
  closedReason() {
    if (this.status === 'CANCELLED') return 'CANCELLED';
    if (this.linkExpired || this.status === 'ENDED') return 'LINK_EXPIRED';
    const isOver = !this.isRunning && !this.isLasting && Date.parse(this.plan.scheduledEndTime) < Date.now();
    return isOver ? 'LINK_EXPIRED' : undefined;
  }

  /** When a recurring meeting opens again, if it is closed now. */
  opensAt() {
    const next = this.nextOccurrence();
    return !this.isRunning && next - EARLY_MS > Date.now() ? next : undefined;
  }

  get opensWithoutHost() {
    return this.plan.joinBeforeHost && !this.closedReason() && !this.opensAt();
  }

  isHost(user) {
    return !!user && user === this.host;
  }

  /** Was invited, or has been here. */
  isKnown(user) {
    return !!user && !!this.#personFor({ user });
  }

  #personFor({ user, chatId }) {
    return this.people.find((person) => (user ? person.user === user || person.email === user.email : person.chatId === chatId));
  }

  invite(person) {
    const invited = { id: this.id * 1000 + this.#invitations++, status: 'INVITED', ...person };
    this.people.push(invited);
    return invited;
  }

  mayModerate({ chatId, user }) {
    return this.isHost(user) || this.coHosts.has(chatId);
  }

  mustWait(member) {
    return this.plan.waitingRoomEnabled && !this.mayModerate(member) && !this.admitted.has(member.chatId);
  }

  /** People who are inside stay, and may come back. */
  admitPresent() {
    for (const { identity, chatId } of this.members.values()) if (this.present.has(identity)) this.admitted.add(chatId);
  }

  /** Someone with an account as a participant; they get a chat token when they are let in. */
  memberFor(user) {
    return { chatId: `u:${user.id}`, identity: `${user.id}-${this.uuid}`, name: fullName(user), user };
  }

  guestMember(guestId, name) {
    return { chatId: `g:${guestId}`, identity: `guest-${guestId}`, name: name || 'Guest' };
  }

  letIn(member) {
    this.waiting.delete(member.chatId);
    const known = this.members.get(member.chatId);
    const chatToken = known?.chatToken ?? randomBytes(18).toString('base64url');
    const joined = { ...known, ...member, chatToken };
    this.members.set(member.chatId, joined);
    const { user, chatId, name, identity } = member;
    const person = this.#personFor(member) ?? this.invite({ user, chatId: user ? undefined : chatId });
    Object.assign(person, { name, identity, status: 'ACCEPTED' });
    return joined;
  }

  memberByToken(chatToken) {
    return [...this.members.values()].find((member) => member.chatToken === chatToken);
  }

  memberByIdentity(identity) {
    return [...this.members.values()].find((member) => member.identity === identity);
  }

  /** Finds a member by chat id or identity; refuses if nobody has it. */
  memberCalled(id) {
    const member = this.members.get(id) ?? this.memberByIdentity(id);
    if (!member) throw new Refusal(404, 'This person is not in the meeting.');
    return member;
  }

  /** Whether `passcode` opens the meeting: "right", "wrong", or "blocked" after too many tries of the same caller. */
  tryPasscode(passcode, caller) {
    const tries = this.#passcodeTries.get(caller) ?? { wrong: 0, until: 0 };
    if (tries.until > Date.now()) return 'blocked';
    if (!this.plan.isPasswordProtected || passcode === this.plan.meetingPassword) return 'right';
    // Asking without any is how clients find out that one is needed.
    if (!passcode) return 'wrong';
    this.#passcodeTries.set(caller, tries);
    if (++tries.wrong < 5) return 'wrong';
    Object.assign(tries, { wrong: 0, until: Date.now() + 60_000 });
    return 'blocked';
  }

  /** What everybody who has the link may know. */
  publicView() {
    const { plan, host } = this;
    const next = this.nextOccurrence();
    const { meetingPassword, dialInPin, ...known } = plan;
    return {
      ...known,
      id: this.id,
      hostUserId: host.id,
      hostUsername: host.username,
      hostFirstName: host.firstName,
      hostLastName: host.lastName,
      meetingStatus: this.status,
      actualStartTime: iso(this.startedAt),
      actualEndTime: iso(this.endedAt),
      nextOccurrence: iso(next),
      livekitRoomName: this.uuid,
      createdAt: iso(this.createdAt),
      updatedAt: iso(this.updatedAt),
      participantCount: this.present.size,
      invitedCount: this.people.length - 1,
      durationMinutes: Math.round((Date.parse(plan.scheduledEndTime) - Date.parse(plan.scheduledStartTime)) / 60_000),
      canStart: false,
    };
  }

  /** For the host and the people who are invited. */
  viewFor(user) {
    const { meetingPassword, dialInPin } = this.plan;
    return {
      ...this.publicView(),
      ...{ meetingPassword, dialInPin },
      canStart: this.isHost(user) && !this.isRunning && !this.closedReason(),
      participants: this.participants(),
    };
  }

  participants() {
    return this.people.map(({ id, user, email, name, identity, status }) => ({
      id,
      userId: user?.id,
      username: user?.username,
      firstName: user?.firstName,
      lastName: user?.lastName,
      participantName: name ?? (user ? fullName(user) : email),
      participantEmail: user?.email ?? email,
      avatarUrl: user?.profilePictureUrl,
      participantRole: this.isHost(user) ? 'HOST' : 'PARTICIPANT',
      invitationStatus: status,
      joinTime: iso(this.present.get(identity)),
    }));
  }
}
