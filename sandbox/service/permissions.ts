import type { PermissionAction, Permissions, Resource } from '../../src/shared/records';

const ACTIONS: PermissionAction[] = ['read', 'create', 'update', 'delete'];

/** Every right there is, by what it is about. */
const ALL: Resource[] = [
  'pos',
  'orders',
  'payments',
  'tables',
  'reservations',
  'deliveries',
  'shift_reversal',
  'sales_totals',
  'items',
  'item_prices',
  'seasonal_prices',
  'categories',
  'variants',
  'toppings',
  'fees',
  'units',
  'ingredients',
  'inventory',
  'cogs',
  'members',
  'member_levels',
  'member_card_admin',
  'member_topup_corrections',
  'promotions',
  'vouchers',
  'dashboard',
  'reports',
  'finance',
  'usage',
  'stores',
  'users',
  'roles',
  'settings',
  'features',
];

const SELLING = { read: true, create: true, update: true };
const READING = { read: true };

const STAFF: Permissions = {
  pos: READING,
  orders: SELLING,
  payments: { read: true, create: true },
  reservations: SELLING,
  members: { read: true, create: true },
  ...only(READING, ['items', 'categories', 'variants', 'toppings', 'fees', 'tables', 'stores', 'promotions']),
  ...only(READING, ['vouchers', 'seasonal_prices', 'features', 'settings']),
};

const SUPERVISOR: Permissions = {
  ...STAFF,
  payments: SELLING,
  members: SELLING,
  inventory: SELLING,
  item_prices: { update: true },
  ...only(READING, ['dashboard', 'reports', 'sales_totals', 'ingredients', 'units', 'deliveries']),
};

/** What a role may do when no profile of the company says otherwise. */
export function permissionsOfRole(role: string): Permissions {
  if (role === 'staff') return STAFF;
  if (role === 'supervisor') return SUPERVISOR;
  const everything = only(Object.fromEntries(ACTIONS.map(action => [action, true])), ALL);
  return role === 'manager' ? { ...everything, stores: READING, roles: READING } : everything;
}

function only(actions: Partial<Record<PermissionAction, boolean>>, resources: Resource[]): Permissions {
  return Object.fromEntries(resources.map(resource => [resource, actions]));
}
