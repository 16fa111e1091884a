/*
 * Checks that order numbers follow the outlet's own calendar day and count up within that day,
 * even when orders arrive out of turn.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Account } from './accounts';
import { headerOf } from './bills';
import { demoBusiness } from './demo/demo-business';
import { openService } from './open-service';

test("no two orders of an outlet's day end in the same digits, wherever it lies and whenever they arrive", async () => {
  const { service, close } = await openService(':memory:', demoBusiness());
  try {
    const { records } = service;
    records.change('stores', records.get('stores', 1)!, { timezone: 'Asia/Makassar' });
    const account = { user: { id: 1, name: 'Dewi' } } as Account;
    // Makassar's midnight, an hour before Jakarta's.
    const midnight = Date.UTC(2025, 11, 31, 16);
    // The time of capture travels in the payload, so the order of the calls and the order of the
    // times can differ.
    const numberAt = (minutes: number) => {
      const captured_at = midnight + minutes * 60_000;
      const payload = { store_id: 1, lines: [], _offline: { captured_at } } as unknown as Parameters<
        typeof headerOf
      >[1];
      return String(headerOf(service, payload, account).order_number);
    };
    // Half an hour before midnight is still 31 December, so the last call, at -10, takes 1302 of
    // that day although two orders of 1 January came in between.
    assert.deepEqual([-30, 30, 90, -10].map(numberAt), [
      ...['SO-20251231-1301', 'SO-20260101-1301', 'SO-20260101-1302', 'SO-20251231-1302'],
    ]);
  } finally {
    close();
  }
});
