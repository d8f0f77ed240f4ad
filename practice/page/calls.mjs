// What only a practice server offers: looking at what it knows, and letting things go wrong.
// The page at /practice uses these calls, and so do tests. README.md lists them.
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { userResponse } from '../accounts/accounts.mjs';
import { Refusal, Reply } from '../http.mjs';
import { Fill, strokeOf } from './fill.mjs';
import { escapeHtml, page } from './layout.mjs';

const PAGE = readFileSync(new URL('practice.html', import.meta.url), 'utf8');
const PICTURE = readFileSync(new URL('../../app/assets/brand/app_icon.png', import.meta.url));

export const pages = {
  'GET /': ['anyone', () => new Reply(302, { Location: '/practice' })],
  'GET /practice': ['anyone', () => page('Practice server', PAGE)],
  'GET /practice/picture': ['anyone', () => new Reply(200, { 'Content-Type': 'image/png' }, PICTURE)],
  'GET /terms': ['anyone', () => page('Terms', '<h1>Terms and Conditions</h1><p>This is for practice. Everything is forgotten in the end.</p>')],
  'GET /privacy-policy': ['anyone', () => page('Privacy', '<h1>Privacy Policy</h1><p>What you enter stays on this machine.</p>')],
  /** The page of an invitation that is opened in a browser. */
  'GET /join/{id}': ['anyone', ({ params, query }) => {
    const link = `zunaro://join/${encodeURIComponent(params.id)}${query.size ? `?${query}` : ''}`;
    return page('Join the meeting', `<h1>Join the meeting</h1><p><a class="button" href="${escapeHtml(link)}">Open QARN Meeting</a></p>`);
  }],
};

export function practiceRoutes(service) {
  const { accounts, mailbox, signIn, meetings, realtime, media, running, localRecording, waitingRoom, rings, sharedMedia, chat, chatFiles, files, traffic } = service;
  const fill = new Fill(service);
  let endOutage = () => {}; // of the media server

  const userOf = ({ user = 'anna' }) => {
    const found = accounts.find(user);
    if (!found) throw new Refusal(404, `Nobody is called ${user}.`);
    return found;
  };
  const meetingOf = ({ meeting = 'stand-up' }) => meetings.get(meeting);
  /** Finds a member of a meeting by user name, identity or displayed name. */
  const memberOf = ({ meeting, user = 'anna' }) => {
    const { members } = meetingOf({ meeting });
    const isMeant = (member) => [member.identity, member.name, member.user?.username, member.user?.email].includes(user);
    const found = [...members.values()].find(isMeant);
    if (!found) throw new Refusal(404, `${user} is not in the meeting.`);
    return found;
  };
  /** A call about one member. */
  const member = (act) => (p) => act(meetingOf(p), memberOf(p), p);

  const table = {
    // Accounts
    'GET accounts': () => ({ accounts: [...accounts.users.values()].map(userResponse) }),
    'GET mails': ({ to }) => ({ mails: mailbox.mails.filter((mail) => !to || mail.to === to) }),
    'POST account': ({ username, ...details }) => ({
      user: userResponse(accounts.add({ username, password: 'practice', email: `${username}@example.org`, ...details })),
    }),
    'POST invite': ({ email = 'guest@example.org' }) => signIn.invite(email),
    'POST portal-link': ({ user = 'petra' }) => ({ link: signIn.portalLink(userOf({ user })) }),
    'POST revoke': ({ user, code }) => accounts.endSessions(userOf({ user }), { code }),
    'POST disable': ({ user, disabled }) => accounts.setActive(userOf({ user }), !isOn(disabled)),
    'POST rename': ({ user, firstName, lastName }) => accounts.update(userOf({ user }), { firstName, lastName }),
    'POST settings': ({ user, ...changes }) => service.profile.change(userOf({ user }), changes),
    'POST expire-codes': () => signIn.expireAll(),
    'POST expire-tokens': () => accounts.expireTokens(),
    'POST token-seconds': ({ seconds }) => {
      accounts.tokenSeconds = number(seconds);
    },
    'POST fill': ({ user, meeting, contacts = 0, pastMeetings = 0, messages = 0, strokes = 0 }) => {
      fill.addContacts(userOf({ user }), number(contacts));
      fill.addPastMeetings(userOf({ user }), number(pastMeetings));
      if (number(messages)) fill.addMessages(meetingOf({ meeting }), number(messages));
      if (number(strokes)) fill.addStrokes(meetingOf({ meeting }), number(strokes));
    },

    // REST
    'POST reset': () => service.reset(),
    'GET log': ({ call }) => ({ log: traffic.log.filter((entry) => !call || entry.call === call) }),
    'POST rest/silence': ({ seconds = 10 }) => traffic.silence(number(seconds)),
    'POST rest/delay': ({ seconds = 0.4 }) => {
      traffic.delay = number(seconds);
    },
    'POST rest/break-off': ({ call, seconds = 0 }) => traffic.breakOff(call, number(seconds)),
    'POST rest/fail': ({ status = 500, times = 1, ...failure }) =>
      traffic.fail({ ...failure, status: number(status), times: number(times) }),
    'POST files/delay': ({ seconds = 2 }) => {
      files.delay = number(seconds);
    },
    /** The call itself is answered first. */
    'POST off': ({ seconds = 10 }) => {
      setTimeout(() => service.goAway(number(seconds)), 50);
    },

    // Realtime channel
    'GET realtime': () => ({
      connections: [...realtime.connections].map((connection) => connection.describe()),
      frames: realtime.frames,
    }),
    'POST realtime/publish': ({ destination, body, user }) => {
      const chatId = user && `u:${userOf({ user }).id}`;
      realtime.publish(destination, body, (connection) => !chatId || connection.chatId === chatId);
    },
    'POST realtime/drop': ({ seconds = 0, user }) => {
      const chatId = user && `u:${userOf({ user }).id}`;
      realtime.drop(number(seconds), (connection) => !chatId || connection.chatId === chatId);
    },
    'POST realtime/silence': ({ seconds = 10 }) => realtime.silence(number(seconds)),

    // Meetings
    'GET meetings': () => ({ meetings: [...meetings.all.values()].map(describeMeeting) }),
    'POST meeting/start': (p) => meetings.start(meetingOf(p)),
    'POST meeting/end': ({ reason, ...p }) => meetings.end(meetingOf(p), reason),
    'POST meeting/end-after': ({ seconds, reason, ...p }) => running.endAfter(meetingOf(p), number(seconds ?? 0), reason),
    'POST meeting/expire-link': (p) => {
      meetingOf(p).linkExpired = true;
    },
    'POST meeting/require-sign-in': ({ on, ...p }) => {
      meetingOf(p).signInRequired = isOn(on);
    },
    'POST meeting/policy': ({ meeting, ...policy }) =>
      running.setPolicy(meetingOf({ meeting }), Object.fromEntries(Object.entries(policy).map(([key, on]) => [key, isOn(on)]))),
    'POST meeting/chat': ({ permission, ...p }) => running.setChatPermission(meetingOf(p), permission),
    'POST meeting/people': ({ count = 1, phone = false, ...p }) => {
      for (let i = 0; i < number(count); i++) running.addPerson(meetingOf(p), isOn(phone));
    },
    'POST meeting/mute-all': (p) => running.muteAll(meetingOf(p)),
    'POST meeting/restart': (p) => {
      meetings.end(meetingOf(p));
      meetings.start(meetingOf(p));
    },
    'POST waiting-room': ({ seconds }) => {
      waitingRoom.admitAfterSeconds = number(seconds);
    },
    'POST waiting-room/knock': ({ name = 'Noor Aziz', phone = false, ...p }) =>
      waitingRoom.knock(meetingOf(p), { chatId: `${isOn(phone) ? 'p' : 'g'}:${randomUUID()}`, name }),
    'POST waiting-room/decide': ({ admitted, ...p }) => {
      for (const key of [...meetingOf(p).waiting.keys()]) waitingRoom.decide(meetingOf(p), key, isOn(admitted));
    },
    'POST video': async ({ video, title, state, seconds, ...p }) =>
      sharedMedia.direct(meetingOf(p), {
        ...(video && { provider: 'youtube', sourceId: video }),
        ...(video === 'film' && { provider: 'file', sourceId: await sharedMedia.film() }),
        ...(video === 'none' && { provider: 'none' }),
        ...(title && { title }),
        ...(state && { state }),
        ...(seconds !== undefined && { positionMs: 1000 * number(seconds) }),
      }),
    'POST whiteboard': ({ on, ...p }) =>
      service.whiteboards.show(meetingOf(p), isOn(on) ? { state: 'open', boardUuid: randomUUID() } : { state: 'closed' }),
    'POST ring': ({ automatic = false, ...p }) =>
      rings.call(meetingOf(p), meetingOf(p).host, userOf(p), isOn(automatic) ? 'AUTO_START' : 'MEETING'),
    'POST limit': ({ metricKey, limit }) => {
      service.plan.limits[metricKey] = number(limit);
    },
    'POST dial-in-numbers': ({ numbers = '' }) => {
      service.published.dialInNumbers = numbers.split(',').filter(Boolean);
    },
    'POST feature': ({ feature, on }) => service.plan.include(feature, isOn(on)),

    // Who is in a meeting
    'POST member/mute': member((meeting, who, { source, muted }) => running.mute(meeting, who, source, isOn(muted))),
    'POST member/remove': member((meeting, who) => running.remove(meeting, who)),
    'POST member/rights': member((meeting, who, { sources = '' }) => {
      const canPublishSources = sources.split(',').filter(Boolean);
      media.order('permit', meeting.uuid, who.identity, { canPublish: canPublishSources.length > 0, canPublishSources });
    }),
    'POST member/drop': member((meeting, who, { forget, seconds = 0, unnoticed = 0, slow = 0 }) =>
      media.order('drop', meeting.uuid, who.identity, isOn(forget ?? false), number(seconds), number(unnoticed), number(slow))),
    'POST member/thin-line': member((meeting, who, { on }) => media.order('thin', meeting.uuid, who.identity, isOn(on))),
    'POST member/starve': member((meeting, who) => media.order('starve', meeting.uuid, who.identity)),
    'POST member/lose': member((meeting, who) => media.order('lose', meeting.uuid, who.identity)),
    'POST member/share': member((meeting, who, { on }) => media.order('share', meeting.uuid, who.identity, isOn(on))),
    'POST member/co-host': member((meeting, who, { on }) => running.setCoHost(meeting, who, isOn(on))),
    'POST member/may-record': member((meeting, who, { on }) => localRecording.permit(meeting, who, isOn(on))),
    'POST member/react': member((meeting, who, { emoji = '👏' }) =>
      media.order('say', meeting.uuid, who.identity, 'reaction', { t: 'rx', e: emoji })),
    'POST member/draw': member((meeting, who, { count = 1 }) => {
      for (let i = 0; i < number(count); i++) media.order('say', meeting.uuid, who.identity, 'wb', { ...strokeOf(who.identity, i), k: 0, l: true });
    }),
    'POST member/send': member((meeting, who, { topic = 'wb', bytes = '' }) =>
      media.order('send', meeting.uuid, who.identity, topic, Buffer.from(bytes, 'hex'))),
    'POST member/ask': member((meeting, who, { to, source = 'microphone', id }) => {
      const request = { t: 'req', k: source === 'camera' ? 'video' : 'audio', id };
      media.order('say', meeting.uuid, who.identity, 'request', request, [memberOf({ meeting: meeting.uuid, user: to }).identity]);
    }),
    'POST member/hand': member((meeting, who, { up }) => running.raiseHand(meeting, who, isOn(up))),
    'POST member/say': member(async (meeting, who, { file, text = file ? '' : 'Hello', to }) => {
      const recipientChatId = to && memberOf({ meeting: meeting.uuid, user: to }).chatId;
      const sent = file && { attachments: [await chatFiles.sample(file)], contentType: file === 'photo' ? 'IMAGE' : 'FILE' };
      chat.say(meeting, who, { content: text, recipientChatId, ...sent });
    }),

    // Media server
    'POST media/silence': ({ seconds = 10 }) => media.silence(number(seconds)),
    'POST media/restart': async ({ seconds = 0 }) => {
      if (!(await media.kill())) return endOutage();
      const pause = new AbortController();
      const back = sleep(1000 * number(seconds), null, { signal: pause.signal }).catch(() => {}).then(() => media.start());
      endOutage = () => (pause.abort(), back);
      if (!number(seconds)) await back;
    },
  };
  // Parameters come in the address or as JSON.
  return Object.fromEntries(
    Object.entries(table).map(([name, act]) => [
      name.replace(' ', ' /practice/'),
      ['anyone', ({ query, body }) => act({ ...Object.fromEntries(query), ...body })],
    ]),
  );
}

/** A missing parameter means yes. */
const isOn = (value = true) => value === true || value === 'true' || value === '1';

function number(value) {
  const result = Number(value);
  if (!(result >= 0)) throw new Refusal(400, `${value} is not a number.`);
  return result;
}

const describeMeeting = (meeting) => ({
  id: meeting.uuid,
  title: meeting.plan.title,
  status: meeting.status,
  host: meeting.host.username,
  dialIn: meeting.plan.dialInEnabled,
  present: [...meeting.present.keys()].map((identity) => {
    const { name, isPractice = false } = meeting.memberByIdentity(identity) ?? {};
    return { identity, name, isPractice };
  }),
  waiting: [...meeting.waiting].map(([key, { name }]) => ({ key, name })),
});
