/*
 * Settles what follows from writing an item: its code, its names in other languages, its place,
 * its costs and its barcode. The steps build on each other, so the row is fetched again before a
 * later change.
 */
import { renewCosts } from '../../goods-costs';
import type { CollectionOf, KeptRow, Write } from '../../rows/collections';
import { freeBarcodes, writeBarcode } from './barcodes';
import { withoutFormerNames } from './former-names';

/** Forms send them as texts. */
export const itemFields = {
  category_id: 'number',
  sell_price: 'number',
  member_price: 'number',
  cost_price: 'number',
  min_order: 'number',
  quantity_multiplier: 'number',
  time_unit_minutes: 'number',
  low_stock_threshold: 'number',
} as const satisfies CollectionOf<'items'>['fields'];

/** Items without a code get one, and registers find them by their barcode. */
export function itemWritten({ service, row, before }: Write<KeptRow<'items'>>): void {
  // A deleted item only gives its barcodes back.
  if (!row) {
    freeBarcodes(service, before!.id);
    return;
  }
  const { records } = service;
  // A code that somebody typed is kept. Otherwise id 42 gives 'ITEM-00042'; ids of more than five
  // digits are not cut.
  if (!row.sku && row.auto_generate_sku)
    records.change('items', row, { sku: `ITEM-${String(row.id).padStart(5, '0')}` });
  const names = before ? withoutFormerNames(before, row) : {};
  if (Object.keys(names).length) records.change('items', records.get('items', row.id)!, names);
  // A new one comes last.
  if (row.sort_order == null) records.change('items', records.get('items', row.id)!, { sort_order: row.id });
  renewCosts(service, row.id);
  // An unchanged barcode needs no writing, nor does a new item that came without one.
  if (row.barcode === before?.barcode) return;
  writeBarcode(service, row, row.barcode);
}
