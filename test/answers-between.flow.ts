/*
 * Runs a tablet through lost and false answers, and checks that its saved work still reaches the
 * service exactly once. For each of the WAYS the tablet takes a payment, adds a line and places an
 * order without a network. A route laid over the whole browser context then loses the first
 * payment's answer and puts a login page in the service's place. Once the route is lifted, the
 * service's own records are counted.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { eventually, useProgram } from './program';
import { askService, openLocalRegister, openRegister, orderOneMore, placeOrder, serviceRows } from './register';

/** What a Wi-Fi's login page or an office's proxy answers with, and whether to one request only. */
const WAYS: [status: number, isOnce?: true][] = [[403, true], [403], [404], [401], [511], [200]];

/** The first payment arrives, and its answer is lost. Then a page comes in the service's place, until the answer is called. */
async function comeBetween(device: Page, status: number, isOnce = false): Promise<() => Promise<void>> {
  let [isLost, isOver] = [false, false];
  await device.context().route(/\/(api|auth|health)/, async route => {
    const request = route.request();
    // The body is searched as well as the address, so a payment also counts when only the
    // request's text mentions its path.
    const isPayment = /\/payments/.test(`${request.url()} ${request.postData()}`);
    if (!isLost && isPayment) {
      // The tablet may still be without a network.
      isLost = !!(await route.fetch().catch(() => null));
      // The service has the payment by now, but the tablet sees a failed request and has to send
      // it again. If the fetch itself failed, isLost stays false and the next payment is tried the
      // same way.
      return route.abort();
    }
    // With isOnce, other requests pass, the next payment gets the page, and isOver then lets
    // everything through. Without it, each matching request gets the page until the route is
    // lifted.
    if (!isLost || isOver || (isOnce && !isPayment)) return route.fallback();
    isOver = isOnce;
    return route.fulfill({ status, contentType: 'text/html', body: '<html>Sign in to this Wi-Fi</html>' });
  });
  return () => device.context().unrouteAll({ behavior: 'ignoreErrors' });
}

describe('what a tablet has saved, when somebody in between answers', () => {
  const program = useProgram();
  const lines = [{ item_id: 5, quantity: 1, variant_ids: [], toppings: [] }];
  const seat = () => askService<Order>(program, 'POST', '/api/orders', { store_id: 1, channel: 'dine_in', lines });
  const read = ({ id }: Order) => askService<Order>(program, 'GET', `/api/orders/${id}`);
  const takeCash = (register: Frame, { id }: Order) =>
    register.evaluate(async id => {
      const body = JSON.stringify({ method_key: 'cash', amount: 10_000, tendered_amount: 10_000 });
      await globalThis.operations.api(`/api/orders/${id}/payments`, { method: 'POST', body });
    }, id);
  /** How many were refused, and how many wait. */
  const sendNow = (register: Frame) =>
    register.evaluate(async () => {
      const { offline } = globalThis.operations;
      await offline.syncOfflineOrders({ force: true });
      return [offline.refusedCount(), offline.offlinePendingCount()];
    });

  for (const [kind, open, person] of [
    ['a saved copy', openRegister, 'hendra'],
    ['a register database', openLocalRegister, 'sari'],
  ] as const)
    test(`is there once in the end, and nobody has to see to it, with ${kind}`, async () => {
      const bills: [paid: Order, grown: Order][] = [];
      // Two bills for each way are made at the service before the register opens, so no way
      // touches another's bills.
      for (const _ of WAYS) bills.push([await seat(), await seat()]);
      const { device, register } = await open(program, person);
      for (const [place, [paid, grown]] of bills.entries()) {
        const [status, isOnce] = WAYS[place]!;
        const notes = `${person} ${place}`;
        await device.locator('#no-network').check();
        await takeCash(register, paid);
        await orderOneMore(register, grown);
        await placeOrder(register, notes);
        const leave = await comeBetween(device, status, isOnce);
        await device.locator('#no-network').uncheck();
        // The page in between must not count as the service's refusal. What still waits is not
        // checked until the route is gone.
        for (let tries = 0; tries < 3; tries++) assert.equal((await sendNow(register))[0], 0, notes);
        await leave();
        await eventually(() => sendNow(register), [0, 0]);
        const placed = (await serviceRows<Order>(program, '/api/orders')).filter(bill => bill.notes === notes);
        // One payment although it was sent more than once, two lines (the one from seat and the
        // added one), and one order with these notes.
        const there = [(await read(paid)).payments.length, (await read(grown)).lines.length, placed.length];
        assert.deepEqual(there, [1, 2, 1], `${status}`);
      }
    });
});
