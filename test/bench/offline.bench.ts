/*
 * Measures a tablet register without a network, on a large catalog: how long its saved copy takes
 * to open, and the longest time a press would wait while changes, the whole copy and a new order
 * are saved. The steps share one register and build on each other: sign in, keep the copy, cut the
 * network, and only then measure. The functions given to longestWait run in the page and throw if
 * nothing was saved, so a failed save can't pass for a fast one.
 */
import { keepOutletCopy, signIn, startTicket } from '../register';
import { ITEMS, tabletWithItems } from './large-catalog';
import { longestWait, type Measure, milliseconds } from './measurement';

const measure: Measure = async bench => {
  const { sandbox, device } = await tabletWithItems(bench);
  try {
    const register = (await (await device.waitForSelector('#screen')).contentFrame())!;
    await signIn({ sandbox }, register, 'sari');
    await register.evaluate(keepOutletCopy);
    await device.locator('#no-network').check();
    await register.locator('[data-offline-status-toggle]').waitFor();
    await register.waitForTimeout(1000);
    const open = await register.evaluate(openCopy);
    const change = await longestWait(register, changeAndPayBill);
    // The copy is written before the new ticket is begun, though its figure comes last in the
    // list.
    const copy = await longestWait(register, writeCopy);
    await startTicket(register, '');
    const order = await longestWait(register, placeTicket);
    return [
      { what: `Open a saved copy of ${ITEMS} products`, figure: milliseconds(open), target: '500 ms' },
      { what: 'Longest wait for a press while a change is saved', figure: milliseconds(change), target: '50 ms' },
      { what: '  while an order is placed and the next view drawn', figure: milliseconds(order) },
      { what: '  while the whole copy follows, in a lull', figure: milliseconds(copy) },
    ];
  } finally {
    await device.context().close();
    await sandbox.close();
  }
};

async function openCopy(): Promise<number> {
  const { offline, state } = globalThis.operations;
  // With the flag put back, activation is timed from the inactive state although the register is
  // offline already.
  state.offlineMode.active = false;
  const started = performance.now();
  if (!(await offline.activateOfflineMode())) throw new Error(state.offlineMode.lastError);
  return performance.now() - started;
}

/** What the screens send when a table orders more and then pays. */
async function changeAndPayBill(): Promise<void> {
  const { api, state } = globalThis.operations;
  // Only a bill that is still open and has nothing paid will do, since it gets another line and is
  // then paid in cash with the exact amount.
  const bill = state.posData!.orders.find(({ closed_time, paid_total }) => !closed_time && !paid_total)!;
  const post = (path: string, body: object) =>
    api(`/api/orders/${bill.id}/${path}`, { method: 'POST', body: JSON.stringify(body) });
  await post('lines', { lines: [{ item_id: 1, quantity: 1 }] });
  await new Promise(done => setTimeout(done, 500));
  await post('payments', { method_key: 'cash', amount: bill.outstanding, tendered_amount: bill.outstanding });
  // One change for the line and one for the payment: any other count, also from changes left by an
  // earlier step, stops the benchmark.
  if (state.offlineMode.status?.pendingMutations !== 2) throw new Error('The changes were not saved.');
}

async function placeTicket(): Promise<void> {
  const { state, ticket } = globalThis.operations;
  // Switched off in this page only, so that placing the order is measured without an automatic
  // kitchen ticket.
  state.cashierProfile!.print_rules.auto_kitchen_ticket_after_approval = false;
  await ticket.submitOrder();
  if (state.offlineMode.status?.pendingOrders !== 1) throw new Error('The order was not saved.');
}

async function writeCopy(): Promise<void> {
  if (!(await globalThis.operations.offline.persistCurrentOfflineSnapshot())) throw new Error('Nothing was saved.');
}

export default measure;
