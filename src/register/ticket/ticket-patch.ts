import { draw, type Markup, nodesOf } from '../../shared/html';
import { patchNode, UNCHANGED } from '../../shared/patch';

/** The lines that stand in a painted ticket, as their markup. */
const paintedLines = new WeakMap<Element, readonly Markup[]>();

/**
 * Brings the painted ticket up to date and leaves alone what didn't change: people type, scroll and press on it.
 * `ticketWith` builds its markup around the lines.
 */
export function patchCashierTicket(
  host: Element,
  lines: readonly Markup[],
  ticketWith: (lines: readonly Markup[]) => Markup,
): void {
  const painted = host.firstElementChild;
  if (painted?.matches('.cashier-ticket')) {
    const before = paintedLines.get(painted) ?? [];
    const changed = lines.map((line, place) => (line === before[place] ? UNCHANGED : line));
    // The open menu stands between parts of the ticket that are compared by their places.
    painted.querySelector('.ticket-operations')?.remove();
    patchNode(painted, nodesOf(ticketWith(changed)).firstElementChild!);
  } else draw(host, ticketWith(lines));
  paintedLines.set(host.firstElementChild!, lines);
}
