/*
 * Checks how a seasonal item gets its price: which window holds at a given time, what general and
 * member prices follow from it, and which status a window reports. Times are small plain numbers
 * passed in as `at`, so nothing depends on the real clock.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Item, SeasonalPrice } from '../records';
import { activeSeasonalWindow, seasonalWindowStatus, withEffectiveSeasonalPrice } from './seasonal-price';

describe('seasonal prices', () => {
  const item = { id: 3, sell_price: 20, member_price: 18, is_seasonal: true } as Item;
  const window = (id: number, start_time: number, end_time: number, price: number): SeasonalPrice => ({
    id,
    item_id: 3,
    start_time,
    end_time,
    price,
    active: true,
  });

  test('the window that began last holds, from its start until just before its end', () => {
    // Windows 2, 4 and 3 tie on their start, so the highest id wins. It stands between the others,
    // so that neither the first nor the last in the list passes by accident.
    const windows = [window(1, 0, 100, 11), window(2, 50, 80, 12), window(4, 50, 80, 14), window(3, 50, 80, 13)];
    // Each of these starts later than 50 and would win at 79 if its item, its `active` flag or its
    // deletion were ignored.
    const others = [
      { ...window(9, 60, 90, 1), item_id: 4 },
      { ...window(8, 60, 90, 1), active: false },
      { ...window(7, 60, 90, 1), delete_time: 5 },
    ];
    const priceAt = (at: number) => activeSeasonalWindow(item, [...windows, ...others], at)?.price;
    assert.deepEqual([0, 49, 50, 79, 80, 99, 100].map(priceAt), [11, 11, 14, 14, 11, 11, undefined]);
    assert.equal(activeSeasonalWindow({ ...item, is_seasonal: false }, windows, 50), null);
  });

  test('members pay the price of the window, unless it has one for them', () => {
    const pricesWith = (windows: SeasonalPrice[], fields: Partial<Item> = {}) => {
      const { effective_sell_price, effective_member_price } = withEffectiveSeasonalPrice(
        { ...item, ...fields },
        windows,
        50,
      );
      return [effective_sell_price, effective_member_price];
    };
    assert.deepEqual(pricesWith([]), [20, 18]);
    assert.deepEqual(pricesWith([], { member_price: null }), [20, 20]);
    assert.deepEqual(pricesWith([window(1, 0, 100, 11)]), [11, 11]);
    // A member price of 0 is a price, not a missing one.
    assert.deepEqual(pricesWith([{ ...window(1, 0, 100, 11), member_price: 0 }]), [11, 0]);
  });

  test('a window says where it stands', () => {
    const statusAt = (at: number) => seasonalWindowStatus(window(1, 10, 20, 5), at)[0];
    assert.deepEqual([9, 10, 19, 20].map(statusAt), ['scheduled', 'active', 'active', 'ended']);
  });
});
