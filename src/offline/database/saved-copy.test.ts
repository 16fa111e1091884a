import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import type { OfflineSnapshot, Order } from '../../shared/records';
import { DeviceDatabase, type Request } from './device-database.fixture';
import { readCopy, saveCopy } from './saved-copy';

describe("the outlet copy in the device's database", () => {
  let database: DeviceDatabase;
  const rows = (count: number, more = {}) => Array.from({ length: count }, (_, index) => ({ id: index + 1, ...more }));
  const copyOf = (posData: object) => ({ schema: 1, storeId: 7, posData }) as unknown as OfflineSnapshot;
  const save = (posData: object) => saveCopy(database.bridge as never, copyOf(posData));
  const read = async () => (await readCopy(database.bridge as never))?.posData;

  beforeEach(() => {
    database = new DeviceDatabase();
  });

  test('comes back whole, with lists at any depth and under any name', async () => {
    const data = {
      items: rows(41, { tags: [1, 2] }),
      members: [],
      tableCount: 0,
      seasonalEpoch: null,
      cashierProfile: { name: '', printers: { 'a.b/c%': [{ id: 1 }], toString: { lists: [5] }, devices: [] } },
      offlineViews: { registerShifts: [{ id: 3 }], memberPrograms: { cards: [[1], null] } },
    };
    // The saved order 1 must not come back: readCopy skips the orders section and takes the
    // working orders instead, here order 9. The undefined member has to vanish, as a strict
    // comparison would notice its key.
    await save({ ...data, orders: [{ id: 1 }], missing: undefined });
    assert.deepEqual(
      database.parts.filter(([section]) => section === 'data.items'),
      [
        ['data.items', 0, 40],
        ['data.items', 40, 1],
      ],
    );
    // Dots separate the steps of a section's path, so a dot within a name is escaped, and so are
    // the slash and the percent sign.
    assert.equal(database.begun!.sections['data.cashierProfile.printers.a%2Eb%2Fc%25'], 1);
    // An empty list is still named, with size 0. Reading it asks for no page and puts back an
    // empty list.
    assert.equal(database.begun!.sections['data.members'], 0);
    database.orders = [{ id: 9 } as Order];
    assert.deepEqual(await read(), { ...data, orders: [{ id: 9 }] });
  });

  test('travels in pages that no long row makes longer than it must be', async () => {
    // A page ends before the row that takes it past 128,000 characters, but its first row always
    // goes in, or the loop would never advance. The third row is 127,990 characters plus 11 of
    // JSON around them, so 128,001: too long to share a page with either neighbour.
    await save({ items: [{ text: 'x'.repeat(130_000) }, { id: 2 }, { text: 'x'.repeat(127_990) }, { id: 4 }] });
    assert.deepEqual(
      database.parts.map(([, offset, count]) => [offset, count]),
      [
        [0, 1],
        [1, 1],
        [2, 1],
        [3, 1],
      ],
    );
  });

  test('is of one moment, although the register sells on', async () => {
    const orders = rows(41);
    const saving = save({ orders });
    // The save is under way but not awaited. Row 99 must not slip in, or it would shift the
    // offsets and contradict the sizes already announced.
    orders.unshift({ id: 99 });
    await saving;
    assert.deepEqual(database.rows.get('data.orders'), rows(41));
  });

  test('has what was changed since, and the orders that are worked on', async () => {
    await save({ items: rows(2), orders: rows(3) });
    // All 40 changes are to item 2, with prices 1 to 40, so the last one must win. A full page
    // doesn't tell whether more follows: 40 changes take two requests, and 80 orders take three.
    database.changes = rows(40).map(({ id }) => ({ section: 'data.items', key: '2', value: { id: 2, price: id } }));
    database.orders = rows(80) as Order[];
    const data = await read();
    assert.deepEqual([data!.items, data!.orders.length], [[{ id: 1 }, { id: 2, price: 40 }], 80]);
    assert.equal(database.asked.filter(action => action === 'projections').length, 2);
    assert.equal(database.asked.filter(action => action === 'orders').length, 3);
  });

  test('of an earlier version has whole views', async () => {
    await save({ items: [] });
    // Without the format mark, readCopy places each section as a whole member, and the single
    // branding row becomes the view itself.
    delete database.begun!.header._local_parts_format;
    database.begun!.sections = { 'data.items': 1, 'views.branding': 1 };
    database.rows = new Map<string, unknown[]>([
      ['data.items', [{ id: 5 }]],
      ['views.branding', [{ name: 'Senja' }]],
    ]);
    assert.deepEqual(await read(), { items: [{ id: 5 }], offlineViews: { branding: { name: 'Senja' } }, orders: [] });
  });

  test('is nothing before the first, and never half of one', async () => {
    assert.equal(await read(), undefined);
    assert.deepEqual(database.asked, ['manifest']);

    await save({ items: rows(2) });
    // First the generation differs from the manifest's, then pages come back without the rows that
    // the manifest counts. Either one must fail the whole read.
    database.generation = 'two';
    await assert.rejects(read(), /^Error: Local data changed while opening the register$/);
    database.generation = 'one';
    database.rows.clear();
    await assert.rejects(read(), /Local data changed/);
    database.begun!.sections = { 'data.cashierProfile.__proto__': 0 };
    await assert.rejects(read(), /^Error: Invalid local data path$/);
  });

  test('stays the old one when the device fails', async () => {
    const failing = async ({ action }: Request) => {
      database.asked.push(action);
      if (action === 'part') throw new Error('No space left.');
      return {};
    };
    await assert.rejects(saveCopy({ localPosData: failing } as never, copyOf({ items: rows(90) })), /No space left/);
    // Of three pages, the first fails and ends the save: no further part and no commit is sent.
    assert.deepEqual(database.asked, ['begin', 'part']);
  });
});
