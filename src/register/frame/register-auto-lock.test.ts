/*
 * Checks the idle lock on a fake clock, with one watcher started for the whole suite. Every test
 * begins unlocked, with a PIN, auto-lock on and a touch at the current fake time, then lets
 * seconds pass and looks for the lock screen.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { $ } from '../../shell/dom';
import { removePosLock } from '../../shell/lock/pos-lock-record';
import { state } from '../../shell/state';
import { watchRegisterActivity } from './register-auto-lock';

describe('an idle register', () => {
  usePage('<div id="toast-stack"></div>');
  before(() => {
    connectSubsystems();
    // The clock must be faked before the watcher starts, or its interval would run on real time.
    mock.timers.enable({ apis: ['setInterval', 'setTimeout', 'Date'], now: 1_000_000 });
    state.route = 'pos';
    watchRegisterActivity();
  });
  after(() => {
    mock.timers.reset();
    state.boot = null;
    state.route = 'dashboard';
    state.cashierProfile = null;
  });
  // The touch also outdates whatever an earlier test left in `localStorage`, since the fake clock
  // moves forward from test to test.
  beforeEach(() => {
    state.boot = sessionOf({ user: { has_pos_pin: true } });
    state.cashierProfile = { behavior: { auto_lock: true } } as never;
    removePosLock({ clearRecord: true });
    touch('pointerdown');
  });

  const touch = (input: string) => document.dispatchEvent(new Event(input));
  const isLocked = () => !!$('#pos-lock-screen');
  // Steps of one second let a check read a time close to when it was due, instead of the end of
  // the whole wait.
  const wait = (seconds: number) => {
    for (let second = 0; second < seconds; second++) mock.timers.tick(1000);
  };

  test('locks itself five minutes after the last touch', () => {
    wait(299);
    touch('keydown');
    wait(299);
    assert.ok(!isLocked());
    // Checks come every 10 seconds, so the lock may fall up to 10 seconds late: 299 + 11 = 310
    // covers the latest case.
    wait(11);
    assert.ok(isLocked());
  });

  test('is one with the other tabs of the browser', () => {
    wait(299);
    localStorage.setItem('kuvo.register-touched', String(Date.now()));
    wait(299);
    assert.ok(!isLocked());
    wait(11);
    assert.ok(isLocked());
  });

  test('stays open where the outlet wants no lock, and outside the register', () => {
    state.cashierProfile!.behavior.auto_lock = false;
    wait(400);
    state.cashierProfile!.behavior.auto_lock = true;
    state.route = 'dashboard';
    wait(400);
    state.route = 'pos';
    assert.ok(!isLocked());
  });

  // `setTime` moves the date without running timers, so the visibility event alone has to cause
  // the lock.
  test('does not wake up open after the device slept, when no timer ran', () => {
    mock.timers.setTime(Date.now() + 3_600_000);
    touch('visibilitychange');
    assert.ok(isLocked());
  });

  test('without a PIN it stays open, and says so once in a while', () => {
    state.boot!.user.has_pos_pin = false;
    const notices = Array.from({ length: 700 }, () => {
      wait(1);
      return !!$('.toast');
    });
    // Counts the seconds at which a notice appears, not those for which it stays. Idle spells end
    // near 300 and 600 seconds, hence two within 700.
    const shown = notices.filter((notice, second) => notice && !notices[second - 1]);
    assert.deepEqual([shown.length, isLocked()], [2, false]);
  });
});
