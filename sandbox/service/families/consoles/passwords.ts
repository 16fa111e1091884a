/*
 * Lists the accounts of a company or of the platform itself and issues them a temporary password
 * or a one-time support login. The list and both issuing routes draw on the same selection of
 * users, so an account can be issued a password only within the company and outlet named with the
 * request. Each issue is noted for the operator who made it, and the password goes out in that one
 * answer.
 */
import type { Store } from '../../../../src/shared/records';
import type { PasswordUser } from '../../../../src/shared/requests/service/consoles/passwords';
import { isActive, isOperator, type UserRow } from '../../accounts';
import type { Row } from '../../demo/demo-business';
import { issueSupportLogin, issueTemporaryPassword } from '../../issued-passwords';
import { noteIssuedPassword } from '../../provider-audit';
import { bodyFields, queryOf } from '../../request-body';
import type { Received } from '../../routes';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { companiesWithOutlets } from './company-choices';
import { endConsoleSessions, requireOperator } from './operator-session';

const PLATFORM = 'platform';

/** Passwords that operators hand out, each told once. */
export const passwords: Family = service => {
  const path = '/api/zorim/passwords';
  // Searches the selected list instead of reading the record by its id, so an id from another
  // company or outlet ends in "not found".
  const userOf = (
    id: string,
    { company_id, store_id }: Received<'POST /api/zorim/passwords/users/{id}/support-login'>,
  ): UserRow => {
    const users = usersOf(service, String(company_id), store_id ? Number(store_id) : undefined);
    const user = users.find(row => row.id === Number(id));
    if (!user) throw notFound('This user');
    return user;
  };
  return newRoutes()
    .get(`${path}/companies`, () => ({ data: companiesWithOutlets(service) }))
    .get(`${path}/users`, c => {
      const { company_id = '', store_id } = queryOf(c);
      const users = usersOf(service, company_id, store_id ? Number(store_id) : undefined);
      return { data: users.map(user => accountRow(service, user)) };
    })
    .post(`${path}/users/:id/temporary-password`, async c => {
      const user = userOf(c.req.param('id'), await bodyFields(c));
      // Their own sign-in may be one of those that end.
      const operator = requireOperator(service, c).user;
      // An account that was brought over opens with its first password.
      const waits = user.enable_on_password_issue === true;
      // Clearing the flag makes the opening a one-time matter: if the account is switched off
      // later, another temporary password leaves it off.
      const opened = waits ? { active: true, enable_on_password_issue: false } : {};
      const { password, account, revoked } = await issueTemporaryPassword(service, user, opened);
      noteIssuedPassword(service, operator, 'temporary_password_issued', user);
      // Shows the row that issuing returned, since the one read before it still has the old state.
      // The count adds both kinds of session: 2 revoked by issuing and 1 console session make 3.
      const data = {
        temporary_password: password,
        account: accountRow(service, account),
        revoked_session_count: revoked + endConsoleSessions(service, user.id),
      };
      return { data };
    })
    .post(`${path}/users/:id/support-login`, async c => {
      const user = userOf(c.req.param('id'), await bodyFields(c));
      const company = service.records.get('companies', user.company_id ?? 0);
      // Nothing is opened here, so an account still waiting for its first password is refused. A
      // company without a status counts as active, and where no company is found the account's own
      // state decides.
      if (!isActive(user) || (company && (company.status ?? 'active') !== 'active'))
        throw new ServiceError(
          409,
          'ACCOUNT_INACTIVE',
          'Support login requires an already active account and company.',
        );
      const { password, expires } = await issueSupportLogin(service, user);
      noteIssuedPassword(service, requireOperator(service, c).user, 'support_login_issued', user);
      const { name, login_identifier } = accountRow(service, user);
      return {
        data: { one_time_password: password, expires_time: expires, account: { name, login_identifier } },
      };
    });
};

function usersOf({ records }: Service, companyId: string, store?: number): UserRow[] {
  if (companyId === PLATFORM) return records.list<UserRow>('users').filter(isOperator);
  const users = records.list<UserRow>('users', { company: Number(companyId), sort: 'name' });
  // A user without outlets belongs to all of them. For store 2, users with [] and [1, 2] stay, and
  // one with [1] drops out.
  return store ? users.filter(({ store_ids }) => !store_ids?.length || store_ids.includes(store)) : users;
}

function accountRow({ records }: Service, user: UserRow): PasswordUser {
  const { id, name, email, role, store_ids = [], temporary_password_version, phone = '' } = user;
  return {
    id,
    name,
    email,
    phone,
    role,
    temporary_password_version,
    enable_on_password_issue: user.enable_on_password_issue === true,
    login_identifier: email || phone,
    active: isActive(user),
    outlets: store_ids.flatMap(store => {
      // An outlet that is no longer found is left out of the list instead of failing the whole
      // row.
      const row = records.get<Store & Row>('stores', store);
      return row ? [{ name: row.name }] : [];
    }),
    can_issue_password: !!(email || phone),
    blocker: email || phone ? '' : 'This account has neither an email nor a phone number to sign in with.',
    password_change_required: user.password_change_required === true,
  };
}
