import type { Promotion } from '../../../../src/shared/records';
import type { Row } from '../../demo/demo-business';
import type { Collection } from '../../rows/collections';
import { requireDiscount } from './offer-codes';

/** Automatic offers, of one outlet or of all. */
export const promotions: Collection = {
  path: '/api/promotions',
  right: 'promotions',
  readable: true,
  required: ['name', 'discount_type', 'value'],
  written: ({ row }) => requireDiscount(row),
  shown: ({ records }, rows) =>
    (rows as (Promotion & Row)[]).map(promotion => ({
      ...promotion,
      store_name: String(records.get('stores', promotion.store_id ?? 0)?.name ?? ''),
      weekdays: [promotion.weekdays ?? []].flat().join(','),
    })),
};
