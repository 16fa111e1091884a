/*
 * Checks that nothing of one guest ends up with the next. Each walk test resets the register,
 * brings it into one of the states, leaves by one of the exits and orders a single coffee, which
 * must reach the service plain while earlier bills and typed tickets stay as they were. The tests
 * of a group share one counter, with its register and four tables, and so run in turn. The same
 * checks run in a browser, on a tablet and on a tablet with its own database, joined by tests for
 * payments, price lists and members.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { setTimeout } from 'node:timers/promises';
import type { Frame } from 'playwright-core';
import type { Order, SalesType, Table } from '../src/shared/records';
import { PATIENCE } from '../tools/testing/until';
import { printAtOnce } from './printed-at-once';
import { eventually, type Program, useProgram } from './program';
import {
  askService,
  loadAgain,
  openCatalogOf,
  openLocalRegister,
  openRegister,
  payInCash,
  searchProducts,
  serviceRows,
} from './register';

/** One register, with tables of its own. */
interface Counter {
  register: Frame;
  /** At `taken` and `other` guests have ordered from the evening menu. */
  tables: Record<'sat' | 'taken' | 'other' | 'free', Table>;
  /** The bill of the guests at `taken`. */
  bill: Order;
  /** Whether it has been paid. */
  paid?: boolean;
  /** The dishes that were typed and not ordered, and for whom. */
  typed?: string;
  /** The last guest wasn't served as hoped, and who knows how the register stands there. */
  confused?: boolean;
  /** Some guests have come for whom `sat` was kept; answers their name. */
  reserve(): Promise<string>;
}

/** What a cashier has in hand when the next guest comes. */
const STATES: Record<string, (counter: Counter) => Promise<unknown>> = {
  // The ticket had a note, a member and a discount when its only dish went. All of these sit
  // beside the dishes, so an empty cart alone doesn't show that they are gone.
  async 'a guest whose only dish was taken off'({ register, tables }) {
    await sit(register, tables.sat);
    await add(register, 'Cappuccino');
    await dressUp(register);
    await takeOff(register);
  },
  async 'a caller who hung up'({ register }) {
    await serve(register, 'delivery');
    await add(register, 'Cappuccino');
    // The name of the caller is typed into the delivery form, and must not turn up as the
    // recipient of a later order.
    await register.fill('#delivery-name', 'Wira');
    await takeOff(register);
  },
  async 'guests of a reservation who still read the menu'({ register, reserve }) {
    // The reservation is made anew each time and found by the name it answers. Opening its bill
    // ties the ticket to the reservation without any dish in it.
    const name = await reserve();
    await register.click('.rail-tool[href="#pos/reservations"]');
    await register.click('[data-pos-reservation-filter="arrived"]');
    await register.locator('.reservation', { hasText: name }).locator('[data-start-reservation-bill]').click();
    await register.locator('.product-card').first().waitFor();
  },
  async 'a member who was looked for'({ register, tables }) {
    await sit(register, tables.sat);
    await register.click('[data-pos-member-picker]');
    await register.locator('.member-tile').first().waitFor();
  },
  async 'an order without a reply that was taken off'({ register, tables }) {
    await sit(register, tables.sat);
    await add(register, 'Cappuccino');
    const page = register.page();
    const orders = ({ pathname }: URL) => pathname === '/api/orders';
    // The order is passed on to the service, but the register never gets the reply and sees a
    // failed request. Other methods on this exact path are cut off as well, while the path of a
    // single order isn't touched.
    await page.route(orders, async route => {
      if (route.request().method() === 'POST') await route.fetch();
      await route.abort();
    });
    await register.click('#review-order');
    // The register must have given up on the attempt before the route is lifted, so that it really
    // meets the failure.
    await register.locator('#review-order[aria-busy="true"]').waitFor({ state: 'detached' });
    await page.unroute(orders);
    await takeOff(register);
  },
  async 'a bill that was only looked at'({ register, tables }) {
    await sit(register, tables.taken);
    await register.locator('.existing-order').waitFor();
  },
  async 'a bill at the side of the floor'({ register, tables }) {
    await openBill(register, tables.taken);
  },
  async 'a payment that was put off'({ register, tables }) {
    await openPayment(register, tables.taken);
    // The payment form is closed without paying, so the bill has to be as open and unchanged as
    // before.
    await register.page().keyboard.press('Escape');
    await register.locator('#payment-form').waitFor({ state: 'detached' });
  },
  async 'a bill that was paid'(counter) {
    const { register, tables } = counter;
    await openPayment(register, tables.taken);
    await payInCash(register);
    await register.locator('#payment-form').waitFor({ state: 'detached' });
    // Tells the check at the end that this bill should have money on it. The next reset finds no
    // open bill at the table and orders a new one.
    counter.paid = true;
  },
  async 'a sale from a price list that was paid'({ register }) {
    await serve(register, 'pickup');
    // This list takes a tenth off. If it stayed in force for the next guest, the coffee would no
    // longer cost the expected 22000.
    await register.selectOption('#pos-catalog-menu', { label: 'Reseller' });
    await add(register, 'Americano');
    await goToPayment(register);
    await payInCash(register);
    await register.locator('#payment-form').waitFor({ state: 'detached' });
  },
  async 'a price list from which the only dish was taken off'({ register }) {
    await serve(register, 'pickup');
    await register.selectOption('#pos-catalog-menu', { label: 'Reseller' });
    await add(register, 'Cappuccino');
    await takeOff(register);
  },
  async 'prices that were only looked at'({ register, tables }) {
    await sit(register, tables.sat);
    // Only the prices are switched here and no dish is added, so there is no ticket that would
    // carry the choice away.
    await register.selectOption('#pos-catalog-menu', { label: 'Malam' });
  },
  async 'a price list from the setup, and a bill that was paid first'(counter) {
    await toFloor(counter.register);
    await counter.register.selectOption('#cashier-multi-menu', { label: 'Malam' });
    // The list is chosen on the floor before the register turns to a bill that has its own menu.
    // The choice is thus still unused when the bill is done, and has to be dropped for the next
    // guest.
    await STATES['a bill that was paid']!(counter);
  },
  async 'a price list from the setup, and dishes that were typed for others first'(counter) {
    await toFloor(counter.register);
    await counter.register.selectOption('#cashier-multi-menu', { label: 'Malam' });
    await STATES['dishes for a bill']!(counter);
  },
  async 'a ticket that made way for a price list, and was paid'({ register }) {
    await serve(register, 'pickup');
    await add(register, 'Americano');
    await register.selectOption('#pos-catalog-menu', { label: 'Reseller' });
    // With a dish in the ticket, the change of list has to be confirmed. The ticket is then set
    // aside as a draft, and is taken up again from the floor and paid.
    await register.click('[data-change-menu]');
    await toFloor(register);
    await pressFor(register, '[data-pos-resume-draft]', '.ticket-line');
    await goToPayment(register);
    await payInCash(register);
    await register.locator('#payment-form').waitFor({ state: 'detached' });
  },
  async 'dishes for a table'(counter) {
    const { register, tables } = counter;
    await sit(register, tables.sat);
    await add(register, 'Cappuccino');
    await dressUp(register);
    // Has to read exactly as keptTickets() describes a draft: the names of the dishes, then the
    // table. With a table called "sat 1" that is "Cappuccino for sat 1".
    counter.typed = `Cappuccino for ${tables.sat.name}`;
  },
  async 'dishes for a bill'(counter) {
    const { register, tables, bill } = counter;
    await sit(register, tables.taken);
    await add(register, 'Cappuccino');
    // A draft for a bill that exists already is described by the id of the bill instead of the
    // name of the table.
    counter.typed = `Cappuccino for ${bill.id}`;
  },
};

/** How the cashier gets to the next guest. Answers the table at which that one sits. */
const EXITS: Record<string, (counter: Counter) => Promise<Table | null>> = {
  async '"Cashier", a free table'({ register, tables }) {
    await toFloor(register);
    return sit(register, tables.free);
  },
  async '"Cashier", "Take Away"'({ register }) {
    await serve(register, 'pickup');
    return null;
  },
  async '"New", a free table'({ register, tables }) {
    // Which of these controls is there depends on the state that came before. If the first isn't
    // visible, the floor is opened and the same locator is resolved again there.
    const ways = register.locator('[data-action="new-ticket"], [data-pos-clear-table], [data-table-order-close]');
    if (!(await ways.first().isVisible())) await toFloor(register);
    await ways.first().click();
    return sit(register, tables.free);
  },
  async 'a look at another bill'({ register, tables }) {
    await toFloor(register);
    // Opening the bill of other guests in between could bring their menu, member or note into the
    // register, and the free table must get none of it.
    await sit(register, tables.other);
    await toFloor(register);
    return sit(register, tables.free);
  },
  async 'a reload'({ register, tables }) {
    // After a reload only what the register has stored is left, so typed tickets have to survive
    // it and everything else has to stay away.
    await loadAgain(register);
    await toFloor(register);
    return sit(register, tables.free);
  },
};

/**
 * The two states that leave a draft behind. They are named here because they are also walked
 * through further exits, such as the reload.
 */
const TYPED = ['dishes for a table', 'dishes for a bill'];

const PRICED = 'a sale from a price list that was paid';

/** Where it matters who answers the register: the service, its copy of the outlet, or its own database. */
const ON_TABLETS = ['a bill that was paid', 'dishes for a bill'];

// One register after the other: each hears of every order of the others, and reads it.
describe('one guest at a time', () => {
  const program = useProgram();
  let evening: SalesType;
  before(async () => {
    const types = () => serviceRows<SalesType>(program, '/api/sales-types');
    const usual = await types();
    // Each list is built on a usual sales type and takes over its channel. "Malam" is half as much
    // again, so 22.000 becomes 33.000, and "Reseller" is a tenth less.
    for (const [name, base, percent] of [
      ['Malam', 'Dine In', 50],
      ['Reseller', 'Take Away', -10],
    ] as const) {
      const { id, channel } = usual.find(type => type.name === base)!;
      await askService(program, 'POST', '/api/sales-types', {
        ...{ store_id: 1, name, category: channel, active: true },
        multi_menu: {
          ...{ parent_sales_type_id: id },
          ...{ general_adjustment_percent: percent, member_adjustment_percent: percent },
        },
      });
    }
    // The types are read again because the first answer was fetched before the lists existed. The
    // resets need the id of this one to order for the guests who are already seated.
    evening = (await types()).find(({ name }) => name === 'Malam')!;
  });

  /** Runs tests on this register. */
  function useCounter(open: () => Promise<Frame>) {
    let counter: Counter;
    // The bill is still empty after this. The first reset finds no order at the new tables,
    // creates one and so fills it before any test reads it.
    before(async () => {
      const tables = await newTables(program);
      counter = { ...tables, register: await open() };
      await printAtOnce(counter.register.page());
    });
    after(() => counter.register.page().context().close());
    return (name: string, work: (counter: Counter) => Promise<void>) =>
      test(name, async () => {
        // If the reset itself fails, the counter is marked as confused and the failure is passed
        // on, so that the next test starts with the thorough reset.
        await startAnew(program, counter, evening).catch(failure => {
          counter.confused = true;
          throw failure;
        });
        // The mark is set before the work and taken back only after it has succeeded. A test that
        // throws anywhere leaves it set, and one failure doesn't drag the following tests along.
        counter.confused = true;
        await work(counter);
        counter.confused = false;
      });
  }
  type Run = ReturnType<typeof useCounter>;

  /** After each state and exit, the next guest buys one coffee, and nothing else; what was typed or billed before is there. */
  function walk(run: Run, states: string[], exits: string[]): void {
    for (const state of states)
      for (const exit of exits)
        run(`${state}: ${exit}`, async counter => {
          await STATES[state]!(counter);
          const table = await EXITS[exit]!(counter);
          const { register, bill, typed, paid } = counter;
          // The memo is the note on the line of the coffee and is unique across all counters, so
          // the order can be found among those of the other registers.
          const memo = `guest ${++guests}`;
          await add(register, 'Americano', memo);
          await register.click('#review-order');
          // An empty cart alone could also be a moment within the sending, so both conditions have
          // to hold before the tickets that were kept are looked at.
          await register.waitForFunction(() => {
            const { cart, submittingOrder } = globalThis.operations.state;
            return !cart.length && !submittingOrder;
          });
          // The comparison is exact: the right place and menu, one coffee at its usual price of
          // 22000, one guest. Anything left over from before would show up under "others", as
          // another menu or as a second line.
          assert.deepEqual(inShort(await orderWith(program, memo)), {
            place: table?.name ?? '',
            menu: table ? 'Dine In' : 'Take Away',
            lines: ['1 × 22000'],
            guests: 1,
            others: [],
          });
          // A state that typed nothing must leave no draft at all, and one that did must leave
          // exactly that one.
          assert.deepEqual(await register.evaluate(keptTickets), typed ? [typed] : []);
          const now = await askService<Order>(program, 'GET', `/api/orders/${bill.id}`);
          // The bill of the seated guests must be unchanged as well, and have money on it only if
          // the state paid it.
          assert.deepEqual([inShort(now), now.paid_total > 0], [inShort(bill), !!paid]);
        });
  }
  // One number for all groups, so no memo is used twice during a run.
  let guests = 0;

  function payAtTheTill(run: Run): void {
    run('who waits to pay and wants one thing more has it on the same bill', async ({ register }) => {
      const memo = `guest ${++guests}`;
      await serve(register, 'pickup');
      await add(register, 'Americano', memo);
      await goToPayment(register);

      // The note is changed twice, once abandoned and once saved. "In a bag" must be forgotten,
      // and only "With a lid" may be on the bill in the end.
      await register.click('[data-checkout-edit]');
      await register.fill('#bill-change-form [name="notes"]', 'In a bag');
      await register.click('#cancel-bill-change');
      await register.locator('#payment-form').waitFor();
      await register.click('[data-checkout-edit]');
      await register.fill('#bill-change-form [name="notes"]', 'With a lid');
      await register.click('#save-bill-change');
      await register.locator('#payment-form').waitFor();

      // Going back to the menu from the payment has to add to the bill that exists already. A
      // second bill with one line each would be the mistake to catch.
      await register.locator('[data-checkout-dock]', { hasText: 'Menu' }).click();
      await add(register, 'Cappuccino');
      await goToPayment(register);
      await payInCash(register);
      await register.locator('#payment-form').waitFor({ state: 'detached' });
      await eventually(async () => {
        // All orders are asked for and not just the open ones, since the bill has been paid by
        // now. The result is one bill with two lines, the saved note and nothing outstanding.
        const all = await askService<Order[]>(program, 'GET', '/api/orders?store_id=1');
        const bills = all.filter(({ lines }) => lines.some(({ notes }) => notes === memo));
        return bills.map(({ lines, notes, outstanding }) => [lines.length, notes, outstanding]);
      }, [[2, 'With a lid', 0]]);
    });
  }

  function waitWithAPriceList(run: Run): void {
    run('a price list waits for the first dish, whatever is looked at meanwhile', async ({ register, tables }) => {
      // Reads the price straight from the first line of the cart, before anything is sent.
      const price = () => register.evaluate(() => globalThis.operations.state.cart[0]!.unitPrice);
      await toFloor(register);
      await register.selectOption('#cashier-multi-menu', { label: 'Malam' });
      // Between the choice of the list and the first dish come a foreign bill, the page of orders
      // and an empty table. None of them may use up the list, so the coffee costs 33.000 at the
      // table where it is typed.
      await sit(register, tables.other);
      await register.click('.rail-tool[href="#pos/orders"]');
      await toFloor(register);
      await sit(register, tables.sat);
      await toFloor(register);
      await sit(register, tables.free);
      await add(register, 'Americano');
      assert.equal(await price(), 33_000);
      // The channel that is chosen already.
      await toFloor(register);
      // Pressing the channel that is already active must not give the ticket its usual prices
      // back.
      await register.click('[data-order-channel="dine_in"]');
      await sit(register, tables.free);
      assert.equal(await price(), 33_000);
      await toFloor(register);
      await sit(register, tables.sat);
      await add(register, 'Americano');
      // The list went to the ticket of the first dish. The next ticket, at another table, is back
      // at the usual 22.000.
      assert.equal(await price(), 22_000);
    });
  }

  function orderForAMember(run: Run): void {
    run('a member who comes with the second round is on the bill', async ({ register, tables }) => {
      const orderACoffee = async () => {
        const memo = `guest ${++guests}`;
        await add(register, 'Americano', memo);
        await register.click('#review-order');
        await register.waitForFunction(() => !globalThis.operations.state.submittingOrder);
        return memo;
      };
      await sit(register, tables.sat);
      await orderACoffee();
      await toFloor(register);
      await sit(register, tables.sat);
      await register.click('[data-pos-member-picker]');
      await register.locator('.member-tile', { hasText: 'Kirana' }).click();
      // The bill is looked up by the memo of the second round. Two lines on it show that the first
      // round is on the same bill, which now has the member who was chosen only later.
      const bill = await orderWith(program, await orderACoffee());
      assert.deepEqual([bill.lines.length, bill.member_name], [2, 'Kirana Halimun']);
    });
  }

  describe('in a browser', () => {
    const run = useCounter(async () => (await openCatalogOf(program, 'hendra')).mainFrame());
    // All 17 states are walked with the two simplest exits, which makes 34 tests. The slower exits
    // below are kept for the states that leave the most behind.
    walk(run, Object.keys(STATES), ['"Cashier", a free table', '"Cashier", "Take Away"']);
    const others = ['a guest whose only dish was taken off', 'a bill at the side of the floor', PRICED, ...TYPED];
    walk(run, others, ['"New", a free table', 'a look at another bill']);
    walk(run, [...TYPED, PRICED], ['a reload']);
    payAtTheTill(run);
    waitWithAPriceList(run);
    orderForAMember(run);
  });

  describe('on a tablet', () => {
    const run = useCounter(async () => (await openRegister(program, 'bagus')).register);
    walk(run, ON_TABLETS, ['"Cashier", "Take Away"']);
    // One state with all five exits, so that each way to the next guest is also tried on a tablet.
    walk(run, [PRICED], Object.keys(EXITS));
    payAtTheTill(run);
    orderForAMember(run);
  });

  describe('on a tablet with a register database', () => {
    const run = useCounter(async () => (await openLocalRegister(program, 'dewi')).register);
    walk(run, ON_TABLETS, ['"Cashier", "Take Away"']);
    walk(run, [PRICED], Object.keys(EXITS));
    payAtTheTill(run);
    orderForAMember(run);
  });
});

/**
 * Gives each counter four tables of its own, so that registers which sell in the same outlet don't
 * sit down at each other's. The bill stays empty until the first reset.
 */
async function newTables(program: Program): Promise<Omit<Counter, 'register'>> {
  const tables: Partial<Counter['tables']> = {};
  for (const name of ['sat', 'taken', 'other', 'free'] as const) {
    const fields = { store_id: 1, name: `${name} ${++opened}`, capacity: 4, active: true };
    tables[name] = await askService<Table>(program, 'POST', '/api/resources/tables', fields);
  }
  const reserve = async () => {
    const customer_name = `Elok ${++opened}`;
    await askService(program, 'POST', '/api/resources/reservations', {
      store_id: 1,
      customer_name,
      status: 'seated',
      party_size: 4,
      member_id: 2,
      table_id: tables.sat!.id,
      // Not all at once: the outlet keeps only so many places.
      reservation_time: Date.now() + opened * 3_600_000,
      duration_minutes: 30,
    });
    return customer_name;
  };
  return { tables: tables as Counter['tables'], bill: null as never, reserve };
}
/**
 * Shared by tables and reservations of all counters, so each name occurs once and can be looked up
 * by its text.
 */
let opened = 0;

/** Nobody is at the counter; guests sit at `taken` and `other`. */
async function startAnew(program: Program, counter: Counter, { id: sales_type_id }: SalesType): Promise<void> {
  const { register, tables } = counter;
  const open = await openOrders(program);
  // The ids are compared as numbers, so it doesn't matter if one side comes as text.
  const billOf = ({ id }: Table) => open.find(({ table_id }) => Number(table_id) === Number(id));
  // The free tables are cleared each time, since the last guest may have left an order there. The
  // seated guests are cleared only after a failure, when nobody knows what their bills contain.
  for (const bill of [tables.free, tables.sat, ...(counter.confused ? [tables.taken, tables.other] : [])].map(billOf))
    if (bill) await pay(program, bill);
  const order = ({ id }: Table) =>
    askService<Order>(program, 'POST', '/api/orders', {
      store_id: 1,
      channel: 'dine_in',
      sales_type_id,
      table_id: id,
      guest_count: 4,
      notes: 'Birthday',
      member_id: 2,
      lines: [{ item_id: 5, quantity: 2 }],
    });
  // The list of open orders was read before the payments above and still contains the bills just
  // paid. That is why a confused counter orders anew without asking the list.
  if (counter.confused || !billOf(tables.other)) await order(tables.other);
  if (counter.confused || !billOf(tables.taken)) counter.bill = await order(tables.taken);
  // Empties the ticket and the stored drafts. The page keeps running otherwise, with whatever else
  // it remembers from the last guest.
  await register.evaluate(() => {
    globalThis.operations.state.cart = [];
    for (const key of Object.keys(localStorage)) if (key.includes('ticket-drafts')) localStorage.removeItem(key);
    location.hash = '#pos/tables';
  });
  // After a failure, emptying the cart isn't enough, because a dialog or a half-finished step
  // could still be open.
  if (counter.confused) await loadAgain(register);
  Object.assign(counter, { paid: false, typed: undefined });
  await register.locator('.cashier-order-setup').waitFor();
  await showTables(register);
  const tile = (table: Table, look: string) =>
    register.locator(`.floor-table.${look}`, { has: register.locator(`strong:text-is("${table.name}")`) }).waitFor();
  // The register hears of the new bills and payments with some delay. Its tables must show them
  // before the test begins, or the first press could meet the floor of the guest before.
  await Promise.all([tile(tables.taken, 'occupied'), tile(tables.sat, 'free'), tile(tables.free, 'free')]);
}

function pay(program: Program, { id, outstanding }: Order): Promise<unknown> {
  // Goes straight to the service and pays all that is outstanding, so the table is free again
  // whatever the register is showing.
  return askService(program, 'POST', `/api/orders/${id}/payments`, { method_key: 'cash', amount: outstanding });
}

/** A tablet with a register database sends it a moment later. */
async function orderWith(program: Program, memo: string): Promise<Order> {
  // Asks again every 100 ms until the patience runs out, and only among open orders. A bill that
  // has been paid meanwhile wouldn't be found.
  const end = performance.now() + PATIENCE;
  while (performance.now() < end) {
    const order = (await openOrders(program)).find(({ lines }) => lines.some(({ notes }) => notes === memo));
    if (order) return order;
    await setTimeout(100);
  }
  throw new Error(`The service has no order for ${memo}.`);
}

const openOrders = (program: Program) => askService<Order[]>(program, 'GET', '/api/orders?store_id=1&flow=open');

/**
 * Reduces an order to what two guests could mix up. Empty notes, a discount of zero and missing
 * names drop out of "others", so a plain order has an empty list there, while the seated guests
 * have a member and "Birthday".
 */
function inShort(order: Order) {
  const { lines, guest_count, member_name, notes, discount_total, delivery, reservation_id } = order;
  return {
    place: order.table_name ?? '',
    menu: order.sales_type_name,
    lines: lines.map(({ quantity, unit_price }) => `${quantity} × ${unit_price}`),
    guests: guest_count,
    others: [member_name, notes, discount_total, delivery?.customer_name, reservation_id].filter(Boolean),
  };
}

/** On the page. */
function keptTickets(): string[] {
  // The function is sent to the page as text and runs there, so it may use only its own variables
  // and what the page has as globals.
  const { state, ticket } = globalThis.operations;
  return ticket.cashierSavedDrafts().map(({ cart, editingOrderId, meta }) => {
    const table = state.posData!.tables.find(({ id }) => String(id) === String(meta.table_id));
    return `${cart.map(({ name }) => name).join()} for ${editingOrderId ?? table?.name}`;
  });
}

async function toFloor(register: Frame): Promise<void> {
  await register.getByRole('link', { name: 'Cashier', exact: true }).last().click();
  // The floor can come up with the setup for a new order or with a bill still open at its side,
  // and either means that it has arrived.
  await register.locator('.cashier-order-setup, .bill-panel').first().waitFor();
}

async function serve(register: Frame, channel: string): Promise<void> {
  await toFloor(register);
  const close = register.locator('[data-table-order-close]').first();
  // An open bill is closed first, so that the choice of the channel can be reached.
  if (await close.isVisible()) await close.click();
  await register.click(`[data-order-channel="${channel}"]`);
  await register.click('[data-pos-start-order]');
  await register.locator('.product-card').first().waitFor();
}

/** The next guest is served as the last one was. */
async function showTables(register: Frame): Promise<void> {
  // Matches the button only while it isn't pressed. Nothing is clicked if the tables are already
  // shown, so a price list that waits isn't disturbed by a press.
  const dineIn = register.locator('[data-order-channel="dine_in"][aria-pressed="false"]');
  if (await dineIn.isVisible()) await dineIn.click();
}

async function sit(register: Frame, table: Table): Promise<Table> {
  await showTables(register);
  // The name has to match in full, so "sat 1" doesn't find "sat 10". The wait needs a single
  // element, hence the first product. The table is returned so that an exit can pass it on.
  await pressFor(register, `.floor-table:has(strong:text-is("${table.name}"))`, '.product-card >> nth=0');
  return table;
}

async function openBill(register: Frame, table: Table): Promise<void> {
  await sit(register, table);
  await pressFor(register, '.existing-order [data-pos-table-order]', '.bill-panel');
}

/** Other registers order all the time: what they change can take a press away. Whoever sees nothing presses again. */
async function pressFor(register: Frame, button: string, opens: string): Promise<void> {
  await register.click(button);
  const opened = register.locator(opens);
  // A quarter of the patience is given to the first press. The second may fail quietly, because
  // the button can be gone when the first one did work after all, and the last wait decides.
  const isThere = await opened.waitFor({ timeout: PATIENCE / 4 }).then(
    () => true,
    () => false,
  );
  if (!isThere) await register.click(button, { timeout: PATIENCE / 4 }).catch(() => undefined);
  await opened.waitFor();
}

async function openPayment(register: Frame, table: Table): Promise<void> {
  await openBill(register, table);
  await pressFor(register, '[data-table-order-pay]', '#payment-form');
}

/** A register with a database leaves the new bill open first. */
async function goToPayment(register: Frame): Promise<void> {
  await register.click('[data-pos-pay]');
  const checkout = register.locator('[data-table-order-pay]');
  const form = register.locator('#payment-form');
  // Either the payment form comes up at once or the bill with its own button for paying. Waiting
  // for whichever is first avoids a fixed delay on registers that skip the bill.
  await checkout.or(form).first().waitFor();
  if (await checkout.isVisible()) await checkout.click();
  await form.waitFor();
}

async function add(register: Frame, name: string, memo = ''): Promise<void> {
  await searchProducts(register, name);
  await register.locator('.product-card', { hasText: name }).first().click();
  // The note is written even when it is empty. The button has one of two labels, and the pattern
  // accepts both.
  await register.locator('[name="notes"]').fill(memo);
  await register.getByRole('button', { name: /^Add (to order|item)$/ }).click();
  await register.locator('.ticket-line', { hasText: name }).waitFor();
}

async function takeOff(register: Frame): Promise<void> {
  await register.click('[data-cart-dec="0"]');
  // The dialog wants a reason, and the option at index 1 is taken, whatever it says. The wait at
  // the end expects the ticket to be empty, so this suits only a ticket with one line.
  await register.selectOption('.modal [name="reason"]', { index: 1 });
  await register.getByRole('button', { name: 'Continue' }).click();
  await register.locator('.ticket-line').waitFor({ state: 'detached' });
}

/** The ticket gets what belongs to one guest alone. */
async function dressUp(register: Frame): Promise<void> {
  await register.evaluate(() => {
    const { state, ticket } = globalThis.operations;
    // Written straight into the state instead of through dialogs. Member 3 is not the member 2 of
    // the seated guests, so a name that turns up in a later order tells where it came from.
    Object.assign(state.cartMeta, { notes: 'No sugar', member_id: '3', manual_discount_percent: 20 });
    ticket.refreshCart();
  });
}
