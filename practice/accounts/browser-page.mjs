// Stands in for the page of the identity provider, where people sign in with their browser.
// It takes the parameters of an OAuth authorization request (RFC 6749, RFC 7636).
import { Refusal, Reply } from '../http.mjs';
import { escapeHtml, page } from '../page/layout.mjs';

/** What may come back to the client, by the button pressed. */
const CHOICES = {
  accept: { label: 'Continue', answer: ({ code, state }) => ({ code, state }) },
  decline: { label: 'Cancel', answer: ({ state }) => ({ error: 'access_denied', state }) },
  error: { label: 'Another error', answer: ({ state }) => ({ error: 'temporarily_unavailable', state }) },
  'wrong-state': { label: 'Wrong state', answer: ({ code }) => ({ code, state: 'wrong' }) },
  'bad-code': { label: 'Bad code', answer: ({ state }) => ({ code: 'bad', state }) },
};

/** `&choice=accept` in the address presses a button without a person; `&user=ben` is another account than Anna's. */
export const browserPageRoutes = ({ accounts, signIn }) => ({
  'GET /practice/browser-sign-in': ['anyone', ({ query }) => {
    const redirectUri = query.get('redirect_uri') ?? '';
    // Codes are given to programs on this machine only.
    if (!/^http:\/\/(localhost|127\.0\.0\.1):\d+\/?$/.test(redirectUri)) throw new Refusal(400, 'redirect_uri is not allowed.');
    if (query.get('response_type') !== 'code' || query.get('code_challenge_method') !== 'S256') {
      throw new Refusal(400, 'An authorization code with S256 must be asked for.');
    }
    const user = accounts.find(query.get('user') ?? 'anna');
    const choice = CHOICES[query.get('choice')];
    if (!choice) return choicePage(user, query);
    const code = signIn.browserCodes.issue({ user, redirectUri, challenge: query.get('code_challenge') });
    const answer = new URLSearchParams(choice.answer({ code, state: query.get('state') ?? '' }));
    return new Reply(302, { Location: `${redirectUri}?${answer}` });
  }],
});

function choicePage(user, query) {
  const button = ([choice, { label }]) =>
    `<a class="button" href="?${escapeHtml(new URLSearchParams([...query, ['choice', choice]]))}">${label}</a>`;
  const [accept, decline, ...troubles] = Object.entries(CHOICES).map(button);
  return page(
    'Sign in',
    `<h1>Sign in to QARN Meeting</h1><p>as ${escapeHtml(user.email)}</p><p>${accept}${decline}</p>` +
      `<p class="quiet">Or let something go wrong:</p><p>${troubles.join('')}</p>`,
  );
}
