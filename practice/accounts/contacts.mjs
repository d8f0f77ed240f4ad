// The address book of each user, and the directory of all.
import { Refusal, textOf } from '../http.mjs';
import { fullName, userResponse } from './accounts.mjs';
import { isAddress } from './mail.mjs';

const FOUND = 20;

export class Contacts {
  #count = 0;
  #all = []; // { id, owner, contactName, contactEmail, contactUserId }

  constructor({ accounts }) {
    this.accounts = accounts;
  }

  add(owner, contactName, contactEmail, contactUserId) {
    const contact = { id: ++this.#count, owner, contactUserId };
    this.#change(contact, contactName, contactEmail);
    this.#all.push(contact);
    return contact;
  }

  #change(contact, contactName, contactEmail) {
    if (!contactName) throw new Refusal(422, 'Enter a name.');
    if (!isAddress(contactEmail)) throw new Refusal(422, 'Enter an e-mail address.');
    const isSame = (other) => other.contactEmail.toLowerCase() === contactEmail.toLowerCase();
    if (this.#of(contact.owner).some((other) => other !== contact && isSame(other))) {
      throw new Refusal(409, 'This address is in your contacts already.');
    }
    Object.assign(contact, { contactName, contactEmail });
  }

  #of(user) {
    return this.#all.filter(({ owner }) => owner === user);
  }

  #get(user, id) {
    const contact = this.#of(user).find((contact) => String(contact.id) === id);
    if (!contact) throw new Refusal(404, 'This contact is not there any more.');
    return contact;
  }

  /** A contact can be called if they have an account: the one they were added with, else the one with their address. */
  #view({ owner, ...contact }) {
    const user = this.accounts.users.get(contact.contactUserId) ?? this.accounts.find(contact.contactEmail);
    return { ...contact, contactUserId: user?.id, registered: !!user, profilePictureUrl: user?.profilePictureUrl };
  }

  #search(me, text) {
    const wanted = text.trim().toLowerCase();
    if (wanted.length < 2) return [];
    const fits = (user) => [fullName(user), user.username, user.email].some((name) => name.toLowerCase().includes(wanted));
    const others = [...this.accounts.users.values()].filter((user) => user !== me && user.isActive && fits(user));
    return others.slice(0, FOUND).map(userResponse);
  }

  routes() {
    const namesIn = (body) => [textOf(body, 'contactName'), textOf(body, 'contactEmail')];
    return {
      'GET /users/me/contacts': ['user', ({ user }) => ({ contacts: this.#of(user).map((contact) => this.#view(contact)) })],
      'POST /users/me/contacts': ['user', ({ user, body }) => ({ contact: this.#view(this.add(user, ...namesIn(body), body.contactUserId)) })],
      'PUT /users/me/contacts/{id}': ['user', ({ user, params, body }) => {
        const contact = this.#get(user, params.id);
        this.#change(contact, ...namesIn(body));
        return { contact: this.#view(contact) };
      }],
      'DELETE /users/me/contacts/{id}': ['user', ({ user, params }) => {
        this.#all.splice(this.#all.indexOf(this.#get(user, params.id)), 1);
      }],
      'GET /users/search': ['user', ({ user, query }) => ({ users: this.#search(user, query.get('q') ?? '') })],
    };
  }
}
