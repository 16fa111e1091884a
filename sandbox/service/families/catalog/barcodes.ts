import type { Row } from '../../demo/demo-business';
import type { KeptRow, Write } from '../../rows/collections';
import type { Service } from '../../service';
import { ServiceError } from '../../service-error';

export interface BarcodeHolder {
  barcode: string;
  item_id: number;
}

/** The barcode of an item, or of one of its sizes. */
export function barcodeOf(service: Service, item_id: number, option_id: number | null = null): string | undefined {
  return rowOf(service, item_id, option_id)?.barcode;
}

/** Registers find it by this one from now on; without one, by none. */
export function writeBarcode(
  service: Service,
  item: Row,
  barcode: string | null | undefined,
  option_id: number | null = null,
): void {
  const { records } = service;
  const { id: item_id, store_id, company_id } = item;
  const known = rowOf(service, item_id, option_id);
  if (known && !barcode) records.remove('item-barcodes', known);
  else if (known && barcode && known.barcode !== barcode) records.change('item-barcodes', known, { barcode });
  else if (!known && barcode)
    records.create('item-barcodes', { barcode, item_id, option_id, variant_id: null, store_id, company_id });
}

/** What is no longer sold leaves its barcodes to others: an item with all that belongs to it, or one of its sizes. */
export function freeBarcodes({ records }: Service, item_id: number, option_id?: number): void {
  const where = option_id ? { item_id, option_id } : { item_id };
  for (const row of records.list('item-barcodes', { where })) records.remove('item-barcodes', row);
  if (option_id) return;
  for (const variant of records.list('variants', { where }))
    if (variant['barcode']) records.change('variants', variant, { barcode: '' });
}

/** Everything in an outlet that a scanner finds, but for combos. */
export function barcodeHolders({ records }: Service, company: number, store: number): BarcodeHolder[] {
  return (['item-barcodes', 'variants'] as const)
    .flatMap(type => records.list<Row & BarcodeHolder>(type, { company }))
    .filter(({ barcode, store_id }) => barcode && (store_id ?? store) === store);
}

/** A scanner would find neither of the two. */
export function refuseBarcodeTwice({ service, row, before }: Write<KeptRow<'items'>>): void {
  const code = keyOf(row?.barcode);
  if (!row || !code || code === keyOf(before?.barcode)) return;
  const holders = barcodeHolders(service, Number(row.company_id), Number(row.store_id));
  const other = holders.find(({ barcode, item_id }) => item_id !== row.id && keyOf(barcode) === code);
  const item = other && service.records.get('items', other.item_id);
  if (item) throw new ServiceError(409, 'BARCODE_TAKEN', `"${item.name}" has this barcode already.`);
}

const keyOf = (barcode: unknown) =>
  String(barcode ?? '')
    .trim()
    .toLowerCase();

function rowOf({ records }: Service, item_id: number, option_id: number | null): (Row & BarcodeHolder) | undefined {
  return records.first<Row & BarcodeHolder>('item-barcodes', { where: { item_id, option_id, variant_id: null } });
}
