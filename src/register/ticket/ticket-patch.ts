import { draw, html, type Markup, nodesOf } from '../../shared/html';

/** The lines that stand in a painted ticket, as their markup. */
const paintedLines = new WeakMap<Element, readonly Markup[]>();

/** Stands for a line that is painted as it should be: reading all lines of a long ticket takes too long. */
const UNCHANGED = html`<hr>`;
const UNCHANGED_NODE = 'HR';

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
    patchCashierTicketNode(painted, nodesOf(ticketWith(changed)).firstElementChild!);
  } else draw(host, ticketWith(lines));
  paintedLines.set(host.firstElementChild!, lines);
}

export function patchCashierTicketNode(old: ChildNode, fresh: ChildNode): void {
  if (fresh.nodeName === UNCHANGED_NODE || old.isEqualNode(fresh)) return;
  if (old.nodeName !== fresh.nodeName) old.replaceWith(fresh);
  else if (old instanceof Element) patchElement(old, fresh as Element);
  else old.nodeValue = fresh.nodeValue;
}

function patchElement(old: Element, fresh: Element): void {
  for (const { name } of [...old.attributes]) if (!fresh.hasAttribute(name)) old.removeAttribute(name);
  for (const { name, value } of [...fresh.attributes])
    if (old.getAttribute(name) !== value) old.setAttribute(name, value);

  const before = [...old.childNodes];
  const after = [...fresh.childNodes];
  after.forEach((node, place) => {
    const counterpart = before[place];
    if (counterpart) patchCashierTicketNode(counterpart, node);
    else old.append(node);
  });
  for (const left of before.slice(after.length)) left.remove();
}
