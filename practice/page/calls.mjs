// What only a practice server offers: looking at what it knows, and letting things go wrong.
// The page at /practice uses these calls, and so do tests. README.md lists them.
import { Refusal } from '../http.mjs';

export function practiceRoutes({ accounts, mailbox, signIn, traffic }) {
  const userOf = ({ user = 'anna' }) => {
    const found = accounts.find(user);
    if (!found) throw new Refusal(404, `Nobody is called ${user}.`);
    return found;
  };

  const table = {
    'GET mails': ({ to }) => ({ mails: mailbox.mails.filter((mail) => !to || mail.to === to) }),
    'GET log': ({ call }) => ({ log: traffic.log.filter((entry) => !call || entry.call === call) }),

    'POST invite': ({ email = 'guest@example.org' }) => signIn.invite(email),
    'POST portal-link': ({ user = 'petra' }) => ({ link: signIn.portalLink(userOf({ user })) }),
    'POST revoke': ({ user, code }) => accounts.endSessions(userOf({ user }), { code }),
    'POST disable': ({ user, disabled = true }) => accounts.setActive(userOf({ user }), !isTrue(disabled)),
    'POST rename': ({ user, firstName, lastName }) => accounts.update(userOf({ user }), { firstName, lastName }),
    'POST expire-codes': () => signIn.expireAll(),
    'POST expire-tokens': () => accounts.expireTokens(),
    'POST token-seconds': ({ seconds }) => {
      accounts.tokenSeconds = Number(seconds);
    },

    'POST rest/silence': ({ seconds = 10 }) => traffic.silence(Number(seconds)),
    'POST rest/fail': ({ status = 500, times = 1, ...failure }) =>
      traffic.fail({ ...failure, status: Number(status), times: Number(times) }),
  };
  // Parameters may come in the address or as JSON.
  return Object.fromEntries(
    Object.entries(table).map(([name, act]) => [
      name.replace(' ', ' /practice/'),
      ['anyone', ({ query, body }) => act({ ...Object.fromEntries(query), ...body })],
    ]),
  );
}

const isTrue = (value) => value === true || value === 'true' || value === '1';
