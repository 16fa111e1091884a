import type { CollectionOf, KeptRow, Write } from '../../rows/collections';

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
export function itemWritten({ service: { records }, row, before }: Write<KeptRow<'items'>>): void {
  if (!row) return;
  if (!row.sku && row.auto_generate_sku)
    records.change('items', row, { sku: `ITEM-${String(row.id).padStart(5, '0')}` });
  const cost = row.cogs_source === 'recipe' ? row.cogs_per_unit : row.cost_price;
  // A new one comes last.
  const sort_order = row.sort_order ?? row.id;
  if (cost !== row.cogs_per_unit || sort_order !== row.sort_order)
    records.change('items', records.get('items', row.id)!, { cogs_per_unit: cost, sort_order });
  if (row.barcode === before?.barcode) return;
  const [known] = records.list('item-barcodes', { where: { item_id: row.id, option_id: null, variant_id: null } });
  if (known && !row.barcode) records.remove('item-barcodes', known);
  else if (known) records.change('item-barcodes', known, { barcode: row.barcode });
  else if (row.barcode)
    records.create('item-barcodes', {
      barcode: row.barcode,
      item_id: row.id,
      option_id: null,
      variant_id: null,
      store_id: row.store_id,
      company_id: row.company_id,
    });
}
