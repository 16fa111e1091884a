/*
 * Changes an offer or a price between two rounds of a bill and checks that the sums told at the
 * registers agree with those the service settles on. Three registers take part: a desktop browser,
 * a tablet that asks the service and a tablet with its own database. Bills are found again by
 * their memo in `notes`, so `order` has to run before `pay` or a second round. These helpers drive
 * the page's own `operations` instead of clicking. The second test reuses the tablets and counts
 * on the offer having ended in the first.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Order, Promotion } from '../src/shared/records';
import { eventually, type Tablet, useProgram } from './program';
import { askService, openCatalogOf, openLocalRegister, openRegister, serviceRows } from './register';

const [ESPRESSO, PRICE] = [5, 18_000];
const CAPPUCCINO = 3;

describe('between two rounds', () => {
  const program = useProgram();
  let offerId: number;
  let browser: Page;
  /** One that asks the service, and one with a database of its own. */
  let tablets: [Tablet, Tablet];
  before(async () => {
    // Began an hour ago and has no end yet, so it holds for the first rounds until the test sets
    // `valid_to`.
    const offer: Partial<Promotion> = {
      name: 'Sore Espresso',
      marketing_plan: 'item_percentage',
      scope: 'item',
      discount_type: 'percentage',
      value: 20,
      item_selection: 'selected',
      item_ids: [ESPRESSO],
      enabled: true,
      auto_apply: true,
      applies_outlet: true,
      valid_from: Date.now() - 3_600_000,
    };
    await askService(program, 'POST', '/api/promotions', { ...offer, store_id: 1 });
    // The offer is looked up by its name to learn its id, which the test needs to end it. It is in
    // place before the registers open.
    offerId = (await serviceRows<Promotion>(program, '/api/promotions')).find(({ name }) => name === offer.name)!.id;
    browser = await openCatalogOf(program, 'sari');
    tablets = [await openRegister(program, 'bagus'), await openLocalRegister(program, 'hendra')];
  });

  test('a happy hour ends for the whole bill, as each register tells before it orders, with and without a network', async () => {
    const [plain, database] = tablets;
    const registers: [string, Frame][] = [
      ['browser', browser.mainFrame()],
      ['plain', plain.register],
      ['database', database.register],
    ];
    // Makes six bills during the offer, two on each register. "on" and "off" say how the second
    // round will be made; the first rounds have a network in both cases.
    for (const [name, register] of registers) for (const way of ['on', 'off']) await order(register, `${name} ${way}`);

    // Paid without a network, and sent when the offer is over.
    for (const { device } of tablets) await device.locator('#no-network').check();
    for (const { register } of tablets) await order(register, 'sent late');
    for (const { register } of tablets) await pay(register, 'sent late');

    // The offer has to end before the line comes back. Otherwise the waiting orders could reach
    // the service while it still holds.
    await askService(program, 'PATCH', `/api/promotions/${offerId}`, { valid_to: Date.now() });
    for (const { device } of tablets) await device.locator('#no-network').uncheck();
    const late = async () => {
      const orders = await serviceRows<Order>(program, '/api/orders');
      return orders.flatMap(({ notes, status, discount_total }) =>
        notes === 'sent late' ? [[status, discount_total]] : [],
      );
    };
    // A fifth of two espressos: 18000 * 2 * 20 / 100 = 7200. Both late bills keep this discount,
    // because they were ordered and paid before the offer ended.
    const fifth = (PRICE * 2 * 20) / 100;
    await eventually(late, [
      ['completed', fifth],
      ['completed', fifth],
    ]);
    // Both tablets have to learn of the end before the next cut, or their "off" bills would still
    // be counted with the offer. The two keep their data differently, so each has its own way to
    // catch up.
    await plain.register.evaluate(renewCopy);
    await database.register.evaluate(() => globalThis.operations.offline.catchUpLocalRegister());
    for (const [name, register] of registers) await orderAgainAndPay(register, `${name} on`);

    for (const { device } of tablets) await device.locator('#no-network').check();
    // The browser isn't among `tablets`, so its "off" bill is made with a network, too.
    for (const [name, register] of registers) await orderAgainAndPay(register, `${name} off`);
    for (const { device } of tablets) await device.locator('#no-network').uncheck();

    const bills = async () => {
      const orders = await serviceRows<Order>(program, '/api/orders');
      const told = orders.filter(({ notes }) => notes?.endsWith(' on') || notes?.endsWith(' off'));
      // `sort` compares the rows as text. The expected rows are sorted in the same way, so the
      // order of the service's answer doesn't matter.
      return told
        .map(({ notes, status, discount_total, lines }) => [notes, status, discount_total, lines.length])
        .sort();
    };
    // Six bills with two lines each and no discount: the second round takes the offer away from
    // the first two cups as well.
    const paid = registers.flatMap(([name]) => ['off', 'on'].map(way => [`${name} ${way}`, 'completed', 0, 2]));
    await eventually(bills, paid.sort());
    assert.deepEqual(program.sandbox.changedTotals(), []);
    await browser.close();
  });

  test('the office changes a price behind a cut line, and the cashier learns what is due or was taken beyond it', async () => {
    // Of each dish, two are ordered with a network and one without.
    const dearer = { item: ESPRESSO, name: 'dearer', sell_price: PRICE * 2, tip: 0, told: 62_300 };
    const cheaper = { item: CAPPUCCINO, name: 'cheaper', sell_price: 14_000, tip: 2_000, told: 97_000 };
    // Two espressos stay at 18000 and the third costs 36000, which makes 83100; 62300 was paid, so
    // 20800 is still due. For the cappuccino, 97000 and a tip of 2000 were taken, but the bill
    // comes to 82800, which leaves 16200 too much.
    for (const [{ item, name, sell_price, tip, told }, bill, notice] of [
      [dearer, ['partially_paid', 83_100, 62_300], /costs more at the service.* Rp\s?20\.800 is still due/],
      [cheaper, ['completed', 82_800, 82_800], /costs less at the service.* Rp\s?16\.200 of what/],
    ] as const) {
      const names = [`plain ${name}`, `database ${name}`];
      const bills = async () => {
        const orders = await serviceRows<Order>(program, '/api/orders');
        // Goes by the names and not by the service's order, so the rows line up with `expected`.
        const named = names.flatMap(name => orders.filter(({ notes }) => notes === name));
        return named.map(order => [order.notes, order.status, order.grand_total, order.paid_total, order.lines.length]);
      };
      for (const [index, { register }] of tablets.entries()) await order(register, names[index]!, false, item);
      // The service prices the first round before the office changes anything.
      await eventually(async () => (await bills()).length, names.length);
      for (const { device } of tablets) await device.locator('#no-network').check();
      for (const [index, { register }] of tablets.entries()) {
        await order(register, names[index]!, true, item);
        // The register is cut off and can't know the new price, so it has to settle at the old
        // one: 62300, or 97000 and the tip of 2000.
        assert.equal(await pay(register, names[index]!, tip), told + tip);
      }
      await askService(program, 'PATCH', `/api/resources/items/${item}`, { sell_price });
      for (const { device } of tablets) await device.locator('#no-network').uncheck();
      const expected = names.map(name => [name, ...bill, 2]);
      await eventually<unknown[][]>(bills, expected);
      for (const { register } of tablets) {
        const status = register.locator('[data-offline-status-toggle]');
        await status.click();
        const changed = register.locator('.offline-refusal').filter({ hasText: notice });
        await changed.getByRole('button', { name: 'Seen' }).click();
        // The status disappears once the notice is marked as seen. Waiting for this lets the
        // second dish start without a leftover of the first.
        await status.waitFor({ state: 'detached' });
      }
    }
  });
});

/**
 * Two cups for a new bill, or one more for the one that has this memo, once the register shows it. Answers what the
 * ticket said that it comes to.
 */
async function order(register: Frame, notes: string, isSecond = false, item = ESPRESSO): Promise<number> {
  // A new bill waits until no order has this memo, a second round until one has. While `posData`
  // is missing, the comparison is with `undefined`, which is neither true nor false, so the wait
  // goes on.
  await register.waitForFunction(
    ({ notes, isSecond }) => {
      const orders = globalThis.operations.state.posData?.orders;
      return orders?.some(order => order.notes === notes) === isSecond;
    },
    { notes, isSecond },
  );
  const told = await register.evaluate(
    async ({ notes, item_id, unitPrice }) => {
      const { state, ticket } = globalThis.operations;
      state.cashierProfile!.print_rules.auto_kitchen_ticket_after_approval = false;
      const bill = state.posData!.orders.find(order => order.notes === notes);
      if (bill) Object.assign(state, { order: bill, editingOrderId: bill.id });
      else Object.assign(state.cartMeta, { notes, sales_type_id: ticket.salesTypeRows(state.posData!)[0]!.id });
      state.cart.push({ item_id, name: 'Espresso', quantity: bill ? 1 : 2, unitPrice });
      // In these two modes the loop below doesn't insist on a preview from the service; otherwise
      // it asks again until the preview has data.
      const isPricedHere = () => state.offlineMode.active || state.offlineMode.localFirst;
      // What changes in the outlet meanwhile has the ticket priced anew.
      do await ticket.requestCartPreview();
      while (!isPricedHere() && !state.cartPreview?.data);
      // Read before submitting, while the cart still holds this round. The submission isn't
      // awaited here; the wait for `submittingOrder` below covers it.
      const { total } = ticket.clientCartTotals(state.posData!);
      void ticket.submitOrder();
      return total;
    },
    { notes, item_id: item, unitPrice: PRICE },
  );
  // As the cashier sees it: until then, "Order" is grey.
  await register.waitForFunction(() => !globalThis.operations.state.submittingOrder);
  return told;
}

async function orderAgainAndPay(register: Frame, notes: string): Promise<void> {
  const total = () =>
    register.evaluate(notes => {
      const { posData } = globalThis.operations.state;
      return posData!.orders.find(order => order.notes === notes)!.grand_total;
    }, notes);
  // Has to be read before the second round changes the bill. What was told for that round must be
  // the whole growth of the bill: this sum and the told one together equal what `pay` finds. The
  // memo serves as the message, so a failure names the register and the way.
  const before = await total();
  const told = await order(register, notes, true);
  assert.equal(before + told, await pay(register, notes), notes);
}

/** What the bill comes to with the tip. */
async function pay(register: Frame, notes: string, tip = 0): Promise<number> {
  return register.evaluate(
    async ({ notes, tip }) => {
      const { api, state } = globalThis.operations;
      const { id } = state.posData!.orders.find(order => order.notes === notes)!;
      // Asks for the bill again instead of trusting the listed one. With 97000 outstanding and a
      // tip of 2000, 99000 is tendered and the change is kept as the tip. The total was read
      // before the payment, so the tip is added to the answer.
      const { data: now } = await api<{ data: Order }>(`/api/orders/${id}`);
      const amount = now.outstanding!;
      const cash = { method_key: 'cash', amount, tendered_amount: amount + tip, keep_change_as_tip: tip > 0 };
      await api(`/api/orders/${id}/payments`, { method: 'POST', body: JSON.stringify(cash) });
      return now.grand_total + tip;
    },
    { notes, tip },
  );
}

/** On the page: has the tablet's copy of the outlet follow what has changed. */
async function renewCopy(): Promise<void> {
  // Runs inside the page, where nothing from this module exists, so the offer's name is written
  // out again.
  const { registerCatalog, state } = globalThis.operations;
  const isOver = ({ name, valid_to }: Promotion) => name === 'Sore Espresso' && !!valid_to;
  const ended = () => state.offlineMode.snapshot?.posData.offlineViews?.promotions?.some(isOver);
  const before = state.offlineMode.snapshot;
  // Goes on until the snapshot is another object and shows an end for the offer. A new snapshot
  // alone could still be one from before the change.
  while (state.offlineMode.snapshot === before || !ended()) {
    await registerCatalog.posData(true, true);
    await new Promise(done => setTimeout(done, 100));
  }
}
