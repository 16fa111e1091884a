/*
 * Serves the routes that list, add, change and delete a company's people, and one that offers its
 * roles for choice. Each route asks for its right first and then keeps to the company that
 * companyFor gives. Sent fields pass through userFields, which checks them and turns password and
 * PIN into hashes, then through the checks on rank and outlets, before records writes them. Owners
 * and operators, told by isLead, skip the outlet rules; others are held to the outlets they share
 * with the person. Replies about a person go through shownUser, which takes the hashes out.
 */
import { randomInt } from 'node:crypto';
import type { Context } from 'hono';
import type { Employee } from '../../../../src/shared/records';
import type { ReplyTo } from '../../../../src/shared/requests/service';
import { companyFor, requireRight, requireStore } from '../../access';
import { type Account, isOperator, publicIdOf, type UserRow } from '../../accounts';
import type { Row } from '../../demo/demo-business';
import { bodyFields, queryOf } from '../../request-body';
import { requireDeletable } from '../../rows/deletions';
import { hashSecret } from '../../secrets';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';

type Call = Context<RequestContext>;
type RoleRow = Row & Pick<ReplyTo<'GET /api/users/role-options'>['data'][number], 'name' | 'active'>;

/** The accounts of a company's people. Their secrets are kept as hashes and never shown. */
export const people: Family = service => {
  const { records } = service;
  // Finds the person that a change or a deletion names. An operator or somebody of another company
  // gets the same answer as an unknown id, so the reply doesn't tell that the account exists.
  // Somebody of the same company without a shared outlet gets a 403 instead.
  const ownUser = (c: Call) => {
    const user = records.get<UserRow>('users', Number(c.req.param('id')));
    if (!user || isOperator(user) || user.company_id !== companyFor(c.var.account, user.company_id))
      throw notFound('This person');
    if (!isColleague(c.var.account, user)) throw worksElsewhere();
    return user;
  };
  return newRoutes()
    .get('/api/users', c => {
      requireRight(c.var.account, 'users', 'read');
      const company = companyFor(c.var.account, queryOf(c).company_id);
      const users = records.list<UserRow>('users', { company }).filter(user => !isOperator(user));
      return { data: users.filter(user => isColleague(c.var.account, user)).map(shownUser) };
    })
    .get('/api/users/role-options', c => {
      requireRight(c.var.account, 'users', 'read');
      const roles = records.list<RoleRow>('roles', { company: companyFor(c.var.account, queryOf(c).company_id) });
      return { data: roles.map(({ id, name, active }) => ({ id, name, active })) };
    })
    .post('/api/users', async c => {
      requireRight(c.var.account, 'users', 'create');
      const fields = await userFields(service, await bodyFields(c));
      if (fields.role === 'admin_store') requireLead(c.var.account);
      fields.store_ids = givenOutlets(c.var.account, fields.store_ids);
      if (!fields.password_hash) throw new ServiceError(422, 'PASSWORD_REQUIRED', 'Choose a password.');
      const company_id = companyFor(c.var.account, queryOf(c).company_id);
      const made = await madePin(fields);
      const account = { ...fields, ...made.kept, company_id };
      // The match needs company, email and role, so it waits until all three are settled. Who is
      // found keeps the old id, and sign-ins from before the deletion end first, or an old device
      // could still be signed in.
      const before = formerUser(service, account);
      if (before) service.accounts.signIns.endAllOf(before.id);
      const data = shownUser(before ? records.change('users', before, account) : records.create('users', account));
      c.status(201);
      return { data, ...made.told };
    })
    .patch('/api/users/:id{\\d+}', async c => {
      requireRight(c.var.account, 'users', 'update');
      const user = ownUser(c);
      const fields = await userFields(service, await bodyFields(c), user.id);
      if (fields.role !== undefined && fields.role !== user.role)
        throw new ServiceError(422, 'ROLE_FIXED', 'The base responsibility of an account stays as it is.');
      // Whoever changes an owner's address or PIN could sign in as the owner.
      if (fields.password_hash || user.role === 'admin_store') requireLead(c.var.account);
      // If active isn't sent, the stored value stands in, and a row without one counts as active.
      // So a save that leaves the switch alone isn't taken for switching.
      const { active = user.active ?? true } = fields;
      // Who is switched off can work nowhere.
      const isSwitched = Boolean(active) !== Boolean(user.active ?? true);
      if (isSwitched || hasNewAddress(user, fields)) requireNowhereElse(c.var.account, user);
      // Outlets that weren't sent must stay as they are. Without this condition, an owner's save
      // of a mere name would yield an empty list, which means all outlets.
      if ('store_ids' in fields) fields.store_ids = givenOutlets(c.var.account, fields.store_ids, user);
      // Whoever knew the old password is out, on every device.
      if (fields.password_hash) service.accounts.signIns.endAllOf(user.id);
      // A stored hash and a newly sent one both count as having a PIN, so made.kept can't
      // overwrite the one just chosen.
      const made = await madePin({ ...user, ...fields });
      return { data: shownUser(records.change('users', user, { ...fields, ...made.kept })), ...made.told };
    })
    .delete('/api/users/:id{\\d+}', c => {
      requireRight(c.var.account, 'users', 'delete');
      const user = ownUser(c);
      if (user.role === 'admin_store') requireLead(c.var.account);
      requireNowhereElse(c.var.account, user);
      if (user.id === c.var.account.user.id) throw new ServiceError(422, 'OWN_ACCOUNT', 'You cannot delete yourself.');
      requireDeletable(service, 'users', user);
      records.remove('users', user);
      return c.body(null, 204);
    });
};

/** Who was deleted and comes back is the same person: a tablet may still hold sales that nobody else can send. */
function formerUser({ records }: Service, { company_id, email, role }: Partial<UserRow>): UserRow | undefined {
  // The old details don't come along, just these three columns. If several deleted rows match, the
  // highest id wins.
  const sql = `SELECT id, update_time, body ->> 'create_time' AS create_time FROM users
    WHERE delete_time IS NOT NULL AND company_id = @company_id AND body ->> 'email' = @email AND body ->> 'role' = @role
    ORDER BY id DESC LIMIT 1`;
  return records.query<UserRow>(sql, { company_id, email, role })[0];
}

/** The owners of a company, and who runs the platform. */
function isLead({ user }: Account): boolean {
  return user.role === 'admin_store' || isOperator(user);
}

/** Whether they work in one outlet at least. Without any of their own, people work in all. */
function isColleague(account: Account, { store_ids = [] }: UserRow): boolean {
  return isLead(account) || !store_ids.length || store_ids.some(id => worksIn(account, id));
}

function worksIn({ stores }: Account, outlet: number): boolean {
  return stores.some(({ id }) => id === Number(outlet));
}

/** Who could take over an account, or end it, would do so for its other outlets as well. */
function requireNowhereElse(account: Account, { store_ids = [], id }: UserRow): void {
  // The length check is needed because every() is true for an empty list, while people without
  // outlets work in all. For a manager of outlets 1 and 2, a person with [1] passes, but [1, 3]
  // and [] don't. One's own account passes in any case.
  const isAllMine = store_ids.length > 0 && store_ids.every(outlet => worksIn(account, outlet));
  if (!isLead(account) && id !== account.user.id && !isAllMine) throw worksElsewhere();
}

/** Nobody gives an outlet that isn't theirs, or takes one away: forms don't even show the others. */
function givenOutlets(account: Account, sent: unknown, { store_ids = [] }: Partial<UserRow> = {}): number[] {
  const asked: number[] = Array.isArray(sent) ? sent : [];
  if (isLead(account)) return asked;
  for (const id of asked) if (!store_ids.includes(id)) requireStore(account, id);
  // Outlets out of the account's reach are put back. If a manager of 1 and 2 sends [2] for a
  // person with [1, 3], outlet 1 goes, 3 is kept, and the result is [2, 3].
  const kept = store_ids.filter(id => !worksIn(account, id) && !asked.includes(id));
  const given = [...asked, ...kept];
  // An empty list would let the person work everywhere, which is more than a manager can give.
  // Leads have returned above and may leave it empty.
  if (!given.length) throw new ServiceError(422, 'NO_OUTLET', 'Assign at least one outlet.');
  return given;
}

/** People sign in with either, and get new passwords there. */
function hasNewAddress(user: UserRow, { email, phone }: Partial<UserRow>): boolean {
  // Comparing digits alone makes 0812-555 and 0812 555 the same number, so another way of writing
  // it isn't a new address.
  const digits = (value: unknown) => String(value ?? '').replace(/\D/g, '');
  const isNewEmail = email !== undefined && email !== user.email.toLowerCase();
  return isNewEmail || (phone !== undefined && digits(phone) !== digits(user.phone));
}

function worksElsewhere(): ServiceError {
  return new ServiceError(403, 'OUTLET_FORBIDDEN', 'This person also works in outlets that are not yours.');
}

function requireLead(account: Account): void {
  if (!isLead(account)) throw new ServiceError(403, 'ADMIN_REQUIRED', 'Only a store admin may do this.');
}

/** Without any secret. */
export function shownUser(row: Row): Employee {
  const { password_hash: _password, console_password_hash: _console, pos_pin_hash, ...user } = row as UserRow;
  return { ...user, public_id: publicIdOf(user), active: user.active ?? true, has_pos_pin: !!pos_pin_hash };
}

/** Whoever has no PIN gets one with the next save, and it is told once. */
async function madePin({ pos_pin_hash }: Partial<UserRow>) {
  if (pos_pin_hash) return {};
  // The upper bound is left out, so this draws 0 to 9999, and padding turns 42 into 0042.
  const generated_pos_pin = String(randomInt(10_000)).padStart(4, '0');
  return { kept: { pos_pin_hash: await hashSecret(generated_pos_pin) }, told: { generated_pos_pin } };
}

async function userFields({ records }: Service, body: Fields, id?: number): Promise<Partial<UserRow>> {
  // The plain password and PIN are taken out so that the spread can't carry them into the row. The
  // company_id goes too: a body can't move a person to another company.
  const { password, confirm_password: _same, pos_pin, company_id: _company, role_profile_id, ...sent } = body;
  const fields = { ...sent, ...('phone' in sent && { phone: sent.phone ?? '' }) } as Partial<UserRow>;
  if (isOperator(fields)) throw new ServiceError(422, 'INVALID_ROLE', 'Nobody of a company has this role.');
  if (pos_pin && !/^\d{4}$/.test(String(pos_pin))) throw new ServiceError(422, 'PIN', 'Enter 4 digits.');
  if (typeof fields.email === 'string') fields.email = fields.email.trim().toLowerCase();
  // This search isn't narrowed to one company. On a change the person's own row is skipped; on a
  // creation id is undefined, so any match counts.
  const other = records.list('users', { where: { email: String(fields.email) } }).find(user => user.id !== id);
  if (fields.email && other)
    throw new ServiceError(422, 'EMAIL_TAKEN', 'Somebody else signs in with this email address.');
  // A change writes whatever is returned here, so an empty password or PIN adds no key and the
  // stored hash stays. A role_profile_id of 0 or empty text becomes null.
  return {
    ...fields,
    ...(role_profile_id !== undefined && { role_profile_id: Number(role_profile_id) || null }),
    ...(password ? { password_hash: await hashSecret(String(password)) } : {}),
    ...(pos_pin ? { pos_pin_hash: await hashSecret(String(pos_pin)) } : {}),
  };
}
