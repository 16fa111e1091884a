/*
 * Tests, with short sources held in strings, how an index's exports are matched to the names that
 * others ask for, and which imports count as crossing into another subsystem.
 */
import assert from 'node:assert/strict';
import { it } from 'node:test';
import { importsPastDoors, namesAsked, operationsIn } from './doors';

it('knows what a subsystem offers, and what others take of it', () => {
  const index = `
export { refreshCart } from './refresh-cart';
export { type Draft, WEEK as days } from './drafts';
export type { Line } from './lines';
export {
  openTicket,
  closeTicket,
} from './ticket';`;
  assert.deepEqual(operationsIn(index), ['refreshCart', 'days', 'openTicket', 'closeTicket']);
  // Importing closeTicket from another file doesn't count as asking for it: only what is taken of
  // an object does, so it alone is left over. `days: week` asks for days.
  const source = `
import { closeTicket } from './close';
const { days: week, refreshCart } = ticket;
updates?.openTicket();`;
  const asked = namesAsked(source);
  assert.deepEqual(
    operationsIn(index).filter(name => !asked.has(name)),
    ['closeTicket'],
  );
});

it('finds who takes something of another subsystem past its door', () => {
  // The folders consoles and migration count as one subsystem, so the last case is no breach;
  // src/subsystems.ts belongs to none, so importing it is none either.
  const cases: [file: string, path: string, found: boolean][] = [
    ['src/backoffice/settings/staff.ts', '../../offline/status/offline-status', true],
    ['src/backoffice/settings/staff.ts', '../framework/pages/menu-pages', true],
    ['src/shell/navigation/router.ts', '../../register/ticket', true],
    ['src/backoffice/settings/staff.ts', '../../subsystems', false],
    ['src/register/ticket/clear-ticket.ts', '../views/render-pos', false],
    ['src/migration/center/runs.ts', '../../consoles/shell/session', false],
  ];
  for (const [file, path, found] of cases) {
    assert.equal(importsPastDoors(file, `import { one } from '${path}';`).length, Number(found), `${file}: ${path}`);
    assert.deepEqual(importsPastDoors(file, `import type { One } from '${path}';`), []);
  }
});
