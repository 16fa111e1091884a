/*
 * Checks how two tablets and a browser register learn of orders, guest requests and payments made
 * elsewhere, and how such news gets on with what a cashier is doing. Changes are made through the
 * service or the sandbox's controls, then looked for on the registers' screens; held requests and
 * a lost network set the moment at which news and answers meet. The registers are opened once and
 * shared, and are used after their push connection is live. A restarted tablet takes its old place
 * in the shared list, since the helpers read that list when they are called.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import { setTimeout } from 'node:timers/promises';
import type { Frame, Page, Route } from 'playwright-core';
import type { Order, Table } from '../src/shared/records';
import { holdRequests, useProgram } from './program';
import { askService, openCatalogOf, openLocalRegister, openRegister, restart, serviceRows } from './register';

type Register = Page | Frame;

describe('what happens elsewhere', () => {
  const program = useProgram();
  let tablets: Frame[];
  let devices: Page[];
  let browser: Page;

  before(async () => {
    // The awaits inside the array make the tablets open one after the other.
    const opened = [await openRegister(program, 'sari'), await openRegister(program, 'wulan')];
    tablets = opened.map(({ register }) => register);
    devices = opened.map(({ device }) => device);
    browser = await openCatalogOf(program, 'hendra');
    // The helper is declared further down, which works because this hook runs after the whole
    // block has been read.
    for (const register of [...tablets, browser]) await listening(register);
  });

  const listening = (register: Register) =>
    register.waitForFunction(() => globalThis.NalvoOrderPushStatus?.status === 'live');
  const goTo = (register: Register, view: string) =>
    register.evaluate(view => {
      location.hash = `#pos/${view}`;
    }, view);
  const banner = (register: Register, text: string) => register.locator(`.order-push-alert[title*="${text}"]`);
  const control = async (path: string, body: object) => {
    const headers = { 'Content-Type': 'application/json' };
    const reply = await fetch(`${program.sandbox.browserUrl}/sandbox/${path}`, {
      method: 'POST',
      headers,
      body: JSON.stringify(body),
    });
    // A 204 reply has no body, and reading it as JSON would throw. Callers that need the id must
    // use a control that sends one.
    return reply.status === 204 ? undefined : ((await reply.json()) as { data: { id: number } }).data;
  };
  const line = (item_id: number) => ({ item_id, quantity: 1, variant_ids: [], toppings: [] });
  const placeBill = (more = {}): Promise<Order> => {
    // What the caller passes comes last and wins: a channel of "dine_in" replaces "takeaway",
    // while the two lines stay.
    const bill = { store_id: 1, channel: 'takeaway', sales_type_id: 1, lines: [line(1), line(2)], ...more };
    return askService(program, 'POST', '/api/orders', bill);
  };
  const openPayment = (register: Register, id: number) =>
    register.evaluate(async id => {
      const { api, checkout } = globalThis.operations;
      // The bill is read right before the form opens, so the form starts from its current lines
      // and not from a list drawn earlier.
      await checkout.openPayment((await api<{ data: Order }>(`/api/orders/${id}`)).data);
    }, id);
  /** Bills of an order that came out, or may have, on any register. */
  const billsOf = async (orderId: number) => {
    // Counts over all three registers together, since it isn't fixed which of them prints.
    const lists = [...tablets, browser].map(register =>
      register.evaluate(
        id => globalThis.NalvoPrint!.list().filter(({ type, orderId }) => type === 'bill' && orderId === id).length,
        orderId,
      ),
    );
    return (await Promise.all(lists)).reduce((sum, count) => sum + count, 0);
  };

  test("a guest's order is announced everywhere until one register answers, and one bill comes out", async () => {
    const all = [...tablets, browser];
    const request = await control('guest-requests', { table_name: 'A3', guest_name: 'Rani' });
    for (const register of all) await banner(register, 'Rani').waitFor();
    // One register approves the request; the answer names the order that came of it, by which the
    // printed bills are found.
    const { order_id } = await browser.evaluate(async id => {
      const body = JSON.stringify({ status: 'approved' });
      const { api } = globalThis.operations;
      return (await api<{ data: { order_id: number } }>(`/api/qr-approvals/${id}`, { method: 'PATCH', body })).data;
    }, request!.id);
    for (const register of all) await banner(register, 'Rani').waitFor({ state: 'detached' });
    for (;;) if ((await billsOf(order_id)) > 0) break;
    // The restarted tablet looks at its work anew, which must not bring out the bill again. That
    // is why the count is taken a second time, and has to be exactly one.
    tablets[0] = await restart(devices[0]!);
    await listening(tablets[0]!);
    assert.equal(await billsOf(order_id), 1);
  });

  test('an announced order doesn’t cover those of guests that wait', async () => {
    await goTo(browser, 'orders');
    await control('guest-requests', { table_name: 'A3', guest_name: 'Bima' });
    await browser.locator('.qr-inbox-compact > summary', { hasText: '1' }).waitFor();
    const { order_number } = await placeBill();
    await banner(browser, order_number).waitFor();
    // A click needs the element itself to receive the press. An announcement lying over the inbox
    // would hold it up until the five seconds are over, and the test would fail.
    await browser.locator('.qr-inbox-compact > summary').click({ timeout: 5000 });
    await browser.locator('.qr-inbox-panel .qr-request', { hasText: 'Bima' }).getByText('Reject order').click();
    await browser.locator('.qr-request').waitFor({ state: 'detached' });
    await goTo(browser, 'tables');
  });

  test('a bill that grows elsewhere while it is being paid is shown anew, unless the money is already taken', async () => {
    const { id } = await placeBill();
    await openPayment(browser, id);
    await browser.locator('#payment-form').waitFor();
    // Adds a third dish through the service while the form is open, so the sum on the form is out
    // of date.
    await askService(program, 'POST', `/api/orders/${id}/lines`, { lines: [line(3)] });
    await browser.getByText('changed on another register. The latest bill is now shown.').waitFor();
    await browser.locator('#payment-form').waitFor({ state: 'detached' });

    await openPayment(browser, id);
    // Set once the form is open again: the payment sent below stays on its way until letGo is
    // called, which gives the news time to come in between.
    const letGo = await holdRequests(browser, 'POST', /payments$/);
    await browser.click('[data-method-key="cash"]');
    await browser.click('[data-checkout-key="pay"]');
    // The disabled button shows that the payment was pressed; what arrives after this comes while
    // the money is being taken.
    await browser.locator('.confirm-payment:disabled').waitFor({ state: 'attached' });
    const { order_number } = await placeBill();
    await control('guest-requests', { table_name: 'A3', guest_name: 'Candra' });
    // Beside and below its ×, the payment can be pressed.
    await browser.click('[data-checkout-member]', { trial: true, timeout: 5000 });
    assert.ok(await browser.evaluate(coversAnnouncement), 'what answers a press can be read');
    await banner(browser, 'Candra').locator('small').click();
    await banner(browser, 'Candra').waitFor({ state: 'detached' });
    // Neither the news nor putting it away may close a form whose payment is still on its way.
    assert.equal(await browser.locator('#payment-form').count(), 1);
    letGo();
    await browser.locator('#payment-form').waitFor({ state: 'detached' });
    // The order announced during the payment is still there to be seen once the form is gone.
    await banner(browser, order_number).waitFor();
    const paid = await askService<Order>(program, 'GET', `/api/orders/${id}`);
    // Two dishes from the start and one added make three lines, with a single payment.
    assert.deepEqual([paid.lines.length, paid.payments.length, paid.status], [3, 1, 'completed']);
  });

  test('an hour without a network misses nothing', async () => {
    await goTo(browser, 'orders');
    await browser.locator('.orders-view').waitFor();
    // Cuts off the browser register alone. The orders below are sent from the test itself and
    // still reach the service.
    await browser.context().setOffline(true);
    const placed: string[] = [];
    for (let count = 0; count < 6; count++) placed.push((await placeBill()).order_number);
    await control('guest-requests', {
      guest_name: 'Tania',
      channel: 'pickup',
      table_name: '',
      create_time: Date.now() - 1_800_000,
    });
    await browser.context().setOffline(false);
    await banner(browser, 'Tania').waitFor({ timeout: 15_000 });
    // A number that ends in 0042 is looked for as 0042.
    const row = (number: string) => browser.locator('.orders-row', { hasText: number.slice(-4) });
    for (const number of placed) await row(number).waitFor({ timeout: 15_000 });
  });

  test('orders that arrive take no letter from who types', async () => {
    await goTo(browser, 'catalog');
    await browser.locator('#pos-search').click();
    // Not awaited here: 14 characters at 100 ms each take about 1.4 seconds, during which the
    // orders below begin to arrive.
    const typing = browser.locator('#pos-search').pressSequentially('kopi susu gula', { delay: 100 });
    let last = '';
    for (let count = 0; count < 10; count++) last = (await placeBill()).order_number;
    await typing;
    await banner(browser, last).waitFor();
    // A redraw that took the focus or the field's text would leave letters out of this value.
    assert.equal(await browser.inputValue('#pos-search'), 'kopi susu gula');
  });

  test('a floor whose reading began before the news shows them all the same', async () => {
    const local = await openLocalRegister(program, 'bagus');
    await listening(local.register);
    const floors = [tablets[0]!, local.register, browser];
    for (const register of floors) {
      await goTo(register, 'tables');
      await register.locator('.floor-table').first().waitFor();
    }
    const tables = await serviceRows<Table>(program, '/api/resources/tables');
    const seat = (name: string) =>
      placeBill({ channel: 'dine_in', table_id: tables.find(table => table.name === name)!.id });
    // Tied to the start and to a word's end, so that "A1" doesn't find "A10" as well.
    const isShown = (register: Register, name: string, look: 'free' | 'occupied') =>
      register.locator(`.floor-table.${look}`, { hasText: new RegExp(`^\\s*${name}\\b`) }).waitFor();
    /**
     * The next read that a change asks for is answered at once, and arrives when it is let go. A tablet whose page waited long
     * reads through its app for a while, where nothing can be held.
     */
    const holdAnswer = async (page: Page) => {
      // Both are empty until the promises below are made. A promise runs its function at once, so
      // the real ones are in place before either is used or returned.
      let [isHeld, letGo] = [() => {}, () => {}];
      const held = new Promise<void>(done => {
        isHeld = done;
      });
      const gate = new Promise<void>(done => {
        letGo = done;
      });
      const hold = async (route: Route) => {
        // The answer is fetched now and delivered after the gate opens, so it still tells of the
        // time before later changes.
        const response = await route.fetch();
        isHeld();
        await gate;
        await route.fulfill({ response });
      };
      // Registers ask at once: one that was quicker than this would never be held.
      await page.route(/\/api\/(pos-access\?|orders\/\d+$)/, hold, { times: 1 });
      // Where no read is caught, the test goes on after three seconds.
      return { held: Promise.race([held, setTimeout(3000)]), letGo };
    };

    let [leaving, coming] = ['A1', 'A2'];
    let bill = await seat(leaving);
    // The pause between the change and the old answer differs, so that the answer arrives close
    // behind the news and also well after it.
    for (const late of [0, 100, 500]) {
      for (const register of floors) await isShown(register, leaving, 'occupied');
      const answers = await Promise.all([devices[0]!, local.device, browser].map(holdAnswer));
      // This order takes no table. It is there to make the registers read, so that their answers
      // are held before the tables change.
      await placeBill();
      await Promise.all(answers.map(({ held }) => held));
      const { grand_total: amount } = bill;
      // Paying the whole sum frees the table; the next step seats guests at the other one.
      await askService(program, 'POST', `/api/orders/${bill.id}/payments`, { method_key: 'cash', amount });
      bill = await seat(coming);
      await setTimeout(late);
      // The old answers arrive last, telling of a floor on which the first table was still taken.
      // The registers must not go back to it.
      for (const { letGo } of answers) letGo();
      for (const register of floors) {
        await isShown(register, leaving, 'free');
        await isShown(register, coming, 'occupied');
      }
      // The table just taken is the next to be freed: A1 to A2, then A2 to A1, then A1 to A2
      // again.
      [leaving, coming] = [coming, leaving];
    }
  });
});

/** On the page: whether a notice lies above the announcement in whose place it comes. */
function coversAnnouncement(): boolean {
  const stack = document.querySelector('#toast-stack')!;
  const notice = document.createElement('div');
  notice.className = 'toast';
  notice.textContent = 'Take no more money for it.';
  stack.append(notice);
  const both = [notice, stack.querySelector<HTMLElement>('.order-push-alert')!];
  // Elements that take no pointer events are passed over by elementFromPoint, so both are made to
  // answer for the moment of the test.
  for (const { style } of both) style.pointerEvents = 'auto';
  const { left, top, width, height } = notice.getBoundingClientRect();
  const onTop = document.elementFromPoint(left + width / 2, top + height / 2);
  notice.remove();
  // The notice is gone with its style; the announcement stays on the page and needs its own back.
  both[1]!.style.pointerEvents = '';
  return notice === onTop;
}
