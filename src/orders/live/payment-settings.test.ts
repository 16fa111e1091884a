/*
 * Runs rememberPaymentMethodSettings on a partial live state and an older snapshot, with the real
 * offline module connected, and reads the outcome from the snapshot in state.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import * as offline from '../../offline';
import type { OfflineSnapshot } from '../../shared/records';
import { state } from '../../shell/state';
import { rememberPaymentMethodSettings } from './payment-settings';

usePage();
useOfflineDevice();

test("an outlet's new payment methods come into the device's copy, but no bill that was paid elsewhere since", async () => {
  connectAllBut({ offline });
  Object.assign(globalThis.POSBridge!, {
    getOfflineModeStatus: async () => ({ enabled: true, defaultEnabled: true, networkAvailable: true }),
  });
  const [open, paidSince] = [101, 102].map(id => savedOrder({ id }));
  const { cashierProfile } = state;
  const copy = registerData({ orders: [open!, paidSince!], ...(cashierProfile && { cashierProfile }) });
  const snapshot = { storeId: 7, savedAt: Date.now() - 60_000, boot: state.boot, posData: copy };
  state.offlineMode.snapshot = snapshot as OfflineSnapshot;
  // Incomplete orders make the live data partial, so the next copy is built from the snapshot,
  // which still lists 101 and 102, and keeps the snapshot's time as its reading time.
  state.posData = { ...copy, orders: [open!], ordersComplete: false };
  // This list is 59 seconds newer than the snapshot and lacks 102, which is what lets the save
  // leave that bill out.
  offline.noteOpenBills([open!], Date.now() - 1000);
  await rememberPaymentMethodSettings({ methods: [{ key: 'qris', name: 'QRIS', enabled: true }] } as never);
  const { paymentMethods, orders } = state.offlineMode.snapshot!.posData;
  assert.deepEqual([paymentMethods!.methods![0]!.key, orders.map(({ id }) => id)], ['qris', [101]]);
});
