/*
 * Runs payments and checkout adjustments through the offline queue and checks what they leave on
 * the bill, the member and the customer's account. The tests share one bill of 36,000 and its
 * member, fetched from the state before each of them, and read the results from these same objects
 * afterwards. Steps within a test build on each other, so most amounts only make sense in the
 * order in which they are queued.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { useOfflineChanges } from '../../../tools/testing/offline-changes';
import { usePage } from '../../../tools/testing/page-globals';
import type { Fee, Member, Order, ReceivableAccount } from '../../shared/records';
import { state } from '../../shell/state';

const PAY = 'POST /api/orders/101/payments';
const ADJUST = 'PATCH /api/orders/101/checkout-adjustments';

describe('checking out without the service', () => {
  usePage();
  const { queue } = useOfflineChanges();
  let bill: Order;
  let member: Member;
  beforeEach(() => {
    // The tests look at this very object after a change, so they also rely on changes being
    // written into the bill in the state rather than into a replacement.
    bill = state.posData!.orders[0]!;
    member = state.posData!.members[0]!;
  });
  const refused = (request: string, body: object, failure: object) => assert.rejects(queue(request, body), failure);

  test('cash gives change, or leaves it as a tip', async () => {
    const cash = { method_key: 'cash', amount: 16_000, member_id: '' };
    bill.lines[0]!.kitchen_hold = true;
    // The guest hands over 20,000 for 16,000 and gets 4000 back. That leaves 36,000 - 16,000 =
    // 20,000 to pay, so the held line must keep waiting.
    await queue(PAY, { ...cash, tendered_amount: 20_000, keep_change_as_tip: false, reference: 'A' });
    const [first] = bill.payments;
    assert.deepEqual(
      [first!.amount, first!.change_amount, first!.reference, first!.member_id],
      [16_000, 4000, 'A', null],
    );
    assert.deepEqual([bill.status, bill.outstanding, bill.tip_total], ['partially_paid', 20_000, 0]);
    assert.equal(bill.lines[0]!.kitchen_hold, true);

    // The 2000 of change stay as a tip, so they raise the payment to 22,000 and the bill to
    // 38,000, and nothing is left to pay.
    await queue(PAY, { ...cash, amount: 20_000, tendered_amount: 22_000, keep_change_as_tip: true });
    const [, second] = bill.payments;
    assert.deepEqual([second!.amount, second!.change_amount, second!.cash_tip_amount], [22_000, 0, 2000]);
    assert.deepEqual([bill.status, bill.outstanding, bill.grand_total, bill.tip_total], ['paid', 0, 38_000, 2000]);
    assert.deepEqual(
      bill.fees.map(({ fee_name, amount }) => [fee_name, amount]),
      [['Cash change tip', 2000]],
    );
    // These fields aren't part of the Order type. They name the held lines that the last payment
    // has let go to the kitchen.
    const { released_kitchen_print, released_kitchen_line_ids } = bill as Order & Record<string, unknown>;
    assert.deepEqual([released_kitchen_print, released_kitchen_line_ids], [{ mode: 'offline' }, [1011]]);
    assert.equal(bill.lines[0]!.kitchen_hold, false);
    await refused(PAY, cash, /This order can no longer receive payment/);
  });

  test('points and cards go down, and are those of somebody at the table', async () => {
    // Twenty points are worth 200 here, and the member goes from 100 to 80. Asking for 81 next is
    // therefore one too many.
    await queue(PAY, { method_key: 'points', amount: 0, points_used: '20' });
    assert.deepEqual([bill.outstanding, bill.payments[0]!.points_amount, member.available_points], [35_800, 200, 80]);
    await refused(PAY, { method_key: 'points', amount: 0, points_used: 81 }, /Points exceed the available balance/);

    // Whoever pays in cash may still have a card chosen.
    await queue(PAY, { method_key: 'card', amount: 800, member_card_account_id: '51' });
    // The chosen card keeps its 50,000, because the method was card and not wallet. The 800 bring
    // the bill down to 35,000, which the wallet payment below then settles.
    assert.equal(member.member_cards![0]!.balance, 50_000);
    const card = { method_key: 'wallet', amount: 35_000, member_card_account_id: '51' };
    await refused(PAY, { ...card, member_card_account_id: 52 }, /Card unavailable at this outlet/);
    await refused(PAY, { ...card, member_id: 6 }, /Choose a member attached to this table bill/);
    await queue(PAY, card);
    // The card and the member's stored value both go down by the 35,000, so the two refusals
    // before have taken nothing.
    assert.deepEqual([member.member_cards![0]!.balance, member.stored_value_balance], [15_000, 15_000]);
    assert.equal(bill.status, 'paid');
  });

  test('a customer gets no more on account than the limit, whichever bill it is on', async () => {
    const data = state.posData!;
    data.paymentMethods!.methods.push({
      key: 'account',
      name: 'On Account',
      type: 'credit',
      enabled: true,
      group: 'other',
    });
    const accounts = [{ id: 7, balance: 10_000, available_credit: 20_000 } as ReceivableAccount];
    // The other offline views are kept, since payments read more from them than the accounts.
    data.offlineViews = { ...data.offlineViews, receivables: { accounts } };
    const account = { method_key: 'account', receivable_account_id: '7' };
    await refused(PAY, { ...account, amount: 20_001 }, /This customer has no credit for so much/);
    await queue(PAY, { ...account, amount: 15_000 });
    // The bill itself still has 21,000 open, so it is the account that refuses: of its credit of
    // 20,000, only 5000 are left after the first 15,000.
    await refused(PAY, { ...account, amount: 5001 }, /This customer has no credit for so much/);
    // Looked up again instead of using the array from above, so the check also holds if the
    // payment puts new records in its place.
    const [left] = data.offlineViews.receivables!.accounts;
    assert.deepEqual([left!.balance, left!.available_credit], [25_000, 5000]);
  });

  test('a payment that cannot be is refused', async () => {
    // Each case breaks one rule. An amount that is no number is refused like one that is too high,
    // and cash needs a tendered amount that covers the payment. In the last case the change is
    // meant as a tip although 5 leaves 35,995 of the bill unpaid.
    const cases: [body: object, failure: RegExp][] = [
      [{ method_key: 'qris', amount: 1 }, /This order can no longer receive payment/],
      [{ method_key: 'points', amount: 5, points_used: 1 }, /Member points payments must redeem points/],
      [{ method_key: 'card', amount: 36_000.01 }, /Payment exceeds the remaining balance/],
      [{ method_key: 'card', amount: 'much' }, /Payment exceeds the remaining balance/],
      [{ method_key: 'card', amount: 0 }, /Payment amount is invalid/],
      [{ method_key: 'card', amount: 5, tendered_amount: 5 }, /Invalid cash received or change/],
      [{ method_key: 'cash', amount: 5, tendered_amount: null }, /Invalid cash received or change/],
      [{ method_key: 'cash', amount: 5, tendered_amount: 4 }, /Invalid cash received or change/],
      [{ method_key: 'cash', amount: 5, tendered_amount: 9, keep_change_as_tip: true }, /Invalid cash received/],
    ];
    // A snapshot of all the data, compared after the refusals, shows that none of them has written
    // anything before it failed.
    const before = JSON.stringify(state.posData);
    for (const [body, failure] of cases) await refused(PAY, body, failure);
    await refused('POST /api/orders/102/payments', {}, /Refresh this order before recording payment/);
    assert.equal(JSON.stringify(state.posData), before);

    const programs = state.posData!.offlineViews!.memberPrograms!;
    const rules = programs.pointRules!;
    delete programs.pointRules;
    await refused(PAY, { method_key: 'points', amount: 0, points_used: 18 }, /Points are unavailable/);
    // At most half of the bill may now be paid with points: 18 of them make 18,000, exactly half
    // of 36,000, and a 19th goes beyond. The member has 100, so the balance isn't what refuses it.
    programs.pointRules = { ...rules, redeem_amount: 50_000, max_redemption_percent: 50 };
    await refused(PAY, { method_key: 'points', amount: 0, points_used: 19 }, /Points exceed/);
    await queue(PAY, { method_key: 'points', amount: 0, points_used: 18 });
    // Asks for 1 but is booked with the 18,000 that are still open, so this method settles the
    // bill whatever amount is sent.
    await queue(PAY, { method_key: 'free', amount: 1 });
    assert.deepEqual([bill.status, bill.payments[1]!.amount], ['paid', 18_000]);
  });

  test('the additional fee and the tip replace those before', async () => {
    const charges = { action: 'charges', additional_fee: 500, tip: '100' };
    // The cash tip of 40 is in all the tip totals and in the grand total, as a payment would have
    // left it. The new charges then add 500 and 100 to 36,040.
    Object.assign(bill, { tip_total: 40, manual_tip_total: 40, cash_change_tip_total: 40, grand_total: 36_040 });
    await queue(ADJUST, charges);
    assert.deepEqual([bill.fee_total, bill.tip_total, bill.grand_total], [500, 140, 36_640]);
    const names = bill.fees.map(({ fee_name, amount }) => `${fee_name} ${amount}`);
    assert.deepEqual(names, ['Manual additional fee 500', 'Manual tip 100', 'Cash change tip 40']);
    // Zero takes away the cashier's two rows, but the 40 that a customer left stay with their own
    // row.
    await queue(ADJUST, { ...charges, additional_fee: 0, tip: 0 });
    assert.deepEqual([bill.fee_total, bill.tip_total, bill.grand_total, bill.fees.length], [0, 40, 36_040, 1]);

    const failures: [body: object, code: string][] = [
      [{ ...charges, tip: -1 }, 'INVALID_MANUAL_CHARGE'],
      [{ ...charges, expected_update_time: 1 }, 'ORDER_CONFLICT'],
      [{ action: 'coupon', code: 'X' }, 'OFFLINE_PRICE_RECALC_REQUIRED'],
    ];
    for (const [body, code] of failures) await refused(ADJUST, body, { code });
    // From here on the obstacles pile up, and each new one is told instead of those before. This
    // pins the order of the checks: closed, then right, then payment.
    bill.paid_total = 1;
    await refused(ADJUST, charges, { code: 'ORDER_PAYMENT_LOCKED' });
    state.boot!.permissions = {};
    await refused(ADJUST, charges, { code: 'FORBIDDEN' });
    bill.status = 'paid';
    await refused(ADJUST, charges, { code: 'ORDER_CLOSED' });
  });

  test('discounts that cover charges follow them', async () => {
    const discount = {
      source: 'whole',
      percent: 10,
      item_base: 36_000,
      item_amount: 3600,
      charge_amount: 0,
      amount: 3600,
    };
    const row = { kind: 'whole', name: 'Diskon', calculation: 'percentage', value: 10, amount: 3600 } as const;
    // The discount refers to the first line and the first breakdown row by index. It covers
    // charges, so a fee of 1000 makes it 10% of 37,000, which is 3700, and the bill comes to
    // 33,300.
    const covering = { ...discount, eligible_indexes: [0], breakdown_index: 0, charge_allocations: [] };
    bill.discount_breakdown = [{ ...row, after_charge_discounts: [covering], after_charge_base: [0] }];
    Object.assign(bill, { discount_total: 3600, grand_total: 32_400 });
    await queue(ADJUST, { action: 'charges', additional_fee: 1000 });
    assert.deepEqual([bill.discount_total, bill.grand_total], [3700, 33_300]);
  });

  test("the outlet's own fees are brought up to date from its saved settings", async () => {
    const data = state.posData!;
    const tax: Fee = {
      id: 31,
      name: 'PB1',
      fee_type: 'tax',
      calculation: 'percentage',
      value: 10,
      enabled: 1,
      is_global: 1,
    };
    const service: Fee = {
      id: 32,
      name: 'Layanan',
      fee_type: 'service',
      calculation: 'percentage',
      value: 5,
      enabled: 1,
    };
    const platform: Fee = { ...service, id: 33, name: 'Aplikasi' };
    // Only two of the four may show up: the tax is global and the service belongs to the bill's
    // sales type, while 33 belongs to another type and 34 is disabled.
    data.fees = [tax, service, platform, { ...tax, id: 34, enabled: 0 }];
    data.salesTypes[0]!.fee_ids = [32];
    data.salesTypes.push({ ...data.salesTypes[0]!, id: 10, fee_ids: [33] });
    bill.lines.push({ ...bill.lines[0]!, id: 1012, item_id: 2, unit_price: 5000, quantity: 1, line_total: 5000 });
    bill.subtotal = 41_000;

    const action = { action: ' default_fees ' };
    await queue(ADJUST, action);
    // The service is 5% of 41,000. The tax is 10% of the coffee and its share of the service:
    // 36,000 + 1800 = 37,800, so 3780.
    assert.deepEqual(
      bill.fees.map(({ fee_name, amount }) => [fee_name, amount]),
      [
        ['Layanan', 2050],
        ['PB1', 3780],
      ],
    );
    // Water isn't taxed; the coffee is, with its service charge.
    assert.deepEqual([bill.lines[0]!.tax_amount, bill.lines[1]!.tax_amount], [3600, 0]);
    assert.deepEqual([bill.grand_total, bill.outstanding], [46_830, 46_830]);
    const changed = bill.update_time;
    // A value that no stamp would give: if it is still there afterwards, the second request has
    // found nothing to change.
    bill.update_time = 5;
    await queue(ADJUST, action);
    assert.equal(bill.update_time, 5, `unchanged since ${changed}`);

    // The office deletes the water: its guests still pay for it, and no tax on it.
    const water = data.items.findIndex(({ id }) => id === 2);
    const [deleted] = data.items.splice(water, 1);
    // The new rate makes sure that the fees really are worked out again while the water is missing
    // from the items.
    data.fees[0] = { ...tax, value: 20 };
    await queue(ADJUST, action);
    assert.deepEqual([bill.lines[0]!.tax_amount, bill.lines[1]!.tax_amount], [7200, 0]);
    data.items.push(deleted!);
    data.fees[0] = tax;
    await queue(ADJUST, action);

    // Who takes a dish off sees at once what will have to be paid.
    await queue('PATCH /api/orders/101/lines', { lines: [{ id: 1012, quantity: 0 }] });
    // Without the water, 36,000 + 1800 of service + 3780 of tax remain, with no separate request
    // for the fees.
    assert.deepEqual([bill.grand_total, bill.outstanding], [41_580, 41_580]);

    Reflect.deleteProperty(data.items[0]!, 'tax_mode');
    await queue('PATCH /api/orders/101/lines', { lines: [{ id: 1011, quantity: 1 }] });
    // A smaller quantity still works without the item's tax mode: 18,000 + 900 + 1890 = 20,790.
    // Bringing the fees up to date needs that setting and is refused.
    assert.deepEqual([bill.subtotal, bill.grand_total], [18_000, 20_790]);
    await refused(ADJUST, action, { code: 'OFFLINE_DATA_NOT_CACHED', message: /item tax settings/ });
    Reflect.deleteProperty(data, 'itemFees');
    await refused(ADJUST, action, { code: 'OFFLINE_DATA_NOT_CACHED', message: /outlet fee settings/ });
  });
});
