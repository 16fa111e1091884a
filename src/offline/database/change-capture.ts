import { applyLocalChanges, type Row, readSection, writeSection } from '../../shared/local-changes';
import type { LocalChange, PosData } from '../../shared/records';

interface CapturedSection {
  /** The JSON text of each row by its id, or that of the whole member under "$". */
  texts: Map<string, string>;
  /** The list itself and its records, which others may hold. */
  list?: Row[];
  rows?: Map<string, Row>;
}

/** Parts of the register data as they were before a change, by name. */
export type ChangeCapture = Map<string, CapturedSection>;

/** What a request may touch, by its path. */
const TOUCHED: [path: RegExp, ...sections: string[]][] = [
  [/\/orders\/-?\d/, 'data.orders'],
  [/\/members\/|\/member-cards\/|\/payments$/, 'data.members'],
  [/\/register-shifts/, 'views.registerShifts'],
  [/bookkeeping/, 'views.bookkeeping'],
  [/cashier-profile/, 'data.cashierProfile'],
  [/receipt-profile/, 'views.receiptProfile', 'data.cashierProfile'],
  [/\/resources\/items/, 'data.items'],
  [/\/resources\/toppings/, 'data.toppings'],
  [/\/resources\/reservations/, 'data.reservations'],
  [/\/pos\/items\//, 'data.items'],
  [/\/pos\/combos\//, 'data.combos'],
  [/seasonal-prices/, 'data.seasonalPrices'],
  [/promotions/, 'views.promotions'],
];

export function captureChange(data: PosData, _method: string, path: string): ChangeCapture {
  const sections = TOUCHED.filter(([pattern]) => pattern.test(path)).flatMap(([, ...names]) => names);
  return new Map(sections.map(section => [section, captureSection(readSection(data, section))]));
}

function captureSection(value: unknown): CapturedSection {
  if (!Array.isArray(value)) return { texts: new Map([['$', textOf(value)]]) };
  const rows = new Map((value as Row[]).filter(row => Object.hasOwn(row, 'id')).map(row => [String(row.id), row]));
  return { texts: new Map([...rows].map(([id, row]) => [id, textOf(row)])), list: value, rows };
}

/** What turns the captured data into the present one. */
export function changesSince(capture: ChangeCapture, data: PosData): LocalChange[] {
  return [...capture].flatMap(([section, { texts, list }]) => {
    const value = readSection(data, section);
    if (list) return changedRows(section, texts, (value ?? []) as Row[]);
    return textOf(value) === texts.get('$') ? [] : [{ section, key: '$', value: value ?? null }];
  });
}

function changedRows(section: string, texts: CapturedSection['texts'], rows: Row[]): LocalChange[] {
  const present = new Set(rows.map(({ id }) => String(id)));
  return [
    ...rows.filter(row => textOf(row) !== texts.get(String(row.id))).map(row => ({ key: String(row.id), value: row })),
    ...[...texts.keys()].filter(id => !present.has(id)).map(key => ({ key, value: null })),
  ].map(change => ({ section, ...change }));
}

/** Puts the captured data back, into the very lists and records that it came from. */
export function rollbackChange(capture: ChangeCapture, data: PosData): PosData {
  for (const [section, { texts, list, rows }] of capture) {
    if (!list) applyLocalChanges(data, [{ section, key: '$', value: JSON.parse(texts.get('$')!) }]);
    else if (section.startsWith('data.') || data.offlineViews) {
      const restored = [...texts].map(([id, text]) => refill(rows!.get(id)!, JSON.parse(text)));
      list.splice(0, list.length, ...restored);
      writeSection(data, section, list);
    }
  }
  return data;
}

function refill(row: Row, fields: Row): Row {
  for (const name of Object.keys(row)) delete row[name];
  return Object.assign(row, fields);
}

function textOf(value: unknown): string {
  return JSON.stringify(value ?? null);
}
