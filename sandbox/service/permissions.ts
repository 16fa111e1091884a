/*
 * Builds the permission tables of the usual roles, each a map from resource to the actions that
 * are set to true. allowed makes a plain table and together unites several, so larger roles grow
 * out of smaller ones: sells is part of supervises, which is part of manages. Parts only add, so
 * nothing can be withheld from a role that includes another. The tables are built while the module
 * loads, which means that a part has to stand above the roles that use it.
 */
import type { PermissionAction, Permissions, Resource } from '../../src/shared/records';

/**
 * EVERY_PERMISSION is made from this list. The compiler doesn't notice a resource that is left
 * out, and then even those who may do everything lack it.
 */
const RESOURCES: Resource[] = [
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
  'provider_users',
  'roles',
  'settings',
  'features',
];

/** What store admins and platform operators may do; everybody else has what their role profile grants. */
export const EVERY_PERMISSION: Permissions = Object.fromEntries(
  RESOURCES.map(resource => [resource, { read: true, create: true, update: true, delete: true }]),
);

export const allowed = (actions: PermissionAction[], resources: Resource[]): Permissions =>
  Object.fromEntries(resources.map(resource => [resource, Object.fromEntries(actions.map(action => [action, true]))]));

/** Permissions that add up. */
export const together = (...parts: Permissions[]): Permissions => {
  const all: Permissions = {};
  // Actions are merged per resource: supervises gets read for settings from sells and adds update,
  // so it has both. Spreading whole tables would keep only the last. Each step makes a new object,
  // so the parts stay unchanged.
  for (const part of parts)
    for (const [resource, actions] of Object.entries(part) as [Resource, Permissions[Resource]][])
      all[resource] = { ...all[resource], ...actions };
  return all;
};

export const read: PermissionAction[] = ['read'];
const write: PermissionAction[] = ['read', 'create', 'update'];
const everything: PermissionAction[] = ['read', 'create', 'update', 'delete'];

const catalog: Resource[] = ['items', 'categories', 'variants', 'toppings', 'fees', 'seasonal_prices'];
const seesRegister = allowed(read, ['pos', 'stores', 'tables', 'features', ...catalog]);
/**
 * finance is named twice because `write` would also allow updates: who sells may read and create
 * entries, but not change them.
 */
export const sells = together(
  seesRegister,
  allowed(write, ['orders', 'payments', 'members', 'reservations']),
  allowed(read, ['promotions', 'vouchers', 'finance', 'settings']),
  allowed(['create'], ['finance']),
);
export const supervises = together(
  sells,
  allowed(read, ['sales_totals', 'reports', 'dashboard', 'inventory']),
  allowed(['update'], ['item_prices', 'shift_reversal', 'member_card_admin', 'settings']),
);
/**
 * Includes no payments: this role writes orders and leaves settling them to others.
 */
export const takesOrders = together(seesRegister, allowed(write, ['orders']), allowed(read, ['reservations']));
export const keepsCatalog = allowed(everything, [
  ...catalog,
  'ingredients',
  'inventory',
  'units',
  'promotions',
  'vouchers',
]);
/**
 * Managers get all actions on users, but can only read roles. What no part names stays closed,
 * such as provider_users.
 */
export const manages = together(
  supervises,
  keepsCatalog,
  allowed(everything, ['orders', 'payments', 'members', 'member_levels', 'tables', 'reservations', 'deliveries']),
  allowed(everything, ['finance', 'settings', 'features', 'users']),
  allowed(read, ['roles', 'cogs', 'usage']),
  allowed(['update'], ['stores', 'member_topup_corrections']),
);

/** What people may do by their base role, as long as nobody has given them another. */
export const USUAL: Partial<Record<string, Permissions>> = { staff: sells, supervisor: supervises, manager: manages };
