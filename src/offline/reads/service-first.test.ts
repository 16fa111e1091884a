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
    const asked = ['/api/reservation-availability?store_id=7&time=5', '/api/attendance/me', '/api/orders?store_id=7'];
    assert.deepEqual(await Promise.all(asked.map(isServiceFirst)), [true, true, false]);
    device.status.networkAvailable = false;
    assert.deepEqual(await Promise.all(asked.map(isServiceFirst)), [false, false, false]);
  });
});
