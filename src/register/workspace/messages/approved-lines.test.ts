/*
 * Checks which lines of an approved guest order reach the kitchen, by running the real approval
 * code against a bill, a clock and a print queue that are held in this file. Each test notes an
 * approval, adds lines to the bill and then either prints directly or finishes an approval whose
 * answer nobody heard. The outcome is read from the line ids of the kitchen tickets and from the
 * message left on the page. The tested code remembers printed requests and lines for as long as
 * the module lives, so ids must not be used twice across the tests.
 */
import assert from 'node:assert/strict';
import { after, afterEach, beforeEach, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import type { QrRequest } from '../../../orders/live/qr-requests';
import type { PrintJob } from '../../../print';
import type { CashierProfile } from '../../../shared/records';
import { state } from '../../../shell/state';
import { forgetSent, unheardDeed } from '../../deeds/sent-deeds';
import { finishUnheardApproval, noteApproval, printApprovedLines } from './approved-lines';

usePage();

/**
 * The moment of the press, in milliseconds. The guest ordered 60,000 earlier, at 940,000, and line
 * times are set around these two.
 */
const PRESSED = 1_000_000;
const { fetch } = globalThis;
let now: number;
/**
 * Counts on through all tests: a request id that has been printed once would get no ticket again.
 */
let requests = 0;
let request: QrRequest;
let bill: { id: number; order_number: string; table_name: string; lines: object[] };
/** The lines of each ticket. */
let tickets: number[][];

/**
 * A line that fits what the guest ordered, unless `more` gives it another name.
 */
const kopi = (id: number, create_time: number | undefined, more = {}) => ({
  id,
  item_name: 'Kopi',
  quantity: 1,
  create_time,
  ...more,
});

beforeEach(() => {
  now = PRESSED;
  tickets = [];
  // The dish from before has the time 5, long before the guest's order, so it can never pass for a
  // new one.
  bill = { id: 90, order_number: 'SO-1-90', table_name: 'A1', lines: [kopi(1, 5)] };
  const items = [{ name: 'Kopi', quantity: 1 }];
  request = { id: ++requests, channel: 'dine_in', create_time: PRESSED - 60_000, table_name: 'A1', items };
  connectAllBut({
    offline: { localFirstEnabled: () => false, noteServedBills: () => undefined, trustedClockNow: () => now },
    orders: { readPosQrApprovals: async () => ({ data: [] }) as never },
  });
  const print_rules = { auto_kitchen_ticket_after_approval: true };
  Object.assign(state, { boot: sessionOf(), storeId: 7, cashierProfile: { print_rules } as CashierProfile });
  // One bill answers both ways of reading: by itself under its own address, and as the single
  // entry in the list of open ones.
  globalThis.fetch = async url => Response.json({ data: String(url).includes('/orders/90') ? bill : [bill], meta: {} });
  // Other kinds of prints are let through unrecorded.
  const enqueue = (_id: number, type: string, _tell: unknown, job: PrintJob) =>
    type === 'kitchen' && tickets.push(job.lineIds);
  globalThis.NalvoPrint = { configure: () => {}, enqueue } as never;
});
// A noted press or a message that stays would be taken for that of the next test.
afterEach(() => {
  forgetSent({ kind: 'approval', id: request.id });
  for (const layer of document.querySelectorAll('.order-doubt')) layer.remove();
});
after(() => {
  Object.assign(state, { boot: null, storeId: null, cashierProfile: null });
  globalThis.NalvoPrint = undefined;
  globalThis.fetch = fetch;
});

const told = () => document.querySelector('.order-doubt')?.textContent ?? '';

/**
 * Fifty milliseconds after the press, so 1,000,050.
 */
const NEW = 50;
/**
 * Times are relative to the press. A line at -50,000 stands at 950,000: before the press, yet
 * after the guest's order at 940,000. If the names don't help there, the last lines are taken, as
 * many as the request has dishes, which is why 58 is printed and 57 is not.
 */
const cases: [name: string, added: object[], expected: number[][], told: RegExp][] = [
  ['as it was named, not what a colleague adds', [kopi(51, NEW, { item_name: 'Roti' }), kopi(52, NEW)], [[52]], /^$/],
  ['under another name', [kopi(53, NEW, { item_name: 'Kopi Susu' })], [[53]], /^$/],
  [
    'under another name, by a clock that is ahead',
    [kopi(57, -50_000, { item_name: 'Roti' }), kopi(58, -40_000, { item_name: 'Kopi Susu' })],
    [[58]],
    /^$/,
  ],
  ['as old as its guest’s order', [kopi(54, -50_000), kopi(55, -40_000)], [[55]], /^$/],
  ['that nothing tells from older dishes', [kopi(56, undefined)], [], /SO-1-90.*Tell it what to make: 1 × Kopi/s],
];
for (const [name, added, expected, message] of cases)
  test(`of a bill to which guests have added, the kitchen gets the dish ${name}`, async () => {
    noteApproval(request.id, request);
    // A line without a time keeps none and so counts as older than everything; the kitchen then
    // gets nothing and the cashier a message.
    const times = added as { create_time?: number }[];
    bill.lines.push(...times.map(line => ({ ...line, create_time: line.create_time && PRESSED + line.create_time })));
    await printApprovedLines(request.id, 90);
    // The second call must add no ticket: the request already counts as printed.
    await printApprovedLines(request.id, 90);
    assert.deepEqual(tickets, expected);
    assert.match(told(), message);
  });

test('a press that was refused leaves the dishes of an earlier one, of which nobody has heard, to the kitchen', async () => {
  noteApproval(request.id, request)(false);
  // Made at 1,000,050, between the two presses. It is found because the second press, at
  // 1,030,000, keeps the start time of the first.
  bill.lines.push(kopi(60, PRESSED + 50));
  now += 30_000;
  // A refusal forgets a press just when no earlier one is open; here the note has to survive.
  noteApproval(request.id, request)(true);
  await finishUnheardApproval(unheardDeed('approval', request.id)!);
  assert.deepEqual(tickets, [[60]]);
});

test('what a colleague has approved later, while this register had no network, has its ticket from there', async () => {
  noteApproval(request.id, request);
  // Five minutes after the press lies beyond the time in which an answer may still be on its way,
  // so the line isn't counted as this register's own.
  bill.lines.push(kopi(70, PRESSED + 300_000));
  await finishUnheardApproval(unheardDeed('approval', request.id)!);
  assert.deepEqual(tickets, []);
});

test('whoever loads the page during an approval is told to look where open bills tell nothing of it', async () => {
  noteApproval(request.id, request);
  // The listed bill has neither table nor lines, so nothing ties it to the request. The deed still
  // ends with true, and the message names the table from the note.
  globalThis.fetch = async () => Response.json({ data: [{ id: 90, status: 'open' }], meta: {} });
  assert.equal(await finishUnheardApproval(unheardDeed('approval', request.id)!), true);
  assert.deepEqual(tickets, []);
  assert.match(told(), /A1.*Look for this order and for its kitchen ticket/s);
});
