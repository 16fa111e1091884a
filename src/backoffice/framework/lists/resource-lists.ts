/*
 * Holds, for each kind of record, what its list needs: columns, the right behind its buttons, and
 * what its charts count. The table of these descriptions is reached through listOf, which takes a
 * type as plain text and gives undefined for one it does not know. The helpers counted and ranked
 * make the chart functions in that table. Apart from it, recordSearch turns rows into text to
 * search in, and prepares what was typed in the matching way.
 */
import type { Employee, Resource } from '../../../shared/records';
import type { RecordTypes } from '../../../shared/requests/service/records';
import type { Column } from '../../../shared/screen/data-table';
import type { ListScreen } from '../../../shared/screen/list-screen';
import { phoneForms, soughtPhone } from '../../../shared/texts/phone-search';
import { type ChartEntry, countEntries } from '../chart-series';
import { comboColumns, feeColumns, itemColumns } from './catalog-columns';
import {
  employeeColumns,
  memberColumns,
  outletColumns,
  promotionColumns,
  providerUserColumns,
  shiftColumns,
  tierColumns,
  voucherColumns,
} from './people-columns';
import {
  areaColumns,
  ingredientCategoryColumns,
  ingredientColumns,
  supplierColumns,
  tableColumns,
  unitColumns,
} from './stock-columns';

/** What there is to know about the list of one kind of record. */
export interface ResourceList<Row> {
  /**
   * Every kind is called with the arguments that itemColumns takes, so a caller need not know
   * which kind it has. Column functions that take fewer parameters fit as well and ignore the
   * rest.
   */
  columns: (...given: Parameters<typeof itemColumns>) => Column<Row>[];
  /** The right that its buttons ask for. */
  right: Resource;
  /** Whether a row is in use, where rows can be out of it. */
  status?: (row: Row) => unknown;
  /** The chart beside that of the status. */
  breakdown?: Breakdown<Row>;
}

/**
 * The entries are worked out from the rows when a chart is drawn, so one description serves
 * whatever rows are handed in.
 */
export interface Breakdown<Row> {
  title: string;
  about: string;
  entries: (rows: readonly Row[]) => ChartEntry[];
  /**
   * Set where the values are amounts of money; the chart then writes them with idr. Counts leave
   * it out.
   */
  money?: true;
}

/**
 * The keys are the type names that listOf accepts. Most rows are typed by RecordTypes under the
 * same key; the two kinds of user are added by hand, as both are rows of Employee.
 */
export type RowTypes = Pick<
  RecordTypes,
  | 'items'
  | 'combos'
  | 'fees'
  | 'ingredients'
  | 'ingredient-categories'
  | 'units'
  | 'suppliers'
  | 'members'
  | 'member-levels'
  | 'promotions'
  | 'vouchers'
  | 'shifts'
  | 'stores'
  | 'table-groups'
  | 'tables'
> &
  Record<'users' | 'provider-users', Employee>;

/**
 * These two take a row by the one field they read, so they fit several kinds. The value is passed
 * on as it is and judged by truthiness: 1 and true both mean in use, while 0, null and a missing
 * field do not.
 */
const active = (row: { active?: unknown }) => row.active;
const enabled = (row: { enabled?: unknown }) => row.enabled;
const roles = { title: 'Role mix', about: 'People by access role', entries: counted<Employee>(({ role }) => role) };

/**
 * The mapped type asks for an entry under each key of RowTypes and ties its functions to that kind
 * of row, so a new kind does not compile until it has a description. The right often differs from
 * the key: suppliers go by 'inventory', shifts by 'users' and ingredient categories by
 * 'ingredients'.
 */
const LISTS: { [Type in keyof RowTypes]: ResourceList<RowTypes[Type]> } = {
  items: { columns: itemColumns, right: 'items' },
  combos: { columns: comboColumns, right: 'items' },
  fees: { columns: feeColumns, right: 'fees' },
  ingredients: { columns: ingredientColumns, right: 'ingredients' },
  'ingredient-categories': {
    columns: ingredientCategoryColumns,
    right: 'ingredients',
    status: active,
    breakdown: {
      title: 'Ingredients by category',
      about: 'Flat categories without sub-categories',
      entries: ranked(category => category.ingredient_count),
    },
  },
  units: {
    columns: unitColumns,
    right: 'units',
    breakdown: {
      title: 'Unit type mix',
      about: 'Measurement types in use',
      entries: counted(({ unit_type }) => unit_type),
    },
  },
  suppliers: { columns: supplierColumns, right: 'inventory', status: active },
  members: {
    columns: memberColumns,
    right: 'members',
    status: active,
    breakdown: {
      title: 'Optional member cards',
      about: 'Members by assigned virtual card',
      entries: counted(({ member_card }) => member_card?.card_name ?? 'No card'),
    },
  },
  'member-levels': {
    columns: tierColumns,
    right: 'member_levels',
    breakdown: {
      title: 'Card thresholds',
      about: 'Minimum spend by member card',
      entries: ranked(tier => tier.minimum_spend),
      money: true,
    },
  },
  promotions: {
    columns: promotionColumns,
    right: 'promotions',
    status: enabled,
    breakdown: {
      title: 'Promotion scope',
      about: 'Order and item promotions',
      entries: counted(({ scope }) => scope),
    },
  },
  vouchers: {
    columns: voucherColumns,
    right: 'vouchers',
    status: enabled,
    breakdown: {
      title: 'Voucher usage',
      about: 'Redemptions by voucher',
      entries: ranked(voucher => voucher.used_count),
    },
  },
  users: { columns: employeeColumns, right: 'users', status: active, breakdown: roles },
  'provider-users': { columns: providerUserColumns, right: 'provider_users', status: active, breakdown: roles },
  shifts: {
    columns: shiftColumns,
    right: 'users',
    breakdown: {
      title: 'Shift status',
      about: 'Scheduled workforce coverage',
      entries: counted(({ status }) => status),
    },
  },
  stores: {
    columns: outletColumns,
    right: 'stores',
    status: active,
    breakdown: {
      title: 'Store time zones',
      about: 'Locations by local operating time',
      entries: counted(({ timezone }) => timezone),
    },
  },
  'table-groups': { columns: areaColumns, right: 'tables' },
  tables: { columns: tableColumns, right: 'tables' },
};

/** A row of any list. */
export interface ListedRow {
  id: number;
  name?: string;
  store_id?: number | null;
}

export function listOf(type: string): ResourceList<ListedRow> | undefined {
  // Asking for an own key keeps names that objects inherit, such as "toString", from passing as a
  // type. The cast drops the kind of row, so the compiler no longer checks that the rows handed to
  // these columns belong to the type; the caller has to pass matching ones.
  return Object.hasOwn(LISTS, type) ? (LISTS as unknown as Record<string, ResourceList<ListedRow>>)[type] : undefined;
}

/** How a list is searched: for all that its rows say, with the blanks around it, and for a phone however it is written. */
export function recordSearch(rows: readonly ListedRow[]): Pick<ListScreen<ListedRow>, 'searchText' | 'sought'> {
  // The two go together: one row with a phone field, even an empty one, switches the whole list to
  // soughtPhone for what is typed. Otherwise String leaves the typed text as it is.
  return {
    searchText(row) {
      const text = JSON.stringify(row);
      if (!('phone' in row)) return text;
      // A code such as "24-001" is looked for like a phone.
      const codes = text.match(/\d+([\s().-]+\d+)+/g) ?? [];
      // The digits are added to the original text, so both spellings are found: "24-001" also
      // stands there as "24001". The pattern takes a whole run at once, so "24-001-7" becomes
      // "240017"; digits without a separator are in the text already.
      return [text, ...codes.map(code => code.replace(/\D/g, '')), phoneForms(row.phone)].join(' ');
    },
    sought: rows.some(row => 'phone' in row) ? soughtPhone : String,
  };
}

/** How many rows there are of each kind. */
function counted<Row>(kindOf: (row: Row) => string | null | undefined): Breakdown<Row>['entries'] {
  // Declared as a function because LISTS and the role chart call it while the module is still
  // being evaluated; a const further down would not be initialised by then. The same holds for
  // ranked.
  return rows => countEntries(rows, kindOf);
}

/** The rows themselves, the highest first. */
function ranked<Row extends { name: string }>(amountOf: (row: Row) => unknown): Breakdown<Row>['entries'] {
  // A missing amount counts as 0, and numbers that come as text are converted before sorting: "5",
  // null and 20 become 20, 5, 0. The sort works on the new array from map, so the caller's rows
  // keep their order.
  return rows =>
    rows
      .map(row => ({ label: row.name, value: Number(amountOf(row) ?? 0) }))
      .sort((one, other) => other.value - one.value);
}
