/*
 * Checks what a register does with changes and prices while the device has no network. The first
 * case makes ten changes offline, reloads the device, reads the results back from it, then
 * reconnects and reads them from the service. The second lets a tablet refresh its data by button
 * and sees the new price offline. Both put questions to the running register through
 * globalThis.operations, while askService and serviceRows reach the service without the register.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame } from 'playwright-core';
import type { Item, Order } from '../src/shared/records';
import { eventually, useProgram } from './program';
import { askService, exposeOperations, openRegister, serviceRows, signIn } from './register';

describe('a working day without a network', () => {
  const program = useProgram();

  /** What the register's screens send, "METHOD /address" first; answers the replies' `data`. */
  const send = (register: Frame, ...requests: [request: string, body?: object][]) =>
    register.evaluate(async asked => {
      // Requests run one after another and replies keep their order, so callers can pick them by
      // position. A request without a reply or without data yields an empty object. List reads put
      // an array here, which is why callers cast the result.
      const replies: Record<string, unknown>[] = [];
      for (const [request, body] of asked) {
        const [method, url] = request.split(' ') as [string, string];
        const options = body ? { method, body: JSON.stringify(body) } : { method };
        replies.push(
          (await globalThis.operations.api<{ data: Record<string, unknown> } | null>(url, options))?.data ?? {},
        );
      }
      return replies;
    }, requests);

  test('each kind of change shows at once, outlives a restart, and reaches the service', async () => {
    const { device, register } = await openRegister(program, 'hendra');
    const [bills] = (await send(register, ['GET /api/orders?store_id=1&flow=open'])) as unknown as [Order[]];
    // The bill has to be unpaid, because the payment further down is meant to settle all of it.
    const bill = `/api/orders/${bills.find(order => !order.paid_total)!.id}`;
    await device.locator('#no-network').check();

    // This total is read before any change to the bill and is the base for the expected one. The
    // two added pieces are gifts and the tip is 0, so only the fee of 5000 may raise it.
    const [before] = await send(register, [`GET ${bill}`]);
    const more = { lines: [{ item_id: 1, quantity: 2, variant_ids: [], is_gift: true }] };
    // Only three replies are kept: the shift and the reservation for their ids, and the adjusted
    // bill for what is still to pay. The ids were given out without a network, and the next batch
    // refers to them.
    const [shift, , , reservation, , , adjusted] = await send(
      register,
      ['POST /api/register-shifts', { opening_cash: 200_000 }],
      ['POST /api/pos/bookkeeping/entries', { entry_type: 'expenditure', amount: 15_000, memo: 'Es batu' }],
      ['POST /api/members/1/topups', { plan_id: '', amount: 50_000, member_card_account_id: 10 }],
      ['POST /api/resources/reservations', { customer_name: 'Budi', party_size: 4 }],
      ['PATCH /api/pos/items/1/prices', { sell_price: 33_000 }],
      [`POST ${bill}/lines`, more],
      [`PATCH ${bill}/checkout-adjustments`, { action: 'charges', additional_fee: 5000, tip: 0 }],
    );
    // A second batch is needed because its addresses and amount come from the first. The counted
    // cash fits the shift so far: 200,000 at the opening less 15,000 spent gives 185,000.
    await send(
      register,
      [`PATCH /api/resources/reservations/${reservation!.id}`, { status: 'confirmed' }],
      [`PATCH /api/register-shifts/${shift!.id}/close`, { counted_cash: 185_000 }],
      [`POST ${bill}/payments`, { method_key: 'cash', amount: adjusted!.outstanding, tendered_amount: 1e7 }],
    );

    // The reload replaces the frame, so the old handle is of no more use and the new one is taken
    // from #screen. Seven changes and then three make the 10 that must still be waiting.
    await device.reload();
    const again = (await (await device.waitForSelector('#screen')).contentFrame())!;
    await again.locator('[data-offline-status-toggle]').getByText('10').waitFor();
    const [paid, books, item] = await send(
      again,
      [`GET ${bill}`],
      ['GET /api/pos/bookkeeping'],
      ['GET /api/resources/items'],
    );
    // Offline the settled bill reads 'paid'; once the service has it, the same bill reads
    // 'completed' with the same total.
    assert.deepEqual([paid!.status, paid!.grand_total], ['paid', Number(before!.grand_total) + 5000]);
    assert.equal((books!.summary as { expenditure: number }).expenditure, 15_000);
    assert.equal((item as unknown as { sell_price: number }[])[0]!.sell_price, 33_000);

    // The reads below should be answered by the service, so the register has to be back in touch
    // with it first.
    await device.locator('#no-network').uncheck();
    await again.locator('.rail-open').waitFor();
    const [served, served_books, shifts, reservations, members] = (await send(
      again,
      [`GET ${bill}`],
      ['GET /api/pos/bookkeeping?store_id=1'],
      ['GET /api/register-shifts?store_id=1&limit=1'],
      ['GET /api/resources/reservations?store_id=1'],
      ['GET /api/resources/members?ids=1'],
    )) as unknown as [
      Record<string, unknown>,
      { entries: { memo?: string }[] },
      Record<string, unknown>[],
      { customer_name: string; status: string }[],
      { member_cards: { balance: number }[] }[],
    ];
    assert.deepEqual([served.status, served.grand_total], ['completed', paid!.grand_total]);
    // Exactly one entry shows that the expense was neither lost nor sent twice.
    assert.equal(served_books.entries.filter(({ memo }) => memo === 'Es batu').length, 1);
    assert.deepEqual([shifts.length, shifts[0]!.counted_cash], [1, 185_000]);
    // One confirmed booking shows that the later change of status reached the reservation made
    // offline, and made no second one.
    assert.deepEqual(
      reservations.filter(({ customer_name }) => customer_name === 'Budi').map(({ status }) => status),
      ['confirmed'],
    );
    assert.equal(members[0]!.member_cards[0]!.balance, 235_000);
  });

  test('a tablet that stays on its floor can sell, and at the prices that it was told to fetch', async () => {
    const { device, register } = await program.tablet(exposeOperations);
    await signIn(program, register, 'sari');
    await register.locator('.floor-table').first().waitFor();
    // While the device writes, it answers nothing else.
    const hasCopy = () =>
      register.evaluate(() =>
        globalThis
          .POSBridge!.getOfflineModeStatus()
          .then(now => now.snapshotAvailable)
          .catch(() => false),
      );
    // The status call can fail while the copy is being written; that counts as "not yet", and
    // eventually asks again.
    await eventually(hasCopy, true);
    const [item] = await serviceRows<Item>(program, '/api/resources/items');
    // The price changes at the service after the copy was made, so the copy holds an older one
    // until the button fetches anew.
    await askService(program, 'PATCH', `/api/pos/items/${item!.id}/prices`, { sell_price: 77_000 });
    // The wait starts together with the click, so a message that shows only briefly is not missed.
    await Promise.all([
      register.getByText('Cashier data updated.').waitFor(),
      register.getByRole('button', { name: 'Data update' }).click(),
    ]);

    await device.locator('#no-network').check();
    await register.evaluate(() => {
      location.hash = '#pos/catalog';
    });
    await register.locator('.product-card').first().waitFor();
    // This function runs inside the frame and cannot see the test's variables, so the id is passed
    // as an argument.
    const price = (id: number) => globalThis.operations.state.posData!.items.find(item => item.id === id)!.sell_price;
    assert.equal(await register.evaluate(price, item!.id), 77_000);
  });
});
