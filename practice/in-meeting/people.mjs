// Who is in a running meeting, and what hosts may do with them.
import { Refusal, textOf } from '../http.mjs';

const SOURCES = { audio: 'microphone', video: 'camera' };

export const peopleRoutes = ({ running, plan }) => {
  const target = ({ meeting, params }) => {
    meeting.checkLive();
    return meeting.memberCalled(params.identity);
  };
  return {
    'GET /meetings/{m}/livekit/participants': ['user', ({ meeting, user }) => {
      if (!meeting.isKnown(user)) throw new Refusal(403, 'You are not invited to this meeting.');
      meeting.checkLive();
      const roster = [...meeting.present].map(([identity, since]) => {
        const member = meeting.memberByIdentity(identity);
        return { name: member?.name, identity, joinedAt: since / 1000, role: meeting.mayModerate(member ?? {}) ? 'HOST' : 'PARTICIPANT' };
      });
      return { roster };
    }],
    'POST /meetings/{m}/livekit/participants/mute-all': ['moderator', ({ meeting }) => {
      meeting.checkLive();
      running.muteAll(meeting);
    }],
    'POST /meetings/{m}/livekit/participants/{identity}/mute': ['moderator', (call) => {
      const { muted, kind = 'audio' } = call.body;
      if (typeof muted !== 'boolean' || !(kind in SOURCES)) throw new Refusal(400, 'Whether to mute "audio" or "video" must be said.');
      running.mute(call.meeting, target(call), SOURCES[kind], muted);
    }],
    'POST /meetings/{m}/livekit/participants/{identity}/stop-screen-share': ['moderator', (call) => {
      running.stopScreenShare(call.meeting, target(call));
    }],
    'POST /meetings/{m}/livekit/participants/{identity}/rename': ['participant', (call) => {
      const { meeting, member, body } = call;
      const renamed = target(call);
      const isOwn = renamed.chatId === member.chatId && meeting.plan.allowParticipantRename;
      if (!isOwn && !meeting.mayModerate(member)) throw new Refusal(403, 'Only hosts can change names in this meeting.');
      const name = textOf(body, 'name');
      if (!name) throw new Refusal(422, 'Enter a name.');
      if (Buffer.byteLength(name) > 256) throw new Refusal(422, 'This name is too long.'); // for the media server
      running.rename(meeting, renamed, name);
    }],
    'DELETE /meetings/{m}/livekit/participants/{identity}': ['moderator', (call) => {
      const { meeting } = call;
      const removed = target(call);
      if (meeting.isHost(removed.user)) throw new Refusal(403, 'The host cannot be removed.');
      running.remove(meeting, removed);
    }],
    'PUT /meetings/{m}/chat/permission': ['moderator', ({ meeting, body }) => {
      const { chatPermission } = body;
      if (!['EVERYONE', 'GROUP_ONLY', 'HOSTS_ONLY', 'NO_ONE'].includes(chatPermission)) throw new Refusal(422, 'Choose who may write.');
      running.setChatPermission(meeting, chatPermission);
    }],

    'POST /meetings/{m}/co-hosts': ['host', ({ meeting, body }) => {
      const member = meeting.memberCalled(textOf(body, 'targetCanonicalId'));
      if (!meeting.coHosts.has(member.chatId)) plan.check('meeting.cohosts.max', meeting.coHosts.size + 1);
      running.setCoHost(meeting, member, true);
    }],
    'POST /meetings/{m}/co-hosts/revoke': ['host', ({ meeting, body }) => {
      running.setCoHost(meeting, meeting.memberCalled(textOf(body, 'canonicalId')), false);
    }],
  };
};
