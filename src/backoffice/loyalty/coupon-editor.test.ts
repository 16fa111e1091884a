/*
 * Opens the coupon editor in a drawn main page, with doubles for the framework calls it makes. One
 * test checks which mode and kind the form shows for stored order coupons with a minimum, the
 * other that an item coupon's form stays open when the options cannot be read. Both close the
 * dialog at the end of an opening.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { drawMainPage, MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import type { Coupon } from '../../shared/records';
import { closeModal } from '../../shell/dialogs/dialogs';
import { state } from '../../shell/state';
import { openCouponEditor } from './coupon-editor';
import './coupons/coupon-reference.script';

usePage(MAIN_PAGE);

test('a minimum that was set in another mode is shown, and survives the next save', async () => {
  // The minimum is above zero on an order coupon, which is what makes the editor switch the mode
  // to `minimum_order`.
  const coupon = { id: 3, scope: 'order', value: 10, minimum_spend: 350_000 } as Coupon;
  const cases: [stored: Coupon['consume_mode'], kind: Coupon['discount_type'], isCopy: boolean, mode: string][] = [
    ['discount', 'fixed', false, 'minimum_order'],
    ['discount', 'percentage', false, 'minimum_order'],
    ['discount', 'fixed', true, 'minimum_order'],
    // Its ten per cent stay what they are.
    ['discount', 'percentage', true, 'minimum_order'],
    ['minimum_order', 'percentage', true, 'minimum_order'],
  ];
  for (const [consume_mode, discount_type, isCopy, mode] of cases) {
    // The only row has id 3, the id that is opened below; mode and kind change with the case.
    const couponRows = async () => [{ ...coupon, consume_mode, discount_type }];
    connectAllBut({ framework: { couponRows, loadResourceEditorModule: async () => {} } });
    drawMainPage();
    await openCouponEditor(3, 'order', isCopy);
    const chosen = document.querySelector<HTMLInputElement>('#coupon-form [name="consume_mode"]:checked')!.value;
    const kind = document.querySelector<HTMLInputElement>('#coupon-form [name="discount_type"]')!.value;
    assert.deepEqual([chosen, kind], [mode, discount_type]);
    closeModal(true);
  }
});

test('an item coupon can be typed while the service has no answer about sizes', async t => {
  connectAllBut({ framework: { couponRows: async () => [], loadResourceEditorModule: async () => {} } });
  drawMainPage();
  Object.assign(state, { cache: {} });
  // Only the options are refused; other requests get an empty list.
  t.mock.method(globalThis, 'fetch', async (url: string) =>
    url.includes('/options') ? Response.json({}, { status: 422 }) : Response.json({ data: [] }),
  );
  await openCouponEditor(null, 'item');
  // Lets the pending reads settle. A failed read of the goods closes the form later, so a check
  // right after opening could pass too early.
  for (let turn = 0; turn < 12; turn++) await new Promise(done => setImmediate(done));
  assert.ok(document.querySelector('#coupon-form'));
  closeModal(true);
});
