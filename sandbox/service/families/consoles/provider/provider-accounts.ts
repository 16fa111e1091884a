/*
 * Lists, creates, changes and deletes the accounts of the platform's staff, which live in the same
 * table as the clients' users. Any staff member may read the list, while changes need a system
 * owner. A request's fields are checked and its password hashed first; then the row, its sessions
 * and the audit entry are handled in one group. System owners cannot take away their own access,
 * role or account here.
 */
import type { Context } from 'hono';
import type { ProviderUser } from '../../../../../src/shared/requests/service/consoles/provider';
import { isOperator, type UserRow } from '../../../accounts';
import { noteProviderWork } from '../../../provider-audit';
import { bodyFields } from '../../../request-body';
import { hashSecret } from '../../../secrets';
import { type Family, newRoutes, type RequestContext, type Service } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';
import type { Fields } from '../../../store/records';
import { checkedPassword } from '../../accounts/passwords';
import { endConsoleSessions } from '../operator-session';
import { requireProvider, requireSystemOwner } from './provider-access';

/**
 * Serves both as the filter of the list and as the roles that a request may assign.
 */
const ROLES = ['admin_operation_provider', 'admin_it_provider'];

type StaffRow = UserRow & Pick<ProviderUser, 'employee_number'>;

/** The accounts of the platform's own staff. */
export const providerAccounts: Family = service => {
  const { records } = service;
  const named = (c: Context<RequestContext>) => {
    // A client's user gives the same "not found" as a missing id, so these routes cannot change or
    // delete one.
    const user = records.get<StaffRow>('users', Number(c.req.param('id')));
    if (!user || !isOperator(user)) throw notFound('This administrator');
    return user;
  };
  const note = (c: Context<RequestContext>, action: string, entity_id: number) =>
    noteProviderWork(service, c.var.account.user, { action, entity_type: 'provider_user', entity_id });
  return newRoutes()
    .get('/api/provider-users', c => {
      requireProvider(c.var.account);
      return { data: records.list<StaffRow>('users', { where: { role: ROLES } }).map(shown) };
    })
    .post('/api/provider-users', async c => {
      requireSystemOwner(c.var.account);
      const body = await bodyFields(c);
      const email = String(body.email ?? '')
        .trim()
        .toLowerCase();
      if (!/^\S+@\S+\.\S+$/.test(email)) throw new ServiceError(422, 'INVALID_EMAIL', 'Enter an email address.');
      // Looks through all users and not just the staff, since clients sign in with an email
      // address too. The address was lowercased above, so a different spelling does not slip past
      // the comparison.
      if (records.first('users', { where: { email } }))
        throw new ServiceError(422, 'EMAIL_TAKEN', 'Somebody else signs in with this email address.');
      const given = fieldsOf(body);
      // fieldsOf checks just what was sent, so a new account has to be asked for its name and role
      // here.
      if (!given.name || !given.role) throw new ServiceError(422, 'MISSING_FIELD', 'Enter a name and choose a role.');
      // Hashing has to be awaited, so it is done before the synchronous callback below.
      const fields = { ...given, email, password_hash: await hashSecret(checkedPassword(body.password)) };
      const data = records.together(() => {
        // Whoever gets the account chooses a password of their own with the first sign-in.
        const { company_id } = c.var.account.user;
        // These are starting values: the request's fields are spread after them, so active: false
        // in the body wins.
        const first = { active: true, pos_pin_hash: null, company_id, password_change_required: true };
        const user = records.create<StaffRow>('users', { ...first, ...fields });
        note(c, 'provider_user_created', user.id);
        return user;
      });
      c.status(201);
      return { data: shown(data) };
    })
    .patch('/api/provider-users/:id{\\d+}', async c => {
      requireSystemOwner(c.var.account);
      const body = await bodyFields(c);
      const user = named(c);
      const fields = fieldsOf(body);
      // Sending one's own role unchanged is fine, and a missing role counts as unchanged. Only a
      // different role or active: false is refused.
      if (user.id === c.var.account.user.id && (fields.active === false || (fields.role ?? user.role) !== user.role))
        throw new ServiceError(422, 'OWN_ACCOUNT', 'Another system owner has to change your role or access.');
      // An empty password means that the old one stays.
      const password_hash = body.password ? await hashSecret(checkedPassword(body.password)) : undefined;
      const data = records.together(() => {
        // A new password or withdrawn access ends the sessions; a new phone number leaves them
        // alone. Owners who change their own password are signed out as well.
        if (password_hash || fields.active === false) endSessions(service, user.id);
        note(c, 'provider_user_updated', user.id);
        return records.change('users', user, { ...fields, ...(password_hash && { password_hash }) });
      });
      return { data: shown(data) };
    })
    .delete('/api/provider-users/:id{\\d+}', c => {
      requireSystemOwner(c.var.account);
      const user = named(c);
      if (user.id === c.var.account.user.id) throw new ServiceError(422, 'OWN_ACCOUNT', 'You cannot delete yourself.');
      records.together(() => {
        endSessions(service, user.id);
        records.remove('users', user);
        note(c, 'provider_user_deleted', user.id);
      });
      return c.body(null, 204);
    });
};

/**
 * Picks the fields one by one, which keeps the password hash out of every answer.
 */
function shown({ id, name, email, phone, role, active = true, employee_number }: StaffRow): ProviderUser {
  return { id, name, email, phone, role, active, employee_number };
}

/**
 * Returns just the fields that the body names, so a PATCH leaves the others as they were. A blank
 * phone or employee number becomes null and clears the stored one, but a blank name is refused.
 */
function fieldsOf(body: Fields): Fields {
  const fields: Fields = {};
  for (const name of ['name', 'phone', 'employee_number'])
    if (name in body) fields[name] = String(body[name] ?? '').trim() || null;
  if ('name' in body && !fields.name) throw new ServiceError(422, 'MISSING_FIELD', 'Enter a name.');
  // Accepts the ways in which forms and JSON say yes; anything else, "yes" included, switches the
  // account off.
  if ('active' in body) fields.active = [true, 1, '1', 'true', 'on'].includes(body.active as string);
  if ('role' in body) {
    if (!ROLES.includes(String(body.role))) throw new ServiceError(422, 'INVALID_ROLE', 'Choose a provider role.');
    fields.role = body.role;
  }
  return fields;
}

/**
 * Back office sign-ins and console sessions are kept apart, so both have to be ended.
 */
function endSessions(service: Service, userId: number): void {
  service.accounts.signIns.endAllOf(userId);
  endConsoleSessions(service, userId);
}
