/*
 * Checks the menu panel inside a real form, and the price rows and opening hours on their own. The
 * panel tests share one helper that draws the form, mounts the panel on a faked API and waits
 * until loading has ended. What they compare is read back from the page, so markup, prices and
 * notes are tested together.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { until } from '../../../../tools/testing/until';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { Item, MenuAccess, MultiMenu, SalesType } from '../../../shared/records';
import { moneyField } from '../../../shared/screen/fields';
import { priceRows, schedule } from './item-menu-preview';
import { mount } from './item-multi-menu-panel';

/**
 * An active delivery type by default, so each test names just what differs from that.
 */
const type = (id: number, name: string, more: Partial<SalesType> = {}): SalesType => ({
  id,
  name,
  category: 'delivery',
  channel: 'delivery',
  active: true,
  status: 'active',
  ...more,
});
/**
 * A menu based on sales type 1. A test has to pass that type along too, unless the missing base is
 * its point.
 */
const menu = (id: number, name: string, config: Partial<MultiMenu>, more: Partial<SalesType> = {}): SalesType =>
  type(id, name, { multi_menu: { parent_sales_type_id: 1, ...config }, ...more });

describe('the menus in the form of an item', () => {
  usePage();
  const base = type(1, 'Delivery');
  // The panel redraws in a microtask, and a timer runs only after those are done.
  const settled = () => new Promise(done => setTimeout(done));

  async function open(
    types: SalesType[] | null,
    {
      record = { id: 5 },
      rules = {},
      parts = [],
    }: { record?: Partial<Item>; rules?: MenuAccess; parts?: Markup[] } = {},
  ) {
    const price = moneyField({ name: 'sell_price', label: '', value: 20_000 });
    const member = moneyField({ name: 'member_price', label: '', value: 18_000 });
    draw(document.body, html`<form>${raw([price, member, ...parts])}<section data-menus></section></form>`);
    const form = document.querySelector('form')!;
    const host = form.querySelector<HTMLElement>('[data-menus]')!;
    // Each request takes one reply from this list. Null or an empty list makes the request fail,
    // and a test can push a later reply for the second try.
    const replies = [types];
    const api = async () => {
      const data = replies.shift();
      if (!data) throw new Error('offline');
      return { data };
    };
    const panel = mount(host, { form, record, rules, storeId: 7, api: api as never });
    // Loading marks the region busy before mount returns, so this can't pass too early.
    await until(() => !host.querySelector('[aria-busy]'));
    return { panel, form, host, replies };
  }
  const lines = () =>
    [...document.querySelectorAll('.menu-line:not(.heads)')].map(line =>
      [...line.querySelectorAll('input')].map(cell => cell.value),
    );
  const notes = () => [...document.querySelectorAll('.menu-notes')].map(note => note.textContent);

  test('show the prices that are being typed', async () => {
    const option = (name: string, price: number, isForSale: boolean) =>
      html`<div class="catalog-option-row" data-option-id=""><input class="catalog-option-name" value="${name}"><input class="catalog-option-general" data-number="money" data-stored="${price}" value="${price}"><input type="checkbox" class="catalog-option-sale"${isForSale && ' checked'}></div>`;
    const grab = menu(4, 'GrabFood', { general_adjustment_percent: 20 }, { platform: 'grabfood' });
    const { form, host } = await open([base, grab]);
    // The menu adds 20 percent to the general price: 20000 becomes 24000. It sets nothing for
    // members, so 18000 stays.
    assert.deepEqual(lines(), [['Default price', '24000', '18000']]);

    // A value set by script fires no event, so the test sends its own. The dot groups thousands:
    // 25.000 is 25000.
    form.querySelector<HTMLInputElement>('[name="sell_price"]')!.value = '25.000';
    host.hidden = true;
    form.dispatchEvent(new Event('input'));
    await settled();
    // A hidden panel skips the redraw and keeps the old price, until an event finds it visible
    // again: 25000 plus 20 percent is 30000.
    assert.equal(lines()[0]![1], '24000');
    host.hidden = false;
    form.dispatchEvent(new Event('input'));
    await settled();
    assert.equal(lines()[0]![1], '30000');

    await open([base, grab], { parts: [option('Small', 10_000, true), option('Large', 15_000, false)] });
    assert.deepEqual(lines(), [
      ['Small', '12000', '10000'],
      ['Large · Not for sale', '18000', '15000'],
    ]);
    // The form has no box for this flag, so the value of the record counts and members get the
    // menu's general price.
    await open([base, grab], { record: { id: 5, is_non_discounted: 1 } });
    assert.deepEqual(lines(), [['Default price', '24000', '24000']]);
  });

  test('say why they do not sell it', async () => {
    const chosen = { all_items: false, items: [] };
    // The same menu that leaves an item out asks for a save first when the item has no id. A
    // missing base and an inactive one read alike. The saved "takeaway" counts as "pickup", which
    // isn't the menu's "delivery". In the last case the base type 1 is allowed, and that is enough
    // for menu 4.
    const cases: [types: SalesType[], record: Partial<Item>, rules: MenuAccess, note: string | undefined][] = [
      [[base, menu(4, 'A', chosen)], { id: 5 }, {}, 'Not included in this menu'],
      [[base, menu(4, 'A', chosen)], {}, {}, 'Save the item before assigning it to a selected-items menu.'],
      [[menu(4, 'A', {})], { id: 5 }, {}, 'Base sales type unavailable'],
      [[{ ...base, active: 0 }, menu(4, 'A', {})], { id: 5 }, {}, 'Base sales type unavailable'],
      [[base, menu(4, 'A', {}, { status: 'inactive' })], { id: 5 }, {}, 'Inactive'],
      [[base, menu(4, 'A', {})], { id: 5 }, { channels: ['takeaway'] }, 'Restricted by availability settings'],
      [[base, menu(4, 'A', {})], { id: 5 }, { sales_type_ids: [9] }, 'Restricted by availability settings'],
      [[base, menu(4, 'A', {})], { id: 5 }, { sales_type_ids: [1], channels: ['delivery'] }, undefined],
    ];
    for (const [types, record, rules, note] of cases) {
      await open(types, { record, rules });
      assert.deepEqual(notes(), note ? [note] : []);
    }
  });

  test('keep what was saved of types that are gone, until somebody takes it away', async () => {
    const twin = type(3, ' delivery ', { duplicate_of_sales_type_id: 1 });
    const rules: MenuAccess = { channels: ['takeaway'], sales_type_ids: [99, 1] };
    const { panel, host, replies } = await open(null, { rules });
    assert.match(host.textContent!, /Menus could not be loaded/);
    // Before the types are loaded the saved ids come back untouched and in their saved order, so
    // saving the form now loses none of them.
    assert.deepEqual(panel.collect(), { channels: ['pickup'], sales_type_ids: [99, 1] });

    replies.push([base, type(2, 'Pickup'), twin]);
    host.querySelector<HTMLElement>('[data-load-menus]')!.click();
    await until(() => host.querySelector('[data-sales-type]'));
    assert.match(host.textContent!, /No multi-menus configured/);
    host.querySelector<HTMLElement>('[data-sales-type][value="2"]')!.click();
    // After loading, the order is that of the boxes: loaded types first, then 99, which no loaded
    // type has.
    assert.deepEqual(panel.collect().sales_type_ids, [1, 2, 99]);
    host.querySelector<HTMLElement>('[data-sales-type][value="99"]')!.click();
    assert.deepEqual(panel.collect().sales_type_ids, [1, 2]);
    // A duplicate that was never saved for the item gets no box.
    assert.equal(host.querySelector('[data-sales-type][value="3"]'), null);

    const both = await open([base, twin], { rules: { sales_type_ids: [3] } });
    // Once saved, the duplicate is shown too. Its name equals the other one but for case and
    // spaces, so both carry their ids.
    assert.match(both.host.querySelector('[data-sales-types]')!.textContent!, /#1.*#3/s);
  });
});

test('an item has a price for each choice that sets one', () => {
  const item = { sell_price: 10_000, member_price: null };
  assert.deepEqual(priceRows(item), [{ name: '', active: true, general: 10_000, member: 10_000 }]);
  // A variant without a price gets no row, while a price of 0 does count.
  const rows = priceRows(item, [], [{ name: 'Less sugar' }, { name: 'Large', general_price: 0, is_for_sale: 0 }]);
  assert.deepEqual(rows, [{ name: 'Large', active: false, general: 0, member: 0 }]);
});

test('the hours of a menu are told in a few words', () => {
  assert.equal(schedule({ start_time: '22:00', end_time: '02:00' }), 'Every day 22:00–02:00 · Next day');
  // Days come out in the order of the week and once each, where 0 is Sunday.
  assert.equal(schedule({ weekdays: [3, 1, 3] }), 'Mon, Wed 00:00–23:59');
});
