/*
 * Checks which shift, and how much cash, a copy of the outlet gives a person who works from it
 * without the network. A replaced fetch lists the open shift and answers with the summary each
 * test sets. Saving a copy sets off those requests, and the result is read back through
 * withServedShift and offlineShiftSummary. The note about the shift stays in localStorage from one
 * copy to the next, so the order of copies and notes within a test matters.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { setTimeout } from 'node:timers/promises';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import type { Order, Payment, RegisterShift, ShiftSummary } from '../../shared/records';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { offlineShiftSummary } from '../reads/shift-summary';
import { noteRefusalReason } from '../refusal-notes';
import { persistOfflineSnapshot } from './outlet-copy-writer';
import { noteServedShift, noteShiftSummary, withServedShift } from './served-shift';

describe("the person's open shift in a copy of the outlet", () => {
  usePage();
  const device = useOfflineDevice();
  const { fetch } = globalThis;
  const shift = { id: 6, store_id: 7, operator_id: 3, start_time: 1000 } as RegisterShift;
  let open: RegisterShift;
  let summary: () => Response;
  let asked = '';

  beforeEach(() => {
    connectSubsystems();
    localStorage.clear();
    device.status.defaultEnabled = true;
    open = shift;
    globalThis.fetch = async url => {
      if (String(url).startsWith('/api/register-shift-summary')) {
        asked = String(url);
        // No copy waits for it.
        await setTimeout(5);
        return summary();
      }
      return Response.json({ data: String(url).startsWith('/api/register-shifts') ? [open] : [] });
    };
    // renewServedShift returns at once when nothing was noted before, so without this first note
    // no copy would ask for the shift.
    noteServedShift(shift);
  });
  afterEach(() => {
    globalThis.fetch = fetch;
  });

  const cameTo = (cash_revenue: number, end_time: number) =>
    ({ summary_version: 2, start_time: 1000, end_time, cash_revenue, payments: [] }) as object as ShiftSummary;
  const answers = (data: ShiftSummary) => () => Response.json({ data });
  // The time of payment is also the number of the bill and of its payment, so bills paid at
  // different times are different bills.
  const paid = (amount: number, paid_time: number): Order => {
    const payment = { id: paid_time, method: 'cash', status: 'paid', amount, paid_time, created_by: 3 } as Payment;
    return savedOrder({ id: paid_time, status: 'paid', update_time: paid_time, payments: [payment] });
  };
  const copy = async (...orders: Order[]) => {
    const isSaved = await persistOfflineSnapshot(registerData({ orders }));
    // The copy is saved before the summary has come; this leaves its 5 ms answer time to reach the
    // note.
    await setTimeout(50);
    return isSaved;
  };
  /** The shift without the network, and its cash. */
  const copied = () => {
    const { savedAt } = device.snapshot!;
    // The note is laid over the saved copy once more, because the summary may be newer than what
    // was written.
    const posData = withServedShift(device.snapshot!.posData, savedAt);
    const [found, ...others] = posData.offlineViews!.registerShifts!.filter(({ end_time }) => !end_time);
    assert.equal(others.length, 0);
    return found && [found.id, offlineShiftSummary(found, posData).cash_revenue];
  };

  test('has come to what the service said then, and all since', async () => {
    summary = answers(cameTo(40_000, 2000));
    // The summary reaches up to 2000, so the bills of 1400 and 1999 are already in its 40,000. The
    // one paid at exactly 2000 counts as later: 40,000 + 2,000 = 42,000.
    await copy(paid(10_000, 1400), paid(10_000, 1999), paid(2000, 2000));
    assert.deepEqual(copied(), [6, 42_000]);
  });

  test('goes by the service only up to what is still on its way there, and without what that has refused', async () => {
    // The second one follows the first, and stays behind with it.
    const request = { method: 'PATCH', path: '/api/orders/101', body: { table_id: 12 } };
    const payment = { method: 'POST', path: '/api/orders/102/payments', body: {} };
    const work: [number, object][] = [
      [1500, request],
      [1600, request],
      [1700, payment],
    ];
    const queue = work.map(([capturedAt, request]) => {
      const name = String(capturedAt);
      return { mutationId: name, sequence: capturedAt, storeId: 7, capturedAt, request };
    });
    device.mutations = queue as never;
    noteRefusalReason('1500', 'Paid already');
    summary = answers(cameTo(30_000, 2000));
    await copy(paid(500, 1500), paid(3000, 1700));
    // The change of 1500 is refused and that of 1600 waits behind it on the same order, so 1700 is
    // the first still on its way.
    assert.match(asked, /&end_time=1700$/);
    // The note ends at the 1700 asked for, not at the 2000 in the answer. The 500 paid at 1500 is
    // therefore not added, but the 3,000 paid at 1700 is.
    assert.deepEqual(copied(), [6, 33_000]);
    // What the screen has read meanwhile lacks that payment.
    await noteShiftSummary(shift, cameTo(30_000, 2500));
    summary = () => Response.json({}, { status: 403 });
    await copy(paid(3000, 1700));
    assert.deepEqual(copied(), [6, 33_000]);
  });

  test('is counted with the bills of the copy before, each once, while the service has no answer about it', async () => {
    summary = answers(cameTo(40_000, 2000));
    const soldAlone = { ...paid(500, 2600), id: -7, offline_client_id: 'c' };
    await copy(paid(2000, 2500), soldAlone);
    summary = () => Response.json({}, { status: 503 });
    // The bill sold as -7 comes back as 107 with the same client id and counts once. The one of
    // 2500 is missing here and is taken from the copy before: 40,000 + 2,000 + 500.
    assert.ok(await copy({ ...soldAlone, id: 107 }));
    assert.deepEqual(copied(), [6, 42_500]);
  });

  test('is the next one, where the register went on to that without the network', async () => {
    summary = answers(cameTo(3000, 5000));
    open = { ...shift, id: 8, start_time: 4000 };
    await copy(paid(10_000, 1400), paid(3000, 4500));
    // Shift 8 replaces the noted shift 6 and takes over nothing of its summary. Both bills were
    // paid before 5000, so the 3,000 stands alone.
    assert.deepEqual(copied(), [8, 3000]);
  });

  test('goes by the newest answer, and stays closed when that was done while the service was asked', async () => {
    summary = answers(cameTo(40_000, 2000));
    await copy();
    // This answer ends at 1500, before the 2000 already noted, and must not replace it.
    await noteShiftSummary(shift, cameTo(10_000, 1500));
    summary = () => Response.json({}, { status: 403 });
    await copy();
    assert.deepEqual(copied(), [6, 40_000]);
    summary = () => {
      // The shift is closed while its summary is being fetched. The answer then finds no shift 6
      // in the note, and its 50,000 is dropped.
      noteServedShift(null);
      return answers(cameTo(50_000, 3000))();
    };
    await copy();
    assert.equal(copied(), undefined);
  });
});
