/*
 * Checks the menu's grid through the page itself: each test puts a small menu into the shared
 * state, has the categories and the grid drawn, and reads names, texts and buttons back from the
 * document. State and page are shared between the tests, so a hook clears what a guest may have
 * chosen and draws the plain menu before each one. Tests that need another menu draw it again with
 * only the fields that differ.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import type { PublicItem, PublicMenuReply, PublicPromotion } from '../../shared/records';
import { state } from '../frame/menu-state';
import { item, menuPage, smallMenu } from '../frame/small-menu.fixture';
import { chooseCategory, renderCustomerCategories } from './category-chips';
import { productRows } from './product-grid';

describe('the dishes of a menu', () => {
  usePage(menuPage);
  const dishes = () => [...document.querySelectorAll('.dish h3')].map(name => name.textContent);
  const card = (name: string) =>
    [...document.querySelectorAll('.dish')].find(dish => dish.querySelector('h3')!.textContent === name)!;
  // Runs of white space become one space, because the dot in patterns such as the one for Lunch
  // doesn't match a line break.
  const text = (name: string) => card(name).textContent!.replace(/\s+/g, ' ');
  const show = (more: Partial<PublicMenuReply> = {}) => {
    // The menu must be in the state first: productRows takes no menu, but reads it from there.
    state.data = smallMenu(more);
    renderCustomerCategories(state.data);
    productRows('');
  };
  beforeEach(() => {
    // Changes the one state object in place, since the code under test holds the same object.
    Object.assign(state, { cart: [], orderChannel: null, addToOrder: null });
    show();
  });

  test('are those that the guest can order, the recommended first', () => {
    assert.deepEqual(dishes(), ['Coffee', 'Fish', 'Gone', 'Lunch', 'Rice', 'Water']);
    show({ table: { name: 'A1' } });
    assert.deepEqual(dishes(), ['Coffee', 'Fish', 'Gone', 'Lunch', 'Rice', 'Table only', 'Water']);
    // With neither items nor combos nothing is offered, so the hint speaks of the table group and
    // not of the search.
    show({ ordering_rules: {}, table: null, table_group: { name: 'Bar' }, items: [], combos: [] });
    assert.match(document.getElementById('guest-products')!.textContent!, /No items are assigned to this table group/);
  });

  test('follow the chosen category with all below it, unless there is a search', () => {
    // Coffee shows under 1 and also under 2, so the branch of 1 takes in what lies below it.
    chooseCategory('1');
    assert.deepEqual(dishes(), ['Coffee', 'Fish', 'Gone', 'Rice', 'Water']);
    chooseCategory('2');
    assert.deepEqual(dishes(), ['Coffee']);
    // Category 2 is still chosen and holds only Coffee, yet Lunch is found, in spite of the space
    // and the capitals.
    productRows(' LUN');
    assert.deepEqual(dishes(), ['Lunch']);
    chooseCategory('recommended');
    assert.deepEqual(dishes(), ['Coffee']);
    const chips = () =>
      [...document.querySelectorAll('#guest-categories [data-category]')].map(chip => chip.textContent);
    assert.deepEqual(chips(), ['Everything', '★ Recommended', 'Drinks', '↳ Coffee', 'Sets', 'Lost']);
    show({ table_group: { name: 'Bar' }, combos: [] });
    assert.deepEqual(chips(), ['Everything', '★ Recommended', 'Drinks', '↳ Coffee'], 'what the area serves');
  });

  test('say what they cost and what to know about them', () => {
    assert.match(text('Coffee'), /From Rp20\.000/);
    assert.match(text('Fish'), /0,25 kg per order unit/);
    assert.match(text('Gone'), /Sold out/);
    assert.equal(card('Gone').querySelector('button')!.disabled, true);
    assert.match(text('Lunch'), /1× Tea · Choose 1: Rice \/ Rendang · Choose 1–3: Cake \/ .*Rp51\.000/);
    const [lunch] = smallMenu().combos;
    // Tea is always in the combo, so without it the whole combo is sold out.
    show({ combos: [{ ...lunch!, items: lunch!.items.map(part => ({ ...part, available: part.name !== 'Tea' })) }] });
    assert.match(text('Lunch'), /Sold out/);
    // Water costs 10.000 here: a fee of 10 percent gives 1.000, two such fees 2.000, and a
    // discount of 15 percent leaves 8.500.
    const fee = { fee_type: 'service', calculation: 'percentage', value: 10 } as const;
    const spent = { stock_tracking_enabled: 1, stock_quantity: 0 } as const;
    // A size tracks its own stock. With 4 left, Water can be had although the item itself stands
    // at 0.
    const size = { ...spent, id: 9, name: 'Large', general_price: 10_000, is_for_sale: 1 } as const;
    const cases: [Partial<PublicItem>, shown: RegExp][] = [
      [{ extra_fees: [fee] }, /\+ Rp1\.000 item fee\b/],
      [{ extra_fees: [fee, { ...fee, fee_type: 'tax' }] }, /\+ Rp2\.000 item fees/],
      [{ min_order: 3 }, /Minimum order 3/],
      [{ ...spent, options: [{ ...size, stock_quantity: 4 }] }, /^(?!.*Sold out)/],
      [{ ...spent, options: [{ ...size, stock_quantity: 0 }] }, /Sold out/],
      [{ price_tier: 'percentage', price_discount_percent: 15 }, /Rp8\.500/],
      [{ price_tier: 'member_price', member_price: 7_000 }, /Rp7\.000/],
    ];
    for (const [more, shown] of cases) {
      show({ items: [item(1, 'Water', more)] });
      assert.match(text('Water'), shown);
    }
  });

  test('name their offer also where a blocker has refused the script that words it', t => {
    const plans = globalThis.NalvoPromotionPlans;
    globalThis.NalvoPromotionPlans = undefined;
    // Put back even when an assertion fails, as later tests use the same global.
    (t as TestContext).after(() => (globalThis.NalvoPromotionPlans = plans));
    const offer = { name: 'Happy hour', scope: 'order', applies_outlet: true } as const;
    show({ promotions: [offer as unknown as PublicPromotion] });
    assert.equal(card('Water').querySelector('.accent')!.textContent, 'Happy hour');
    assert.match(document.getElementById('guest-promotions')!.textContent!, /Happy hour/);
  });

  test('stay in their place while they look the same', () => {
    const [coffee, water] = [card('Coffee'), card('Water')];
    // Only the price of Water changes. Coffee must remain the very same element, which the strict
    // comparison checks by identity.
    show({ items: [item(1, 'Water', { display_price: 1, sell_price: 1 }), smallMenu().items[1]!] });
    assert.equal(card('Coffee'), coffee);
    assert.notEqual(card('Water'), water);
    assert.deepEqual(dishes(), ['Coffee', 'Lunch', 'Water']);
  });
});
