/*
 * Works a register that keeps its own database through its screen and the globals on its page, and
 * compares the outcome with what the service itself answers. The device page and the register's
 * frame are opened once and shared by the whole suite, so orders from one test are still there in
 * the next. Reference figures come through askService and serviceRows, past the register. The last
 * test puts a new frame into `register` after each restart, and helpers that read the variable
 * when called follow it.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Member, MemberWallet, Order, SalesReport, TopupPlan } from '../src/shared/records';
import { eventually, holdRequests, useProgram } from './program';
import { answerRequest, askService, openLocalRegister, payInCash, restart, serviceRows } from './register';

describe('a register with its own database that can ask the service', () => {
  const program = useProgram({ quiet: false });
  let device: Page;
  let register: Frame;

  before(async () => {
    ({ device, register } = await openLocalRegister(program, 'hendra'));
  });

  // Goes through the register's own api function, in the page, so the answer is the one its
  // screens would get. The url is handed over as an argument because an evaluated function can't
  // see variables of the test. `Data` is only asserted; nothing checks the shape.
  const read = <Data>(url: string) =>
    register.evaluate(
      async url => (await globalThis.operations.api<{ data: unknown }>(url)).data,
      url,
    ) as Promise<Data>;
  const goTo = (view: string) =>
    register.evaluate(view => {
      location.hash = `#pos/${view}`;
    }, view);
  // The merge and split steps start this wait in the same Promise.all as the click, so that a
  // toast which soon goes again isn't missed.
  const said = (text: string | RegExp) => register.locator('#toast-stack').getByText(text).waitFor();

  test('shows what others sold, and what a plan costs now', async () => {
    const [plan] = await serviceRows<TopupPlan>(program, '/api/member-topup-plans');
    const members = await serviceRows<Member>(program, '/api/resources/members');
    // The member must hold a card of a type that the plan covers, or the wallet would have no
    // offer of this plan to compare.
    const takesPlan = ({ card_type_id }: { card_type_id: number }) => plan!.card_type_ids!.includes(card_type_id);
    const { id } = members.find(({ member_cards }) => member_cards?.some(takesPlan))!;
    const now = { pay_amount: 300_000, credit_amount: 330_000 };
    // The price changes at the service while the register is already open, so the wallet read next
    // must carry the new amounts and not those from when it started.
    await askService(program, 'PATCH', `/api/member-topup-plans/${plan!.id}`, now);
    const { cards } = await read<MemberWallet>(`/api/members/${id}/wallet?store_id=1`);
    const offered = cards.flatMap(({ plans = [] }) => plans).find(offer => offer.id === plan!.id)!;
    assert.deepEqual([offered.pay_amount, offered.credit_amount], [300_000, 330_000]);

    const today = '/api/pos/reports/sales?store_id=1&period=daily';
    // Comparing count and total from both sides needs no fixed figures, so orders left by other
    // tests do no harm.
    const countOf = ({ summary }: SalesReport) => [summary.order_count, summary.ordered_total];
    assert.deepEqual(
      countOf(await read<SalesReport>(today)),
      countOf(await askService<SalesReport>(program, 'GET', today)),
    );
  });

  test('the kitchen gets what was approved for a guest', async () => {
    await goTo('messages');
    await answerRequest(register, 'Laras', 'approved');
    // The job turns up some time after the approval; reading the list at once could find it empty.
    await register.waitForFunction(() => globalThis.NalvoPrint!.list().some(({ type }) => type === 'kitchen'));
    const hers = ({ lines }: Order) => lines.some(({ item_name }) => item_name === 'Pisang Goreng Madu');
    // The highest id comes first, so of orders 12 and 31 with this dish the test takes 31, the
    // latest.
    const [order] = (await serviceRows<Order>(program, '/api/orders'))
      .filter(hers)
      .sort((one, other) => other.id - one.id);
    const printed = await register.evaluate(() =>
      globalThis.NalvoPrint!.list().flatMap(({ type, lineIds }) => (type === 'kitchen' ? lineIds : [])),
    );
    // The line ids of all kitchen jobs are put together, so a line printed twice or a ticket for
    // another order fails here too. Sorting without a comparer goes by text, with 10 before 9,
    // which does no harm since both sides are sorted the same way.
    assert.deepEqual(printed.sort(), order!.lines.map(({ id }) => id).sort());
    await register.click('#close-order');
  });

  test('splits and merges bills that were placed here, while promotions run', async () => {
    const tables = await register.evaluate(async () => {
      const { state, ticket } = globalThis.operations;
      // `includes` compares strictly, so table ids are made numbers first. An order without a
      // table gives 0 for null.
      const taken = state.posData!.orders.map(({ table_id }) => Number(table_id));
      const free = state.posData!.tables.filter(({ id, active }) => active && !taken.includes(id)).slice(0, 2);
      for (const { id } of free) {
        const sales_type_id = ticket.salesTypeRows(state.posData!).find(({ channel }) => channel === 'dine_in')!.id;
        const meta = { notes: 'placed here', sales_type_id, channel: 'dine_in', table_id: String(id) } as const;
        Object.assign(state.cartMeta, meta);
        state.cart.push({ item_id: 5, name: 'Espresso', quantity: 1, unitPrice: 18_000 });
        state.cart.push({ item_id: 3, name: 'Cappuccino', quantity: 1, unitPrice: 28_000 });
        // Both orders are built in the same cart and cartMeta, so each must be submitted before
        // the next table's dishes are put in.
        await ticket.submitOrder();
      }
      return free.map(({ name }) => name);
    });
    // Merging starts only when the register counts nothing as pending any more.
    await register.waitForFunction(() => !globalThis.operations.offline.offlinePendingCount());

    // Starts from the floor plan each time, so it doesn't depend on the dialog that the operation
    // before left open. `text-is` wants the whole name: a table "A1" doesn't match "A10".
    const operate = async (operation: string) => {
      await goTo('tables');
      await register.locator('.floor-table', { has: register.locator(`strong:text-is("${tables[0]}")`) }).click();
      await register.click('.existing-order [data-pos-table-order]');
      await register.click('[data-table-order-operations]');
      await register.click(`[data-table-order-operation="${operation}"]`);
    };
    await operate('merge');
    // Playwright doesn't count the options of a closed select as visible, so this waits for the
    // option to be attached. Its value is the id of the other bill, as text.
    await register.locator('#merge-form option', { hasText: tables[1]! }).waitFor({ state: 'attached' });
    const other = await register.locator('#merge-form option', { hasText: tables[1]! }).getAttribute('value');
    await register.selectOption('#merge-form select', other);
    // In a busy outlet, the news of all that changed takes a while.
    const comeIn = await holdRequests(device, 'GET', /^\/api\/pos\/local-changes/);
    await Promise.all([said('merged into'), register.click('#merge-bills')]);
    const taken = await register.evaluate(async other => {
      const request = { action: 'orders', offset: 0, limit: 40, working: true } as const;
      const { orders = [] } = await globalThis.POSBridge!.localPosData(request);
      // The merged bill may be missing from the answer or be there as cancelled; both give false.
      // `other` was made a number for this strict comparison.
      return orders.some(({ id, status }) => id === other && status !== 'cancelled');
    }, Number(other));
    assert.equal(taken, false, 'the next guests of that table would get on to the bill that is gone');
    comeIn();
    await operate('split');
    await register.locator('.split-lines [type="checkbox"]').first().check();
    await Promise.all([said(/Separate bill .* created/), register.click('.split-ticket [type="submit"]')]);

    // Makes one text per bill, such as "3: 74000", from its line count and total. Sorting makes
    // the order in which the bills arrive irrelevant.
    const sizes = (orders: Order[]) =>
      orders
        .filter(({ notes, status }) => notes?.includes('placed here') && status !== 'cancelled')
        .map(({ lines, grand_total }) => `${lines.length}: ${grand_total}`)
        .sort();
    // Two bills of 2 lines merge into 4, and taking one line off leaves 3. The single entry also
    // means that no other bill still standing carries the note.
    const served = sizes(await serviceRows<Order>(program, '/api/orders'));
    assert.deepEqual(
      served.map(text => text[0]),
      ['3'],
    );
    // The register's copy may lag behind the service, so it is read until it matches, totals
    // included.
    await eventually(
      async () => sizes(await register.evaluate(() => globalThis.operations.state.posData!.orders)),
      served,
    );
  });

  test('a code whose answer got lost is on the bill that the guests pay', async () => {
    const id = await register.evaluate(async () => {
      const { checkout, state, ticket } = globalThis.operations;
      Object.assign(state.cartMeta, { notes: 'code', sales_type_id: ticket.salesTypeRows(state.posData!)[0]!.id });
      state.cart.push({ item_id: 5, name: 'Espresso', quantity: 4, unitPrice: 18_000 });
      await ticket.submitOrder();
      // Looks the bill up anew on each round, so a replaced posData or order object isn't missed.
      // The loop ends once the bill has its server_id, which the service is asked by later.
      const bill = () => state.posData!.orders.find(({ notes }) => notes === 'code')!;
      while (bill().offline_pending || !bill().server_id) await new Promise(done => setTimeout(done, 50));
      await checkout.openPayment(bill());
      return bill().server_id;
    });
    // The service carries out the change and only its reply is lost: the discount is on the bill
    // when it is read below.
    program.sandbox.addFault({ match: '^PATCH /api/orders/.+/checkout-adjustments$', cut: 'after', times: 1 });
    await register.click('[data-checkout-action="coupon"]');
    await register.fill('[name="code"]', 'HALO15');
    await register.getByRole('button', { name: 'Redeem code' }).click();
    await said('No answer came. The bill is shown as it is now');
    const { discount_total, grand_total } = await askService<Order>(program, 'GET', `/api/orders/${id}`);
    assert.ok(discount_total);
    await eventually(() => register.inputValue('#payment-form [name="amount"]'), String(grand_total));
    await payInCash(register);
    await register.locator('#payment-form').waitFor({ state: 'detached' });
  });

  test('the kitchen gets an order that the tablet took when its page went away', async () => {
    const orderId = await register.evaluate(() => {
      const { state, ticket } = globalThis.operations;
      const channel = globalThis.__POSNativeBridge!;
      const { onmessage: hear, postMessage: tell } = channel;
      return new Promise<number>(done => {
        let asked = { id: '', payload: { localOrder: { id: 0 } } };
        // Remembers the request that hands the order to the tablet, and still passes it on, so the
        // order is kept there.
        channel.postMessage = text => {
          if (text.includes('"enqueueOfflineOrder"')) asked = JSON.parse(text);
          tell(text);
        };
        // The answer that contains the remembered id is withheld from the page's own handler and
        // ends the wait instead. Other messages go through as usual.
        channel.onmessage = message => {
          if (asked.id && String(message.data).includes(asked.id)) done(asked.payload.localOrder.id);
          else hear?.(message);
        };
        Object.assign(state.cartMeta, { sales_type_id: ticket.salesTypeRows(state.posData!)[0]!.id });
        state.cart.push({ item_id: 5, name: 'Espresso', quantity: 1, unitPrice: 18_000 });
        // Not awaited, because the answer it may be waiting for is withheld.
        void ticket.submitOrder();
      });
    });
    register = await restart(device);
    // Reads `register` at each call, so the same function counts in the frame of the second
    // restart too.
    const tickets = () =>
      register.evaluate(
        id => globalThis.NalvoPrint!.list().filter(job => job.type === 'kitchen' && job.orderId === id).length,
        orderId,
      );
    await eventually(tickets, 1);
    register = await restart(device);
    // The page has to be up before the count, or a ticket printed again during loading could be
    // overlooked.
    await register.locator('.floor-table').first().waitFor();
    assert.equal(await tickets(), 1);
  });
});
