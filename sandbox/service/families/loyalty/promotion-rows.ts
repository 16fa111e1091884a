import { keepOthersItems, offersAt } from '../../offers-at-outlet';
import type { CollectionOf } from '../../rows/collections';
import { requireDiscount } from './offer-codes';

/** Automatic offers, of one outlet or of all. */
export const promotions: CollectionOf<'promotions'> = {
  path: '/api/promotions',
  right: 'promotions',
  readable: true,
  required: ['name', 'discount_type', 'value'],
  written(write) {
    requireDiscount(write.row);
    keepOthersItems(write, 'promotions');
  },
  shown: (service, rows, store) =>
    (store ? offersAt(service, store, rows) : rows).map(promotion => ({
      ...promotion,
      store_name: String(service.records.get('stores', promotion.store_id ?? 0)?.name ?? ''),
      weekdays: [promotion.weekdays ?? []].flat().join(','),
    })),
};
