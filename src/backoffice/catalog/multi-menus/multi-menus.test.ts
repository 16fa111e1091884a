import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html, raw } from '../../../shared/page/html';
import type { MultiMenuItem, Option, SalesType, Variant } from '../../../shared/records';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { Assignments } from './assignments';
import { type MenuBody, type MenuEditor, openMenuEditor } from './menu-editor';
import { drawMenuList } from './menu-list';
import { type MenuProduct, productChoices } from './menu-products';
import { bindSalesTypeFields, salesTypeFields } from './sales-type-fields';

/**
 * Gives texts back unchanged, so the assertions can compare with the English wording.
 */
const tr = (text: unknown) => String(text ?? '');
/**
 * Besar has no member price on purpose: it shows the fallback to the general price, 25,000 for
 * both.
 */
const options = [
  { id: 1, name: 'Reguler', general_price: 20_000, member_price: 18_000 },
  { id: 2, name: 'Besar', general_price: 25_000 },
] as Option[];
const coffee: MenuProduct = {
  kind: 'item',
  id: 7,
  name: 'Kopi',
  sku: 'K7',
  sell_price: 20_000,
  category_id: 2,
  options,
};
const tea: MenuProduct = { kind: 'item', id: 8, name: 'Teh', sell_price: 9000, member_price: 8000 };
/**
 * Shares the id 7 with the coffee, so a lookup that forgets the kind would mix up the two.
 */
const pair: MenuProduct = { kind: 'combo', id: 7, name: 'Berdua', sell_price: 50_000 };
const products = [coffee, tea, pair];
/**
 * The tuple types tell the compiler that both sizes exist, which an array type alone would not.
 */
const [regular, large] = productChoices(coffee) as [
  ReturnType<typeof productChoices>[0],
  ReturnType<typeof productChoices>[0],
];
const [base] = productChoices(tea) as [ReturnType<typeof productChoices>[0]];

/**
 * The extra values are spread last and so replace the defaults.
 */
const type = (id: number, name: string, more: Partial<SalesType> = {}) =>
  ({ id, name, category: 'delivery', channel: 'delivery', active: true, status: 'active', ...more }) as SalesType;
/**
 * Hangs under Delivery, id 2. Without all_items and a list of items it sells the whole catalog,
 * which the tests below see as "3 / 3".
 */
const lunch = (more: Partial<SalesType['multi_menu']> = {}) =>
  type(3, 'Lunch', { multi_menu: { parent_sales_type_id: 2, ...more } });
const types = [type(1, 'Dine In', { category: 'dine_in', channel: 'dine_in' }), type(2, 'Delivery'), lunch()];

describe('what has a price of its own', () => {
  test('options come first, then the variants that set a price; members pay the general price without one', () => {
    // Botol sets a price and becomes a choice; Manis only adds 500 to another price and must not
    // appear.
    const variants = [
      { id: 4, name: 'Botol', general_price: 60_000 },
      { id: 5, name: 'Manis', price_delta: 500 },
    ] as Variant[];
    const prices = productChoices({ ...coffee, variants }).map(({ kind, id, general, member }) => [
      kind,
      id,
      general,
      member,
    ]);
    assert.deepEqual(prices, [
      ['option', 1, 20_000, 18_000],
      ['option', 2, 25_000, 25_000],
      ['variant', 4, 60_000, 60_000],
    ]);
    // Tea has no sizes, so its one choice is the product itself with its own two prices.
    assert.deepEqual([base.kind, base.general, base.member], ['base', 9000, 8000]);
  });
});

describe('what a menu sells', () => {
  test('a menu for everything becomes a list as soon as something is left out', () => {
    // Without a stored menu, everything is included at first.
    const menu = new Assignments(products);
    assert.equal(menu.count(products), 3);
    menu.select(tea, false);
    const { all_items, items } = menu.collect();
    assert.equal(all_items, false);
    assert.deepEqual(
      items.map(({ kind, id }) => `${kind}:${id}`),
      ['item:7', 'combo:7'],
    );
  });

  test('the last choice that is left out takes the item along, and with it come all choices back', () => {
    const items = [
      { kind: 'item' as const, id: 7, choices: [{ kind: 'option' as const, id: 1, general_price: 15_000 }] },
    ];
    // Coffee is listed with a price for one size but no limit on sizes, so both are on sale before
    // the first click.
    const menu = new Assignments(products, { all_items: false, items });
    menu.selectChoice(coffee, large, false);
    assert.deepEqual(menu.getEntry(coffee), { ...items[0], all_choices: false });
    assert.deepEqual([menu.choiceIncluded(coffee, regular), menu.choiceIncluded(coffee, large)], [true, false]);
    // Regular was the last size left, so the whole coffee goes. Selecting it again starts afresh:
    // both sizes return and the 15,000 is gone.
    menu.selectChoice(coffee, regular, false);
    assert.equal(menu.included(coffee), false);
    menu.select(coffee, true);
    assert.equal(menu.choiceIncluded(coffee, large), true);
    assert.equal(menu.price(coffee, regular, 'general'), null);
  });

  test('a price from before a dish had sizes is shown for each of them, and can be cleared', () => {
    // The 13,000 stands on the item itself, not on a size.
    const old = { kind: 'item' as const, id: 7, general_price: 13_000, member_price: null };
    const entry = (id: number, general_price: number, member_price: number | null = null) =>
      ({ kind: 'option', id, general_price, member_price }) as const;
    const open = (more: Partial<MultiMenuItem>) => new Assignments(products, { items: [{ ...old, ...more }] });
    const menu = open({ choices: [entry(2, 18_000, 17_000)] });
    // Regular has no entry and shows the item's 13,000, while Besar's own 18,000 wins over it.
    assert.deepEqual(
      [regular, large].map(size => menu.price(coffee, size, 'general')),
      [13_000, 18_000],
    );
    // Clearing one size must also remove the price on the item, or the 13,000 would show again at
    // once.
    menu.priceEntry(coffee, regular).general_price = null;
    assert.deepEqual(menu.collect().items[0]!.general_price, null, 'what ruled unseen has gone');
    // Besar is the one size on sale and has no price of its own, so collecting writes the 13,000
    // into its entry.
    const short = open({ all_choices: false, choices: [{ kind: 'option', id: 2 }] });
    assert.deepEqual(short.collect().items[0]!.choices, [entry(2, 13_000)], 'and no other size is sold');
  });

  test('a price for one choice leaves all others on sale, and a reset takes only its own column', () => {
    const menu = new Assignments(products, { all_items: false, items: [{ kind: 'item', id: 7 }] });
    // The entry returned is the menu's own, so assigning to it changes the menu. Making it must
    // not limit the sale to this size, which is why all_choices stays undefined.
    Object.assign(menu.priceEntry(coffee, regular), { general_price: 15_000, member_price: 14_000 });
    assert.equal(menu.getEntry(coffee)!.all_choices, undefined);
    menu.resetPrices('member');
    assert.deepEqual([menu.price(coffee, regular, 'general'), menu.price(coffee, regular, 'member')], [15_000, null]);
  });
});

describe('the editor', () => {
  usePage('<div id="modal-root"></div>');
  // The exclamation mark only quiets the type check: a missing element still gives null, and one
  // test relies on that to see that the library has closed.
  const find = <Found extends Element = HTMLInputElement>(selector: string) => document.querySelector<Found>(selector)!;
  const press = (selector: string) => find<HTMLElement>(selector).click();
  // Hides the builder of the same name within this group. Both events are sent and bubble, so
  // listeners on the field or on the form notice the new value.
  const type = (selector: string, value: string) => {
    find(selector).value = value;
    for (const kind of ['input', 'change']) find(selector).dispatchEvent(new Event(kind, { bubbles: true }));
  };
  // The event can be cancelled, as a real submit can.
  const submit = (form: string) => find(form).dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
  // Opens the editor and returns the array at once; it fills up later, when a submit gets through.
  const open = (row: MenuEditor['row']) => {
    const sent: MenuBody[] = [];
    openMenuEditor({
      modal,
      closeModal,
      tr,
      row,
      types,
      products,
      categories: [],
      timezone: 'Asia/Jakarta',
      // Reads the body when the save runs and keeps it instead of sending it.
      saver: (_form, read) => async () => void sent.push(read()),
    });
    return sent;
  };

  test('a new menu is sold on all days and holds nothing at first; it needs a day and a base', () => {
    const sent = open({});
    assert.equal(find('[data-assigned]').textContent, '0 / 3');
    type('[name="name"]', ' Siang ');
    // All days are ticked at first, so this click clears them all and the first submit must fail.
    press('[data-all-days]');
    type('[name="parent_sales_type_id"]', '2');
    submit('#multi-menu-form');
    assert.equal(find('.form-failure').textContent, 'Choose at least one day.');
    // Sunday alone has the number 0, which must not be mistaken for no day. The one body expected
    // below also shows that the failed submit saved nothing.
    press('[name="weekday"][value="0"]');
    submit('#multi-menu-form');
    assert.deepEqual(sent, [
      {
        name: 'Siang',
        platform: '',
        category: 'delivery',
        active: true,
        multi_menu: {
          parent_sales_type_id: 2,
          general_adjustment_percent: 0,
          member_adjustment_percent: 0,
          weekdays: [0],
          start_time: '00:00',
          end_time: '23:59',
          all_items: false,
          items: [],
        },
      },
    ]);
  });

  test('prices are typed as people write them, a text that is none is not passed over, and only "Confirm" counts', () => {
    const sent = open(lunch({ member_adjustment_percent: 20 }));
    assert.equal(find('[data-assigned]').textContent, '3 / 3');
    press('[data-menu-items]');
    const price = '[data-row="item:8"] [data-tier="general"]';
    // Tea costs members 8,000, and 20 percent more makes 9,600, above the general 9,000.
    const blank = ['general', 'member'].map(tier => find(`[data-row="item:8"] [data-tier="${tier}"]`).placeholder);
    assert.deepEqual(blank, ['9.000', '9.600'], 'what is charged, also where members pay more');
    // The combo is taken out, but closing the layer without confirming drops that, so the count
    // stays at three.
    press('[data-row="combo:7"] [data-include]');
    press('.menu-library [data-layer-close]');
    assert.equal(find('[data-assigned]').textContent, '3 / 3');

    press('[data-menu-items]');
    // The last two characters are letters. The search then hides the tea's row, and the submit
    // must bring it back with the wrong text still in it.
    type(price, '12.5oo');
    type('[data-search="name"]', 'Kopi');
    submit('#menu-library');
    assert.equal(find(price).value, '12.5oo');
    assert.match(find('.field-error').textContent!, /Check what you entered/);
    // The dot groups thousands here, so the saved price is 12,500.
    type(price, '12.500');
    submit('#menu-library');
    assert.equal(find('.menu-library'), null);
    submit('#multi-menu-form');
    assert.equal(sent[0]!.multi_menu.items.find(({ id }) => id === 8)!.general_price, 12_500);
  });

  test('another percentage takes the prices of its column away', () => {
    const items = [{ kind: 'item' as const, id: 8, general_price: 10_000, member_price: 9000 }];
    const slip = open(lunch({ all_items: false, items }));
    // Going to 5 and back to 0 before the submit ends at the stored percentage, so the prices
    // stay.
    for (const typed of ['5', '0']) type('[name="general_adjustment_percent"]', typed);
    submit('#multi-menu-form');
    assert.deepEqual(slip[0]!.multi_menu.items, items, 'unless it is taken back');

    const sent = open(lunch({ all_items: false, items }));
    // The comma is read as a decimal sign, giving 12.5. The general price is cleared and the
    // member price of 9,000 remains.
    type('[name="general_adjustment_percent"]', '12,5');
    submit('#multi-menu-form');
    assert.equal(sent[0]!.multi_menu.general_adjustment_percent, 12.5);
    assert.deepEqual(sent[0]!.multi_menu.items, [{ ...items[0], general_price: null }]);
  });

  test('the list tells what each menu holds, and leaves duplicates out', () => {
    const host = find('#modal-root');
    const rows = [...types, type4()];
    // Every right but "update" is given, so the last cell, for actions, is empty and the name is a
    // disabled button.
    drawMenuList({ host, rows, products, tr, can: (_right, action) => action !== 'update', open() {} });
    const cells = [...host.querySelectorAll('tbody tr td')].map(cell => cell.textContent!.trim());
    assert.deepEqual(cells, ['Lunch', 'Delivery', 'Delivery', '00:00–23:59', '—', 'Active', '3 / 3', '']);
    assert.equal(find<HTMLButtonElement>('[data-menu]').disabled, true);
  });

  test('forms of others choose a base and a menu within it', () => {
    const host = find('#modal-root');
    draw(host, html`<form id="order">${raw(salesTypeFields(types, types[2], null, tr))}</form>`);
    const form = find<HTMLFormElement>('#order');
    let changes = 0;
    // Binding already calls back once and the new base calls a second time, which makes the two
    // changes counted below.
    bindSalesTypeFields(form, types, null, tr, () => changes++);
    const chosen = () => find('[name="sales_type_id"]').value;
    assert.equal(chosen(), '3');
    // Dine In has no menus, so the second select holds the standard entry alone, and the saved id
    // is that of the base.
    type('[name="_base_sales_type_id"]', '1');
    assert.deepEqual([chosen(), find('[name="_multi_menu_id"]').textContent!.trim()], ['1', 'Standard item prices']);
    assert.equal(changes, 2);
  });
});

/**
 * A copy of Lunch marked as its duplicate; the list must still show one row.
 */
const type4 = () => ({ ...lunch(), id: 4, duplicate_of_sales_type_id: 3 });
