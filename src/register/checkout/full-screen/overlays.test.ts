/*
 * Drives the checkout overlays through a simulated page: the tests click keys and buttons, submit
 * the form, and compare the changes that reach `apply`. A fresh order and context are made before
 * each test, with arrays that collect the changes and the messages. The helpers look things up in
 * whichever overlay the shared `overlay` variable holds, so a test must assign it after opening
 * one and before pressing anything. The nested fee tests add their own options on top and check
 * totals worked out by the real charge calculation.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { idr } from '../../../shared/money/rupiah';
import type { CheckoutOptions, Order } from '../../../shared/records';
import type { CheckoutReferenceContext } from './checkout-context';
import { discountList } from './discount-list';
import { discount } from './discount-overlay';
import { fees } from './fee-overlay';
import type { OverlayHandle } from './overlay';
import { vouchers } from './voucher-overlay';

describe('changes of a bill', () => {
  // The overlays are put into `modal-root`; the button is there to receive the focus back when one
  // closes.
  usePage('<button id="tile">Discount</button><div id="modal-root"></div>');
  let context: CheckoutReferenceContext;
  // Changes in the order in which `apply` got them, including the update time that `save` adds.
  let sent: unknown[];
  let told: string[];
  // Not reset by the outer setup, so a test that depends on it sets it first. Undefined stands for
  // a reply without data.
  let options: CheckoutOptions | undefined;
  let overlay: OverlayHandle;

  // The order is rebuilt each time because several tests assign new fields to it.
  beforeEach(() => {
    sent = [];
    told = [];
    const lines = [
      { id: 1, item_name: 'Kopi', quantity: 2 },
      { id: 2, item_name: 'Air', quantity: 1, is_non_discounted: 1 },
      { id: 3, item_name: 'Roti', quantity: 1 },
    ];
    const order = {
      id: -9,
      update_time: 77,
      lines,
      grand_total: 115_500,
      discount_total: 0,
      fees: [],
    } as unknown as Order;
    context = {
      order,
      tr: String,
      idr,
      dateTime: String,
      staff: '',
      storeName: '',
      reasons: [],
      // Would fail any test that reads the options by the order's id. `readCheckoutOptions` has to
      // prefer the `options` function of the context.
      api: () => Promise.reject(new Error('The bill has another id at the service.')),
      options: async () => (options ? { data: options } : {}),
      toast: message => told.push(message),
      apply: async change => void sent.push(change),
    };
  });
  // Typed as an input for short, though it is used for forms, buttons and outputs as well.
  const find = (selector: string) => overlay.root.querySelector<HTMLInputElement>(selector)!;
  const press = (...selectors: string[]) => {
    for (const selector of selectors) find(selector).click();
  };
  // Takes key names parted by spaces, so "back" is one key while "1 0 0" is three.
  const keys = (text: string) => press(...text.split(' ').map(key => `[data-adjust-key="${key}"]`));
  // Waiting for `setImmediate` lets the promises behind `save` settle, so that the change, the
  // alert or the closing can be checked next.
  const submit = async () => {
    find('form').dispatchEvent(new Event('submit', { cancelable: true, bubbles: true }));
    await new Promise(setImmediate);
  };
  // A hidden alert gives null, which keeps it apart from one that is shown with text.
  const alert = () => (find('[data-adjust-error]').hidden ? null : find('[data-adjust-error]').textContent);

  test('a number is typed on keys, and each unit begins anew', () => {
    overlay = discount(context);
    const entry = () => [
      find('[name="value"]').value,
      find('[data-adjust-suffix]').textContent,
      find('[name="value"]').placeholder,
    ];
    // The preset writes 10 and the back key takes off its last digit, leaving 1.
    press('[data-adjust-preset="10"]');
    keys('back');
    assert.deepEqual(entry(), ['1', '%OFF', '0~100']);
    // After a preset the next digit starts a new number instead of making 105, and the second
    // point in a row is ignored.
    press('[data-adjust-preset="10"]');
    keys('5 . . 5');
    assert.equal(find('[name="value"]').value, '5.5');
    press('[data-adjust-unit="fixed"]');
    assert.deepEqual(entry(), ['', 'Rp', '0']);
    // A leading zero gives way to the next digit, so 0 and 7 make 7.
    keys('0 7');
    assert.equal(find('[name="value"]').value, '7');
    // Pressing the unit that is already active also starts over, or the 7 would stay in front. In
    // a fixed amount the points are dropped, so 1.500.000 is read as 1500000.
    press('[data-adjust-unit="fixed"]');
    keys('1 . 5 0 0 . 0 0 0');
    assert.equal(find('[name="value"]').value, '1500000');
  });

  test('a fixed and a percentage discount of the whole bill', async () => {
    overlay = discount(context);
    // 100.5 is just above what a percentage may be. The overlay stays open after the refusal, and
    // the same form goes on to take a fixed 5000.
    keys('1 0 0 . 5');
    await submit();
    assert.equal(alert(), 'Enter a valid discount.');
    press('[data-adjust-unit="fixed"]');
    keys('5 0 0 0');
    // The spaces around the name check that it is trimmed before it is sent.
    find('[name="name"]').value = ' Pelanggan tetap ';
    await submit();
    // `apply` merely records the change and leaves the order alone, so the second overlay opens
    // without the first discount.
    overlay = discount(context);
    press('[data-adjust-preset="15"]');
    await submit();
    const usual = {
      action: 'manual_discount',
      include_non_discounted: false,
      operation_reason_id: null,
      expected_update_time: 77,
    };
    assert.deepEqual(sent, [
      { ...usual, name: 'Pelanggan tetap', calculation: 'fixed', percent: 0, value: 5000 },
      { ...usual, name: 'Discount all', calculation: 'percentage', percent: 15, value: 15 },
    ]);
    assert.equal(overlay.root.isConnected, false);
  });

  test('a discount of some lines never touches the protected ones', async () => {
    overlay = discount(context, true);
    press('[data-adjust-preset="5"]');
    await submit();
    assert.equal(alert(), 'Choose at least one item.');
    press('[data-discount-all]', '[value="3"]');
    assert.deepEqual([find('[data-discount-all]').checked, find('[data-discount-all]').indeterminate], [false, true]);
    press('[value="3"]');
    await submit();
    const { lines } = sent[0] as { lines: unknown };
    assert.deepEqual(lines, [
      { id: 1, percent: 5 },
      { id: 3, percent: 5 },
    ]);
  });

  test('what is refused stays open with its reason, and one change is sent at a time', async () => {
    const apply = mock.fn(() => Promise.reject(new Error('This bill changed.')));
    // Focus must be on the button before the first overlay opens, since that is where it is
    // expected to return.
    document.getElementById('tile')!.focus();
    overlay = discount({ ...context, apply });
    // Both submits start before the first has settled, so a single call to `apply` shows that the
    // second was held back.
    await Promise.all([submit(), submit()]);
    assert.deepEqual([apply.mock.callCount(), alert()], [1, 'This bill changed.']);
    const opened = overlay;
    // Opening the list takes the refused overlay off the page, as only one may be open.
    overlay = discountList(context);
    assert.equal(opened.root.isConnected, false);
    // Escape closes the list, and the focus goes back to the button although one overlay had
    // replaced another in between.
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    assert.deepEqual([overlay.root.isConnected, document.activeElement!.id], [false, 'tile']);
  });

  // The whole discount is row 0 and the voucher row 1. With a voucher on the bill the first is
  // disabled and the second isn't, which gives true and false.
  test('discounts come off one by one, but not from under a redeemed code', async () => {
    const discounts = {
      manual_discount_percent: 10,
      vouchers: [{}],
      discount_breakdown: [{ kind: 'whole', amount: 5 }],
    };
    Object.assign(context.order, discounts, { discount_total: 5 });
    overlay = discountList(context);
    assert.deepEqual(
      [...overlay.root.querySelectorAll<HTMLButtonElement>('.remove')].map(({ disabled }) => disabled),
      [true, false],
    );
    press('[data-remove="1"]');
    await new Promise(setImmediate);
    // Without the voucher, row 1 is now the 5% discount on a line. It has no entry in the
    // breakdown, but the row is still listed and its removal carries the percentage.
    Object.assign(context.order, { vouchers: [], lines: [{ manual_discount_percent: 5 }] });
    overlay = discountList(context);
    press('[data-remove="1"]');
    await new Promise(setImmediate);
    overlay = discountList(context);
    // Submitting the form, unlike pressing a row's button, asks for all discounts to be removed.
    await submit();
    const expected_update_time = 77;
    assert.deepEqual(sent, [
      { action: 'remove_discount', kind: 'code', expected_update_time },
      { action: 'remove_discount', kind: 'partial', percent: 5, expected_update_time },
      { action: 'remove_discounts', expected_update_time },
    ]);
  });

  // Starts with a reply that has no data: no overlay opens and the cashier is told why. After
  // that, 120 presses on a voucher that allows 250 stop at 99. Choosing B brings the count down to
  // its limit of 3 and disables the step up; one step back gives the 2 that is sent.
  test('vouchers are those that the service knows for the bill, as often as each allows', async () => {
    options = undefined;
    assert.equal(await vouchers(context), undefined);
    assert.deepEqual(told, ['Checkout options are unavailable. Reconnect or update the POS server.']);
    const voucher = (code: string, max_quantity?: number) =>
      ({ code, name: code, discount_type: 'fixed', value: 5, max_quantity }) as const;
    options = { vouchers: [voucher('A', 250), voucher('B', 3), voucher('C')] };
    overlay = (await vouchers(context))!;
    for (let times = 0; times < 120; times++) press('[data-step="1"]');
    assert.equal(find('output').textContent, '99');
    press('[data-voucher="1"]');
    assert.deepEqual([find('output').textContent, find('[data-step="1"]').disabled], ['3', true]);
    press('[data-step="-1"]');
    await submit();
    assert.deepEqual(sent, [{ action: 'voucher', code: 'B', quantity: 2, expected_update_time: 77 }]);
  });

  describe('fees', () => {
    const fee = (id: number, fee_type: string, value: number) =>
      ({ id, name: `Fee ${id}`, fee_type, calculation: 'percentage', value, enabled: true, is_global: true }) as never;
    const offered = [fee(1, 'service', 5), fee(2, 'tax', 10)];
    // The table's charge: a service fee with a null id, present in the preview but not among the
    // offered fees.
    const surcharge = { ...(fee(0, 'service', 1) as object), id: null } as never;
    const total = () => find('[data-total]').textContent;
    // Fee 8 is excluded but not offered, to see that older exclusions survive. The custom fee of
    // 1000 and the tip of 500 take part in the totals below.
    beforeEach(() => {
      options = {
        fees: offered,
        adjustments: {
          excluded_fee_ids: [8],
          custom_fees: [{ key: 'k', name: 'Piring', calculation: 'fixed', value: 1000 }],
        },
        preview: {
          lines: [{ amount: 100_000, quantity: 1 }],
          fees: [...offered, surcharge],
          rules: {},
          subtotal: 100_000,
          net: 100_000,
          manualTip: 500,
        },
      };
    });

    test('are tried out before they are chosen', async () => {
      overlay = (await fees(context))!;
      // On 100,000 the services add 5,000 and 1,000, the 10% tax is 10,600 on 106,000, and the
      // plate and tip add 1,500: 118,100 in all.
      assert.equal(total(), 'Rp118.100', '5 % service, 1 % for the table, both taxed, a plate, and the tip');
      // Without the 5% service the tax falls to 10,100, so the total drops by 5,500 to 112,600.
      press('[data-waive="1"]');
      assert.deepEqual([total(), find('[data-fee][value="1"]').checked], ['Rp112.600', false]);
      press('[data-fee][value="1"]');
      assert.deepEqual([total(), find('[data-fee][value="1"]').checked], ['Rp118.100', true]);
      press('[data-fee][value="1"]');
      press('[data-tab="custom"]');
      // The typed 2% adds 2,000 to 112,600 before anything is submitted; like the plate, it isn't
      // taxed.
      keys('2');
      assert.equal(total(), 'Rp114.600');
      // The preview accepts a fee without a name, but submitting it is refused.
      find('[name="name"]').value = '';
      await submit();
      assert.equal(alert(), 'Enter valid custom fees.');
      find('[name="name"]').value = 'Kue';
      // With the plate removed no custom fee is left, so the key of the new one ends in `_0` and
      // it is the only one sent.
      press('[data-remove-custom="k"]');
      await submit();
      const { custom_fees, ...rest } = sent[0] as { custom_fees: { key: string }[] };
      assert.deepEqual(rest, { action: 'fee_selection', excluded_fee_ids: [8, 1], expected_update_time: 77 });
      assert.match(custom_fees[0]!.key, /^custom_\d+_0$/);
      assert.equal(custom_fees.length, 1);
    });

    test('say their rate once', async () => {
      // These options have no preview, as the captions depend on the fees alone. The second name
      // already contains its 10%, so the rate isn't repeated.
      options = { fees: [offered[0]!, { ...(fee(2, 'tax', 10) as object), name: 'PB1 10%' } as never] };
      overlay = (await fees(context))!;
      const captions = [...overlay.root.querySelectorAll('.choice span')].map(({ textContent }) => textContent!.trim());
      assert.deepEqual(captions, ['Fee 1 (5%)', 'PB1 10%']);
    });

    test('that are charged without being offered stay in the total', async () => {
      // Fee 1 is still charged in the preview but no longer offered, so it has no checkbox and
      // counts as standing.
      options = { ...options, fees: offered.slice(1) };
      overlay = (await fees(context))!;
      assert.equal(total(), 'Rp118.100');
      press('[data-waive="2"]');
      // Waiving the tax takes off its 10,600 and nothing else: the 5,000 of fee 1 stays in.
      assert.equal(total(), 'Rp107.500');
    });

    // The service is 5,000 and the tax 10,500, since both are taken before the discount. The
    // discount covers 10% of those 15,500, so 90,000 + 15,500 - 1,550 gives 103,950. Waiving the
    // service leaves a tax of 10,000 with 1,000 off, which gives 99,000.
    test('take along their part of a discount that also covers them', async () => {
      const onCharges = {
        source: 'whole',
        percent: 10,
        item_base: 100_000,
        item_amount: 10_000,
        eligible_indexes: [0],
      };
      const row = { kind: 'whole', amount: 11_550, after_charge_discounts: [{ ...onCharges, charge_amount: 1550 }] };
      Object.assign(context.order, { subtotal: 100_000, discount_total: 11_550, discount_breakdown: [row] });
      const rules = { tax_before_discount: true };
      // Clears the exclusion and the plate from the shared setup, so that the totals come from the
      // two fees and the discount.
      Object.assign(options!, { adjustments: {} });
      Object.assign(options!.preview!, { fees: offered, rules, net: 90_000, manualTip: 0 });
      overlay = (await fees(context))!;
      assert.equal(total(), 'Rp103.950');
      press('[data-waive="1"]');
      assert.equal(total(), 'Rp99.000');
    });

    test('without a preview the total stays, and a cashier who has left sees nothing', async () => {
      options = { fees: offered };
      // An order with the older unnamed fee: it must turn up among the custom fees when the
      // selection is sent.
      Object.assign(context.order, { manual_fee_total: 700 });
      overlay = (await fees(context))!;
      press('[data-waive="2"]');
      // Waiving changes nothing here, because without a preview the order's own total is shown.
      assert.equal(total(), 'Rp115.500');
      await submit();
      assert.deepEqual((sent[0] as { custom_fees: unknown }).custom_fees, [
        { key: 'legacy_manual_fee', name: 'Additional fee', calculation: 'fixed', value: 700 },
      ]);
      // Once the cashier has gone elsewhere, the reply is dropped even though it has data, and no
      // message appears.
      context.current = () => false;
      assert.equal(await fees(context), undefined);
      assert.deepEqual(told, []);
    });
  });
});
