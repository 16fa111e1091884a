import { draw, type Markup, nodesOf } from '../../shared/html';

/** Brings the painted ticket up to date and leaves alone what didn't change: people type, scroll and press on it. */
export function patchCashierTicket(host: Element, markup: Markup): void {
  const painted = host.firstElementChild;
  const fresh = nodesOf(markup).firstElementChild;
  if (!painted?.matches('.cashier-ticket') || !fresh?.matches('.cashier-ticket')) {
    draw(host, markup);
    return;
  }
  // The open menu stands between parts of the ticket that are compared by their places.
  painted.querySelector('.ticket-operations')?.remove();
  patchCashierTicketNode(painted, fresh);
}

export function patchCashierTicketNode(old: ChildNode, fresh: ChildNode): void {
  if (old.isEqualNode(fresh)) return;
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
