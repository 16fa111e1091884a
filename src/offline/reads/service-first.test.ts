/*
 * Checks which reads a register with its own database puts to the service first, and how the
 * served bills are merged with its own. Both tests run on a simulated offline device and set the
 * shared `state` directly.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { useRegisterDatabase } from '../../../tools/testing/offline-changes';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { state } from '../../shell/state';
import { isServiceFirst, takeServedAnswer } from './service-first';

describe('a register with a database of its own', () => {
  usePage();
  const device = useOfflineDevice();
  useRegisterDatabase(device);

  test('asks the service for what others take and book, as long as there is a network', async () => {
    // Bill lists with a page size go to the service, except the floor's, which the device knows
    // itself.
    const asked = {
      '/api/reservation-availability?store_id=7&time=5': true,
      '/api/attendance/me': true,
      '/api/register-shift-summary?store_id=7&operator_id=3': true,
      '/api/orders?store_id=7': false,
      '/api/orders?store_id=7&view=pos-history&page=1&page_size=8': true,
      '/api/orders?store_id=7&view=pos-floor&flow=open&page_size=200': false,
      '/api/register-shifts?store_id=7&limit=200&operator_id=all': true,
      '/api/register-shifts?store_id=7&status=open&limit=1': false,
    };
    const urls = Object.keys(asked);
    assert.deepEqual(await Promise.all(urls.map(isServiceFirst)), Object.values(asked));
    // The same list was `true` above; without access to totals it comes from the device.
    state.boot!.permissions.sales_totals = { read: false };
    assert.equal(await isServiceFirst('/api/orders?store_id=7&view=pos-history&page=1&page_size=8'), false);
    device.status.networkAvailable = false;
    assert.ok(!(await Promise.all(urls.map(isServiceFirst))).includes(true));
  });

  test('lists bills that were paid before it was made, and its own as it knows them', async () => {
    // Order -5 is known to the service as 805, so it must appear once, under its own id. Order -6
    // has no such number and goes in front.
    state.offlineMode.mappings = { orders: { '-5': 805 } };
    const answer = { data: [{ id: 805 }, { id: 12 }] };
    const refused = { id: -6 };
    const readOwn = async () => ({ body: { data: [refused, { id: -5 }] } });
    await takeServedAnswer('/api/orders?store_id=7&view=pos-history&page_size=8', answer, readOwn);
    assert.deepEqual(
      answer.data.map(({ id }) => id),
      [-6, -5, 12],
    );
  });
});
