/*
 * These tests work a register in a browser and hold what it shows against what the service
 * answers. The first two go through the cashier's own views and switch between them by the address
 * hash, so the page is not loaded again in between. The last one places and pays its orders
 * directly at the service and opens a window only to read the report. Expected figures are either
 * fixed amounts or sums worked out here from the service's rows.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import { idr } from '../src/shared/money/rupiah';
import type { BookkeepingLedger, Combo, Item, Member, Order, Store } from '../src/shared/records';
import { businessDate } from '../src/shared/time/business-date';
import { eventually, useProgram } from './program';
import { askService, openCatalogOf, openRegister, searchProducts, serviceRows } from './register';

describe("the rest of the cashier's day", () => {
  const program = useProgram();

  // Changing only the hash keeps the loaded page and its state, such as the ticket and the running
  // shift. The selector has to be one that the view being left does not match, or the wait ends
  // before the new view is drawn.
  async function show(register: Page | Frame, view: string, selector: string): Promise<void> {
    await register.evaluate(address => {
      location.hash = address;
    }, `#pos/${view}`);
    await register.locator(selector).first().waitFor();
  }

  /** Orders one of an item, and answers what the register says when it is refused. */
  const orderOne = (register: Frame, id: number) =>
    register.evaluate(async item_id => {
      // The function runs inside the page, so it sees nothing of this module except the id that is
      // handed over. The item must be in the register's loaded data, otherwise the destructuring
      // below throws.
      const { state, ticket } = globalThis.operations;
      state.cashierProfile!.print_rules.auto_kitchen_ticket_after_approval = false;
      const { name, sell_price } = state.posData!.items.find(item => item.id === item_id)!;
      // The line goes straight into the cart, past the product cards, so a card that is disabled
      // cannot stop the order. The ticket has to be refreshed before it is submitted, because the
      // push alone tells nobody of the new line.
      state.cart.push({ item_id, name, quantity: 1, unitPrice: sell_price });
      ticket.refreshCart();
      await ticket.submitOrder();
    }, id);

  test('a dish with two left is sold twice, and then it is off everywhere until its limit is raised', async () => {
    const { register } = await openRegister(program, 'bagus');
    const coffee = (await serviceRows<Item>(program, '/api/resources/items')).find(
      ({ name }) => name === 'Es Kopi Susu Nusantara',
    )!;
    const combos = await serviceRows<Combo>(program, '/api/resources/combos');
    const combo = combos.find(({ name }) => name === 'Paket Ngopi Sore')!;
    // The limit is set through the register's own `api` helper, within its session. Both numbers
    // travel as one argument, since `evaluate` hands over a single value.
    const limit = (remaining: number) =>
      register.evaluate(
        async ([id, left]) => {
          const body = JSON.stringify({ remaining: left });
          await globalThis.operations.api(`/api/sale-quantity-limits/items/${id}`, { method: 'PUT', body });
        },
        [coffee.id, remaining] as const,
      );
    await limit(2);
    // Two orders of one piece each use up the limit of 2. The second begins only after the first
    // submission has been awaited.
    for (const _sale of [1, 2]) {
      await show(register, 'catalog', '.product-card');
      await orderOne(register, coffee.id);
    }

    await show(register, 'sold-out', '.sold-out-view');
    await register.locator('.sold-out-list').getByText(coffee.name).waitFor();
    const card = register.locator(`[data-add-item="${coffee.id}"]`);
    const comboCard = register.locator(`[data-add-combo="${combo.id}"]`);
    await show(register, 'catalog', '.product-card');
    await searchProducts(register, 'Nusantara');
    // `and` matches an element only if both locators do, so it is this very card that must be
    // marked, not just some card in the grid.
    await card.and(register.locator('.sold-out')).waitFor();
    await searchProducts(register, combo.name);
    // Only the coffee was limited, yet the combo has to be marked too.
    await comboCard.and(register.locator('.sold-out')).waitFor();

    await show(register, 'sold-out', '.sold-out-view');
    await register.locator('.sold-out-list').getByText(coffee.name).click();
    await register.fill('#availability-form [name="remaining"]', '12');
    await register.getByRole('button', { name: 'Confirm' }).click();
    // The dish has to leave the list before the catalog is looked at, which shows that the new
    // limit of 12 has reached the register.
    await register.locator('.sold-out-list').getByText(coffee.name).waitFor({ state: 'detached' });
    await show(register, 'catalog', '.product-card');
    await searchProducts(register, combo.name);
    // This waits for a combo card that is there without the mark. Waiting for the marked card to
    // vanish would also succeed on a grid that is still empty.
    await comboCard.and(register.locator(':not(.sold-out)')).waitFor();
  });

  test('an expense whose reply gets lost stands in the book once, and the running shift expects less', async () => {
    const register = await openCatalogOf(program, 'sari');
    await show(register, 'shift', '[data-shift-cash-start]');
    // The amount is entered on the keypad, one press per digit: six presses make 100000, shown as
    // Rp100.000.
    for (const digit of '100000') await register.locator(`[data-shift-cash-key="${digit}"]`).click();
    await register.locator('[data-shift-cash-start]').click();
    const expected = register.locator('.drawer-cash > div', { hasText: 'Estimated cash' }).locator('dd').first();
    await expected.getByText('Rp100.000').waitFor();

    await show(register, 'bookkeeping', '.ledger-form');
    const form = register.locator('.ledger-form');
    // Each call ends only when an entry with its memo is listed, so the memos must differ, and the
    // second expense starts from a form that has finished with the first.
    const record = async (digits: string, method: string, memo: string) => {
      for (const digit of digits) await form.locator(`[data-rupiah-key="${digit}"]`).click();
      await form.locator('[name="payment_method_key"]').selectOption(method);
      await form.locator('[name="account"]').selectOption('miscellaneous');
      await form.locator('[name="payer_name"]').fill('Toko Gas');
      await form.locator('[name="memo"]').fill(memo);
      await form.getByRole('button', { name: 'Confirm' }).click();
      await register.locator('.ledger-entry', { hasText: memo }).waitFor();
    };
    // With `times: 1` the fault meets the first expense only; the second goes through undisturbed.
    // It must be set before the first one is confirmed.
    program.sandbox.addFault({ match: '^POST /api/pos/bookkeeping/entries$', cut: 'after', times: 1 });
    await record('25000', 'cash', 'Gas darurat');
    await record('40000', 'transfer', 'Air galon');

    const ledger = (await serviceRows(program, '/api/pos/bookkeeping')) as unknown as BookkeepingLedger;
    // None would mean that the expense was lost with its reply, two that sending it again booked
    // it twice.
    assert.equal(ledger.entries.filter(({ memo }) => memo === 'Gas darurat').length, 1);
    await show(register, 'shift', '[data-shift-cash-end]');
    // 100.000 less the 25.000 paid in cash leaves 75.000. The 40.000 went by transfer and must not
    // touch the drawer; if it did, 35.000 would stand here.
    await expected.getByText('Rp75.000').waitFor();
  });

  test("the day's sales report is the sum of what was ordered and paid", async () => {
    const ask = (path: string, body: object) => askService<Order>(program, 'POST', path, body);
    const [dish] = await serviceRows<Item>(program, '/api/resources/items');
    const lines = [{ item_id: dish!.id, quantity: 2 }];
    const place = () => ask('/api/orders', { store_id: 1, channel: 'pickup', lines });
    // The awaits inside the array run one after the other, so the three orders are placed in this
    // order and not at once.
    const [cancelled, halfPaid, withPoints] = [await place(), await place(), await place()];
    const pay = (order: Order, body: object) => ask(`/api/orders/${order.id}/payments`, body);
    await ask(`/api/orders/${cancelled.id}/cancel-with-approval`, { pin: '1945', reason: 'Tamu pergi' });
    await pay(halfPaid, { method_key: 'cash', amount: Math.round(halfPaid.grand_total / 2) });
    const member = (await serviceRows<Member>(program, '/api/resources/members')).find(
      ({ points_balance }) => Number(points_balance) >= 20,
    )!;
    // The points go first with an amount of 0, and the reply says what is still outstanding.
    // Exactly that is then paid by QRIS, so this order ends with nothing open.
    const points = { method_key: 'points', amount: 0, points_used: 20, member_id: member.id };
    const { outstanding } = await pay(withPoints, points);
    await pay(withPoints, { method_key: 'qris', amount: outstanding });

    const register = await program.window({ viewport: { width: 1280, height: 800 }, isMobile: true, hasTouch: true });
    const data = { email: 'ratna@kopinusantara.example', password: 'kopi-nusantara' };
    // `page.request` shares its cookies with the window, so the page opened next is already logged
    // in.
    await register.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    await register.goto(`${program.sandbox.browserUrl}/app#pos/reports`);
    const outlet = register.locator('[data-login-outlet="1"]');
    const figures = register.locator('.sales-figures dd:not(.quiet)');
    // Either the figures or the choice of an outlet comes up. `isVisible` does not wait, so one of
    // the two must be there before it is asked.
    await figures.first().or(outlet).first().waitFor();
    if (await outlet.isVisible()) await outlet.click();
    await show(register, 'reports', '.sales-figures');

    // What is sold after midnight belongs to the evening before.
    const outlets = await serviceRows<Store>(program, '/api/resources/stores');
    // An order's day depends on the store as well as on the time, so the store's own row is passed
    // along. The same function picks the report's date and the orders to add up.
    const dayOf = ({ create_time }: Order) => businessDate(create_time, outlets.find(({ id }) => id === 1)!);
    await register.fill('[data-report-anchor]', dayOf(halfPaid));
    await register.locator('.sales-order', { hasText: halfPaid.order_number }).waitFor();
    const sold = (await serviceRows<Order>(program, '/api/orders')).filter(
      order => dayOf(order) === dayOf(halfPaid) && order.status !== 'cancelled',
    );
    const total = (amounts: number[]) => amounts.reduce((sum, amount) => sum + amount, 0);
    const ordered = total(sold.map(order => order.grand_total));
    const collected = total(sold.flatMap(({ payments }) => payments).map(({ amount }) => amount));
    const open = total(sold.map(order => Number(order.outstanding)));
    // The order must match that of the figures on the page: ordered, collected, open, and the
    // average per order.
    const shown = [ordered, collected, open, ordered / sold.length].map(idr);
    await eventually(() => figures.allTextContents(), shown);
    // What was ordered is more than what was collected and what is open together, as the 20 points
    // settle a part without an amount of money. That part comes to 10.000.
    assert.equal(Math.round(ordered - collected - open), 10_000);
    await register.fill('#sales-report-search', halfPaid.order_number);
    await register.locator('.sales-order', { hasText: halfPaid.order_number }).getByText('outstanding').waitFor();
  });
});
