/*
 * Works the product editor through the page as a cashier would. A test calls `addItem` or
 * `editCartItem`, fills in the fields of the editor that opens, submits, and then looks at
 * `state.cart` and the toasts. The page, the cart and the catalog are set up afresh before each
 * test, so a test may change prices, stock and permissions in place. The requests for approval and
 * for saving a price are answered by the last test itself.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, mock, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { hasDedicatedKeypad } from '../../../bridge/keyboard/field-policy';
import { draw, html } from '../../../shared/page/html';
import type { CartLine, Item, PosData } from '../../../shared/records';
import { checkNumber } from '../../../shared/screen/fields';
import { $, $$ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import { enterAdminPin } from '../../approvals/admin-pin.fixture';
import { addItem, type ItemPreset } from '../add-item';
import { editCartItem } from '../edit-cart-item';

/**
 * With two options, a required group and a topping in `data`, it opens the editor.
 */
const coffee = { id: 1, name: 'Kopi', sell_price: 20_000, member_price: 18_000, is_for_sale: 1 } as Item;
/**
 * Has no price of its own; its two variants bring theirs.
 */
const beans = { id: 2, name: 'Biji', sell_price: 0, is_for_sale: 1, min_order: 1 } as Item;
/**
 * Has nothing to choose and takes no discount, so it serves for plain quantities and for the
 * refused gift.
 */
const room = { id: 3, name: 'Ruang', sell_price: 75_000, is_for_sale: 1, is_non_discounted: 1 } as Item;
/**
 * Its one option and one required variant leave nothing to choose, so it can go straight onto the
 * ticket, two at a time.
 */
const bun = { id: 4, name: 'Roti', sell_price: 9_000, is_for_sale: 1, min_order: 2 } as Item;

const data = () =>
  structuredClone({
    cashierProfile: { behavior: { print_label: true } },
    items: [coffee, beans, room, bun],
    options: [
      { id: 11, item_id: 1, name: 'Kecil', general_price: 20_000, is_for_sale: 1 },
      { id: 12, item_id: 1, name: 'Besar', general_price: 25_000, is_for_sale: 1, min_order: 3 },
      { id: 13, item_id: 4, name: 'default_sku_name', general_price: 9_000, is_for_sale: 1 },
    ],
    variants: [
      { id: 21, item_id: 1, name: 'Panas', group_name: 'Suhu', is_required: 1, is_for_sale: 1 },
      { id: 22, item_id: 1, name: 'Dingin', group_name: 'Suhu', is_required: 1, is_for_sale: 1, price_delta: 1_000 },
      { id: 23, item_id: 2, name: '200 g', general_price: 85_000, is_for_sale: 1 },
      { id: 24, item_id: 2, name: '500 g', general_price: 195_000, is_for_sale: 1 },
      { id: 25, item_id: 4, name: 'Manis', group_name: 'Rasa', is_required: 1, is_for_sale: 1 },
    ],
    toppings: [{ id: 31, item_id: 1, name: 'Boba', price: 4_000, is_for_sale: 1 }],
    combos: [],
    categories: [],
    itemBarcodes: [],
    salesTypes: [],
    members: [],
  }) as unknown as PosData;

describe('choosing an item', () => {
  usePage();
  // Notices would keep the tests waiting.
  before(() => mock.timers.enable({ apis: ['setTimeout'] }));
  after(() => mock.timers.reset());
  before(() => connectAllBut({}));
  beforeEach(() => {
    draw(document.body, html`<div id="toast-stack"></div><section class="cashier-catalog"></section>`);
    const posData = data();
    // `state` and `posData` share one profile object, so a change through either shows in both.
    Object.assign(state, { posData, cashierProfile: posData.cashierProfile, cartMeta: emptyCartMeta(), cart: [] });
    state.boot = {
      user: { id: 1, role: 'staff' },
      permissions: { pos: { read: true }, orders: { create: true } },
    } as never;
  });
  after(() =>
    Object.assign(state, { posData: null, cashierProfile: null, cart: [], boot: null, cartMeta: emptyCartMeta() }),
  );

  const toasts = () => $$('.toast').map(toast => toast.querySelector('span')?.textContent ?? toast.textContent);
  const editor = () => $('#cashier-product-editor');
  const text = (part: string) => $(`[data-part="${part}"]`)!.textContent;
  // A value set by script fires no event, so one is sent by hand; it bubbles to reach listeners
  // further up.
  const change = (selector: string, value: string | true) => {
    const field = $<HTMLInputElement>(selector)!;
    if (value === true) field.checked = true;
    else field.value = value;
    field.dispatchEvent(new Event('change', { bubbles: true }));
  };
  // A real click, unlike `change`, also runs the click handlers and toggles the box.
  const press = (selector: string) => $(selector)!.click();
  // Sent directly, this event skips the browser's own validation, so a refusal has to come from
  // the editor's code.
  const submit = () => $('form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
  // The list of print labels is in itself a reason to open the editor, so it is switched off here.
  const plain = () => {
    state.cashierProfile!.behavior.print_label = false;
  };

  test('puts it on the ticket at once when there is nothing to ask', async () => {
    plain();
    // The id comes as text here, though the catalog holds numbers.
    await addItem('4');
    assert.equal(editor(), null);
    const { quantity, minimum, unitPrice, option_id, optionName, variant_ids, variantName } = state.cart[0]!;
    // One tap adds the minimum order of 2, not 1.
    assert.deepEqual([quantity, minimum, unitPrice], [2, 2, 9_000]);
    // The lone default option is recorded by its id, but leaves its name empty.
    assert.deepEqual([option_id, optionName, variant_ids, variantName], [13, '', [25], 'Manis']);
    assert.match(toasts().join(), /Roti added\./);
  });

  test('asks whenever something may be said of it', async () => {
    const asks = async (id: number, set: () => void) => {
      // An editor left open by the case before would count as an answer for this one.
      draw($('.cashier-catalog')!, html``);
      plain();
      // Runs after `plain`, so that the third case can switch the labels on again.
      set();
      await addItem(id);
      return !!editor();
    };
    // Changes to this row last from case to case, which is why the later ones undo the flag set
    // before.
    const item = () => state.posData!.items[3]!;
    const nothing = () => {};
    assert.deepEqual(
      [
        await asks(4, nothing),
        await asks(1, nothing),
        await asks(4, () => Object.assign(state.cashierProfile!.behavior, { print_label: true })),
        await asks(4, () => Object.assign(item(), { is_weighing_item: 1 })),
        await asks(4, () => Object.assign(item(), { is_weighing_item: 0, is_time_item: 1 })),
        await asks(4, () => {
          Object.assign(item(), { is_time_item: 0 });
          state.boot!.permissions.item_prices = { update: true };
        }),
      ],
      [false, true, true, true, true, true],
    );
  });

  test('takes a weight as the scale shows it, typed on a tablet, too', async () => {
    // The same text depends on the unit: '1.250' is one and a quarter in kg, but one thousand two
    // hundred and fifty in g.
    const typed: [unit: string, text: string, quantity: number, shown: string][] = [
      ['kg', '0,735', 0.735, '0,735 kg'],
      ['kg', '1.250', 1.25, '1,25 kg'],
      ['g', '1.250', 1250, '1.250 g'],
      ['g', '735', 735, '735 g'],
    ];
    for (const [selling_unit, written, expected, shown] of typed) {
      state.cart = [];
      Object.assign(state.posData!.items[2]!, { is_weighing_item: 1, selling_unit, quantity_multiplier: 1 });
      await addItem(3);
      const quantity = $<HTMLInputElement>('[name="quantity"]')!;
      assert.equal(hasDedicatedKeypad(quantity), false);
      // The measure follows while somebody types: a half-typed '0,' already reads as 0 and not as
      // an error.
      for (const [soFar, measure] of [
        ['0,', `0 ${selling_unit}`],
        [written, shown],
      ] as const) {
        quantity.value = soFar;
        quantity.dispatchEvent(new Event('input', { bubbles: true }));
        assert.equal(text('measure'), measure);
      }
      change('[name="quantity"]', written);
      submit();
      assert.deepEqual(
        state.cart.map(line => line.quantity),
        [expected],
      );
    }
    await addItem(3);
    // Zero gets past the field's own check and is refused by `validateDraft`.
    change('[name="quantity"]', '0');
    submit();
    assert.match(toasts().join(), /valid quantity/);
  });

  test('takes 250 copies from the keys that a tap on the quantity shows', async () => {
    const copies = state.posData!.items.find(({ id }) => id === 4)!;
    // At 2 minutes apiece, 250 come to the 500 min expected below.
    Object.assign(copies, { is_time_item: 1, time_unit_minutes: 2 });
    await addItem(4);
    const quantity = $<HTMLInputElement>('[name="quantity"]')!;
    const keys = $('[data-quantity-keys]')!;
    assert.equal(keys.hidden, true);
    quantity.click();
    assert.equal(keys.hidden, false);
    // The first key replaces the 2 that stood there as the minimum; it isn't added to make 22.
    // 'back' then takes 255 to 25, and '0' makes it 250.
    const shown = ['2', '5', '5', 'back', '0'].map(key => {
      $(`[data-key="${key}"]`, keys)!.click();
      return quantity.value;
    });
    assert.deepEqual(shown, ['2', '25', '255', '25', '250']);
    assert.equal(text('measure'), '500 min');
    submit();
    assert.equal(state.cart[0]!.quantity, 250);
    await addItem(4);
    // For pieces the point separates thousands, so this is 1200.
    change('[name="quantity"]', '1.200');
    submit();
    assert.deepEqual(
      state.cart.map(({ quantity }) => quantity),
      [250, 1200],
      'each has its own time',
    );
    await addItem(4);
    change('[name="quantity"]', '2,5');
    assert.ok(checkNumber($<HTMLInputElement>('[name="quantity"]')!), 'no half copies');
  });

  test('refuses what is gone, and barcodes of choices that are gone', async () => {
    // Option 13 and variant 23 exist, but belong to other items, so for item 1 they are as good as
    // gone.
    const cases: [id: number, preset: ItemPreset, message: RegExp][] = [
      [99, {}, /no longer in the menu/],
      [1, { optionId: 13 }, /Update the item barcode rule/],
      [1, { variantId: 23 }, /Update its barcode/],
    ];
    state.posData!.items[2]!.is_for_sale = 0;
    cases.push([3, {}, /Ruang · Off/]);
    state.cashierProfile!.behavior.allow_negative_inventory = false;
    // Tracked stock of 0 counts as sold out because negative inventory has just been forbidden.
    Object.assign(state.posData!.options[0]!, { stock_tracking_enabled: 1, stock_quantity: 0 });
    cases.push([1, { optionId: 11 }, /Kopi · Kecil · Sold out/]);
    for (const [id, preset, message] of cases) {
      await addItem(id, preset);
      assert.match(toasts().pop()!, message);
      // Emptied so that the next case can't match a toast of this one.
      $('#toast-stack')!.textContent = '';
    }
    assert.deepEqual([state.cart, editor()], [[], null]);
  });

  test('prices what is chosen, keeps to the minimum and makes the line of it', async () => {
    await addItem(1);
    // The blank entry of the required list makes the form invalid, so this ends before any toast
    // about a group.
    submit();
    assert.equal(state.cart.length, 0, 'an option is missing');
    change('[name="option_id"]', '12');
    // The choice of Besar lifts the quantity to its minimum of 3.
    assert.deepEqual([text('minimum'), $<HTMLInputElement>('[name="quantity"]')!.value], ['Minimum order: 3', '3']);
    submit();
    assert.match(toasts().pop()!, /Choose Suhu\./);
    change('[value="22"]', true);
    change('[data-topping]', true);
    // 25,000 for the option, 1,000 for Dingin and 4,000 for Boba.
    assert.equal(text('price'), 'Rp30.000');
    // Up to 4, back to 3, and the last step down stays at 3.
    press('[data-step="1"]');
    press('[data-step="-1"]');
    press('[data-step="-1"]');
    change('[name="print_label"]', '2ND');
    $<HTMLInputElement>('[name="notes"]')!.value = ' hangat ';
    submit();
    assert.equal(editor(), null);
    const { measureText: _, name: __, ...line } = state.cart[0]!;
    // The strict comparison also proves that no `priceOverride` or `priceApprovalToken` key is
    // there. The spaces around the note are gone, and the label stands in front of it.
    assert.deepEqual(line, {
      item_id: 1,
      quantity: 3,
      minimum: 3,
      unitPrice: 30_000,
      option_id: 12,
      optionName: 'Besar',
      variant_ids: [22],
      variant_id: 22,
      variantName: 'Suhu: Dingin',
      toppings: [{ topping_id: 31, name: 'Boba', price: 4_000, quantity: 1 }],
      notes: '[2ND] hangat',
      kitchen_hold: false,
      is_gift: false,
      is_takeaway: false,
    });
  });

  test('a choice that nobody has to make is nobody else’s, and can be taken back', async () => {
    plain();
    state.cashierProfile!.behavior.select_first_variant_by_default = true;
    // Optional now, but with 5,000 on top, so the wish for a first value doesn't tick it.
    Object.assign(state.posData!.variants[4]!, { is_required: 0, price_delta: 5_000 });
    await addItem(4);
    const isChosen = () => $<HTMLInputElement>('[value="25"]')!.checked;
    assert.deepEqual([isChosen(), text('price')], [false, 'Rp9.000']);
    press('[value="25"]');
    assert.deepEqual([isChosen(), text('price')], [true, 'Rp14.000']);
    // The second click unticks the box, and the price falls from 14,000 back to 9,000.
    press('[value="25"]');
    assert.deepEqual([isChosen(), text('price')], [false, 'Rp9.000']);
  });

  test('the first value is chosen beforehand if the outlet wants that, in optional groups only where it is free', async () => {
    state.cashierProfile!.behavior.select_first_variant_by_default = true;
    for (const [is_required, price_delta, isChosen] of [
      [0, 0, true],
      [0, 2_000, false],
      [1, 2_000, true],
    ] as const) {
      // Both values of the group are changed, since the rows themselves carry the group's
      // `is_required`.
      for (const temperature of state.posData!.variants.slice(0, 2))
        Object.assign(temperature, { is_required, price_delta });
      await addItem(1);
      // Just two boxes are expected, so the editor of the round before must be gone.
      assert.deepEqual(
        $$<HTMLInputElement>('[data-variant]').map(({ checked }) => checked),
        [isChosen, false],
        `${is_required} ${price_delta}`,
      );
    }
  });

  test('what must be chosen can’t be taken back, and an untouched price follows the choices', async () => {
    await addItem(1);
    change('[value="22"]', true);
    press('[value="22"]');
    assert.equal($<HTMLInputElement>('[value="22"]')!.checked, true);

    press('[data-part="edit-price"]');
    const price = $<HTMLInputElement>('[name="order_price"]')!;
    change('[name="option_id"]', '12');
    // 25,000 for Besar and 1,000 for Dingin. Nobody has typed yet, so the field follows.
    assert.equal(price.value, '26000');
    change('[name="order_price"]', '7000');
    change('[name="option_id"]', '11');
    // An untouched field would now show 21000 for Kecil with Dingin.
    assert.equal(price.value, '7000');
  });

  test('needs a variant that sets the price, and gives away only what may be discounted', async () => {
    await addItem(2);
    // Until a variant is chosen there is no price to charge; 'From' names the lower of 85,000 and
    // 195,000.
    assert.deepEqual([text('price'), text('general')], ['Choose a priced variant', 'From Rp85.000']);
    change('[value="24"]', true);
    change('[name="is_gift"]', true);
    // The gift changes what is charged, not the general price shown beside it.
    assert.deepEqual([text('price'), text('general')], ['Free · Rp0', 'Rp195.000']);
    submit();
    assert.deepEqual([state.cart[0]!.unitPrice, state.cart[0]!.is_gift], [0, true]);
    await addItem(3);
    assert.equal($<HTMLInputElement>('[name="is_gift"]')!.disabled, true);
  });

  test('whoever may change prices scans one plain item after the other, and types a price that is missing', async () => {
    plain();
    // This permission alone makes an unscanned Roti open the editor, as the last line of this test
    // shows; a scan doesn't stop for it.
    state.boot!.permissions = { item_prices: { update: true } } as never;
    await addItem(4, { scanned: true });
    await addItem(4, { scanned: true });
    // Two scans of two pieces end up in the same line.
    assert.deepEqual([state.cart[0]!.quantity, editor()], [4, null]);
    state.posData!.items.push({ id: 5, name: 'Sayur', sell_price: 0, is_for_sale: 1 } as Item);
    // At a price of 0 even a scan has to stop, so that somebody can type one.
    await addItem(5, { scanned: true });
    assert.equal($('h2', editor()!)!.textContent, 'Sayur');
    await addItem(4);
    assert.equal($('h2', editor()!)!.textContent, 'Roti');
  });

  test('a scan settles what its barcode stands for', async () => {
    await addItem(1, { optionId: 11, variantId: 21, scanned: true });
    // The list is locked, so the option of the line below comes from the hidden input.
    assert.equal($<HTMLSelectElement>('select')!.disabled, true);
    // The scanned value stays enabled and the other one is disabled.
    assert.deepEqual(
      $$<HTMLInputElement>('[data-variant]').map(({ checked, disabled }) => [checked, disabled]),
      [
        [true, false],
        [false, true],
      ],
    );
    submit();
    assert.deepEqual([state.cart[0]!.option_id, state.cart[0]!.variant_ids], [11, [21]]);
  });

  test('an edited line stays itself, wherever it stands by then', async () => {
    // The unit price is the override of 10,000 plus 4,000 for the topping, and must come out the
    // same after saving.
    const saved: CartLine = {
      item_id: 1,
      name: 'Kopi',
      quantity: 5,
      unitPrice: 14_000,
      priceOverride: 10_000,
      priceApprovalToken: 'old',
      option_id: 11,
      variant_ids: [21],
      notes: '[1ST] tanpa gula',
      is_takeaway: true,
      toppings: [{ topping_id: 31, name: 'Boba', price: 4_000, quantity: 1 }],
    };
    const other: CartLine = { item_id: 4, name: 'Roti', quantity: 1, unitPrice: 9_000 };
    state.cart = [other, saved];
    await editCartItem(1);
    // `shift` changes the same array, so the ticket still counts as current, but the edited line
    // has moved from index 1 to 0. It must be found by itself and not by its old place.
    state.cart.shift();
    submit();
    assert.equal(state.cart.length, 1);
    for (const name of [
      'quantity',
      'unitPrice',
      'priceOverride',
      'priceApprovalToken',
      'notes',
      'is_takeaway',
    ] as const)
      assert.equal(state.cart[0]![name], saved[name], name);

    plain();
    // The form now has no list of labels, so '[1ST]' has to come from the line's own notes.
    await editCartItem(0);
    submit();
    assert.equal(state.cart[0]!.notes, saved.notes, 'also where no labels are offered');

    await editCartItem(0);
    // A new array stands for a new ticket, even though an editor is still open for the old one.
    state.cart = [other];
    submit();
    assert.deepEqual(state.cart, [other], 'a new ticket');
    assert.match(toasts().pop()!, /Reopen the item/);
  });

  test('a line keeps what has sold out since, also when nothing else is left', async () => {
    const { options, variants, toppings } = state.posData!;
    const boba = { topping_id: 31, name: 'Boba', price: 4_000, quantity: 1 };
    const typed: CartLine[] = [
      { item_id: 1, name: 'Kopi', quantity: 1, unitPrice: 25_000, option_id: 11, variant_ids: [22], toppings: [boba] },
      { item_id: 2, name: 'Biji', quantity: 1, unitPrice: 195_000, option_id: null, variant_ids: [24], toppings: [] },
    ];
    // A copy, because saving replaces lines in the cart's own array and `typed` is needed for the
    // comparison.
    state.cart = [...typed];
    // The chosen size and temperature of the coffee, and both variants of the beans, which leaves
    // those with nothing to sell.
    const gone = [options[0]!, variants[1]!, variants[2]!, variants[3]!];
    for (const row of gone) row.is_for_sale = 0;
    toppings[0]!.sale_quantity_limit = { remaining: 0 };
    for (const index of typed.keys()) {
      await editCartItem(index);
      assert.match($('.product-editor-choices')!.textContent, /Sold out/);
      $<HTMLInputElement>('[name="notes"]')!.value = 'lilin';
      submit();
    }
    // Compares the choices and the price alone, as the notes are meant to change.
    const chosen = ({ unitPrice, option_id, variant_ids, toppings: extras }: CartLine) =>
      JSON.stringify([unitPrice, option_id, variant_ids, extras]);
    assert.deepEqual(state.cart.map(chosen), typed.map(chosen));
    assert.deepEqual(
      state.cart.map(({ notes }) => notes),
      ['lilin', 'lilin'],
    );

    // Deleted and not merely sold out: no row is left to show, so the editor opens without an
    // option.
    options.shift();
    await editCartItem(0);
    // Refused for the missing option; the cart keeps the line as it was.
    submit();
    assert.equal(state.cart[0]!.option_id, 11, 'what comes in the place of a deleted one, the cashier says');
  });

  test('a price for this order needs a leave; one for the menu changes it everywhere', async (t: TestContext) => {
    const APPROVE = 'POST /api/pos/admin-approval';
    const SAVE = 'PATCH /api/pos/items/3/prices';
    const sent = answerRequests(t, {
      [APPROVE]: { data: { token: 'pin' } },
      [SAVE]: { data: { id: 3, sell_price: 80_000 } },
    });
    // `setImmediate` isn't among the mocked timers, so it still gives pending replies a turn.
    const saved = () => new Promise(done => setImmediate(done));
    await addItem(4);
    press('[data-part="edit-price"]');
    // The single option of this item already counts as a size.
    assert.equal(
      $<HTMLInputElement>('[name="price_scope"][value="menu"]')!.disabled,
      true,
      'its sizes have the prices',
    );
    change('[name="order_price"]', '7000');
    submit();
    assert.equal($<HTMLButtonElement>('[data-part="add"]')!.disabled, true);
    // While the approval is open a second submit must neither add the line nor ask again; below,
    // exactly one request is found.
    submit();
    assert.equal(state.cart.length, 0, 'nobody has approved it yet');
    await enterAdminPin('1945');
    const line = { item_id: 4, combo_id: null, option_id: 13, variant_ids: [25], unit_price_override: 7_000 };
    const body = { store_id: state.storeId, scope: 'order_price', line, pin: '1945' };
    // `splice(0)` empties the list too, so the last check sees just what is sent from here on.
    assert.deepEqual([sent.splice(0), state.cart.length], [[{ request: APPROVE, body }], 1]);
    const { unitPrice, priceOverride, priceApprovalToken } = state.cart[0]!;
    assert.deepEqual([unitPrice, priceOverride, priceApprovalToken], [7_000, 7_000, 'pin']);

    state.boot!.user.role = 'manager';
    state.boot!.permissions.item_prices = { update: true };
    // Two separate copies of the row in two cached lists: both have to get the new price.
    const cached = { ...room };
    state.cache = { [`items:${state.storeId}:view=pos-menu`]: [cached], [`items:${state.storeId}:`]: [{ ...room }] };
    await addItem(3);
    press('[data-part="edit-price"]');
    change('[name="price_scope"][value="menu"]', true);
    change('[name="sell_price"]', '80000');
    // The catalog is read anew while the editor is open.
    state.posData = data();
    // The editor still holds the item row from before this reload, yet the saved price has to
    // reach the line.
    submit();
    await saved();
    await saved();
    // No approval is asked for, and the empty member price isn't sent.
    assert.deepEqual(sent, [{ request: SAVE, body: { sell_price: 80_000 } }]);
    // The menu price itself is 80,000 now, so the line needs no override.
    assert.deepEqual([state.cart[1]!.unitPrice, state.cart[1]!.priceOverride], [80_000, undefined]);
    const lists = Object.values(state.cache) as Item[][];
    assert.deepEqual(
      lists.map(([item]) => item!.sell_price),
      [80_000, 80_000],
    );
  });
});
