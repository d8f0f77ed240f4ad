// The chat of a running meeting. Messages come and go on the realtime channel; REST has the history.
import { Refusal } from '../http.mjs';

export class Chat {
  #count = 0; // ids rise over all meetings
  #bookmarks = new Map(); // by chat id: a set of message ids

  constructor({ realtime, meetings, media, sessions, chatFiles }) {
    Object.assign(this, { realtime, sessions, chatFiles });
    // Clients begin a new history when a meeting starts again.
    meetings.on('started', (meeting) => this.#tell(meeting, 'MEETING_STARTED', 'Meeting started'));
    meetings.on('ended', (meeting) => this.#tell(meeting, 'MEETING_ENDED', 'Meeting ended'));
    const tellOf = (eventType, what) => (room, identity) => {
      const meeting = meetings.find(room);
      const member = meeting?.isRunning && meeting.memberByIdentity(identity);
      const wasAlwaysThere = member?.number === 0; // the first practice participant
      if (member && !wasAlwaysThere) this.#tell(meeting, eventType, `${member.name} ${what}`, member);
    };
    media.on('joined', tellOf('PARTICIPANT_JOINED', 'joined'));
    media.on('left', tellOf('PARTICIPANT_LEFT', 'left'));
    realtime.onSend('chat', (meeting, member, body) => this.say(meeting, member, body));
    realtime.onSend('chat/edit', (meeting, member, { messageId, content }) => {
      if (!content?.trim()) return;
      this.#change(meeting, member, messageId, 'EDIT', { content: content.trim(), editedAt: new Date().toISOString() });
    });
    realtime.onSend('chat/delete', (meeting, member, { messageId }) => {
      this.#change(meeting, member, messageId, 'DELETE', { content: '', attachments: [], deleted: true });
    });
    realtime.onSend('chat/read', (meeting, member, { lastReadMessageId }) => this.#read(meeting, member, lastReadMessageId));
  }

  #tell(meeting, eventType, content, { chatId, name = 'QARN Meeting' } = {}) {
    this.#add(meeting, { messageType: 'SYSTEM', eventType, senderChatId: chatId, senderName: name, content });
  }

  /** A message of a member, to all or to one (`recipientChatId`). What comes a second time is said only once. */
  say(meeting, member, { content, recipientChatId, clientMessageId, replyToId, contentType = 'TEXT', attachments }) {
    const isKnown = (message) => message.clientMessageId === clientMessageId && message.senderChatId === member.chatId;
    if (clientMessageId && meeting.messages.some(isKnown)) return;
    const text = typeof content === 'string' ? content.trim() : '';
    const files = this.chatFiles.attach(attachments);
    if (!(text || files.length) || !this.#maySay(meeting, member, recipientChatId)) return;
    const conversation = conversationOf({ senderChatId: member.chatId, recipientChatId });
    const original = replyToId && meeting.messages.find((message) => message.id === replyToId && conversationOf(message) === conversation);
    this.#add(meeting, {
      ...{ messageType: 'CHAT', senderChatId: member.chatId, senderName: member.name, content: text, contentType },
      ...{ recipientChatId, clientMessageId, mentions: mentionsIn(text), attachments: files },
      ...(original && { replyTo: preview(original) }),
    });
  }

  #maySay(meeting, member, recipientChatId) {
    const toModerator = recipientChatId && meeting.mayModerate(meeting.members.get(recipientChatId) ?? {});
    const allowed = {
      EVERYONE: true,
      GROUP_ONLY: !recipientChatId,
      HOSTS_ONLY: toModerator,
      NO_ONE: false,
    };
    return meeting.mayModerate(member) || allowed[meeting.plan.chatPermission];
  }

  /** A message with its place among all. */
  compose(meeting, details) {
    return { id: ++this.#count, meetingUuid: meeting.uuid, sentAt: new Date().toISOString(), ...details };
  }

  #add(meeting, details) {
    const message = this.compose(meeting, details);
    meeting.messages.push(message);
    this.#deliver(meeting, message);
  }

  #change(meeting, member, messageId, op, changes) {
    const message = meeting.messages.find(({ id }) => id === messageId);
    if (!message || message.deleted || message.messageType === 'SYSTEM') return;
    const mayDelete = op === 'DELETE' && !message.recipientChatId && meeting.mayModerate(member);
    if (message.senderChatId !== member.chatId && !mayDelete) return;
    this.#deliver(meeting, Object.assign(message, changes), op);
    if (op === 'DELETE') for (const { replyTo } of meeting.messages) if (replyTo?.id === messageId) Object.assign(replyTo, preview(message));
  }

  /** A message of a running meeting that `member` can see. */
  #get(meeting, member, id) {
    const message = this.sessions.messagesFor(member.chatId, meeting, this.sessions.running(meeting)).find((message) => String(message.id) === id);
    if (!message) throw new Refusal(404, 'This message is not there any more.');
    return message;
  }

  #pin({ meeting, member, params }, isPinned) {
    const message = this.#get(meeting, member, params.id);
    if (message.recipientChatId) throw new Refusal(409, 'Only messages to all can be pinned.');
    const pin = isPinned ? { pinnedAt: new Date().toISOString(), pinnedByName: member.name } : { pinnedAt: undefined, pinnedByName: undefined };
    this.#deliver(meeting, Object.assign(message, pin), isPinned ? 'PIN' : 'UNPIN');
  }

  #bookmark({ meeting, member, params }, isBookmarked) {
    const { id } = this.#get(meeting, member, params.id);
    const own = this.#bookmarks.get(member.chatId) ?? new Set();
    this.#bookmarks.set(member.chatId, own);
    if (isBookmarked) own.add(id);
    else own.delete(id);
  }

  #history({ meeting, member, query }) {
    const [sinceId, limit] = [Number(query.get('sinceId') ?? 0), Number(query.get('limit') ?? 200)];
    if (!(limit > 0)) throw new Refusal(400, '"limit" must be above 0.');
    const messages = this.sessions.messagesFor(member.chatId, meeting, this.sessions.running(meeting));
    const own = this.#bookmarks.get(member.chatId);
    return {
      messages: messages.filter(({ id }) => id > sinceId).slice(-limit).map((message) => ({ ...message, bookmarked: !!own?.has(message.id) })),
      readState: [...meeting.readers.values()],
    };
  }

  #deliver(meeting, message, op) {
    const body = { ...message, op };
    if (!message.recipientChatId) return this.realtime.publish(`/topic/meeting/${meeting.uuid}/chat`, body);
    for (const chatId of new Set([message.senderChatId, message.recipientChatId])) {
      this.realtime.publishTo(chatId, `/user/queue/meeting/${meeting.uuid}/chat`, body);
    }
  }

  #read(meeting, { chatId, name }, lastReadMessageId) {
    if (!Number.isInteger(lastReadMessageId) || lastReadMessageId <= (meeting.readers.get(chatId)?.lastReadMessageId ?? 0)) return;
    meeting.readers.set(chatId, { chatId, name, lastReadMessageId });
    const receipt = { op: 'RECEIPT', senderChatId: chatId, senderName: name, lastReadMessageId };
    this.realtime.publish(`/topic/meeting/${meeting.uuid}/chat`, receipt);
  }

  routes() {
    return {
      /** Of the running session, or of all that have been. */
      'GET /meetings/{m}/chat': ['reader', (call) => this.#history(call)],
      'POST /meetings/{m}/chat/{id}/pin': ['moderator', (call) => this.#pin(call, true)],
      'DELETE /meetings/{m}/chat/{id}/pin': ['moderator', (call) => this.#pin(call, false)],
      'POST /meetings/{m}/chat/{id}/bookmark': ['participant', (call) => this.#bookmark(call, true)],
      'DELETE /meetings/{m}/chat/{id}/bookmark': ['participant', (call) => this.#bookmark(call, false)],
    };
  }
}

/** The conversation that a message belongs to: two chat ids, or nothing if it is for everybody. */
const conversationOf = ({ senderChatId, recipientChatId }) => (recipientChatId ? [senderChatId, recipientChatId].sort().join() : '');

const preview = ({ id, senderName, content, contentType, deleted }) => ({ id, senderName, content, contentType, deleted });

/** Mentions are written as @[name](chat id). */
const mentionsIn = (text) => [...new Set([...text.matchAll(/@\[[^\]]*\]\(((?:u:|g:)[^)]+)\)/g)].map(([, chatId]) => chatId))];
