/*
 * Makes an open bill through the service, changes its member, notes, guests, table or delivery
 * address on a register, leaves the ticket, and polls the service until the bill has the change.
 * walk pairs entries of FIELDS with those of EXITS, and the bill that order makes supplies the
 * starting values which the expectations build on. The tests of one walk share a page, so they run
 * one after the other, each with its own tables and bill. Further browser tests let the PATCH of
 * an address or guest count fail, hang or overlap with other work. The tablet walk cuts the
 * network after the bill is opened and restores it before the bill is checked.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import { setTimeout } from 'node:timers/promises';
import type { Frame } from 'playwright-core';
import type { Fault } from '../sandbox/sandbox';
import type { Order, Table } from '../src/shared/records';
import { printAtOnce } from './printed-at-once';
import { eventually, holdRequests, type Program, type Tablet, useProgram } from './program';
import { askService, chooseProduct, openCatalogOf, openRegister } from './register';

/**
 * Only the keys in want are compared, so an entry that should also leave something alone has to
 * name it there.
 */
interface Field {
  /** What the bill is to have, and what the cashier does for it on a ticket that adds to the bill. */
  want: Partial<Order>;
  /**
   * The table is a second one without a bill, which only the table entry uses. What the promise
   * resolves to is ignored.
   */
  change(register: Frame, table: Table): Promise<unknown>;
  isDelivery?: boolean;
}

/**
 * The keys become test names and are what walk gets as its list. Entries that save the details
 * dialog also want notes 'No ice', because saving one detail must not lose the others.
 */
const FIELDS: Record<string, Field> = {
  member: {
    want: { member_name: 'Kirana Halimun' },
    async change(register) {
      // The first one was tapped by mistake.
      for (const name of ['Bima', 'Kirana']) {
        await register.click('[data-pos-member-picker]');
        await register.locator('.member-tile', { hasText: name }).click();
        // The second pick starts only when the first shows on the button, so this really replaces
        // a member. hasText matches a part, so 'Kirana' finds 'Kirana Halimun'.
        await register.locator('.cashier-member-button', { hasText: name }).waitFor();
      }
    },
  },
  memo: {
    want: { notes: 'No ice\nTanpa gula\nstruk ke PT Maju' },
    // The bill starts with 'No ice' and each round adds a text, which makes three lines. No line
    // break is typed, so the register has to put each text on a line of its own.
    async change(register) {
      for (const text of ['Tanpa gula', 'struk ke PT Maju']) {
        await register.click('.ticket-memo');
        // The keyboard types into whatever has the focus, so without this wait the first letters
        // could go elsewhere.
        await register.locator('.modal [name="notes"]:focus').waitFor();
        await register.page().keyboard.type(text);
        await save(register);
      }
    },
  },
  persons: {
    want: { guest_count: 5, notes: 'No ice' },
    async change(register) {
      await openDetails(register);
      await register.fill('.modal [name="guests"]', '5');
      await save(register);
    },
  },
  table: {
    want: { table_name: 'Moved', guest_count: 2, notes: 'No ice' },
    async change(register, table) {
      // The dialog has the tables that the register knew when it opened, and this one has only just been made.
      const isKnown = (id: number) => globalThis.operations.state.posData!.tables.some(known => known.id === id);
      // The function runs in the page, where it can't see this scope, so the id is handed over as
      // an argument.
      await register.waitForFunction(isKnown, table.id);
      await openDetails(register);
      // Each test in a walk makes another table called 'Moved', so only the id tells the right
      // option.
      await register.selectOption('.modal [name="table"]', String(table.id));
      await save(register);
    },
  },
  address: {
    isDelivery: true,
    want: { delivery: { customer_name: 'Wira', customer_phone: '0812', address: 'Jl. Mawar 16' } as Order['delivery'] },
    // There is no dialog and nothing to save here: the address is only typed, and the exit that
    // follows is all the register gets before the bill is checked.
    change: register => register.fill('#delivery-address', 'Jl. Mawar 16'),
  },
};

/**
 * Each exit waits for a sign that it is through, since the next test uses the same page. walk
 * recognizes the last one by identity, because it alone adds a second line to the bill.
 */
const EXITS: Record<string, (register: Frame) => Promise<unknown>> = {
  async '"Pay"'(register) {
    await register.click('[data-pos-pay]');
    await register.locator('#payment-form').waitFor();
    await register.page().keyboard.press('Escape');
    await register.locator('#payment-form').waitFor({ state: 'detached' });
  },
  async 'back to the floor'(register) {
    await register.getByRole('link', { name: 'Cashier', exact: true }).last().click();
    await register.locator('.cashier-order-setup').waitFor();
  },
  async 'one more dish and "Order"'(register) {
    await chooseProduct(register, 'Americano');
    await register.getByRole('button', { name: /^Add (to order|item)$/ }).click();
    await register.click('#review-order');
    // The emptied cart shows that the register is done with the dish. Without this wait the
    // network could come back, or the check begin, in the middle of it.
    await register.waitForFunction(() => !globalThis.operations.state.cart.length);
  },
};

/** On the page: the service gets what the tablet keeps. Answers how much it still has. */
async function sendAll(): Promise<number> {
  const { offline, state } = globalThis.operations;
  if (state.offlineMode.active) await offline.syncSavedWorkNow(document.createElement('button'));
  // Zero needs both an empty queue and the end of offline mode. With nothing pending but the mode
  // still on it answers 0 + 1 = 1, and the caller asks again. The button above is a throwaway that
  // is never put on the page.
  return offline.offlinePendingCount() + Number(state.offlineMode.active);
}

async function openDetails(register: Frame): Promise<void> {
  await register.click('[data-action="ticket-note"][aria-expanded]');
  await register.click('[data-ticket-operation="edit"]');
}

/**
 * Waits until the dialog is gone, so that it can't cover what the next step clicks.
 */
async function save(register: Frame): Promise<void> {
  await register.click('#save-details');
  await register.locator('.modal').waitFor({ state: 'detached' });
}

// The browser and the tablet may run side by side. The suites inside allow one test at a time, as
// their tests share a page.
describe('what is changed on the ticket of an open bill is on the bill', { concurrency: true }, () => {
  const program = useProgram();

  // Registers one test for each field and exit: five fields give 15 in the browser, two give 6 on
  // the tablet. It runs while the suite is being described, so the page comes as a function that
  // is called later, in the hook. Without cutOff the network stays as it is.
  function walk(open: () => Promise<Frame>, fields: string[], cutOff = async (_isCut: boolean) => {}): void {
    let register: Frame;
    before(async () => {
      register = await open();
      await printAtOnce(register.page());
    });
    for (const name of fields)
      for (const [exit, leave] of Object.entries(EXITS))
        test(`${name}, ${exit}`, async () => {
          const { want, change, isDelivery } = FIELDS[name]!;
          // The bill sits at the first table and may move to the second. New ones for each test
          // keep earlier bills out of the way.
          const [table, free] = [await newTable(program, 'Sat'), await newTable(program, 'Moved')];
          const { id } = await order(program, isDelivery ? null : table);
          await register.evaluate(async bill => {
            const { registerCatalog, workspace } = globalThis.operations;
            await registerCatalog.posData(true, true);
            await workspace.openTableOrder(bill, { addItems: true });
          }, id);
          await register.locator('.existing-order').waitFor();
          // The bill is opened with the network on, then the change and the exit both happen
          // without it. cutOff(false) must finish before the bill is asked for.
          await cutOff(true);
          await change(register, free);
          await leave(register);
          await cutOff(false);
          await eventually(async () => {
            const bill = await askService<Order>(program, 'GET', `/api/orders/${id}`);
            const { customer_name, customer_phone, address } = bill.delivery ?? {};
            const shown = { ...bill, delivery: { customer_name, customer_phone, address } };
            // Picks out of the bill just what want names. For persons after "Pay" the result is
            // [1, { guest_count: 5, notes: 'No ice' }]. The delivery was cut down to three fields
            // above because want has only those, and the cast merely satisfies the type checker.
            const found = Object.keys(want).map(field => [field, shown[field as 'notes']]);
            return [bill.lines.length, Object.fromEntries(found)];
          }, [leave === EXITS['one more dish and "Order"'] ? 2 : 1, want]);
        });
  }

  describe('in a browser', { concurrency: 1 }, () => {
    walk(async () => (await openCatalogOf(program, 'hendra')).mainFrame(), Object.keys(FIELDS));

    // Inside this callback, before is an address and hides the hook of that name. walk stands
    // outside and still uses the hook.
    const [typed, before] = ['Jl. Baru 22', 'Jl. Mawar 6'];
    // Each trouble comes with the address that the bill must end up with. If a later try can
    // succeed it is the typed one. If each try fails it stays 'Jl. Mawar 6' from order, and the
    // cashier must get on all the same.
    const troubles: Record<string, [fault: Omit<Fault, 'match'> | 'slow line', address: string]> = {
      'is busy': [{ times: 1, fail: { status: 503 } }, typed],
      'never hears of it': [{ times: 1, cut: 'before' }, typed],
      'answers too late': [{ times: 1, delay: 12_000 }, typed],
      'hears of it after 11 seconds each time': ['slow line', typed],
      'fails each time': [{ fail: { status: 500 } }, before],
    };
    const presses = { '"Order"': '#review-order', '"Pay"': '[data-pos-pay]' };
    for (const [trouble, [fault, address]] of Object.entries(troubles))
      for (const [name, button] of Object.entries(presses))
        test(`an address for which the service ${trouble}, and ${name} until it is done`, async () => {
          const register = await openCatalogOf(program, 'sari');
          const { id } = await order(program, null);
          await register.evaluate(bill => globalThis.operations.workspace.openTableOrder(bill, { addItems: true }), id);
          await register.locator('.existing-order').waitFor();
          if (name === '"Order"') {
            await chooseProduct(register.mainFrame(), 'Americano');
            await register.getByRole('button', { name: /^Add (to order|item)$/ }).click();
          }
          if (fault === 'slow line')
            await register.route(`**/api/orders/${id}`, async route => {
              // This setTimeout is the one that returns a promise. The request is held before it
              // leaves the browser, each time anew, while reads pass at once.
              if (route.request().method() === 'PATCH') await setTimeout(11_000);
              // Nobody waits for it any more.
              await route.fallback().catch(() => undefined);
            });
          else program.sandbox.addFault({ match: `^PATCH /api/orders/${id}$`, ...fault });
          await register.fill('#delivery-address', typed);
          // Presses again on each poll, as a cashier would. A click that finds no enabled button
          // within half a second is ignored. The answer is false until the payment form is open or
          // the bill has its second line, and only then the address, so an address that arrives
          // alone is not enough.
          const isDone = async () => {
            await register
              .locator(`${button}:enabled`)
              .click({ timeout: 500 })
              .catch(() => undefined);
            const { lines, delivery } = await askService<Order>(program, 'GET', `/api/orders/${id}`);
            const isPaying = await register.locator('#payment-form').isVisible();
            return (isPaying || lines.length === 2) && delivery?.address;
          };
          await eventually(isDone, address);
        });

    test('an address that somebody corrects elsewhere, after it had trouble here, stays', async () => {
      const register = await openCatalogOf(program, 'sari');
      const { id } = await order(program, null);
      await register.evaluate(bill => globalThis.operations.workspace.openTableOrder(bill, { addItems: true }), id);
      await register.locator('.existing-order').waitFor();
      const address = `/api/orders/${id}`;
      // The single fault is spent on the register's own try, and waiting for its message makes
      // sure of that before the correction is sent the same way.
      program.sandbox.addFault({ match: `^PATCH ${address}$`, times: 1, fail: { status: 503, message: 'Busy.' } });
      await register.fill('#delivery-address', typed);
      await register.click('[data-pos-pay]');
      await register.getByText('Busy.').first().waitFor();
      const { delivery, update_time } = await askService<Order>(program, 'GET', address);
      const corrected = { ...delivery, address: 'Jl. Melati 3' };
      // The update time was read just now, after the failed try, so the correction refers to the
      // current bill.
      await askService(program, 'PATCH', address, { expected_update_time: update_time, delivery: corrected });
      await register.click('[data-pos-pay]:enabled');
      await register.getByText('The address was not changed').waitFor();
      await register.locator('#payment-form').waitFor();
      assert.equal((await askService<Order>(program, 'GET', address)).delivery?.address, 'Jl. Melati 3');
    });

    test('an address that is typed while the last try fails is the one that arrives', async () => {
      const register = await openCatalogOf(program, 'sari');
      const { id } = await order(program, null);
      await register.evaluate(bill => globalThis.operations.workspace.openTableOrder(bill, { addItems: true }), id);
      await register.locator('.existing-order').waitFor();
      const address = `/api/orders/${id}`;
      program.sandbox.addFault({ match: `^PATCH ${address}$`, times: 3, fail: { status: 500 } });
      await register.fill('#delivery-address', typed);
      const fails = () => register.waitForResponse(response => response.request().method() === 'PATCH');
      // The wait for the response is set up before the click, so a quick answer can't be missed.
      // These are two of the three failures, and the held request below meets the third.
      for (const _try of [1, 2]) await Promise.all([fails(), register.click('[data-pos-pay]:enabled')]);
      const letGo = await holdRequests(register, 'PATCH', /^\/api\/orders\/\d+$/);
      await register.click('[data-pos-pay]:enabled');
      // Typed while the request with the old address is still held. When that one is let go and
      // fails, the next press must send this address.
      await register.fill('#delivery-address', 'Jl. Melati 3');
      await Promise.all([fails(), letGo()]);
      await register.click('[data-pos-pay]:enabled');
      await register.locator('#payment-form').waitFor();
      assert.equal((await askService<Order>(program, 'GET', address)).delivery?.address, 'Jl. Melati 3');
    });

    test('who pays while a change is on its way pays what the bill says then', async () => {
      const register = await openCatalogOf(program, 'sari');
      const { id } = await order(program, await newTable(program, 'Sat'));
      program.sandbox.addFault({ match: `^PATCH /api/orders/${id}$`, delay: 1500, times: 1 });
      assert.equal(await register.evaluate(payWhileChanging, id), 5);
    });
  });

  describe('on a tablet without a network', { concurrency: 1 }, () => {
    let tablet: Tablet;
    const open = async () => {
      tablet = await openRegister(program, 'bagus');
      return tablet.register;
    };
    // The box that cuts the network is on the device, outside the register's frame, which is why
    // the whole tablet is kept. After reconnecting, sendAll is repeated until nothing is left.
    walk(open, ['address', 'memo'], async isCut => {
      await tablet.device.locator('#no-network').setChecked(isCut);
      if (!isCut) await eventually(() => tablet.register.evaluate(sendAll), 0);
    });
  });
});

/** On the page: how many guests the payment knows of, after somebody has looked at their bill and counted 5. */
async function payWhileChanging(id: number): Promise<number | undefined> {
  const { api, state, ticket, workspace } = globalThis.operations;
  await workspace.openTableOrder(id);
  const body = JSON.stringify({ expected_update_time: state.order!.update_time, guest_count: 5 });
  // Not awaited yet: the test delays this PATCH by 1.5 seconds, so the checkout starts while it is
  // on its way. The guest count is read after both are done and must be 5, not the 2 the bill
  // began with.
  const changed = api(`/api/orders/${id}`, { method: 'PATCH', body });
  await ticket.checkoutCurrentTicket(id);
  await changed;
  return state.order?.guest_count;
}

async function newTable(program: Program, name: string): Promise<Table> {
  return askService<Table>(program, 'POST', '/api/resources/tables', { store_id: 1, name, capacity: 4, active: true });
}

/**
 * Without a table it is a delivery. Both kinds start with 2 guests, 'No ice' and one line, and the
 * expectations above depend on these values.
 */
function order(program: Program, table: Table | null): Promise<Order> {
  const delivery = { customer_name: 'Wira', customer_phone: '0812', address: 'Jl. Mawar 6', province: '', city: '' };
  return askService(program, 'POST', '/api/orders', {
    store_id: 1,
    ...(table
      ? { channel: 'dine_in', sales_type_id: 1, table_id: table.id }
      : { channel: 'delivery', sales_type_id: 3, delivery }),
    guest_count: 2,
    notes: 'No ice',
    lines: [{ item_id: 5, quantity: 1 }],
  });
}
