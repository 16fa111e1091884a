/*
 * Runs two registers, a tablet and a browser, against one program and checks that orders, kitchen
 * tickets and prices stay single and equal across both. The first two tests approve guests'
 * requests under a race and under a lost reply, then compare the made order with the kitchen jobs
 * listed by both registers together. The last one times two lines of one bill and follows their
 * price from the dialog to the receipt and back to the bill. The registers are opened once and
 * shared, so the tests run on what the earlier ones left open.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { newOrders } from './guests';
import { holdRequests, useProgram } from './program';
import { answerRequest, askService, openCatalogOf, openRegister, serviceRows } from './register';

type Register = Frame | Page;

describe("customers' orders and timed items", () => {
  const program = useProgram({ quiet: false });
  let tablet: Frame;
  let browser: Page;

  before(async () => {
    tablet = (await openRegister(program, 'sari')).register;
    browser = await openCatalogOf(program, 'hendra');
    // The helper goTo is declared further down, which works because this hook runs after the whole
    // describe body has been evaluated.
    for (const register of [tablet, browser]) await goTo(register, 'messages');
  });

  const goTo = (register: Register, view: string) =>
    register.evaluate(view => {
      location.hash = `#pos/${view}`;
    }, view);
  const request = (register: Register, guest: string) => register.locator('.qr-request', { hasText: guest });
  const approve = (register: Register, guest: string) => answerRequest(register, guest, 'approved');
  const ordersWith = async (dish: string) =>
    (await newOrders(program)).filter(({ lines }) => lines.some(({ item_name }) => item_name === dish));
  /** Each line of an order once for every kitchen ticket that it is on, on any register. */
  const cooked = async (orderId: number) => {
    // Both registers' print lists are joined, so a ticket printed by each of them shows up as a
    // doubled line id.
    const lists = [tablet, browser].map(register =>
      register.evaluate(
        id =>
          globalThis
            .NalvoPrint!.list()
            .filter(job => job.type === 'kitchen' && job.orderId === id)
            .flatMap(({ lineIds }) => lineIds),
        orderId,
      ),
    );
    return (await Promise.all(lists)).flat().sort();
  };
  const cookedOnce = async ({ id, lines }: Order) => {
    // The first ticket may come a moment after the approval, so this waits for it and then reads
    // the lists anew.
    while (!(await cooked(id)).length) await new Promise(done => setTimeout(done, 50));
    assert.deepEqual(await cooked(id), lines.map(line => line.id).sort());
  };

  test('two registers approve the same order: it is made and cooked once', async () => {
    await request(tablet, 'Laras').waitFor();
    // The hold has to be in place before the browser approves, so that its approval is sent first
    // but reaches the service after the tablet's.
    const letGo = await holdRequests(browser, 'PATCH', /qr-approvals/);
    await approve(browser, 'Laras');
    await approve(tablet, 'Laras');
    // The order is shown where it was approved.
    await tablet.locator('#close-order').click();
    letGo();
    await browser.getByText('Somebody has answered this request already.').waitFor();
    await request(browser, 'Laras').waitFor({ state: 'detached' });
    const made = await ordersWith('Pisang Goreng Madu');
    assert.deepEqual(
      made.map(({ table_name, lines }) => [table_name, lines.every(({ line_total }) => line_total > 0)]),
      [['T2', true]],
    );
    await cookedOnce(made[0]!);
  });

  test('an approval whose reply is lost is cooked all the same, once', async () => {
    // The service carries the approval out and its reply is cut, so the register has to find out
    // by other means that there is something to cook.
    program.sandbox.addFault({ match: '^PATCH /api/qr-approvals/', cut: 'after', times: 1 });
    await approve(browser, 'Bagas');
    await browser.locator('.approval-doubt').getByRole('button', { name: 'OK' }).click();
    const made = await ordersWith('Nasi Goreng Kampung');
    assert.equal(made.length, 1);
    await cookedOnce(made[0]!);
  });

  test('an hour and a minute in the meeting room cost the same in the dialog, on the bill and on the receipt', async () => {
    const items = await serviceRows<{ id: number; is_time_item?: boolean }>(program, '/api/resources/items');
    const room = { item_id: items.find(item => item.is_time_item)!.id, quantity: 1 };
    const tables = await serviceRows<{ id: number; name: string }>(program, '/api/resources/tables');
    const table_id = tables.find(({ name }) => name === 'A4')!.id;
    // The same item stands on two separate lines, so that each gets a timer and a way of charging
    // of its own.
    const bill = { store_id: 1, channel: 'dine_in', table_id, sales_type_id: 1, lines: [room, room] };
    const { id } = await askService<Order>(program, 'POST', '/api/orders', bill);
    const pay = () =>
      browser.evaluate(async id => {
        const { api, checkout } = globalThis.operations;
        await checkout.openPayment((await api<{ data: Order }>(`/api/orders/${id}`)).data);
      }, id);
    const card = (place: number) => browser.locator('.timed-item').nth(place);

    await browser.evaluate(id => globalThis.NalvoPosOperations!.timers(id), id);
    await card(1).locator('[value="block"]').check();
    await card(1).getByRole('button', { name: 'Start now' }).click();
    await card(1).getByText('Running').waitFor();
    await card(0).getByRole('button', { name: 'Start now' }).click();
    await card(0).getByText('Running').waitFor();
    await browser.click('.modal-cancel');
    // Opening the payment while both timers run brings the timed items up again, now with the
    // means to finish them.
    await pay();
    for (const place of [0, 1]) {
      await card(place).getByRole('button', { name: 'Finish session' }).click();
      await card(place).getByRole('button', { name: 'Correct start / end' }).click();
      const end = await browser.inputValue('[name="ended_time"]');
      // The field holds a local time without a zone. Reading it as UTC and writing it as UTC again
      // keeps the machine's own zone out of the sum: 00:30 becomes 23:29 of the day before.
      const start = new Date(Date.parse(`${end}Z`) - 61 * 60_000).toISOString().slice(0, 16);
      // A start equal to the end is tried first and must be refused, and the form must stay open
      // for the right one.
      await browser.fill('[name="started_time"]', end);
      await browser.fill('[name="reason"]', 'Tamu datang lebih awal');
      await Promise.all([
        browser.getByText('The end must be after the start.').waitFor(),
        browser.click('[form="timed-correction"]'),
      ]);
      await browser.fill('[name="started_time"]', start);
      await browser.click('[form="timed-correction"]');
      // By the minute, 61 minutes at Rp1.250 make Rp76.250, while the line set to a block costs
      // Rp150.000 for the same time.
      await card(place)
        .getByText(place ? 'Rp150.000' : 'Rp76.250')
        .waitFor();
    }
    const { order } = await askService<{ order: Order }>(program, 'GET', `/api/orders/${id}/receipt`);
    assert.deepEqual(
      order.lines.map(({ line_total }) => line_total),
      [76_250, 150_000],
    );
    await browser.click('.modal-cancel');
    await pay();
    await browser.locator('.bill-ticket-lines').getByText('Rp76.250').waitFor();
  });
});
