/*
 * Adds and changes lines of a placed bill on a register with its own database, with the ticket
 * replaced by doubles. The doubles leave marks instead of real prices: the item name tells for
 * whom a line was priced, and a total of 1234 tells that the bill was priced anew. Each test
 * queues a request and reads these marks from the bill in the state, or checks that a refusal has
 * left it alone.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { useOfflineChanges, useRegisterDatabase } from '../../../tools/testing/offline-changes';
import { usePage } from '../../../tools/testing/page-globals';
import { savedOrder } from '../../../tools/testing/register-data';
import type { AppliedPromotion, Order } from '../../shared/records';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';

describe('lines of a placed bill, on a register that prices them itself', () => {
  usePage();
  const { device, queue } = useOfflineChanges();
  useRegisterDatabase(device);
  const asked = [{ item_id: 2, quantity: 1 }];
  let bill: Order;
  let unsure: AppliedPromotion[];
  beforeEach(() => {
    // The double below reads this variable when it is called, so a test can fill it later; it has
    // to be emptied here for the next one.
    unsure = [];
    bill = state.posData!.orders[0]!;
    connectDoubles({
      ticket: {
        // Returns the same lines that the requests send, because lines that differ from the
        // ticket's are refused.
        cartOrderPayload: () => ({ lines: asked, member_id: null }) as never,
        buildOfflineLocalOrder: ({ member_id }) =>
          savedOrder({ id: -9, lines: [{ id: -10, item_name: `for ${member_id}`, quantity: 1 } as never] }),
        billOffersToCheck: () => unsure,
        repriceLocalOrder: (order, lines) => Object.assign(order, { lines, grand_total: 1234 }),
      },
    });
  });

  test("are the ticket's, priced for the member of the bill", async () => {
    await queue('POST /api/orders/101/lines', { lines: asked, expected_update_time: 1000 });
    const { id, order_id, item_name } = bill.lines[1]!;
    assert.deepEqual([id, order_id, item_name, bill.grand_total], [-10, 101, 'for 5', 1234]);
    // Only the added line is for the kitchen; 1011 was on the bill before.
    assert.deepEqual(bill.kitchen_print, { mode: 'offline', line_ids: [-10] });
    // The cashier has taken off what the member's card saves.
    bill.member_card_discount_type = 'none';
    await queue('POST /api/orders/101/lines', { lines: asked });
    assert.equal(bill.lines[2]!.item_name, 'for null');
  });

  test('wait with a bill that has to be paid first, and are not sent before', async () => {
    // The bill has to be paid first, so the new line must be held back as well.
    Object.assign(bill, { kitchen_payment_required: true });
    await queue('POST /api/orders/101/lines', { lines: asked });
    assert.equal(bill.lines.at(-1)!.kitchen_hold, true);
    // A refusal: an unheard release is looked for, and printed, once the payment has released it.
    await assert.rejects(queue('POST /api/orders/101/fire-all'), { code: 'PAYMENT_REQUIRED', status: 409 });
  });

  test('bring a member onto a bill that has none', async () => {
    const [citra, budi] = [5, 6].map(id => ({ id, name: `Member ${id}`, phone: '' }));
    state.posData!.members = [citra!, budi!];
    // The order matters: 6 joins the bill while it has no member, and 5 then comes too late, so
    // the second line is priced for 6 as well.
    for (const member_id of [6, 5]) {
      if (member_id === 6) Object.assign(bill, { member_id: null });
      await queue('POST /api/orders/101/lines', { lines: asked, member_id });
      const { lines, member_name } = bill;
      assert.deepEqual([bill.member_id, member_name, lines.at(-1)!.item_name], [6, 'Member 6', 'for 6']);
    }
  });

  test('go to the service while that can say what the member has earned', async () => {
    unsure = [{ id: 1, discount_amount: 1 }];
    // The same request is refused with a network and accepted without one, where nobody can be
    // asked about the promotion.
    state.offlineMode.active = false;
    await assert.rejects(queue('POST /api/orders/101/lines', { lines: asked }), {
      code: 'LOCAL_PRICE_REVIEW_REQUIRED',
    });
    state.offlineMode.active = true;
    await queue('POST /api/orders/101/lines', { lines: asked });
    // One line from before and one added: the refused attempt has left none behind.
    assert.equal(bill.lines.length, 2);
  });

  test('change as long as one is left', async () => {
    await queue('PATCH /api/orders/101/lines', { lines: [{ id: 1011, quantity: 1 }] });
    assert.deepEqual([bill.lines[0]!.quantity, bill.grand_total], [1, 1234]);
  });

  test('stay when the change is no longer what the cashier saw', async () => {
    const lines = (id: number, quantity: unknown) => ({ lines: [{ id, quantity }] });
    // In turn: an outdated bill, a negative quantity, a line that isn't on the bill, a change that
    // would leave no line, and lines that aren't those of the ticket.
    const cases: [request: string, body: object, failure: object][] = [
      ['PATCH', { ...lines(1011, 1), expected_update_time: 999 }, /This bill changed/],
      ['PATCH', lines(1011, -1), /Review the changed item quantity/],
      ['PATCH', lines(1012, 1), /Review the changed item quantity/],
      ['PATCH', lines(1011, 0), /Use Cancel order to cancel the whole bill/],
      ['POST', { lines: [...asked, ...asked] }, { code: 'LOCAL_PRICE_REVIEW_REQUIRED' }],
    ];
    for (const [method, body, failure] of cases)
      await assert.rejects(queue(`${method} /api/orders/101/lines`, body), failure);
    Object.assign(bill, { status: 'partially_paid', paid_total: 1 });
    const refusal = { code: 'LOCAL_PRICE_REVIEW_REQUIRED', message: 'Change items before recording a payment.' };
    await assert.rejects(queue('POST /api/orders/101/lines', { lines: asked }), refusal);
    // The quantity is still 2 and no mutation is stored on the device, so nothing refused is
    // waiting to be sent later.
    assert.deepEqual([bill.lines[0]!.quantity, device.mutations], [2, []]);
  });
});
