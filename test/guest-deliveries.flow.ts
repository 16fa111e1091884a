/*
 * Takes a member's delivery from the menu on a phone to a paid order at the service. The outlet's
 * rules and the platform fee are set first through the service; then the phone signs in with a
 * mailed code, fills the tray, gives an address and moves the pin until it is within reach. The
 * request is accepted twice at once, and the order, the wallet and the list of deliveries are
 * checked for a single charge. The steps build on each other, so they form one test.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { DeliveryRules, Member, SalesType } from '../src/shared/records';
import { newOrders } from './guests';
import { useProgram } from './program';
import { askService, serviceRows } from './register';

describe('a delivery', () => {
  // Sign-in codes arrive here, newest last.
  const mails: string[] = [];
  const program = useProgram({ onMail: ({ text }) => mails.push(text) });

  test('goes only where the outlet delivers, costs by the distance, and is paid once, when it is accepted', async () => {
    const { rules } = await askService<{ rules: DeliveryRules }>(program, 'GET', '/api/delivery-settings?store_id=1');
    // The other rules are sent back as they were. Emptying the opening hours keeps the hour at
    // which the test runs out of it.
    await askService(program, 'PUT', '/api/delivery-settings', { store_id: 1, rules: { ...rules, opening_hours: [] } });
    const types = await serviceRows<SalesType>(program, '/api/sales-types');
    const { id: type } = types.find(({ name }) => name === 'Delivery')!;
    const platform_fee = { calculation: 'fixed', value: 3000 };
    // A fixed fee on this sales type makes the final total differ by what the tray can and can't
    // know, which the comparison at the end allows for.
    await askService(program, 'PATCH', `/api/sales-types/${type}`, { platform_fee });
    // One degree of latitude is about 111 km, so the 0.0468 added below comes to roughly 5.2 km.
    const { latitude, longitude } = rules.pickup_location!;
    const phone = await program.window({
      viewport: { width: 390, height: 844 },
      isMobile: true,
      hasTouch: true,
      permissions: ['geolocation'],
      // 5.2 km to the north; the outlet delivers 5.
      geolocation: { latitude: latitude + 0.0468, longitude },
    });
    const press = (name: string) => phone.getByRole('button', { name, exact: true }).click();
    await phone.goto(`${program.sandbox.browserUrl}/menu/kopi-nusantara-menteng`);
    await phone.click('[data-member="sign-in"]');
    await phone.getByLabel('Email address').fill('dewi@kopinusantara.example');
    await press('Send sign-in code');
    await phone.getByLabel('Six-digit code').waitFor();
    // The code is the first six characters of the latest mail, which is why the screen for it is
    // awaited before the mail is read.
    await phone.getByLabel('Six-digit code').fill(mails.at(-1)!.slice(0, 6));
    await press('Verify and continue');
    await phone.getByRole('tab', { name: 'Menu' }).click();

    await phone.getByLabel('Menu order method').selectOption('delivery');
    await phone.fill('#guest-search', 'Air Mineral');
    await phone.getByRole('button', { name: 'Add Air Mineral' }).click();
    await phone.click('#guest-cart-button');
    await phone.getByText('more in items to use delivery.').waitFor();
    // Five presses, from 1 to 5, bring one glass to six. That lifts the tray over the minimum, and
    // the hint has to go.
    for (let glass = 1; glass < 6; glass++) await press('Increase quantity');
    await phone.getByText('more in items to use delivery.').waitFor({ state: 'detached' });
    for (const [name, value] of Object.entries({ province: 'Jakarta', city: 'Jakarta Pusat', postal_code: '10310' }))
      await phone.fill(`[name="${name}"]`, value);
    await phone.fill('[name="address"]', 'Jalan Kali Pasir 7');
    // As long as the pin isn't confirmed the distance is unknown, so the tray only says that a fee
    // will be added.
    const withoutFee = phone.getByText('plus delivery fee');
    await withoutFee.waitFor();
    await press('Allow location access');
    await phone.getByText('This address is outside the 5 KM delivery area.').waitFor();
    const confirm = phone.getByRole('button', { name: 'Confirm delivery pin' });
    assert.equal(await confirm.isDisabled(), true);
    const south = phone.getByRole('button', { name: 'Move south' });
    // The guest stands north of the outlet, so going south brings the pin nearer. Thirty presses
    // inside the page save as many round trips.
    await south.evaluate((button: HTMLElement) => {
      for (let step = 0; step < 30; step++) button.click();
    });
    await confirm.click();
    await phone.locator('[data-delivery-fee]', { hasText: 'Rp15.000' }).waitFor();
    await phone.locator('[data-up-to]').waitFor();
    assert.equal(await withoutFee.isVisible(), false);
    const send = phone.getByRole('button', { name: 'Place delivery order' });
    await send.scrollIntoViewIfNeeded();
    const total = phone.locator('[data-checkout-total]');
    // Measured from top edge to top edge: above 0 the total stands higher than the button, and
    // below 80 pixels it is close to it.
    const gap = (await send.boundingBox())!.y - (await total.boundingBox())!.y;
    assert.ok(gap > 0 && gap < 80, 'the total stands above the button');
    // Kept before sending, as the tray gives way to the waiting screen.
    const agreed = await total.textContent();
    await press('Place delivery order');
    await phone.getByRole('heading', { name: 'Awaiting cashier approval' }).waitFor();

    const wallet = async () => {
      const members = await serviceRows<Member>(program, '/api/resources/members');
      return members.find(({ email }) => email === 'dewi@kopinusantara.example')!.stored_value_balance!;
    };
    const before = await wallet();
    const [request] = await serviceRows<{ id: number }>(program, '/api/qr-approvals');
    // Called twice at the same moment below, as if two cashiers accepted together. Both calls must
    // succeed, yet just one order and one payment may follow.
    const accept = () => askService(program, 'PATCH', `/api/qr-approvals/${request!.id}`, { status: 'approved' });
    await Promise.all([accept(), accept()]);
    await phone.getByRole('heading', { name: 'Order approved.' }).waitFor();
    const made = await newOrders(program);
    assert.deepEqual(
      made.map(({ status, delivery, payments }) => [status, delivery?.delivery_fee, payments.length]),
      [['paid', 15_000, 1]],
    );
    // The wallet falls by exactly one grand total. A second charge would double the difference.
    assert.equal(before - (await wallet()), made[0]!.grand_total);
    // The menu marks fees for pickup, so the tray can't know which of them a delivery gets.
    assert.ok(made[0]!.grand_total <= Number(agreed!.replace(/\D/g, '')), agreed!);
    const waiting = await serviceRows<{ id: number; status: string; delivery_address: string }>(
      program,
      '/api/deliveries',
    );
    const own = waiting.find(({ id }) => id === made[0]!.id);
    // The delivery carries the order's id, and starts out as pending at the address typed on the
    // phone.
    assert.deepEqual([own?.status, own?.delivery_address], ['pending', 'Jalan Kali Pasir 7']);
  });
});
