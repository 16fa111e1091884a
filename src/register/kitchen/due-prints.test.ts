/*
 * Keeps a due ticket by hand, lets finishDuePrints take it up and has the page leave just as the
 * service answers, to show that nothing prints and the row stays kept.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import type { CashierProfile, PrintPlan } from '../../shared/records';
import { keeper, keepRows } from '../../shell/kept-rows';
import { state } from '../../shell/state';
import { finishDuePrints } from './deed-prints';
import { countDuePrints } from './due-prints';

usePage('<div id="toast-stack"></div>');

test('a ticket that the page before left is left to the next one whole, when this page goes away as well', async t => {
  const printed: number[] = [];
  connectAllBut({
    devices: { registerKitchenPrinter: () => undefined },
    print: {
      openReceipt: id => {
        printed.push(id);
        return null;
      },
    },
  });
  const printers = { lobby: [], kitchen: [{ id: 'grill', type: 'usb' } as PrintPlan], label: [] };
  const print_rules = { auto_kitchen_ticket_after_approval: true };
  const cashierProfile: CashierProfile = { behavior: {}, printers, print_rules };
  Object.assign(state, { boot: sessionOf(), storeId: 7, cashierProfile });
  answerRequests(t, {
    'GET /api/orders/5/kitchen-print-plan': () => {
      // takeDuePrints has put up the listener by now, so the page counts as leaving before the
      // answer is read.
      dispatchEvent(new Event('beforeunload'));
      return { data: { jobs: [{ route_id: 'grill', line_ids: [51] }] } };
    },
  });
  // The owner has to match the session and outlet set above, or takeDuePrints would pass the row
  // over.
  const due = { id: 'a', orderId: 5, lineIds: [51], stickerIds: [], owner: keeper(), time: Date.now() };
  keepRows('kuvo.kitchen-tickets-due', [due]);
  const { setTimeout: wait } = globalThis;
  // Neither the reset after two seconds nor the next try after ten comes by itself; the real timer
  // was put aside for the wait below.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  finishDuePrints();
  await new Promise(done => wait(done, 20));
  assert.deepEqual([printed, countDuePrints()], [[], 1]);
  Object.assign(state, { boot: null, storeId: null, cashierProfile: null });
});
