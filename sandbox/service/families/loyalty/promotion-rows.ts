/*
 * Describes how promotions are kept: each write passes the shared discount check, and rows are
 * shown with their outlet's name and their weekdays as text.
 */
import type { CollectionOf } from '../../rows/collections';
import { requireDiscount } from './offer-codes';

/** Automatic offers, of one outlet or of all. */
export const promotions: CollectionOf<'promotions'> = {
  path: '/api/promotions',
  right: 'promotions',
  readable: true,
  required: ['name', 'discount_type', 'value'],
  written: ({ row }) => requireDiscount(row),
  // Weekdays may be a list or a single value: [1, 3] becomes "1,3", a text "1,3" stays as it is,
  // and none gives an empty text.
  shown: (service, rows) =>
    rows.map(promotion => ({
      ...promotion,
      store_name: String(service.records.get('stores', promotion.store_id ?? 0)?.name ?? ''),
      weekdays: [promotion.weekdays ?? []].flat().join(','),
    })),
};
