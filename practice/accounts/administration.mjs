// What administrators do with the accounts of the organisation.
import { Refusal, textOf } from '../http.mjs';
import { fullName, userResponse } from './accounts.mjs';

const GRACE_DAYS = 30;
const ROLES = ['OWNER', 'ADMIN', 'MEMBER', 'USER'];

export class Administration {
  #invitations = []; // newest first: { id, name, email, status, invitedAt }

  constructor({ accounts, signIn, plan }) {
    Object.assign(this, { accounts, signIn, plan });
  }

  #invite(body) {
    const invitation = { id: this.#invitations.length + 1, name: textOf(body, 'name'), email: textOf(body, 'email'), status: 'PENDING' };
    if (this.accounts.find(invitation.email)) throw new Refusal(409, 'This person has an account already.');
    this.plan.check('tenant.hosts.max', this.accounts.users.size + 1);
    this.signIn.invite(invitation.email);
    this.#invitations.unshift({ ...invitation, invitedAt: new Date().toISOString() });
  }

  #hosts(query) {
    const [page, size] = [Number(query.get('page') ?? 0), Number(query.get('size') ?? 10)];
    const [wanted, status] = [(query.get('q') ?? '').toLowerCase(), query.get('status')];
    const users = [...this.accounts.users.values()].map((user) => ({ ...userResponse(user), name: fullName(user), status: user.isActive ? 'ACTIVE' : 'BLOCKED' }));
    const all = [...users, ...this.#invitations].filter((host) => `${host.name} ${host.email}`.toLowerCase().includes(wanted) && (!status || host.status === status));
    return { hosts: all.slice(page * size, (page + 1) * size), page, size, totalElements: all.length, totalPages: Math.ceil(all.length / size) };
  }

  routes() {
    const find = (list, { id }) => {
      const found = list.find((entry) => String(entry.id) === id);
      if (!found) throw new Refusal(404, 'This person is not there any more.');
      return found;
    };
    const onUser = (act) => ['administrator', (call) => act(find([...this.accounts.users.values()], call.params), call.body)];
    const onInvitation = (act) => ['administrator', ({ params }) => act(find(this.#invitations, params))];
    return {
      'GET /admin/hosts': ['administrator', ({ query }) => this.#hosts(query)],
      'GET /admin/users': ['administrator', ({ query }) => {
        const fits = (user) => `${fullName(user)} ${user.email}`.toLowerCase().includes((query.get('q') ?? '').toLowerCase());
        return { users: [...this.accounts.users.values()].filter(fits).map(userResponse) };
      }],
      'PUT /admin/users/{id}/active': onUser((user, { active }) => this.accounts.setActive(user, active === true)),
      'PUT /admin/users/{id}/role': onUser((user, { role }) => {
        if (!ROLES.includes(role)) throw new Refusal(422, `There is no role "${role}".`);
        this.accounts.update(user, { role });
      }),
      'PUT /admin/users/{id}/name': onUser((user, body) => {
        const [firstName, ...rest] = textOf(body, 'name').split(/\s+/);
        if (!firstName) throw new Refusal(422, 'Enter a name.');
        this.accounts.update(user, { firstName, lastName: rest.join(' ') });
      }),
      'POST /admin/users/{id}/password-reset': onUser((user) => this.signIn.sendResetLink(user)),
      'DELETE /admin/users/{id}': onUser((user) => {
        this.accounts.setActive(user, false);
        return { graceDays: GRACE_DAYS };
      }),
      'POST /admin/users/invite': ['administrator', ({ body }) => this.#invite(body)],
      'GET /admin/users/invitations': ['administrator', () => ({ invitations: this.#invitations })],
      'DELETE /admin/users/invitations/{id}': onInvitation((invitation) => {
        invitation.status = 'REVOKED';
      }),
      'POST /admin/users/invitations/{id}/reinvite': onInvitation((invitation) => {
        invitation.status = 'PENDING';
        this.signIn.invite(invitation.email);
      }),
    };
  }
}
