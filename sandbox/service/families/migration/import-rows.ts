import type { ComboItem } from '../../../../src/shared/records';
import type { ImportIssue } from '../../../../src/shared/requests/service/migration/workbooks';
import { readNumber } from '../../../../src/shared/screen/fields';
import { companyFor } from '../../access';
import type { Account } from '../../accounts';
import type { Row } from '../../demo/demo-business';
import { flagIn } from '../../rows/workbook';
import type { Service } from '../../service';
import { ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';
import { type BarcodeHolder, barcodeHolders } from '../catalog/barcodes';
import type { ImportColumn, ImportSheet } from './import-sheets';
import { sizesOf, writeSize } from './item-sizes';
import { readSoldPer } from './sold-per';

export interface ImportOutcome {
  total_rows: number;
  summary: Record<string, { created: number; updated: number; linked: number }>;
  errors: ImportIssue[];
}

/** A worksheet of the file: its heads, and the rows below them. */
export interface FilledSheet {
  sheet: ImportSheet;
  cells: unknown[][];
}

type Target = { account: Account; store: number };

/** Makes and changes what the worksheets say, as far as they are right. Whoever calls it takes it back if they aren't. */
export function writeRows(service: Service, target: Target, sheets: FilledSheet[]): ImportOutcome {
  const outcome: ImportOutcome = { total_rows: 0, summary: {}, errors: [] };
  for (const filled of sheets) new SheetImport(service, target, filled, outcome).run();
  return outcome;
}

const HIGHEST = 999_999_999;

const textOf = (value: unknown) => String(value ?? '').trim();
const keyOf = (value: unknown) => textOf(value).toLowerCase();

class SheetImport {
  private readonly counts = { created: 0, updated: 0, linked: 0 };
  private readonly seen = new Map<string, number>();
  private readonly named = new Map<string, Map<string, Row>>();
  /** The records that this worksheet has written, and the rows that say so. */
  private readonly taken = new Map<number, number>();
  /** Items whose sizes have rows of their own here. */
  private readonly sized = new Set<string>();
  /** New barcodes, and where they stand. */
  private readonly barcodes = new Map<string, { row: number; item: number }>();
  /** Items whose own row is wrong: that says enough. */
  private readonly refused = new Set<string>();

  constructor(
    private readonly service: Service,
    private readonly target: Target,
    private readonly filled: FilledSheet,
    private readonly outcome: ImportOutcome,
  ) {}

  run(): void {
    const { sheet, cells } = this.filled;
    const [heads = [], ...rows] = cells;
    const titles = heads.map(keyOf);
    const missing = Object.values(sheet.columns).find(
      ({ title, mayLack }) => !mayLack && !titles.includes(keyOf(title)),
    );
    if (missing) this.complain(1, missing.title, 'This column is missing. Download the template again.');
    else {
      const cellOf = (row: unknown[], field: string) => keyOf(row[titles.indexOf(keyOf(sheet.columns[field]?.title))]);
      for (const row of rows) if (cellOf(row, 'size')) this.sized.add(cellOf(row, 'sku') || cellOf(row, 'name'));
      for (const [index, row] of rows.entries()) this.write(row, titles, index + 2);
      this.requireFreeBarcodes();
    }
    this.outcome.summary[sheet.name] = this.counts;
  }

  private write(cells: unknown[], titles: string[], row: number): void {
    if (!cells.some(textOf)) return;
    this.outcome.total_rows += 1;
    const { columns, type, initial, shared, written } = this.filled.sheet;
    const complaints = this.outcome.errors.length;
    const fields: Fields = {};
    const size = columns.size && keyOf(cells[titles.indexOf(keyOf(columns.size.title))]);
    for (const [field, column] of Object.entries(columns))
      fields[field] = this.read(column, cells[titles.indexOf(keyOf(column.title))], row, size);
    const code = keyOf(fields.sku);
    if (!code) this.noteOnce('Name', fields.name, row, size);
    if (this.outcome.errors.length > complaints) {
      if (!size) this.refused.add(code || keyOf(fields.name));
      return;
    }

    const { records } = this.service;
    const { account, store } = this.target;
    const before = this.known(type, code, keyOf(fields.name));
    if (size) this.writeSize(before, fields, row);
    if (size || (type === 'items' && !this.heedSizes(before, fields, row))) return;
    // One row has a code, the other only the same name: they are two things, and one would be lost.
    const first = before && this.taken.get(before.id);
    if (first) return void this.complain(row, 'Name', `"${fields.name}" stands in row ${first} already.`);
    // An empty cell leaves what is there.
    const { sold_per, ...others } = fields;
    const filled = {
      ...Object.fromEntries(Object.entries(others).filter(([, value]) => value !== null)),
      ...(sold_per as Fields | null),
    };
    if (before?.items && filled['items']) {
      // A cell can't say what is a choice: the parts that are there stay as they are.
      const partsOf = (parts: unknown) => (parts as ComboItem[]).map(({ item_id }) => item_id).sort();
      if (String(partsOf(before.items)) === String(partsOf(filled['items']))) delete filled['items'];
      else if ((before.items as ComboItem[]).some(({ group_name }) => group_name))
        return void this.complain(row, 'Items', `"${fields.name}" has choices. Change its items in its own form.`);
    }
    const owner = { company_id: companyFor(account), store_id: shared ? null : store };
    const made = before
      ? records.change(type, before, filled)
      : records.create(type, { ...initial, ...filled, ...owner });
    this.taken.set(made.id, row);
    try {
      written?.({ service: this.service, account, row: made, ...(before && { before }) });
    } catch (failure) {
      if (!(failure instanceof ServiceError)) throw failure;
      this.complain(row, undefined, failure.message);
    }
    if (fields['barcode'] && fields['barcode'] !== before?.barcode)
      this.barcodes.set(keyOf(fields['barcode']), { row, item: made.id });
    this.rowsBy(type, 'name').set(keyOf(fields.name), made);
    if (code) this.rowsBy(type, 'sku').set(code, made);
    this.counts[before ? 'updated' : 'created'] += 1;
  }

  private writeSize(item: Row | undefined, fields: Fields, row: number): void {
    if (fields.sell_price === null) return void this.complain(row, 'General price', 'This cell must be filled in.');
    if (!item && this.refused.has(keyOf(fields.sku) || keyOf(fields.name))) return;
    if (!item) return void this.complain(row, 'Size', `"${fields.name}" needs a row of its own above its sizes.`);
    const done = writeSize(this.service, item, fields);
    if (done === 'unknown') this.complain(row, 'Size', `"${fields.name}" has no size "${fields.size}".`);
    else this.counts[done] += 1;
    if (fields['barcode']) this.barcodes.set(keyOf(fields['barcode']), { row, item: item.id });
  }

  /** A scanner finds neither of two things with the same barcode. What this file puts right is right by now. */
  private requireFreeBarcodes(): void {
    if (!this.barcodes.size) return;
    const { account, store } = this.target;
    const holders = new Map<string, BarcodeHolder[]>();
    for (const holder of barcodeHolders(this.service, companyFor(account), store))
      holders.set(keyOf(holder.barcode), [...(holders.get(keyOf(holder.barcode)) ?? []), holder]);
    for (const [code, { row, item }] of this.barcodes) {
      const all = holders.get(code) ?? [];
      const items =
        all.length > 1 ? all.flatMap(({ item_id }) => this.service.records.get('items', item_id) ?? []) : [];
      if (items.length < 2) continue;
      const { name } = items.find(({ id }) => id !== item) ?? items[0]!;
      this.complain(row, 'Barcode', `"${name}" has this barcode already.`);
    }
  }

  /** An item with sizes costs what they say. Its own price would change nothing that anybody pays. */
  private heedSizes(before: Row | undefined, fields: Fields, row: number): boolean {
    const hasSizes = before && sizesOf(this.service, before.id).length > 0;
    const { length } = this.outcome.errors;
    const price = Number(fields.sell_price);
    if (hasSizes || this.sized.has(keyOf(fields.sku) || keyOf(fields.name))) {
      if (price)
        this.complain(
          row,
          'General price',
          `"${fields.name}" is sold in sizes. Change the prices in the rows of its sizes, and leave this cell empty.`,
        );
      Object.assign(fields, { sell_price: before ? null : 0, member_price: null, cost_price: null });
    } else if (fields.sell_price === null) this.complain(row, 'General price', 'This cell must be filled in.');
    return this.outcome.errors.length === length;
  }

  /** A code names one record. By its name a record is known only where the row or the record has no code. */
  private known(type: string, code: string, name: string): Row | undefined {
    const named = this.rowsBy(type, 'name').get(name);
    if (!code) return named;
    return this.rowsBy(type, 'sku').get(code) ?? (keyOf(named?.sku) ? undefined : named);
  }

  /** Null for an empty cell, and for one that has been complained about. */
  private read(column: ImportColumn, cell: unknown, row: number, size?: string): unknown {
    const { title, kind, required, unique, refers, choices, longest = 10_000 } = column;
    const text = textOf(cell);
    if (!text) return required ? this.complain(row, title, 'This cell must be filled in.') : null;
    if (unique) this.noteOnce(title, text, row, unique === 'item' ? size : '');
    if (refers) return this.reference(refers, text, title, row);
    if (kind === 'parts') return this.parts(text, title, row);
    if (kind === 'flag') return flagIn(text) ?? this.complain(row, title, 'Write "yes" or "no".');
    if (kind === 'amount') {
      // Typed as a text, it says what it says in a form.
      const amount = typeof cell === 'number' ? cell : Number(readNumber(text));
      return amount >= 0 && amount <= HIGHEST ? amount : this.complain(row, title, `"${text}" is not a valid amount.`);
    }
    if (kind === 'measure')
      return (
        readSoldPer(text) ?? this.complain(row, title, 'Write what it is sold by, such as "100 g", "kg" or "30 min".')
      );
    if (choices && !choices.includes(text.toLowerCase()))
      return this.complain(row, title, `Use one of these: ${choices.join(', ')}.`);
    if (text.length > longest) return this.complain(row, title, `Write ${longest} characters or fewer.`);
    return choices ? text.toLowerCase() : text;
  }

  private reference(type: string, text: string, title: string, row: number): number | null {
    // People write "kg" for "Kilogram".
    const found = this.rowsBy(type, 'name').get(keyOf(text)) ?? this.rowsBy(type, 'symbol').get(keyOf(text));
    if (!found) return this.complain(row, title, `"${text}" does not exist in this outlet.`);
    this.counts.linked += 1;
    return found.id;
  }

  /** "Espresso; 2 x Croissant; 2,5 x Nastar", which is weighed. */
  private parts(text: string, title: string, row: number): Fields[] {
    return text.split(';').map(part => {
      const [, quantity = '1', item = ''] = /^\s*(?:(\d+(?:[.,]\d+)?)\s*x\s+)?(.*?)\s*$/i.exec(part) ?? [];
      return { item_id: this.reference('items', item, title, row), quantity: Number(quantity.replace(',', '.')) };
    });
  }

  private noteOnce(title: string, value: unknown, row: number, size = ''): void {
    const key = `${title}:${keyOf(value)}:${size}`;
    const first = this.seen.get(key);
    if (first) this.complain(row, title, `"${textOf(value)}" stands in row ${first} already.`);
    else this.seen.set(key, row);
  }

  /** The outlet's records of a type, and those that its company shares, by a text of theirs. */
  private rowsBy(type: string, field: 'name' | 'sku' | 'symbol'): Map<string, Row> {
    const known = this.named.get(`${type}.${field}`);
    if (known) return known;
    const { account, store } = this.target;
    const rows = this.service.records.list(type, { company: companyFor(account) });
    const own = rows.filter(row => (row.store_id ?? store) === store);
    const found = new Map(own.map(row => [keyOf(row[field]), row]));
    found.delete('');
    this.named.set(`${type}.${field}`, found);
    return found;
  }

  private complain(row: number, column: string | undefined, message: string): null {
    this.outcome.errors.push({ sheet: this.filled.sheet.name, row, ...(column && { column }), message });
    return null;
  }
}
