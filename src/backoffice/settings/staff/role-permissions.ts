/*
 * Lists which permissions a role can be given, once by the words used at the register and once by
 * resource and action for the office, and turns ticks into the map that is saved. The two lists
 * overlap, so a pair and not a label is what counts: the editor draws a box per entry, collects
 * the boxes by pair and hands them to permissionsWith. includesTurnover tells the editor whether
 * the pairs granted so far bring the turnover along.
 */
import type { PermissionAction, Permissions, Resource } from '../../../shared/records';

/** "orders update": what one box grants. Several boxes may grant the same. */
export type Pair = `${string} ${PermissionAction}`;

/**
 * Two entries may differ in their label only: 'Edit payments' and 'Refund or void payments' both
 * stand for `payments update`, so neither can be granted without the other.
 */
type Entry = readonly [label: string, resource: Resource, action: PermissionAction];

/** What somebody may do at the register, as people there call it. */
export const posRoleGroups: readonly (readonly [label: string, entries: readonly Entry[]])[] = [
  ['Application', [['Access POS application', 'pos', 'read']]],
  [
    'Item',
    [
      ['View items', 'items', 'read'],
      ['Edit item prices in POS', 'item_prices', 'update'],
      ['Edit items', 'items', 'update'],
      ['View seasonal pricing', 'seasonal_prices', 'read'],
      ['Create seasonal prices', 'seasonal_prices', 'create'],
      ['Edit seasonal prices', 'seasonal_prices', 'update'],
      ['Delete seasonal prices', 'seasonal_prices', 'delete'],
      ['View variants', 'variants', 'read'],
      ['Edit variants', 'variants', 'update'],
      ['View toppings', 'toppings', 'read'],
    ],
  ],
  [
    'Order',
    [
      ['View orders', 'orders', 'read'],
      ['Create orders', 'orders', 'create'],
      ['Edit orders', 'orders', 'update'],
      ['Cancel orders', 'orders', 'update'],
      ['Delete orders', 'orders', 'delete'],
      ['Manage reservations', 'reservations', 'update'],
    ],
  ],
  [
    'Payments',
    [
      ['View payments', 'payments', 'read'],
      ['Create payments', 'payments', 'create'],
      ['Edit payments', 'payments', 'update'],
      ['Refund or void payments', 'payments', 'update'],
    ],
  ],
  [
    'Discount',
    [
      ['Use promotions', 'promotions', 'read'],
      ['Use vouchers', 'vouchers', 'read'],
      ['Apply order discount', 'orders', 'update'],
    ],
  ],
  [
    'Member',
    [
      ['View members', 'members', 'read'],
      ['Create members', 'members', 'create'],
      ['Edit members', 'members', 'update'],
      ['Freeze / unfreeze cards and replace numbers', 'member_card_admin', 'update'],
      ['Void / correct member top-ups', 'member_topup_corrections', 'update'],
    ],
  ],
  ['Register corrections', [['Reverse shift closing', 'shift_reversal', 'update']]],
  [
    'Data',
    [
      ['View turnover and register totals', 'sales_totals', 'read'],
      ['View dashboard', 'dashboard', 'read'],
      ['View sales reports', 'reports', 'read'],
    ],
  ],
  [
    'Others',
    [
      ['View operation reasons', 'features', 'read'],
      ['View outlet', 'stores', 'read'],
      ['View categories', 'categories', 'read'],
      ['View fees', 'fees', 'read'],
      ['View tables', 'tables', 'read'],
      ['View reservations', 'reservations', 'read'],
      ['Create reservations', 'reservations', 'create'],
      ['View bookkeeping', 'finance', 'read'],
      ['Create bookkeeping entries', 'finance', 'create'],
      ['Change POS settings', 'settings', 'update'],
      ['View inventory', 'inventory', 'read'],
      ['Adjust inventory', 'inventory', 'create'],
      ['View settings', 'settings', 'read'],
    ],
  ],
];

/** What somebody may do in the office, by the groups of its navigation. */
export const backendGroups: readonly (readonly [label: string, resources: readonly Resource[]])[] = [
  ['Dashboard', ['dashboard']],
  ['Report', ['reports', 'finance', 'cogs', 'usage']],
  ['Orders', ['orders', 'payments']],
  ['Library', ['categories', 'items', 'seasonal_prices', 'variants', 'toppings', 'ingredients', 'inventory']],
  ['Online Store', ['tables', 'reservations', 'deliveries']],
  ['Member', ['members', 'member_levels']],
  ['Promotion', ['promotions', 'vouchers']],
  ['Business Settings', ['settings', 'features', 'fees', 'units']],
  ['Employees', ['users', 'roles']],
  ['Stores', ['stores']],
];

/**
 * The order here is the order of the office table's columns. Its group headings span five columns,
 * one for the module and four for these, and have to grow with this list.
 */
export const ACTIONS: readonly (readonly [action: PermissionAction, label: string])[] = [
  ['read', 'View'],
  ['create', 'Create'],
  ['update', 'Edit'],
  ['delete', 'Delete'],
];

/** Takes orders at tables, and no money. */
export const waiterPreset: ReadonlySet<Pair> = new Set<Pair>([
  'pos read',
  'orders read',
  'orders create',
  'orders update',
  'items read',
  'categories read',
  'variants read',
  'toppings read',
  'fees read',
  'stores read',
  'tables read',
]);

export const TURNOVER: Pair = 'sales_totals read';

/** Whoever sees these sees what was sold as well. */
const SHOWS_TURNOVER: readonly Pair[] = ['dashboard read', 'reports read', 'finance read'];

export function includesTurnover(granted: ReadonlySet<Pair>): boolean {
  // One of them is enough, and only the right to view counts: `finance create` alone doesn't bring
  // the turnover.
  return SHOWS_TURNOVER.some(pair => granted.has(pair));
}

type PermissionMap = Record<string, Partial<Record<PermissionAction, boolean>>>;

/** The permissions with each box's pair as it was ticked. What no box stands for stays as it is in `stored`. */
export function permissionsWith(
  stored: Permissions,
  boxes: ReadonlyMap<Pair, boolean>,
  dependsOnRegister: boolean,
): PermissionMap {
  // Copies the outer map only; the loop below replaces a resource's entry with a new object
  // instead of writing into it, so `stored` stays as it was and can be merged again on the next
  // press.
  const map = { ...stored } as PermissionMap;
  // Registers hide shifts from those who were denied the turnover: a role older than that right goes on without it.
  const isOlder = Object.keys(stored).length > 0 && !stored.sales_totals;
  for (const [pair, granted] of boxes) {
    // With `orders` stored, no `sales_totals` and the box empty, nothing is written and the key
    // stays absent. Ticked, it is written as true, and for a role that has the key, unticking
    // writes false.
    if (pair === TURNOVER && isOlder && !granted) continue;
    // Splits at the space, so a resource's name must not contain one.
    const [resource, action] = pair.split(' ') as [string, PermissionAction];
    // Puts one action over what the resource had: `pos` with `read` and `close` keeps `close`, for
    // which there is no box.
    map[resource] = { ...map[resource], [action]: granted };
  }
  // Written even when off, and in place of the whole stored entry.
  map['zazavevo_dependency'] = { read: dependsOnRegister };
  return map;
}
