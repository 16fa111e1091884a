import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { useRegisterService } from '../../../../tools/testing/register-service';
import { until } from '../../../../tools/testing/until';
import type { Item, Option } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { openCashierAvailabilityEditor } from './availability-editor';
import { availabilityFacts, cashierAvailabilityRows } from './availability-rows';
import { renderCashierSoldOut } from './sold-out';

/**
 * The English name, the SKU and the category differ from the name, so that each can be searched
 * for by itself.
 */
const COFFEE = {
  id: 1,
  name: 'Kopi susu',
  name_en: 'Milk coffee',
  sell_price: 20,
  category_id: 4,
  sku: 'KS1',
  is_for_sale: true,
};
/**
 * Off by its own mark, whereas the bread below is for sale but has a limit of 0. Together they
 * cover two ways onto the side list.
 */
const TEA = { id: 2, name: 'Es teh', sell_price: 10, is_for_sale: false };
const BREAD = { id: 3, name: 'Roti', sell_price: 15, is_for_sale: true, sale_quantity_limit: { remaining: 0 } };

describe('what is sold out', () => {
  usePage(MAIN_PAGE);
  const service = useRegisterService();

  beforeEach(() => {
    drawMainPage();
    connectAllBut({});
    // An undefined type leaves the first tab to the view, and an empty search shows all rows.
    Object.assign(state, { posView: 'sold-out', soldOutType: undefined, soldOutSearch: '' });
    service.answers['/api/resources/items'] = { data: [COFFEE, TEA, BREAD] };
    service.answers['/api/resources/categories'] = { data: [{ id: 4, name: 'Minuman' }] };
    service.answers['/api/resources/toppings'] = { data: [] };
  });

  // Works for both places, as entries and cards each put the name in a `strong` element.
  const names = (place: string) => $$(`${place} strong`).map(({ textContent }) => textContent);

  test('stands at the side, whatever the search leaves of the rest', async () => {
    await renderCashierSoldOut();
    // Tea and bread are listed at the side, yet the grid still has all three: what is sold out
    // must stay there to be restored.
    assert.deepEqual([names('.sold-out-list'), names('.product-grid').length], [['Es teh', 'Roti'], 3]);
    const search = $<HTMLInputElement>('#sold-out-search')!;
    // In turn: the SKU despite spaces and lower case, the category, part of the English name, and
    // something that matches nothing.
    for (const [typed, found] of [
      [' ks1 ', ['Kopi susu']],
      ['minuman', ['Kopi susu']],
      ['milk c', ['Kopi susu']],
      ['sate', []],
    ] as const) {
      search.value = typed;
      // Setting the value by code fires no event, so it is sent by hand. The grid is read straight
      // after, which requires the filtering to happen within the event.
      search.dispatchEvent(new Event('input'));
      assert.deepEqual(names('.product-grid'), found);
    }
    assert.match($('.product-grid')!.textContent!, /No matching items/);
    assert.deepEqual(names('.sold-out-list'), ['Es teh', 'Roti']);
  });

  test('is offered by the rights of a role', async () => {
    const { permissions } = service.boot;
    const tabs = () => $$('[data-sold-out-type]').map(({ dataset }) => dataset['soldOutType']);
    // Changed on the service's own permissions before rendering. Only the toppings tab goes.
    permissions.toppings = { read: false };
    await renderCashierSoldOut();
    assert.deepEqual(tabs(), ['items', 'options']);
    // Options have no right of their own here: without reading items, both the items and the
    // options tab go.
    Object.assign(permissions, { toppings: { read: true }, items: { read: false } });
    await renderCashierSoldOut();
    assert.deepEqual(tabs(), ['toppings']);
  });

  test('follows from marks, limits and stock', () => {
    // Called without an argument, the setting for negative stock is undefined, which is a case of
    // its own.
    const facts = (allow?: boolean) => availabilityFacts('items', [], allow);
    const row = { id: 1, name: 'Air', is_for_sale: true };
    const empty = { ...row, stock_tracking_enabled: true, stock_quantity: 0 };
    // Empty stock makes the row unavailable only when negative stock is expressly forbidden, not
    // when the setting is absent. A limit without a number counts as 0 and so as used up, 2 leaves
    // it on sale, and a flag of 0 means off just as false does.
    assert.deepEqual(
      [
        facts(false).isUnavailable(empty),
        facts(true).isUnavailable(empty),
        facts().isUnavailable(empty),
        facts().isUnavailable({ ...row, sale_quantity_limit: {} }),
        facts().isUnavailable({ ...row, sale_quantity_limit: { remaining: 2 } }),
        facts().isUnavailable({ ...row, is_for_sale: 0 }),
      ],
      [true, false, false, true, false, true],
    );
  });

  test('can be an option of a known item, and a topping once for all items', () => {
    const items = [{ ...COFFEE, image_url: 'k.png' }] as Item[];
    const option = { item_id: 1, general_price: 5 };
    // The second has the default name and so takes the item's name alone. The third points to item
    // 99, which isn't among the items, and is left out.
    const options: Option[] = [
      { ...option, id: 7, name: 'Besar' },
      { ...option, id: 8, name: 'default_sku_name' },
      { ...option, id: 9, name: 'Kecil', item_id: 99 },
    ];
    const shown = cashierAvailabilityRows({ items, options }, 'options', []);
    assert.deepEqual(
      shown.map(({ name, image_url }) => [name, image_url]),
      [
        ['Kopi susu · Besar', 'k.png'],
        ['Kopi susu', 'k.png'],
      ],
    );
    // Its sizes run out, not the item.
    const stocked = { stock_tracking_enabled: 1 } as const;
    // The item tracks stock with 1 at first. As one of its options does too, the item's row comes
    // back with 0.
    const sizes = { items: [{ ...items[0]!, ...stocked }], options: [{ ...options[0]!, ...stocked }] };
    assert.equal(cashierAvailabilityRows(sizes, 'items', [])[0]!.stock_tracking_enabled, 0);
    // In strict mode this compares identity: the row holds the very item, not a copy.
    assert.equal(shown[0]!.item, items[0], 'by whose names it is found');
    const topping = { id: 5, name: 'Keju' };
    assert.equal(cashierAvailabilityRows({}, 'toppings', [topping, { ...topping }]).length, 1);
  });

  test('changes by what somebody changed of it, and by nothing else', async t => {
    const limits = 'PUT /api/sale-quantity-limits/items/3';
    const flag = 'PATCH /api/resources/items/3';
    const reads = Object.fromEntries(
      Object.entries(service.answers).map(([path, answer]) => [`GET ${path}`, answer as object]),
    );
    const refusal = () => Promise.reject(new Error('Busy'));
    // The limit is accepted and the mark refused, which leaves the save half done.
    let answers: Parameters<typeof answerRequests>[1] = { [limits]: { data: {} }, [flag]: refusal };
    let sent = answerRequests(t, answers, reads);
    const confirm = async () => {
      $('#availability-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
      await until(() => !$('.modal[aria-busy]'));
    };
    // Cloned because saving writes the new limit into the row. Otherwise the shared constant would
    // be changed for what follows.
    openCashierAvailabilityEditor(structuredClone(BREAD), 'items');
    await renderCashierSoldOut();
    const [remaining, soldOut] = ['remaining', 'sold_out'].map(name => $<HTMLInputElement>(`[name="${name}"]`)!);
    // Blank turns the limit of 0 into null, and the checked switch differs from the bread's mark,
    // so both requests are due, the limit first.
    remaining!.value = '';
    soldOut!.checked = true;
    await confirm();
    assert.deepEqual(sent, [
      { request: limits, body: { remaining: null } },
      { request: flag, body: { is_for_sale: false } },
    ]);
    assert.match($('.form-failure')!.textContent!, /Busy/);

    // The limit was saved already.
    answers = { [flag]: { data: {} } };
    sent = answerRequests(t, answers, reads);
    // The same dialog is sent again. The row now has null as its limit, equal to the blank field,
    // so just the mark goes out.
    await confirm();
    assert.equal($('.form-failure')?.textContent, undefined);
    assert.deepEqual([sent.length, toasts().at(-1)], [1, 'Roti marked sold out.']);

    openCashierAvailabilityEditor(structuredClone(BREAD), 'items');
    // Nothing was touched: 0 equals 0 and the mark is the same. The count stays at 1 from before,
    // though the toast still appears.
    await confirm();
    assert.deepEqual([sent.length, toasts().at(-1)], [1, 'Roti is available again.']);

    // Its answer comes when somebody has gone on to the office.
    state.route = 'items';
    $('#main-content')!.textContent = 'Items';
    // Even a forced rendering must leave the page alone once the route is another.
    await renderCashierSoldOut(true);
    assert.equal($('#main-content')!.textContent, 'Items');
  });
});
