/*
 * Defines who works at the café and what each role may do. Small sets of permissions are combined
 * into larger ones, stored as JSON text in the roles, and tied to people through the role ids. The
 * users are the people with common defaults filled in, followed by two provider accounts that
 * belong to no company. Other demo data leans on the ids and the order of the users, so both need
 * care.
 */
import type { PermissionAction, Permissions, Resource } from '../../../src/shared/records';
import type { DemoUser, Row } from './demo-business';
import { company } from './outlets';

/** Everybody's password, so that trying another role takes no search. */
export const password = 'kopi-nusantara';

/**
 * Gives each resource an object with true for each action: read on 'pos' becomes { pos: { read:
 * true } }. Nothing is ever set to false; what is not granted is simply absent.
 */
const allowed = (actions: PermissionAction[], resources: Resource[]): Permissions =>
  Object.fromEntries(resources.map(resource => [resource, Object.fromEntries(actions.map(action => [action, true]))]));

/** Permissions that add up. */
const together = (...parts: Permissions[]): Permissions => {
  // Starts empty, so that the sets passed in stay as they are. Several roles share the same ones,
  // and a change to one would reach them all.
  const all: Permissions = {};
  // Actions are joined resource by resource, where a plain spread of the parts would let the last
  // one replace the others. Thus sells ends up with both read and create for 'finance'. A part can
  // only add, so a role that should have less must be built from smaller sets.
  for (const part of parts)
    for (const [resource, actions] of Object.entries(part) as [Resource, Permissions[Resource]][])
      all[resource] = { ...all[resource], ...actions };
  return all;
};

const read: PermissionAction[] = ['read'];
/**
 * Leaves out delete, which is granted only through the next set.
 */
const write: PermissionAction[] = ['read', 'create', 'update'];
const everything: PermissionAction[] = ['read', 'create', 'update', 'delete'];

/**
 * Shared by those who only look at the catalog and those who keep it, so a resource added here
 * reaches both.
 */
const catalog: Resource[] = ['items', 'categories', 'variants', 'toppings', 'fees', 'seasonal_prices'];
/**
 * The common ground of cashiers and waiters, and through them of supervisors and managers.
 * Whatever is added here goes to all of these.
 */
const seesRegister = allowed(read, ['pos', 'stores', 'tables', 'features', ...catalog]);
/**
 * A cashier reads finance and adds to it, but neither updates nor deletes there; promotions and
 * vouchers can only be read.
 */
const sells = together(
  seesRegister,
  allowed(write, ['orders', 'payments', 'members', 'reservations']),
  allowed(read, ['promotions', 'vouchers', 'finance', 'settings']),
  allowed(['create'], ['finance']),
);
/**
 * Settings were readable already through sells, so update makes it two actions. The other three
 * resources in that last list get update without read.
 */
const supervises = together(
  sells,
  allowed(read, ['sales_totals', 'reports', 'dashboard', 'inventory']),
  allowed(['update'], ['item_prices', 'shift_reversal', 'member_card_admin', 'settings']),
);
/**
 * Built on the register's view and not on sells, so a waiter gets orders but no payments, and sees
 * reservations without changing them.
 */
const takesOrders = together(seesRegister, allowed(write, ['orders']), allowed(read, ['reservations']));
const keepsCatalog = allowed(everything, [...catalog, 'ingredients', 'inventory', 'units', 'promotions', 'vouchers']);
/**
 * Full access here covers what supervises grants in part: orders gain delete, and the catalog goes
 * from reading to everything. Stores end up with read and update, while roles stay readable only.
 */
const manages = together(
  supervises,
  keepsCatalog,
  allowed(everything, ['orders', 'payments', 'members', 'member_levels', 'tables', 'reservations', 'deliveries']),
  allowed(everything, ['finance', 'settings', 'features', 'users']),
  allowed(read, ['roles', 'cogs', 'usage']),
  allowed(['update'], ['stores', 'member_topup_corrections']),
);

/**
 * The permissions become text when the module loads, so whoever reads a role has to parse them,
 * and a later change to a set would not reach it.
 */
const role = (id: number, name: string, description: string, permissions: Permissions): Row => ({
  id,
  company_id: company.id,
  name,
  description,
  permissions_json: JSON.stringify(permissions),
  active: true,
});

/**
 * Both the roles and the people take their numbers from here, so the two stay linked if a number
 * changes.
 */
const roleIds = {
  manager: 1,
  supervisor: 2,
  cashier: 3,
  waiter: 4,
  kitchen: 5,
  courier: 6,
  office: 7,
  tabletWaiter: 8,
};

/**
 * The tablet waiter is a waiter with one key more, joined through together so that the plain
 * waiter does not get it. Kitchen and courier are not built on the register's view: they read and
 * update orders but cannot create any.
 */
export const roles: Row[] = [
  role(roleIds.manager, 'Manajer Outlet', 'Menjalankan satu outlet: menu, staf, laporan.', manages),
  role(roleIds.supervisor, 'Supervisor', 'Memimpin shift dan menyetujui koreksi.', supervises),
  role(roleIds.cashier, 'Kasir', 'Menerima pesanan dan pembayaran.', sells),
  role(roleIds.waiter, 'Pelayan', 'Mencatat pesanan di meja.', takesOrders),
  role(
    roleIds.tabletWaiter,
    'Pelayan dengan tablet',
    'Mencatat pesanan di tablet kedua, di dekat kasir.',
    together(takesOrders, { zazavevo_dependency: { read: true } } as Permissions),
  ),
  role(roleIds.kitchen, 'Dapur', 'Melihat dan menyelesaikan pesanan dapur.', allowed(['read', 'update'], ['orders'])),
  role(roleIds.courier, 'Kurir', 'Mengantar pesanan.', allowed(['read', 'update'], ['deliveries', 'orders'])),
  role(
    roleIds.office,
    'Back Office',
    'Merawat menu, stok dan promosi.',
    together(keepsCatalog, allowed(read, ['dashboard', 'reports', 'stores', 'orders', 'members', 'cogs', 'finance'])),
  ),
];

/**
 * Only these four must be given for each person; the rest is optional because users fills in the
 * common values.
 */
type Person = Partial<DemoUser> & Pick<DemoUser, 'id' | 'name' | 'email' | 'role'>;

/**
 * The order counts. The first entry is the one who signs the receivables and the small books.
 * Phone numbers follow the position, and the shift plan takes the first eight people of an outlet.
 * The first of the store ids decides where somebody is planned; the owner has none and so gets no
 * shifts, and logged requests fall back to the first outlet.
 */
const people: Person[] = [
  {
    id: 1,
    name: 'Ratna Wijayakusuma',
    email: 'ratna@kopinusantara.example',
    role: 'admin_store',
    pos_pin: '1945',
    employee_number: 'KN-001',
    demo_title: 'Owner, back office and all outlets',
  },
  {
    id: 2,
    name: 'Bagus Pranajaya',
    email: 'bagus@kopinusantara.example',
    role: 'manager',
    role_profile_id: roleIds.manager,
    pos_pin: '2024',
    store_ids: [1, 2],
    employee_number: 'KN-002',
    demo_title: 'Manager of both outlets',
  },
  {
    id: 3,
    name: 'Hendra Bumiputra',
    email: 'hendra@kopinusantara.example',
    role: 'supervisor',
    role_profile_id: roleIds.supervisor,
    pos_pin: '3141',
    store_ids: [1],
    employee_number: 'KN-003',
    demo_title: 'Supervisor in Menteng',
  },
  {
    id: 4,
    name: 'Sari Rembulan',
    email: 'sari@kopinusantara.example',
    role: 'staff',
    work_mode: 'cashier',
    role_profile_id: roleIds.cashier,
    pos_pin: '2468',
    store_ids: [1],
    employee_number: 'KN-004',
    demo_title: 'Cashier in Menteng, at the register',
  },
  {
    id: 5,
    name: 'Joko Lautan',
    email: 'joko@kopinusantara.example',
    role: 'staff',
    work_mode: 'cashier',
    role_profile_id: roleIds.cashier,
    pos_pin: '1357',
    store_ids: [2],
    employee_number: 'KN-005',
  },
  {
    id: 6,
    name: 'Wulan Kenanga',
    email: 'wulan@kopinusantara.example',
    role: 'staff',
    work_mode: 'auto',
    role_profile_id: roleIds.waiter,
    pos_pin: '8642',
    store_ids: [1],
    employee_number: 'KN-006',
    demo_title: 'Waiter in Menteng',
  },
  {
    id: 7,
    name: 'Agus Wajan',
    email: 'agus@kopinusantara.example',
    role: 'staff',
    work_mode: 'kitchen',
    role_profile_id: roleIds.kitchen,
    store_ids: [1],
    employee_number: 'KN-007',
    demo_title: 'Kitchen in Menteng',
  },
  {
    id: 8,
    name: 'Rudi Angin',
    email: 'rudi@kopinusantara.example',
    role: 'staff',
    work_mode: 'delivery',
    role_profile_id: roleIds.courier,
    store_ids: [1, 2],
    employee_number: 'KN-008',
    demo_title: 'Delivery',
  },
  {
    id: 9,
    name: 'Maya Lintang',
    email: 'maya@kopinusantara.example',
    role: 'staff',
    work_mode: 'backoffice',
    role_profile_id: roleIds.office,
    store_ids: [1, 2],
    employee_number: 'KN-009',
    demo_title: 'Back office staff',
  },
  {
    id: 10,
    name: 'Nina Cempaka',
    email: 'nina@kopinusantara.example',
    password: 'sementara-123',
    password_change_required: true,
    role: 'staff',
    work_mode: 'cashier',
    role_profile_id: roleIds.cashier,
    store_ids: [2],
    employee_number: 'KN-010',
    demo_title: 'New cashier, must change a temporary password',
  },
  {
    id: 11,
    name: 'Tono Merapi',
    email: 'tono@kopinusantara.example',
    role: 'staff',
    work_mode: 'cashier',
    role_profile_id: roleIds.cashier,
    pos_pin: '9753',
    store_ids: [2],
    in_use_at_store_id: 2,
    employee_number: 'KN-011',
    demo_title: 'Cashier whose account is in use on another device',
  },
  {
    id: 12,
    name: 'Dewi Anggrek',
    email: 'dewi@kopinusantara.example',
    role: 'supervisor',
    role_profile_id: roleIds.supervisor,
    pos_pin: '5050',
    store_ids: [1, 2],
    employee_number: 'KN-012',
    demo_title: 'Supervisor of both outlets who is a customer too',
  },
  {
    id: 13,
    name: 'Eko Samudra',
    email: 'eko@kopinusantara.example',
    email_unverified: true,
    role: 'supervisor',
    role_profile_id: roleIds.supervisor,
    store_ids: [1],
    employee_number: 'KN-013',
    demo_title: 'Supervisor who must confirm the email first',
  },
  {
    id: 14,
    name: 'Laras Kemuning',
    email: 'laras@kopinusantara.example',
    role: 'staff',
    work_mode: 'auto',
    role_profile_id: roleIds.tabletWaiter,
    store_ids: [1],
    employee_number: 'KN-014',
    demo_title: 'Waiter in Menteng whose tablet needs a cashier nearby',
  },
];

/**
 * Values before the person are defaults and can be replaced, as user 10 does with a password of
 * their own; the company comes after and cannot. The phone number counts from 1 and is padded to
 * two digits, so the first ends in 0201 and the tenth in 0210. The last two accounts have a null
 * company, which keeps them out of the shift plan and the request log.
 */
export const users: DemoUser[] = [
  ...people.map((person, index) => ({
    phone: `+62 21 5550 02${String(index + 1).padStart(2, '0')}`,
    gender: 'unspecified',
    active: true,
    password,
    ...person,
    company_id: company.id,
  })),
  {
    id: 90,
    name: 'Putri Awan',
    email: 'putri@kuvo.example',
    phone: '+62 21 5550 0900',
    password,
    role: 'admin_it_provider',
    active: true,
    company_id: null,
    demo_title: 'Operator of the platform, console at /zorim',
  },
  {
    id: 91,
    name: 'Bagas Wirawan',
    email: 'bagas@kuvo.example',
    phone: '+62 21 5550 0901',
    password,
    role: 'admin_operation_provider',
    migration_access: true,
    active: true,
    company_id: null,
    demo_title: 'Provider who only moves data, at /migration',
  },
];
