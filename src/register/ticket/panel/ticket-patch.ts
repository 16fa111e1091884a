import { draw, type Markup, nodesOf } from '../../../shared/html';
import { type NamedPart, partsAfter, patchNode } from '../../../shared/patch';

/** Brings the painted ticket up to date and leaves alone what didn't change: people type, scroll and press on it. */
export function patchCashierTicket(host: Element, ticketOf: (named: NamedPart) => Markup): void {
  const painted = host.firstElementChild?.matches('.cashier-ticket') ? host.firstElementChild : null;
  const parts = partsAfter(painted);
  const next = ticketOf(parts.named);
  if (painted) {
    // The open menu stands between parts of the ticket that are compared by their places.
    painted.querySelector('.ticket-operations')?.remove();
    painted.querySelector('[aria-expanded="true"]')?.setAttribute('aria-expanded', 'false');
    patchNode(painted, nodesOf(next).firstElementChild!);
  } else draw(host, next);
  parts.remember(host.firstElementChild!);
}
