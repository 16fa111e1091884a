/*
 * Checks how order events are matched to a customer's request, and which banners are cleared on
 * that ground.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import type { OrderEvent } from '../../shared/records';
import { page } from '../state';
import { clearQrOrderPushBanner, qrOrderAlarmIdentity } from './order-alarm-audio';

const event = (fields: Partial<OrderEvent>): OrderEvent => ({ event_type: 'order.created', store_id: 7, ...fields });

describe('alerts of orders', () => {
  usePage();

  test("a customer's request and the order made from it are one alarm", () => {
    const requested = event({ event_type: 'qr.requested', request_id: 4, request_public_id: 'a' });
    // A request carries its own id as `request_id`, an order made from it as `qr_request_id`; both
    // must give 4 and 'a', while `order_id` 9 plays no part.
    const ordered = event({ qr_request_id: 4, qr_request_public_id: 'a', order_id: 9 });
    const alarm = { storeId: 7, qrRequestId: 4, qrRequestPublicId: 'a' };
    assert.deepEqual([requested, ordered].map(qrOrderAlarmIdentity), [alarm, alarm]);
    // Without any ids the identity falls back to 0 and an empty string.
    assert.deepEqual(qrOrderAlarmIdentity(event({})), { storeId: 7, qrRequestId: 0, qrRequestPublicId: '' });
  });

  test("only the banner of a customer's order is cleared", () => {
    const show = (shown: OrderEvent) => {
      document.body.innerHTML = '<div class="order-push-alert"></div>';
      page.orderPushBannerState = { event: shown, title: '', body: '', expiresAt: 0 };
      clearQrOrderPushBanner();
      return document.body.childElementCount;
    };
    // The plain order keeps its one element; the one with request 4 loses it, and the stored state
    // with it.
    assert.deepEqual([show(event({})), show(event({ qr_request_id: 4 }))], [1, 0]);
    assert.equal(page.orderPushBannerState, null);
  });
});
