/*
 * Runs changes of a bill against faked answers of the service and checks three things: what was
 * sent, which messages the cashier saw, and which payment is open afterwards. Most cases turn on
 * the version in expected_update_time, by which the service can refuse a change to a bill that has
 * moved on. The cases share one fixture and a set of plain reads, and add the answer to the change
 * that they need.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { answerRequests, refused, toasts } from '../../../../tools/testing/main-page';
import { savedOrder } from '../../../../tools/testing/register-data';
import { until } from '../../../../tools/testing/until';
import type { Order } from '../../../shared/records';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { useCheckout } from '../checkout.fixture';
import { fees } from '../full-screen/fee-overlay';
import { openPayment } from '../payment/open-payment';
import { applyCheckoutAdjustment } from './apply-adjustment';
import { checkoutReferenceContext } from './bill-context';
import { openCheckoutCharges } from './charges-dialog';
import { openCheckoutMember } from './member-dialog';
import { openCheckoutPromotions } from './promotions-dialog';

const CHANGE = 'PATCH /api/orders/101/checkout-adjustments';
const CONFLICT = 'This bill changed on another register. Refresh it before adjusting checkout.';

describe('changing a bill before its payment', () => {
  useCheckout();
  // Reads that opening a payment may need. The functions look at the state when they are asked, so
  // a test can alter it first.
  const reads = {
    'GET /api/cashier-options': () => ({ data: { paymentMethods: state.posData!.paymentMethods } }),
    'GET /api/cashier-profile': () => ({ data: state.cashierProfile }),
    'GET /api/members/5/wallet': { data: { member: { id: 5 }, cards: [] } },
  };
  // The bill as the service returns it after a change: a later version with another total, so that
  // a test can tell it from the one before.
  const changed = savedOrder({ update_time: 2000, grand_total: 30_000 });

  test('names the version that the cashier saw, and leads back to the payment', async t => {
    const sent = answerRequests(t, { ...reads, [CHANGE]: { data: changed } });
    // The line has a temporary id of the device, -9, beside the id that the service knows, 1011.
    // The change names -9, and 1011 has to be sent.
    const order = savedOrder({ lines: [{ ...savedOrder().lines[0]!, id: -9, server_id: 1011 }] });
    const change = { lines: [{ id: -9, percent: 10 }], operation_reason_id: null };
    await applyCheckoutAdjustment(order, { action: 'line_discount', ...change }, 'Done.');
    const changes = sent.filter(({ request }) => request === CHANGE);
    const lines = [{ id: 1011, percent: 10 }];
    assert.deepEqual(
      changes.map(({ body }) => body),
      [{ action: 'line_discount', lines, operation_reason_id: null, expected_update_time: 1000 }],
    );
    assert.deepEqual([toasts(), state.order?.grand_total], [['Done.'], 30_000]);
    assert.equal($<HTMLInputElement>('#payment-form [name="amount"]')!.value, '30000');
  });

  test('goes on with a bill that the service has got only since its payment opened', async t => {
    const sent = answerRequests(t, { ...reads, [CHANGE]: { data: changed } });
    // The device takes its table from the ticket, as text.
    const shown = savedOrder({ offline_pending: true, update_time: 900, table_id: '11' });
    // The register's own copy has version 1000, the shown bill 900. With equal contents the newer
    // version may be named; with another total the cashier hasn't seen that bill, so 900 must
    // stay.
    for (const [since, version] of [
      [{}, 1000],
      [{ grand_total: 1 }, 900],
    ] as const)
      for (const change of [
        { action: 'remove_discounts' },
        { action: 'charges', additional_fee: 0, tip: 1, expected_update_time: 900 },
      ] as const) {
        state.posData!.orders = [savedOrder(since)];
        await applyCheckoutAdjustment(shown, change, 'Done.');
        const { body } = sent.find(({ request }) => request === CHANGE)!;
        assert.equal((body as { expected_update_time: number }).expected_update_time, version, change.action);
        // Empties the very list that the faked service fills, or the next round would find the
        // request of this one.
        sent.length = 0;
      }
  });

  test('goes on with the bill as it is now after another register was faster', async t => {
    const now = savedOrder({ update_time: 5000, grand_total: 50_000 });
    let version = 1000;
    // Plays the service: only a change that names the current version is taken, any other gets the
    // conflict.
    const change = ({ expected }: { expected?: number } = {}) =>
      expected === version ? { data: now } : refused(409, 'ORDER_CHANGED', CONFLICT);
    const sent = answerRequests(t, {
      ...reads,
      'GET /api/orders/101': { data: now },
      'GET /api/pos-access': refused(403, 'FORBIDDEN'),
      // The request that is being answered is the last in the list, so it has to be recorded
      // before its answer is made.
      [CHANGE]: () =>
        change({ expected: (sent.at(-1)!.body as { expected_update_time: number }).expected_update_time }),
    });
    const amount = () => $<HTMLInputElement>('#payment-form [name="amount"]')?.value;
    // From here on the other register has been faster: the bills below still carry version 1000,
    // so their changes are refused at first.
    version = 5000;
    state.order = savedOrder();
    // The conflict can show up while a payment opens or while a change is applied, and both ways
    // must end at the same current bill.
    for (const pay of [
      () => openPayment(savedOrder()),
      () => applyCheckoutAdjustment(savedOrder(), { action: 'remove_discounts' }, 'Done.'),
    ]) {
      await pay();
      assert.deepEqual([amount(), state.order.update_time], ['50000', 5000]);
      closeModal();
      state.order = savedOrder();
    }
    assert.deepEqual(toasts(), ['The bill was changed elsewhere and is up to date again.']);

    // "Back" in a dialog that was opened before.
    openCheckoutCharges(savedOrder());
    // The dialog above still holds the old bill, while the state has the new one. Requests are
    // counted from here, and a single change must be enough to get back.
    state.order = now;
    sent.length = 0;
    $('#back-to-payment')!.click();
    await new Promise(done => setTimeout(done, 5));
    assert.deepEqual([amount(), sent.filter(({ request }) => request === CHANGE).length], ['50000', 1]);

    // Alters the object that the faked reads return, so the bill is paid from now on for the
    // service too.
    Object.assign(now, { status: 'paid', paid_total: 50_000 });
    state.order = savedOrder();
    await openPayment(savedOrder());
    assert.deepEqual([amount(), toasts().at(-1), state.order], [undefined, 'This bill is already paid.', null]);
  });

  test('never guesses which bill or line is meant', async t => {
    const line = { ...savedOrder().lines[0]!, id: -9, server_id: 1011 };
    const discount = { action: 'line_discount' as const, lines: [{ id: -9, percent: 10 }], operation_reason_id: null };
    const sent = answerRequests(t, { [CHANGE]: { data: { ...changed, id: 102 } } });
    // The line says 1011 and the mapping says 1012 for the same temporary id. With two answers
    // nothing may be sent.
    state.offlineMode.mappings = { order_lines: { '-9': 1012 } };
    await applyCheckoutAdjustment(savedOrder({ lines: [line] }), discount, '');
    state.offlineMode.mappings = {};
    // A bill without a version can't name what the cashier saw, so this change isn't sent either.
    await applyCheckoutAdjustment(savedOrder({ update_time: 0 }), { action: 'remove_discounts' }, '');
    assert.deepEqual([sent, toasts()], [[], [CONFLICT]]);
    $('#toast-stack')!.textContent = '';
    // Here the change is sent, but the answer is about bill 102 instead of 101. It must not be
    // taken over as the current order.
    await applyCheckoutAdjustment(savedOrder(), { action: 'remove_discounts' }, '');
    assert.deepEqual([toasts(), state.order], [[CONFLICT], null]);
  });

  test('speaks of member prices only where the total has changed', async t => {
    const { grand_total } = savedOrder();
    for (const [total, said] of [
      [grand_total - 1000, 'Member pricing applied.'],
      [grand_total, 'Member is on the bill. The total stays the same.'],
    ] as const) {
      const bill = savedOrder({ member_id: 5, grand_total: total });
      answerRequests(t, { ...reads, 'GET /api/resources/members': { data: [] }, [CHANGE]: { data: bill } });
      await openCheckoutMember(savedOrder());
      $('#adjustment-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
      // The submit handler returns nothing to wait for, so the test waits for its message.
      await until(() => toasts().includes(said));
    }
  });

  test('finds a member by what the guest says, and takes nobody off the bill by that', async t => {
    const members = [
      { id: 5, name: 'Nirmala', phone: '0811 1014' },
      { id: 6, name: 'Anjani', phone: '0811 1001' },
      { id: 7, name: 'Bima', phone: '+628111002' },
    ];
    answerRequests(t, { ...reads, 'GET /api/resources/members': { data: members } });
    state.posData!.members = members as never;
    await openCheckoutMember(savedOrder({ member_id: 5 }));
    const search = $<HTMLInputElement>('#adjustment-form [type="search"]')!;
    const select = $<HTMLSelectElement>('#adjustment-form [name="member"]')!;
    // Typing "0811 100" fits members 6 and 7, so member 5 of the bill stays chosen. "0811-1002"
    // fits only member 7, whose +62 stands for the leading 0, and chooses that one.
    for (const [typed, chosen, listed] of [
      ['bima', '7', 3],
      ['0811 100', '5', 4],
      ['0811-1002', '7', 3],
      ['', '5', 4],
    ] as const) {
      search.value = typed;
      search.dispatchEvent(new Event('input', { bubbles: true }));
      const marked = select.querySelector('[selected]')!.getAttribute('value');
      assert.deepEqual([marked, select.options.length], [chosen, listed], typed);
    }
  });

  test('leaves no payment of the old price where the new one cannot be shown', async t => {
    answerRequests(t, reads);
    await openPayment(savedOrder(), { feesCurrent: true });
    // Without a profile in the state, the next payment has to ask for it, and that request fails.
    state.cashierProfile = null;
    const profile = refused(500, 'X', 'Out of order.');
    answerRequests(t, { ...reads, [CHANGE]: { data: changed }, 'GET /api/cashier-profile': profile });
    await applyCheckoutAdjustment(savedOrder(), { action: 'remove_discounts' }, 'Done.');
    // The change itself went through, so its message comes first; then the failure is told, and no
    // form with the old amount is left.
    assert.deepEqual(
      [!!$('#payment-form'), toasts()],
      [false, ['Done.', 'Cannot refresh print settings: Out of order.']],
    );
  });

  test('opens nothing any more once its payment was closed', async t => {
    const slow = {
      'GET /api/resources/members': { data: [] },
      'GET /api/promotions': { data: [] },
      'GET /api/orders/101/checkout-options': { data: { fees: [] } },
    };
    answerRequests(t, { ...reads, ...slow });
    const openers = {
      fees: (order: Order) => fees(checkoutReferenceContext(order)),
      member: openCheckoutMember,
      promotions: openCheckoutPromotions,
    };
    for (const [name, open] of Object.entries(openers)) {
      await openPayment(savedOrder(), { feesCurrent: true });
      const opening = open(savedOrder());
      // Closes the payment before the opener is awaited, so that its answers arrive when there is
      // nothing left to open from.
      closeModal();
      await opening;
      assert.equal($('#modal-root')!.childElementCount, 0, name);
    }
  });

  test('that takes long leaves the next guest’s payment alone', async t => {
    let answer: (() => void) | undefined;
    // Holds the answer back until the test calls it, which leaves time to open another payment in
    // between.
    const late = () => new Promise(tell => (answer = () => tell({ data: changed })));
    answerRequests(t, { ...reads, [CHANGE]: late });
    const change = applyCheckoutAdjustment(savedOrder(), { action: 'member', member_id: 5 }, 'Done.');
    // Makes sure that the change is under way before the next guest's bill takes its place.
    await until(() => answer);
    const next = savedOrder({ id: 102 });
    state.order = next;
    await openPayment(next, { feesCurrent: true });
    answer!();
    await change;
    // The late answer about bill 101 may replace neither the open form nor the current order.
    assert.deepEqual([$('#payment-form')?.dataset['order'], state.order.id], ['102', 102]);
  });

  test('tells a refusal, again to a panel that asks for it', async t => {
    answerRequests(t, { [CHANGE]: refused(422, 'CODE', 'This code has expired.') });
    const change = { action: 'coupon', code: 'HEMAT' } as const;
    // With the last argument set, the caller gets the refusal as an error as well, while the
    // message is still shown once.
    await assert.rejects(applyCheckoutAdjustment(savedOrder(), change, '', true), {
      message: 'This code has expired.',
    });
    assert.deepEqual(toasts(), ['This code has expired.']);
  });

  test('leaves a tip from the change out of the tip that is entered', async t => {
    // Of the 5000 in tips, 2000 were left from the change, so the field offers 5000 - 2000 = 3000,
    // written as "3.000".
    const order = savedOrder({ manual_tip_total: 5000, cash_change_tip_total: 2000 });
    const sent = answerRequests(t, { ...reads, [CHANGE]: { data: changed } });
    openCheckoutCharges(order, 'tip');
    assert.equal($<HTMLInputElement>('#adjustment-form [name="tip"]')!.value, '3.000');
    $('#adjustment-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    await new Promise(setImmediate);
    assert.deepEqual(sent[0]!.body, { action: 'charges', additional_fee: 0, tip: 3000 });
  });
});
