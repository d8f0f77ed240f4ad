// Who may make a call. Each name in the call tables stands for one function here: it refuses, or returns
// what the call needs to know of its caller.
import { Refusal, textOf } from './http.mjs';

export function createCallers({ accounts, meetings }) {
  const bearer = (headers) => headers.authorization?.match(/^Bearer (.+)$/i)?.[1];

  function signedIn({ headers }) {
    const token = bearer(headers);
    if (!token) throw new Refusal(401, 'Please sign in.');
    const session = accounts.authenticate(token);
    return { session, user: session.user };
  }

  const meetingOf = ({ params }) => (params.m === undefined ? {} : { meeting: meetings.get(params.m) });

  /** Somebody who is in the meeting, known by the chat token of the media token, or by the account. */
  function participant(call) {
    const { meeting } = meetingOf(call);
    const chatToken = call.headers['x-chat-token'];
    if (chatToken) {
      const member = meeting.memberByToken(chatToken);
      if (!member) throw new Refusal(403, 'This chat token is not valid for the meeting.');
      return { meeting, member };
    }
    const { user } = signedIn(call);
    const member = meeting.members.get(`u:${user.id}`);
    if (!member && !meeting.isHost(user)) throw new Refusal(403, 'You are not in this meeting.');
    return { meeting, user, member: member ?? meeting.memberFor(user) };
  }

  return {
    anyone: meetingOf,
    /**
     * Someone who wants to join, with an account or by the id of their device; `member` is who they will be.
     * An account that is named must be right.
     */
    guest(call) {
      const { user } = bearer(call.headers) ? signedIn(call) : {};
      const { meeting } = meetingOf(call);
      const guestId = textOf(call.body, 'guestParticipantId') || call.query.get('guestParticipantId');
      const name = textOf(call.body, 'participantName');
      if (user) return { meeting, user, member: { ...meeting.memberFor(user), ...(name && { name }) } };
      return { meeting, member: guestId ? meeting.guestMember(guestId, name) : undefined };
    },
    user: (call) => ({ ...signedIn(call), ...meetingOf(call) }),
    participant,
    /** Somebody who is in the meeting, was there or is invited: what was said stays readable. */
    reader(call) {
      if (call.headers['x-chat-token']) return participant(call);
      const { user } = signedIn(call);
      const { meeting } = meetingOf(call);
      if (!meeting.isKnown(user)) throw new Refusal(403, 'You are not invited to this meeting.');
      return { meeting, user, member: meeting.memberFor(user) };
    },
    administrator(call) {
      const caller = signedIn(call);
      if (!['OWNER', 'SUPER_ADMIN', 'ADMIN'].includes(caller.user.role)) throw new Refusal(403, 'Only administrators can do this.');
      return caller;
    },
    /** The host or a co-host. */
    moderator(call) {
      const caller = participant(call);
      if (!caller.meeting.mayModerate(caller.member)) throw new Refusal(403, 'Only hosts can do this.');
      return caller;
    },
    host(call) {
      const caller = { ...signedIn(call), ...meetingOf(call) };
      if (!caller.meeting.isHost(caller.user)) throw new Refusal(403, 'Only the host can do this.');
      return caller;
    },
  };
}
