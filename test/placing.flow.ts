/*
 * Follows tickets from the register to the service and the kitchen, and checks that a ticket
 * becomes one order although presses are doubled, replies are lost or the cable is pulled. The
 * cases mark their tickets with notes and look those notes up among the service's orders. Most of
 * them share one tablet, and the count of printed papers runs on from case to case, so their order
 * matters. The case with the restart puts a new frame into `tablet`, which the later ones then
 * use. The last case works in two browser windows of its own.
 */
import assert from 'node:assert/strict';
import { before, beforeEach, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { eventually, holdRequests, type Tablet, useProgram } from './program';
import {
  allPapers,
  askService,
  exposeOperations,
  openCatalogOf,
  openRegister,
  restart,
  serviceRows,
  startTicket,
} from './register';

describe('placing the order', () => {
  const program = useProgram();
  let tablet: Tablet;
  let papers = 0;
  const order = (register: Frame) => register.locator('#review-order');
  const notices = (register: Frame) => register.locator('#toast-stack');
  /** Waits for a notice and takes it away, so that the next one counts. A warning may lie over it. */
  const readNotice = (register: Frame, text: string) =>
    notices(register)
      .getByText(text)
      .locator('xpath=ancestor::*[@role="status"]')
      .getByRole('button')
      .dispatchEvent('click');
  /** The kitchen gets so many papers more, and no others. */
  const prints = async (more: number, why?: string) => {
    // Asks for the total so far and not for the increase: after the first case it is 1, so
    // prints(3) in the next one expects 4.
    papers += more;
    assert.equal((await allPapers(tablet, papers)).length, papers, why);
  };
  const online = (register: Frame) => register.locator('.rail-open');
  const noNetwork = (device: Page, off: boolean) => device.locator('#no-network').setChecked(off);

  // Reads from the service, so a ticket that is merely saved on the tablet is not found here.
  const ordersWith = async (note: string) =>
    (await serviceRows<Order>(program, '/api/orders')).filter(({ notes }) => notes === note);

  before(async () => {
    tablet = await openRegister(program, 'sari');
  });
  /** What one case was told, the next one must not take for its own. */
  beforeEach(() =>
    notices(tablet.register)
      .getByRole('button')
      .evaluateAll(buttons => {
        // evaluateAll does not wait for a match. With no notice on the screen the list is empty
        // and nothing is clicked.
        for (const button of buttons as HTMLElement[]) button.click();
      }),
  );

  test('a ticket that is ordered twice in a row is one order, and the kitchen cooks it once', async () => {
    const { device, register } = tablet;
    // Keeps the order request hanging until letGo is called, so that the second press and the
    // added item surely fall into the time of sending.
    const letGo = await holdRequests(device, 'POST', /^\/api\/orders$/);
    await startTicket(register, 'pressed twice');
    await order(register).dblclick();
    // An item added while the ticket is on its way must be refused. The single line expected in
    // the placed order shows that it did not slip in.
    await register.evaluate(() => globalThis.operations.registerCatalog.addItem(1));
    await notices(register).getByText('This order is being sent.').waitFor();
    letGo();
    await notices(register).getByText('Order placed.').waitFor();
    const [placed, ...others] = await ordersWith('pressed twice');
    assert.deepEqual([placed!.lines.length, others.length], [1, 0]);
    // The cart is emptied after the reply has been handled, which may take a moment, so this asks
    // repeatedly until it is empty.
    await eventually(() => register.evaluate(() => globalThis.operations.state.cart), []);
    await prints(1);
    // Sooner, it would strand what the page of the paper is just loading.
    await device.unrouteAll();
  });

  test('a cable that is pulled before, while or after the order is sent loses nothing and doubles nothing', async () => {
    const { device, register } = tablet;
    // The match is exact, so a 1 is not found in a 10.
    const waits = (count: number) =>
      register.locator('[data-offline-status-toggle]').getByText(String(count), { exact: true }).waitFor();

    // First case: the ticket is ordered without a network, is counted as waiting, and goes out
    // when the cable is back.
    await noNetwork(device, true);
    await startTicket(register, 'before');
    await order(register).click();
    await waits(1);
    await noNetwork(device, false);
    await online(register).waitFor();

    // Second case: the delay of six seconds leaves time to pull the cable while the request is
    // under way.
    program.sandbox.addFault({ match: '^POST /api/orders$', delay: 6000, times: 1 });
    await startTicket(register, 'while');
    // The wait is set up before the press, because a request that has already gone would not be
    // seen.
    const sent = device.waitForRequest(request => request.method() === 'POST' && request.url().endsWith('/api/orders'));
    await order(register).click();
    await sent;
    await noNetwork(device, true);
    await waits(1);
    await noNetwork(device, false);
    await online(register).waitFor();

    // Third case: the service has the order, but the register gets no reply and cannot tell this
    // from an order that was lost.
    program.sandbox.addFault({ match: '^POST /api/orders$', cut: 'after', times: 1 });
    await startTicket(register, 'after');
    await order(register).click();
    // An empty cart and no sending under way mean that the register has put the ticket away by
    // itself. The sync is started after that.
    await register.waitForFunction(() => {
      const { cart, submittingOrder } = globalThis.operations.state;
      return !cart.length && !submittingOrder;
    });
    await register.evaluate(() => globalThis.operations.offline.checkForSavedOrderSync({ wake: true }));
    await online(register).waitFor();
    for (const note of ['before', 'while', 'after']) {
      const placed = await ordersWith(note);
      assert.equal(placed.length, 1, note);
      // The id is expected on all three orders, also on the two that were first sent with the
      // network there.
      assert.ok(placed[0]!.offline_client_id);
    }
    // Three orders, three papers: a repeated request must not make the kitchen cook again.
    await prints(3, 'the kitchen cooks each of them once');
  });

  test('a ticket can wait, go to the kitchen without a bill, or be paid at once', async () => {
    const { register } = tablet;
    // Changes the rule in the page's own state. With it on, prints(1) below shows that firing a
    // ticket brings the kitchen's paper and no bill besides.
    await register.evaluate(() => {
      Object.assign(globalThis.operations.state.cashierProfile!.print_rules, { auto_cashier_bill_after_place: true });
    });
    await startTicket(register, 'held');
    const hold = register.locator('[data-action="hold-order"]');
    await Promise.all([notices(register).getByText('Ticket paused.').waitFor(), hold.click()]);
    // A paused ticket cannot be ordered. The next press on the same button takes the pause off
    // again.
    await eventually(() => order(register).isDisabled(), true);
    await hold.click();
    await register.locator('[data-action="ticket-note"]').last().click();
    await Promise.all([
      notices(register).getByText('Order placed.').waitFor(),
      register.locator('[data-ticket-operation="fire"]').click(),
    ]);
    assert.equal((await ordersWith('held')).length, 1);
    await prints(1);

    // Nothing of this customer is left to the next one.
    await startTicket(register, 'paid at once');
    // Gives the ticket a discount, so that one left behind for the next customer would show up in
    // the header.
    await register.evaluate(() => {
      globalThis.operations.state.cartMeta.manual_discount_percent = 10;
    });
    await register.locator('[data-pos-pay]').first().click();
    await register.locator('#payment-form').waitFor();
    const header = () => register.evaluate(() => globalThis.operations.state.cartMeta);
    // While the payment is open, the header still belongs to this customer, though the order is
    // already at the service.
    assert.deepEqual([(await header()).notes, (await ordersWith('paid at once')).length], ['paid at once', 1]);
    // Clicks from within the page, which skips Playwright's check for something lying over the
    // button.
    await register.locator('#leave-unpaid').evaluate((leave: HTMLButtonElement) => leave.click());
    await register.locator('#payment-form').waitFor({ state: 'detached' });
    const { notes, manual_discount_percent, sales_type_id } = await header();
    // The header is set back to its defaults and not just emptied: the note is gone, the discount
    // is 0, and a sales type is chosen.
    assert.deepEqual([notes, manual_discount_percent, !!sales_type_id], [undefined, 0, true]);
  });

  test('a ticket outlives a restart and comes back to its table, unless other guests have ordered there', async () => {
    const { device, register } = tablet;
    const table = await register.evaluate(() => {
      const { posData } = globalThis.operations.state;
      // Orders without table_ids count as holding no table. A table that is taken already would
      // bring up its bill instead of an empty ticket.
      const taken = posData!.orders.flatMap(({ table_ids = [] }) => table_ids);
      return posData!.tables.find(({ id, active }) => active && !taken.includes(id))!.id;
    });
    const openTable = (frame: Frame) =>
      frame.evaluate(id => globalThis.operations.ticket.selectCashierTable(id), table);
    await openTable(register);
    await startTicket(register, 'kept');
    const again = await restart(device);
    // The old frame is gone after the restart. Without this, beforeEach and the later cases would
    // still turn to it.
    tablet = { device, register: again };
    await openTable(again);
    // The line is back after choosing the table, though the page has started anew, so the ticket
    // was kept on the tablet.
    await again.locator('.ticket-line').waitFor();
    await again.locator('[data-action="new-ticket"]').click();
    await notices(again).getByText('Unplaced ticket saved').waitFor();

    const line = { item_id: 2, quantity: 1, variant_ids: [], toppings: [], combo_selections: [] };
    const other = { store_id: 1, channel: 'dine_in', table_id: String(table), lines: [line] };
    // Other guests order at the same table, straight through the service, while the first ticket
    // lies saved.
    await askService(program, 'POST', '/api/orders', other);
    await openTable(again);
    await again.getByText('This table has a placed bill by now').waitFor();
    await again.getByRole('button', { name: 'Open bill' }).waitFor();
    // Registered before the press: without a listener Playwright dismisses dialogs, and the ticket
    // would not be discarded.
    device.once('dialog', question => void question.accept());
    await again.getByRole('button', { name: 'Discard ticket' }).click();
    await again.locator('#modal-root .modal').waitFor({ state: 'detached' });
    await eventually(() => again.evaluate(() => globalThis.operations.ticket.cashierSavedDrafts()), []);
    // The ticket was discarded and must not have reached the service on any of these ways.
    assert.equal((await ordersWith('kept')).length, 0);
  });

  /** Opens a bill for more items, as the floor does. */
  const extendBill = (register: Frame, id: number, note: string) =>
    startTicket(register, note).then(() =>
      register.evaluate(async billId => {
        const { api, state, ticket } = globalThis.operations;
        state.order = (await api<{ data: Order }>(`/api/orders/${billId}`)).data;
        // Makes the order button add to this bill instead of placing a new order.
        state.editingOrderId = billId;
        // Copies the note from the header to the line. The added lines can so be told apart later,
        // when they all stand on one bill.
        state.cart[0]!.notes = state.cartMeta.notes!;
        ticket.refreshCart();
      }, id),
    );

  test('items for another bill arrive once, also when the reply is lost or the network is away', async () => {
    const { device, register } = tablet;
    const line = { item_id: 2, quantity: 1, variant_ids: [], toppings: [], combo_selections: [] };
    const bill = await askService<Order>(program, 'POST', '/api/orders', {
      store_id: 1,
      channel: 'dine_in',
      lines: [line],
    });
    const now = () => askService<Order>(program, 'GET', `/api/orders/${bill.id}`);

    await extendBill(register, bill.id, 'online');
    await register.evaluate(() => {
      // Set after the line got its own note, so the bill's note becomes 'No peanuts' while the
      // line keeps 'online'.
      Object.assign(globalThis.operations.state.cartMeta, { manual_discount_percent: 50, notes: 'No peanuts' });
    });
    await order(register).click();
    await readNotice(register, 'New items added');
    const { notes, lines, discount_total } = await now();
    // Half the price of the new line, and nothing off the one that was there: an item at 20,000
    // gives a discount_total of 10,000.
    assert.deepEqual([notes, discount_total], ['No peanuts', lines[1]!.unit_price / 2]);

    // The lines are on the bill, but the reply is cut. Were they simply sent again as new, 'reply
    // lost' would stand twice in the list below.
    program.sandbox.addFault({ match: 'POST /api/orders/.*/lines$', cut: 'after', times: 1 });
    await extendBill(register, bill.id, 'reply lost');
    await order(register).click();
    await readNotice(register, 'New items added');

    await extendBill(register, bill.id, 'cable out');
    await noNetwork(device, true);
    await order(register).click();
    await notices(register).getByText('saved on this POS').first().waitFor();
    await noNetwork(device, false);
    await online(register).waitFor();
    const added = (await now()).lines.map(({ notes }) => notes);
    // The empty note is the line the bill began with. The others follow once each and in the order
    // they were made.
    assert.deepEqual(added, ['', 'online', 'reply lost', 'cable out']);

    await startTicket(register, 'split off');
    await register.evaluate(() => {
      const { state, ticket } = globalThis.operations;
      // A second line with a note of its own, so that the split has one to take away and one to
      // leave.
      state.cart.push({ ...state.cart[0]!, notes: 'stays' });
      ticket.refreshCart();
    });
    await register.locator('.cashier-ticket-actions [data-action="ticket-note"]').click();
    await register.locator('[data-ticket-operation="split"]').click();
    await register.locator('.ticket-line-choice').first().click();
    program.sandbox.addFault({ match: '^POST /api/orders$', cut: 'after', times: 1 });
    const create = register.locator('#confirm-lines');
    await create.click();
    // The button is enabled again when the first try has failed. Its order already exists at the
    // service, so the second press must find it and not make another.
    await register.waitForFunction(() => !document.querySelector<HTMLButtonElement>('#confirm-lines')!.disabled);
    await create.click();
    await readNotice(register, 'created. Find it in Orders.');
    assert.equal((await ordersWith('split off')).length, 1);
    // The line that was split off leaves the ticket, and the one marked 'stays' remains.
    await eventually(() => register.locator('.ticket-line').count(), 1);
  });

  test('of two windows, one sends a ticket, and the other one is free for the next guest', async () => {
    const first = await openCatalogOf(program, 'hendra');
    const tables = await first.evaluate(() => {
      const { posData } = globalThis.operations.state;
      const taken = posData!.orders.flatMap(({ table_ids = [] }) => table_ids);
      return posData!.tables.filter(({ id, active }) => active && !taken.includes(id)).map(({ id }) => id);
    });
    const sit = (page: Page, table: number) =>
      page.evaluate(id => globalThis.operations.ticket.selectCashierTable(id), table);
    await sit(first, tables[0]!);
    await startTicket(first.mainFrame(), 'sent slowly');
    // The first window's order hangs until letGo, so the second window meets a ticket that is
    // neither placed nor free.
    const letGo = await holdRequests(first, 'POST', /^\/api\/orders$/);
    await order(first.mainFrame()).click();

    // Both windows belong to one browser context and so share its storage, as two tabs of the same
    // browser do.
    const second = await first.context().newPage();
    await exposeOperations(second);
    await second.goto(`${program.sandbox.browserUrl}/app#pos/catalog`);
    await second.locator('.product-card').first().waitFor();
    await sit(second, tables[0]!);
    await notices(second.mainFrame()).getByText('still being sent in another window').waitFor();
    // count does not wait. The notice before it shows that the window has dealt with the table, so
    // 0 is its answer and not a page still loading.
    assert.equal(await second.locator('.ticket-line').count(), 0);
    letGo();
    await notices(first.mainFrame()).getByText('is now occupied').waitFor();
    assert.equal((await ordersWith('sent slowly')).length, 1);

    await sit(first, tables[1]!);
    await startTicket(first.mainFrame(), 'in both');
    await first.locator('[data-action="new-ticket"]').click();
    await notices(first.mainFrame()).getByText('Unplaced ticket saved').waitFor();
    // Opens the same saved ticket in both windows, so the second one holds a copy that goes stale
    // when the first one orders.
    for (const page of [second, first]) {
      await sit(page, tables[1]!);
      await page.locator('.ticket-line').waitFor();
    }
    await order(first.mainFrame()).click();
    await eventually(async () => (await ordersWith('in both')).length, 1);
    // The saved ticket must be gone from the shared storage before the second window acts on its
    // copy.
    await eventually(() => first.evaluate(() => globalThis.operations.ticket.cashierSavedDrafts()), []);
    // The dialog blocks the page, so it has to be accepted while the click below is still running.
    // Awaiting the click first would hang.
    const question = second.waitForEvent('dialog').then(async dialog => {
      await dialog.accept();
      return dialog.message();
    });
    await second.locator('[data-action="new-ticket"]').click();
    assert.match(await question, /ordered or discarded in another window/);
    await second.locator('.ticket-line').waitFor({ state: 'detached' });
    // Closes both windows, since they live in this one context.
    await first.context().close();
  });
});
