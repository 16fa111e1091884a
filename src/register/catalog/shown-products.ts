import { type Markup, nodesOf } from '../../shared/html';
import { patchElement } from '../../shared/patch';

/** What stands below the products where the next ones will be drawn: a mark, or the button at the end of a page. */
export function listEnd(products: ParentNode): HTMLElement | undefined {
  const last = products.lastElementChild as HTMLElement | null;
  return last?.matches('[data-pos-catalog-more], [data-pos-catalog-rest]') ? last : undefined;
}

/**
 * Puts a portion of the products into the grid, from a place on. Cards that stay the same stay in the page: their
 * pictures don't flicker. Until the rest of a new list follows, the old one stays below, so that nothing goes blank.
 */
export function showProducts(grid: Element, from: number, portion: Markup): void {
  const drawn = nodesOf(portion);
  listEnd(grid)?.remove();
  const rest = from ? undefined : listEnd(drawn);
  rest?.remove();
  const cards = [...drawn.children];
  replaceCards(grid, [...grid.children].slice(from, rest && cards.length), cards);
  if (rest) grid.append(rest);
}

/** The old cards are neighbours; those that are no longer needed become the new ones. */
function replaceCards(grid: Element, old: Element[], cards: Element[]): void {
  const shown = new Map(old.map(card => [nameOf(card), card]));
  const same = cards.map(card => {
    const known = shown.get(nameOf(card));
    return known?.isEqualNode(card) ? known : undefined;
  });
  const staying = new Set(same);
  const spare = old.filter(card => !staying.has(card));
  let place = old[0] ?? null;
  for (const [index, card] of cards.entries()) {
    // The word that nothing was found is no button, and can't stand in for one.
    let next = same[index] ?? (spare[0]?.nodeName === card.nodeName ? spare.shift() : undefined);
    if (!next) next = card;
    else if (!same[index]) patchElement(next, card);
    if (next === place) place = place.nextElementSibling;
    else grid.insertBefore(next, place);
  }
  for (const card of spare) card.remove();
}

function nameOf(card: Element): string {
  const { addItem, addCombo } = (card as HTMLElement).dataset;
  return `${addItem ?? ''}:${addCombo ?? ''}`;
}
