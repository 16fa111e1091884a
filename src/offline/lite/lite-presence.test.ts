import assert from 'node:assert/strict';
import { afterEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { page, state } from '../../shell/state';
import { zazavevoLog, zazavevoRequired } from './lite-presence';

describe('depending on a main register', () => {
  usePage();
  afterEach(() => {
    Reflect.deleteProperty(globalThis, 'POSBridge');
    state.boot = null;
    state.offlineMode.status = null;
    page.zazavevoPresence.logs = [];
  });

  test('is for the device to say, else for the role', () => {
    globalThis.POSBridge = { isAvailable: true, localPosData: async () => ({}) } as never;
    state.boot = { ...sessionOf(), pos_role_policy: { zazavevo_dependency: true } };
    assert.equal(zazavevoRequired(), true);
    state.offlineMode.status = { deviceLite: false };
    assert.equal(zazavevoRequired(), true);
    state.offlineMode.status = { deviceLite: false, localLan: 1 };
    assert.equal(zazavevoRequired(), false);
  });

  test('keeps the last eighty steps of the search', () => {
    for (let step = 1; step <= 85; step++) zazavevoLog(String(step));
    const { logs } = page.zazavevoPresence;
    assert.deepEqual([logs.length, logs[0]!.message, logs.at(-1)!.message], [80, '6', '85']);
  });
});
