/*
 * Describes the earlier system that the sandbox migrates from: its companies with their outlets
 * and staff, and its tables with their targets and sizes. Sizes are given as rates, so a row count
 * follows from an outlet's orders a day and the months it has been open. The compact table rows
 * pass through tableOf once, when the module loads, and come out as OLD_TABLES by schema and
 * OLD_MONTHLY_TABLES for those split by month.
 */
import type { TableMode } from '../../../../../src/shared/requests/service/migration/runs';

/** What becomes of a company's migration, and where it stops. */
export type Course = 'goes through' | 'has workflow gaps' | 'stops half-way' | 'fails in its preview';

/**
 * The transfer tests look a company up by its course and take the first that fits, so a second
 * company with the same course would stay unseen there.
 */
export interface OldCompany {
  id: string;
  name: string;
  code: string;
  course: Course;
  /** The row's own columns, whose meaning somebody has to decide. */
  status: Record<string, string | number | null>;
  shops: OldShop[];
  staff: OldEmployee[];
}

/**
 * Ids are strings throughout, and staff refer to outlets by them, so a changed id has to be
 * changed in the shops lists as well.
 */
export interface OldShop {
  id: string;
  name: string;
  code: string;
  city: string;
  /** In months before the plan. */
  opened: number;
  /**
   * Multiplied with the rate of a table, this gives its rows: 70 orders a day at 2.6 items each
   * make 182 rows of order_item a day.
   */
  ordersADay: number;
  status: Record<string, string | number | null>;
}

/**
 * An employee without a phone or a list of shops is valid. Only the presence of identity_blocker
 * marks an account as held back, and its text is the reason to be shown.
 */
export interface OldEmployee {
  id: string;
  name: string;
  phone?: string;
  email: string;
  role: 'admin_store' | 'staff';
  /** By id; without them, all of the company. */
  shops?: string[];
  /** Why nobody may sign in with this account yet. */
  identity_blocker?: string;
}

/**
 * One object shared by several outlets below, so a change made to it through one of them would
 * show in all; an outlet that differs gets an object of its own.
 */
const open = { shop_status: 1, is_delete: 0 };

/** The merchants of the earlier system: one for each way that a migration can go. */
export const OLD_COMPANIES: OldCompany[] = [
  {
    id: '70214',
    name: 'Kedai Senja Lembayung',
    code: 'SENJA',
    course: 'goes through',
    status: { enterprise_status: 1, audit_status: null },
    shops: [
      { id: '81001', name: 'Senja Dago', code: 'SJ-01', city: 'Bandung', opened: 14, ordersADay: 70, status: open },
      {
        id: '81002',
        name: 'Senja Braga',
        code: 'SJ-02',
        city: 'Bandung',
        opened: 5,
        ordersADay: 45,
        status: { shop_status: 3, is_delete: 0 },
      },
    ],
    staff: [
      {
        id: '9101',
        name: 'Lestari Purnama',
        phone: '+62 22 5550 3101',
        email: 'lestari@senja.example',
        role: 'admin_store',
      },
      {
        id: '9102',
        name: 'Galih Samudra',
        phone: '+62 22 5550 3102',
        email: 'galih@senja.example',
        role: 'staff',
        shops: ['81001'],
      },
      {
        id: '9103',
        name: 'Intan Cahyani',
        email: 'intan@senja.example',
        role: 'staff',
        shops: ['81002'],
        identity_blocker: 'Two old accounts share this login. Review which of them is in use.',
      },
    ],
  },
  {
    id: '70388',
    name: 'Roti Fajar Timur',
    code: 'FAJAR',
    course: 'has workflow gaps',
    status: { enterprise_status: 1, audit_status: 2 },
    shops: [
      {
        id: '81120',
        name: 'Fajar Rungkut',
        code: 'FT-01',
        city: 'Surabaya',
        opened: 30,
        ordersADay: 160,
        status: open,
      },
      { id: '81121', name: 'Fajar Darmo', code: 'FT-02', city: 'Surabaya', opened: 22, ordersADay: 120, status: open },
      { id: '81122', name: 'Fajar Sidoarjo', code: 'FT-03', city: 'Sidoarjo', opened: 9, ordersADay: 90, status: open },
    ],
    staff: [
      {
        id: '9201',
        name: 'Yohana Fajarwati',
        phone: '+62 31 5550 3201',
        email: 'yohana@fajar.example',
        role: 'admin_store',
      },
      {
        id: '9202',
        name: 'Dimas Gandum',
        phone: '+62 31 5550 3202',
        email: 'dimas@fajar.example',
        role: 'staff',
        shops: ['81120', '81121'],
      },
    ],
  },
  {
    id: '70512',
    name: 'Sate Lentera Malam',
    code: 'LENTERA',
    course: 'stops half-way',
    status: { enterprise_status: 1, audit_status: 1 },
    shops: [
      {
        id: '81207',
        name: 'Lentera Malioboro',
        code: 'LM-01',
        city: 'Yogyakarta',
        opened: 18,
        ordersADay: 60,
        status: open,
      },
    ],
    staff: [
      {
        id: '9301',
        name: 'Wahyu Lentera',
        phone: '+62 274 5550 3301',
        email: 'wahyu@lentera.example',
        role: 'admin_store',
      },
      {
        id: '9302',
        name: 'Sekar Bara',
        phone: '+62 274 5550 3302',
        email: 'sekar@lentera.example',
        role: 'staff',
        shops: ['81207'],
      },
    ],
  },
  {
    id: '70640',
    name: 'Es Dawet Sungai Biru',
    code: 'DAWET',
    course: 'fails in its preview',
    status: { enterprise_status: 4, audit_status: null },
    shops: [
      {
        id: '81333',
        name: 'Dawet Simpang Lima',
        code: 'ES-01',
        city: 'Semarang',
        opened: 11,
        ordersADay: 85,
        status: open,
      },
    ],
    staff: [
      {
        id: '9401',
        name: 'Bima Sungkawa',
        phone: '+62 24 5550 3401',
        email: 'bima@dawet.example',
        role: 'admin_store',
      },
    ],
  },
];

export interface OldTable {
  name: string;
  /**
   * Among the tables below, excluded ones name no target, archived ones all go to legacy_records,
   * and native ones go to tables of their own kind.
   */
  mode: TableMode;
  /** The tables here that take its rows. */
  targets: string[];
  /** Its column of time; a table without one is taken whole. */
  date: string | null;
  /** How many there are for each order, or for each outlet where there is no time. */
  rows: number;
}

/**
 * A row in short form, in the order that tableOf unpacks. Targets are one string with commas and
 * no spaces, since tableOf does not trim the parts.
 */
type TableRow = [name: string, mode: TableMode, targets: string, date: string | null, rows: number];

/**
 * The last number changes its meaning with the date before it. The 74 of item has no date and
 * counts for each outlet, while the 0.35 of member_point_log has one and means 35 rows for 100
 * orders.
 */
const TABLES: Record<string, TableRow[]> = {
  vorn_data_center: [
    ['currency', 'excluded', '', null, 34],
    ['dictionary', 'archive', 'legacy_records', null, 212],
    ['region', 'excluded', '', null, 514],
    ['report_template', 'archive', 'legacy_records', null, 9],
    ['sync_log', 'excluded', '', 'create_time', 0.4],
  ],
  vorn_disconf: [
    ['app', 'excluded', '', null, 3],
    ['config', 'excluded', '', null, 61],
    ['config_history', 'excluded', '', null, 118],
  ],
  vorn_item: [
    ['combo', 'native', 'combos', null, 4],
    ['combo_item', 'native', 'combo_groups', null, 13],
    ['ingredient', 'native', 'ingredients', null, 58],
    ['item', 'native', 'items', null, 74],
    ['item_category', 'native', 'categories', null, 9],
    ['item_image', 'native', 'item_images', null, 66],
    ['item_option', 'native', 'variants', null, 21],
    ['item_option_value', 'native', 'variant_values', null, 83],
    ['item_price', 'native', 'items,seasonal_prices', null, 148],
  ],
  vorn_job: [
    ['job_definition', 'excluded', '', null, 17],
    ['job_lock', 'excluded', '', null, 2],
    ['job_log', 'excluded', '', 'start_time', 0.1],
  ],
  vorn_member: [
    ['coupon', 'native', 'coupons', null, 12],
    ['member_account', 'native', 'members', null, 640],
    ['member_balance_log', 'native', 'member_wallet', 'create_time', 0.12],
    ['member_card', 'native', 'member_cards', null, 310],
    ['member_level', 'native', 'member_levels', null, 4],
    ['member_point_log', 'native', 'member_points', 'create_time', 0.35],
  ],
  vorn_open: [
    ['open_app', 'excluded', '', null, 1],
    ['open_token', 'excluded', '', null, 5],
    ['webhook', 'archive', 'legacy_records', null, 2],
  ],
  vorn_order: [
    ['cash_movement', 'native', 'cash_movements', 'create_time', 0.02],
    ['cashier_shift', 'native', 'shifts', 'open_time', 0.02],
    ['reservation', 'native', 'reservations', 'reserve_time', 0.03],
  ],
  vorn_shop: [
    ['employee', 'native', 'users', null, 6],
    ['employee_role', 'native', 'roles', null, 4],
    ['enterprise', 'native', 'companies', null, 1],
    ['printer', 'native', 'printers', null, 3],
    ['shop', 'native', 'stores', null, 1],
    ['shop_area', 'native', 'table_areas', null, 2],
    ['shop_table', 'native', 'tables', null, 18],
    ['tax', 'native', 'fees', null, 2],
  ],
};

/** Orders stand in tables of a month each. */
const MONTHLY: TableRow[] = [
  ['order_discount', 'native', 'order_adjustments', 'create_time', 0.2],
  ['order_header', 'native', 'orders', 'create_time', 1],
  ['order_item', 'native', 'order_items', 'create_time', 2.6],
  ['order_payment', 'native', 'order_payments', 'pay_time', 1.04],
  ['order_status_log', 'archive', 'legacy_records', 'create_time', 1.8],
];

/**
 * In months, like the opened of an outlet. The oldest outlet above opened 30 months before the
 * plan, so the whole history of each lies within this span.
 */
export const MONTHS_KEPT = 36;

/**
 * The check for an empty string matters, because splitting one gives a list with one empty name
 * instead of an empty list. A string such as items,seasonal_prices becomes two targets.
 */
const tableOf = ([name, mode, targets, date, rows]: TableRow): OldTable => ({
  name,
  mode,
  date,
  rows,
  targets: targets ? targets.split(',') : [],
});

/** By their schema. */
export const OLD_TABLES: Record<string, OldTable[]> = Object.fromEntries(
  Object.entries(TABLES).map(([schema, tables]) => [schema, tables.map(tableOf)]),
);
/**
 * Kept apart from OLD_TABLES, because each entry stands for a series of tables, one a month, and
 * its name is only the part they share. The payment table is found by that beginning in
 * previewWarnings.
 */
export const OLD_MONTHLY_TABLES: OldTable[] = MONTHLY.map(tableOf);
