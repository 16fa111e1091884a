import { html, type Markup, nodesOf, raw } from '../../shared/html';

/** Cards that were drawn, by what they show: one that would look the same is used again, with its picture. */
let cards = new Map<string, { markup: Markup; node: Element }>();
const MOST_CARDS = 2000;
/** Cards come in one after another, but nobody waits for the last ones. */
const LAST_STEP = 12;

/** Puts these cards into the grid, in this order. Those that stay keep their place, focus and picture. */
export function showProducts(rows: [key: string, markup: Markup][]): void {
  const grid = document.getElementById('guest-products')!;
  const changed = rows.filter(([key, markup]) => cards.get(key)?.markup !== markup);
  if (cards.size > MOST_CARDS)
    cards = new Map(rows.flatMap(([key]) => (cards.has(key) ? [[key, cards.get(key)!]] : [])));
  const fresh = nodesOf(html`${raw(changed.map(([, markup]) => markup))}`);
  for (const [place, node] of [...fresh.children].entries()) {
    const [key, markup] = changed[place]!;
    (node as HTMLElement).style.setProperty('--place', String(Math.min(place, LAST_STEP)));
    cards.get(key)?.node.replaceWith(node);
    cards.set(key, { markup, node });
  }
  let next = grid.firstElementChild;
  const shown = new Set(rows.map(([key]) => cards.get(key)!.node));
  for (const node of shown) {
    while (next && !shown.has(next)) next = removed(next);
    if (next === node) next = next.nextElementSibling;
    else grid.insertBefore(node, next);
  }
  while (next) next = removed(next);
}

function removed(node: Element): Element | null {
  const following = node.nextElementSibling;
  node.remove();
  return following;
}
