import assert from 'node:assert/strict';
import { test } from 'node:test';
import { connectDoubles } from '../../subsystems';
import { reportAnchor } from './report-anchor';

test('a statement left open over the turn of the month shows the new one, unless another was chosen', t => {
  connectDoubles({ offline: { trustedClockNow: () => Date.now() } });
  t.mock.timers.enable({ apis: ['Date'], now: Date.parse('2026-12-31T12:00+07:00') });
  let shown = reportAnchor('statement', 'monthly', null);
  assert.equal(shown, '2026-12');
  t.mock.timers.setTime(Date.parse('2027-01-01T08:00+07:00'));
  shown = reportAnchor('statement', 'monthly', shown);
  assert.equal(shown, '2027-01');
  assert.equal(reportAnchor('statement', 'monthly', '2026-12'), '2026-12');
  t.mock.timers.setTime(Date.parse('2027-02-01T08:00+07:00'));
  assert.equal(reportAnchor('statement', 'monthly', '2026-12'), '2026-12');
});
