/*
 * Orders as guests do on phone-sized windows and checks what the phones show against the bills the
 * service holds. The tests share one program and depend on their order: the first leaves a paid
 * bill at table A4, the second goes on with the same phone, and the last closes the register and
 * compares bills that are new since then. In that storm three phones order side by side while
 * requests fail, each counting the dishes it chose.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Fault } from '../sandbox/sandbox';
import { Chance } from '../sandbox/service/demo/chance';
import type { PaymentMethods } from '../src/shared/records';
import { choose, leaveAsGuest, newOrders, openTray, send, sendUnheard } from './guests';
import { useProgram } from './program';
import { answerRequest, askService, openCatalogOf } from './register';

const SEED = 3;
/**
 * Shared among three phones: 45 makes 15 rounds each and 46 makes 16, because the loop runs while
 * the round is below ORDERS / 3. Text that is no number gives NaN, which skips the rounds and
 * leaves each phone its first dish to send.
 */
const ORDERS = Number(process.env['GUEST_ORDERS'] ?? 45);

/** A phone that only asked from time to time would hear of it later. */
const PUSHED = 6000;

describe("guests' phones", () => {
  const program = useProgram();
  let phones: Page[];
  let phone: Page;
  let register: Page;
  const card = () => phone.locator('.order', { hasText: 'SO-' });
  const answer = (guest: string, review: 'approved' | 'rejected') => answerRequest(register, guest, review);
  const ordersOf = async (table: string) => (await newOrders(program)).filter(({ table_name }) => table_name === table);

  before(async () => {
    register = await openCatalogOf(program, 'hendra');
    await register.evaluate(() => {
      location.hash = '#pos/messages';
    });
    const size = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true };
    phones = await Promise.all([1, 2, 3].map(() => program.window(size)));
    phone = phones[0]!;
    // sitDown is declared below, but the hook runs after the whole describe callback, so it is set
    // by then.
    await sitDown(phone, 'a4');
  });
  const sitDown = async (guest: Page, table: string) => {
    await guest.goto(`${program.sandbox.browserUrl}/menu/kopi-nusantara-menteng?table=menteng-${table}`);
    await leaveAsGuest(guest);
  };

  test('one follows its order from the cashier to the last payment, with a dessert on the same bill', async () => {
    await choose(phone, 'Air Mineral');
    await choose(phone, 'Pisang Goreng Madu');
    await phone.click('#guest-item-form .button.primary');
    await send(phone, 'Rani');
    await phone.getByRole('heading', { name: 'Awaiting cashier approval' }).waitFor();
    await answer('Rani', 'approved');
    await phone.getByRole('heading', { name: 'Order approved.' }).waitFor({ timeout: PUSHED });
    await register.click('#close-order');
    await phone.click('[data-outcome="orders"]');
    await card().getByText('Preparing your order').waitFor();
    const [{ id } = { id: 0 }] = await ordersOf('A4');
    for (const status of ['preparing', 'ready'])
      await askService(program, 'PATCH', `/api/kitchen/orders/${id}/status`, { status });
    await card().getByText('Ready').waitFor({ timeout: PUSHED });

    await card().getByRole('button', { name: 'Add items' }).click();
    await choose(phone, 'Air Mineral');
    await openTray(phone);
    await phone.getByText('Additional items will be sent to the cashier for this bill.').waitFor();
    // Whoever forgot their name sees where it goes, not only that it is missing.
    await phone.click('[data-tray="send"]');
    // Runs in the page and finds what lies topmost 20 pixels in from the left edge, halfway down:
    // a field at left 16 and top 300 with height 44 is probed at (36, 322). A point outside the
    // window yields null and so counts as covered too.
    const isCovered = ([field]: Element[]) => {
      const { left, top, height } = field!.getBoundingClientRect();
      return document.elementFromPoint(left + 20, top + height / 2) !== field;
    };
    assert.equal(await phone.locator('[name="guest_name"]').evaluateAll(isCovered), false);
    await phone.fill('[name="guest_name"]', 'Rani');
    await phone.click('[data-tray="send"]');
    await answer('Rani', 'approved');
    await phone.getByRole('heading', { name: 'Order approved.' }).waitFor();
    await register.click('#close-order');
    const bills = await ordersOf('A4');
    // One inner list means one bill: the second approval added its line to the first bill, and the
    // repeated dish stays a line of its own.
    assert.deepEqual(
      bills.map(({ lines }) => lines.map(({ item_name }) => item_name)),
      [['Air Mineral', 'Pisang Goreng Madu', 'Air Mineral']],
    );
    const { methods } = await askService<PaymentMethods>(program, 'GET', '/api/payment-methods?store_id=1');
    const method_key = methods.find(({ type }) => type === 'cash')!.key;
    await phone.click('[data-outcome="orders"]');
    await askService(program, 'POST', `/api/orders/${id}/payments`, { method_key, amount: bills[0]!.grand_total });
    // Without exact, the text would match any part regardless of case, so Unpaid would do as well.
    await card().getByText('Paid', { exact: true }).waitFor({ timeout: PUSHED });
  });

  test('one learns that its order was refused; another phone sees nothing of either', async () => {
    await phone.locator('[data-customer-tab="order"]').click();
    await choose(phone, 'Air Mineral');
    await send(phone, 'Bima');
    await answer('Bima', 'rejected');
    await phone.getByRole('heading', { name: 'Order rejected.' }).waitFor({ timeout: PUSHED });
    const other = phones[1]!;
    await sitDown(other, 'a4');
    await other.locator('[data-customer-tab="orders"]').click();
    await other.getByText('No submitted orders yet.').waitFor();
  });

  test('in a storm, every order stands once; no dish is lost, none is ordered unseen', async () => {
    await register.close();
    const earlier = (await newOrders(program)).map(({ id }) => id);
    const value = { dine_in: true, pickup: false, delivery: false };
    const setting = { store_id: 1, scope: 'online', key: 'auto_approval', value };
    // Nobody answers requests once the register is closed, so automatic approval has to be on
    // before the first order.
    await askService(program, 'PUT', '/api/settings', setting);
    const chance = new Chance(SEED);
    program.sandbox.addFault({ match: 'POST .*/store/[^/]+/orders$', cut: 'stall', times: 1 });
    // Promise.all keeps the order of the tables whoever finishes first, so the result is already
    // sorted for the comparison below.
    const chosen = await Promise.all(
      ['a4', 'a5', 'a6'].map(async (table, index) => {
        const phone = phones[index]!;
        if (phone === phones[0]) await phone.keyboard.press('Escape');
        else await sitDown(phone, table);
        // The search stays as it is.
        await choose(phone, 'Air Mineral');
        // Counts the dish just chosen. With 15 rounds, 14 more come from the later ones, and 4
        // chosen while an order was under way would make 19.
        let dishes = 1;
        for (let order = 0; order < ORDERS / 3; order++) {
          if (chance.happens(0.2)) program.sandbox.addFault(mishap(chance));
          if (order) dishes += await phone.evaluate(chooseAgain);
          // Some replies never come.
          if (chance.happens(0.15)) await sendUnheard(phone, 'Rani');
          else await phone.evaluate(sendTray, 'Rani');
          // Once more, for luck.
          await phone.evaluate(() => document.querySelector<HTMLElement>('[data-tray="send"]')?.click());
          if (chance.happens(0.3)) dishes += await phone.evaluate(closeAndChoose);
          await phone.locator('.order-outcome').waitFor({ timeout: 60_000 });
          await phone.keyboard.press('Escape');
        }
        // A dish chosen while an order was under way may still lie in the cart. Unsent, it would
        // make the count exceed the bills.
        while (await phone.locator('#guest-cart-button').isVisible()) {
          await send(phone, 'Rani');
          await phone.locator('.order-outcome').waitFor({ timeout: 60_000 });
          await phone.keyboard.press('Escape');
        }
        return [table.toUpperCase(), dishes] as const;
      }),
    );
    const bills = (await newOrders(program)).filter(({ id }) => !earlier.includes(id));
    const ordered = bills.map(({ table_name, lines }) => {
      // Somebody else may have sat there before.
      const own = lines.filter(({ item_name }) => item_name === 'Air Mineral');
      return [table_name, own.reduce((count, { quantity }) => count + quantity, 0)];
    });
    // Both sides hold one pair per table. An order stored twice raises the sum or adds a bill, and
    // a lost one lowers it. The pairs sort as text, A4 before A5.
    assert.deepEqual(ordered.sort(), chosen);
  });
});

/** On the phone, as the presses below: a press of the browser's own costs more than all that follows it. */
function chooseAgain(): number {
  // The search still holds Air Mineral, so the first dish in the list is that one.
  document.querySelector<HTMLElement>('.dish [data-add]')!.click();
  return 1;
}

/**
 * Handed to evaluate, which sends the function's text to the page, so it can use nothing else from
 * this module.
 */
async function sendTray(name: string): Promise<void> {
  document.querySelector<HTMLElement>('#guest-cart-button')!.click();
  const button = () => document.querySelector<HTMLButtonElement>('#guest-modal [data-tray="send"]');
  // The tray appears some time after the press, so the button is looked up anew every 20
  // milliseconds until it can be pressed.
  while (!button() || button()!.disabled) await new Promise(done => setTimeout(done, 20));
  document.querySelector<HTMLInputElement>('[name="guest_name"]')!.value = name;
  button()!.click();
}

/** Leaves the tray for the next dish, unless the order has ended already. Answers how many were chosen. */
function closeAndChoose(): number {
  const dialog = document.querySelector('#guest-modal .tray');
  if (!dialog) return 0;
  document.querySelector<HTMLElement>('#guest-modal [data-dialog-close]')!.click();
  document.querySelector<HTMLElement>('.dish [data-add]')!.click();
  return 1;
}

/**
 * Draws one way for a posted order to fail: a 503 that asks for a retry after one second, or one
 * of three cuts. The pattern names no phone, so the fault is not tied to the one that drew it.
 */
function mishap(chance: Chance): Fault {
  const match = 'POST .*/store/[^/]+/orders$';
  const busy = { status: 503, headers: { 'Retry-After': '1' } };
  const faults: Fault[] = [
    { match, fail: busy },
    { match, cut: 'before' },
    { match, cut: 'after' },
    { match, cut: 'midway' },
  ];
  return { ...chance.pick(faults), times: 1 };
}
