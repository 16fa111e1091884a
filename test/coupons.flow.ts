/*
 * Follows one coupon from the owner's office to a cashier's register and back. The office creates
 * it, the register redeems it on a bill and takes the payment, and the office then finds its rules
 * locked. The amounts and counts are checked through the service after each stage, and the
 * coupon's code and id are carried from one stage to the next.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Coupon, Order } from '../src/shared/records';
import { goTo, openOffice } from './office';
import { useProgram } from './program';
import { askService, exposeOperations, serviceRows } from './register';

describe('coupons', () => {
  const program = useProgram();

  test('an owner makes one, whose reply gets lost; a cashier redeems it, and from then on its rules are locked', async () => {
    const office = await openOffice(program, 'ratna');
    await goTo(office, 'classic/coupons');
    await office.click('[data-add-coupon]');
    await office.fill('#coupon-form [name="value"]', '10');
    await office.fill('#coupon-form [name="start_time"]', '00:00');
    await office.fill('#coupon-form [name="end_time"]', '23:59');
    await office.click('text=Promotion rules');
    // Typed with a dot between the thousands; the service has to store it as 5000, as checked
    // below.
    await office.fill('#coupon-form [name="max_discount"]', '5.000');
    await office.check('#coupon-form [name="combine_promotions"]');
    // The coupon is stored and its reply lost, yet the office must report it as saved. That others
    // is empty shows that no second coupon was made on the way.
    program.sandbox.addFault({ match: '^POST /api/coupons$', cut: 'after', times: 1 });
    await Promise.all([office.getByText('Coupon saved.').waitFor(), office.click('.modal [type="submit"]')]);
    const coupons = await serviceRows<Coupon>(program, '/api/coupons');
    const [coupon, ...others] = coupons.filter(({ name }) => name === 'Discount 10% OFF');
    assert.deepEqual([coupon?.max_discount, coupon?.issued_locked, others], [5000, false, []]);

    const register = await program.window({ viewport: { width: 1280, height: 800 }, isMobile: true, hasTouch: true });
    // Has to come before the page is opened; the globalThis.operations used further down is needed
    // there.
    await exposeOperations(register);
    const data = { email: 'sari@kopinusantara.example', password: 'kopi-nusantara' };
    await register.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    await register.goto(`${program.sandbox.browserUrl}/app#pos`);
    await register.locator('.register-shell').waitFor();
    const lines = [{ item_id: 1, combo_id: null, quantity: 5, variant_ids: [], toppings: [] }];
    const bill = { store_id: 1, channel: 'dine_in', sales_type_id: 1, promotion_disabled: true, lines };
    const { id } = await askService<Order>(program, 'POST', '/api/orders', bill);
    // Opens the payment directly for the order made through the API, without ringing it up on
    // screen. The id is passed as an argument because the function runs in the browser, where
    // variables of the test do not exist.
    await register.evaluate(async id => {
      const { api, checkout } = globalThis.operations;
      await checkout.openPayment((await api<{ data: Order }>(`/api/orders/${id}`)).data);
    }, id);
    await register.click('[data-checkout-action="coupon"]');
    await register.fill('[name="code"]', coupon!.code);
    await register.click('text="Redeem code"');
    await register.locator('.checkout-reference-bill :text("Discount 10% OFF")').waitFor();
    const { discount_total, grand_total } = await askService<Order>(program, 'GET', `/api/orders/${id}`);
    // The discount is 10 percent but stops at the maximum: on a bill of 60,000 it would be 6,000
    // and is cut to 5,000.
    assert.equal(discount_total, 5000);
    await register.click('[data-method-key="cash"]');
    await register.click('[data-checkout-key="pay"]');
    await register.locator('#payment-form').waitFor({ state: 'detached' });
    // The total was read after the coupon was redeemed, so the cash has to cover the reduced
    // amount exactly.
    assert.equal((await askService<Order>(program, 'GET', `/api/orders/${id}`)).paid_total, grand_total);

    await office.reload();
    await office.click(`.offer-name[data-edit-coupon="${coupon!.id}"]`);
    await office.locator('.coupon-lock').waitFor();
    // With the coupon used, its value can no longer be changed, while the description below still
    // can.
    assert.equal(await office.isDisabled('#coupon-form [name="value"]'), true);
    await office.fill('#coupon-form [name="description"]', 'Untuk pelanggan setia');
    await office.click('.modal [type="submit"]');
    // The form closes before the coupon is read again; reading earlier could return the old
    // description.
    await office.locator('#coupon-form').waitFor({ state: 'detached' });
    const after = (await serviceRows<Coupon>(program, '/api/coupons')).find(row => row.id === coupon!.id)!;
    assert.deepEqual([after.description, after.used_count, after.value], ['Untuk pelanggan setia', 1, 10]);
  });
});
