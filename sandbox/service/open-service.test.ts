/*
 * Opens the same data file several times with a growing demo business, to see what lasts between
 * openings. Each visit opens the service, looks at its records and closes it again, so the next
 * one depends on what the file holds.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import type { DemoBusiness } from './demo/demo-business';
import { openService } from './open-service';
import type { Records } from './store/records';

test('the data file keeps changes, gains new demo rows, and starts over only when asked', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'sandbox-'));
  // Ids follow the position of the names, so a name added at the end leaves the earlier ids alone.
  // Each table also brings one order.
  const business = (...tables: string[]): DemoBusiness => ({
    companies: [{ id: 1 }],
    stores: [{ id: 1, company_id: 1 }],
    users: [],
    roles: [],
    resources: { tables: tables.map((name, index) => ({ id: index + 1, store_id: 1, name })) },
    tables: { orders: tables.map((_, index) => ({ id: index + 1, store_id: 1 })) },
  });
  async function visit<T>(demo: DemoBusiness, fresh: boolean, look: (records: Records) => T): Promise<T> {
    const { service, close } = await openService(join(folder, 'data.sqlite'), demo, fresh);
    try {
      return look(service.records);
    } finally {
      // Closes even after a failed look, before the file is opened again or its folder removed.
      close();
    }
  }
  const names = (records: Records) => records.list('tables', { company: 1 }).map(({ name }) => name);
  try {
    await visit(business('A', 'B'), false, records => {
      records.change('tables', records.get('tables', 1)!, { name: 'Window' });
      records.remove('tables', records.get('tables', 2)!);
    });
    const more = business('A', 'B', 'C');
    // The renamed row keeps its name, the removed one doesn't come back, and only C is added.
    assert.deepEqual(await visit(more, false, names), ['Window', 'C']);
    // The demo now has three orders, but the file keeps its first two: unlike the resources,
    // orders gain no row here.
    assert.equal(await visit(more, false, records => records.list('orders').length), 2);
    assert.deepEqual(await visit(more, true, names), ['A', 'B', 'C']);
  } finally {
    rmSync(folder, { recursive: true });
  }
});
