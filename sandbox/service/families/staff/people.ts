import { companyFor, requireRight } from '../../access';
import { isOperator, type UserRow } from '../../accounts';
import { type Family, newRoutes } from '../../service';

/** Accounts as others may see them. */
export const people: Family = ({ records }) =>
  newRoutes()
    .get('/api/users', c => {
      requireRight(c.var.account, 'users', 'read');
      const company = companyFor(c.var.account, c.req.query('company_id') || undefined);
      const users = records.list<UserRow>('users', { company });
      return c.json({ data: users.filter(user => !isOperator(user)).map(withoutSecrets) });
    })
    .get('/api/provider-users', c => {
      requireRight(c.var.account, 'provider_users', 'read');
      return c.json({ data: records.list<UserRow>('users').filter(isOperator).map(withoutSecrets) });
    });

function withoutSecrets({ password_hash, pos_pin_hash, ...user }: UserRow): object {
  return { ...user, active: user.active ?? true, has_pos_pin: !!pos_pin_hash };
}
