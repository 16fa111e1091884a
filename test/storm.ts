import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Frame } from 'playwright-core';
import type { Fault } from '../sandbox/sandbox';
import { Chance } from '../sandbox/service/demo/chance';
import type { Order } from '../src/shared/records';
import { printAtOnce } from './printed-at-once';
import { eventually, type Program, type Tablet, useProgram } from './program';
import { restart, serviceRows } from './register';

const SEED = 1;

type Kind = 'order' | 'lines' | 'payment' | 'booking';

/** What the cashier did. */
interface Deed {
  /** The service's record carries it too; later ones sort behind. */
  mark: string;
  /** The register said that it was done. */
  done: boolean;
}

type Open = (program: Program, person: string) => Promise<Tablet>;

const PEOPLE = ['hendra', 'sari'];

/** Cashiers, each on a tablet, sell on while the network, the service and the tablets fail at random. */
export function storm(opened: Open[], sales = 200): void {
  const program = useProgram();
  const areSeveral = opened.length > 1;

  test('no sale is lost, none is there twice, and each bill keeps its order', async () => {
    const chance = new Chance(SEED);
    const { sandbox } = program;
    const tablets: (Tablet & { networkOff: boolean })[] = [];
    for (const [place, open] of opened.entries()) {
      const tablet = await open(program, PEOPLE[place]!);
      // It asks for the sales, and to draw each paper would take longer than they do.
      await printAtOnce(tablet.device);
      tablets.push({ ...tablet, networkOff: false });
    }
    const deeds: Deed[] = [];

    for (let number = 1; number <= sales; number++) {
      const tablet = areSeveral ? chance.pick(tablets) : tablets[0]!;
      const { device, register } = tablet;
      const weather = chance.weighted({ calm: 84, fault: 7, sync: 4, sunshine: 3, restart: 2 });
      if (weather === 'sunshine' || chance.happens(tablet.networkOff ? 0.15 : 0.05)) {
        tablet.networkOff = weather !== 'sunshine' && !tablet.networkOff;
        await device.locator('#no-network').setChecked(tablet.networkOff);
      }
      if (weather === 'fault') sandbox.addFault(mishap(chance));
      if (weather === 'sync') await register.evaluate(pressSync, false);
      if (weather === 'sunshine') {
        sandbox.clearFaults();
        await register.evaluate(pressSync, true);
      }
      const reloadsOrder = weather === 'restart' && chance.happens(0.6);
      const kind = reloadsOrder ? 'order' : chance.weighted<Kind>({ order: 30, lines: 35, payment: 20, booking: 15 });
      const mark = `${kind}-${PEOPLE[tablets.indexOf(tablet)]}-${String(number).padStart(4, '0')}`;
      const doing = act(register, kind, mark, chance.next());
      if (weather === 'restart') {
        // In the middle of it: nobody hears whether an answer was lost.
        await device.waitForTimeout(chance.between(0, 200));
        tablet.register = await restart(device);
        const deed = await doing;
        deeds.push({ ...deed, done: (await tablet.register.evaluate(finishOrder)) || deed.done });
      } else deeds.push(await doing);
    }

    sandbox.clearFaults();
    for (const tablet of tablets) {
      await tablet.device.locator('#no-network').setChecked(false);
      tablet.register = await restart(tablet.device);
      assert.equal(await tablet.register.evaluate(sendEverything), 0);
    }

    const orders = await serviceRows<Order>(program, '/api/orders');
    const bookings = await serviceRows<{ customer_name: string }>(program, '/api/resources/reservations');
    const found = [...orders.map(({ notes }) => notes), ...bookings.map(({ customer_name }) => customer_name)];
    for (const { lines, payments } of orders) {
      for (const marks of [lines.map(({ notes }) => notes), payments.map(({ reference }) => reference)]) {
        const later = marks.filter(mark => /^(lines|payment)-/.test(mark ?? ''));
        for (const person of PEOPLE) {
          const each = [...new Set(later.filter(mark => mark!.includes(person)))];
          assert.deepEqual(each, each.toSorted(), 'as it was done');
        }
        found.push(...(later as string[]));
      }
    }
    const wrong = deeds.filter(({ mark, done }) => {
      const times = found.filter(other => other === mark).length;
      return times < Number(done) || times > 1;
    });
    assert.deepEqual(wrong, []);
    const done = deeds.filter(deed => deed.done).length;
    // Of two at one bill, the second may come too late; and a busy machine answers some too late.
    assert.ok(done > sales * (areSeveral ? 0.85 : 0.9), `only ${done} of ${sales} were done`);
    const served = orders.filter(({ notes }) => notes?.startsWith('order-')).map(figures);
    for (const { register } of tablets)
      if (await register.evaluate(() => globalThis.operations.offline.localFirstEnabled()))
        await eventually(async () => (await register.evaluate(shownOrders)).map(figures).sort(), served.sort());
  });

  const figures = ({ notes, lines, paid_total, grand_total }: Order) =>
    [notes, lines.length, Number(paid_total), Number(grand_total)].join(' ');

  /** What goes wrong on the way of a request, or at the service. */
  function mishap(chance: Chance): Fault {
    const match = chance.pick([
      '^POST /api/orders$',
      '^POST /api/orders/\\d+/lines$',
      '^POST /api/orders/-?\\d+/(lines|payments)$',
      '^PATCH /api/orders/-?\\d+/checkout-adjustments$',
      '^POST /api/resources/reservations$',
      '^POST /api/pos/local-command$',
      // A stream has no end to wait for, and goes on at the stand-in when its reply is lost.
      '^(POST|GET) /api/(?!order-events)',
    ]);
    const fault = chance.pick<Partial<Fault>>([
      { cut: 'before' },
      { cut: 'after' },
      { cut: 'after' },
      { cut: 'midway' },
      { fail: { status: 503 } },
      { fail: { status: 500, code: 'MYSQL_CONNECTION_LOST' } },
      { fail: { status: 409, code: 'SOLD_OUT', message: 'Not now.' } },
    ]);
    return { match, ...fault, times: chance.between(1, 2) };
  }

  async function act(register: Frame, kind: Kind, mark: string, luck: number): Promise<Deed> {
    try {
      if (kind === 'order') return { mark, done: await register.evaluate(placeTicket, mark) };
      await register.evaluate(sell, { kind, mark, luck, areSeveral });
      return { mark, done: true };
    } catch {
      return { mark, done: false };
    }
  }
}

/** On the page: places a ticket, and tries once more when it is refused. False when it then is given up. */
async function placeTicket(mark: string): Promise<boolean> {
  const { state, ticket } = globalThis.operations;
  Object.assign(state.cartMeta, { notes: mark, sales_type_id: ticket.salesTypeRows(state.posData!)[0]!.id });
  state.cart.push({ item_id: 1, name: 'Es Kopi', quantity: 1, unitPrice: 22_000 });
  await ticket.submitOrder();
  if (state.cart.length) await ticket.submitOrder();
  const isPlaced = state.cart.length === 0;
  if (!isPlaced) ticket.beginTicket();
  return isPlaced;
}

/** On the page: places the ticket that was on its way when the page was loaded again. False when there is none. */
async function finishOrder(): Promise<boolean> {
  const { state, ticket } = globalThis.operations;
  const placing = localStorage.getItem('kuvo.placing-draft');
  if (!state.cart.length && !placing) return false;
  while (!state.cart.length) {
    const { draft } = await globalThis.POSBridge!.localPosData({ action: 'draft' });
    if (draft?.state === 'placed' && draft.draftId === placing) return true;
    await new Promise(done => setTimeout(done, 20));
  }
  for (let attempt = 0; attempt < 3 && state.cart.length; attempt++) await ticket.submitOrder();
  const isPlaced = state.cart.length === 0;
  if (!isPlaced) ticket.beginTicket();
  return isPlaced;
}

interface Sale {
  kind: Kind;
  mark: string;
  luck: number;
  areSeveral: boolean;
}

function shownOrders(): Order[] {
  return globalThis.operations.state.posData!.orders.filter(({ notes }) => notes?.startsWith('order-'));
}

/** On the page: adds to a bill, takes a payment or books a table. */
async function sell({ kind, mark, luck, areSeveral }: Sale): Promise<void> {
  const { api, inRows, onBill, state, sendBillChange, sendChange, ticket } = globalThis.operations;
  const as = (method: string, body: object) => ({ method, body: JSON.stringify(body), timeoutMs: 5000 });
  if (kind === 'booking') {
    const guests = { store_id: 1, customer_name: mark, party_size: 2 };
    const list = '/api/resources/reservations?store_id=1';
    const arrived = inRows<{ customer_name: string }, object>(list, row => row.customer_name === mark, Object);
    await sendChange('/api/resources/reservations', { ...as('POST', guests), arrived });
    return;
  }
  const isOpen = ({ closed_time, outstanding }: Order) => !closed_time && Number(outstanding ?? 0) > 20_000;
  const bills = state.posData!.orders.filter(isOpen);
  const bill = bills[Math.floor(luck * bills.length)]!;
  const address = `/api/orders/${bill.id}`;
  if (kind === 'lines') {
    Object.assign(state, { order: bill, editingOrderId: bill.id });
    state.cart.push({ item_id: 1, name: 'Es Kopi', quantity: 1, unitPrice: 22_000, notes: mark });
    await ticket.submitOrder();
    if (!state.cart.length) return;
    ticket.beginTicket();
    throw new Error('The bill took no more.');
  }
  const { data: now } = await api<{ data: Order }>(address).catch(() => ({ data: bill }));
  const fees = as('PATCH', { action: 'default_fees', expected_update_time: now.update_time });
  // They are refused when somebody else has changed the bill since.
  if (!areSeveral) await sendBillChange(now, `${address}/checkout-adjustments`, fees).catch(() => undefined);
  const payment = { method_key: 'cash', amount: 1000, tendered_amount: 1000, reference: mark };
  const arrived = onBill(bill.id, ({ payments }) => payments.find(({ reference }) => reference === mark) ?? null);
  await sendBillChange(bill, `${address}/payments`, { ...as('POST', payment), noLiveWriteQueue: true, arrived });
}

/** On the page: the cashier wants the saved work sent, and may go on selling meanwhile. */
async function pressSync(waits: boolean): Promise<void> {
  const done = globalThis.operations.offline.syncSavedWorkNow(document.createElement('button'));
  if (waits) await done;
}

/** On the page: answers how much still waits at the end. */
async function sendEverything(): Promise<number> {
  const { offline } = globalThis.operations;
  const left = () => offline.offlinePendingCount() + offline.refusedCount();
  for (let attempt = 0; attempt < 20; attempt++) {
    const { deferred } = await offline.syncOfflineOrders({ force: true });
    if (!left() && !deferred) return 0;
    await new Promise(done => setTimeout(done, 200));
  }
  return left();
}
