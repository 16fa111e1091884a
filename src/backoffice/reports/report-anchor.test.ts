import assert from 'node:assert/strict';
import { test } from 'node:test';
import { reportAnchor } from './report-anchor';

test('a statement left open over the turn of the month shows the new one, unless another was chosen', t => {
  t.mock.timers.enable({ apis: ['Date'], now: Date.parse('2026-12-31T12:00+07:00') });
  let shown = reportAnchor('statement', null, 'monthly');
  assert.equal(shown, '2026-12');
  t.mock.timers.setTime(Date.parse('2027-01-01T08:00+07:00'));
  shown = reportAnchor('statement', shown, 'monthly');
  assert.equal(shown, '2027-01');
  assert.equal(reportAnchor('statement', '2026-12', 'monthly'), '2026-12');
  t.mock.timers.setTime(Date.parse('2027-02-01T08:00+07:00'));
  assert.equal(reportAnchor('statement', '2026-12', 'monthly'), '2026-12');
});
