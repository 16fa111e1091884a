/*
 * Follows a guest's order whose reply doesn't reach the phone, and counts at the service what ends
 * up on the bills. The tests share one program but use different tables, so bills are told apart
 * by table name. Automatic acceptance is set before a phone opens its table, and acceptWaiting
 * approves what is in the queue afterwards.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Order, PaymentMethods } from '../src/shared/records';
import { choose, leaveAsGuest, newOrders, phoneAt, send, sendUnheard } from './guests';
import { useProgram } from './program';
import { askService } from './register';

describe('a guest’s order that arrives, but whose replies are lost for good', () => {
  const program = useProgram();
  // Bills carry the table's name in capitals, so 'a4' is looked up as 'A4'.
  const billsAt = async (table: string) =>
    (await newOrders(program)).filter(({ table_name }) => table_name === table.toUpperCase());
  // Gives one pair for each line and adds nothing up: two lines of one bottle are two pairs, one
  // line of two bottles is a single pair with 2. Tests that accept either form sum the quantities.
  const waterAt = async (table: string) =>
    (await billsAt(table)).flatMap(({ lines }) => lines.map(line => [line.item_name, line.quantity]));
  const acceptAll = (dine_in: boolean) => {
    const value = { dine_in, pickup: false, delivery: false };
    return askService(program, 'PUT', '/api/settings', { store_id: 1, scope: 'online', key: 'auto_approval', value });
  };
  // With automatic acceptance on, the queue may be empty, and then this does nothing.
  const acceptWaiting = async () => {
    for (const { id } of await askService<{ id: number }[]>(program, 'GET', '/api/qr-approvals?store_id=1'))
      await askService(program, 'PATCH', `/api/qr-approvals/${id}`, { status: 'approved' });
  };

  test('is not cooked twice when its guest presses again', async () => {
    for (const [table, isAccepted] of [['a4', true] as const, ['a5', false] as const]) {
      await acceptAll(isAccepted);
      const phone = await phoneAt(program, table);
      await choose(phone, 'Air Mineral');
      await sendUnheard(phone, 'Rani');
      await acceptWaiting();
      // The list has made the order the one that new dishes go to.
      await phone.evaluate(() => globalThis.NalvoCustomerOrders!.refresh());
      // After the refresh the button may be gone, and then there is nothing to press. Playwright's
      // own click would wait for it until it timed out.
      await phone.evaluate(() => document.querySelector<HTMLElement>('[data-tray="send"]')?.click());
      await phone.locator('.order-outcome').waitFor();
      await phone.locator('#guest-cart-button').waitFor({ state: 'hidden' });
      // Fails for a second bill or line as well as for a quantity of 2.
      assert.deepEqual(await waterAt(table), [['Air Mineral', 1]]);
      await phone.context().close();
    }
  });

  test('is one order, and the same dish another, once its guest has seen it on their list', async () => {
    const isReloaded = [true, false];
    // `place` picks from both lists: a8 is accepted at once and reloaded, t2 is accepted at once
    // and not reloaded, and t3 waits for approval. For t3 `isReloaded` has no entry, which counts
    // as false.
    for (const [place, isAccepted] of [true, true, false].entries()) {
      const table = ['a8', 't2', 't3'][place]!;
      await acceptAll(isAccepted);
      const phone = await phoneAt(program, table);
      await choose(phone, 'Air Mineral');
      await sendUnheard(phone, 'Rani');
      await acceptWaiting();
      if (isReloaded[place]) await phone.reload();
      else {
        await phone.evaluate(() => globalThis.NalvoCustomerOrders!.refresh());
        // Without a reload the dish is still in the cart. It is taken out by hand, or the next
        // choice would make two units in the second order.
        await phone.locator('[data-dec]').click();
        await phone.locator('[data-dec]').waitFor({ state: 'detached' });
        await phone.keyboard.press('Escape');
      }
      await phone.getByText('Adding to existing order').waitFor();
      await choose(phone, 'Air Mineral');
      await send(phone, 'Rani');
      await phone.locator('.order-outcome').waitFor();
      await acceptWaiting();
      // The second bottle may be a line of its own or raise the first line's quantity; 1 + 1 and 2
      // both pass.
      const units = (await waterAt(table)).reduce((sum, [, quantity]) => sum + Number(quantity), 0);
      assert.equal(units, 2, table);
      await phone.context().close();
    }
  });

  test('is never sent without a press, whatever its guest orders in another tab', async () => {
    await acceptAll(true);
    const phone = await phoneAt(program, 'a7');
    await choose(phone, 'Air Mineral');
    await sendUnheard(phone, 'Rani', false);
    // A page of the same context shares its cookies and storage with the first tab, as two tabs of
    // one guest do.
    const other = await phone.context().newPage();
    await other.goto(phone.url());
    await leaveAsGuest(other);
    await choose(other, 'Air Mineral');
    await send(other, 'Rani');
    await other.locator('.order-outcome').waitFor();
    await phone.evaluate(() => globalThis.NalvoCustomerOrders!.refresh());
    // That nothing is sent can't be waited for, so a second is given for an unwanted order to
    // show. The table then has one unit, and the press below brings it to 2.
    await phone.waitForTimeout(1000);
    assert.deepEqual(await waterAt('a7'), [['Air Mineral', 1]]);
    await phone.click('[data-tray="send"]');
    await phone.locator('.order-outcome').waitFor();
    assert.equal(
      (await waterAt('a7')).reduce((sum, [, quantity]) => sum + Number(quantity), 0),
      2,
    );
    await phone.context().close();
  });

  test('doesn’t keep the same dishes from being ordered again after the bill is paid', async () => {
    await acceptAll(true);
    const phone = await phoneAt(program, 'a6');
    await choose(phone, 'Air Mineral');
    await sendUnheard(phone, 'Rani');
    // The cast isn't checked: the unheard order must already have made a bill, or reading `id`
    // from undefined throws.
    const [{ id, grand_total }] = (await billsAt('a6')) as [Order];
    const { methods } = await askService<PaymentMethods>(program, 'GET', '/api/payment-methods?store_id=1');
    const method_key = methods.find(({ type }) => type === 'cash')!.key;
    await askService(program, 'POST', `/api/orders/${id}/payments`, { method_key, amount: grand_total });
    await phone.reload();
    await choose(phone, 'Air Mineral');
    await send(phone, 'Rani');
    await phone.getByRole('heading', { name: 'The kitchen has it.' }).waitFor();
    const bills = await billsAt('a6');
    assert.equal(bills.length, 2);
    // The phone must show the number of the new bill, not that of the one already paid.
    const latest = bills.find(bill => bill.id !== id)!;
    assert.equal(await phone.locator('.order-number').textContent(), latest.order_number);
  });
});
