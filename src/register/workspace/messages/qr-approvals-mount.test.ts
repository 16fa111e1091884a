/*
 * Checks what the register passes to the approvals inbox, by putting a recorder in the inbox's
 * place and calling the functions it was given. The doubles must be connected before the inbox is
 * mounted, since mounting already asks whether the register has its own database.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import type { Inbox } from '../../../orders/approvals/inbox-options';
import { state } from '../../../shell/state';
import { connectDoubles } from '../../../subsystems';
import { mountCashierQrApprovals } from './qr-approvals-mount';

usePage('<main><div class="cashier-orders-alert"></div></main>');

/** What the register hands to its inbox at an outlet that closes at two. */
function handedOver(t: TestContext): Inbox {
  const given: Inbox[] = [];
  globalThis.NalvoQrApprovals = { mount: (inbox: Inbox) => given.push(inbox) } as never;
  const { boot, storeId } = state;
  // The state and the recorder are shared by the whole page, so each test puts back what it found.
  t.after(() => {
    Object.assign(state, { boot, storeId });
    globalThis.NalvoQrApprovals = undefined;
  });
  const stores = [{ id: 7, timezone: 'Asia/Jakarta', daily_closing_time: '02:00' }];
  const permissions = { orders: { read: true, update: true } };
  Object.assign(state, { boot: sessionOf({ permissions, stores }), storeId: 7 });
  mountCashierQrApprovals('orders', null);
  return given[0]!;
}

test('a register with its own database reads the bill to which it has just let guests add', async t => {
  const read: number[] = [];
  connectDoubles({
    offline: { localFirstEnabled: () => true },
    orders: { storePushedOrder: id => void read.push(id), printApprovedQrRequest: async () => undefined as never },
  });
  // Printing itself may fail with these doubles and doesn't matter here; the bill is asked for
  // before that.
  await handedOver(t).printKitchen!(9, 4).catch(() => undefined);
  assert.deepEqual(read, [9]);
});

test('an order that nobody answered says from the next morning on when it was sent', t => {
  const at = (time: string) => Date.parse(`2027-12-${time}+07:00`);
  let now = at('31T01:30');
  const orders = { printApprovedQrRequest: async () => undefined as never };
  // No own database here, unlike in the test above: that gives the inbox another purpose, so it is
  // mounted anew instead of being refreshed.
  connectDoubles({ offline: { localFirstEnabled: () => false, trustedClockNow: () => now }, orders });
  const { earlierDay } = handedOver(t);
  // With closing at two, 23:40 counts as 21:40 and 01:30 as 23:30, both on the 30th.
  const evening = at('30T23:40');
  assert.equal(earlierDay!(evening), '', 'the same night');
  // Now counts as 06:00 on the 31st, so the evening before belongs to an earlier day.
  now = at('31T08:00');
  assert.match(earlierDay!(evening), /^30-12-2027 23:40/);
  assert.equal(earlierDay!(at('31T07:59')), '');
});
