/*
 * Turns the old companies in a run's scope into companies, outlets and users of this service,
 * finds them again on later calls, and opens or removes them. A values table maps each old id to
 * the id of its row here, so that importing twice means the same rows. tenantsOf imports when a
 * shop in the scope has no identity yet, then reads everything back through that map. Its result
 * feeds the other two steps: openTenants switches statuses and flags, and removeTenants deletes
 * what belongs to companies that are still suspended.
 */
import type { Store } from '../../../../../src/shared/records';
import type { UserRow } from '../../../accounts';
import type { Row } from '../../../demo/demo-business';
import { roles } from '../../../demo/staff';
import { newCompany, openOutlet } from '../../../new-outlet';
import { hashSecret, newToken } from '../../../secrets';
import type { Service } from '../../../service';
import type { OldCompany, OldEmployee, OldShop } from '../runs/old-companies';
import type { StoredRun } from '../runs/run-record';
import { companiesOf, shopsOf } from '../runs/source-tables';
import { stockShortMenu } from './short-menu';
import { bringMembers, bringShortPast } from './short-past';

/** What a run made here of the old companies. */
export interface Tenants {
  companies: { old: OldCompany; company: Row }[];
  stores: { old: OldShop; store: Store & Row }[];
  users: { old: OldEmployee; user: UserRow }[];
}

/**
 * These keys serve twice: as table names in records and as the first half of an identity key, so
 * renaming one touches both.
 */
type Kind = keyof Tenants;

const IDENTITIES = 'migration-identities';
const ROLE = roles.find(({ name }) => name === 'Kasir')!;

/** What an old row became here. Every run that brings it over again means the same company, outlet or person. */
const identityOf = ({ values }: Service, kind: Kind, { id }: { id: string }) =>
  values.get<number>(IDENTITIES, `${kind} ${id}`);

/** They are made when they are first needed, and closed until a run goes live. */
export async function tenantsOf(service: Service, run: StoredRun): Promise<Tenants> {
  const { records } = service;
  // Shops alone decide. Once each shop in the scope has an identity, the import is skipped and
  // companies and users are just looked up.
  const isNew = shopsOf(run.scope).some(shop => !identityOf(service, 'stores', shop));
  // Nobody knows this password: people get a temporary one when they ask.
  const password_hash = isNew ? await hashSecret(newToken()) : '';
  // The hash is awaited before this because the callback runs synchronously.
  if (isNew) records.together(() => importTenants(service, run, password_hash));
  // An old row without an identity is looked up under id 0. The `!` only quiets the type checker:
  // employees that importTenants skipped have no row, and the filter on users drops them.
  const found = <Found extends Row>(kind: Kind, old: { id: string }) =>
    records.get<Found>(kind, identityOf(service, kind, old) ?? 0)!;
  const companies = companiesOf(run.scope);
  return {
    companies: companies.map(old => ({ old, company: found('companies', old) })),
    stores: shopsOf(run.scope).map(old => ({ old, store: found<Store & Row>('stores', old) })),
    users: companies
      .flatMap(({ staff }) => staff)
      .map(old => ({ old, user: found<UserRow>('users', old) }))
      .filter(({ user }) => user),
  };
}

function importTenants(service: Service, run: StoredRun, password_hash: string): void {
  const { records, values } = service;
  // Calls make only when the old row has no identity, and notes the new id right after, so a
  // second run gets the same id back.
  const once = (kind: Kind, old: { id: string }, make: () => number) => {
    const known = identityOf(service, kind, old);
    if (known) return known;
    const id = make();
    values.set(IDENTITIES, `${kind} ${old.id}`, id);
    return id;
  };
  // Outlets come before staff, because an employee's store_ids are found through the identities
  // the outlets have just been given.
  for (const old of companiesOf(run.scope)) {
    const company_id = once('companies', old, () => {
      const id = importCompany(service, run, old);
      // Inside once, so this happens when a company is first met and not again for a later run.
      bringMembers(service, id);
      return id;
    });
    for (const shop of old.shops.filter(({ id }) => run.scope.shop_ids.includes(id)))
      once('stores', shop, () => importOutlet(service, run, company_id, shop));
    for (const employee of old.staff) {
      // The old id must not reach the new row, which gets its own; the blocker stays with the old
      // employee, where Openings reads it.
      const { id: _id, shops, identity_blocker: _blocker, ...person } = employee;
      // Shops that were not brought over drop out. With shops a and b, where only a is known as 7,
      // this gives [7]. If none is known it gives [] and the employee is skipped; without a shops
      // list it stays undefined and the person is still created.
      const store_ids = shops?.flatMap(id => identityOf(service, 'stores', { id }) ?? []);
      if (store_ids?.length === 0) continue;
      const work = { store_ids, work_mode: 'cashier', role_profile_id: roleOf(service, company_id), active: true };
      const secrets = { password_hash, pos_pin_hash: null };
      once('users', employee, () => records.create('users', { ...person, ...work, ...secrets, company_id }).id);
    }
  }
}

/** What a cashier may do, in the company's own list of roles. */
function roleOf({ records }: Service, company: number): number {
  const { name, description, permissions_json } = ROLE;
  // Looked up by name within the company first, so that its employees share one role row.
  const known = records.first('roles', { company, where: { name: String(name) } });
  return (known ?? records.create('roles', { company_id: company, name, description, permissions_json, active: true }))
    .id;
}

/**
 * A mapping that names the company but no shop can point to a company that is already here: its id
 * is used and its status left alone. Otherwise the new company starts suspended, which is the mark
 * removeTenants goes by.
 */
function importCompany({ records }: Service, { scope }: StoredRun, { id, name }: OldCompany): number {
  const target = scope.target_mappings.find(
    ({ source_enterprise_id, source_shop_id }) => source_enterprise_id === id && !source_shop_id,
  );
  if (target?.target_company_id) return target.target_company_id;
  return records.create('companies', { ...newCompany(name), status: 'suspended' }).id;
}

function importOutlet(service: Service, { scope }: StoredRun, company_id: number, { id, name, city }: OldShop): number {
  const target = scope.target_mappings.find(({ source_shop_id }) => source_shop_id === id);
  const merged = target?.target_store_id && service.records.get<Store & Row>('stores', target.target_store_id);
  const store = merged || openOutlet(service, { company_id, name, city, active: 0 });
  stockShortMenu(service, store);
  bringShortPast(service, store);
  service.records.change('stores', store as Row, { migrated_shop_id: id });
  return store.id;
}

/** Takes away what never opened; outlets that were here before stay. */
export async function removeTenants(service: Service, run: StoredRun): Promise<void> {
  const { records, values } = service;
  const { companies, stores, users } = await tenantsOf(service, run);
  // Row and identity go together. An identity left behind would make tenantsOf take the shop for
  // imported and look for a row that is gone.
  const forget = (kind: Kind, old: { id: string }, row: Row) => {
    records.remove(kind, row);
    values.remove(IDENTITIES, `${kind} ${old.id}`);
  };
  const suspended = companies.filter(({ company }) => company.status === 'suspended');
  const isSuspended = (row: Row) => suspended.some(({ company }) => company.id === row.company_id);
  records.together(() => {
    for (const { old, user } of users) if (isSuspended(user)) forget('users', old, user);
    for (const { old, store } of stores) if (isSuspended(store)) forget('stores', old, store);
    for (const { old, company } of suspended) forget('companies', old, company);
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
      records.change('companies', company, { status: staysClosed(old) ? 'suspended' : 'active' });
    // staysClosed is asked for each shop by itself: a company kept suspended does not close its
    // outlets here.
    for (const { old, store } of stores) records.change('stores', store, { active: staysClosed(old) ? 0 : 1 });
    for (const { user } of users)
      if (administrators.includes(user.id)) records.change('users', user, { role: 'admin_store' });
  });
}
