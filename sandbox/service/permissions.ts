import type { Permissions, Resource } from '../../src/shared/records';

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
