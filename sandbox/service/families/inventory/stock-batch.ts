/*
 * Lets the stock settings of an outlet's items, sizes and variants be edited in a workbook. The
 * template is filled from the current records, and the preview turns a returned file into a before
 * and an after for the rows that differ. Nothing in the records is written at that point: the
 * differences are kept under a token, together with their store. The commit takes that token,
 * applies the kept differences to the records as they are by then, and marks the check as applied,
 * so a repeated request gets the same answer without a second write.
 */
import { randomUUID } from 'node:crypto';
import { readSheet } from 'read-excel-file/node';
import { quantity } from '../../../../src/shared/quantity';
import { readDecimal, readNumber } from '../../../../src/shared/screen/fields';
import { requireRight, requireStore } from '../../access';
import type { Account } from '../../accounts';
import { bodyFields, queryOf } from '../../request-body';
import { flagIn, workbookFile } from '../../rows/workbook';
import { type Family, newRoutes, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import { bookDifference } from '../../stock-book';
import type { Fields } from '../../store/records';
import { type StockThing, stockItems, thingsOf } from './stock-items';

/**
 * Columns are found by these titles and not by their place, so they may be reordered in the sheet;
 * a renamed title makes the file unreadable.
 */
const COLUMNS = {
  key: 'ID',
  item: 'Item',
  code: 'Code',
  size: 'Size',
  cost_price: 'Cost',
  stock_tracking_enabled: 'Open Inventory',
  stock_quantity: 'Initial Inventory',
  inventory_warning_enabled: 'Open Warning',
  low_stock_threshold: 'Inventory Warning',
};
/**
 * Switches are held as 0 or 1 too, so that two settings can be compared with a plain !==.
 */
type Settings = Record<(typeof SETTINGS)[number], number>;
const SETTINGS = [
  ...(['cost_price', 'stock_tracking_enabled', 'stock_quantity'] as const),
  ...(['inventory_warning_enabled', 'low_stock_threshold'] as const),
];
const SWITCHES: readonly string[] = ['stock_tracking_enabled', 'inventory_warning_enabled'];
/**
 * Limits what the preview replies; the kept check holds all changes.
 */
const SHOWN = 100;
const CHECKS = 'stock-batch';

interface Change {
  type: StockThing['type'];
  id: number;
  name: string;
  choice: string;
  before: Settings;
  after: Settings;
}

interface Check {
  store: number;
  changes: Change[];
  applied?: true;
}

/** The stock settings of many goods, from a workbook: checked first, then applied as a whole. */
export const stockBatch: Family = service => {
  const { records, values } = service;
  const storeOf = (account: Account, asked: string | undefined) => {
    requireRight(account, 'inventory', 'create');
    requireRight(account, 'inventory', 'update');
    return requireStore(account, asked)!;
  };
  return newRoutes()
    .get('/api/item-stock/template.xlsx', c => {
      const things = thingsOf(stockItems(service, storeOf(c.var.account, c.req.query('store_id'))));
      return workbookFile('item-stock-template.xlsx', COLUMNS, things.map(templateRow));
    })
    .post('/api/item-stock/batch/preview', async c => {
      const store = storeOf(c.var.account, queryOf(c).store_id);
      const { file } = await bodyFields(c);
      const rows = await cellsOf(file);
      const { scanned, changes, errors } = compare(service, store, rows);
      // One bad row withholds the token, and with it the whole file. A file that changes nothing
      // gets none either.
      const token = changes.length && !errors.length ? randomUUID() : undefined;
      if (token) values.set(CHECKS, token, { store, changes } satisfies Check);
      // A scanned row ends as an error, a change or neither, so the rest is unchanged: 150
      // scanned, 3 changed and 2 wrong leave 145.
      return {
        data: {
          scanned,
          changed: changes.length,
          unchanged: scanned - changes.length - errors.length,
          error_count: errors.length,
          errors,
          token,
          changes: changes.slice(0, SHOWN).map(({ type: _type, id: _id, ...shown }) => shown),
        },
      };
    })
    .post('/api/item-stock/batch/commit', async c => {
      const store = storeOf(c.var.account, queryOf(c).store_id);
      const token = String((await bodyFields(c)).token ?? '');
      const check = values.get<Check>(CHECKS, token);
      // A check that is not found and one made for another store are answered alike.
      if (check?.store !== store) throw new ServiceError(410, 'CHECK_GONE', 'Choose the file again to check it.');
      // Whoever has not heard the reply asks again.
      if (!check.applied)
        records.together(() => {
          for (const change of check.changes) apply(service, change, `${CHECKS} ${token}`);
          // Marked in the same together as the writes, so that the mark belongs to the step it
          // vouches for.
          values.set(CHECKS, token, { ...check, applied: true });
        });
      return { data: { changed: check.changes.length } };
    });
};

function templateRow(thing: StockThing): Fields {
  const { type, item, row } = thing;
  return {
    ...{
      key: `${type}-${row.id}`,
      item: item.name,
      code: row.sku || item.sku,
      size: type === 'items' ? null : row.name,
    },
    ...settingsOf(thing),
  };
}

/**
 * Gives the template its cells and compare its starting point, so both fill gaps alike: a size
 * without a cost takes that of its item, and a warning that was not set counts as on.
 */
function settingsOf({ item, row }: StockThing): Settings {
  return {
    cost_price: Number(row.cost_price ?? item.cost_price ?? 0),
    stock_tracking_enabled: Number(!!row.stock_tracking_enabled),
    stock_quantity: Number(row.stock_quantity ?? 0),
    inventory_warning_enabled: Number(row.inventory_warning_enabled ?? true),
    low_stock_threshold: Number(row.low_stock_threshold ?? 0),
  };
}

async function cellsOf(file: unknown): Promise<unknown[][]> {
  const unreadable = new ServiceError(422, 'INVALID_WORKBOOK', 'This file is no stock template. Download it again.');
  if (!(file instanceof File)) throw unreadable;
  const rows = await readSheet(Buffer.from(await file.arrayBuffer())).catch(() => {
    throw unreadable;
  });
  // The first row must hold all titles, in any order; the ?. covers a sheet without rows.
  if (!Object.values(COLUMNS).every(title => rows[0]?.includes(title))) throw unreadable;
  return rows;
}

function compare(service: Service, store: number, [heads = [], ...rows]: unknown[][]) {
  // The key has the form that templateRow writes, such as options-12, because ids alone may be
  // shared by an item and a size.
  const things = new Map(thingsOf(stockItems(service, store)).map(thing => [`${thing.type}-${thing.row.id}`, thing]));
  const changes: Change[] = [];
  const errors: { row: number; message: string }[] = [];
  const seen = new Set<string>();
  const cell = (row: unknown[], field: keyof typeof COLUMNS) => row[heads.indexOf(COLUMNS[field])];
  let scanned = 0;
  rows.forEach((row, index) => {
    if (row.every(isBlank)) return;
    scanned += 1;
    const key = String(cell(row, 'key') ?? '');
    const thing = things.get(key);
    const wrong = SETTINGS.find(field => Number.isNaN(readSetting(field, cell(row, field))));
    // The first reason wins, so a row is reported once even if several things are wrong with it.
    const message =
      (!thing && 'This record is not in this outlet.') ||
      (seen.has(key) && 'This record stands here twice.') ||
      (wrong && `${COLUMNS[wrong]} is not valid.`);
    seen.add(key);
    // The index starts at 0 below the heading row and sheets count from 1, so index 7 is row 9.
    if (message) errors.push({ row: index + 2, message });
    if (message || !thing) return;
    const before = settingsOf(thing);
    const after = Object.fromEntries(SETTINGS.map(field => [field, readSetting(field, cell(row, field))])) as Settings;
    if (isBlank(cell(row, 'cost_price'))) after.cost_price = Number(thing.row.general_price ?? thing.item.sell_price);
    const { type, item } = thing;
    const choice = type === 'items' ? '' : String(thing.row.name);
    if (SETTINGS.some(field => before[field] !== after[field]))
      changes.push({ type, id: thing.row.id, name: item.name, choice, before, after });
  });
  return { scanned, changes, errors };
}

const isBlank = (value: unknown): boolean => String(value ?? '').trim() === '';

/** NaN for what can't be meant. Only a stock may be below 0. */
function readSetting(field: (typeof SETTINGS)[number], value: unknown): number {
  if (isBlank(value)) return 0;
  // With ?? a false stays 0, and only a missing answer becomes NaN.
  if (SWITCHES.includes(field)) return Number(flagIn(value) ?? Number.NaN);
  // Typed as a text, it says what it says in a form.
  const read = field === 'cost_price' ? readNumber : readDecimal;
  const amount = typeof value === 'number' ? value : Number(read(String(value)));
  // NaN < 0 is false, so an amount that could not be read stays NaN here.
  return amount < 0 && field !== 'stock_quantity' ? Number.NaN : amount;
}

/** Only what the file changed: the rest may have moved since it was checked. */
function apply(service: Service, { type, id, before, after }: Change, source: string): void {
  const row = service.records.get(type, id);
  if (!row) throw new ServiceError(409, 'RECORD_GONE', 'Something in this file was deleted. Check the file again.');
  // Compares the two sides of the check, not the current row, so a setting the file left alone
  // keeps what others wrote since.
  const changed = SETTINGS.filter(field => field !== 'stock_quantity' && before[field] !== after[field]);
  const fields = changed.map(field => [field, SWITCHES.includes(field) ? !!after[field] : after[field]]);
  const written = fields.length ? service.records.change(type, row, Object.fromEntries(fields)) : row;
  // What was sold since the check is gone for good.
  const found = after.stock_quantity - before.stock_quantity;
  // The difference is added to the stock of now: checked at 10 and typed as 1000 gives 990, and if
  // 2 were sold meanwhile, 8 + 990 makes 998.
  if (found) bookDifference(service, type, written, quantity(Number(row.stock_quantity ?? 0) + found), source);
}
