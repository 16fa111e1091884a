/*
 * Tests the tip from single key presses up to the dialog that sends it. The first tests call the
 * draft and the rules directly on a made-up bill; the later ones open the editor in a simulated
 * page, click its buttons and look at what reached `apply`. That mock is renewed before each test
 * of the editor, and a test may put a slow or failing one in its place.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { idr } from '../../../shared/money/rupiah';
import type { Order } from '../../../shared/records';
import { createDraft, updateDraft } from './tip-draft';
import { open, type TipContext } from './tip-editor';
import { calculateTip, payload, TOO_LATE, tipBase } from './tip-rules';

/** A tip of 20,000, of which 5,000 is change that guests left. */
const bill = (more: Partial<Order> = {}) =>
  ({
    id: 9,
    status: 'open',
    update_time: 77,
    paid_total: 0,
    grand_total: 265_000,
    manual_tip_total: 20_000,
    cash_change_tip_total: 5000,
    manual_fee_total: 3000,
    ...more,
  }) as Order;

test('a tip is typed on keys', () => {
  // Each row starts from the bill's own tip of 15,000, which the first digit replaces but 'back'
  // shortens to 1500. A point before three digits groups thousands, so '1.259' becomes 1259, while
  // '12.50' keeps its decimals. Typing stops at twelve digits.
  const cases: [string, string][] = [
    ['0 5', '5'],
    ['1 . 2 5 9', '1259'],
    ['1 2 . 5 0', '12.50'],
    ['. 5', '0.5'],
    ['1 2 3 4 5 6 7 8 9 0 1 2 3', '123456789012'],
    ['back', '1500'],
  ];
  for (const [keys, value] of cases) {
    const typed = keys.split(' ').reduce((draft, key) => updateDraft(draft, 'key', key), createDraft(bill()));
    assert.equal(typed.value, value, keys);
  }
  const preset = updateDraft(createDraft(bill()), 'preset', '15');
  assert.deepEqual([preset.mode, updateDraft(preset, 'key', 'back').value], ['percentage', '1']);
});

test('a percentage is taken of the bill without its tip', () => {
  // The bill of 265,000 without its editable 15,000 is 250,000, and 10% of that is 25,000. The
  // 5,000 of left change stays in the base.
  assert.deepEqual([tipBase(bill()), calculateTip(bill(), 10)], [250_000, 25_000]);
  assert.throws(() => calculateTip(bill(), 150), /percentage from 0 to 100/);
  // 1e9 is one more than the highest fixed tip.
  assert.throws(() => calculateTip(bill(), 1e9, 'fixed'), /valid tip amount/);
});

test('a bill that cannot take a tip says why', () => {
  // A tip total of 4000 is invalid because it is less than the 5000 of change that it has to
  // contain.
  const cases: [Partial<Order>, string | RegExp][] = [
    [{ paid_total: 1 }, TOO_LATE],
    [{ status: 'paid' }, TOO_LATE],
    [{ kitchen_status: 'cancelled' }, TOO_LATE],
    [{ manual_tip_total: 4000 }, /invalid total/],
    [{ manual_fee_total: -1 }, /invalid additional fee/],
    [{ update_time: undefined as never }, /Refresh this bill/],
  ];
  for (const [more, message] of cases)
    assert.throws(() => payload(bill(more), { mode: 'fixed', value: '1', fresh: true, removed: false }), { message });
});

describe('the tip editor', () => {
  usePage('<button>Tip</button><div id="modal-root"></div>');
  const toast = mock.fn();
  let apply: ReturnType<typeof mock.fn<TipContext['apply']>>;
  const start = (more: Partial<TipContext> = {}) => open({ order: bill(), idr, toast, apply, ...more });
  const root = () => document.querySelector<HTMLElement>('.tip-layer')!;
  const press = (selector: string) => root().querySelector<HTMLElement>(selector)!.click();
  const submit = () =>
    root()
      .querySelector('form')!
      .dispatchEvent(new Event('submit', { cancelable: true, bubbles: true }));
  const applied = () =>
    [...root().querySelectorAll('.applied li')].map(row => row.textContent!.replace(/\s+/g, ' ').trim());
  // `setImmediate` fires after pending promise callbacks, so the editor has handled the reply by
  // then.
  const settled = () => new Promise(setImmediate);
  beforeEach(() => {
    apply = mock.fn(async () => {});
  });

  test('takes a tip off, keeps the change that guests left, and sends the rest', async () => {
    start();
    assert.deepEqual(applied(), ['TipRp15.000 ×', 'Cash change tipRp5.000']);
    press('[data-tip-remove]');
    assert.deepEqual(applied(), ['Cash change tipRp5.000']);
    press('[data-adjust-preset="10"]');
    submit();
    // The second submit comes while the first is under way and must not send the tip twice; one
    // call is expected below.
    submit();
    await settled();
    assert.deepEqual(
      apply.mock.calls.map(call => call.arguments[0]),
      [{ action: 'charges', additional_fee: 3000, tip: 25_000, expected_update_time: 77 }],
    );
    assert.equal(root(), null);
  });

  test('stays open while it sends, and with what was typed when that fails', async () => {
    // Keeping `reject` lets the test decide when the sending fails, and look at the busy editor
    // before that.
    let fail!: (reason: Error) => void;
    apply = mock.fn(() => new Promise((_, reject) => (fail = reject)));
    const editor = start();
    press('[data-adjust-unit="fixed"]');
    for (const key of '7.000') press(`[data-adjust-key="${key}"]`);
    submit();
    // A busy editor refuses to close, so opening again returns the same one.
    assert.equal(start(), editor);
    assert.equal(editor!.close(), false);
    fail(new Error('This bill changed.'));
    await settled();
    const { value } = root().querySelector<HTMLInputElement>('[name="value"]')!;
    assert.deepEqual([value, root().querySelector('[role="alert"]')!.textContent], ['7000', 'This bill changed.']);
    assert.equal(editor!.close(), true);
  });

  test('does not open where it would be refused', () => {
    // A missing permission and a payment of 5 both end in a message and no dialog.
    for (const more of [{ allowed: false }, { order: bill({ paid_total: 5 }) }]) assert.equal(start(more), null);
    assert.deepEqual(
      toast.mock.calls.map(call => call.arguments[0]),
      [TOO_LATE, TOO_LATE],
    );
  });
});
