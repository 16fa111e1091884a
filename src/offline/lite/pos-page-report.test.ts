/*
 * Takes page reports through capture, encode, decode and describe, with fixed times passed in so
 * that no clock matters. The first test covers the choice of key and state, the second the stored
 * text and its limits in size, form and age.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { capture, decode, describe, encode } from './pos-page-report';

const SHOWN = {
  route: 'pos',
  view: 'sale',
  visible: true,
  offline: false,
  locked: false,
  error: false,
  loading: false,
};

test('a page is told by its key and its most important state', () => {
  const cases: [Partial<Parameters<typeof capture>[0]>, string | undefined][] = [
    [{ view: 'settings', settingsTab: 'offline' }, 'pos/settings/offline ready'],
    [{ view: 'settings', settingsTab: 'unknown' }, 'pos/settings ready'],
    [{ view: 'shift', shiftView: 'current', settingsTab: 'offline', loading: true }, 'pos/shift/current loading'],
    [{ route: 'orders', view: 'settings' }, 'outside-pos ready'],
    [{ offline: true, locked: true, error: true }, 'pos/sale offline'],
    [{ locked: true, error: true }, 'pos/sale locked'],
    [{ view: 'pay' }, undefined],
  ];
  for (const [page, told] of cases) {
    const report = capture({ ...SHOWN, ...page });
    assert.equal(report && `${report.key} ${report.state}`, told);
  }
});

test('a stored report is read only as it was written, and not from the future', () => {
  const report = { key: 'pos/sale', state: 'ready', visible: true, secret: 'no' };
  const stored = encode(report, 100_000)!;
  assert.equal(stored, '{"key":"pos/sale","state":"ready","visible":true,"version":1,"at":100000}');
  for (const time of [0, -1, 1.5]) assert.equal(encode(report, time), undefined);
  // The padding is blanks, which JSON.parse would accept, so the first text fails on its 257
  // characters alone. Plain objects inherit the name `constructor`, so that one fails only because
  // own keys are checked.
  const spoilt = [
    stored.padEnd(257),
    stored.replace('1,', '2,'),
    stored.replace('pos/sale', 'constructor'),
    '[]',
    '{',
    null,
  ];
  for (const text of spoilt) assert.equal(decode(text), undefined);
  // The report's 100000 lies within 96000 + 5000 but beyond 94000 + 5000.
  assert.deepEqual([describe(stored, 96_000)?.recent, describe(stored, 94_000)], [true, undefined]);
  const { label, state_label, recent } = describe(stored, 191_000)!;
  assert.deepEqual([label, state_label, recent], ['Cashier', 'Viewing', false]);
});
