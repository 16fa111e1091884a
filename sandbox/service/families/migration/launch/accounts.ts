/*
 * Serves two routes over the people of one run: a list of their accounts, and a temporary password
 * for one of them. Both look the people up through the run on each request, so a user who didn't
 * come with that run is not found, whatever their id. One mapping shapes the account in both
 * answers.
 */
import type { IssuedPassword, MigratedAccount } from '../../../../../src/shared/requests/service/migration/launch';
import { issueTemporaryPassword } from '../../../issued-passwords';
import { noteIssuedPassword } from '../../../provider-audit';
import { type Family, newRoutes } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';
import { requireOperator } from '../../consoles/operator-session';
import { RunBook } from '../runs/run-book';
import { type Tenants, tenantsOf } from './tenants';

const PATH = '/api/zorim/migrations/runs/:id/accounts';

/** First passwords for the people whom a run brought over. */
export const migratedAccounts: Family = service => {
  const runs = new RunBook(service);
  const people = async (id: string) => (await tenantsOf(service, runs.find(id))).users;
  return newRoutes()
    .get(PATH, async c => ({ data: { accounts: (await people(c.req.param('id'))).map(accountOf) } }))
    .post(`${PATH}/:user/temporary-password`, async c => {
      const known = (await people(c.req.param('id'))).find(({ user }) => user.id === Number(c.req.param('user')));
      if (!known) throw notFound('This account');
      const { old, user } = known;
      // Checked before the password is issued, so a blocked person's account stays as it was. The
      // list shows the same text as identity_blocker.
      if (old.identity_blocker) throw new ServiceError(409, 'DODAVIV_IDENTITY_BLOCKED', old.identity_blocker);
      const { password, account } = await issueTemporaryPassword(service, user);
      noteIssuedPassword(service, requireOperator(service, c).user, 'temporary_password_issued', user);
      const data: IssuedPassword = { temporary_password: password, account: accountOf({ old, user: account }) };
      return { data };
    });
};

/**
 * Whether a password can be issued follows from the old record's blocker alone. A missing password
 * version counts as 0.
 */
function accountOf({ old, user }: Tenants['users'][number]): MigratedAccount {
  return {
    id: user.id,
    name: user.name,
    role: user.role,
    email: user.email,
    phone: user.phone ? String(user.phone) : null,
    identity_blocker: old.identity_blocker ? { message: old.identity_blocker } : null,
    can_issue_password: !old.identity_blocker,
    password_change_required: user.password_change_required === true,
    temporary_password_version: Number(user.temporary_password_version ?? 0),
  };
}
