/*
 * Checks that a register whose request went wrong doesn't mistake an equal deed by somebody else
 * for its own. For each kind of trouble it orders, adds a line and pays, each time with the same
 * thing done directly at the service, and then counts what the service holds. The functions at the
 * end run inside the page and drive the register's own state and buttons. A browser and a tablet
 * go through the same steps, the tablet also having to hand over what it kept.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Fault } from '../sandbox/sandbox';
import type { Order } from '../src/shared/records';
import { eventually, useProgram } from './program';
import { askService, openCatalogOf, openRegister, serviceRows } from './register';

/** What may become of a request. */
const WAYS = {
  'never arrives': { cut: 'before' },
  'loses its reply': { cut: 'after' },
  'is done late': { delay: 3000 },
} satisfies Record<string, Partial<Fault>>;

describe('what somebody else does in the same second, and just like it', () => {
  const program = useProgram();
  const line = { item_id: 1, quantity: 1, variant_ids: [], toppings: [], combo_selections: [] };
  // Sends just what the register will send: the same item, quantity, channel and notes, so that
  // nothing but the order's identity tells the two apart.
  const place = (notes: string) =>
    askService<Order>(program, 'POST', '/api/orders', {
      store_id: 1,
      channel: 'pickup',
      sales_type_id: 2,
      notes,
      lines: [line],
    });
  const bill = (id: number) => askService<Order>(program, 'GET', `/api/orders/${id}`);

  /** Does each deed once at the register and once elsewhere. */
  async function doAll(register: Page | Frame, where: string): Promise<void> {
    const { sandbox } = program;
    sandbox.clearFaults();
    await register.evaluate(() => {
      location.hash = '#pos/catalog';
    });
    await register.locator('.product-card').first().waitFor();
    for (const [way, fault] of Object.entries(WAYS)) {
      // Spoils one request, the next that matches. It is set after the other one's deed, so that
      // it is left for the register's.
      const spoil = (match: string) => sandbox.addFault({ match, times: 1, ...fault });
      // The notes differ for each register and trouble, so the count below sees the orders of this
      // round alone.
      const notes = `${where} coffee ${way}`;
      await place(notes);
      spoil('^POST /api/orders$');
      assert.deepEqual(await register.evaluate(sell, { notes, bill: null }), [], way);
      const sold = async () =>
        (await serviceRows<Order>(program, '/api/orders')).filter(order => order.notes === notes);
      // One order would mean that the register took the other's for its own, and three that it
      // sent its own twice.
      await eventually(async () => (await sold()).length, 2);
      await register.evaluate(beOnline);

      // The bill starts with one line, gets a second from elsewhere and a third from the register,
      // hence the 3 below.
      const shared = await place(`${where} shared ${way}`);
      await askService(program, 'POST', `/api/orders/${shared.id}/lines`, { lines: [line] });
      // The slower a machine's answers, the less exactly the register knows the service's clock.
      await register.waitForTimeout(700);
      spoil('^POST /api/orders/\\d+/lines$');
      assert.deepEqual(await register.evaluate(sell, { notes: '', bill: shared }), [], way);
      await eventually(async () => (await bill(shared.id)).lines.length, 3);
      await register.evaluate(beOnline);

      const amount = 5000;
      const payment = { method_key: 'cash', amount, tendered_amount: amount };
      // The payment is opened before the other one is taken, so the register starts from a bill
      // that doesn't show it yet.
      await register.evaluate(openPayment, shared.id);
      await askService(program, 'POST', `/api/orders/${shared.id}/payments`, payment);
      spoil('^POST /api/orders/\\d+/payments$');
      await register.evaluate(pay, String(amount));
      // What never arrived is taken again, once the cashier has looked.
      if (way === 'never arrives') {
        // The register either says outright that the payment is missing or offers to check it, and
        // either one is enough to go on.
        const isTold = register.getByText('The payment has not arrived.').or(register.locator('#check-payment-status'));
        await isTold.first().waitFor();
        await register.evaluate(openPayment, shared.id);
        await register.evaluate(pay, String(amount));
      }
      // Both payments are of 5000, so a register that confused them would leave one amount here,
      // and a repeated one would leave three.
      await eventually(async () => (await bill(shared.id)).payments.map(paid => paid.amount), [amount, amount]);
    }
  }

  test('never passes for the own deed of a browser', async () => {
    await doAll(await openCatalogOf(program, 'sari'), 'browser');
  });

  test('nor for that of a tablet, which may keep it until the service has it', async () => {
    const { register } = await openRegister(program, 'hendra');
    await doAll(register, 'tablet');
  });
});

/** On the page: a tablet that kept a deed goes on with the service once that has it. */
async function beOnline(): Promise<void> {
  const { offline, state } = globalThis.operations;
  while (state.offlineMode.active) {
    // It is handed a button that belongs to no page, as there is none that was pressed. One run
    // may not be enough, so this is repeated until the offline mode has ended.
    await offline.syncSavedWorkNow(document.createElement('button'));
    await new Promise(done => setTimeout(done, 50));
  }
}

/** On the page: places a coffee, or adds it to a bill, and answers what is left of the ticket. */
async function sell({ notes, bill }: { notes: string; bill: Order | null }): Promise<unknown[]> {
  const { state, ticket } = globalThis.operations;
  ticket.beginTicket();
  // Without a bill both are null and a new order is made. With one, the same submit adds the line
  // to that bill.
  Object.assign(state, { order: bill, editingOrderId: bill?.id ?? null });
  Object.assign(state.cartMeta, { channel: 'pickup', sales_type_id: 2, notes });
  state.cart.push({ item_id: 1, name: 'Es Kopi', quantity: 1, unitPrice: 22_000 });
  await ticket.submitOrder();
  // What surely didn't arrive is pressed again.
  if (state.cart.length) await ticket.submitOrder();
  // An empty list means that the register regards the ticket as done, whether the service has it
  // or the tablet keeps it.
  return state.cart;
}

async function openPayment(id: number): Promise<void> {
  // Has to live inside this function, because Playwright sends only the function's own source to
  // the page and nothing around it.
  const there = async (selector: string) => {
    while (!document.querySelector(selector)) await new Promise(done => setTimeout(done, 50));
    return document.querySelector<HTMLElement>(selector)!;
  };
  await globalThis.operations.ticket.checkoutCurrentTicket(id);
  // This button is there when an earlier payment is in doubt. Then the check has to run and offer
  // to take the money again before a method can be chosen.
  const check = document.querySelector<HTMLElement>('#check-payment-status');
  check?.click();
  if (check) (await there('#take-unpaid:not([hidden])')).click();
  (await there('[data-method-key="cash"]')).click();
}

async function pay(amount: string): Promise<void> {
  const press = (key: string) => document.querySelector<HTMLElement>(`[data-checkout-key="${key}"]`)!.click();
  for (const key of [...amount, 'pay']) press(key);
  // Waits until neither the pay key is busy nor the form's submit button disabled, so the caller
  // goes on when the register has finished with this attempt.
  while (document.querySelector('[data-checkout-key="pay"][aria-busy], #payment-form button:disabled[type="submit"]'))
    await new Promise(done => setTimeout(done, 50));
}
