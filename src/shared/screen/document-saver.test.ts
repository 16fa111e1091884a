import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, html } from '../page/html';
import { documentSaver } from './document-saver';

interface Row {
  id: number | null;
  name: string;
  fee: number;
}
interface Settings {
  open: string;
  close: string;
  note: string;
  info: Record<string, unknown>;
  rows: Row[];
}

const ROWS: Row[] = [
  { id: 1, name: 'A', fee: 10 },
  { id: 2, name: 'B', fee: 20 },
];
/**
 * Holds a nested object, a list of words and a list of rows with ids, as each is merged in its own
 * way.
 */
const STORED: Settings = { open: '08:00', close: '21:00', note: '', info: { phone: '1', tags: ['x'] }, rows: ROWS };

/** A form on settings that others change as well. What it says is set at once: `read` is what the pages do. */
function openForm() {
  const host = document.getElementById('host')!;
  draw(host, html`<form></form>`);
  let service = structuredClone(STORED);
  const typed = structuredClone(STORED);
  const sent: Settings[] = [];
  const lost: ('before' | 'after')[] = [];
  let redrawn = 0;
  const save = documentSaver(host.querySelector('form')!, {
    stored: structuredClone(STORED),
    // A copy each time: the saver keeps what it read for later attempts, and a test that then
    // changes `typed` would otherwise change that memory too.
    read: () => structuredClone(typed),
    readNow: async () => structuredClone(service),
    together: [['open', 'close']],
    redraw: () => {
      redrawn += 1;
    },
    async write(fields: Settings) {
      sent.push(fields);
      // One entry is used up per save: 'before' fails with nothing stored, 'after' stores and then
      // fails, and an empty list lets the save succeed.
      const fate = lost.shift();
      let last = 10;
      // New rows get their ids here, from 10 upwards, so the form still has null where the service
      // has 10.
      const rows = fields.rows.map(row => ({ ...row, id: row.id ?? last++ }));
      if (fate !== 'before') service = structuredClone({ ...fields, rows });
      if (fate) throw new TypeError('Failed to fetch');
    },
  });
  return {
    typed,
    sent,
    lost,
    save,
    others: (change: Partial<Settings>) => Object.assign(service, change),
    redrawn: () => redrawn,
  };
}

describe('settings that are stored as one document', () => {
  usePage('<div id="host"></div>');
  const [a, b] = ROWS as [Row, Row];
  const c = { id: 3, name: 'C', fee: 30 };

  // Both changes start from `STORED`, and `stored` names only the fields that differ from it. In
  // the period case, 12:00 goes out with the form's own 21:00; merged singly, it would have met
  // the other's 10:00.
  const cases: [what: string, others: Partial<Settings>, mine: Partial<Settings>, stored: Partial<Settings>][] = [
    ['go out as the form says when nobody else is at work', {}, { note: 'n' }, { note: 'n' }],
    ['keep what somebody else has changed', { note: 'theirs' }, { open: '09:00' }, { note: 'theirs', open: '09:00' }],
    ['take mine where both have changed the same', { note: 'theirs' }, { note: 'mine' }, { note: 'mine' }],
    ['never mix the start and the end of a period', { close: '10:00' }, { open: '12:00' }, { open: '12:00' }],
    [
      'change part by part',
      { info: { phone: '2', tags: ['x'], shown: true } },
      { info: { phone: '1', tags: ['x', 'y'] } },
      { info: { phone: '2', tags: ['x', 'y'], shown: true } },
    ],
    [
      'keep what both have chosen from a list',
      { info: { phone: '1', tags: ['z'] } },
      { info: { phone: '1', tags: ['x', 'y'] } },
      { info: { phone: '1', tags: ['y', 'z'] } },
    ],
    [
      'change row by row',
      { rows: [a, { ...b, name: 'Bb' }, c] },
      { rows: [a, { ...b, fee: 25 }, { id: null, name: 'N', fee: 0 }] },
      { rows: [a, { id: 2, name: 'Bb', fee: 25 }, c, { id: null, name: 'N', fee: 0 }] },
    ],
    [
      'leave deleted what somebody has deleted',
      { rows: [b] },
      { rows: [a, { ...b, fee: 1 }] },
      { rows: [{ ...b, fee: 1 }] },
    ],
    ['delete what I have deleted', { rows: [a, { ...b, fee: 1 }] }, { rows: [b] }, { rows: [{ ...b, fee: 1 }] }],
    ['stand in my order when I have changed it', { rows: [a, b, c] }, { rows: [b, a] }, { rows: [b, a, c] }],
  ];
  for (const [what, others, mine, stored] of cases)
    test(what, async () => {
      const form = openForm();
      form.others(others);
      Object.assign(form.typed, mine);
      await form.save();
      assert.deepEqual(form.sent, [{ ...STORED, ...stored }]);
      // A redraw is due only if the merge sent something other than what was typed.
      const isNews = JSON.stringify(form.sent[0]) !== JSON.stringify(form.typed);
      assert.equal(form.redrawn(), Number(isNews), 'the form shows what is stored');
    });

  test('can be taken back after a lost reply, and make nothing twice', async () => {
    const { typed, sent, lost, save, others } = openForm();
    Object.assign(typed, { note: 'typo', rows: [...ROWS, { id: null, name: 'N', fee: 0 }] });
    lost.push('after');
    await assert.rejects(save());
    // Back to the first value, yet not untouched: the failed attempt said 'typo', so the empty
    // note wins over the stored one.
    typed.note = '';
    others({ open: '07:00' });
    await save();
    const { note, rows, open } = sent[1]!;
    // N was stored with id 10 but is still null in the form; its equal text shows that both are
    // one row.
    assert.deepEqual([note, open, rows.map(({ name }) => name)], ['', '07:00', ['A', 'B', 'N']]);
  });

  test('count as left alone again once they are saved', async () => {
    const { typed, sent, save, others } = openForm();
    typed.note = 'mine';
    await save();
    // The saved 'mine' is now the starting point, so the unchanged note gives way to 'theirs'.
    others({ note: 'theirs' });
    typed.open = '07:00';
    await save();
    assert.deepEqual([sent[1]!.note, sent[1]!.open], ['theirs', '07:00']);
  });
});
