import { html, type Markup, nodesOf, raw } from '../../shared/page/html';

type Row = [key: string, card: () => Markup];

/** Two screens of a phone; the others follow as they come near. */
const FIRST_CARDS = 12;
const MORE_CARDS = 24;
const NEAR = '1000px';
/** Cards come in one after another, but nobody waits for the last ones. */
const LAST_STEP = 12;

/** Cards that were drawn, by what they show: one that would look the same is used again, with its picture. */
const cards = new Map<string, { markup: Markup; node: HTMLElement }>();
let rows: Row[] = [];
let shownView = '';
let count = 0;

/**
 * Puts these cards into the grid, in this order. Those that stay keep their place, focus and picture. Another view, such
 * as a search, begins at its first cards.
 */
export function showProducts(next: Row[], view: string): void {
  rows = next;
  if (view !== shownView) count = 0;
  shownView = view;
  drawCards(watcher() ? Math.max(count, FIRST_CARDS) : rows.length);
}

function drawCards(wanted: number): void {
  count = wanted;
  const wantedRows = rows.slice(0, count).map(([key, card]) => ({ key, markup: card() }));
  const fresh = wantedRows.filter(({ key, markup }) => cards.get(key)?.markup !== markup);
  const nodes = nodesOf(html`${raw(fresh.map(({ markup }) => markup))}`).children;
  for (const [place, node] of ([...nodes] as HTMLElement[]).entries()) {
    const { key, markup } = fresh[place]!;
    node.style.setProperty('--place', String(Math.min(place, LAST_STEP)));
    cards.get(key)?.node.replaceWith(node);
    cards.set(key, { markup, node });
  }
  putInOrder(wantedRows.map(({ key }) => cards.get(key)!.node));
  watchEnd();
}

/** Moves as little as it can. */
function putInOrder(wanted: HTMLElement[]): void {
  const grid = document.getElementById('guest-products')!;
  const staying = new Set<Element>(wanted);
  for (const node of [...grid.children]) if (!staying.has(node)) node.remove();
  let next = grid.firstElementChild;
  for (const node of wanted) {
    if (next === node) next = next.nextElementSibling;
    else grid.insertBefore(node, next);
  }
}

let endWatcher: IntersectionObserver | undefined;

function watcher(): IntersectionObserver | undefined {
  if (!endWatcher && 'IntersectionObserver' in globalThis)
    endWatcher = new IntersectionObserver(
      seen => seen.some(({ isIntersecting }) => isIntersecting) && drawCards(count + MORE_CARDS),
      { rootMargin: NEAR },
    );
  return endWatcher;
}

function watchEnd(): void {
  endWatcher?.disconnect();
  const last = document.getElementById('guest-products')!.lastElementChild;
  if (last && count < rows.length) endWatcher?.observe(last);
}
