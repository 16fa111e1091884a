/*
 * Builds an outlet's fees, its sales types with the menus of two delivery platforms, and its
 * seasonal prices. Ids count up from firstId, and feesOf is called anew wherever a fee's id is
 * needed, so it must give the same ids each time. Dishes and combos are looked up by name in the
 * catalog; a name it doesn't hold makes the lookup throw.
 */
import type { Fee, MultiMenuItem, SalesType, SeasonalPrice, Store } from '../../../src/shared/records';
import { salesType, salesTypes } from '../outlet-defaults';
import { type Catalog, firstId } from './catalog';
import { DAY_MS } from './tills';

/** What is charged on top, and how prices differ by where and when a dish is sold. */

/** As the office's forms store them. */
const tax = { fee_type: 'tax', calculation: 'percentage', is_global: true, apply_scope: 'taxable_items' } as const;
/**
 * Spread first in feesOf, so a fee can override it: the service fee turns 'other' and 'fixed' into
 * 'service' and 'percentage'.
 */
const charge = { fee_type: 'other', calculation: 'fixed', is_global: false, apply_scope: 'order' } as const;

/**
 * Each fee has a fixed offset: if firstId gave 200, packaging would be 202 and bottle 203. bottle
 * names enabled after shared, so its false wins.
 */
export function feesOf(outlet: Store) {
  const id = firstId(outlet, 100);
  const shared = { store_id: outlet.id, enabled: true };
  return {
    service: { ...charge, ...shared, id, name: 'Service 5%', fee_type: 'service', calculation: 'percentage', value: 5 },
    tax: { ...tax, ...shared, id: id + 1, name: 'PB1 10%', value: 10 },
    packaging: { ...charge, ...shared, id: id + 2, name: 'Kemasan', value: 2_000 },
    /** Charged with the bottled coffee only. */
    bottle: { ...charge, ...shared, id: id + 3, name: 'Botol kaca', value: 3_000, enabled: false },
  } satisfies Record<string, Fee>;
}

export const bottledDish = 'Cold Brew Bali';

/**
 * Ties the bottle fee to its one dish. The row borrows the outlet's id, which is unique only while
 * an outlet has a single such row.
 */
export function itemFeesOf(outlet: Store, catalog: Catalog) {
  const bottled = catalog.items.find(item => item.name === bottledDish)!;
  return [{ id: outlet.id, store_id: outlet.id, fee_id: feesOf(outlet).bottle.id, item_id: bottled.id }];
}

export function salesTypesOf(outlet: Store, catalog: Catalog): SalesType[] {
  const fees = feesOf(outlet);
  const first = firstId(outlet, 100);
  // The id that the delivery type will get at the end of this method, needed earlier because both
  // platforms name it as their parent. With delivery at index 2 it is first + 2. salesTypes must
  // hold a type of that category.
  const delivery = first + salesTypes.findIndex(({ category }) => category === 'delivery');
  const priced = (kind: 'item' | 'combo', name: string, general_price: number): MultiMenuItem => ({
    kind,
    id: (kind === 'item' ? catalog.items : catalog.combos).find(row => row.name === name)!.id,
    general_price,
    member_price: null,
  });
  // Keyed by the name of the type; a type that isn't listed spreads undefined and stays as it was.
  const changed: Record<string, Partial<SalesType>> = {
    'Dine In': { fee_ids: [fees.service.id], rounding_enabled: true },
    'Take Away': { fee_ids: [fees.packaging.id], rounding_enabled: true },
    Delivery: { fee_ids: [fees.packaging.id] },
  };
  // The types from salesTypes must stay in front and in order, or delivery would point at another
  // row.
  const types = [
    ...salesTypes.map(type => ({ ...type, ...changed[type.name] })),
    salesType('GrabFood', 'delivery', {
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
    salesType('GoFood', 'delivery', {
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
  return types.map((type, index) => ({ ...type, id: first + index, store_id: outlet.id }));
}

export function seasonalPricesOf(outlet: Store, catalog: Catalog, today: number): SeasonalPrice[] {
  const first = firstId(outlet, 100);
  // from and to count days from today. Inside the object, price is the amount, as the parameter
  // hides the function's name.
  const price = (position: number, name: string, price: number, from: number, to: number): SeasonalPrice => ({
    id: first + position,
    item_id: catalog.items.find(item => item.name === name)!.id,
    price,
    member_price: null,
    start_time: today + from * DAY_MS,
    end_time: today + to * DAY_MS,
    active: true,
  });
  // One price runs now (-5 to 25), one is still to come (7 to 21) and one is over (-40 to -10).
  // All three are active, so only their times set them apart.
  const prices = [
    price(0, 'Jus Mangga', 19_000, -5, 25),
    price(1, 'Es Kopi Klepon', 23_000, 7, 21),
    price(2, 'Es Kelapa Muda', 20_000, -40, -10),
  ];
  return prices.map(row => ({ ...row, store_id: outlet.id }));
}
