/*
 * Lets the service refuse one piece of a register's saved work and checks that the rest still gets
 * through and that a person can settle the refused piece. The first test changes a bill on both
 * sides while other bills are paid without a network. The second has an order refused, passes the
 * tablet to another cashier and back, and sees who gets to deal with it. Both follow the same
 * path: cut the network, work, restore it, wait for the status to show an issue, then answer it on
 * the screen.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Order } from '../src/shared/records';
import { eventually, useProgram } from './program';
import { askService, openLocalRegister, openRegister, restart, signIn } from './register';

describe('work that the service refuses', () => {
  const program = useProgram();

  const read = (id: number) => askService<Order>(program, 'GET', `/api/orders/${id}`);

  // Four takeaway bills with two portions each. The caller changes the first and has the other
  // three paid; `Promise.all` keeps them in the order of the calls.
  async function placeBills(): Promise<[number, ...number[]]> {
    const order = { store_id: 1, channel: 'takeaway', lines: [{ item_id: 1, quantity: 2, variant_ids: [] }] };
    const place = () => askService<Order>(program, 'POST', '/api/orders', order);
    return (await Promise.all([place(), place(), place(), place()])).map(({ id }) => id) as [number, ...number[]];
  }

  test('holds back no payment of another bill, and has an end on the screen', async () => {
    // Both tablets can run at the same time, since each has its own four bills and takeaway needs
    // no table.
    await Promise.all([seeToRefusal(openRegister, 'hendra'), seeToRefusal(openLocalRegister, 'sari')]);
  });

  async function seeToRefusal(open: typeof openRegister, person: string): Promise<void> {
    // The bills are placed before the register opens, so it has them before its network is cut.
    const [changed, ...others] = await placeBills();
    const { device, register } = await open(program, person);
    await device.locator('#no-network').check();
    const taken = await register.evaluate(
      async ([id, ...paid]) => {
        const { api } = globalThis.operations;
        const send = async (method: string, url: string, body?: object) =>
          (await api<{ data: Order }>(url, { method, ...(body && { body: JSON.stringify(body) }) })).data;
        const { lines, update_time } = await send('GET', `/api/orders/${id}`);
        const quantities = lines.map(line => ({ id: line.id, quantity: line.quantity + 1 }));
        // The change is made before the payments. A register that sent its work strictly in turn
        // and stopped at a refusal would hold all three payments back.
        await send('PATCH', `/api/orders/${id}/lines`, { expected_update_time: update_time, lines: quantities });
        let sum = 0;
        for (const other of paid) {
          const amount = Number((await send('GET', `/api/orders/${other}`)).outstanding);
          const payment = { method_key: 'cash', amount, tendered_amount: amount };
          await send('POST', `/api/orders/${other}/payments`, payment);
          sum += amount;
        }
        return sum;
      },
      [changed, ...others] as [number, ...number[]],
    );
    // With nothing taken, the comparison below would hold at once, before a single payment had
    // arrived.
    assert.ok(taken > 0);
    const { lines, update_time } = await read(changed);
    // The register has gone from 2 portions to 3, the service now goes from 2 to 6. This also
    // renews the update time, so the one that the register expects no longer fits.
    const quantities = lines.map(({ id, quantity }) => ({ id, quantity: quantity + 4 }));
    const elsewhere = { expected_update_time: update_time, lines: quantities };
    const { grand_total } = await askService<Order>(program, 'PATCH', `/api/orders/${changed}/lines`, elsewhere);

    await device.locator('#no-network').uncheck();
    // Adds up the payments the service has for the three other bills, leaving out the contested
    // one.
    const received = async () => {
      const bills = await Promise.all(others.map(read));
      return bills.flatMap(({ payments }) => payments).reduce((sum, { amount }) => sum + Number(amount), 0);
    };
    await eventually(received, taken);

    const status = register.locator('[data-offline-status-toggle]');
    await status.getByText('SYNC ISSUE').waitFor();
    // Every paper that prints is a page of the app: it changes nothing about this.
    await register.evaluate(async () => {
      const paper = Object.assign(document.createElement('iframe'), { src: 'receipt.html', hidden: true });
      document.body.append(paper);
      await new Promise(loaded => paper.addEventListener('load', loaded));
      // The paper has its own window with its own bridge. Only when that is ready has the page
      // fully started, and only then does it show that the issue outlives it.
      await (paper.contentWindow as unknown as typeof globalThis).POSBridge!.ready;
      paper.remove();
    });
    await status.click();
    const notice = register.locator('.offline-refusal');
    await notice.getByText('Quantities changed').waitFor();
    await notice.getByRole('button', { name: 'Give up this change' }).click();
    await register.locator('[data-answer="yes"]').click();
    await status.waitFor({ state: 'detached' });
    const shown = () =>
      register.evaluate(id => {
        const { orders } = globalThis.operations.state.posData!;
        return orders.find(order => order.id === id)!.grand_total;
      }, changed);
    // Once its own change is given up, the register has to show the service's total for 6
    // portions, not its own for 3.
    await eventually(shown, grand_total);
  }

  test('leaves its table to the next cashier, and waits for whoever placed it', async () => {
    const tablet = await openLocalRegister(program, 'wulan');
    const { device } = tablet;
    // A restart gives a new frame in place of the old one, so this is assigned again below and the
    // helpers read the current one.
    let { register } = tablet;
    const TABLE = 10;
    // Runs inside the register, so the dish and the table come as an argument; the page cannot see
    // `TABLE`.
    const order = ([item_id, name, table_id]: readonly [number, string, number]) => {
      const { state, ticket } = globalThis.operations;
      const { id: sales_type_id } = ticket.salesTypeRows(state.posData!)[0]!;
      Object.assign(state.cartMeta, { sales_type_id, channel: 'dine_in', table_id: String(table_id) });
      state.cart.push({ item_id, name, quantity: 1, unitPrice: 18_000 });
      return ticket.submitOrder();
    };
    // Signs out whoever is there and signs in the next person. It goes through the screen, so
    // unsent work is treated as it would be for a cashier.
    const changeTo = async (person: string) => {
      await register.getByRole('link', { name: 'Cashier settings' }).click();
      const question = register.locator('[data-sign-out-confirm]');
      // What is on its way goes first.
      await eventually(async () => {
        // A short limit, because the question may cover the button in the middle of the attempt.
        // The failed press is passed over and the next round looks again.
        const press = () => register.locator('#register-sign-out').click({ timeout: 500 });
        // The question may come meanwhile.
        if (!(await question.isVisible())) await press().catch(() => undefined);
        return question.isVisible();
      }, true);
      await question.click();
      await signIn(program, register, person);
      // Orders may be placed only once the tablet works from its own store for the new person too.
      await register.waitForFunction(() => globalThis.operations.state.offlineMode.localFirst);
    };
    // Asks the service, not the register, and gives the dishes of each open bill at the table: one
    // Cappuccino alone is `[['Cappuccino']]`.
    const atTable = async () => {
      const bills = await askService<Order[]>(program, 'GET', '/api/orders?store_id=1&flow=open');
      return bills.filter(({ table_id }) => table_id === TABLE).map(({ lines }) => lines.map(line => line.item_name));
    };

    await device.locator('#no-network').check();
    await register.evaluate(order, [5, 'Espresso', TABLE] as const);
    const fail = { status: 422, code: 'SOLD_OUT', message: 'This is sold out.' };
    // Good for one request, so it hits the Espresso and leaves the Cappuccino later on alone.
    program.sandbox.addFault({ match: '^POST /api/orders$', fail, times: 1 });
    await device.locator('#no-network').uncheck();
    await register.locator('[data-offline-status-toggle]').getByText('SYNC ISSUE').waitFor();

    await changeTo('dewi');
    // The refused order has to outlast a restart as well, while somebody else is signed in.
    register = await restart(device);
    await register.evaluate(order, [3, 'Cappuccino', TABLE] as const);
    // The refused Espresso must not keep the table occupied: the next cashier's order goes through
    // to the service.
    await eventually(atTable, [['Cappuccino']]);

    await changeTo('wulan');
    await register.locator('[data-offline-status-toggle]').click();
    // Only now, with the person who placed it signed in again, is the refused order taken up.
    await register.getByRole('button', { name: 'Back to a ticket' }).click();
    await register.locator('.ticket-line', { hasText: 'Espresso' }).waitFor();
    // Going back to a ticket sends nothing by itself, so the service still has the other cashier's
    // bill alone.
    assert.deepEqual(await atTable(), [['Cappuccino']]);
  });
});
