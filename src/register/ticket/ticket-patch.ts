import { draw, type Markup, nodesOf } from '../../shared/html';
import { patchNode, UNCHANGED } from '../../shared/patch';

/** Names a part of the ticket, which is left alone as long as its markup stays the same. */
export type TicketPart = (name: string, markup: Markup) => Markup;

/** The parts that stand in a painted ticket. */
const paintedParts = new WeakMap<Element, ReadonlyMap<string, Markup>>();

/** Brings the painted ticket up to date and leaves alone what didn't change: people type, scroll and press on it. */
export function patchCashierTicket(host: Element, ticketOf: (part: TicketPart) => Markup): void {
  const painted = host.firstElementChild;
  const parts = new Map<string, Markup>();
  if (painted?.matches('.cashier-ticket')) {
    const before = paintedParts.get(painted);
    const next = ticketOf((name, markup) => {
      parts.set(name, markup);
      return before?.get(name) === markup ? UNCHANGED : markup;
    });
    // The open menu stands between parts of the ticket that are compared by their places.
    painted.querySelector('.ticket-operations')?.remove();
    painted.querySelector('[aria-expanded="true"]')?.setAttribute('aria-expanded', 'false');
    patchNode(painted, nodesOf(next).firstElementChild!);
  } else {
    const whole = ticketOf((name, markup) => {
      parts.set(name, markup);
      return markup;
    });
    draw(host, whole);
  }
  paintedParts.set(host.firstElementChild!, parts);
}
