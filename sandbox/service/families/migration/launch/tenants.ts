import type { Store } from '../../../../../src/shared/records';
import type { UserRow } from '../../../accounts';
import type { Row } from '../../../demo/demo-business';
import { roles } from '../../../demo/staff';
import { openOutlet } from '../../../new-outlet';
import { hashSecret, newToken } from '../../../secrets';
import type { Service } from '../../../service';
import type { OldCompany, OldEmployee, OldShop } from '../runs/old-companies';
import type { StoredRun } from '../runs/run-record';
import { companiesOf, shopsOf } from '../runs/source-tables';
import { stockShortMenu } from './short-menu';

/** What a run made here of the old companies. */
export interface Tenants {
  companies: { old: OldCompany; company: Row }[];
  stores: { old: OldShop; store: Store & Row }[];
  users: { old: OldEmployee; user: UserRow }[];
}

/** Ids here, by the old ones. */
type Identities = Record<keyof Tenants, Record<string, number>>;

const IDENTITIES = 'migration-tenants';
const ROLE = roles.find(({ name }) => name === 'Kasir')!;

/** They are made when they are first needed, and closed until the run goes live. Later cycles have the same. */
export async function tenantsOf(service: Service, run: StoredRun): Promise<Tenants> {
  const { records, values } = service;
  const known = values.get<Identities>(IDENTITIES, run.root_public_id) ?? (await importTenants(service, run));
  const employees = companiesOf(run.scope).flatMap(({ staff }) => staff);
  return {
    companies: companiesOf(run.scope).map(old => ({
      old,
      company: records.get('companies', known.companies[old.id]!)!,
    })),
    stores: shopsOf(run.scope).map(old => ({
      old,
      store: records.get<Store & Row>('stores', known.stores[old.id]!)!,
    })),
    users: employees
      .filter(({ id }) => known.users[id])
      .map(old => ({ old, user: records.get<UserRow>('users', known.users[old.id]!)! })),
  };
}

async function importTenants(service: Service, run: StoredRun): Promise<Identities> {
  const { records, values } = service;
  // Nobody knows it: people get a temporary one when they ask.
  const password_hash = await hashSecret(newToken());
  return records.together(() => {
    const known: Identities = { companies: {}, stores: {}, users: {} };
    for (const old of companiesOf(run.scope)) {
      const company_id = importCompany(service, run, old);
      known.companies[old.id] = company_id;
      for (const shop of old.shops.filter(({ id }) => run.scope.shop_ids.includes(id)))
        known.stores[shop.id] = importOutlet(service, run, company_id, shop);
      const { name, description, permissions_json } = ROLE;
      const role = records.create('roles', { company_id, name, description, permissions_json, active: true });
      for (const employee of old.staff) {
        const { id, shops, identity_blocker, ...person } = employee;
        const store_ids = shops?.flatMap(shop => known.stores[shop] ?? []);
        if (store_ids?.length === 0) continue;
        const work = { store_ids, work_mode: 'cashier', role_profile_id: role.id, pos_pin_hash: null, active: true };
        known.users[id] = records.create('users', { ...person, ...work, company_id, password_hash }).id;
      }
    }
    values.set(IDENTITIES, run.root_public_id, known);
    return known;
  });
}

function importCompany({ records }: Service, { scope }: StoredRun, { id, name }: OldCompany): number {
  const target = scope.target_mappings.find(
    ({ source_enterprise_id, source_shop_id }) => source_enterprise_id === id && !source_shop_id,
  );
  if (target?.target_company_id) return target.target_company_id;
  const company = { brand_name: name, legal_name: name, business_type: 'fnb', inventory_scope: 'store' };
  return records.create('companies', { ...company, status: 'suspended' }).id;
}

function importOutlet(service: Service, { scope }: StoredRun, company_id: number, { id, name, city }: OldShop): number {
  const target = scope.target_mappings.find(({ source_shop_id }) => source_shop_id === id);
  const merged = target?.target_store_id && service.records.get<Store & Row>('stores', target.target_store_id);
  const store = merged || openOutlet(service, { company_id, name, city, active: 0 });
  stockShortMenu(service, store);
  return store.id;
}

/** Takes away what the run made and nobody has used; outlets that were here before stay. */
export function removeTenants({ records, values }: Service, { root_public_id, scope }: StoredRun): void {
  const known = values.get<Identities>(IDENTITIES, root_public_id);
  if (!known) return;
  const kept = scope.target_mappings.flatMap(({ source_shop_id, target_company_id, target_store_id }) =>
    source_shop_id ? `stores ${target_store_id}` : `companies ${target_company_id}`,
  );
  records.together(() => {
    for (const [type, ids] of Object.entries(known))
      for (const id of Object.values(ids)) {
        const row = records.get(type, id);
        if (row && !kept.includes(`${type} ${id}`)) records.remove(type, row);
      }
    values.remove(IDENTITIES, root_public_id);
  });
}

/** Opens the outlets; whoever is named runs their company from now on. */
export function openTenants(
  { records }: Service,
  { companies, stores, users }: Tenants,
  administrators: readonly number[] = [],
  staysClosed: (old: OldCompany | OldShop) => boolean = () => false,
): void {
  records.together(() => {
    for (const { old, company } of companies)
      if (!staysClosed(old)) records.change('companies', company, { status: 'active' });
    for (const { old, store } of stores) if (!staysClosed(old)) records.change('stores', store, { active: 1 });
    for (const { user } of users)
      if (administrators.includes(user.id)) records.change('users', user, { role: 'admin_store' });
  });
}
