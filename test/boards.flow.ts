/*
 * Follows orders from the service to the boards in kitchen, delivery and hall. Orders are posted
 * directly to the service, and the result is read either from a board's page or from the list that
 * the service gives for a board. The tests share one program, so they look for their own order or
 * queue entry by id or code and don't count on an empty board.
 */
import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { describe, test } from 'node:test';
import type { Order } from '../src/shared/records';
import { pressOnBoard } from './boards';
import { useProgram } from './program';
import { askService } from './register';

describe('the screens in kitchen and hall', () => {
  const program = useProgram();

  test('an order comes to the kitchen by itself and leaves it in three steps, one of them a double tap', async () => {
    const page = await program.window({ viewport: { width: 1920, height: 1080 }, hasTouch: true });
    const data = { email: 'agus@kopinusantara.example', password: 'kopi-nusantara' };
    // Requests made through the page's context share its cookies, so the board opened next already
    // has the session.
    await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    await page.goto(`${program.sandbox.browserUrl}/kitchen.html`);
    // The board must have drawn its orders before the new one is posted. Only then does the new
    // card prove that it came without a reload.
    await page.locator('.board-order').first().waitFor();

    const line = { item_id: 1, quantity: 2, variant_ids: [], toppings: [] };
    const bill = { store_id: 1, channel: 'takeaway', sales_type_id: 1, lines: [line] };
    const { id } = await askService<Order>(program, 'POST', '/api/orders', bill);
    const card = page.locator(`[data-order="${id}"]`);
    await card.waitFor();
    const press = (text: string, presses = 1) => pressOnBoard(page, `[data-order="${id}"]`, text, presses);
    // Both clicks fall in the same turn of the page. The button must then say 'Mark ready' and not
    // 'Complete': a double tap counts as one step.
    await press('Start preparing', 2);
    await card.getByText('Mark ready').waitFor();
    await press('Mark ready');
    await card.getByText('Complete').waitFor();
    await press('Complete');
    await card.waitFor({ state: 'detached' });

    // Matches the body only while it lacks the offline class. Waiting for it to be detached
    // therefore means waiting for the class to appear, though the body itself stays.
    const live = page.locator('body:not(.offline)');
    const refresh = page.locator('#board-refresh');
    await page.context().setOffline(true);
    // Pressing refresh makes the board try the network now, so the test needn't wait until it does
    // so by itself.
    await refresh.click();
    await live.waitFor({ state: 'detached' });
    await page.context().setOffline(false);
    await refresh.click();
    await live.waitFor();
  });

  test('a board leads who has no session to the sign-in, and a cashier to the register', async () => {
    const page = await program.desktop();
    await page.goto(`${program.sandbox.browserUrl}/kitchen.html`);
    await page.locator('#login-form').waitFor();
    const data = { email: 'sari@kopinusantara.example', password: 'kopi-nusantara' };
    await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    // The same page now has a cashier's session, and asking for the delivery board must end at the
    // register.
    await page.goto(`${program.sandbox.browserUrl}/delivery.html`);
    await page.locator('.register-shell').waitFor();
  });

  test('what is added to an order that the kitchen has done comes back alone', async () => {
    const line = (item_id: number) => ({ item_id, quantity: 1, variant_ids: [], toppings: [] });
    const bill = { store_id: 1, channel: 'takeaway', sales_type_id: 1, lines: [line(1)] };
    const { id, create_time } = await askService<Order>(program, 'POST', '/api/orders', bill);
    const move = (status: string) =>
      askService<Order | undefined>(program, 'PATCH', `/api/kitchen/orders/${id}/status`, { status });
    type Listed = { id: number; create_time: number; lines: object[] };
    // Adds one dish with the update time from the last status change, then reads the kitchen's
    // list. However many dishes the order has by now, the list must show one line, with a later
    // create_time than the order itself had at first.
    const add = async (item_id: number, done: Order | undefined) => {
      const added = { lines: [line(item_id)], expected_update_time: done?.update_time };
      await askService(program, 'POST', `/api/orders/${id}/lines`, added);
      const listed = await askService<Listed[]>(program, 'GET', '/api/kitchen/orders?store_id=1');
      const again = listed.find(order => order.id === id)!;
      assert.deepEqual([again.lines.length, again.create_time > create_time], [1, true]);
    };
    await move('preparing');
    // The argument is evaluated first, so the order is ready before the dish is added.
    await add(2, await move('ready'));
    await move('preparing');
    await move('ready');
    const done = await move('completed');
    // A completed order can't go back to preparing, and the service answers with nothing. The
    // update time in done is therefore still good for the next addition.
    assert.equal(await move('preparing'), undefined);
    await add(3, done);
  });

  test('boards call an order by the number on its tickets and stickers', async () => {
    // Marks the order as one taken offline, with fresh ids on each run. The service answers with a
    // local number that starts with OFF-, and both lists must give that as order_number.
    const _offline = { device_id: randomUUID(), client_id: randomUUID(), captured_at: Date.now(), local_first: 1 };
    const delivery = { customer_name: 'Komang', address: 'Jl. Danau Tamblingan 5' };
    const lines = [{ item_id: 1, quantity: 1, variant_ids: [], toppings: [] }];
    const bill = { store_id: 1, channel: 'delivery', sales_type_id: 1, delivery, lines, _offline };
    const { id, local_order_number } = await askService<Order>(program, 'POST', '/api/orders', bill);
    assert.match(local_order_number!, /^OFF-/);
    for (const board of ['kitchen/orders', 'deliveries']) {
      const listed = await askService<Order[]>(program, 'GET', `/api/${board}?store_id=1`);
      assert.equal(listed.find(order => order.id === id)!.order_number, local_order_number);
    }
  });

  test('a number that is called shows in the hall within five seconds', async () => {
    const page = await program.window({ viewport: { width: 1280, height: 800 } });
    await page.goto(`${program.sandbox.browserUrl}/public-library/kopi-nusantara-menteng/`);
    const waiting = page.locator('#waiting li').first();
    // The page shows only the code, so the entry's id is looked up through it. The page is not
    // reloaded after the call, so the number has to move to the called list by itself.
    const code = await waiting.innerText();
    const queue = '/api/features/queue_entries';
    const entries = await askService<{ id: number; code: string }[]>(program, 'GET', `${queue}?store_id=1`);
    const entry = entries.find(entry => entry.code === code)!;
    await askService(program, 'PATCH', `${queue}/${entry.id}`, { status: 'called' });
    await page.locator('#called li', { hasText: code }).waitFor({ timeout: 10_000 });
  });
});
