/*
 * Pins down which clock wins by faking the device's date and setting the shared state by hand,
 * then comparing what comes back in milliseconds. An offset from the device's date counts only for
 * the user it was learned for, whether heard in this run or kept in localStorage. The register's
 * own time counts only when it is later.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, test } from 'node:test';
import { usePage } from '../../tools/testing/page-globals';
import { sessionOf } from '../../tools/testing/session';
import { state } from '../shell/state';
import { observeServerClock, trustedClockNow } from './trusted-clock';

const HOUR = 3_600_000;

describe('the trusted clock', () => {
  usePage();
  afterEach(() => {
    // Globals and the shared state outlive a test, so a bridge left here would change which clock
    // the next one reads.
    for (const name of ['POSBridge', 'KuvoLocalPos']) Reflect.deleteProperty(globalThis, name);
    state.boot = null;
    Object.assign(state.offlineMode, { localFirst: false, status: null });
  });

  test("follows the service's time, for the user who got it", t => {
    t.mock.timers.enable({ apis: ['Date'], now: 9_000_000 });
    state.boot = sessionOf();
    observeServerClock({ ...state.boot, epoch_time: 5_000_000 });
    // A time of zero must not replace the 5,000,000 heard just before.
    observeServerClock({ ...state.boot, epoch_time: 0 });
    assert.equal(Math.floor(trustedClockNow() / 1000), 5000);
    // The tablet sleeps for an hour, and the page's own clock with it.
    t.mock.timers.setTime(9_000_000 + HOUR);
    assert.equal(trustedClockNow(), 5_000_000 + HOUR);
    // For another user the offset of -4,000,000 no longer counts, and the device's own date is the
    // answer.
    state.boot.user.id = 4;
    assert.equal(trustedClockNow(), 9_000_000 + HOUR);
  });

  test('is still known to a start without a network', t => {
    t.mock.timers.enable({ apis: ['Date'], now: 9_000_000 });
    state.boot = sessionOf();
    const { id: userId, company_id } = state.boot.user;
    // Stored for the next user id, so it applies only after the switch below: 9,000,000 + 600,000
    // = 9,600,000.
    const heard = { ahead: 600_000, userId: userId + 1, companyId: Number(company_id || 0) };
    localStorage.setItem('kuvo.clock-ahead', JSON.stringify(heard));
    state.boot.user.id = userId + 1;
    assert.equal(trustedClockNow(), 9_600_000);
    localStorage.clear();
    assert.equal(trustedClockNow(), 9_000_000);
  });

  test('never lags behind a register that works from its own database', t => {
    t.mock.timers.enable({ apis: ['Date'], now: 9_000_000 });
    globalThis.POSBridge = { isAvailable: true, localPosData: async () => ({}) } as never;
    globalThis.KuvoLocalPos = {} as never;
    Object.assign(state.offlineMode, { localFirst: true, clockReceivedAt: undefined });
    for (const [trustedNow, expected] of [
      [10_000_000, 10_000_000],
      [1, 9_000_000],
    ] as const) {
      // The later time wins: 10,000,000 beats the device's 9,000,000, but 1 doesn't.
      state.offlineMode.status = { localDatabase: 1, trustedNow };
      assert.equal(trustedClockNow(), expected);
    }
  });
});
