/*
 * Checks that the time on papers follows the trusted clock and not the device's.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { paperTime } from '../../shared/time/paper-time';
import { connectDoubles } from '../../subsystems';
import { updateStoreClock } from './store-clock';

usePage();

test('papers have the time that the register shows, also once the device’s clock was put right', t => {
  t.mock.timers.enable({ apis: ['Date'], now: 9_000_000 });
  connectDoubles({ offline: { trustedClockNow: () => 12_600_000 } });
  // The device is first an hour behind, then right. An hour's correction kept from the first pass
  // would give 16,200,000 in the second.
  for (const device of [9_000_000, 12_600_000]) {
    t.mock.timers.setTime(device);
    updateStoreClock();
    assert.equal(paperTime(), 12_600_000);
  }
});
