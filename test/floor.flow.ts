/*
 * Follows bills on the floor from the first order to the cancellation, and checks which changes
 * reach the kitchen's printers and how registers stay in step. The first test drives one tablet
 * through a whole evening and keeps count of the papers as it goes. The nested group puts a
 * browser beside that tablet, for two registers changing one bill and for printing from browser
 * windows. Its tests build on each other: the first closes the tablet, and later ones use the
 * browser page alone.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Item, Order, Table } from '../src/shared/records';
import { type Tablet, useProgram } from './program';
import { allPapers, askService, openCatalogOf, openRegister, serviceRows } from './register';

describe('the floor', () => {
  const program = useProgram();
  let tablet: Tablet;
  before(async () => {
    tablet = await openRegister(program, 'hendra');
  });
  // The name has to match in full, so 'A1' doesn't also find a table such as 'A10'.
  const table = (register: Frame, name: string) =>
    register.locator('.floor-table', { has: register.locator(`strong:text-is("${name}")`) });

  /** Where the kitchen's tickets came out since there were `before` of them. */
  const newPapers = async (before: number) => (await allPapers(tablet, before + 1)).reverse().slice(before).sort();

  /** Puts products on the ticket and places it. */
  async function order(register: Frame, ...names: string[]): Promise<void> {
    // The products must be on the screen first, as a sign that the table's ticket is ready to take
    // them.
    await register.locator('.product-card').first().waitFor();
    await register.evaluate(wanted => {
      const { state, ticket } = globalThis.operations;
      // Lines follow the order of the catalogue, not of the names given, and a name given twice
      // still makes one line. Each line has a quantity of 2.
      for (const { id, name, sell_price } of state.posData!.items.filter(item => wanted.includes(item.name)))
        state.cart.push({ item_id: id, name, quantity: 2, unitPrice: sell_price });
      ticket.refreshCart();
    }, names);
    // The message differs between a new order and one added to a bill, so either wording will do.
    await register.click('#review-order');
    await register
      .locator('#toast-stack')
      .getByText(/placed|added to|occupied/)
      .first()
      .waitFor();
    await register.click('.rail-tool[href="#pos/tables"]');
  }

  /** Guests whom another register has seated and served. */
  async function placeBill(tableName: string, ...names: string[]): Promise<void> {
    // The order goes straight to the service, so a register learns of it as it would of another
    // register's. Names are looked up for their ids; an unknown table ends in an error.
    const tables = await serviceRows<Table>(program, '/api/resources/tables');
    const items = await serviceRows<Item>(program, '/api/resources/items');
    await askService(program, 'POST', '/api/orders', {
      store_id: 1,
      channel: 'dine_in',
      sales_type_id: 1,
      table_id: tables.find(({ name }) => name === tableName)!.id,
      lines: items.filter(({ name }) => names.includes(name)).map(({ id }) => ({ item_id: id, quantity: 1 })),
    });
  }

  /** From the table through its ticket to the bill at the side of the floor. */
  async function openBill(register: Frame, name: string): Promise<void> {
    await table(register, name).click();
    await register.click('.existing-order [data-pos-table-order]');
    await register.locator('.bill-panel').waitFor();
  }

  async function operate(register: Frame, operation: string): Promise<void> {
    await register.click('[data-table-order-operations]');
    await register.click(`[data-table-order-operation="${operation}"]`);
  }

  // Messages don't stay for good, so most callers start this wait together with the press that
  // causes the message.
  const said = (register: Frame, text: string | RegExp) => register.locator('#toast-stack').getByText(text).waitFor();

  test('guests sit down, order, join others, move and change their mind, and the kitchen hears of it', async () => {
    const { register } = tablet;
    await register.click('.rail-tool[href="#pos/tables"]');
    await table(register, 'A1').click();
    await order(register, 'Espresso', 'Tahu Isi');
    // The drink goes to the bar and the dish to the kitchen, which makes two papers. The numbers
    // passed on below continue this count: 2 here, 3 after the Cappuccino, 4 after the cancelled
    // dish.
    assert.deepEqual(await newPapers(0), ['Bar printer', 'Kitchen printer']);
    await table(register, 'A1').click();
    await order(register, 'Cappuccino');
    assert.deepEqual(await newPapers(2), ['Bar printer']);

    await openBill(register, 'A1');
    await operate(register, 'merge');
    // Whichever bill is first in the list will do; the steps after this don't depend on what it
    // holds.
    await register.selectOption('#merge-form select', { index: 0 });
    await register.click('#merge-bills');
    // Some of the demo's guests are members, which doesn't come along.
    const agree = register.locator('[data-answer="yes"]');
    // Either the question or the success message comes first. Waiting for both at once avoids
    // hanging on a question that isn't asked.
    await agree.or(register.locator('#toast-stack').getByText('merged into')).first().waitFor();
    if (await agree.isVisible()) await agree.click();
    await said(register, 'merged into');

    await operate(register, 'change');
    await register.selectOption('#bill-change-form [name="table_id"]', { label: 'B1' });
    await Promise.all([said(register, 'updated.'), register.click('#save-bill-change')]);
    // Both conditions must hold for the same element: the bill has moved to B1 and is still the
    // one selected.
    await table(register, 'B1').and(register.locator('.selected')).waitFor();
    // Still the three papers from before: neither the merge nor the move sends anything to the
    // printers.
    assert.equal((await allPapers(tablet, 3)).length, 3);

    await operate(register, 'return');
    await register.locator('.bill-choice .choice', { hasText: 'Tahu Isi' }).first().click();
    await register.click('#return-items');
    await Promise.all([said(register, 'Selected items cancelled.'), register.click('#confirm-reason')]);
    // Only the dish was cancelled, so the bar hears nothing.
    assert.deepEqual(await newPapers(3), ['Kitchen printer']);

    await Promise.all([said(register, 'Printing all order items.'), operate(register, 'fire')]);
    // How many papers this makes depends on the bill that was merged in, so the number is read
    // here and used as the base for the checks that follow.
    const fired = (await allPapers(tablet, 5)).length;

    await operate(register, 'split');
    await register.locator('.split-ticket [type="checkbox"]').nth(1).check();
    await Promise.all([said(register, /Separate bill .* created/), register.click('.split-ticket [type="submit"]')]);
    // The new bill is paid next, unless its guests stay.
    await register.locator('#payment-form').waitFor();
    // Splitting changes who pays, not what is cooked, so no paper may be added.
    assert.equal((await allPapers(tablet, fired)).length, fired);

    await register.locator('.rail-tool[href="#pos/orders"]').last().click();
    await register.locator('.orders-board').waitFor();
    await register.locator('.rail-tool[href="#pos/tables"]').last().click();
    await register.locator('.floor-table').first().waitFor();
    // Whoever leaves the floor has put the bill away.
    assert.equal(await register.locator('.bill-panel').count(), 0);
    await openBill(register, 'B1');
    await operate(register, 'cancel');
    await register.click('#confirm-cancellation');
    for (const digit of '1945') await register.click(`[data-pin-key="${digit}"]`);
    await Promise.all([said(register, /Order cancelled/), register.click('.admin-pin [type="submit"]')]);
    // A cancelled order does concern the kitchen: at least one more paper than after the reprint
    // has to come out.
    await allPapers(tablet, fired + 1);
  });

  describe('with a browser beside the tablet', () => {
    let page: Page;
    before(async () => {
      page = await openCatalogOf(program, 'sari');
    });

    test('two registers that change one bill do not overwrite each other', async () => {
      const { register } = tablet;
      await register.click('.rail-tool[href="#pos/tables"]');
      await openBill(register, 'T1');
      // Taken from the tablet's own state, so that the browser changes the very bill that the
      // dialog has open.
      const { id, lines } = await register.evaluate(() => globalThis.operations.state.cashierTableOrder!);
      // The dialog shows the bill as it was when it opened.
      await operate(register, 'change');
      await register.locator('#bill-change-form').waitFor();
      // This lands between opening the dialog and saving it, which leaves the tablet with an
      // outdated bill. The ids are passed in because the function runs in the page.
      await page.evaluate(
        ([bill, line]) =>
          globalThis.operations.api(`/api/orders/${bill}/lines`, {
            method: 'PATCH',
            body: JSON.stringify({ lines: [{ id: line, quantity: 7 }] }),
          }),
        [id, lines[0]!.id] as const,
      );
      // 9 is the value to look for later: if it reaches the service, the outdated dialog has won.
      await register.fill('#bill-change-form [name="guest_count"]', '9');
      await Promise.all([
        said(register, 'This bill changed on another register.'),
        register.click('#save-bill-change'),
      ]);
      await said(register, 'up to date again');
      await register.click('#cancel-bill-change');
      // The other register's quantity has to appear on the tablet too, not just survive at the
      // service.
      await register.locator('.bill-line', { hasText: '× 7' }).waitFor();
      const now = await askService<Order>(program, 'GET', `/api/orders/${id}`);
      assert.notEqual(now.guest_count, 9);
      // The tablet is gone from here on, so a test that needs it must come before this one.
      await tablet.device.close();
    });

    test('a browser prints each kitchen change once, from a window of its own, however slow that opens', async () => {
      // The demo's own bills follow the hour of the day: not each has something for both the bar and the kitchen.
      await placeBill('A4', 'Espresso', 'Tahu Isi');
      // Windows that the page opens are gathered here, to be asked later how often each has
      // printed.
      const windows: Page[] = [];
      const context = page.context();
      context.on('page', opened => windows.push(opened));
      // Instead of printing, a window gets one mark in its body per call, which can be counted. A
      // newly loaded document starts without marks.
      await context.addInitScript(() => {
        window.print = () => document.body.append(Object.assign(document.createElement('i'), { className: 'printed' }));
      });
      // Each ticket window takes a second longer to load, so printing has to wait for it.
      await context.route('**/receipt.html*', async route => {
        await page.waitForTimeout(1000);
        await route.continue();
      });
      // Without a LAN the service leaves the kitchen to the register.
      await context.route('**/lines', async route => {
        // The service's real answer is kept and just `kitchen_print` is replaced, which tells the
        // page to print the tickets itself.
        const response = await route.fetch();
        const { data } = (await response.json()) as { data: Order };
        await route.fulfill({ response, json: { data: { ...data, kitchen_print: { mode: 'device' } } } });
      });
      await page.evaluate(() => {
        location.hash = '#pos/tables';
      });
      await table(page.mainFrame(), 'A4').click();
      const oneMoreOfEach = async () => {
        await page.click('[data-edit-placed-order]');
        // A4 has one line for the bar and one for the kitchen, so raising both should make two
        // tickets.
        for (const row of [0, 1]) await page.locator('.placed-item').nth(row).getByLabel('Increase quantity').click();
        await page.click('#save-placed-items');
      };
      const printedOnce = async () => {
        // The mark is an empty element and so not visible; being attached is enough.
        for (const opened of windows) await opened.locator('.printed').first().waitFor({ state: 'attached' });
        // Another second gives a wrongly repeated print time to leave its mark.
        await page.waitForTimeout(1000);
        // Two entries of 1 mean two windows, with one print in each.
        assert.deepEqual(await Promise.all(windows.map(opened => opened.locator('.printed').count())), [1, 1]);
      };
      await oneMoreOfEach();
      // The test hears of a window later than the page that opens it.
      while (windows.length < 2) await context.waitForEvent('page');
      await printedOnce();

      // The next change finds the windows open, with the last one's tickets in them.
      await Promise.all([...windows.map(opened => opened.waitForEvent('framenavigated')), oneMoreOfEach()]);
      await printedOnce();
    });

    test('Back leads to the tables, not to the menu of guests whose bill was put away', async () => {
      await page.evaluate(() => {
        location.hash = '#pos/tables';
      });
      // T1 still has the bill from the test with two registers, so its existing order is shown
      // instead of an empty ticket.
      await table(page.mainFrame(), 'T1').click();
      await page.locator('.existing-order').waitFor();
      await page.click('.rail-tool[href="#pos/orders"]');
      await page.locator('.orders-board').waitFor();
      // The step before the orders was T1's ticket, and its bill is no longer open. Going back
      // must therefore end at the tables' address.
      await page.goBack();
      await table(page.mainFrame(), 'T1').waitFor();
      assert.match(page.url(), /#pos\/tables$/);
    });
  });
});
