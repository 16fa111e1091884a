/*
 * Counts the kitchen tickets and stickers that each line of a bill gets, whatever happens to the
 * line or the page in between. A table of ways to send something to the kitchen is crossed with a
 * table of troubles, and each pair makes a test: prepare, press, disturb, then compare the papers
 * with what is expected. Further tests cover guests adding to a table's bill, payments whose
 * cashier has left the view, and a browser that pays or approves. They share one register, one
 * print setting and one counter for names, so they have to run one after another.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page, Response } from 'playwright-core';
import type { PrintJobRow } from '../sandbox/service/print-jobs';
import type { CashierProfile, Order, Table } from '../src/shared/records';
import { printAtOnce } from './printed-at-once';
import { eventually, useProgram } from './program';
import {
  answerRequest,
  askService,
  loadAgain,
  openCatalogOf,
  openRegister,
  payInCash,
  serviceRows,
  startTicket,
} from './register';

/** Requests that take so long are on their way when the page goes away. */
const SLOW_MS = 1500;
/**
 * This has to stay below the delay of the slow request: with 500 of 1500 ms gone, the page is
 * loaded again while the request still has a second to go.
 */
const RELOADED_AFTER_MS = 500;
const CUT_MS = 6000;
/** To look in each frame would have the page make frames all the time. */
const SELDOM = { polling: 200 };
/**
 * The order of the keys matters. The tests with a cut line need papers to be really drawn, and the
 * first test of another kind turns that off for good, so the cut comes first.
 */
const TROUBLES = {
  cut: ', with the line cut right after the answer',
  '': '',
  reload: ', with the page loaded again on the way',
};

describe('what reaches the kitchen, as tickets and as stickers', () => {
  const program = useProgram();
  let device: Page;
  let register: Frame;
  // Raised for each new note or guest, so that the current number also finds the bill made last.
  let names = 0;

  before(async () => {
    const profile = await askService<CashierProfile>(program, 'GET', '/api/cashier-profile?store_id=1');
    // The rules are sent back whole with one of them changed, and before the register opens, so
    // that it starts with stickers switched on.
    const print_rules = { ...profile.print_rules, auto_item_label_after_place: true };
    await askService(program, 'PUT', '/api/cashier-profile', { store_id: 1, print_rules });
    ({ device, register } = await openRegister(program, 'hendra'));
  });

  // Goes from true to false once and never back, so the device is changed a single time however
  // many tests ask for it.
  let draws = true;
  const drawNoMore = async () => {
    if (draws) await printAtOnce(device);
    draws = false;
  };

  const bills = () => serviceRows<Order>(program, '/api/orders');
  // The full stop at the end of a note keeps Nota 1. from matching Nota 12. as well. Until the
  // service has the bill this gives undefined, which the callers that wait rely on.
  const billOf = async (note: string) => (await bills()).find(({ notes }) => notes?.includes(note))!;

  /** How many tickets and stickers each line of a bill has got by now, in the order of its lines. */
  const papers = async ({ id }: Order) => {
    const { lines } = await askService<Order>(program, 'GET', `/api/orders/${id}`);
    const jobs = await register.evaluate(
      order => globalThis.NalvoPrint!.list().filter(({ orderId }) => orderId === order),
      id,
    );
    // A job that names no lines stands for the whole order, so it counts for each of its lines.
    const count = (type: string, line: number) =>
      jobs.filter(job => job.type === type && (!job.lineIds.length || job.lineIds.includes(line))).length;
    // It prints an order that it has accepted by itself, all of it.
    const printed = await askService<PrintJobRow[]>(
      program,
      'GET',
      '/api/qr-approvals/print-jobs?store_id=1&status=history',
    );
    // These jobs come from the service's own history and not from the register's list, so both
    // have to be added up to notice a dish that each of them printed.
    const byService = printed.filter(({ order_id }) => order_id === id).length;
    const tickets = (line: number) => count('kitchen', line) + byService;
    // Tickets come first and stickers second: 2 1 means two tickets and one sticker for that line.
    return lines.map(line => `${tickets(line.id)} ${count('label', line.id)}`);
  };

  // Puts the line straight into the cart, beside the one that starting a ticket brings. A held
  // line goes onto the bill but not to the kitchen.
  const typeLine = (held = false) =>
    register.evaluate(isHeld => {
      const { state, ticket } = globalThis.operations;
      const { id, name, sell_price } = state.posData!.items[0]!;
      state.cart.push({ item_id: id, name, quantity: 1, unitPrice: sell_price, kitchen_hold: isHeld });
      ticket.refreshCart();
    }, held);
  // The promise is dropped inside the page, so the call returns at once and the test can cut the
  // line or load the page again while the order is on its way.
  const order = () => register.evaluate(() => void globalThis.operations.ticket.submitOrder());
  // Gives a bill of one line, or of two with the second one held back from the kitchen.
  const place = async (held = false): Promise<Order> => {
    const note = `Nota ${++names}.`;
    await startTicket(register, note);
    if (held) await typeLine(true);
    await order();
    await register.waitForFunction(() => !globalThis.operations.state.submittingOrder, undefined, SELDOM);
    // A busy machine may have kept it here for a moment.
    await eventually(async () => !!(await billOf(note)), true);
    return billOf(note);
  };
  const openPayment = async ({ id }: Order) => {
    await register.evaluate(bill => void globalThis.operations.ticket.checkoutCurrentTicket(bill), id);
    await register.locator('[data-method-key="cash"]').waitFor();
  };

  // Builds the same text of method and path that the faults are matched against, so one pattern of
  // a way serves both for delaying its request and for noticing its answer.
  const isAnswerTo = (request: string) => (response: Response) =>
    new RegExp(request).test(`${response.request().method()} ${new URL(response.url()).pathname}`);

  interface Way {
    /** The request that is slow when the page is loaded again. */
    request: string;
    /**
     * Gives the bill if there is one before the press. A way that returns undefined here must
     * bring its own find.
     */
    prepare: () => Promise<Order | undefined>;
    press: (bill: Order | undefined) => Promise<unknown>;
    /** After a reload, the ticket is back, and its order goes out with the next press. */
    pressAgain?: () => Promise<unknown>;
    find?: () => Promise<Order>;
    expected: string[];
  }
  // The guest's name takes the next number, and the later approval and search use that same
  // number, so no other guest may order in between.
  const orderAsGuest = (place: object = { channel: 'pickup', table_name: '' }) => {
    const body = JSON.stringify({ guest_name: `Tamu ${++names}`, ...place });
    return fetch(`${program.sandbox.browserUrl}/sandbox/guest-requests`, { method: 'POST', body });
  };
  const guestsBill = () => billOf(`Tamu ${names}`);
  const acceptByItself = (pickup: boolean) => {
    const value = { dine_in: false, pickup, delivery: false };
    return askService(program, 'PUT', '/api/settings', { store_id: 1, scope: 'online', key: 'auto_approval', value });
  };
  const note = () => `Nota ${names}.`;
  // The expected papers include those that the preparation itself has caused, line by line.
  const WAYS: Record<string, Way> = {
    'an order': {
      request: '^POST /api/orders$',
      async prepare() {
        await startTicket(register, `Nota ${++names}.`);
        // This second line is held, so it must be on the bill and still have no paper at the end.
        await typeLine(true);
        return undefined;
      },
      press: order,
      pressAgain: order,
      find: () => billOf(note()),
      expected: ['1 1', '0 0'],
    },
    'a second round': {
      request: '^POST /api/orders/\\d+/lines$',
      async prepare() {
        const bill = await place();
        await register.evaluate(() => {
          location.hash = '#pos/catalog';
        });
        await register.locator('.product-card').first().waitFor();
        // The bill is fetched from the service and handed to the ticket, so that the next order
        // adds a line to it instead of making a new bill.
        await register.evaluate(async id => {
          const { api, ticket } = globalThis.operations;
          const { data } = await api<{ data: Order }>(`/api/orders/${id}`);
          ticket.beginTicket({ bill: data });
        }, bill.id);
        await typeLine();
        return bill;
      },
      press: order,
      pressAgain: order,
      expected: ['1 1', '1 1'],
    },
    'a payment that releases what was held': {
      request: '^POST /api/orders/\\d+/payments$',
      async prepare() {
        // The held line has no paper before the payment. Afterwards both lines must have one of
        // each, so the first may not be printed again.
        const bill = await place(true);
        await openPayment(bill);
        return bill;
      },
      press: () => payInCash(register),
      expected: ['1 1', '1 1'],
    },
    // That prints the tickets of the whole bill, as the register says.
    'what was held, released at once': {
      request: '^POST /api/orders/\\d+/fire-all$',
      // The line that wasn't held already has its ticket, and releasing prints the whole bill: two
      // tickets for it, one for the held line, and still one sticker each.
      prepare: () => place(true),
      press: bill => register.evaluate(id => void globalThis.operations.ticket.firePlacedOrder(id), bill!.id),
      expected: ['2 1', '1 1'],
    },
    'another quantity': {
      request: '^PATCH /api/orders/\\d+/lines$',
      prepare: () => place(),
      press: bill =>
        register.evaluate(async id => {
          const { state, workspace } = globalThis.operations;
          await workspace.openTableOrder(id);
          const [line] = state.cashierTableOrder!.lines;
          // Raises the only line from 1 to 2. It had a ticket and a sticker when it was placed and
          // gets one more of each for the change.
          state.cashierTableEdit = { orderId: id, quantities: { [line!.id]: line!.quantity + 1 } };
          void workspace.saveTableOrderEdit(id);
        }, bill!.id),
      expected: ['2 2'],
    },
    'a guest’s order that the outlet accepts by itself': {
      request: '^GET /api/qr-approvals/approved-prints$',
      async prepare() {
        // The setting has to be on before the guest orders, because the order is to be accepted
        // without anybody pressing anything.
        await acceptByItself(true);
        return undefined;
      },
      press: () => orderAsGuest(),
      // Switches the setting off again, or the guest of the next way would be accepted before the
      // cashier could approve. It may run several times while the bill is awaited, which changes
      // nothing more.
      find: async () => {
        await acceptByItself(false);
        return guestsBill();
      },
      expected: ['1 1', '1 1'],
    },
    'a guest’s order that is approved': {
      request: '^PATCH /api/qr-approvals/\\d+$',
      async prepare() {
        await orderAsGuest();
        // The order that was approved last is still open.
        await register.evaluate(() => {
          document.querySelector<HTMLElement>('.modal-close')?.click();
          location.hash = '#pos/messages';
        });
        return undefined;
      },
      press: () => answerRequest(register, `Tamu ${names}`, 'approved'),
      find: guestsBill,
      expected: ['1 1', '1 1'],
    },
  };

  for (const [trouble, name] of Object.entries(TROUBLES))
    for (const [way, { request, prepare, press, pressAgain, find, expected }] of Object.entries(WAYS))
      test(`${way}${name}: each line as often as it should`, async () => {
        const isReloaded = trouble === 'reload';
        // Without the line, a paper may fail, and nothing may print it twice for that.
        if (trouble !== 'cut') await drawNoMore();
        const prepared = await prepare();
        // The wait is set up before the press, so that a quick answer isn't missed. In the other
        // tests this is false and nothing is awaited.
        const answer = trouble === 'cut' && device.waitForResponse(isAnswerTo(request));
        // Comes after the preparation, so that its single delay is left for the press.
        if (isReloaded) program.sandbox.addFault({ match: request, delay: SLOW_MS, times: 1 });
        await press(prepared);
        if (answer) {
          await answer;
          // Without a number of times it holds until the faults are cleared. The service has done
          // its part by now, but whatever the register asks next to print its papers fails.
          program.sandbox.addFault({ match: ' /api/', cut: 'before' });
          await device.waitForTimeout(CUT_MS);
          program.sandbox.clearFaults();
          // By itself it looks every half minute, which one of them waits for.
          if (way !== 'an order') await register.evaluate(() => dispatchEvent(new Event('online')));
          // Only when the register has left its offline mode can it be expected to catch up on the
          // papers.
          await register.waitForFunction(() => !globalThis.operations.state.offlineMode.active, undefined, SELDOM);
        }
        if (isReloaded) {
          await device.waitForTimeout(RELOADED_AFTER_MS);
          await loadAgain(register);
          await register.locator('.cashier-rail').waitFor();
          if (pressAgain) {
            // The cart filling up again shows that the ticket was brought back after the reload.
            // Until the page has started, its globals may be missing.
            await register.waitForFunction(() => globalThis.operations?.state.cart.length, undefined, SELDOM);
            // As long as the first press may still arrive, the register asks before it orders again.
            await device.waitForTimeout(SLOW_MS);
            await pressAgain();
          }
        }
        // Of prepare and find, each way has at least one that gives the bill, and find may have to
        // be asked until the service has it.
        await eventually(async () => !!(prepared ?? (await find!())), true);
        const bill = prepared ?? (await find!());
        await eventually(() => papers(bill), expected);
        // One more than is wanted would come right after.
        await device.waitForTimeout(1000);
        // The same count must still hold a second later, since the wait above ends as soon as the
        // right number is reached and would not see an extra paper.
        assert.deepEqual(await papers(bill), expected);
      });

  test('of what guests add to the bill of their table, the kitchen gets each dish once', async () => {
    const [table] = await serviceRows<Table>(program, '/api/resources/tables');
    const lines = [{ item_id: 5, quantity: 1, toppings: [], notes: '' }];
    const order = { store_id: 1, channel: 'dine_in', table_id: table!.id, guest_count: 1, lines };
    // This first line is sent to the service directly and not by the register, so it gets no paper
    // here and shows whether an approval wrongly prints the whole bill.
    const { id } = await askService<Order>(program, 'POST', '/api/orders', order);
    for (let round = 1; round <= 2; round++) {
      // The name of the table ties the request to the open bill, so the two rounds add a second
      // and a third line to it.
      await orderAsGuest({ channel: 'dine_in', table_name: table!.name, items: [{ item_id: 6, quantity: 1 }] });
      await register.evaluate(() => {
        document.querySelector<HTMLElement>('.modal-close')?.click();
        location.hash = '#pos/messages';
      });
      await answerRequest(register, `Tamu ${names}`, 'approved');
      await register.locator('#close-order').waitFor();
    }
    const bill = await askService<Order>(program, 'GET', `/api/orders/${id}`);
    await eventually(() => papers(bill), ['0 0', '1 1', '1 1']);
    await device.waitForTimeout(1000);
    assert.deepEqual(await papers(bill), ['0 0', '1 1', '1 1']);
  });

  // The service takes the payment but its reply is lost, and so are replies to reading the bill.
  // The number of times counts over both kinds of request.
  const LOST = { match: '^(POST /api/orders/\\d+/payments|GET /api/orders/\\d+)$', cut: 'after' } as const;
  const gone = {
    'is slow': { match: '^POST /api/orders/\\d+/payments$', delay: SLOW_MS, times: 1 },
    'loses its replies': { ...LOST, delay: SLOW_MS, times: 3 },
  };
  for (const [how, fault] of Object.entries(gone))
    test(`a payment that ${how} brings all that it should, wherever the cashier has gone, and leaves them there`, async () => {
      const bill = await place(true);
      await openPayment(bill);
      program.sandbox.addFault(fault);
      await payInCash(register);
      // The pay key is busy once the payment is under way, and leaving the view earlier would test
      // something else.
      await register.locator('[data-checkout-key="pay"][aria-busy]').waitFor();
      await register.evaluate(() => {
        // Old messages are removed, so that the one awaited below must have come after the cashier
        // left.
        document.querySelector('#toast-stack')!.textContent = '';
        location.hash = '#pos/reservations';
      });
      await register.getByText(`${bill.order_number}: Payment marked done`).waitFor();
      await eventually(() => papers(bill), ['1 1', '1 1']);
      const receipts = () =>
        register.evaluate(
          id => globalThis.NalvoPrint!.list().filter(job => job.orderId === id && job.type === 'receipt').length,
          bill.id,
        );
      await eventually(receipts, 1);
      assert.equal(await register.evaluate(() => location.hash), '#pos/reservations');
    });

  describe('in a browser', () => {
    let page: Page;
    before(async () => {
      page = await openCatalogOf(program, 'sari');
    });

    test('a payment that is told as failed, and that is pressed again, is taken and printed once', async () => {
      for (const amount of ['', '5000']) {
        // The tablet places the bill and the browser takes the money, so the receipts are counted
        // on the browser.
        const bill = await place();
        const payments = async () =>
          (await askService<Order>(program, 'GET', `/api/orders/${bill.id}`)).payments.length;
        await page.evaluate(id => void globalThis.operations.ticket.checkoutCurrentTicket(id), bill.id);
        await page.locator('[data-method-key="cash"]').click();
        program.sandbox.addFault({ ...LOST, times: 3 });
        // Each digit is a key of its own: 5000 presses 5, 0, 0, 0 and then pay. That covers a part
        // of the bill, which is recorded without a receipt.
        for (const key of [...amount, 'pay']) await page.locator(`[data-checkout-key="${key}"]`).click();
        await page.getByText('Nobody can tell yet whether this payment arrived.').waitFor();
        // The register may have settled the doubt by itself and removed the key, in which case
        // there is nothing left to press.
        await page.evaluate(() => document.querySelector<HTMLElement>('[data-checkout-key="pay"]')?.click());
        await page
          .getByText(amount ? 'Partial payment recorded.' : 'Payment marked done.')
          .first()
          .waitFor();
        await page.waitForTimeout(1000);
        assert.equal(await payments(), 1);
        const receipts = await page.evaluate(
          id => globalThis.NalvoPrint!.list().filter(job => job.orderId === id && job.type === 'receipt').length,
          bill.id,
        );
        assert.equal(receipts, amount ? 0 : 1);
        // The next round waits for the same doubtful message, so the old one and the open dialog
        // have to go first.
        await page.evaluate(() => {
          document.querySelector('#toast-stack')!.textContent = '';
          document.querySelector<HTMLElement>('.modal-close')?.click();
        });
      }
    });

    test('messages that are loaded again right after an approval print its tickets there, once', async () => {
      await page.evaluate(() => {
        location.hash = '#pos/messages';
      });
      await orderAsGuest();
      // The plan for the tickets is held back for 1500 ms, so the reload falls between the
      // approval and the printing.
      program.sandbox.addFault({ match: '^GET /api/orders/\\d+/kitchen-print-plan', delay: SLOW_MS, times: 1 });
      await answerRequest(page, `Tamu ${names}`, 'approved');
      await page.locator('#close-order').waitFor();
      await page.reload();
      const { id, lines } = await guestsBill();
      // Asked while the page is still starting, this gives undefined until the print list exists,
      // and the wait simply asks again.
      const onTickets = () =>
        page.evaluate(
          bill =>
            globalThis.NalvoPrint?.list()
              .filter(job => job.orderId === bill && job.type === 'kitchen')
              .flatMap(({ lineIds }) => lineIds)
              .sort(),
          id,
        );
      await eventually(
        onTickets,
        lines.map(line => line.id),
      );
      assert.equal(await page.evaluate(() => location.hash), '#pos/messages');
    });
  });
});
