/*
 * These tests take bills through the payment screen: cash with a tip, splits, discounts, a voucher
 * and fees. Bills are placed at the service from within one shared, logged-in page, opened in its
 * checkout and paid with its keys, and the service is then asked what it has recorded. The last
 * test splits a bill on a second register without a network and compares its answer with what the
 * service holds afterwards.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Order, SplitBills } from '../src/shared/records';
import { useProgram } from './program';
import { exposeOperations, openRegister } from './register';

const TABLET = { viewport: { width: 1280, height: 800 }, isMobile: true, hasTouch: true };

describe('the checkout', () => {
  const program = useProgram();

  let page: Page;
  before(async () => {
    page = await program.window(TABLET);
    // This comes before the first navigation, as the tests rely on `globalThis.operations` in the
    // page that is loaded then.
    await exposeOperations(page);
    const data = { email: 'sari@kopinusantara.example', password: 'kopi-nusantara' };
    await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    await page.goto(`${program.sandbox.browserUrl}/app#pos`);
    await page.locator('.register-shell').waitFor();
  });

  /** Asks the service as the page does. */
  function ask<Data>(path: string, data?: object): Promise<Data> {
    return page.evaluate(
      async ([path, body]) => {
        const reply = await fetch(path, body ? { method: 'POST', body } : {});
        return (await reply.json()).data;
      },
      [path, data && JSON.stringify(data)] as const,
    );
  }
  /** Two pieces of one product and three of another. */
  async function placeBill(more = {}): Promise<Order> {
    const line = (item_id: number, quantity: number) => ({
      item_id,
      combo_id: null,
      quantity,
      variant_ids: [],
      toppings: [],
    });
    // Five pieces in two lines, which the splits below count on. `more` is spread last and can
    // replace any of these fields.
    const lines = [line(1, 2), line(2, 3)];
    return ask('/api/orders', { store_id: 1, channel: 'dine_in', sales_type_id: 1, lines, ...more });
  }
  async function openBill(): Promise<Order> {
    const bill = await placeBill();
    await pay(bill.id);
    return bill;
  }
  // This only opens the payment screen; the money is taken by `key('pay')`. The order is fetched
  // anew each time, so a bill that has been split meanwhile opens with what is left of it.
  async function pay(id: number): Promise<void> {
    await page.evaluate(async id => {
      const { api, checkout } = globalThis.operations;
      await checkout.openPayment((await api<{ data: Order }>(`/api/orders/${id}`)).data);
    }, id);
    await page.locator('.checkout-reference-screen').waitFor();
  }
  /** On a busy machine a press right behind another can get lost: each digit is seen before the next one. */
  async function key(...names: string[]): Promise<void> {
    for (const name of names) {
      const received = page.locator('[data-tender="received-amount"]');
      // For digits the amount shown is remembered, and after the press the wait lasts until it
      // reads differently. A digit that leaves the amount as it was would therefore wait in vain.
      // Other keys, such as `pay`, are not waited for.
      const before = /^\d+$/.test(name) && (await received.innerText());
      await page.click(`[data-checkout-key="${name}"]`);
      if (before) await received.and(page.locator(`:not(:text-is("${before}"))`)).waitFor();
    }
  }
  const paid = () => page.locator('#payment-form').waitFor({ state: 'detached' });

  test('a cash sale is two taps from the payment screen, and change can stay as a tip', async () => {
    const { id } = await openBill();
    await page.click('[data-method-key="cash"]');
    // No amount is typed: cash without one counts as the exact sum.
    await key('pay');
    await paid();
    assert.equal((await ask<Order>(`/api/orders/${id}`)).status, 'completed');

    const bill = await openBill();
    await page.click('[data-method-key="cash"]');
    // The display goes 5, 500, 50000, 500000.
    await key('5', '00', '00', '0');
    await page.click('text=Keep the change as tip');
    await key('pay');
    await paid();
    const { payments, grand_total } = await ask<Order>(`/api/orders/${bill.id}`);
    // For a bill of 120.000 the tip would be 380.000. Nothing is given back, and the order's total
    // grows by the tip to the full 500.000.
    const tip = 500_000 - bill.grand_total;
    assert.deepEqual([payments[0]!.cash_tip_amount, payments[0]!.change_amount, grand_total], [tip, 0, 500_000]);
  });

  test('a bill is split in three, and each part is paid in its own way', async () => {
    const bill = await openBill();
    const bills = [bill.id];
    const takeOne = async (line: number) => {
      await page.click('[data-checkout-action="split"]');
      const row = page.locator('.split-lines li').nth(line);
      await row.locator('[data-split-minus]').click();
      // The wait for the reply begins before the press that sends the request, or a quick reply
      // could be missed.
      const reply = page.waitForResponse(`**/api/orders/*/split`);
      await page.click('.split-ticket [type="submit"]');
      const { separated } = ((await (await reply).json()) as { data: SplitBills }).data;
      bills.push(separated.id);
      // After a split the screen goes on with the separated bill, so the payment that follows is
      // for that one. The source has to be opened again with `pay`.
      await page.locator(`.checkout-ticket :text("${separated.order_number}")`).waitFor();
    };
    await takeOne(1);
    assert.equal(await page.locator('.bill-ticket-lines li').count(), 1);
    await page.click('[data-method-key="qris"]');
    await key('pay');
    await paid();

    await pay(bill.id);
    await takeOne(0);
    await page.click('[data-method-key="transfer"]');
    await key('pay');
    await paid();
    await pay(bill.id);
    await page.click('[data-method-key="cash"]');
    await key('pay');
    await paid();

    const parts = await Promise.all(bills.map(id => ask<Order>(`/api/orders/${id}`)));
    // `bills` holds the source first and then the two parts in the order they were split off, and
    // the source is paid last, in cash.
    assert.deepEqual(
      parts.map(({ status, payments }) => `${status} ${payments[0]!.method}`),
      ['completed cash', 'completed qris', 'completed transfer'],
    );
    // However the bill was divided, the three parts together must still hold the five pieces it
    // began with.
    const pieces = parts.flatMap(({ lines }) => lines.map(({ quantity }) => quantity));
    assert.equal(
      pieces.reduce((sum, quantity) => sum + quantity, 0),
      5,
    );
  });

  test('a bill gets a percentage off, then an amount; an overlay left alone changes nothing', async () => {
    const bill = await openBill();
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
    const current = () => ask<Order>(`/api/orders/${bill.id}`);
    const { update_time } = await current();

    // A value is typed and then left with Escape. The bill on the screen must be the same, and an
    // unchanged `update_time` shows that the service has not written anything either.
    await page.click('[data-checkout-action="whole-discount"]');
    await keys('50');
    await page.keyboard.press('Escape');
    await page.locator('.checkout-reference-modal').waitFor({ state: 'detached' });
    assert.deepEqual([await rows(), (await current()).update_time], [before, update_time]);

    await discount('percentage', '10');
    assert.equal((await current()).discount_total, bill.subtotal / 10);
    // The second discount takes the place of the first: 5000 is left, not 5000 on top of the ten
    // percent.
    await discount('fixed', '5000');
    const { discount_total, grand_total } = await current();
    assert.equal(discount_total, 5000);
    await page.click('[data-method-key="cash"]');
    await key('pay');
    await paid();
    assert.equal((await current()).paid_total, grand_total);
  });

  test('fees are tried out first, and the bill then costs what was shown', async () => {
    const bill = await openBill();
    await page.click('[data-checkout-action="voucher"]');
    await page.click('.checkout-adjust-confirm');
    await page.locator('.checkout-reference-bill :text("Voucher Hadiah")').waitFor();
    await page.click('[data-checkout-action="fees"]');
    await page.click('[data-waive]');
    await page.click('[data-tab="custom"]');
    await page.click('[data-adjust-preset="15"]');
    // The total is read in the overlay while the fees are only being tried, and compared with the
    // bill's total once they are confirmed.
    const shown = await page.innerText('[data-total]');
    await page.click('.checkout-adjust-confirm');
    await page.locator('.checkout-reference-bill :text("Extra Fee (15%)")').waitFor();
    assert.equal(await page.innerText('.checkout-reference-bill .total dd'), shown);
    const { discount_total, fees } = await ask<Order>(`/api/orders/${bill.id}`);
    assert.deepEqual([discount_total, fees.map(({ fee_name }) => fee_name)], [50_000, ['Extra Fee', 'PB1 10%']]);
  });

  test('a bill is split without a network, and the service comes to the same two bills', async () => {
    // Whether promotions apply is for the service to say.
    const bill = await placeBill({ promotion_disabled: true });
    const { device, register: tablet } = await openRegister(program, 'hendra');
    // The register goes offline only after the bill has been placed, so everything from here until
    // the box is unchecked has to be answered on the device.
    await device.locator('#no-network').check();
    const body = {
      expected_update_time: bill.update_time,
      channel: 'pickup',
      sales_type_id: 2,
      table_id: null,
      lines: [{ id: bill.lines[1]!.id, quantity: 2 }],
    };
    const split = await tablet.evaluate(
      async ([url, body]) => {
        const reply = await globalThis.operations.api<{ data: SplitBills }>(url, { method: 'POST', body });
        return reply.data;
      },
      [`/api/orders/${bill.id}/split`, JSON.stringify(body)] as const,
    );
    // A negative id marks a bill that the device has made itself, which shows that the answer did
    // not come from the service.
    assert.ok(split.separated.id < 0);

    await device.locator('#no-network').uncheck();
    // The service may be asked only when the register is back online, as the split reaches it from
    // there.
    await tablet.locator('.rail-open').waitFor();
    const orders = await ask<Order[]>('/api/orders?flow=open&store_id=1');
    const pieces = ({ lines }: Order) => lines.map(({ quantity }) => quantity);
    const source = orders.find(({ id }) => id === bill.id)!;
    // The new bill is found by its note, because the service gives it an id other than the
    // negative one the device used.
    const separated = orders.find(({ notes }) => notes === `Split from ${bill.order_number}`)!;
    assert.deepEqual([pieces(source), pieces(separated)], [[2, 1], [2]]);
    const totals = [source, separated].map(({ grand_total }) => grand_total);
    assert.deepEqual(
      [split.source, split.separated].map(({ grand_total }) => grand_total),
      totals,
    );
    // It may stand on papers.
    assert.equal(separated.local_order_number, split.separated.order_number);
  });
});
