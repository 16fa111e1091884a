/*
 * Checks that bills of many origins can be changed, then paid or cancelled, at three kinds of
 * register, and that the service refuses none of the requests. The bills are made through the
 * service first, then a register is opened and works through them one by one with the app's own
 * operations. Tablets do this without a network and send their work afterwards. At the end the
 * service is asked for each bill, and its fields are compared with what was entered.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import { isOpenBill, isUnpaidYet } from '../src/shared/bills';
import type { Order } from '../src/shared/records';
import { eventually, type Program, useProgram } from './program';
import { askService, openCatalogOf, openLocalRegister, openRegister, serviceRows } from './register';

type Register = Page | Frame;

/** Where bills are changed; tablets send it all once they have a network again. */
const PLACES = {
  'in a browser': async program => ({ register: await openCatalogOf(program, 'sari') }),
  'on a tablet without a network': program => openRegister(program, 'hendra'),
  'on a tablet with its own database, without a network': program => openLocalRegister(program, 'ratna'),
} satisfies Record<string, (program: Program) => Promise<{ device?: Page; register: Register }>>;

const line = { item_id: 1, quantity: 2, variant_ids: [], toppings: [], combo_selections: [] };

/** The service has more to tell of each of them than a register may send. */
const KINDS: Record<string, (program: Program) => Promise<Pick<Order, 'id'>>> = {
  'typed at the register': program => place(program),
  'of a member': program => place(program, { member_id: 1 }),
  'with a combo': program => place(program, { lines: [line, { ...line, item_id: null, combo_id: 1 }] }),
  'for a reservation': program => place(program, { reservation_id: 1 }),
  'from a phone at a table': program => fromPhone(program, 'dine_in'),
  'for pickup from the online store': program => fromPhone(program, 'pickup'),
  'for delivery from the online store': async program => {
    // This one isn't made but looked up among the sandbox's orders; it has to be open, unpaid and
    // have a postal code.
    const open = await serviceRows<Order>(program, '/api/orders');
    return open.find(bill => bill.delivery?.postal_code && isUnpaidYet(bill) && isOpenBill(bill))!;
  },
  async 'split off'(program) {
    const { id, lines } = await place(program, { lines: [line, line] });
    // Moves the first of two equal lines out with its full quantity, so both bills keep one line.
    // The new bill is the one tested.
    const body = { lines: [{ id: lines[0]!.id, quantity: 2 }] };
    return (await askService<{ separated: Order }>(program, 'POST', `/api/orders/${id}/split`, body)).separated;
  },
  async reopened(program) {
    const { id, grand_total: amount } = await place(program);
    const address = `/api/orders/${id}`;
    await askService(program, 'POST', `${address}/payments`, { method_key: 'cash', amount });
    // Read again after the payment, because reopening has to name the bill's latest update time.
    const { update_time: expected_update_time } = await askService<Order>(program, 'GET', address);
    const asked = { expected_update_time, reason: 'One more' };
    // The approval is asked for with the same reason and update time that the reopening then
    // sends.
    const approval = { store_id: 1, scope: 'order_reopen', order_id: id, ...asked };
    const { token } = await askService<{ token: string }>(program, 'POST', '/api/pos/admin-approval', approval);
    return askService(program, 'POST', `${address}/reopen`, { ...asked, admin_approval_token: token });
  },
};

/**
 * What is passed in replaces the defaults, so a kind can bring its own lines or add a member or a
 * reservation.
 */
function place(program: Program, more = {}): Promise<Order> {
  const order = { store_id: 1, channel: 'dine_in', sales_type_id: 1, lines: [line], ...more };
  return askService(program, 'POST', '/api/orders', order);
}

async function fromPhone(program: Program, channel: string): Promise<{ id: number }> {
  const body = JSON.stringify({ channel, ...(channel === 'pickup' && { table_name: '' }) });
  const reply = await fetch(`${program.sandbox.browserUrl}/sandbox/guest-requests`, { method: 'POST', body });
  const { id } = (await reply.json()).data;
  // A guest's request becomes an order only by this approval, which answers with the order's id.
  const { order_id } = await askService<{ order_id: number }>(program, 'PATCH', `/api/qr-approvals/${id}`, {
    status: 'approved',
  });
  return { id: order_id };
}

/** On the page: all that a cashier does with a bill until it is paid or cancelled, as the register's screens send it. */
async function serve([id, isCancelled]: readonly [number, boolean]): Promise<void> {
  const { api, checkout, state, ticket, workspace } = globalThis.operations;
  const until = async (isReached: () => unknown) => {
    // Looks up to about 2,000 times, 20 ms apart, so at least 40 seconds, and then fails with the
    // bill's id and the source of the condition.
    for (let tries = 0; !(await isReached()); tries++) {
      if (tries > 2000) throw new Error(`${id}: ${isReached}`);
      await new Promise(done => setTimeout(done, 20));
    }
  };
  const press = async (button: string) => {
    // A button that is missing or still disabled is waited for, since a click on a disabled one
    // would do nothing.
    await until(() => document.querySelector(`${button}:not(:disabled)`));
    document.querySelector<HTMLElement>(button)!.click();
  };
  const read = async () => (await api<{ data: Order }>(`/api/orders/${id}`)).data;

  ticket.beginTicket({ bill: await read() });
  state.cart.push({ item_id: 1, name: 'Es Kopi', quantity: 1, unitPrice: 22_000 });
  await ticket.submitOrder();
  // The last line goes to 3 and then to 0, while the others keep their quantities: lines of 2 and
  // 1 are sent as 2 and 3, then as 2 and 0. The bill is read again in between, because the first
  // revision has changed it.
  for (const last of [3, 0]) {
    const bill = await read();
    const quantityAt = (place: number) => (place === bill.lines.length - 1 ? last : bill.lines[place]!.quantity);
    const lines = bill.lines.map(({ id }, place) => ({ id, quantity: quantityAt(place) }));
    await workspace.sendLineRevision(bill, lines, null);
  }

  // A table counts as taken while an order on it has no closing time; the bill is moved to the
  // first active one that is free.
  const isTaken = (table: number) => state.posData!.orders.some(bill => bill.table_id === table && !bill.closed_time);
  const table = state.posData!.tables.find(({ id, active }) => active && !isTaken(id))!;
  for (const fields of [
    { notes: 'Ring twice', customer_phone: '0812' },
    { guest_count: '7', address: 'Jalan Baru 1', table_id: String(table.id) },
  ]) {
    // The form is opened twice with different fields, so the second saving also shows that the
    // first one's notes and phone are kept.
    workspace.openBillChange(await read());
    const form = document.querySelector<HTMLFormElement>('#bill-change-form')!;
    for (const [name, value] of Object.entries(fields))
      form.querySelector<HTMLInputElement>(`[name="${name}"]`)!.value = value;
    await press('#save-bill-change');
    // The old form must be gone before the next one opens, or the search by id could find the
    // wrong one.
    await until(() => !form.isConnected);
  }

  const bill = await read();
  // The update time comes from the bill read just before, as the earlier changes have moved it on.
  const tip = { action: 'charges', additional_fee: 0, tip: 3000, expected_update_time: bill.update_time } as const;
  await checkout.applyCheckoutAdjustment(bill, tip, '');
  // Only the service can price a discount.
  if (!globalThis.POSBridge) {
    const reason = () => state.posData!.operationReasons?.find(({ data }) => data.applies_to === 'discount');
    // The reasons may not have loaded yet, and the discount needs the id of one.
    await until(reason);
    const discount = { action: 'manual_discount', percent: 10, operation_reason_id: reason()!.id } as const;
    await checkout.applyCheckoutAdjustment(await read(), discount, '');
  }
  if (isCancelled) {
    workspace.openOrderCancellation(await read());
    await press('#confirm-cancellation');
  } else {
    await checkout.openPayment(await read());
    await press('[data-method-key="cash"]');
    await press('[data-checkout-key="pay"]');
  }
  // Paying and cancelling go on after the press, so the next bill waits until this one has reached
  // a final status.
  await until(async () => ['paid', 'completed', 'cancelled'].includes((await read()).status));
}

/** On the page: the service gets what the tablet keeps. Answers how much it still has, or has refused. */
async function sendAll(): Promise<number> {
  const { offline, state } = globalThis.operations;
  // The local sync isn't waited for; the caller asks again until nothing is left.
  if (offline.localFirstEnabled()) void offline.queueLocalSync(0, { wake: true });
  else if (state.offlineMode.active) await offline.syncSavedWorkNow(document.createElement('button'));
  // Being offline counts as one, so 0 means that nothing waits, nothing was refused and the
  // register is back online.
  return offline.offlinePendingCount() + offline.refusedCount() + Number(state.offlineMode.active);
}

describe('each kind of bill takes each change, and no request has a field too many', { concurrency: true }, () => {
  for (const [place, open] of Object.entries(PLACES))
    describe(place, () => {
      const program = useProgram();
      test('until it is paid or cancelled', async () => {
        const bills: [kind: string, id: number][] = [];
        // Made before the register opens, so that a tablet can have them in its copy when the
        // network goes.
        for (const [kind, make] of Object.entries(KINDS)) bills.push([kind, (await make(program)).id]);
        const { device, register }: { device?: Page; register: Register } = await open(program);
        const refusals: string[] = [];
        // A tablet's register is a frame, and its responses are reported by the page around it; in
        // a browser the register is that page.
        (device ?? (register as Page)).on('response', async reply => {
          if (reply.status() === 422) refusals.push(await reply.text());
        });
        // Does nothing in a browser, where there is no device and the bills are changed with the
        // network on.
        await device?.locator('#no-network').check();
        // Who owns the business needs nobody's leave to cancel one.
        const isOwner = open === PLACES['on a tablet with its own database, without a network'];
        // One after another, since they share one page and its ticket. Only the owner's split-off
        // bill is cancelled; the others are paid.
        for (const [kind, id] of bills) await register.evaluate(serve, [id, isOwner && kind === 'split off'] as const);
        await device?.locator('#no-network').uncheck();
        // A refusal makes the list longer than [0], so it can never match and its text shows up in
        // the failure.
        await eventually(async () => [await register.evaluate(sendAll), ...refusals], [0]);

        for (const [kind, id] of bills) {
          const bill = await askService<Order>(program, 'GET', `/api/orders/${id}`);
          const { closed_time, notes, guest_count, manual_tip_total, delivery } = bill;
          // These are the values entered in the page: the guest count was typed as text and must
          // come back as the number 7.
          assert.deepEqual([!!closed_time, notes, guest_count, manual_tip_total], [true, 'Ring twice', 7, 3000], kind);
          // Only bills with a delivery keep the phone and address there, so the others are not
          // asked for them.
          if (delivery) assert.deepEqual([delivery.customer_phone, delivery.address], ['0812', 'Jalan Baru 1']);
        }
      });
    });
});
