// Who is let into a running meeting, and with what rights.
import { Refusal, textOf } from '../http.mjs';

const refuse = (status, message, details) => {
  throw new Refusal(status, message, details);
};

/** `media` gives the tokens for the media server. */
export const admissionRoutes = ({ media, meetings, plan }) => ({
  'POST /meetings/{m}/livekit/token': ['guest', ({ user, meeting, member, body }) => {
    if (!member || (meeting.signInRequired && !user)) refuse(403, 'authentication_required');
    if (!meeting.isRunning && meeting.opensWithoutHost) meetings.start(meeting);
    checkOpen(meeting);
    checkPasscode(meeting, user, textOf(body, 'meetingPassword'));
    checkWaitingRoom(meeting, member);
    const deviceId = textOf(body, 'deviceId');
    if (!body.takeover) checkOtherDevice(meeting, member, deviceId);
    checkPlaces(meeting, member, plan);
    const device = { deviceId, deviceLabel: textOf(body, 'deviceLabel') || 'unknown' };
    return describeToken(media, meeting, meeting.letIn({ ...member, ...device }));
  }],

  'POST /meetings/{m}/livekit/verify-passcode': ['guest', ({ user, meeting, body }) => {
    checkPasscode(meeting, user, textOf(body, 'meetingPassword'));
  }],

  'GET /meetings/{m}/livekit/join-readiness': ['guest', ({ user, meeting, member }) => ({
    readiness: readiness(meeting, member),
    canStart: !meeting.isRunning && meeting.isHost(user),
  })],
});

function readiness(meeting, member) {
  if (meeting.closedReason()) return 'ENDED';
  if (!member || (meeting.signInRequired && !member.user)) return 'SIGN_IN_REQUIRED';
  if (meeting.denied.has(member.chatId)) return 'DENIED';
  if (!meeting.isRunning && !meeting.opensWithoutHost) return 'NOT_STARTED';
  return meeting.mustWait(member) ? 'WAITING' : 'READY';
}

function checkOpen(meeting) {
  if (meeting.closedReason()) refuse(409, 'meeting_link_expired');
  const next = meeting.opensAt();
  if (next) refuse(409, 'not_in_schedule', { nextOccurrence: new Date(next).toISOString() });
  if (!meeting.isRunning) refuse(409, 'Meeting is not currently active');
}

function checkPasscode(meeting, user, passcode) {
  // People who are invited need none.
  if (meeting.isKnown(user)) return;
  const result = meeting.tryPasscode(passcode, user ?? 'a guest');
  if (result === 'wrong') refuse(403, 'Incorrect meeting password');
  if (result === 'blocked') refuse(429, 'Too many incorrect password attempts');
}

function checkWaitingRoom(meeting, member) {
  if (meeting.denied.has(member.chatId)) refuse(403, 'The host did not let you in.');
  if (meeting.mustWait(member)) refuse(403, 'waiting_room_required', { waitingRoom: true });
}

/** The same account may come back from the device it was on, not from a second one beside it. */
function checkOtherDevice(meeting, member, deviceId) {
  const since = meeting.present.get(member.identity);
  const { deviceId: other, deviceLabel } = meeting.members.get(member.chatId) ?? {};
  if (!since || (deviceId && deviceId === other)) return;
  refuse(409, 'already_joined', { deviceLabel, joinedAt: new Date(since).toISOString() });
}

/** As many as the meeting has, but no more than the organisation's plan allows by now. */
function checkPlaces(meeting, member, plan) {
  const limit = Math.min(meeting.plan.maxParticipants, plan.limits['meeting.participants.max']);
  if (meeting.present.has(member.identity) || meeting.present.size < limit) return;
  const details = { metricKey: 'meeting.participants.max', limit, requested: meeting.present.size + 1 };
  refuse(402, 'This meeting is full.', details);
}

async function describeToken(media, meeting, member) {
  const { token, expiresAt } = await media.token(meeting, member);
  const secondsLeft = meeting.endsAt && Math.max(0, Math.round((meeting.endsAt - Date.now()) / 1000));
  return {
    token: {
      accessToken: token,
      wsUrl: media.address,
      roomName: meeting.uuid,
      participantName: member.name,
      participantId: member.identity,
      host: meeting.isHost(member.user),
      expiresAt,
      chatParticipantId: member.chatId,
      chatToken: member.chatToken,
      ...(secondsLeft && { sessionEndsInSeconds: secondsLeft, sessionEndReason: meeting.endReason }),
    },
  };
}
