import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { useProgram } from './program';
import { openRegister, serviceRows, signIn } from './register';

/** A working day in small: who reads this from top to bottom has seen what the register does. */
describe('the road of one order', () => {
  const program = useProgram();
  const opened = Date.now();

  test('from signing in to the receipt', async () => {
    const { device, register } = await program.tablet();
    await signIn(program, register, 'hendra');

    await seatGuests(register, '2', 'A1');
    await chooseCoffee(register);
    await chooseCombo(register);
    await addCustomItem(register, 'Birthday candle', '15000');
    await giveDiscount(register, '10');
    await order(register);
    await said(register, 'A1 is now occupied.');
    await printed(device, 'Bar printer');
    await printed(device, 'Kitchen printer');

    await openTable(register, 'A1');
    await register.locator('.existing-order', { hasText: 'Birthday candle' }).waitFor();
    await chooseDessert(register);
    await order(register);
    await said(register, 'New items added to');

    await openTable(register, 'A1');
    await payInCash(register);
    await said(register, 'Payment marked done.');
    await printed(device, 'Built-in printer');

    const [bill] = await billsOfTable('A1');
    assert.deepEqual(
      [bill!.status, bill!.guest_count, bill!.lines.length, bill!.payments.length],
      ['completed', 2, 4, 1],
    );
    assert.equal(bill!.discount_total * 10, bill!.subtotal);
    // The kitchen cooks a combo by its parts.
    assert.deepEqual(
      bill!.lines[1]!.combo_items!.map(({ item_name, quantity }) => `${quantity} ${item_name}`),
      ['1 Lumpia Semarang', '1 Sate Ayam Madura', '1 Rawon Surabaya', '2 Es Teh Leci'],
    );

    await lockAndUnlock(register, '3141');
    await signOut(register);
  });

  test('the network goes in the middle and comes back at the end', async () => {
    const { device, register } = await openRegister(program, 'sari');
    await seatGuests(register, '2', 'A2');
    await chooseCoffee(register);
    await order(register);
    await said(register, 'A2 is now occupied.');

    await device.getByLabel('No network').check();
    await openTable(register, 'A2');
    await chooseDessert(register);
    await order(register);
    await said(register, 'were saved on this POS');
    await openTable(register, 'A2');
    await payInCash(register);
    await said(register, 'Payment saved on this POS.');
    const [waiting] = await billsOfTable('A2');
    assert.deepEqual([waiting!.lines.length, waiting!.payments.length], [1, 0]);

    await device.getByLabel('No network').uncheck();
    await register.locator('.rail-open').waitFor();
    const bills = await billsOfTable('A2');
    assert.deepEqual(
      bills.map(({ status, lines, payments }) => [status, lines.length, payments.length]),
      [['completed', 2, 1]],
    );
  });

  /** What the service has of the guests that sat there since the doors opened. */
  const billsOfTable = async (name: string) =>
    (await serviceRows<Order>(program, '/api/orders')).filter(
      ({ table_name, create_time }) => table_name === name && create_time > opened,
    );
});

const said = (register: Frame, text: string) => register.locator('#toast-stack').getByText(text).waitFor();

/** Each printer has its own piece of paper in the tray. */
const printed = (device: Page, printer: string) =>
  device.locator('.paper header', { hasText: printer }).first().waitFor();

async function seatGuests(register: Frame, guests: string, table: string): Promise<void> {
  await register.click(`[data-pos-guest-key="${guests}"]`);
  await openTable(register, table);
}

/** A free table starts a ticket; an occupied one takes more items onto its bill. */
async function openTable(register: Frame, name: string): Promise<void> {
  await register.locator('.floor-table', { has: register.locator(`strong:text-is("${name}")`) }).click();
  await register.locator('.product-card').first().waitFor();
}

async function chooseProduct(register: Frame, name: string): Promise<void> {
  await register.fill('#pos-search', name);
  await register.locator('.product-card', { hasText: name }).first().click();
}

async function chooseCoffee(register: Frame): Promise<void> {
  await chooseProduct(register, 'Gayo Tubruk Coffee');
  await register.selectOption('[name="option_id"]', { index: 2 });
  await register.getByLabel('Kurang manis').check();
  await register.getByLabel('Extra shot').check();
  await register.getByRole('button', { name: 'Add to order' }).click();
}

async function chooseCombo(register: Frame): Promise<void> {
  await chooseProduct(register, 'Paket Berdua');
  for (const part of ['Sate Ayam Madura', 'Rawon Surabaya', 'Es Teh Leci', 'Es Teh Leci'])
    await register.locator('.combo-tile', { hasText: part }).click();
  await register.getByRole('button', { name: 'Confirm' }).click();
}

async function chooseDessert(register: Frame): Promise<void> {
  await chooseProduct(register, 'Kaya Toast');
  await register.getByRole('button', { name: 'Add item', exact: true }).click();
}

async function addCustomItem(register: Frame, name: string, price: string): Promise<void> {
  await register.getByRole('button', { name: 'Custom item' }).click();
  await register.getByLabel('Item name').fill(name);
  await register.getByLabel('Unit price').fill(price);
  await register.click('#custom-item-save');
  await register.locator('.ticket-line', { hasText: name }).waitFor();
}

async function giveDiscount(register: Frame, percent: string): Promise<void> {
  await register.getByRole('button', { name: 'Discount' }).click();
  for (const digit of percent) await register.click(`[data-key="${digit}"]`);
  await register.getByRole('button', { name: 'Apply discount' }).click();
  await register.selectOption('.modal [name="reason"]', { label: 'Pelanggan tetap' });
  await register.getByRole('button', { name: 'Apply discount' }).click();
  await said(register, 'Whole-order discount applied.');
}

/** The kitchen gets its ticket, and the register is back at the floor. */
async function order(register: Frame): Promise<void> {
  await register.click('#review-order');
  await register.locator('.floor-table').first().waitFor();
}

async function payInCash(register: Frame): Promise<void> {
  await register.getByRole('button', { name: 'Pay', exact: true }).click();
  await register.click('[data-method-key="cash"]');
  await register.click('[data-checkout-key="pay"]');
  await register.locator('#payment-form').waitFor({ state: 'detached' });
}

async function lockAndUnlock(register: Frame, pin: string): Promise<void> {
  await register.getByRole('link', { name: 'Cashier', exact: true }).click();
  await register.getByRole('link', { name: 'Cashier settings' }).click();
  await register.getByRole('button', { name: 'Lock screen' }).click();
  for (const digit of pin) await register.click(`#pos-lock-screen [data-pin-key="${digit}"]`);
  await register.getByRole('button', { name: 'Unlock POS' }).click();
  await register.locator('#pos-lock-screen').waitFor({ state: 'detached' });
}

async function signOut(register: Frame): Promise<void> {
  await register.getByRole('button', { name: 'Sign out' }).click();
  await register.getByRole('dialog').getByRole('button', { name: 'Sign out' }).click();
  await register.locator('#login-form').waitFor();
}
