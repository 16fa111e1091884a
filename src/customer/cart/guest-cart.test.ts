/*
 * Checks the cart's sums, its limits and its button against a small fixture menu. The cart
 * functions read the shared `state`, so each test puts a menu and cart there, calls them, and
 * compares what they return, the changed lines or the page. The default line is one unit at
 * 50,000, so the fee tests expect that amount plus whatever the charges add.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import type { CustomerOrderRow, GuestCartLine, PublicMenuReply } from '../../shared/records';
import { state } from '../frame/menu-state';
import { item, menuPage, smallMenu } from '../frame/small-menu.fixture';
import { cartLineMeta, guestCartTotals, lowerLine, MOST_UNITS, raiseLine, repriceCart, updateCart } from './guest-cart';

/**
 * A complete line in which a test replaces just the fields it is about. Names and prices given
 * here also show what repricing leaves alone.
 */
const line = (more: Partial<GuestCartLine> = {}): GuestCartLine => ({
  item_id: 1,
  name: 'Water',
  option_id: null,
  optionName: '',
  variant_ids: [],
  variant_id: null,
  variantName: '',
  quantity: 1,
  minimum: 1,
  unitPrice: 50_000,
  toppings: [],
  ...more,
});

describe('the guest’s cart', () => {
  usePage(menuPage);
  // `state` outlives a test, so these fields are set anew each time. `addToOrder` is not among
  // them, and a test that sets it has to put it back.
  beforeEach(() => Object.assign(state, { data: smallMenu(), cart: [line()], orderChannel: null, lastCartCount: 0 }));

  test('is estimated as the register charges it', () => {
    const [tax, service] = smallMenu().fees;
    // Switched off for orders, a fee still goes with the items that carry it.
    const bound = { ...service!, enabled: 0 } as const;
    const surcharge = { surcharge_enabled: 1, surcharge_calculation: 'percentage', surcharge_value: 20 } as const;
    // In the first case service adds 2,500 and tax takes 10% of 52,500, which is 5,250, together
    // 7,750. In the last one the surcharge is 20%, so 10,000, and tax on 60,000 adds 6,000. Tax
    // that the prices hold already is subtracted from the fees, hence 0.
    const cases: [why: string, Partial<PublicMenuReply>, fees: number][] = [
      ['service, and tax on both', {}, 7_750],
      ['tax alone', { fees: [tax!] }, 5_000],
      ['tax in the prices', { fees: [tax!], checkout: { tax_on_item: true } }, 0],
      ['no taxes', { checkout: { tax_enabled: false } }, 2_500],
      ['no other fees', { checkout: { extra_fee_enabled: false } }, 5_000],
      ['an untaxed item', { fees: [tax!], items: [item(1, 'Water', { tax_mode: 'off' })] }, 0],
      ['a fee of another item', { fees: [bound], fee_bindings: [{ fee_id: 2, item_id: 2 }] }, 0],
      ['a fee of this item', { fees: [bound], fee_bindings: [{ fee_id: 2, item_id: 1 }] }, 2_500],
      ['the table’s surcharge in place of the service', { table: { name: 'A1', ...surcharge } }, 16_000],
    ];
    for (const [why, more, fees] of cases) {
      state.data = smallMenu(more);
      assert.deepEqual([guestCartTotals().fees, guestCartTotals().total], [fees, 50_000 + fees], why);
    }
  });

  test('names the most that a delivery may cost, where the menu tells only what pickup does', () => {
    const courier = { ...smallMenu().fees[1]!, calculation: 'fixed', value: 60_000, unselected: true } as const;
    const estimate = (channel: 'pickup' | 'delivery', pickup_enabled = true) => {
      state.data = smallMenu({ fees: [courier], ordering_rules: { pickup_enabled, delivery: { active: true } } });
      state.orderChannel = channel;
      return [guestCartTotals().total, guestCartTotals().isUpTo];
    };
    // Pickup comes first here, so the menu's `unselected` mark says nothing about delivery. The
    // fee is counted after all, 50,000 + 60,000, and the total is called an upper bound.
    assert.deepEqual(estimate('delivery'), [110_000, true]);
    assert.deepEqual(estimate('pickup'), [50_000, false]);
    // Without pickup, delivery is the first way to order. The mark then holds for it, and the fee
    // stays out.
    assert.deepEqual(estimate('delivery', false), [50_000, false]);
  });

  test('leaves out what the bill carries already when more is added to it', () => {
    const [tax, service] = smallMenu().fees;
    const packaging = { ...service!, id: 3, name: 'Packaging', calculation: 'fixed', value: 2_000 } as const;
    const box = { ...packaging, id: 4, name: 'Box', value: 500 } as const;
    const tip = { ...packaging, id: 5, name: 'Tip', fee_type: 'tip', value: 1_000 } as const;
    const bindings = [{ fee_id: 4, item_id: 1 }];
    state.data = smallMenu({ fees: [tax!, packaging, { ...box, enabled: 0 }, tip], fee_bindings: bindings });
    // Packaging and the bound box make 52,500, tax adds 5,250, and the tip of 1,000 comes on top
    // untaxed.
    assert.equal(guestCartTotals().total, 58_750);
    state.addToOrder = {} as CustomerOrderRow;
    // Packaging and tip are charged once per bill and drop out. The box goes with its item and
    // stays: 50,500 and 5,050 tax.
    assert.equal(guestCartTotals().total, 55_550);
    state.addToOrder = null;
  });

  test('follows the menu when that is read again, and keeps what is no longer on it', () => {
    // An item with a variant and toppings, a combo, and an item that the menu doesn't have.
    state.cart = [
      line({ item_id: 4, variant_ids: [42], toppings: [{ topping_id: 43, name: 'Egg', quantity: 2 }] }),
      line({ item_id: null, combo_id: 1, combo_selections: [{ combo_item_id: 3, quantity: 1 }] }),
      line({ item_id: 99 }),
    ];
    repriceCart();
    const { items, combos } = state.data!;
    assert.deepEqual(
      state.cart.map(({ name, unitPrice }) => [name, unitPrice]),
      [
        [items.find(({ id }) => id === 4)!.name, 18_000],
        [combos[0]!.name, 60_000],
        [line({}).name, 50_000],
      ],
    );
    assert.deepEqual([state.cart[0]!.variantName, state.cart[0]!.toppings[0]!.quantity], ['heat: Hot', 2]);
  });

  test('holds no more units than a bill can, and lets go of a line at its minimum', () => {
    // The second line carries a minimum of 1 itself, but the menu asks for 4, and the menu wins.
    state.cart = [line({ quantity: MOST_UNITS }), line({ item_id: 2, option_id: 22, quantity: 5 })];
    raiseLine(0);
    assert.equal(state.cart[0]!.quantity, MOST_UNITS);
    lowerLine(1);
    assert.equal(state.cart[1]!.quantity, 4);
    assert.equal(cartLineMeta(state.cart[1]!), 'Minimum 4');
    // At 4 units another step down removes the line instead of leaving 3.
    lowerLine(1);
    assert.equal(state.cart.length, 1);
  });

  test('shows its button while something is in it, and what the table asks for', () => {
    const button = document.getElementById('guest-cart-button')!;
    state.data = smallMenu({ table: { name: 'VIP', minimum_spend_enabled: 1, minimum_spend: 500_000 } });
    updateCart();
    assert.equal(button.hidden, false);
    assert.equal(document.getElementById('guest-table-minimum')!.textContent, 'Minimum spend: Rp500.000');
    // The paragraph from the first update is still on the page, so this also proves that it gets
    // hidden.
    Object.assign(state, { data: smallMenu(), cart: [] });
    updateCart();
    assert.equal(button.hidden, true);
    assert.equal(document.getElementById('guest-table-minimum')!.hidden, true);
  });
});
