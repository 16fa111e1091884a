/*
 * Carries out each kind of cashier's work on a register, spoils the request that it sends, and
 * checks that the service ends up with exactly one result and, where a row names paper, one set of
 * prints. A row of kindsOf says how to press and how to count, pressOnce runs it for each entry of
 * WAYS, and the suite repeats this at each of PLACES. Functions given to evaluate run on the page,
 * see nothing of this module, and pass text back through globalThis.shownSoFar. shortenWait and
 * noteWhatIsShown have to run before the first press, or long waits and passing messages would be
 * missed.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page, Request } from 'playwright-core';
import type { Fault } from '../sandbox/sandbox';
import type { BookkeepingLedger, Order, RegisterShift, Reservation } from '../src/shared/records';
import { LONGEST_ANSWER_MS } from '../src/shared/requests/time-limit';
import { printAtOnce } from './printed-at-once';
import { eventually, type Program, useProgram } from './program';
import { answerRequest, askService, openCatalogOf, openLocalRegister, openRegister, serviceRows } from './register';

/** For a register, the longest answer takes so long here. */
const LONG_MS = 4000;

/** What may become of a request. */
const WAYS = {
  'lost before the service has it': { cut: 'before' },
  'whose answer is lost': { cut: 'after' },
  'that takes long': { delay: LONG_MS + 2000 },
} satisfies Record<string, Partial<Fault>>;

type Register = Page | Frame;

/**
 * The names are more than titles: the setup compares with 'browser' and pressOnce looks for the
 * ending 'database', so a renamed place would take another path.
 */
const PLACES = {
  browser: program => openCatalogOf(program, 'sari'),
  tablet: async program => (await openRegister(program, 'hendra')).device,
  'tablet with its own database': async program => (await openLocalRegister(program, 'hendra')).device,
} satisfies Record<string, (program: Program) => Promise<Page>>;

/**
 * One row of the table. count has to give 0 before the press and 1 after it, since pressOnce takes
 * anything above 0 as arrived and then insists on 1. request is the source of a regular expression
 * for method and path, such as 'POST /api/orders/7/split'.
 */
interface Kind {
  /** What goes wrong at the service. */
  request: string;
  /** It needs no bill, only a name and a number that nothing else has. */
  isAlone?: true;
  /** What has to be there before, besides the bill. */
  prepare?(register: Register, bill: Order): Promise<unknown>;
  /** Does it as its cashier does. */
  press(register: Register, bill: Order): Promise<unknown>;
  /** How often the service has it. */
  count(bill: Order): Promise<number>;
  /** What the cashier reads once it is done. */
  told: RegExp;
  /** What comes out of a printer, and how many dishes stand on it. */
  paper?: [type: 'kitchen' | 'receipt', lines: number];
}

/** A tablet keeps it, and sends it later. */
const KEPT = /on this POS|OFFLINE/;
/**
 * Ends the first wait of pressOnce, but must not be in the text at the end. After these words only
 * a second press, which starts with an empty text, can pass.
 */
const NOT_DONE = /cannot be reached|has not arrived/;
/**
 * Ends the first wait too, but not the second: a cashier who is sent to look must in the end read
 * told or KEPT.
 */
const LOOK_FIRST = /No answer came|did not answer|Could not confirm|Nobody can tell|payment history/;

let marks = 100;

// The places run side by side, each calling useProgram for itself. Within a place the kinds take
// turns, because they share one device, its faults and its text.
describe('one press is one request, whatever becomes of that', { concurrency: true }, () => {
  for (const [place, open] of Object.entries(PLACES))
    describe(`at a ${place}`, { concurrency: 1 }, () => {
      const program = useProgram();
      let [device, register]: [Page?, Register?] = [];
      before(async () => {
        device = await open(program);
        await printAtOnce(device);
        const frame = place === 'browser' ? undefined : await device.waitForSelector('#screen');
        register = (await frame?.contentFrame()) ?? device;
        // Done before any press, because a timer that is already set keeps its length. A wait of
        // LONGEST_ANSWER_MS now ends after 4000 ms, which the slow answer of 6000 ms outlasts.
        await register.evaluate(shortenWait, [LONGEST_ANSWER_MS, LONG_MS] as const);
        await register.evaluate(noteWhatIsShown);
      });
      for (const [kind, row] of Object.entries(kindsOf(program)))
        test(kind, async t => {
          for (const [way, fault] of Object.entries(WAYS)) await t.test(way, () => pressOnce(register!, row, fault));
        });

      async function pressOnce(page: Register, kind: Kind, fault: Partial<Fault>): Promise<void> {
        const { request, isAlone, prepare, press, count, told, paper } = kind;
        program.sandbox.clearFaults();
        // Kinds that stand alone get an object with just these two fields, whatever its type says,
        // so their rows may read no others. The full stop matters to a search by includes: 'Mark
        // 101.' is not found in 'Mark 1010.', as 'Mark 101' would be.
        const bill = isAlone ? ({ id: ++marks, order_number: `Mark ${marks}.` } as Order) : await placeBill(program);
        await page.evaluate(leaveDialogs);
        await prepare?.(page, bill);
        await page.evaluate(beginAnew, isAlone ? null : bill);
        const printed = await page.evaluate(countPrinted, paper?.[0]);
        // Added last, so that nothing done in preparation uses it up, and for one request only,
        // which lets a second press or a later sending through.
        program.sandbox.addFault({ match: request, times: 1, ...fault });

        const isLocal = place.endsWith('database');
        const isSent = async () => (await page.evaluate(sendAll)) && (await count(bill)) > 0;
        let heard = '';
        // Leaves the text last read in heard, which the checks below use. Until a pattern matches
        // it yields that text rather than true, so the wait goes on and a mismatch carries the
        // words themselves.
        const reads = (...texts: RegExp[]) =>
          eventually<string | true>(async () => {
            heard = await page.evaluate(readAll);
            // What a tablet keeps in its own database needs no word.
            const isTold =
              texts.some(text => text.test(heard)) || (isLocal && !NOT_DONE.test(heard) && (await isSent()));
            return isTold || heard;
          }, true);
        const isSending = (sent: Request) => isFor(request, sent);
        // The listener stands before the press in the array, so it is ready when the request goes
        // out. The place with its own database is not listened to, and sent is false there.
        const [sent] = await Promise.all([!isLocal && device!.waitForRequest(isSending), press(page, bill)]);
        // Only what waited on a tablet says that it did.
        if (sent) assert.deepEqual(marksOf(sent), []);
        await reads(told, KEPT, NOT_DONE, LOOK_FIRST);
        // Words are not enough: a lost answer can leave the cashier in doubt although the service
        // has the work. Only if the count is 0 as well is a second press due.
        const isDone = told.test(heard) || KEPT.test(heard) || (await count(bill)) > 0;
        if (fault === WAYS['lost before the service has it'] && !isDone) {
          await page.evaluate(leaveDialogs);
          await page.evaluate(
            beginAnew,
            isAlone ? null : await askService<Order>(program, 'GET', `/api/orders/${bill.id}`),
          );
          await press(page, bill);
        }
        // Stricter than the first wait: it no longer suffices to read that nothing was done or
        // that one should look.
        await reads(told, KEPT);
        assert.doesNotMatch(heard, NOT_DONE);
        await eventually(isSent, true);
        // What is late would come by now.
        if ('delay' in fault) await page.waitForTimeout(fault.delay! - LONG_MS);
        // Counted after the extra wait of 6000 - 4000 = 2000 ms that follows a delayed answer.
        // Work that was done twice would give 2.
        assert.equal(await count(bill), 1);
        if (paper) await eventually(async () => (await page.evaluate(countPrinted, paper[0])) - printed, paper[1]);
      }
    });
});

function isFor(pattern: string, request: Request): boolean {
  return new RegExp(pattern).test(`${request.method()} ${new URL(request.url()).pathname}`);
}

/**
 * Playwright gives header names in lower case, so the prefix is compared as it stands. An empty
 * list means that the request carries no such header.
 */
function marksOf(request: Request): string[] {
  return Object.keys(request.headers()).filter(name => name.startsWith('x-nalvo-offline'));
}

const line = (item_id: number, kitchen_hold = false) => ({
  item_id,
  quantity: 2,
  kitchen_hold,
  variant_ids: [],
  toppings: [],
  combo_selections: [],
});

/** A bill with two dishes, each twice; the second one waits for the kitchen's sign. */
function placeBill(program: Program, notes = ''): Promise<Order> {
  // Several counts rest on these two lines: they subtract 2 for them, and the held one leaves
  // fire-all something to send. The bill goes to the service directly, so pressOnce has to make it
  // known to the register through beginAnew.
  const lines = [line(1), line(2, true)];
  const order = { store_id: 1, channel: 'dine_in', sales_type_id: 1, notes, lines };
  return askService(program, 'POST', '/api/orders', order);
}

/** To add one, say what is pressed, what the service has afterwards, and what is told. */
function kindsOf(program: Program): Record<string, Kind> {
  const now = ({ id }: Order) => askService<Order>(program, 'GET', `/api/orders/${id}`);
  const orders = () => serviceRows<Order>(program, '/api/orders');
  const shifts = () =>
    askService<RegisterShift[]>(program, 'GET', '/api/register-shifts?store_id=1&operator_id=all&limit=20');
  // Stands as an alternative in the patterns, so that one fault hits the work whether it goes to
  // its own address or out as this command.
  const local = 'POST /api/pos/local-command';
  const noted = async (notes: string) => (await orders()).filter(order => order.notes?.includes(notes)).length;
  return {
    'a new order': {
      isAlone: true,
      request: '^POST /api/orders$',
      press: (register, { order_number }) => register.evaluate(order, { notes: `After ${order_number}`, bill: null }),
      count: ({ order_number }) => noted(`After ${order_number}`),
      told: /stays open until checkout/,
      paper: ['kitchen', 1],
    },
    'dishes for a bill': {
      request: `^(POST /api/orders/\\d+/lines|${local})$`,
      press: (register, bill) => register.evaluate(order, { notes: '', bill }),
      // Two lines at the start and one coffee more give 3 - 2 = 1; ordered twice, it would be 2.
      count: async bill => (await now(bill)).lines.length - 2,
      told: /New items added/,
      paper: ['kitchen', 1],
    },
    'another quantity': {
      request: `^(PATCH /api/orders/\\d+/lines|${local})$`,
      press: (register, { id }) => register.evaluate(orderThree, id),
      count: async bill => (await now(bill)).lines[0]!.quantity - 2,
      told: /Order items updated/,
    },
    'a move': {
      request: `^(PATCH /api/orders/\\d+|${local})$`,
      async press(register, { id }) {
        await register.evaluate(operate, ['change', id] as const);
        await register.locator('#bill-change-form [name="guest_count"]').fill('7');
        await register.click('#save-bill-change');
      },
      count: async bill => Number((await now(bill)).guest_count === 7),
      told: /updated\./,
    },
    'a split': {
      request: `^(POST /api/orders/\\d+/split|${local})$`,
      async press(register, { id }) {
        await register.evaluate(operate, ['split', id] as const);
        await register.locator('.split-ticket [type="checkbox"]').nth(1).check();
        await register.click('.split-ticket [type="submit"]');
      },
      count: async bill => {
        // The new bill is known by its higher id and its single line. That is enough because the
        // kinds at a place take turns, and no other one adds a bill meanwhile.
        const later = (await orders()).filter(({ id, lines }) => id > bill.id && lines.length === 1);
        return (await now(bill)).lines.length === 1 ? later.length : 0;
      },
      told: /Separate bill .* created/,
    },
    'a merge': {
      request: `^(POST /api/orders/\\d+/merge|${local})$`,
      prepare: (_, { order_number }) => placeBill(program, `Into ${order_number}`),
      async press(register, { id, order_number }) {
        const other = (await orders()).find(({ notes }) => notes === `Into ${order_number}`)!;
        // A floor that is being read may not have it yet.
        while (!(await register.locator(`#merge-form option[value="${other.id}"]`).count())) {
          await register.evaluate(leaveDialogs);
          await register.evaluate(beginAnew, other);
          await register.evaluate(operate, ['merge', id] as const);
        }
        await register.selectOption('#merge-form select', String(other.id));
        await register.click('#merge-bills');
      },
      // The two lines of the other bill come over to this one: (4 - 2) / 2 = 1. With 6 lines it
      // would be 2.
      count: async bill => ((await now(bill)).lines.length - 2) / 2,
      told: /merged into/,
    },
    'what was held, sent to the kitchen': {
      request: `^(POST /api/orders/\\d+/fire-all|${local})$`,
      press: (register, { id }) => register.evaluate(fireAll, id),
      count: async bill => Number(!(await now(bill)).lines.some(({ kitchen_hold }) => kitchen_hold)),
      told: /Printing all order items/,
      paper: ['kitchen', 2],
    },
    'a payment': {
      request: `^(POST /api/orders/\\d+/payments|${local})$`,
      press: (register, { id }) => pay(register, id),
      count: async bill => (await now(bill)).payments.length,
      told: /Payment marked done|shows this bill as paid/,
      paper: ['receipt', 1],
    },
    'a part of a payment': {
      request: `^(POST /api/orders/\\d+/payments|${local})$`,
      // The keys spell 5, then 500, then 5000, which is the amount that count looks for; a payment
      // of another size does not count.
      press: (register, { id }) => pay(register, id, ['5', '00', '0']),
      count: async bill => (await now(bill)).payments.filter(({ amount }) => amount === 5000).length,
      told: /Partial payment recorded/,
    },
    'a refund': {
      request: '^POST /api/payments/\\d+/refund$',
      prepare: (_, { id }) =>
        askService(program, 'POST', `/api/orders/${id}/payments`, { method_key: 'cash', amount: 5000 }),
      async press(register, { id }) {
        // A register with its own database hears of the payment a moment later.
        await eventually(async () => {
          await register.evaluate(refund, id);
          return register.locator('#refund-form').count();
        }, 1);
        await register.locator('#refund-form [name="operation_reason_id"]').selectOption({ index: 1 });
        await register.click('#confirm-refund');
      },
      count: async bill => (await now(bill)).payments.filter(({ status }) => status === 'refunded').length,
      told: /Payment refunded/,
    },
    'an approval': {
      isAlone: true,
      request: '^PATCH /api/qr-approvals/\\d+$',
      prepare: (_, { order_number }) => {
        // The mark goes into the guest's name, and count looks for it in the notes of the order
        // that comes from the approval.
        const body = JSON.stringify({ guest_name: `Guest ${order_number}`, channel: 'pickup', table_name: '' });
        return fetch(`${program.sandbox.browserUrl}/sandbox/guest-requests`, { method: 'POST', body });
      },
      async press(register, { order_number }) {
        await show(register, 'messages', '.qr-request');
        await answerRequest(register, `Guest ${order_number}`, 'approved');
      },
      count: ({ order_number }) => noted(`Guest ${order_number}`),
      told: /Order approved|Was this order approved/,
      paper: ['kitchen', 2],
    },
    'an expense': {
      isAlone: true,
      request: '^POST /api/pos/bookkeeping/entries$',
      async press(register, { order_number }) {
        await show(register, 'bookkeeping', '.ledger-form');
        const field = (name: string) => register.locator(`.ledger-form [name="${name}"]`);
        await field('amount').fill('25000');
        await field('payment_method_key').selectOption('cash');
        await field('account').selectOption('miscellaneous');
        await field('payer_name').fill('Toko');
        await field('memo').fill(order_number);
        await register.locator('.ledger-form [type="submit"]').click();
      },
      count: async ({ order_number }) => {
        const { entries } = await askService<BookkeepingLedger>(program, 'GET', '/api/bookkeeping?store_id=1');
        return entries.filter(({ memo }) => memo === order_number).length;
      },
      told: /Expense recorded/,
    },
    'a reservation': {
      isAlone: true,
      request: '^POST /api/resources/reservations$',
      async press(register, { order_number }) {
        await register.evaluate(reserve);
        const tomorrow = new Date(Date.now() + 86_400_000).toISOString().slice(0, 10);
        const typed = { customer_name: order_number, customer_phone: '0812345678', party_size: '2', date: tomorrow };
        for (const [name, value] of Object.entries({ ...typed, arrival: '12:00' }))
          await register.locator(`.reservation-form [name="${name}"]`).fill(value);
        await register.locator('[data-category]:not([disabled])').first().click();
        await register.click('.modal [type="submit"]');
      },
      count: async ({ order_number }) => {
        const rows = await serviceRows<Reservation>(program, '/api/resources/reservations');
        return rows.filter(({ customer_name }) => customer_name === order_number).length;
      },
      told: /Reservation saved/,
    },
    'the start of a shift': {
      isAlone: true,
      request: '^POST /api/register-shifts$',
      async prepare(register) {
        await showShift(register);
        // An earlier way or kind may have left a shift open. It is closed first, since the press
        // needs the start button on the page.
        if (await register.locator('[data-shift-cash-end]').count()) await endShift(register);
        await register.locator('[data-shift-cash-start]').waitFor();
      },
      async press(register, { id }) {
        await showShift(register);
        // The id is the mark, so it serves as an amount of cash by which count can tell this shift
        // from the others.
        await startShift(register, id);
      },
      count: async ({ id }) => (await shifts()).filter(({ opening_cash }) => opening_cash === id).length,
      told: /Shift started/,
    },
    'the end of a shift': {
      isAlone: true,
      request: '^PATCH /api/register-shifts/\\d+/close$',
      async prepare(register, { id }) {
        await showShift(register);
        if (await register.locator('[data-shift-cash-start]').count()) await startShift(register, id);
        await register.locator('[data-shift-cash-end]').waitFor();
      },
      async press(register, { id }) {
        await showShift(register);
        await endShift(register, id);
      },
      count: async ({ id }) => (await shifts()).filter(({ counted_cash }) => counted_cash === id).length,
      told: /Shift handover saved/,
    },
  };
}

/** On the page: its longest answer takes another time. */
function shortenWait([longest, long]: readonly [number, number]): void {
  // Kept under another name, or the new function would call itself without end.
  const wait = globalThis.setTimeout;
  Object.assign(globalThis, {
    setTimeout: (work: () => void, ms?: number) => wait(work, ms === longest ? long : ms),
  });
}

async function show(register: Register, view: string, content: string): Promise<void> {
  await register.evaluate(name => {
    location.hash = `#pos/${name}`;
  }, view);
  await register.locator(content).first().waitFor();
}

const showShift = async (register: Register) => {
  // Going by way of the tables makes the address change. Setting the hash that is already there
  // would raise no event, and the shift view would be left as it was.
  await show(register, 'tables', '.cashier-table-layout');
  await show(register, 'shift', '[data-shift-cash-start], [data-shift-cash-end]');
};

async function startShift(register: Register, cash: number): Promise<void> {
  for (const digit of String(cash)) await register.click(`[data-shift-cash-key="${digit}"]`);
  await register.click('[data-shift-cash-start]');
}

async function endShift(register: Register, cash = 0): Promise<void> {
  await register.click('[data-shift-cash-end]');
  await register.fill('[name="counted_cash"]', String(cash));
  await register.getByRole('button', { name: 'Close shift' }).click();
}

/** In cash; without keys, all that is due. Whoever looked whether the payment before arrived may take it again. */
async function pay(register: Register, id: number, keys: string[] = []): Promise<void> {
  await register.evaluate(openPayment, id);
  // Payment may begin with the methods or with a check of the one before, so the wait takes
  // whichever comes. count itself does not wait: asked any earlier, it could give 0 for a check
  // that is still to appear.
  const [cash, check] = [register.locator('[data-method-key="cash"]'), register.locator('#check-payment-status')];
  await cash.or(check).first().waitFor();
  if (await check.count()) {
    await check.click();
    await register.click('#take-unpaid');
  }
  await cash.click();
  for (const key of [...keys, 'pay']) await register.click(`[data-checkout-key="${key}"]`);
}

/** On the page: puts away what is open, such as the payment to which a split goes on. */
async function leaveDialogs(): Promise<void> {
  const { state } = globalThis.operations;
  // A checkout or an order that is still under way could open a dialog after the clearing, so it
  // may finish first.
  while (state.checkoutOpening || state.submittingOrder) await new Promise(done => setTimeout(done, 50));
  document.querySelector<HTMLElement>('.approval-doubt [data-layer-close]')?.click();
  // Dialogs can lie on one another, so Escape is sent up to five times, with 50 ms for each to go.
  // The bound keeps a dialog that ignores the key from holding the test.
  for (let layers = 0; layers < 5 && document.querySelector('#modal-root')!.firstElementChild; layers++) {
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    await new Promise(done => setTimeout(done, 50));
  }
}

/** On the page: a new ticket, and the bill is known, if there is one. */
async function beginAnew(bill: Order | null): Promise<void> {
  const { offline, state, ticket } = globalThis.operations;
  ticket.beginTicket();
  // Emptied in one go with the text below. The observer is called only after this stretch has run,
  // so it finds no old message to add again.
  document.querySelector('#toast-stack')!.replaceChildren();
  globalThis.shownSoFar = '';
  if (!bill) return;
  const others = () => state.posData!.orders.filter(({ id }) => id !== bill.id);
  // Without a database of its own, a register can simply be given the bill; others() leaves out an
  // older copy, so it is not there twice. With one, the loop below waits until the bill comes in.
  if (!offline.localFirstEnabled()) state.posData!.orders = [bill, ...others()];
  // Equal lengths mean that leaving out the bill took nothing away, so it is missing: 3 and 3 go
  // on, 3 and 4 end the loop.
  while (others().length === state.posData!.orders.length) {
    await offline.catchUpLocalRegister();
    await new Promise(done => setTimeout(done, 100));
  }
}

/** On the page: orders a coffee, for this bill if there is one. */
function order({ notes, bill }: { notes: string; bill: Order | null }): void {
  const { state, ticket } = globalThis.operations;
  ticket.beginTicket(bill ? { bill } : undefined);
  Object.assign(state.cartMeta, { notes, sales_type_id: 1 });
  state.cart.push({ item_id: 1, name: 'Es Kopi', quantity: 1, unitPrice: 22_000 });
  // Not awaited, as the answer may be late or lost; the test follows the request and the text on
  // the page instead.
  void ticket.submitOrder();
}

async function operate([operation, id]: readonly [string, number]): Promise<void> {
  const { workspace } = globalThis.operations;
  await workspace.openTableOrder(id);
  await workspace.runPlacedOrderOperation(operation, id);
}

/** On the page: the dishes on its papers of a kind so far; a receipt has all of them, and counts as one. */
function countPrinted(type: string | undefined): number {
  const jobs = globalThis.NalvoPrint!.list().filter(job => job.type === type);
  return jobs.reduce((sum, { lineIds }) => sum + Math.max(1, lineIds.length), 0);
}

/** On the page: notes what its cashier can read, also where it stands for a moment only. */
function noteWhatIsShown(): void {
  const places = ['#toast-stack', '#modal-root', '.approval-doubt', '.split-ticket', '[data-offline-status-toggle]'];
  const note = () => {
    const shown = places.map(place => document.querySelector(place)?.textContent ?? '').join(' ');
    // Text is only added here, so a message that has vanished can still be found. A change
    // elsewhere on the page leaves shown as it was, and the check of the ending keeps it from
    // being added again.
    if (!globalThis.shownSoFar.endsWith(shown)) globalThis.shownSoFar += shown;
  };
  globalThis.shownSoFar = '';
  new MutationObserver(note).observe(document.body, { subtree: true, childList: true, characterData: true });
}

const readAll = () => globalThis.shownSoFar;

function fireAll(id: number): void {
  void globalThis.operations.ticket.firePlacedOrder(id);
}

async function openPayment(id: number): Promise<void> {
  const { api, checkout } = globalThis.operations;
  void checkout.openPayment((await api<{ data: Order }>(`/api/orders/${id}`)).data);
}

function refund(id: number): Promise<void> {
  return globalThis.operations.checkout.refundOrderPayment(id, document.createElement('button'));
}

function reserve(): Promise<void> {
  return globalThis.operations.workspace.openPosReservation();
}

async function orderThree(id: number): Promise<void> {
  const { state, workspace } = globalThis.operations;
  await workspace.openTableOrder(id);
  const [first] = state.cashierTableOrder!.lines;
  state.cashierTableEdit = { orderId: id, quantities: { [first!.id]: 3 } } as never;
  void workspace.saveTableOrderEdit(id);
}

/** On the page: the service gets what the tablet keeps. */
async function sendAll(): Promise<boolean> {
  const { offline, state } = globalThis.operations;
  // Not awaited, because pressOnce polls: the result below is that of the moment, and a later try
  // can find the queue empty.
  if (offline.localFirstEnabled()) void offline.queueLocalSync(0, { wake: true });
  else if (state.offlineMode.active) await offline.syncSavedWorkNow(document.createElement('button'));
  return !state.offlineMode.active && !offline.offlinePendingCount();
}

declare global {
  /** Since the last ticket was begun. */
  var shownSoFar: string;
}
