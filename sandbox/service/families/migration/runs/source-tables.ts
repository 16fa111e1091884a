import type { MigrationPlanRequest, PlanTable } from '../../../../../src/shared/requests/service/migration/runs';
import { shiftMonth } from '../../../../../src/shared/time/calendar-days';
import { DEFAULT_TIME_ZONE, epochAt, wallClock } from '../../../../../src/shared/time/wall-clock';
import { ServiceError } from '../../../service-error';
import {
  MONTHS_KEPT,
  OLD_COMPANIES,
  OLD_MONTHLY_TABLES,
  OLD_TABLES,
  type OldCompany,
  type OldShop,
  type OldTable,
} from './old-companies';

const DAY = 24 * 3_600_000;
const MONTH = 30.4 * DAY;

/** Times from the first to before the second. */
type Window = readonly [from: number, to: number];

/** One of the source's tables. */
export interface SourceTable extends OldTable {
  schema: string;
  /** The month that it holds, when there is one for each. */
  month?: Window;
}

export type Scope = Pick<MigrationPlanRequest, 'enterprise_ids' | 'shop_ids' | 'include_lifetime' | 'timezone'> &
  Partial<Pick<MigrationPlanRequest, 'range_start' | 'range_end' | 'range_start_local' | 'range_end_local'>>;

/** All tables of the source as they stood at that time, by schema and name. */
export function sourceTables(at: number): SourceTable[] {
  const months = monthsBefore(at);
  return Object.entries(OLD_TABLES).flatMap(([schema, tables]) => {
    const own = tables.map(table => ({ ...table, schema }));
    if (schema !== 'vorn_order') return own;
    const monthly = OLD_MONTHLY_TABLES.flatMap(table =>
      months.map(({ key, month }) => ({ ...table, schema, name: `${table.name}_${key}`, month })),
    );
    return [...own, ...monthly];
  });
}

/** The plan's tables with the rows of its scope; refuses a window that is none. */
export function selectedTables(scope: Scope, at: number): PlanTable[] {
  const window = windowOf(scope, at);
  const shops = shopsOf(scope);
  return sourceTables(at).map(table => ({
    source_schema: table.schema,
    source_table: table.name,
    migration_mode: table.mode,
    target_tables: table.targets,
    date_column: table.date,
    selected_rows: rowsOf(table, shops, window, at),
    status: 'ready',
  }));
}

export function companiesOf({ enterprise_ids }: Pick<Scope, 'enterprise_ids'>): OldCompany[] {
  return OLD_COMPANIES.filter(({ id }) => enterprise_ids.includes(id));
}

export function shopsOf(scope: Pick<Scope, 'enterprise_ids' | 'shop_ids'>): OldShop[] {
  return companiesOf(scope).flatMap(({ shops }) => shops.filter(({ id }) => scope.shop_ids.includes(id)));
}

function rowsOf(table: SourceTable, shops: OldShop[], window: Window, at: number): number {
  if (!table.date) return table.rows * shops.length;
  const [from, to] = table.month ? overlap(window, table.month) : window;
  const orders = shops.map(({ opened, ordersADay }) => {
    const [first, last] = overlap([from, to], [at - opened * MONTH, at]);
    return ((last - first) / DAY) * ordersADay;
  });
  return Math.round(orders.reduce((sum, some) => sum + some, 0) * table.rows);
}

/** Empty where the two have nothing in common. */
function overlap([from, to]: Window, [start, end]: Window): Window {
  const first = Math.max(from, start);
  return [first, Math.max(first, Math.min(to, end))];
}

function windowOf(scope: Scope, at: number): Window {
  if (scope.include_lifetime) return [0, at];
  const { range_start_local: start, range_end_local: end, timezone } = scope;
  // Who plans a failed preview anew has only the times.
  const window: Window = start && end ? [boundOf(start, timezone), boundOf(end, timezone)] : timesOf(scope);
  if (window[0] < window[1]) return window;
  throw new ServiceError(400, 'DODAVIV_RANGE_INVALID', 'Choose a history window that ends after it starts.');
}

const timesOf = ({ range_start, range_end }: Scope): Window => [range_start ?? Number.NaN, range_end ?? Number.NaN];

/** The bounds are meant in the zone that was typed, not in the browser's. */
function boundOf(local: string, timezone: string): number {
  try {
    return epochAt(local, timezone);
  } catch {
    throw new ServiceError(400, 'DODAVIV_TIMEZONE_INVALID', `“${timezone}” is no time zone. Asia/Jakarta is one.`);
  }
}

function monthsBefore(at: number): { key: string; month: Window }[] {
  const first = `${wallClock(at, DEFAULT_TIME_ZONE).slice(0, 8)}01`;
  return Array.from({ length: MONTHS_KEPT }, (_, index) => {
    const [day, next] = [shiftMonth(first, index + 1 - MONTHS_KEPT)!, shiftMonth(first, index + 2 - MONTHS_KEPT)!];
    const midnight = (date: string) => epochAt(`${date}T00:00`, DEFAULT_TIME_ZONE);
    return { key: day.slice(0, 7).replace('-', ''), month: [midnight(day), midnight(next)] };
  });
}
