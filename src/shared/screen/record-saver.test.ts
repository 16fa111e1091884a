/*
 * Drives the record saver and the record sender against small in-memory services that can fail at
 * a chosen moment. `openForm` draws a form, ties a saver to it and hands out the stored rows, the
 * requests sent and a queue of failures. A test types, queues failures or edits the rows as
 * somebody else would, then saves and compares what was sent or stored. Between them the tests
 * cover lost replies, changes by others, balances, versions and lists.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, html } from '../page/html';
import { fieldIn } from './fields';
import { recordSaver, recordSender } from './record-saver';
import { untouchedFields } from './untouched-fields';

interface Fee {
  id: number;
  name: string;
  rate: number;
  unit: string;
  active: number;
  update_time?: number;
  data: { note?: string; color?: string };
}
/**
 * The same record in the form's words: `rate` is text and `active` a boolean, where a stored row
 * has numbers. The service below converts both before it stores them.
 */
type Fields = Pick<Fee, 'name' | 'unit' | 'data'> & { rate: string; active: boolean };

const TAX: Fee = { id: 1, name: 'Tax', rate: 10, unit: '%', active: 1, data: { note: 'a', color: 'red' } };

/** A form on a service whose next replies can get lost. */
function openForm(stored?: Fee, versioned = false) {
  // A copy, because tests change these rows in place while `TAX` is shared by them.
  const rows: Fee[] = [structuredClone(TAX)];
  const sent: [method: string, url: string, fields: Fields][] = [];
  // Failures in the order in which they are used up. `before` fails with nothing stored, `after`
  // stores the row and then fails, `refused` answers 409, and `list` makes a read of the list
  // fail. An empty queue means success.
  const lost: ('before' | 'after' | 'list' | 'refused')[] = [];
  const host = document.getElementById('host')!;
  const { name = '', rate = '', unit = '%', active = 1, data = {} } = stored ?? {};
  draw(
    host,
    html`<form><input name="name" value="${name}"><input name="rate" value="${rate}"><input name="unit" value="${unit}">
      <input name="active" type="checkbox"${!!active && ' checked'}><input name="note" value="${data.note}"><input name="color" value="${data.color}"></form>`,
  );
  const form = host.querySelector('form')!;
  // `rate` and `unit` are saved as a pair and `data` is merged by its fields; the cases for a
  // changed record further down rest on both.
  const save = recordSaver<Fee, Fields>(form, {
    stored,
    known: rows,
    url: '/api/fees?store_id=1',
    together: [['rate', 'unit']],
    groups: ['data'],
    versioned,
    read(form) {
      const [name, rate, unit, note, color] = ['name', 'rate', 'unit', 'note', 'color'].map(
        name => fieldIn(form, name).value,
      ) as [string, string, string, string, string];
      return { name, rate, unit, active: fieldIn(form, 'active').checked, data: { note, color } };
    },
    async list() {
      // A failure meant for a request stays in the queue, so reading the list in between doesn't
      // use it up.
      if (lost[0] !== 'list') return structuredClone(rows);
      lost.shift();
      throw new TypeError('Failed to fetch');
    },
    async send(url, method, fields) {
      sent.push([method, url, fields]);
      // Taken after the request is noted, so `sent` also counts attempts that fail.
      const fate = lost.shift();
      if (fate === 'refused') throw Object.assign(new Error('Taken'), { status: 409 });
      if (fate === 'before') throw new TypeError('Failed to fetch');
      // The digits right before the question mark are the id: `/api/fees/2?store_id=1` gives 2. A
      // creation has none there and gets the next free place, so row `id` lies at `id - 1`.
      const id = Number(/\d+(?=\?)/.exec(url)?.[0] ?? rows.length + 1);
      // The expected version is taken out here, or it would be stored as a field of the row.
      const { expected_update_time: version, ...own } = fields as Fields & { expected_update_time?: number };
      // `TAX` has no `update_time`, so a first change passes with no version; after that it must
      // name the number of the request that last stored the row.
      if (versioned && version !== rows[id - 1]?.update_time)
        throw Object.assign(new Error('Out of date'), { status: 409 });
      const row = { ...own, id, update_time: sent.length, rate: Number(fields.rate), active: Number(fields.active) };
      rows[id - 1] = row;
      // Thrown only once the row is stored: the change has arrived, but the form hears of a
      // failure.
      if (fate === 'after') throw Object.assign(new Error('Bad gateway'), { status: 502 });
      return structuredClone(row);
    },
  });
  const type = (name: string, value: string) => {
    const field = fieldIn(form, name);
    // Goes out while the field still holds its old value, as in a browser, so that a listener can
    // still read the form as it was. A value set without it stands for one that the form filled in
    // by itself.
    field.dispatchEvent(new Event('beforeinput', { bubbles: true }));
    field.value = value;
  };
  return { form, rows, sent, lost, save, type };
}

describe('a new record', () => {
  usePage('<div id="host"></div>');

  test('is there once, although the reply to its creation got lost', async () => {
    const { rows, sent, lost, save, type } = openForm();
    type('name', 'Service');
    lost.push('after');
    // The POST stored row 2 and then failed with 502; the save still succeeds, because the list
    // shows the new row.
    assert.equal((await save()).id, 2, 'it is found at once');
    type('rate', '5');
    await save();
    assert.deepEqual(
      sent.map(([method, url]) => `${method} ${url}`),
      ['POST /api/fees?store_id=1', 'PATCH /api/fees/2?store_id=1'],
    );
    assert.deepEqual([rows.length, rows[1]!.rate], [2, 5]);
  });

  test("somebody else's of the same name is not taken for it", async () => {
    const { rows, lost, save, type } = openForm();
    type('name', 'Service');
    type('rate', '5');
    // Same name but rate 7 where the form says 5, so it can't be the record that this form sent.
    // The second save has to create a third row.
    rows.push({ ...TAX, id: 2, name: 'Service', rate: 7 });
    lost.push('before');
    await assert.rejects(save());
    assert.equal((await save()).rate, 5);
    assert.equal(rows.length, 3);
  });

  test('nothing is sent anew while it is not known whether the first attempt arrived', async () => {
    const { rows, sent, lost, save, type } = openForm();
    type('name', 'Service');
    // The creation is stored, but the look for it fails. The second save fails at the list again
    // without sending, and the third finds row 2, which leaves one request in all.
    lost.push('after', 'list', 'list');
    await assert.rejects(save());
    await assert.rejects(save());
    assert.equal((await save()).id, 2);
    assert.deepEqual([rows.length, sent.length], [2, 1]);
  });

  test('one that never arrived is sent again, and one that was refused is not looked for', async () => {
    const { rows, lost, save, type } = openForm();
    type('name', 'Service');
    lost.push('before');
    await assert.rejects(save());
    await save();
    assert.equal(rows.length, 2);

    const refused = openForm();
    // `list` is used up only when the list is read while it stands first. That it is still there
    // after the second refusal shows that no look followed.
    refused.lost.push('refused', 'refused', 'list');
    await assert.rejects(refused.save(), /Taken/);
    await assert.rejects(refused.save(), /Taken/);
    assert.deepEqual(refused.lost, ['list']);
  });
});

test('a typed balance takes nothing back that has come since, and stops no other save', async () => {
  const shown = { id: 1, name: 'Dewi', points: 214, stock: 5 };
  type Change = Partial<Record<'name' | 'points' | 'stock', string>>;
  // Saves `typed` over a record that was opened as `shown` and by now also holds `now`. It gives
  // the fields sent last, or the message of the failure. With `isSentBefore`, a first attempt
  // fails on its way and the same is saved again.
  const press = async (now: object, typed: Change, isSentBefore = false) => {
    const first = { name: 'Dewi', points: '214', stock: '5' };
    const sent: object[] = [];
    const save = recordSender<typeof shown, typeof first>(
      {
        stored: shown,
        known: [shown],
        moving: ['points', 'stock'],
        balances: ['points'],
        url: '/api/members',
        list: async () => [{ ...shown, ...now }],
        async send(_url, _method, fields) {
          sent.push(fields);
          if (isSentBefore && sent.length === 1) throw new TypeError('Failed to fetch');
          return shown;
        },
      },
      () => first,
    );
    if (isSentBefore) await save({ ...first, ...typed }).catch(() => {});
    return save({ ...first, ...typed }).then(
      () => sent.at(-1),
      (failure: Error) => failure.message,
    );
  };
  const refused = 'Somebody else has changed this. Open it again.';
  // Opened at 214, now 264: sending 224 would take back the 50 points that have come since.
  assert.equal(await press({ points: 264 }, { points: '224' }), refused);
  // `stock` was left alone and is one of the moving fields, so it isn't sent at all; `name` goes
  // along unchanged.
  assert.deepEqual(await press({}, { points: '224' }), { name: 'Dewi', points: '224' });
  // 224 is stored already, as if the lost attempt had arrived, so the typed 224 is no conflict.
  assert.deepEqual(await press({ points: 224 }, { points: '224' }, true), { name: 'Dewi', points: '224' });
  // The points have moved here too, but nobody typed any: they are left out, and the 264 stays.
  assert.deepEqual(await press({ points: 264 }, { name: 'Dewi S.' }), { name: 'Dewi S.' });
  // `stock` moves but is no balance, so a typed 9 goes out although 5 has become 4 meanwhile.
  assert.deepEqual(await press({ stock: 4 }, { stock: '9' }), { name: 'Dewi', stock: '9' });
});

test('a new record is looked for anew each time, as long as its answer is awaited', async () => {
  const rows: { id: number; name: string }[] = [];
  const send = recordSender<(typeof rows)[number], { name: string }>({
    known: [],
    url: '/api/fees',
    list: async () => rows,
    async send(_url, _method, fields, look) {
      // The first look finds nothing and the second, after the row is added, must find it: an
      // answer kept from the first would fail here.
      assert.equal(await look!(), undefined, 'it is still on its way');
      rows.push({ id: 7, ...fields });
      return (await look!())!;
    },
  });
  assert.equal((await send({ name: 'Service' }))?.id, 7);
});

describe('a record that others change as well', () => {
  usePage('<div id="host"></div>');

  // What goes out when only the name was changed to PPN; each case names just the fields that
  // differ from this.
  const typed: Fields = { name: 'PPN', rate: '10', unit: '%', active: true, data: { note: 'a', color: 'red' } };

  // In the pair case others set the unit to Rp while 12 is typed as the rate. The request keeps
  // the form's own %, since 12 with Rp is something nobody entered.
  const cases: [what: string, others: Partial<Fee>, mine: Record<string, string>, sent: Partial<Fields>][] = [
    ['nobody else has touched it: what goes out is what the form says', {}, {}, {}],
    ['what I left alone stays as they made it', { rate: 11, active: 0 }, {}, { rate: '11', active: false }],
    ['what we both changed is mine', { name: 'Pajak' }, {}, {}],
    ['a rate and its unit are never mixed', { unit: 'Rp' }, { rate: '12' }, { rate: '12' }],
    [
      'a group is compared field by field',
      { data: { note: 'b', color: 'red' } },
      { color: 'blue' },
      { data: { note: 'b', color: 'blue' } },
    ],
  ];
  for (const [what, others, mine, sent] of cases)
    test(what, async () => {
      const form = openForm(TAX);
      for (const [name, value] of Object.entries({ name: 'PPN', ...mine })) form.type(name, value);
      // Comes after the form was opened, so the saver still starts from the old record.
      Object.assign(form.rows[0]!, others);
      await form.save();
      assert.deepEqual(form.sent, [['PATCH', '/api/fees/1?store_id=1', { ...typed, ...sent }]]);
    });

  test('what was sent without a reply can be taken back', async () => {
    const { rows, lost, save, type } = openForm(TAX);
    type('rate', '20');
    lost.push('after');
    await assert.rejects(save());
    // 10 is also what the form opened with. Measured against that it would look untouched, and the
    // 20 that did arrive would stay.
    type('rate', '10');
    await save();
    assert.equal(rows[0]!.rate, 10);
  });

  test('a versioned one is not refused because of an own change whose reply got lost', async () => {
    const { rows, lost, save, type } = openForm(TAX, true);
    type('rate', '20');
    lost.push('after');
    await assert.rejects(save());
    // The lost change left `update_time` at 1, so a repeat that still named the version from the
    // opening would be refused.
    await save();
    assert.equal(rows[0]!.rate, 20);
    // Now the version comes from somebody else. The refusal shows that the saver doesn't simply
    // take over whatever version is stored.
    rows[0]!.update_time = 99;
    await assert.rejects(save(), /Out of date/);
  });

  test('what the form fills in by itself before the first press counts as left alone', async () => {
    const { form, rows, save, type } = openForm(TAX);
    // Set without `beforeinput`, so `percent` belongs to the untouched state and the unit Rp that
    // others set wins.
    fieldIn(form, 'unit').value = 'percent';
    type('name', 'PPN');
    rows[0]!.unit = 'Rp';
    await save();
    assert.equal(rows[0]!.unit, 'Rp');
  });

  test('lists keep what both have added, and one whose rows nothing tells apart is not overwritten', async () => {
    const saver = (parts: object[] | number[], others: object[] | number[]) => {
      const sent: object[] = [];
      const stored = { id: 1, name: 'Paket', parts: parts.slice(0, 1) };
      let typed: object = stored;
      draw(document.getElementById('host')!, html`<form></form>`);
      const save = recordSaver<typeof stored, object>(document.querySelector('form')!, {
        stored,
        known: [stored],
        url: '/api/resources/combos',
        read: () => typed,
        list: async () => [{ ...stored, parts: others }],
        async send(_url, _method, fields) {
          sent.push(fields);
          return stored;
        },
      });
      // Changed only once the saver exists: until then `read` gives the stored record with its
      // single part, and the second part counts as added.
      typed = { name: 'Paket', parts };
      return { save, sent };
    };
    const ids = saver([1, 2], [1, 3]);
    await ids.save();
    // From [1] the form added 2 and others added 3; the own addition goes behind theirs.
    assert.deepEqual(ids.sent, [{ name: 'Paket', parts: [1, 3, 2] }]);
    // These rows are objects, and nothing in the options says which field names them, so the save
    // is refused before anything is sent.
    const rows = saver([{ item_id: 1 }, { item_id: 2 }], [{ item_id: 1 }, { item_id: 3 }]);
    await assert.rejects(rows.save(), /Somebody else has changed this/);
    assert.deepEqual(rows.sent, []);
  });

  test('a tick that comes without a press of a finger or key is a change', () => {
    const { form } = openForm(TAX);
    const before = untouchedFields(form, form => fieldIn(form, 'active').checked);
    // `click()` toggles the box with no `beforeinput` ahead of it; the state before must still be
    // the ticked box of the opened form.
    fieldIn(form, 'active').click();
    assert.equal(before(), true);
  });
});
