import type { DemoBusiness, DemoUser, Row } from '../demo/demo-business';
import { hashSecret, OPEN_SECRET_COST } from '../secrets';
import type { Records } from './records';

/** Adds what the data file doesn't hold yet of the demo business; what people changed stays as it is. */
export async function importBusiness(records: Records, business: DemoBusiness): Promise<void> {
  const newUsers = business.users.filter(({ id }) => !records.has('users', id));
  // Orders and the like tell one story up to the first start; mixed with a later one they would contradict it.
  const newTables = Object.entries(business.tables).filter(([type]) => !records.has(type));
  const types: Record<string, Row[]> = {
    ...Object.fromEntries(newTables),
    ...business.resources,
    companies: business.companies,
    stores: business.stores,
    roles: business.roles,
    users: await Promise.all(newUsers.map(withHashes)),
  };
  const companyOfStore = new Map(business.stores.map(store => [store.id, store.company_id]));
  // The platform's own accounts belong to none, and say so.
  const companyOf = (row: Row) =>
    row.company_id === undefined
      ? (companyOfStore.get(row.store_id ?? 0) ?? business.companies[0]?.id)
      : row.company_id;
  records.together(() => {
    for (const [type, rows] of Object.entries(types))
      records.addMissing(type, type === 'companies' ? rows : rows.map(row => ({ ...row, company_id: companyOf(row) })));
  });
}

async function withHashes({ password, pos_pin, demo_title: _title, ...user }: DemoUser): Promise<Row> {
  const hash = (secret: string) => hashSecret(secret, OPEN_SECRET_COST);
  return {
    ...user,
    password_hash: await hash(password),
    pos_pin_hash: pos_pin === undefined ? null : await hash(pos_pin),
  };
}
