/*
 * Draws the seasonal price view into a bare page and reads the result back from the DOM: the
 * defaults of a new window, the badges and buttons of saved windows, and what replaces the form
 * when prices can't be set. The view reads permissions and the chosen ids from the shared state,
 * so that is set up anew before each test. Window times are small numbers around a seasonalEpoch
 * of 50, which stands for now.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { draw } from '../../../shared/page/html';
import type { Item, SeasonalPrice } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { cashierSeasonalPricing } from './seasonal-prices';

describe('seasonal prices at the register', () => {
  usePage('<main></main>');
  const all = { read: true, create: true, update: true, delete: true };
  // The half rupiah shows that the form rounds: 18,500.5 becomes 18.501 in the price field.
  const item: Item = { id: 2, name: 'Jus mangga', sell_price: 18_500.5, is_seasonal: 1 };
  const window = (id: number, start_time: number, more: Partial<SeasonalPrice> = {}): SeasonalPrice => {
    return { id, item_id: 2, price: 900.25, start_time, end_time: 100, active: 1, ...more };
  };
  const show = (seasonalPrices: SeasonalPrice[]) =>
    draw($('main')!, cashierSeasonalPricing({ items: [item], seasonalPrices, seasonalEpoch: 50 }));
  const value = (name: string) => $<HTMLInputElement>(`[name="${name}"]`)!.value;

  beforeEach(() => {
    connectAllBut({});
    const boot = sessionOf({ permissions: { seasonal_prices: all }, stores: [{}] });
    // Drawing writes the chosen item's id into the state, so both ids go back to null or one test
    // would steer the next.
    Object.assign(state, { boot, storeId: 7, cashierSeasonalItemId: null, cashierSeasonalPriceId: null });
  });

  test('begin at the next five minutes, for a week, with the price in whole rupiah', t => {
    for (const [now, start] of [
      ['10:02:30', '10:05'],
      ['10:05:00', '10:05'],
    ]) {
      // A time between two steps moves up, and one that is exactly on a step stays. The clock is
      // reset after each round because mock timers can't be enabled twice.
      t.mock.timers.enable({ apis: ['Date'], now: Date.parse(`2026-05-20T${now}+07:00`) });
      show([]);
      assert.deepEqual([value('start_time'), value('end_time')], [`2026-05-20T${start}`, `2026-05-27T${start}`]);
      t.mock.timers.reset();
    }
    assert.equal(value('price'), '18.501');
  });

  test('say what holds now, and let each role do what it may', () => {
    // At 50, the window that starts at 50 is active and the one that ends at 50 has ended. Sorted
    // by start (10, 20, 50, 60), the badges come in the order asserted below. The negative id gets
    // no edit button, which leaves three.
    const windows = [window(9, 50), window(8, 10, { end_time: 50 }), window(-4, 60), window(7, 20, { active: 0 })];
    state.cashierSeasonalPriceId = 9;
    show(windows);
    const labels = $$('.seasonal-window .badge').map(({ textContent }) => textContent);
    assert.deepEqual(labels, ['Ended', 'Inactive', 'Active now', 'Scheduled']);
    assert.deepEqual([$$('[data-seasonal-edit]').length, value('price')], [3, '900']);
    assert.match($('.seasonal-window:last-child')!.textContent!, /Synchronize before editing/);

    state.boot!.permissions.seasonal_prices = { read: true };
    show(windows);
    assert.equal($('[data-seasonal-edit], [data-seasonal-delete], form'), null);
    assert.match($('.seasonal-editor')!.textContent!, /View only/);
  });

  test('can’t be promised for what is sold in sizes', () => {
    const options = [{ id: 3, item_id: 2, name: 'Besar', general_price: 21_000 }];
    draw($('main')!, cashierSeasonalPricing({ items: [item], options, seasonalPrices: [], seasonalEpoch: 50 }));
    assert.equal($('form'), null);
    assert.match($('.seasonal-editor')!.textContent!, /Each size keeps its own price/);
  });
});
