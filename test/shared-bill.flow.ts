/*
 * Lets registers work on the same bills and shifts while requests are slow, lost or refused, and
 * checks that they end up agreeing with the service. Some of the functions at the end run in the
 * test and read the service; others are handed to evaluate or waitForFunction and run on a
 * register's page, where they can use only their arguments and the page's globals. In the first
 * test a bill is known by its notes and grows step by step, so the number of dishes given to
 * compare depends on all orders before it.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame } from 'playwright-core';
import type { Order, RegisterShift } from '../src/shared/records';
import { eventually, type Program, useProgram } from './program';
import { askService, openLocalRegister, openRegister, serviceRows } from './register';

describe('registers that share a bill', () => {
  const program = useProgram();

  test('agree with the service in the end, whatever is lost on the way', async () => {
    const { sandbox } = program;
    const { register } = await openLocalRegister(program, 'hendra');
    const { register: other } = await openRegister(program, 'sari');
    await register.evaluate(order, { bill: 'shared', item: 5 });
    await eventually(() => totals(program), ['shared 1']);
    await other.waitForFunction(() =>
      globalThis.operations.state.posData?.orders.some(({ notes }) => notes === 'shared'),
    );

    // Both add a dish while the service is slow, and one pays for what it knows.
    sandbox.addFault({ match: '^POST /api/pos/local-command$', delay: 2000 });
    // The second register starts half a second later, well within the delay of two seconds, so it
    // orders before a delayed command is through. One dish from before and one from each register
    // make 3.
    await Promise.all([
      register.evaluate(order, { bill: 'shared', item: 3 }),
      register.waitForTimeout(500).then(() => other.evaluate(order, { bill: 'shared', item: 4 })),
    ]);
    await compare(program, register, other, 'shared', 3);
    sandbox.clearFaults();

    // The reply to an order is lost, and another register adds to it before it is sent again.
    sandbox.addFault({ match: '^POST /api/orders$', cut: 'after', times: 1 });
    // The service has this order although the register never hears of it. When it is sent again it
    // must not become a second bill, nor drop the dish the other register has added: 2 dishes in
    // all.
    await register.evaluate(order, { bill: 'unheard', item: 5 });
    await other.waitForFunction(() =>
      globalThis.operations.state.posData?.orders.some(({ notes }) => notes === 'unheard'),
    );
    await other.evaluate(order, { bill: 'unheard', item: 4 });
    await compare(program, register, other, 'unheard', 2);

    // A payment is taken while another register adds a dish; the reply to it is lost.
    sandbox.addFault({ match: '^POST /api/pos/local-command$', cut: 'after', times: 1 });
    await register.evaluate(pay, 'shared');
    // Waits until the service has the payment, so that the next dish really comes after it and
    // before the register knows the outcome.
    await eventually(async () => (await billOf(program, 'shared')).payments.length, 1);
    await other.evaluate(order, { bill: 'shared', item: 5 });
    await compare(program, register, other, 'shared', 4);
    // The payment whose reply was lost is sent again, yet must count once.
    assert.equal((await billOf(program, 'shared')).payments.length, 1);
    await register.evaluate(() => fetch('/auth/logout', { method: 'POST' }));
  });

  test('let a cashier go whose shift ended, and began again, elsewhere', async () => {
    const { device, register } = await openLocalRegister(program, 'hendra');
    const SHIFTS = '/api/register-shifts';
    // Goes through the register's own api, so without a network the change is kept on the register
    // to be sent later.
    const change = (method: string, path: string, body: object) =>
      register.evaluate(
        async ([way, url, text]) =>
          (await globalThis.operations.api<{ data: RegisterShift }>(url, { method: way, body: text })).data,
        [method, path, JSON.stringify({ store_id: 1, ...body })] as const,
      );
    // Speaks to the service without the register's code, as another device would.
    const elsewhere = async (method: string, path: string, body?: object) => {
      const data = body && { ...(method === 'POST' && { store_id: 1 }), ...body };
      const reply = await device.request.fetch(`${program.sandbox.tabletUrl}${path}`, {
        method,
        ...(data && { data }),
      });
      // The type stands for one shift and for a list alike, since the same helper serves both
      // kinds of reply.
      return ((await reply.json()) as { data: RegisterShift & RegisterShift[] }).data;
    };
    const { id } = await change('POST', SHIFTS, { opening_cash: 100_000 });
    // The first shift has to be at the service before the network goes, or there would be none to
    // close elsewhere.
    await register.waitForFunction(sent);
    await device.locator('#no-network').check();
    await change('PATCH', `${SHIFTS}/${id}/close`, { counted_cash: 100_000 });
    await change('POST', SHIFTS, { opening_cash: 50_000 });
    // Set before the network returns, so that the closing and the new shift still can't get
    // through while the shifts are changed elsewhere.
    program.sandbox.addFault({ match: '^POST /api/pos/local-command$', fail: { status: 503 } });
    await device.locator('#no-network').uncheck();
    // The service still has the first shift open, as its closing is waiting on the register.
    const [open] = await elsewhere('GET', `${SHIFTS}?store_id=1&status=open`);
    await elsewhere('PATCH', `${SHIFTS}/${open!.id}/close`, { counted_cash: 1 });
    await elsewhere('POST', SHIFTS, { opening_cash: 70_000 });
    program.sandbox.clearFaults();
    await register.waitForFunction(sent);
    const shown = () =>
      register.evaluate(() => {
        const { state, offline } = globalThis.operations;
        const [newest, before] = state.posData!.offlineViews!.registerShifts!;
        return [offline.refusedCount(), newest!.opening_cash, newest!.end_time, !!before!.end_time];
      });
    // Nothing counts as refused, the shift of 70 000 begun elsewhere is the open one, and the one
    // before it has ended. The register's own 50 000 must not be on top.
    await eventually(shown, [0, 70_000, null, true]);
  });
});

async function billOf(program: Program, notes: string): Promise<Order> {
  const found = (await serviceRows<Order>(program, '/api/orders')).filter(order => order.notes === notes);
  // An order that was sent twice and made two bills fails here, with the notes as the message.
  assert.equal(found.length, 1, notes);
  return askService(program, 'GET', `/api/orders/${found[0]!.id}`);
}

async function totals(program: Program): Promise<string[]> {
  return (await serviceRows<Order>(program, '/api/orders'))
    .filter(({ notes }) => ['shared', 'unheard'].includes(notes!))
    .map(({ notes, lines }) => `${notes} ${lines.length}`);
}

/** Each register shows the bill once, and as the service has it. */
async function compare(program: Program, one: Frame, other: Frame, bill: string, dishes: number): Promise<void> {
  // The register's waiting work has to be out first, or the bill read next could still change.
  await one.waitForFunction(sent);
  const served = await billOf(program, bill);
  assert.equal(served.lines.length, dishes);
  // Built in the same form as shown returns it. Number evens out amounts that come as text, and
  // the list of one string fails if a register shows the bill twice.
  const expected = [`${served.status} ${dishes} ${Number(served.grand_total)} ${Number(served.outstanding)}`];
  for (const register of [one, other]) await eventually(() => register.evaluate(shown, bill), expected);
  assert.equal(await one.evaluate(() => globalThis.operations.state.offlineMode.status!.failedMutations), 0);
}

/** On the page: has all work sent that waits. */
function sent(): boolean {
  const { offline } = globalThis.operations;
  // Called on each poll, so it also pushes the sending along. The result is not awaited; a later
  // poll sees the empty queue.
  void offline.queueLocalSync(0, { wake: true });
  return offline.offlinePendingCount() === 0;
}

function shown(bill: string): string[] {
  return globalThis.operations.state
    .posData!.orders.filter(({ notes }) => notes === bill)
    .map(({ status, lines, grand_total, outstanding }) =>
      [status, lines.length, Number(grand_total), Number(outstanding)].join(' '),
    );
}

/** On the page: orders one dish, on this bill if it is there. */
async function order({ bill, item }: { bill: string; item: number }): Promise<void> {
  const { state, ticket } = globalThis.operations;
  const known = state.posData!.orders.find(({ notes }) => notes === bill);
  state.cashierProfile!.print_rules.auto_kitchen_ticket_after_approval = false;
  // With a known order set as the one being edited, the dish is added to it; otherwise submitOrder
  // makes a new bill.
  if (known) Object.assign(state, { order: known, editingOrderId: known.id });
  Object.assign(state.cartMeta, { notes: bill, sales_type_id: ticket.salesTypeRows(state.posData!)[0]!.id });
  state.cart.push({ item_id: item, name: 'Coffee', quantity: 1, unitPrice: 18_000 });
  await ticket.submitOrder();
}

/** On the page: takes a part of what is due. */
async function pay(bill: string): Promise<void> {
  const { api, state } = globalThis.operations;
  const { id } = state.posData!.orders.find(({ notes }) => notes === bill)!;
  // Less than the price of a single dish, 18 000, so the bill is not paid off and can take more.
  const cash = { method_key: 'cash', amount: 10_000, tendered_amount: 10_000 };
  await api(`/api/orders/${id}/payments`, { method: 'POST', body: JSON.stringify(cash) });
}
