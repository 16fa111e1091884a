/*
 * Checks the register's own price arithmetic on a small menu: items, variants, combos, member
 * cards and seasons, and what repricing does to the lines of a ticket. The tests change the menu
 * in the shared state directly and call the pricing functions again, which read it anew. Member 1
 * has member prices, member 2 has 15% off, and member 3 has 10% off some items. The expected
 * amounts follow from these.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { toasts } from '../../../../tools/testing/main-page';
import { groupedItemVariants } from '../../../shared/prices/variant-groups';
import type { CartLine } from '../../../shared/records';
import { state } from '../../../shell/state';
import { line, setTicket, useTicket } from '../ticket.fixture';
import { posComboPrice, posItemPrice, soldPrice } from './client-pricing';
import { posItemPriceRange } from './item-price-range';
import { localPricingLines } from './local-pricing-lines';
import { followMenuPrices, repriceCart, tellGoneTable } from './reprice-cart';

describe('prices at the register', () => {
  useTicket();
  // Hands out the row of the menu itself, so assigning to it changes what the pricing functions
  // read.
  const itemOf = (id: number) => state.posData!.items.find(item => item.id === id)!;
  const variantOf = (id: number) => state.posData!.variants.find(variant => variant.id === id)!;

  test('follow the card of the ticket’s member', () => {
    const prices = (itemId: number) => [null, 1, 2, 3].map(member => posItemPrice(itemOf(itemId), null, null, member));
    assert.deepEqual(prices(1), [20_000, 18_000, 17_000, 20_000]);
    assert.deepEqual(prices(2), [10_000, 10_000, 8_500, 9_000]);
    assert.deepEqual(prices(3), [30_000, 30_000, 30_000, 30_000], 'without discounts');
    Object.assign(itemOf(2), { sell_price: 345 });
    // 345 less 15% is 293.25: the fraction is kept.
    assert.equal(posItemPrice(itemOf(2), null, null, 2), 293.25);
  });

  test('follow the seasons, on the tile as on the ticket', () => {
    const now = Date.now();
    const season = {
      id: 1,
      item_id: 1,
      price: 15_000,
      member_price: null,
      start_time: now - 5,
      end_time: now + 60_000,
    };
    // The effective price says 20,000 while the season says 15,000; the running season has to win.
    Object.assign(itemOf(1), { is_seasonal: 1, effective_sell_price: 20_000 });
    state.posData!.seasonalPrices = [{ ...season, active: 1 }];
    const tile = () => posItemPriceRange(state.posData!, itemOf(1), { options: new Map(), variants: new Map() }).active;
    assert.deepEqual([posItemPrice(itemOf(1)), tile()], [15_000, 15_000]);
    // The row is still marked active, but its end has passed, and that decides.
    state.posData!.seasonalPrices[0]!.end_time = now - 1;
    assert.deepEqual([posItemPrice(itemOf(1)), tile()], [20_000, 20_000]);
  });

  test('add up a combo from what is in it and how often it was picked', () => {
    const [combo] = state.posData!.combos;
    const drink = (quantity: number) => ({ combo_item_id: 72, quantity, variant_ids: [23] });
    const toppings = [{ topping_id: 61, quantity: 1 }];
    assert.equal(posComboPrice(combo!, null), 51_000);
    // Five of choice 71 add nothing. The drink adds 4,000 and twice the 2,000 of its variant:
    // 51,000 + 8,000.
    assert.equal(posComboPrice(combo!, null, [{ combo_item_id: 71, quantity: 5 }, drink(1)]), 59_000);
    // The member's combo starts at 46,000. Each of the two picks adds 4,000 and twice 5,000 for
    // variant and topping, which makes 74,000.
    assert.equal(posComboPrice(combo!, 1, [{ ...drink(2), toppings }]), 46_000 + 2 * (4_000 + 2 * (2_000 + 3_000)));
  });

  test('show on a tile from where they start', () => {
    const index = { options: new Map(), variants: new Map([[2, state.posData!.variants]]) };
    const range = (id: number) => posItemPriceRange(state.posData!, itemOf(id), index);
    assert.deepEqual(
      [range(1), range(2)],
      [
        { active: 20_000, from: false },
        { active: 9_000, from: true },
      ],
    );
    // Without the size of 9,000 one size is left, so "from" goes. The tile shows its 14,000 and
    // not the item's own 10,000, as a size must be chosen.
    variantOf(22).is_for_sale = 0;
    assert.deepEqual(range(2), { active: 14_000, from: false });
  });

  test('change on the ticket with its member, but not where somebody set them', () => {
    const lines: CartLine[] = [
      line(1),
      line(2, { variant_ids: [21, 23], toppings: [{ topping_id: 61, name: 'Jelly', price: 3_000, quantity: 2 }] }),
      line(1, { priceOverride: 5_000, unitPrice: 5_000 }),
      line(1, { is_gift: true, unitPrice: 7 }),
      line(1, { variant_ids: [99], unitPrice: 8 }),
      { combo_id: 7, name: 'Paket', quantity: 1, unitPrice: 1 },
      { is_custom: true, name: 'Es batu', quantity: 1, unitPrice: 2_000, priceOverride: 2_000 },
    ];
    setTicket(lines, { member_id: '1' });
    state.cartPreview = { key: 'old', data: {} };
    assert.ok(repriceCart());
    // The gift goes from 7 to 0 and the combo from 1 to the member's 46,000. The line with the
    // unknown variant 99 can't be priced and keeps its 8, and the prices that were set stay.
    assert.deepEqual(
      lines.map(({ unitPrice }) => unitPrice),
      [18_000, 20_000, 5_000, 0, 8, 46_000, 2_000],
    );
    assert.equal(state.cartPreview, null);
    state.cartPreview = { key: 'new', data: {} };
    // Nothing differs the second time, so the preview survives; dropping it here would ask the
    // service for the same ticket again.
    assert.ok(!repriceCart() && state.cartPreview);
  });

  test('change with the menu, and the cashier hears of it; what has left the menu keeps its price', () => {
    const selection = { combo_item_id: 72, quantity: 1, variant_ids: [], option_id: null, toppings: [], notes: '' };
    // 51,000 for the combo and 4,000 for the drink: already the menu's price, so the first run has
    // nothing to tell.
    const combo = { combo_id: 7, name: 'Paket', quantity: 1, unitPrice: 55_000, combo_selections: [selection] };
    const lines: CartLine[] = [line(1), combo];
    setTicket(lines);
    followMenuPrices();
    assert.deepEqual(toasts(), []);
    Object.assign(itemOf(1), { name: 'Black coffee', sell_price: 22_000 });
    // The drink that was picked is no longer in the combo, so its line can't be priced and stays
    // at 55,000.
    state.posData!.combos[0]!.items = state.posData!.combos[0]!.items.filter(({ id }) => id !== 72);
    followMenuPrices();
    assert.deepEqual([lines.map(({ unitPrice }) => unitPrice), toasts().length], [[22_000, 55_000], 1]);
    assert.match(toasts()[0]!, /Black coffee$/);
    // The member price is still 18,000 although the item now costs 22,000, so the line changes by
    // its buyer alone.
    setTicket(lines, { member_id: '1' });
    followMenuPrices();
    assert.deepEqual([lines[0]!.unitPrice, toasts().length], [18_000, 1], 'another buyer is no news');
  });

  test('come with the news that the ticket has lost its table, once', () => {
    const tell = (table_id: string) => {
      setTicket([line(1)], { table_id, channel: 'dine_in' });
      tellGoneTable(state.posData!);
      return toasts().length;
    };
    // The count runs on over the calls: table 4 exists, an empty id means no table, and 99 is told
    // the first time only.
    assert.deepEqual(['4', '', '99', '99'].map(tell), [0, 0, 1, 1]);
  });

  test('that somebody set are sold with the percentage of the card too', () => {
    const toppings = [{ topping_id: 61, name: 'Jelly', price: 3_000, quantity: 1 }];
    const lines: CartLine[] = [
      { is_custom: true, name: 'Cake', quantity: 1, unitPrice: 200_000, priceOverride: 200_000 },
      line(2, { priceOverride: 20_000, unitPrice: 23_000, toppings }),
      line(3, { priceOverride: 20_000, unitPrice: 20_000 }),
      line(2, { priceOverride: 20_000, unitPrice: 0, is_gift: true }),
    ];
    const sold = (member_id: string) => {
      setTicket(lines, { member_id });
      return lines.map(line => soldPrice(line));
    };
    assert.deepEqual(sold(''), [200_000, 23_000, 20_000, 0]);
    // 200,000 less 15% is 170,000. On the second line only the 20,000 is lowered, to 17,000, and
    // the topping's 3,000 comes on top.
    assert.deepEqual(sold('2'), [170_000, 20_000, 20_000, 0], 'not off toppings, nor where the menu gives no discount');
    assert.deepEqual(sold('3'), [200_000, 21_000, 20_000, 0], 'a card for some items only');
  });

  test('go to the device with what member prices save, and without percentages', () => {
    const gift = line(1, { is_gift: true, unitPrice: 0 });
    const own = line(1, {
      priceOverride: 15_000,
      quantity: 2,
      toppings: [{ topping_id: 61, name: '', price: 500, quantity: 2 }],
    });
    const priced = (member: number) =>
      localPricingLines([line(1, { quantity: 3 }), gift, own], member).map(row => [
        row.unit_price,
        row.member_price_savings,
      ]);
    // The card saves 2,000 apiece: 6,000 on three, and 4,000 on two even where the price was set
    // by hand. That price is 15,000 with two toppings of 500.
    assert.deepEqual(priced(1), [
      [18_000, 6_000],
      [0, 0],
      [16_000, 4_000],
    ]);
    // The 15% of this card is left out here: the full 20,000 goes along and no savings.
    assert.deepEqual(priced(2), [
      [20_000, 0],
      [0, 0],
      [16_000, 0],
    ]);
    assert.throws(() => localPricingLines([{ item_id: 99, name: 'Gone', quantity: 1, unitPrice: 1 }]), /no longer/);
  });

  test('make a group of variants single and required when one of them sets the price', () => {
    // Variant 24 is a copy of an extra, put in a group spelled with other capitals and spaces; it
    // must still join the sizes.
    const groups = groupedItemVariants([
      ...state.posData!.variants,
      { ...variantOf(23), id: 24, group_name: ' size ' },
    ]);
    const seen = groups.map(({ key, name, selection_type, is_required, values }) => [
      ...[key, name, selection_type, is_required],
      values.map(({ id }) => id),
    ]);
    assert.deepEqual(seen, [
      ['size', 'Size', 'single', true, [21, 22, 24]],
      ['extra', 'Extra', 'single', false, [23]],
    ]);
  });
});
