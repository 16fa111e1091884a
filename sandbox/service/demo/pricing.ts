import type { Fee, MultiMenuItem, SalesCategory, SalesType, SeasonalPrice, Store } from '../../../src/shared/records';
import { type Catalog, firstId } from './catalog';

/** What is charged on top, and how prices differ by where and when a dish is sold. */

const day = 86_400_000;

export function feesOf(outlet: Store) {
  const id = firstId(outlet, 100);
  const shared = { store_id: outlet.id, enabled: true, apply_scope: 'order' as const };
  return {
    service: {
      ...shared,
      id,
      name: 'Service 5%',
      fee_type: 'service',
      calculation: 'percentage',
      value: 5,
      is_global: false,
    },
    tax: {
      ...shared,
      id: id + 1,
      name: 'PB1 10%',
      fee_type: 'tax',
      calculation: 'percentage',
      value: 10,
      is_global: true,
    },
    packaging: {
      ...shared,
      id: id + 2,
      name: 'Kemasan',
      fee_type: 'other',
      calculation: 'fixed',
      value: 2_000,
      is_global: false,
    },
    /** Charged with the bottled coffee only. */
    bottle: {
      ...shared,
      id: id + 3,
      name: 'Botol kaca',
      fee_type: 'other',
      calculation: 'fixed',
      value: 3_000,
      enabled: false,
      is_global: false,
    },
  } satisfies Record<string, Fee>;
}

export const bottledDish = 'Cold Brew Bali';

export function itemFeesOf(outlet: Store, catalog: Catalog) {
  const bottled = catalog.items.find(item => item.name === bottledDish)!;
  return [{ id: outlet.id, store_id: outlet.id, fee_id: feesOf(outlet).bottle.id, item_id: bottled.id }];
}

/** A way to sell that costs nothing more, unless it says so. */
export const salesType = (
  name: string,
  category: SalesCategory,
  more: Partial<SalesType> = {},
): Omit<SalesType, 'id'> => ({
  name,
  category,
  channel: category === 'take_away' ? 'pickup' : category,
  platform: '',
  active: true,
  status: 'active',
  fee_ids: [],
  platform_fee: null,
  rounding_enabled: false,
  rounding_rule: { calculation: 'floor', unit: 100 },
  ...more,
});

export function salesTypesOf(outlet: Store, catalog: Catalog): SalesType[] {
  const fees = feesOf(outlet);
  const first = firstId(outlet, 100);
  const delivery = first + 3;
  const priced = (kind: 'item' | 'combo', name: string, general_price: number): MultiMenuItem => ({
    kind,
    id: (kind === 'item' ? catalog.items : catalog.combos).find(row => row.name === name)!.id,
    general_price,
    member_price: null,
  });
  const type = (position: number, ...what: Parameters<typeof salesType>): SalesType => ({
    id: first + position,
    ...salesType(...what),
  });
  const types = [
    type(0, 'Dine In', 'dine_in', { fee_ids: [fees.service.id], rounding_enabled: true }),
    type(1, 'Pickup', 'pickup', { fee_ids: [fees.packaging.id] }),
    type(2, 'Take Away', 'take_away', { fee_ids: [fees.packaging.id], rounding_enabled: true }),
    type(3, 'Delivery', 'delivery', { fee_ids: [fees.packaging.id] }),
    type(4, 'GrabFood', 'delivery', {
      platform: 'grabfood',
      multi_menu: {
        parent_sales_type_id: delivery,
        general_adjustment_percent: 20,
        member_adjustment_percent: 20,
        start_time: '08:00',
        end_time: '21:30',
        all_items: true,
        items: [
          priced('item', 'Es Kopi Susu Nusantara', 27_000),
          priced('item', 'Nasi Goreng Kampung', 46_000),
          priced('combo', 'Paket Makan Siang', 69_000),
        ],
      },
    }),
    type(5, 'GoFood', 'delivery', {
      platform: 'gofood',
      multi_menu: {
        parent_sales_type_id: delivery,
        general_adjustment_percent: 25,
        member_adjustment_percent: 25,
        weekdays: [1, 2, 3, 4, 5, 6],
        start_time: '10:00',
        end_time: '21:00',
        all_items: false,
        items: [
          priced('item', 'Es Kopi Gula Aren', 29_000),
          priced('item', 'Nasi Ayam Geprek', 45_000),
          priced('item', 'Mie Goreng Jawa', 44_000),
          priced('item', 'Pisang Goreng Madu', 24_000),
          priced('combo', 'Paket Berdua', 159_000),
        ],
      },
    }),
  ];
  return types.map(row => ({ ...row, store_id: outlet.id }));
}

export function seasonalPricesOf(outlet: Store, catalog: Catalog, now: number): SeasonalPrice[] {
  const first = firstId(outlet, 100);
  const price = (position: number, name: string, price: number, from: number, to: number): SeasonalPrice => ({
    id: first + position,
    item_id: catalog.items.find(item => item.name === name)!.id,
    price,
    member_price: null,
    start_time: now + from * day,
    end_time: now + to * day,
    active: true,
  });
  const prices = [
    price(0, 'Jus Mangga', 19_000, -5, 25),
    price(1, 'Es Kopi Klepon', 23_000, 7, 21),
    price(2, 'Es Kelapa Muda', 20_000, -40, -10),
  ];
  return prices.map(row => ({ ...row, store_id: outlet.id }));
}
