/*
 * Puts authorizeLocalLan to the test with a bridge and a fetch that note each question in one
 * list, so that the order of device and service is checked too. What the device keeps and whether
 * the service answers are set by each test. The last grant and the pause after a failure live in
 * the shared state, which is why they are reset between the calls.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import * as offline from '../index';
import { authorizeLocalLan } from './lan-grant';

describe("the service's word for a register among its neighbours", () => {
  usePage();
  const device = useOfflineDevice();
  const { fetch } = globalThis;
  const HOUR = 3_600_000;
  let kept: object;
  let asked: string[];
  let isUp: boolean;

  beforeEach(() => {
    connectDoubles({ offline });
    [kept, asked, isUp] = [{}, [], true];
    device.status.localLan = 1;
    state.offlineMode.status = device.status;
    const localPosData = async ({ action }: { action: string }) => {
      asked.push(action);
      return action === 'lan-authorization' ? kept : {};
    };
    Object.assign(globalThis.POSBridge!, { localPosData });
    globalThis.fetch = async () => {
      asked.push('service');
      return isUp ? Response.json({ data: { expires: Date.now() + 99 * HOUR } }) : Response.json({}, { status: 500 });
    };
  });
  afterEach(() => {
    globalThis.fetch = fetch;
    state.nativeLocalLanCap = 0;
    delete state.offlineMode.lanAuthRetryAt;
  });
  const lasting = (hours: number, more = {}) => ({
    userId: 3,
    storeId: 7,
    expires: Date.now() + hours * HOUR,
    ...more,
  });

  test('is asked for once, and again on its last day', async () => {
    kept = lasting(30);
    // 30 hours are more than the day that is required, so the first call remembers the kept grant
    // and the second asks nobody.
    assert.deepEqual([await authorizeLocalLan(), await authorizeLocalLan()], [true, true]);
    assert.deepEqual(asked, ['lan-authorization']);
    state.offlineMode.lanAuthorizedBinding = '';
    // Either of these leads on to the service: 23 hours are too few, and store 8 isn't the store 7
    // of the binding.
    for (kept of [lasting(23), lasting(30, { storeId: 8 })]) {
      state.offlineMode.lanAuthorizedBinding = '';
      asked = [];
      assert.equal(await authorizeLocalLan(), true);
      assert.deepEqual(asked, ['lan-authorization', 'lan-identity', 'service', 'lan-authorize']);
    }
  });

  test('may come late while the old one holds', async () => {
    isUp = false;
    kept = lasting(23);
    // The failed try starts a pause; within it the second call goes by the kept grant alone.
    assert.deepEqual([await authorizeLocalLan(), await authorizeLocalLan()], [true, true]);
    assert.equal(asked.filter(name => name === 'service').length, 1);
    kept = {};
    assert.equal(await authorizeLocalLan(), false);
    // Ends the pause by hand. With nothing valid kept, the failure now reaches the caller instead
    // of a false.
    state.offlineMode.lanAuthRetryAt = 0;
    await assert.rejects(authorizeLocalLan());
  });
});
