import assert from 'node:assert/strict';
import { afterEach, beforeEach, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import type { PrintJob } from '../../../print';
import { state } from '../../../shell/state';
import { forgetSent, unheardDeed } from '../../deeds/sent-deeds';
import { finishUnheardApproval, noteApproval } from './approved-lines';

usePage();

const { fetch } = globalThis;
let open: object[];
beforeEach(() => {
  connectAllBut({ offline: { localFirstEnabled: () => false, noteServedBills: () => undefined } });
  Object.assign(state, { boot: sessionOf(), storeId: 7 });
  globalThis.fetch = async () => Response.json({ data: open, meta: {} });
});
afterEach(() => {
  forgetSent({ kind: 'approval', id: 4 });
  Object.assign(state, { boot: null, storeId: null });
  globalThis.fetch = fetch;
});

const known = () => unheardDeed('approval', 4)?.known as { lines?: number[] } | undefined;

test('a press that was refused leaves the dishes of an earlier one, of which nobody has heard, to the kitchen', async () => {
  open = [{ id: 90, lines: [{ id: 1 }] }];
  (await noteApproval(4))(false);
  open = [{ id: 90, lines: [{ id: 1 }, { id: 2 }] }];
  (await noteApproval(4))(true);
  assert.deepEqual(known()?.lines, [1]);
});

test('what a colleague has approved later, while this register had no network, has its ticket from there', async t => {
  const printed: number[][] = [];
  const queue = {
    configure: () => {},
    enqueue: (_id: number, _type: string, _tell: unknown, job: PrintJob) => void printed.push(job.lineIds),
  };
  globalThis.NalvoPrint = queue as never;
  t.after(() => {
    globalThis.NalvoPrint = undefined;
  });
  const pressed = 1_000_000;
  connectAllBut({
    offline: { localFirstEnabled: () => false, noteServedBills: () => undefined, trustedClockNow: () => pressed },
    orders: { readPosQrApprovals: async () => ({ data: [] }) as never },
  });
  const approvedAfter = async (ms: number, id: number) => {
    const bill = { id: 90, table_name: 'A1', lines: [{ id: 1 }] as object[] };
    const { fetch: ofLists } = globalThis;
    open = [bill];
    const request = {
      id: 4,
      channel: 'dine_in',
      create_time: 1,
      table_name: 'A1',
      items: [{ name: 'Kopi', quantity: 1 }],
    };
    await noteApproval(4, request);
    bill.lines.push({ id, item_name: 'Kopi', quantity: 1, create_time: pressed + ms });
    globalThis.fetch = async url => (String(url).includes('/orders/90') ? Response.json({ data: bill }) : ofLists(url));
    await finishUnheardApproval(unheardDeed('approval', 4)!);
  };
  await approvedAfter(300_000, 2);
  assert.deepEqual(printed, []);
  await approvedAfter(3000, 3);
  assert.deepEqual(printed, [[3], [3]], 'a ticket and a sticker');
});

test('bills in short form keep nobody from approving', async () => {
  open = [{ id: 90, status: 'open' }];
  const end = await noteApproval(4);
  assert.deepEqual([!!known(), known()?.lines], [true, undefined]);
  end(true);
  assert.equal(known(), undefined);
});
