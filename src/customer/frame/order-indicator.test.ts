/*
 * Checks the time on the sign against the outlet's time zone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { state } from './menu-state';
import { renderCustomerOrderIndicator } from './order-indicator';
import { smallMenu } from './small-menu.fixture';

usePage('<span id="guest-table"></span>');

test('a code for guests expires by the clock of the outlet, whatever that of the phone says', () => {
  const store = { name: 'Sentani', timezone: 'Asia/Jayapura' };
  // 18:30 at +09:00 is 09:30 UTC. Jayapura is nine hours ahead, so the sign ends in 18:30, or
  // 18.30 in some locales.
  state.data = smallMenu({ store, guest_qr_session: { expires_time: Date.parse('2026-01-05T18:30+09:00') } });
  renderCustomerOrderIndicator();
  assert.match(document.getElementById('guest-table')!.textContent!, /18[.:]30$/);
});
