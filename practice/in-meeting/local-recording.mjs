// Who records the meeting on their own device. Everybody in it is told.
import { Refusal, textOf } from '../http.mjs';

export class LocalRecording {
  constructor({ realtime, plan }) {
    Object.assign(this, { realtime, plan });
  }

  #start(meeting, member, body) {
    meeting.checkLive();
    if (!meeting.mayModerate(member) && !meeting.permittedRecorders.has(member.chatId)) {
      throw new Refusal(403, 'The host has not allowed you to record.');
    }
    this.plan.require('local_recording');
    checkOwn(member, body);
    const displayName = textOf(body, 'displayName') || member.name;
    meeting.recorders.set(member.identity, { livekitIdentity: member.identity, displayName });
    this.realtime.announceMember(meeting, 'LOCAL_RECORDING_STARTED', { identity: member.identity, name: displayName });
  }

  permit(meeting, { chatId }, permitted) {
    if (permitted) meeting.permittedRecorders.add(chatId);
    else meeting.permittedRecorders.delete(chatId);
    this.realtime.announceMember(meeting, 'LOCAL_RECORDING_PERMISSION_CHANGED', undefined, { canonicalId: chatId, permitted });
  }

  /** Also for those who left without a word. */
  stop(meeting, identity) {
    const recorder = meeting.recorders.get(identity);
    if (!recorder) return;
    meeting.recorders.delete(identity);
    this.realtime.announceMember(meeting, 'LOCAL_RECORDING_STOPPED', { identity, name: recorder.displayName });
  }

  routes() {
    return {
      'GET /meetings/{m}/local-recording': ['participant', ({ meeting }) => ({
        recording: [...meeting.recorders.values()],
        permitted: [...meeting.permittedRecorders].map((canonicalId) => {
          const { identity, name } = meeting.members.get(canonicalId) ?? {};
          return { canonicalId, livekitIdentity: identity, displayName: name };
        }),
      })],
      'POST /meetings/{m}/local-recording/permissions': ['moderator', ({ meeting, body }) => {
        this.permit(meeting, meeting.memberCalled(textOf(body, 'targetCanonicalId')), true);
      }],
      'POST /meetings/{m}/local-recording/permissions/revoke': ['moderator', ({ meeting, body }) => {
        this.permit(meeting, { chatId: textOf(body, 'canonicalId') }, false);
      }],
      'POST /meetings/{m}/local-recording/start': ['participant', ({ meeting, member, body }) => this.#start(meeting, member, body)],
      'POST /meetings/{m}/local-recording/stop': ['participant', ({ meeting, member, body }) => {
        meeting.checkLive();
        checkOwn(member, body);
        this.stop(meeting, member.identity);
      }],
    };
  }
}

function checkOwn(member, body) {
  if (textOf(body, 'livekitIdentity') !== member.identity) throw new Refusal(403, 'This is not you.');
}
