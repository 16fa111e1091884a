/*
 * Runs the tablet path of the top-up copies against a fake printer that holds one sheet, then two.
 * The first request loses its second copy, and the repeated one must print that copy alone.
 */
import assert from 'node:assert/strict';
import { afterEach, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import type { CashierProfile } from '../../../shared/records';
import type { TopupReply } from './topup';
import { printTopupCopies } from './topup-copies';

usePage(MAIN_PAGE);
afterEach(() => {
  for (const name of ['POSBridge', 'NalvoPosOperations']) Reflect.deleteProperty(globalThis, name);
});

test('a tablet prints both copies of a top-up; what found no paper prints when it is asked again', async () => {
  connectAllBut({});
  const reply = { plan: { pay_amount: 50_000, credit_amount: 55_000 }, transaction: { id: 9 } } as TopupReply;
  const printed: unknown[] = [];
  let paper = 1;
  const printSlip = async (lines: unknown[]) => {
    // The count drops with each call: 1 lets the customer copy through, 0 makes the cashier copy
    // fail.
    if (!paper--) throw new Error('No paper.');
    printed.push([lines[1], ...lines.slice(-2)]);
  };
  window.open = () => assert.fail('a tablet has one window');
  Object.assign(globalThis, { POSBridge: { isAvailable: true }, NalvoPosOperations: { printSlip } });
  for (let times = 0; times < 2; times++) {
    printTopupCopies(reply, { print_rules: { print_two_topup_copies: true } } as CashierProfile);
    // Printing goes on after the call has returned, and a reply still at the printer is ignored,
    // so the first round must end before the second asks.
    await new Promise(done => setTimeout(done, 5));
    paper = 2;
  }
  const copy = (text: string) => [{ text, align: 'center', bold: false }, 'Paid: Rp50.000', 'Credit: Rp55.000'];
  assert.deepEqual([printed, toasts()], [[copy('Customer copy'), copy('Cashier copy')], ['No paper.']]);
});
