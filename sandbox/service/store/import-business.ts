import type { DemoBusiness, Row } from '../demo/demo-business';
import { hashSecret } from '../secrets';
import type { Records } from './records';

/** Stores the demo business, with hashes in place of passwords and PINs. */
export async function importBusiness(records: Records, business: DemoBusiness): Promise<void> {
  const users = await Promise.all(
    business.users.map(async ({ password, pos_pin, demo_title: _title, ...user }) => ({
      ...user,
      password_hash: await hashSecret(password),
      pos_pin_hash: pos_pin === undefined ? null : await hashSecret(pos_pin),
    })),
  );
  const companyOf = new Map(business.stores.map(store => [store.id, store.company_id]));
  const types: Record<string, Row[]> = {
    ...business.tables,
    ...business.resources,
    companies: business.companies,
    stores: business.stores,
    roles: business.roles,
    users,
  };
  records.together(() => {
    for (const [type, rows] of Object.entries(types)) {
      for (const row of rows) {
        const company_id = row.company_id ?? companyOf.get(row.store_id ?? 0) ?? business.companies[0]?.id;
        records.put(type, type === 'companies' ? row : { ...row, company_id });
      }
    }
  });
}
