/*
 * Answers a read of a company's recent changes, after checking the account's right to settings,
 * with user numbers turned into names or null where no user matches.
 */
import { companyFor, requireRight } from '../../access';
import type { UserRow } from '../../accounts';
import { queryOf } from '../../request-body';
import { type Family, newRoutes } from '../../service';

const SHOWN = 100;

/** Who changed what, the newest first. */
export const auditTrail: Family = ({ records, changes }) =>
  newRoutes().get('/api/audit', c => {
    const { account } = c.var;
    requireRight(account, 'settings', 'read');
    const company = companyFor(account, queryOf(c).company_id);
    // The window reaches back 1000 revisions and at most 100 entries of it are shown: with last at
    // 5000, the final 100 of those after 4000.
    const last = changes.revision({ company });
    const names = new Map(records.list<UserRow>('users').map(({ id, name }) => [id, name]));
    const data = changes
      .after(last - 10 * SHOWN, { company })
      .slice(-SHOWN)
      .reverse()
      .map(({ time, user_id, action, type, record_id }) => ({
        create_time: time,
        user_name: names.get(user_id ?? 0) ?? null,
        action,
        entity_type: type.replaceAll('-', '_'),
        entity_id: record_id,
      }));
    return { data };
  });
