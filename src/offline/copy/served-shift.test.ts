import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import type { Order, Payment, RegisterShift } from '../../shared/records';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { offlineShiftSummary } from '../reads/shift-summary';
import { persistOfflineSnapshot } from './outlet-copy-writer';
import { noteServedShift } from './served-shift';

describe("the person's open shift in a copy of the outlet", () => {
  usePage();
  const device = useOfflineDevice();
  const { fetch } = globalThis;
  const shift = { id: 6, store_id: 7, operator_id: 3, start_time: 1000 } as RegisterShift;
  let summary: () => Response;

  beforeEach(() => {
    connectSubsystems();
    localStorage.clear();
    device.status.defaultEnabled = true;
    globalThis.fetch = async url =>
      String(url).startsWith('/api/register-shift-summary') ? summary() : Response.json({ data: [] });
    noteServedShift(shift);
  });
  afterEach(() => {
    globalThis.fetch = fetch;
  });

  const cameTo = (cash_revenue: number, end_time: number) => () =>
    Response.json({ data: { summary_version: 2, start_time: 1000, end_time, cash_revenue, payments: [] } });
  const paid = (amount: number, paid_time: number): Order => {
    const payment = { id: paid_time, method: 'cash', status: 'paid', amount, paid_time, created_by: 3 } as Payment;
    return savedOrder({ id: paid_time, status: 'paid', update_time: paid_time, payments: [payment] });
  };
  /** Its cash without the network. */
  const copied = async (orders: Order[]) => {
    assert.ok(await persistOfflineSnapshot(registerData({ orders })));
    const { posData } = device.snapshot!;
    const open = posData.offlineViews?.registerShifts?.find(({ end_time }) => !end_time);
    return open && offlineShiftSummary(open, posData).cash_revenue;
  };

  test('has come to what the service said then, what it lacked, and all since', async () => {
    summary = cameTo(40_000, 2000);
    device.mutations = [{ mutationId: 'refused', sequence: 1, storeId: 7, capturedAt: 1500 }] as never;
    assert.equal(await copied([paid(10_000, 1400), paid(500, 1500), paid(2000, 2000)]), 42_500);
    summary = () => Response.json({}, { status: 503 });
    assert.equal(await copied([paid(3000, 2500)]), 45_000);
    assert.equal(await copied([]), 45_000);
  });

  test('stays closed when that was done while the service was asked', async () => {
    summary = () => {
      noteServedShift(null);
      return cameTo(40_000, 2000)();
    };
    assert.equal(await copied([]), undefined);
  });
});
