// What belongs to the signed-in user: name, picture, preferences, the account itself.
import { fileOf, Refusal, textOf } from '../http.mjs';
import { userResponse } from './accounts.mjs';

const DAY = 24 * 3600_000;
const MAX_PICTURE = 5_000_000;

/** Preferences as they are until the user changes them. Those without a value may be null. */
const SETTINGS = {
  timeZone: null,
  defaultMeetingDurationMinutes: 30,
  autoCopyInvitation: false,
  meetingReminders: true,
  incomingCallRing: true,
  defaultRequirePasscode: false,
  defaultWaitingRoom: false,
  waitingRoomScope: 'EVERYONE',
  defaultAuthenticatedOnly: false,
  defaultDialInEnabled: false,
  hideDialInNumbers: false,
  autoLockMinutes: null,
  autoRecord: false,
  recordingLocation: 'CLOUD',
  autoTranscript: false,
  retentionDays: null,
};
const TYPES = { timeZone: 'string', autoLockMinutes: 'number', retentionDays: 'number' };
const CHOICES = { waitingRoomScope: ['EVERYONE', 'EXTERNAL_ONLY'], recordingLocation: ['CLOUD', 'LOCAL'] };

export class Profile {
  #settings = new Map(); // by user

  constructor({ accounts, files }) {
    Object.assign(this, { accounts, files });
  }

  settingsOf(user) {
    return this.#settings.get(user) ?? SETTINGS;
  }

  #rename(user, body) {
    const names = { firstName: textOf(body, 'firstName'), lastName: textOf(body, 'lastName') };
    const errors = {};
    if (!names.firstName && !names.lastName) errors.firstName = 'Enter your name.';
    for (const [key, name] of Object.entries(names)) if (name.length > 50) errors[key] = 'Names have up to 50 letters.';
    const [message] = Object.values(errors);
    if (message) throw new Refusal(422, message, { errors });
    this.accounts.update(user, names);
  }

  #setPicture(user, file) {
    if (!file.type.startsWith('image/')) throw new Refusal(422, 'Choose a picture.');
    if (file.size > MAX_PICTURE) throw new Refusal(413, 'Choose a picture of up to 5 MB.');
    this.accounts.update(user, { profilePictureUrl: this.files.url(this.files.keep(file)) });
  }

  /** Preferences by name; those that are not named stay. */
  change(user, changes) {
    for (const [key, value] of Object.entries(changes)) {
      if (!(key in SETTINGS)) throw new Refusal(400, `There is no setting "${key}".`);
      const type = TYPES[key] ?? typeof SETTINGS[key];
      const fits = (value === null && SETTINGS[key] === null) || typeof value === type;
      if (!fits || CHOICES[key]?.includes(value) === false) throw new Refusal(422, `"${key}" cannot be ${value}.`);
    }
    this.#settings.set(user, { ...this.settingsOf(user), ...changes });
    return this.settingsOf(user);
  }

  /** For a while, people can ask the service to give it back. */
  #remove(user) {
    this.accounts.setActive(user, false);
    return { data: { purgeAfter: new Date(Date.now() + 30 * DAY).toISOString() } };
  }

  routes() {
    const view = (user) => ({ user: userResponse(user) });
    return {
      'GET /users/profile': ['user', ({ user }) => view(user)],
      'PUT /users/profile': ['user', ({ user, body }) => {
        this.#rename(user, body);
        return view(user);
      }],
      'POST /users/profile/avatar': ['user', async ({ user, body }) => {
        this.#setPicture(user, fileOf(body));
        return view(user);
      }],
      'DELETE /users/me': ['user', ({ user }) => this.#remove(user)],
      'GET /users/me/settings': ['user', ({ user }) => this.settingsOf(user)],
      'PUT /users/me/settings': ['user', ({ user, body }) => this.change(user, body)],
    };
  }
}
