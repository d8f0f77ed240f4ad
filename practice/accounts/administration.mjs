// What administrators do with the accounts of the organisation.
import { Refusal, textOf } from '../http.mjs';
import { fullName, userResponse } from './accounts.mjs';

const GRACE_DAYS = 30;
const ROLES = ['OWNER', 'ADMIN', 'MEMBER', 'USER'];

export class Administration {
  #invitations = []; // newest first: { id, name, email, invitedAt, token, revoked }

  constructor({ accounts, signIn, plan }) {
    Object.assign(this, { accounts, signIn, plan });
  }

  #invite(body) {
    const [name, email] = [textOf(body, 'name'), textOf(body, 'email')];
    if (this.accounts.find(email)) throw new Refusal(409, 'This person has an account already.');
    this.plan.check('tenant.hosts.max', this.accounts.users.size + 1);
    const token = this.signIn.invite(email);
    this.#invitations.unshift({ id: this.#invitations.length + 1, name, email, token, invitedAt: new Date().toISOString() });
  }

  #view = ({ token, revoked, ...invitation }) => ({ ...invitation, status: revoked ? 'REVOKED' : this.signIn.invitationStatus(token) });

  /** Accounts, and invitations, accepted ones too: these have `invitedAt`. */
  #hosts(query) {
    const [page, size] = [Number(query.get('page') ?? 0), Number(query.get('size') ?? 10)];
    const [wanted, status, from, to] = [(query.get('q') ?? '').toLowerCase(), query.get('status'), query.get('from'), query.get('to')];
    const users = [...this.accounts.users.values()].map((user) => ({ ...userResponse(user), name: fullName(user), status: user.isActive ? 'ACTIVE' : 'BLOCKED' }));
    const invitations = this.#invitations.map(this.#view);
    const fits = (host) => {
      const day = (host.invitedAt ?? host.createdAt).slice(0, 10);
      const isNamed = `${host.name} ${host.email}`.toLowerCase().includes(wanted);
      return isNamed && (!status || host.status === status) && (!from || day >= from) && (!to || day <= to);
    };
    const all = [...invitations, ...users].filter(fits);
    const counts = {
      totalHosts: users.length,
      activeHosts: users.filter(({ isActive }) => isActive).length,
      pendingInvitations: invitations.filter((invitation) => invitation.status === 'PENDING').length,
    };
    return { hosts: all.slice(page * size, (page + 1) * size), page, size, totalElements: all.length, totalPages: Math.ceil(all.length / size), ...counts };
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
      'GET /admin/users/invitations': ['administrator', () => ({ invitations: this.#invitations.map(this.#view) })],
      'DELETE /admin/users/invitations/{id}': onInvitation((invitation) => {
        invitation.revoked = true;
        this.signIn.invitations.redeem(invitation.token);
      }),
      'POST /admin/users/invitations/{id}/reinvite': onInvitation((invitation) => {
        if (this.#view(invitation).status === 'ACCEPTED') throw new Refusal(409, 'This invitation has been accepted.');
        Object.assign(invitation, { revoked: false, token: this.signIn.invite(invitation.email) });
      }),
    };
  }
}
