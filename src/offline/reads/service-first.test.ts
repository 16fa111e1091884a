import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { useRegisterDatabase } from '../../../tools/testing/offline-changes';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { isServiceFirst } from './service-first';

describe('a register with a database of its own', () => {
  usePage();
  const device = useOfflineDevice();
  useRegisterDatabase(device);

  test('asks the service for what others take and book, as long as there is a network', async () => {
    const asked = {
      '/api/reservation-availability?store_id=7&time=5': true,
      '/api/attendance/me': true,
      '/api/register-shift-summary?store_id=7&operator_id=3': true,
      '/api/orders?store_id=7': false,
      '/api/register-shifts?store_id=7&limit=200&operator_id=all': true,
      '/api/register-shifts?store_id=7&status=open&limit=1': false,
    };
    const urls = Object.keys(asked);
    assert.deepEqual(await Promise.all(urls.map(isServiceFirst)), Object.values(asked));
    device.status.networkAvailable = false;
    assert.ok(!(await Promise.all(urls.map(isServiceFirst))).includes(true));
  });
});
