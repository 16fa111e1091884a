/*
 * Checks that alert preferences are stored per outlet and default to on, and that a banner is
 * shown again only until it expires.
 */
import assert from 'node:assert/strict';
import { after, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { connectDoubles } from '../../subsystems';
import { page, state } from '../state';
import { orderPushPreference, restoreOrderPushBanner, setOrderPushPreference } from './order-alert-preferences';

describe('order alerts', () => {
  usePage();
  // `state` and `page` are shared objects, so what these tests set is taken back.
  after(() => {
    state.storeId = null;
    page.orderPushBannerState = null;
  });

  test('are wanted until somebody switches them off, for one outlet', () => {
    const primed: string[] = [];
    connectDoubles({ orders: { primeOrderPushAudio: () => void primed.push('sound') } });
    state.storeId = 7;
    assert.equal(orderPushPreference('sound'), true);
    setOrderPushPreference('sound', false);
    setOrderPushPreference('system', true);
    // Switching 'system' on primes no sound; that is left to the other preferences.
    assert.deepEqual([orderPushPreference('sound'), primed], [false, []]);
    setOrderPushPreference('sound', true);
    assert.deepEqual([localStorage.getItem('nalvo_order_push_sound_7'), primed], ['true', ['sound']]);
    // Without an outlet the key ends in 0. Anything stored other than 'true' reads as off, so
    // 'yes' gives false.
    localStorage.setItem('nalvo_order_push_enabled_0', 'yes');
    state.storeId = null;
    assert.equal(orderPushPreference('enabled'), false);
  });

  test('come back over a view that was drawn anew, as long as they are news', () => {
    const shown: unknown[] = [];
    connectDoubles({ orders: { showOrderPushBanner: (...banner) => void shown.push(banner) } });
    const banner = { event: {} as never, title: 'New order', body: 'MTG-31', expiresAt: Date.now() + 1000 };
    page.orderPushBannerState = banner;
    restoreOrderPushBanner();
    // Expired by a millisecond, so this second call must add nothing to `shown`.
    page.orderPushBannerState = { ...banner, expiresAt: Date.now() - 1 };
    restoreOrderPushBanner();
    assert.deepEqual(shown, [[banner.event, 'New order', 'MTG-31', true]]);
  });
});
