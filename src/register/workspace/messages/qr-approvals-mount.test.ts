import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import type { Inbox } from '../../../orders/approvals/inbox-options';
import { state } from '../../../shell/state';
import { connectDoubles } from '../../../subsystems';
import { mountCashierQrApprovals } from './qr-approvals-mount';

usePage('<main><div class="cashier-orders-alert"></div></main>');

test('a register with its own database reads the bill to which it has just let guests add', async t => {
  const read: number[] = [];
  const given: Inbox[] = [];
  connectDoubles({
    offline: { localFirstEnabled: () => true },
    orders: { storePushedOrder: id => void read.push(id), printApprovedQrRequest: async () => undefined as never },
  });
  globalThis.NalvoQrApprovals = { mount: (inbox: Inbox) => given.push(inbox) } as never;
  const { boot, storeId } = state;
  t.after(() => {
    Object.assign(state, { boot, storeId });
    globalThis.NalvoQrApprovals = undefined;
  });
  Object.assign(state, { boot: sessionOf({ permissions: { orders: { read: true, update: true } } }), storeId: 7 });
  mountCashierQrApprovals('orders', null);
  await given[0]!.printKitchen!(9, 4).catch(() => undefined);
  assert.deepEqual(read, [9]);
});
