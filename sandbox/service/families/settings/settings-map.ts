import type { SettingRow } from '../../../../src/shared/requests/service/settings';
import { companyFor, requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { ServiceError } from '../../service-error';
import { changeElsewhere, settingsKeptElsewhere } from './kept-elsewhere';

/** An outlet's settings, one value by one, each with a scope and a key. */
export const settingsMap: Family = service => {
  const { records } = service;
  const rowsOf = (store_id: number) => records.list<SettingRow & Row>('settings', { where: { store_id } });
  return newRoutes()
    .get('/api/settings', c => {
      const { account } = c.var;
      const { store_id, company_id } = queryOf(c);
      const store = requireStore(account, store_id) ?? 0;
      const shared = settingsKeptElsewhere(service, { store_id: store, company_id: companyFor(account, company_id) });
      const rows = shared.map(([address, value]) => {
        const [scope, key] = address.split('.') as [string, string];
        return { scope, key, value };
      });
      return { data: [...rowsOf(store).map(({ scope, key, value }) => ({ scope, key, value })), ...rows] };
    })
    .put('/api/settings', async c => {
      const { account } = c.var;
      requireRight(account, 'settings', 'update');
      const { scope, key, value, ...of } = await bodyFields(c);
      if (!scope || !key) throw new ServiceError(422, 'MISSING_FIELD', 'A setting needs a scope and a key.');
      const store_id = requireStore(account, of.store_id) ?? 0;
      const company_id = companyFor(account, of.company_id);
      if (changeElsewhere(service, { store_id, company_id }, `${scope}.${key}`, value))
        return { data: { scope, key, value } };
      const known = rowsOf(store_id).find(row => row.scope === scope && row.key === key);
      if (known) records.change('settings', known, { value });
      else records.create('settings', { company_id, store_id, scope, key, value });
      return { data: { scope, key, value } };
    });
};
