/*
 * Writes records into a database in memory, with a clock that stands at 5, and checks what the
 * change log tells of them. The steps build on each other: revisions count on through the whole
 * test, so a write added in between shifts the numbers expected later.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ChangeLog } from './change-log';
import { openDatabase } from './open-store';
import { Records } from './records';

test('writes tell what changed, by whom and where, once they are sure', async () => {
  const db = openDatabase(':memory:');
  const changes = new ChangeLog(db, () => 5);
  const records = new Records(db, () => 5, changes);
  let calls = 0;
  const stop = changes.follow(() => calls++);
  // An author of null joins as empty text, which is why the expected lines for items end in
  // spaces.
  const told = (revision: number, store?: number, types?: string[]) =>
    changes
      .after(revision, { company: 1, ...(store && { store }), ...(types && { types }) })
      .map(({ revision, type, record_id, action, user_id, device_id }) =>
        [revision, type, record_id, action, user_id, device_id].join(' '),
      );
  try {
    // This isn't announced, so revision 1 is still free; but it takes id 9, and the next table
    // gets 10.
    records.addMissing('tables', [{ id: 9, company_id: 1 }]);
    await changes.by({ user_id: 3, device_id: 'till' }, async () => {
      // The author has to outlast a wait.
      await Promise.resolve();
      const table = records.create('tables', { company_id: 1, store_id: 7 });
      records.change('tables', table, { name: 'A1' });
    });
    // The log entry is rolled back with the record, so the next revision is 3.
    assert.throws(() =>
      records.together(() => {
        records.create('tables', { company_id: 1, store_id: 7 });
        throw new Error('undone');
      }),
    );
    records.remove('items', records.create('items', { company_id: 1, store_id: null }));
    records.create('items', { company_id: 1, store_id: 8 });
    records.create('items', { company_id: 2, store_id: 9 });
    const [made, named, item, gone] = [
      '1 tables 10 created 3 till',
      '2 tables 10 changed 3 till',
      '3 items 1 created  ',
      '4 items 1 removed  ',
    ];
    assert.deepEqual(told(0, 7), [made, named, item, gone]);
    assert.deepEqual(told(1, 7, ['tables']), [named]);
    // Without a store, outlet 8 counts too; only the row of company 2 is missing.
    assert.equal(told(0).length, 5);
    assert.equal(changes.revision({ company: 1, store: 7, types: ['tables'] }), 2);

    await Promise.resolve();
    // Six kept writes, but two calls: those that follow each other without a wait are told
    // together.
    assert.equal(calls, 2);
    assert.deepEqual([changes.reaches(0), changes.reaches(6), changes.reaches(7)], [true, true, false]);
    changes.forget(6);
    // With the log empty, the last revision given still counts: who saw 6 has missed nothing.
    assert.deepEqual([changes.reaches(5), changes.reaches(6)], [false, true]);
    stop();
    records.create('tables', { company_id: 1 });
    await Promise.resolve();
    assert.equal(calls, 2);
  } finally {
    db.close();
  }
});
