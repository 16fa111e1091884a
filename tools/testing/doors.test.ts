import assert from 'node:assert/strict';
import { it } from 'node:test';
import { namesAsked, operationsIn } from './doors';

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
