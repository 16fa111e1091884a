/*
 * Takes one order from the floor to the receipts twice, first with a network, then with the
 * network cut between the two rounds. The tests read as a list of steps, and the functions below
 * them do the clicking, mostly ending with a wait so that the next step finds the page ready.
 * `register` is the cashier's frame, and `device` is the page around it, with the printers, the
 * network switch and the second screen. At the end, `serviceHas` compares the outcome with the
 * orders that the service holds.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { eventually, useProgram } from './program';
import { chooseProduct, openRegister, payInCash, serviceRows, signIn } from './register';

/** A working day in small: who reads this from top to bottom has seen what the register does. */
describe('the road of one order', () => {
  const program = useProgram();
  // Taken before the tests run, to tell their orders from those that the service had already. The
  // tests use different tables, A1 and A2, so their bills don't mix either.
  const opened = Date.now();

  test('from signing in to the receipts', async () => {
    const { device, register } = await program.tablet();
    await signIn(program, register, 'hendra');

    await seatGuests(register, '2', 'A1');
    await takeFirstRound(register);
    await order(register, 'A1 is now occupied.');
    await printed(device, 'Bar printer');
    await printed(device, 'Kitchen printer');

    await openTable(register, 'A1');
    await register.locator('.existing-order', { hasText: 'Birthday candle' }).waitFor();
    await chooseDessert(register);
    await order(register, 'New items added to');

    await openPayment(register, 'A1');
    await splitOff(register, 'Birthday candle');
    // What is split off is a bill of its own, and is paid first.
    await register.locator('.bill-ticket-lines li:only-child', { hasText: 'Birthday candle' }).waitFor();
    await guestsSeeWhatIsDue(device, register);
    await payInCash(register);
    await register.locator('#payment-form').waitFor({ state: 'detached' });
    await openPayment(register, 'A1');
    // The wait for the toast starts together with the payment. `payByCard` ends after the form has
    // gone, and by then the toast could have gone, too.
    await Promise.all([said(register, 'Payment marked done.'), payByCard(register)]);
    // Two bills were paid, so this waits for the second paper of this printer.
    await printed(device, 'Built-in printer', 2);
    // Coffee, combo, candle and dessert make four lines. The candle went to a bill of its own and
    // was paid in cash, which leaves three for the card.
    await serviceHas('A1', ['completed, lines: 3, paid: card', 'completed, lines: 1, paid: cash']);

    // The next guests don't get this table unasked.
    await backToFloor(register);
    await eventually(() => register.locator('.floor-table.selected').count(), 0);
    await register.locator('[data-pos-start-order]:disabled').waitFor();

    await lockAndUnlock(register, '3141');
    await signOut(register);
  });

  test('the same, while the network goes in the middle and comes back at the end', async () => {
    const { device, register } = await openRegister(program, 'bagus');
    await seatGuests(register, '2', 'A2');
    await takeFirstRound(register);
    await order(register, 'A2 is now occupied.');

    // The first round has reached the service by now. The dessert and both payments happen without
    // it.
    await device.getByLabel('No network').check();
    await openTable(register, 'A2');
    await chooseDessert(register);
    await order(register, 'were saved on this POS');

    await openPayment(register, 'A2');
    await splitOff(register, 'Birthday candle');
    // Only the service can share out a discount. The guests pay the one bill in two parts instead.
    await register.getByText('Reconnect to Wi-Fi before splitting this bill.').waitFor();
    await register.locator('.split-ticket').getByRole('button', { name: 'Cancel' }).click();
    await guestsSeeWhatIsDue(device, register);
    // A part of the sum keeps the payment form open for a second round, in which the card pays the
    // rest.
    await payInCash(register, '50000');
    await register.locator('.checkout-round-number').getByText('2').waitFor();
    await Promise.all([said(register, 'Payment saved on this POS.'), payByCard(register)]);
    await printed(device, 'Built-in printer');
    // The test asks the service directly, so the register's cut line doesn't matter here. The
    // service still has the three lines of the first round, without the dessert and without a
    // payment.
    assert.deepEqual((await newBills('A2')).map(inShort), ['confirmed, lines: 3, paid: nothing']);

    await device.getByLabel('No network').uncheck();
    // `serviceHas` looks once and doesn't try again, so the register has to be back in touch
    // first.
    await register.locator('.rail-open').waitFor();
    // Nothing was split this time: the dessert joins the three lines on one bill, which carries
    // both payments.
    await serviceHas('A2', ['completed, lines: 4, paid: cash and card']);

    await lockAndUnlock(register, '2024');
    await signOut(register);
  });

  // Besides the short form, this checks the sums of each bill: it is paid in full, and its
  // discount is a tenth of its subtotal, as `giveDiscount` asked. A split-off bill has to carry
  // its own share: a subtotal of 15000 needs a discount of 1500.
  async function serviceHas(table: string, expected: string[]): Promise<void> {
    const bills = await newBills(table);
    assert.deepEqual(bills.map(inShort), expected);
    for (const { paid_total, grand_total, discount_total, subtotal } of bills)
      assert.deepEqual([paid_total, discount_total], [grand_total, subtotal / 10]);
    // `newBills` puts the table's own bill first. The combo is its second line because
    // `takeFirstRound` orders it after the coffee.
    assert.equal(bills[0]!.guest_count, 2);
    // The kitchen cooks a combo by its parts.
    assert.deepEqual(
      bills[0]!.lines[1]!.combo_items!.map(({ item_name, quantity }) => `${quantity} ${item_name}`),
      ['1 Lumpia Semarang', '1 Sate Ayam Madura', '1 Rawon Surabaya', '2 Es Teh Leci'],
    );
  }

  /** What the service has of the guests that sat there since the doors opened: the table's bill, and what was split off. */
  async function newBills(table: string): Promise<Order[]> {
    // A split-off bill is found by its note, which names the order number of the table's bill. The
    // table therefore needs a bill of its own by the time this is called.
    const bills = (await serviceRows<Order>(program, '/api/orders')).filter(({ create_time }) => create_time > opened);
    const own = bills.filter(({ table_name }) => table_name === table);
    return [...own, ...bills.filter(({ notes }) => notes === `Split from ${own[0]!.order_number}`)];
  }
});

/**
 * One string for each bill keeps a failed comparison readable. Without payments the joined text is
 * empty, and `||` puts "nothing" in its place.
 */
const inShort = ({ status, lines, payments }: Order) =>
  `${status}, lines: ${lines.length}, paid: ${payments.map(({ method }) => method).join(' and ') || 'nothing'}`;

const said = (register: Frame, text: string) => register.locator('#toast-stack').getByText(text).waitFor();

/** Each printer has its own piece of paper in the tray. */
const printed = (device: Page, printer: string, papers = 1) =>
  device
    .locator('.paper header', { hasText: printer })
    .nth(papers - 1)
    .waitFor();

async function backToFloor(register: Frame): Promise<void> {
  // Needs the exact name, since "Cashier settings" contains the word as well.
  await register.getByRole('link', { name: 'Cashier', exact: true }).click();
  await register.locator('.floor-table').first().waitFor();
}

async function seatGuests(register: Frame, guests: string, table: string): Promise<void> {
  // The number of guests is chosen on the floor, so it has to come before the table, which opens
  // the products.
  await register.click(`[data-pos-guest-key="${guests}"]`);
  await openTable(register, table);
}

/** A free table starts a ticket; an occupied one takes more items onto its bill. */
async function openTable(register: Frame, name: string): Promise<void> {
  // Compares the whole text of the name, so that A1 doesn't match a table such as A10 as well.
  await register.locator('.floor-table', { has: register.locator(`strong:text-is("${name}")`) }).click();
  await register.locator('.product-card').first().waitFor();
}

/**
 * The order of these steps counts: `serviceHas` expects the combo on the second line, and the
 * discount is given when the three lines are there.
 */
async function takeFirstRound(register: Frame): Promise<void> {
  await chooseCoffee(register);
  await chooseCombo(register);
  await addCustomItem(register, 'Birthday candle', '15000');
  await giveDiscount(register, '10');
}

async function chooseCoffee(register: Frame): Promise<void> {
  await chooseProduct(register, 'Kopi Tubruk Gayo');
  await register.selectOption('[name="option_id"]', { index: 2 });
  await register.getByLabel('Less sugar').check();
  await register.getByLabel('Extra shot').check();
  await register.getByRole('button', { name: 'Add to order' }).click();
}

async function chooseCombo(register: Frame): Promise<void> {
  await chooseProduct(register, 'Paket Berdua');
  // The tea is clicked twice and comes back from the service as one part with quantity 2. The
  // Lumpia that `serviceHas` expects isn't chosen here; it comes with the combo.
  for (const part of ['Sate Ayam Madura', 'Rawon Surabaya', 'Es Teh Leci', 'Es Teh Leci'])
    await register.locator('.combo-tile', { hasText: part }).click();
  await register.getByRole('button', { name: 'Confirm' }).click();
}

async function chooseDessert(register: Frame): Promise<void> {
  await chooseProduct(register, 'Roti Bakar Srikaya');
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
  // The keypad takes one digit at a time: "10" is a click on 1, then one on 0.
  for (const digit of percent) await register.click(`[data-key="${digit}"]`);
  // A button of this name is clicked twice: here after the percentage, and again once the reason
  // is chosen. The toast is expected from the second click.
  await register.getByRole('button', { name: 'Apply discount' }).click();
  await register.selectOption('.modal [name="reason"]', { label: 'Pelanggan tetap' });
  await Promise.all([
    said(register, 'Whole-order discount applied.'),
    register.getByRole('button', { name: 'Apply discount' }).click(),
  ]);
}

/** The kitchen gets its ticket, and the register is back at the floor. */
async function order(register: Frame, answer: string): Promise<void> {
  await Promise.all([said(register, answer), register.click('#review-order')]);
  await register.locator('.floor-table').first().waitFor();
}

async function openPayment(register: Frame, table: string): Promise<void> {
  // Starts from the floor, so it works from wherever the step before has left the register.
  await backToFloor(register);
  await openTable(register, table);
  await register.getByRole('button', { name: 'Pay', exact: true }).click();
}

/**
 * Doesn't wait for a result, because the two tests expect different ones: a bill with the candle
 * alone, or a request to reconnect.
 */
async function splitOff(register: Frame, name: string): Promise<void> {
  await register.click('[data-checkout-action="split"]');
  await register.locator('.split-lines li', { hasText: name }).getByRole('checkbox').check();
  await register.click('.split-ticket [type="submit"]');
}

async function guestsSeeWhatIsDue(device: Page, register: Frame): Promise<void> {
  // The sum is read from the register and then looked for on the guests' screen, so the test holds
  // no amount that would have to follow the prices.
  const due = await register.innerText('.checkout-reference-bill .total dd');
  await device.click('#second-screen button');
  await device.frameLocator('#second-screen iframe').locator('.bill-due', { hasText: due }).waitFor();
}

async function payByCard(register: Frame): Promise<void> {
  await register.getByRole('button', { name: 'Others' }).click();
  await register.getByRole('button', { name: 'Debit Card' }).click();
  await register.click('[data-checkout-key="pay"]');
  // The form goes away when nothing is left to pay, which makes this the sign that the bill is
  // settled.
  await register.locator('#payment-form').waitFor({ state: 'detached' });
}

async function lockAndUnlock(register: Frame, pin: string): Promise<void> {
  await backToFloor(register);
  await register.getByRole('link', { name: 'Cashier settings' }).click();
  await register.getByRole('button', { name: 'Lock screen' }).click();
  for (const digit of pin) await register.click(`#pos-lock-screen [data-pin-key="${digit}"]`);
  await register.getByRole('button', { name: 'Unlock POS' }).click();
  await register.locator('#pos-lock-screen').waitFor({ state: 'detached' });
}

async function signOut(register: Frame): Promise<void> {
  await register.getByRole('button', { name: 'Sign out' }).click();
  // The button that opens the dialog has the same name, so the second click is confined to the
  // dialog.
  await register.getByRole('dialog').getByRole('button', { name: 'Sign out' }).click();
  await register.locator('#login-form').waitFor();
}
