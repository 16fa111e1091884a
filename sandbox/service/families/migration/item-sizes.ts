/*
 * Reads and writes the sizes of a menu item as rows of a worksheet. Both directions rest on one
 * listing that puts an item's options before its price-setting variants, each tagged with the
 * record type it came from. Going out, an item with sizes is followed by a row per size that
 * repeats its name and code. Coming in, such a row is matched to a size by name, and changes that
 * size or creates an option. The tag also decides where a barcode is kept: on the variant itself,
 * or through the catalog's barcode helpers for an option.
 */
import { setsPrice } from '../../../../src/shared/prices/variant-pricing';
import type { Option, Variant } from '../../../../src/shared/records';
import type { Row } from '../../demo/demo-business';
import type { Service } from '../../service';
import type { Fields } from '../../store/records';
import { barcodeOf, writeBarcode } from '../catalog/barcodes';

/** A size of an item, with a price that holds in place of the item's own. */
export type Size = Row & { type: 'options' | 'variants'; name: string; general_price: number };

const SIZE_FIELDS = ['general_price', 'member_price', 'cost_price', 'is_for_sale'] as const;

/**
 * Variants that setsPrice turns down are left out, so they neither get a row nor count as sizes
 * when an incoming row is matched.
 */
export function sizesOf({ records }: Service, item_id: number): Size[] {
  const sizes = (type: Size['type'], rows: Row[]) => rows.map(row => ({ ...row, type }) as Size);
  const where = { item_id };
  return [
    ...sizes('options', records.list<Row & Option>('options', { where, sort: 'sort_order' })),
    ...sizes('variants', records.list<Row & Variant>('variants', { where, sort: 'sort_order' }).filter(setsPrice)),
  ];
}

/** Each item's sizes below it, in the columns of its worksheet: the item's own price counts for nothing then. */
export function withSizes(service: Service, items: readonly Fields[]): Fields[] {
  return items.flatMap(item => {
    const sizes = sizesOf(service, Number(item.id));
    if (!sizes.length) return [item];
    const { name, sku } = item;
    return [
      { ...item, sell_price: null, member_price: null, cost_price: null },
      ...sizes.map(({ general_price, member_price, cost_price, is_for_sale, ...size }) => ({
        ...{ name, sku, size: size.name, sell_price: general_price, member_price, cost_price },
        barcode: size.type === 'variants' ? size['barcode'] : barcodeOf(service, Number(item.id), size.id),
        is_for_sale: is_for_sale ?? true,
      })),
    ];
  });
}

/** Changes the size that a row names, or makes it. Whoever sells by priced variants gets no other sizes here. */
export function writeSize(service: Service, item: Row, fields: Fields): 'created' | 'updated' | 'unknown' {
  const { records } = service;
  const barcode = String(fields['barcode'] ?? '');
  const { size: name, sell_price: general_price, member_price, cost_price, is_for_sale } = fields;
  // The sheet calls a size's price sell_price, while the record holds it as general_price. Only
  // null is dropped below, so a 0 or a false does overwrite.
  const typed: Fields = { general_price, member_price, cost_price, is_for_sale };
  // An empty cell leaves what is there.
  const filled = Object.fromEntries(
    SIZE_FIELDS.flatMap(field => (typed[field] === null ? [] : [[field, typed[field]]])),
  );
  const sizes = sizesOf(service, item.id);
  // Spaces around the name and its case don't matter: " large " finds "Large". If an option and a
  // variant share a name, the option wins because it is listed first.
  const known = sizes.find(size => size.name.trim().toLowerCase() === String(name).trim().toLowerCase());
  if (known) {
    const isVariant = known.type === 'variants';
    const own = isVariant && barcode ? { barcode } : {};
    records.change(known.type, records.get(known.type, known.id)!, { ...filled, ...own });
    if (!isVariant && barcode) writeBarcode(service, item, barcode, known.id);
    return 'updated';
  }
  if (sizes.some(({ type }) => type === 'variants')) return 'unknown';
  const { store_id, company_id } = item;
  const initial = { sku: '', member_price: null, cost_price: 0, min_order: 1, is_for_sale: true };
  // Spread last, so that neither defaults nor cells replace the owner. With two options already
  // there, the new one gets sort_order 2 and comes third.
  const own = { item_id: item.id, store_id, company_id, name, sort_order: sizes.length };
  const { id } = records.create('options', { ...initial, ...filled, ...own });
  if (barcode) writeBarcode(service, item, barcode, id);
  const stored = records.get('items', item.id)!;
  if (!stored.sell_price) records.change('items', stored, { sell_price: general_price });
  return 'created';
}
