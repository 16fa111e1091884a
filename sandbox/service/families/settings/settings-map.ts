/*
 * Reads and writes an outlet's settings as separate rows, each found by its scope and key
 * together. Both routes settle the outlet through requireStore and then use rowsOf, so a write
 * searches the same rows that a read lists.
 */
import type { SettingRow } from '../../../../src/shared/requests/service/settings';
import { companyFor, requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { ServiceError } from '../../service-error';

/** An outlet's settings, one value by one, each with a scope and a key. */
export const settingsMap: Family = ({ records }) => {
  const rowsOf = (store_id: number) => records.list<SettingRow & Row>('settings', { where: { store_id } });
  return newRoutes()
    .get('/api/settings', c => {
      const { account } = c.var;
      // Where requireStore names no outlet, 0 stands in for it, in the write below as well, so
      // such settings share one set of rows.
      const store = requireStore(account, queryOf(c).store_id) ?? 0;
      return { data: rowsOf(store).map(({ scope, key, value }) => ({ scope, key, value })) };
    })
    .put('/api/settings', async c => {
      const { account } = c.var;
      requireRight(account, 'settings', 'update');
      // What is left in of are the numbers that say whose setting it is.
      const { scope, key, value, ...of } = await bodyFields(c);
      if (!scope || !key) throw new ServiceError(422, 'MISSING_FIELD', 'A setting needs a scope and a key.');
      const store_id = requireStore(account, of.store_id) ?? 0;
      const company_id = companyFor(account, of.company_id);
      // Looking for the row first keeps one row for each scope and key of an outlet: a second
      // write changes the value instead of adding a duplicate.
      const known = rowsOf(store_id).find(row => row.scope === scope && row.key === key);
      if (known) records.change('settings', known, { value });
      else records.create('settings', { company_id, store_id, scope, key, value });
      return { data: { scope, key, value } };
    });
};
