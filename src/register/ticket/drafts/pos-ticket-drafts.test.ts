/*
 * Checks how drafts are saved, read and removed, with a plain object in place of the browser's
 * storage. Each test starts with an empty store and mostly saves through `keep`, which uses one
 * fixed key. Times and ids can be passed in, so whole records can be compared.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import type { CartMeta } from '../../../shared/records';
import { read, remove, type SaveOptions, save, type TextStorage } from './pos-ticket-drafts';

const KEY = 'nalvo.ticket-drafts.v1.3.7';
const coffee = { item_id: 7, name: 'Kopi Tubruk', quantity: 1, unitPrice: 18_000 };

describe('ticket drafts', () => {
  let stored: Record<string, string>;
  // A missing key gives null, as in the browser; `read` takes that for an empty list.
  const storage: TextStorage = {
    getItem: key => stored[key] ?? null,
    setItem: (key, text) => {
      stored[key] = text;
    },
  };
  const ticket = (meta: Partial<CartMeta> = {}) => ({ cart: [{ ...coffee }], meta: meta as CartMeta });
  const keep = (meta?: Partial<CartMeta>, options?: SaveOptions) => save(storage, KEY, ticket(meta), options);
  // The table is `unknown` so that tests can pass it as text or as a number.
  const dineIn = (table_id: unknown) => ({ channel: 'dine_in', table_id: table_id as string }) as const;

  beforeEach(() => {
    stored = {};
  });

  test('a saved draft keeps its id and birth, gains a revision and moves to the front', () => {
    const first = keep({}, { now: 100, newId: () => 'a' });
    assert.deepEqual(first, {
      id: 'a',
      revision: 1,
      created_at: 100,
      updated_at: 100,
      cart: [coffee],
      meta: {},
      editingOrderId: null,
    });
    keep({}, { newId: () => 'b' });
    // Two more saves take `a` from revision 1 to 3 and put it back in front of `b`.
    const second = keep({}, { id: 'a', revision: 1, now: 200 });
    const third = keep({ notes: 'later' }, { id: 'a', revision: second.revision, now: 300 });
    assert.deepEqual([third.id, third.revision, third.created_at, third.updated_at], ['a', 3, 100, 300]);
    assert.deepEqual(
      read(storage, KEY).map(draft => draft.id),
      ['a', 'b'],
    );

    third.cart[0]!.quantity = 9;
    assert.equal(read(storage, KEY)[0]!.cart[0]!.quantity, 1, 'the caller shares nothing with the store');
    assert.deepEqual(read(storage, `${KEY}1`), []);
  });

  test('a window that missed a change can neither replace nor remove the draft', () => {
    const { id } = keep();
    // The draft is at revision 2 from here on, so a caller that still knows 1 is out of date.
    keep({}, { id, revision: 1 });
    const before = stored[KEY];
    const changed = { message: 'DRAFT_CHANGED', code: 'DRAFT_CHANGED' };
    assert.throws(() => keep({}, { id, revision: 1 }), changed);
    assert.throws(() => keep({}, { id: 'gone', revision: 1 }), changed);
    // Without a revision the default is null, which still differs from the undefined of a draft
    // that isn't there.
    assert.throws(() => keep({}, { id: 'gone' }), changed);
    assert.throws(() => remove(storage, KEY, id, 1), changed);
    // Removing a draft that is already gone is no error and writes nothing.
    remove(storage, KEY, 'gone', 1);
    assert.equal(stored[KEY], before);
    remove(storage, KEY, id, 2);
    assert.deepEqual(read(storage, KEY), []);
  });

  test('a table has one unplaced dine-in ticket of each menu, beside what adds to its bills', () => {
    const { id } = keep(dineIn('12'));
    // The text '12' and the number 12 name the same table.
    assert.throws(() => keep(dineIn(12)), { code: 'TABLE_DRAFT_EXISTS' });
    // Two tickets without a table don't collide, because their place is empty.
    for (const free of [dineIn('13'), dineIn(''), dineIn(''), { ...dineIn('12'), channel: 'pickup' } as const])
      keep(free);
    // Another menu makes another place at table 12, and so does not clash.
    keep({ ...dineIn('12'), sales_type_id: 9 });
    save(storage, KEY, { ...ticket(dineIn('12')), editingOrderId: 31 }, {});
    // A draft that is replaced isn't compared with itself, so it may keep its table.
    assert.equal(keep(dineIn('12'), { id, revision: 1 }).revision, 2);
  });

  test('what cannot be read is refused and left as it is', () => {
    assert.throws(() => save(storage, KEY, { cart: [], meta: {} as CartMeta }), { message: 'Empty draft' });
    // The first three texts are valid JSON of the wrong shape; the last one already fails in the
    // parser.
    for (const text of ['{"version":2,"drafts":[]}', '{"version":1,"drafts":{}}', 'null', '{']) {
      stored[KEY] = text;
      assert.throws(() => keep(), text === '{' ? SyntaxError : { message: 'Invalid draft storage' });
      // Saving reads first, so a text that can't be read is not overwritten.
      assert.equal(stored[KEY], text);
    }
  });
});
