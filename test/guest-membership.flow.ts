/*
 * Follows guests through the public menu: one who becomes a member, and two who want the same
 * table. The first group shares a single phone, and its tests need their order: the sign-up gives
 * the member prices, the second test spends a coupon as that member, and the third checks that the
 * sign-in is still there. Codes come from the collected mails, and the service's orders confirm
 * what the phone shows. The second group fills in two reservations side by side before either is
 * sent.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { openMenuAsGuest } from './guests';
import { useProgram } from './program';
import { askService, openCatalogOf } from './register';

const OUTLET = 'kopi-nusantara-menteng';

describe('a guest with a membership', () => {
  const mails: string[] = [];
  const program = useProgram({ onMail: ({ text }) => mails.push(text) });
  let phone: Page;
  const search = (dish: string) => phone.fill('#guest-search', dish);
  // The price is looked for within the dish's own entry, so the same amount elsewhere on the menu
  // doesn't count.
  const priceOf = (dish: string, price: string) => phone.locator('.dish', { hasText: dish }).getByText(price).waitFor();
  const press = (name: string) => phone.getByRole('button', { name, exact: true }).click();

  before(async () => {
    // The link names a table, so the phone's orders belong to it without the guest choosing one.
    phone = await openMenuAsGuest(program, `${OUTLET}?table=menteng-a4`);
  });

  test('signs up for a card, pays its prices, and is known at the register that shows its members', async () => {
    // The register shows its members before the sign-up begins. The new member must therefore turn
    // up there without a reload.
    const register = await openCatalogOf(program, 'sari');
    await register.evaluate(() => {
      location.hash = '#pos/members';
    });
    await register.locator('.member-tile').first().waitFor();

    await search('Cappuccino');
    // The price for guests. The same dish costs Rp25.000 once the card is there, so the two checks
    // together show that the card made the difference.
    await priceOf('Cappuccino', 'Rp28.000');
    await press('Guest · Member sign in');
    await press('Create new membership');
    await phone.getByLabel('Your name').fill('Ani Lestari');
    await phone.getByLabel('Email address').fill('ani@contoh.example');
    await phone.fill('#customer-member-phone', '081234000111');
    await phone.selectOption('[name="card_type_id"]', { label: 'Kartu Nusantara · member pricing · prepaid wallet' });
    await press('Create membership');
    // One digit short: pressing the button now must not use up the sign-up, for the full code has
    // to work right after it.
    await phone.getByLabel('Six-digit code').fill('12345');
    await press('Verify and continue');
    await phone.getByLabel('Six-digit code').fill(mails.at(-1)!.slice(0, 6));
    // A hurried thumb presses twice.
    await phone.getByRole('button', { name: 'Verify and continue' }).dblclick();
    await phone.getByText('Kartu Nusantara').first().waitFor();
    // The second of the two presses must not come back as an error about a code that has already
    // been used.
    assert.equal(await phone.locator('.toast.error').count(), 0);
    await phone.getByRole('tab', { name: 'Menu' }).click();
    await priceOf('Cappuccino', 'Rp25.000');

    // Attached is enough, as the tile may be further down the list than the screen shows.
    await register.locator('.member-tile', { hasText: 'Ani Lestari' }).waitFor({ state: 'attached' });
    // The same number as dialled within the country and with 62 in place of the leading 0. Either
    // must leave this member's tile alone.
    for (const typed of ['081234000111', '6281234000111']) {
      await register.fill('#cashier-member-search', typed);
      await register.locator('.member-tile', { hasText: 'Ani Lestari' }).waitFor();
      assert.equal(await register.locator('.member-tile').count(), 1);
    }
    await register.context().close();
  });

  test('takes a coupon by its link, and its order costs that much less', async () => {
    await phone.goto(`${program.sandbox.browserUrl}/menu/${OUTLET}?table=menteng-a4&coupon=HALO15`);
    // The wait for the message begins together with the press, in case it is gone again quickly.
    await Promise.all([
      phone.getByText('Coupon claimed and ready for checkout.').waitFor(),
      phone.locator('.coupon-rows li', { hasText: 'HALO15' }).getByRole('button', { name: 'Claim' }).click(),
    ]);
    await phone.getByRole('tab', { name: 'Menu' }).click();
    await search('Klepon');
    for (let plate = 0; plate < 6; plate++) await phone.getByRole('button', { name: 'Add Klepon' }).click();
    await phone.click('#guest-cart-button');
    // The amount on the label is what the order has to show later as `discount_total`, 15_000.
    await phone.getByRole('checkbox', { name: 'Selamat Datang · Rp15.000' }).check();
    await phone.click('[data-tray="send"]');
    await phone.getByRole('dialog').getByText('Awaiting cashier approval').first().waitFor();
    // The approval is given at the service in the cashier's place, and the phone has to learn of
    // it by itself.
    const [request] = await askService<{ id: number }[]>(program, 'GET', '/api/qr-approvals?store_id=1');
    await askService(program, 'PATCH', `/api/qr-approvals/${request!.id}`, { status: 'approved' });
    await phone.getByRole('heading', { name: 'Order approved.' }).waitFor();
    const orders = await askService<Order[]>(program, 'GET', '/api/orders?store_id=1');
    // Found by the member's name, which also shows that the order was booked for the member and
    // not for a nameless guest.
    const order = orders.find(({ member_name }) => member_name === 'Ani Lestari')!;
    assert.equal(order.discount_total, 15_000);

    // The link comes without the coupon this time. Having been used once, it must not be on offer
    // for another order.
    await phone.goto(`${program.sandbox.browserUrl}/menu/${OUTLET}?table=menteng-a4`);
    await search('Klepon');
    await phone.getByRole('button', { name: 'Add Klepon' }).click();
    await phone.click('#guest-cart-button');
    await phone.getByText('No claimed coupons match this order method').waitFor();
  });

  test('keeps its sign-in when the staff signs out', async () => {
    // Requests made this way share the cookies of the phone's browser, so the staff's sign-out
    // gets the guest's cookies too. After the reload the membership must still be known.
    await phone.request.post(`${program.sandbox.browserUrl}/auth/logout`);
    await phone.reload();
    await phone.getByRole('button', { name: 'View membership' }).first().waitFor();
  });
});

describe('two phones that want the last table', () => {
  const program = useProgram();
  // Filled inside the test, and closed afterwards even if the test fails halfway.
  const phones: Page[] = [];
  after(() => Promise.all(phones.map(phone => phone.context().close())));

  test('share the outlet’s clock, and one of them gets it', async () => {
    // For both it is another day than in Jakarta, some of the time.
    for (const zone of ['America/New_York', 'Pacific/Auckland'])
      phones.push(await openMenuAsGuest(program, OUTLET, zone));
    // `place` is 0 and then 1, which gives the phones different names and numbers: 'Tamu 0' and
    // 'Tamu 1'.
    for (const [place, phone] of phones.entries()) {
      const press = (name: string) => phone.getByRole('button', { name, exact: true }).click();
      await press('Reserve');
      await phone.getByLabel('People').fill('8');
      // Late in the evening nothing is left of today, and the next days have guests already.
      // On the first of a long month, the last day to reserve is in it.
      if (await phone.getByRole('button', { name: 'Next month' }).isEnabled()) await press('Next month');
      // Both phones take the last day that can be chosen. They end up competing for one table only
      // if they agree on which day that is, whatever their own clocks say.
      await phone.locator('[data-day]:enabled').last().click();
      await phone.getByRole('button', { name: '19:00 – 20:30' }).click();
      await phone.locator('[data-choice="Rombongan"]').click();
      await press('Book Now');
      await phone.getByLabel('Your name').fill(`Tamu ${place}`);
      await phone.fill('#reservation-phone', `08123400022${place}`);
    }
    // Both forms are complete before the first is sent, so the second phone still believes the
    // table to be free.
    const [first, second] = phones as [Page, Page];
    await first.getByRole('button', { name: 'Send reservation request' }).click();
    await first.getByText('Awaiting outlet confirmation').waitFor();
    // The second request has to be refused with a message, not accepted as a double booking.
    await Promise.all([
      second.getByText('Please check availability again.').waitFor(),
      second.getByRole('button', { name: 'Send reservation request' }).click(),
    ]);
    // After the refusal the availability is up to date: the lost time is marked as full, and a
    // later one can be chosen.
    await second.getByRole('button', { name: '19:00 – 20:30 Full' }).waitFor();
    await second.getByRole('button', { name: '21:00 – 22:30' }).click();
    await second.locator('[data-choice="Rombongan"]').click();
    await second.getByRole('button', { name: 'Book Now' }).click();
    // What the guest typed before the refusal is still in the form. The second phone has index 1,
    // hence this name.
    assert.equal(await second.getByLabel('Your name').inputValue(), 'Tamu 1');
  });
});
