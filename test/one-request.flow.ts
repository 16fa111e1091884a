import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Fault } from '../sandbox/sandbox';
import type { Order } from '../src/shared/records';
import { LONGEST_ANSWER_MS } from '../src/shared/requests/time-limit';
import { eventually, useProgram } from './program';
import { askService, openCatalogOf, openRegister, restart, serviceRows } from './register';

/** For a register, the longest answer takes so long here. */
const LONG_MS = 5000;

/** What may become of a request. */
const WAYS = {
  'lost before the service had it': { cut: 'before' },
  'whose answer is lost': { cut: 'after' },
  'that takes long': { delay: LONG_MS + 2000 },
} satisfies Record<string, Partial<Fault>>;

interface Kind {
  /** What goes wrong at the service. */
  request: string;
  /** Does it as its cashier does. */
  press(register: Page | Frame, bill: Order): Promise<unknown>;
  /** How often the service has it. */
  count(bill: Order): Promise<number>;
  /** What the cashier reads once it is done, or kept on the tablet. */
  told: RegExp;
  /** Its dishes go to the kitchen, once. */
  cooks?: true;
}

describe('one press is one request, whatever becomes of that', () => {
  const program = useProgram();
  const { now, orders } = {
    now: ({ id }: Order) => askService<Order>(program, 'GET', `/api/orders/${id}`),
    orders: () => serviceRows<Order>(program, '/api/orders'),
  };
  const line = (item_id: number) => ({ item_id, quantity: 2, variant_ids: [], toppings: [], combo_selections: [] });
  /** A bill with two dishes, each twice. */
  const placeBill = (notes = '') =>
    askService<Order>(program, 'POST', '/api/orders', {
      store_id: 1,
      channel: 'dine_in',
      sales_type_id: 1,
      notes,
      lines: [line(1), line(2)],
    });

  /** To add one, say what is pressed, what the service has afterwards, and what is told. */
  const KINDS: Record<string, Kind> = {
    'a new order': {
      request: '^POST /api/orders$',
      press: (register, { order_number }) => register.evaluate(order, { notes: `After ${order_number}`, bill: null }),
      count: async ({ order_number }) =>
        (await orders()).filter(({ notes }) => notes === `After ${order_number}`).length,
      told: /stays open until checkout|saved on this POS/,
    },
    'dishes for a bill': {
      request: '^POST /api/(orders/\\d+/lines|pos/local-command)$',
      press: (register, bill) => register.evaluate(order, { notes: '', bill }),
      count: async bill => (await now(bill)).lines.length - 2,
      told: /New items added|saved on this POS/,
    },
    'another quantity': {
      request: '^(PATCH /api/orders/\\d+/lines|POST /api/pos/local-command)$',
      press: (register, { id }) => register.evaluate(orderThree, id),
      count: async bill => (await now(bill)).lines[0]!.quantity - 2,
      told: /Order items updated/,
    },
    'a move': {
      request: '^(PATCH /api/orders/\\d+|POST /api/pos/local-command)$',
      async press(register, { id }) {
        await register.evaluate(operate, ['change', id] as const);
        await register.locator('#bill-change-form [name="guest_count"]').fill('7');
        await register.click('#save-bill-change');
      },
      count: async bill => Number((await now(bill)).guest_count === 7),
      told: /updated\./,
    },
    'a split': {
      request: '^POST /api/(orders/\\d+/split|pos/local-command)$',
      async press(register, { id }) {
        await register.evaluate(operate, ['split', id] as const);
        await register.locator('.split-ticket [type="checkbox"]').nth(1).check();
        await register.click('.split-ticket [type="submit"]');
      },
      count: async bill => {
        const later = (await orders()).filter(({ id, lines }) => id > bill.id && lines.length === 1);
        return (await now(bill)).lines.length === 1 ? later.length : 0;
      },
      told: /Separate bill .* created/,
    },
    'a merge': {
      request: '^POST /api/orders/\\d+/merge$',
      async press(register, { id, order_number }) {
        const notes = `Into ${order_number}`;
        const other = (await orders()).find(bill => bill.notes === notes) ?? (await placeBill(notes));
        // A floor that is being read may not have it yet.
        while (!(await register.locator(`#merge-form option[value="${other.id}"]`).count())) {
          await register.evaluate(leaveDialogs);
          await register.evaluate(beginAnew, other);
          await register.evaluate(operate, ['merge', id] as const);
        }
        await register.selectOption('#merge-form select', String(other.id));
        await register.click('#merge-bills');
      },
      count: async bill => ((await now(bill)).lines.length - 2) / 2,
      told: /merged into/,
    },
  };

  async function pressAll(register: Page | Frame, isTablet: boolean): Promise<void> {
    const { sandbox } = program;
    for (const [kind, { request, press, count, told }] of Object.entries(KINDS)) {
      if (isTablet && /split|merge/.test(kind)) continue;
      for (const [way, fault] of Object.entries(WAYS)) {
        const title = `${kind} ${way}`;
        const bill = await placeBill();
        await register.evaluate(leaveDialogs);
        await register.evaluate(beginAnew, bill);
        sandbox.addFault({ match: request, times: 1, ...fault });
        const notices = register.locator('#toast-stack, .split-ticket');
        const done = notices.getByText(told).first();
        const failed = notices
          .getByText(isTablet ? /Could not confirm/ : /cannot be reached|Could not confirm/)
          .first();
        const isLost = fault === WAYS['lost before the service had it'];
        const doIt = async (mayFail = false) => {
          await press(register, bill);
          // A tablet keeps most of it, and sends it later.
          const isThere = async () => {
            // While a payment is open, nothing is sent.
            if (await register.locator('#payment-form').count()) await register.evaluate(leaveDialogs);
            return (await register.evaluate(sendAll)) && (await count(bill)) > 0;
          };
          if (isTablet) await eventually(async () => (mayFail && (await failed.isVisible())) || isThere(), true);
          else await (mayFail ? done.or(failed).first() : done).waitFor();
        };
        await doIt(isLost);
        if (!(await count(bill))) {
          assert.ok(isLost, title);
          await register.evaluate(leaveDialogs);
          await register.evaluate(beginAnew, await now(bill));
          await doIt();
        }
        await eventually(() => count(bill), 1);
        // What is late would come by now.
        if ('delay' in fault) await register.waitForTimeout(fault.delay - LONG_MS);
        assert.equal(await count(bill), 1, title);
        sandbox.clearFaults();
      }
    }
  }

  const shortenWait = (page: Page) =>
    page.addInitScript(
      ([longest, long]) => {
        const wait = globalThis.setTimeout;
        Object.assign(globalThis, {
          setTimeout: (work: () => void, ms?: number) => wait(work, ms === longest ? long : ms),
        });
      },
      [LONGEST_ANSWER_MS, LONG_MS] as const,
    );

  test('in a browser', async () => {
    const register = await openCatalogOf(program, 'sari');
    await shortenWait(register);
    await register.reload();
    await register.locator('.product-card').first().waitFor();
    await pressAll(register, false);
  });

  test('at a tablet', async () => {
    const { device } = await openRegister(program, 'hendra');
    await shortenWait(device);
    await pressAll(await restart(device), true);
  });

  test.todo('splits and merges at a tablet');
  test.todo('at a tablet that works from its own database');
});

/** On the page: puts away what is open, such as the payment to which a split goes on. */
async function leaveDialogs(): Promise<void> {
  const { state } = globalThis.operations;
  while (state.checkoutOpening || state.submittingOrder) await new Promise(done => setTimeout(done, 50));
  for (let layers = 0; layers < 5 && document.querySelector('#modal-root')!.firstElementChild; layers++) {
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    await new Promise(done => setTimeout(done, 50));
  }
}

/** On the page: a new ticket, and the bill is known. */
async function beginAnew(bill: Order): Promise<void> {
  const { offline, state, ticket } = globalThis.operations;
  ticket.beginTicket();
  document.querySelector('#toast-stack')!.replaceChildren();
  const others = () => state.posData!.orders.filter(({ id }) => id !== bill.id);
  if (!offline.localFirstEnabled()) state.posData!.orders = [bill, ...others()];
  while (others().length === state.posData!.orders.length) {
    void offline.queueLocalSync(0, { wake: true });
    await new Promise(done => setTimeout(done, 100));
  }
}

/** On the page: orders a coffee, for this bill if there is one. */
function order({ notes, bill }: { notes: string; bill: Order | null }): void {
  const { state, ticket } = globalThis.operations;
  ticket.beginTicket(bill ? { bill } : undefined);
  Object.assign(state.cartMeta, { notes, sales_type_id: 1 });
  state.cart.push({ item_id: 1, name: 'Es Kopi', quantity: 1, unitPrice: 22_000 });
  void ticket.submitOrder();
}

async function operate([operation, id]: readonly [string, number]): Promise<void> {
  const { workspace } = globalThis.operations;
  await workspace.openTableOrder(id);
  await workspace.runPlacedOrderOperation(operation, id);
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
  if (offline.localFirstEnabled()) void offline.queueLocalSync(0, { wake: true });
  else if (state.offlineMode.active) await offline.syncSavedWorkNow(document.createElement('button'));
  return !state.offlineMode.active && !offline.offlinePendingCount();
}
