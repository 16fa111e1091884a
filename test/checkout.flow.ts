import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { buildSync } from 'esbuild';
import type { Page } from 'playwright-core';
import type { Order, SplitBills } from '../src/shared/records';
import { useProgram } from './program';
import { openRegister } from './register';

const TABLET = { viewport: { width: 1280, height: 800 }, isMobile: true, hasTouch: true };

describe('the checkout', () => {
  const program = useProgram();
  const { outputFiles } = buildSync({
    ...{ entryPoints: ['test/payment-double.ts'], bundle: true, write: false, format: 'iife', target: 'chrome84' },
  });
  const body = outputFiles![0]!.text;

  /** A signed-in register; its requests go beside the page. */
  async function register(): Promise<Page> {
    const page = await program.window(TABLET);
    await page.route(
      ({ pathname }) => pathname === '/app.js',
      route => route.fulfill({ body, contentType: 'text/javascript' }),
    );
    const data = { email: 'sari@kopinusantara.example', password: 'kopi-nusantara' };
    await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    await page.goto(`${program.sandbox.browserUrl}/app#pos`);
    await page.locator('.register-shell').waitFor();
    return page;
  }
  async function ask<Data>(page: Page, path: string, data?: object): Promise<Data> {
    const url = program.sandbox.browserUrl + path;
    const reply = await (data ? page.request.post(url, { data }) : page.request.get(url));
    return (await reply.json()).data;
  }
  /** Two pieces of one product and three of another. */
  async function placeBill(page: Page, more = {}): Promise<Order> {
    const line = (item_id: number, quantity: number) => ({
      item_id,
      combo_id: null,
      quantity,
      variant_ids: [],
      toppings: [],
    });
    const lines = [line(1, 2), line(2, 3)];
    return ask(page, '/api/orders', { store_id: 1, channel: 'dine_in', sales_type_id: 1, lines, ...more });
  }
  async function openBill(page: Page): Promise<Order> {
    const bill = await placeBill(page);
    await page.evaluate(id => globalThis.payments.openPayment(id), bill.id);
    return bill;
  }
  const key = (page: Page, ...names: string[]) =>
    names.reduce((before, name) => before.then(() => page.click(`[data-checkout-key="${name}"]`)), Promise.resolve());
  const paid = (page: Page) => page.locator('#payment-form').waitFor({ state: 'detached' });

  test('a cash sale is two taps from the payment screen, and change can stay as a tip', async () => {
    const page = await register();
    const { id } = await openBill(page);
    await page.click('[data-method-key="cash"]');
    await key(page, 'pay');
    await paid(page);
    assert.equal((await ask<Order>(page, `/api/orders/${id}`)).status, 'completed');

    const bill = await openBill(page);
    await page.click('[data-method-key="cash"]');
    await key(page, '5', '00', '00', '0');
    await page.click('text=Keep the change as tip');
    await key(page, 'pay');
    await paid(page);
    const { payments, grand_total } = await ask<Order>(page, `/api/orders/${bill.id}`);
    const tip = 500_000 - bill.grand_total;
    assert.deepEqual([payments[0]!.cash_tip_amount, payments[0]!.change_amount, grand_total], [tip, 0, 500_000]);
  });

  test('a bill is split in three, and each part is paid in its own way', async () => {
    const page = await register();
    const bill = await openBill(page);
    const bills = [bill.id];
    const takeOne = async (line: number) => {
      await page.click('[data-checkout-action="split"]');
      const row = page.locator('.split-lines li').nth(line);
      await row.locator('[data-split-minus]').click();
      const reply = page.waitForResponse(`**/api/orders/*/split`);
      await page.click('.split-ticket [type="submit"]');
      const { separated } = ((await (await reply).json()) as { data: SplitBills }).data;
      bills.push(separated.id);
      await page.locator(`.checkout-ticket :text("${separated.order_number}")`).waitFor();
    };
    await takeOne(1);
    assert.equal(await page.locator('.ticket-lines li').count(), 1);
    await page.click('[data-method-key="qris"]');
    await key(page, 'pay');
    await paid(page);

    await page.evaluate(id => globalThis.payments.openPayment(id), bill.id);
    await takeOne(0);
    await page.click('[data-method-key="transfer"]');
    await key(page, 'pay');
    await paid(page);
    await page.evaluate(id => globalThis.payments.openPayment(id), bill.id);
    await page.click('[data-method-key="cash"]');
    await key(page, 'pay');
    await paid(page);

    const parts = await Promise.all(bills.map(id => ask<Order>(page, `/api/orders/${id}`)));
    assert.deepEqual(
      parts.map(({ status, payments }) => `${status} ${payments[0]!.method}`),
      ['completed cash', 'completed qris', 'completed transfer'],
    );
    const pieces = parts.flatMap(({ lines }) => lines.map(({ quantity }) => quantity));
    assert.equal(
      pieces.reduce((sum, quantity) => sum + quantity, 0),
      5,
    );
  });

  test('a bill gets a percentage off, then an amount; an overlay left alone changes nothing', async () => {
    const page = await register();
    const bill = await openBill(page);
    const rows = () => page.locator('.checkout-reference-bill dl > div').allInnerTexts();
    const before = await rows();
    const keys = async (text: string) => {
      for (const digit of text) await page.click(`[data-adjust-key="${digit}"]`);
    };
    const discount = async (unit: string, value: string) => {
      await page.click('[data-checkout-action="whole-discount"]');
      await page.click(`[data-adjust-unit="${unit}"]`);
      await keys(value);
      await page.selectOption('[name="reason"]', { label: 'Pelanggan tetap' });
      await page.click('.checkout-adjust-confirm');
      await page.locator('.checkout-reference-modal').waitFor({ state: 'detached' });
    };
    const current = () => ask<Order>(page, `/api/orders/${bill.id}`);

    await page.click('[data-checkout-action="whole-discount"]');
    await keys('50');
    await page.keyboard.press('Escape');
    await page.locator('.checkout-reference-modal').waitFor({ state: 'detached' });
    assert.deepEqual([await rows(), (await current()).update_time], [before, bill.update_time]);

    await discount('percentage', '10');
    assert.equal((await current()).discount_total, bill.subtotal / 10);
    await discount('fixed', '5000');
    const { discount_total, grand_total } = await current();
    assert.equal(discount_total, 5000);
    await page.click('[data-method-key="cash"]');
    await key(page, 'pay');
    await paid(page);
    assert.equal((await current()).paid_total, grand_total);
  });

  test('a bill is split without a network, and the service comes to the same two bills', async () => {
    const page = await register();
    // Whether promotions apply is for the service to say.
    const bill = await placeBill(page, { promotion_disabled: true });
    const { device, register: tablet } = await openRegister(program, 'hendra');
    await device.locator('#no-network').check();
    const body = {
      ...{ expected_update_time: bill.update_time, channel: 'pickup', sales_type_id: 2, table_id: null },
      lines: [{ id: bill.lines[1]!.id, quantity: 2 }],
    };
    const split = await tablet.evaluate(
      async ([url, body]) => {
        const reply = await globalThis.operations.api<{ data: SplitBills }>(url, { method: 'POST', body });
        return reply.data;
      },
      [`/api/orders/${bill.id}/split`, JSON.stringify(body)] as const,
    );
    assert.ok(split.separated.id < 0);

    await device.locator('#no-network').uncheck();
    await tablet.locator('.rail-open').waitFor();
    const orders = await ask<Order[]>(page, '/api/orders?flow=open&store_id=1');
    const pieces = ({ lines }: Order) => lines.map(({ quantity }) => quantity);
    const source = orders.find(({ id }) => id === bill.id)!;
    const separated = orders.find(({ notes }) => notes === `Split from ${bill.order_number}`)!;
    assert.deepEqual([pieces(source), pieces(separated)], [[2, 1], [2]]);
    const totals = [source, separated].map(({ grand_total }) => grand_total);
    assert.deepEqual(
      [split.source, split.separated].map(({ grand_total }) => grand_total),
      totals,
    );
  });
});
