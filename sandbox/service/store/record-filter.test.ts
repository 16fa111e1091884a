/*
 * Checks, through a whole service in memory, which rows a listing by store finds.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openService } from '../open-service';

test("an outlet's rows are its own, those of its company, and those of everybody", async () => {
  const stores = [
    { id: 1, company_id: 1, name: 'Jakarta' },
    { id: 2, company_id: 1, name: 'Makassar' },
    { id: 3, company_id: 2, name: 'Elsewhere' },
  ];
  const { service, close } = await openService(':memory:', {
    ...{ companies: [{ id: 1 }, { id: 2 }], stores, users: [], roles: [], resources: {}, tables: {} },
  });
  try {
    const { records } = service;
    const owners = [
      [1, 1],
      [1, 2],
      [1, null],
      [2, null],
      [null, null],
    ] as const;
    // The rows get ids 1 to 5 in this order, which the lists below name.
    for (const [company_id, store_id] of owners) records.create('promotions', { company_id, store_id });
    const seen = (store: number | number[]) => records.list('promotions', { store }).map(({ id }) => id);
    // Store 3 finds its company's row 4 and row 5, which has no owner. Asking for two stores gives
    // their shared row 3 once.
    assert.deepEqual([1, 3, [1, 2]].map(seen), [
      [1, 3, 5],
      [4, 5],
      [1, 2, 3, 5],
    ]);
  } finally {
    close();
  }
});
