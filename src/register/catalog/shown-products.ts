import { nodesOf } from '../../shared/html';
import type { CardFace } from './card-face';
import { ProductCard } from './product-card';
import type { ProductPortion } from './product-page';

const cards = new WeakMap<Element, ProductCard>();

/** What stands below the products where the next ones will be drawn: a mark, or the button at the end of a page. */
export function listEnd(grid: Element): HTMLElement | undefined {
  const last = grid.lastElementChild as HTMLElement | null;
  return last?.matches('[data-pos-catalog-more], [data-pos-catalog-rest]') ? last : undefined;
}

/**
 * Puts a portion of the products into the grid, from a place on. Until the rest of a new list follows, the old one stays
 * below, so that nothing goes blank on a large screen.
 */
export function showProducts(grid: Element, from: number, { faces, below, restFollows }: ProductPortion): void {
  if (grid.lastElementChild && !cards.has(grid.lastElementChild)) grid.lastElementChild.remove();
  const old = [...grid.children].slice(from, restFollows && !from ? faces.length : undefined);
  replaceCards(
    grid,
    old.map(element => cards.get(element)!),
    faces,
  );
  if (below) grid.append(nodesOf(below).firstElementChild!);
}

/** The old cards are neighbours. A product that stays keeps its card, and its picture; the other cards are used again. */
function replaceCards(grid: Element, old: ProductCard[], faces: CardFace[]): void {
  const shown = new Map(old.map(card => [nameOf(card.face!), card]));
  const own = faces.map(face => shown.get(nameOf(face)));
  const staying = new Set(own);
  const spare = old.filter(card => !staying.has(card));
  let place: Element | null = old[0]?.element ?? null;
  for (const [index, face] of faces.entries()) {
    const card = own[index] ?? spare.shift() ?? newCard();
    card.show(face);
    if (card.element === place) place = place.nextElementSibling;
    else grid.insertBefore(card.element, place);
  }
  for (const card of spare) card.element.remove();
}

function newCard(): ProductCard {
  const card = new ProductCard();
  cards.set(card.element, card);
  return card;
}

function nameOf({ kind, id }: CardFace): string {
  return `${kind}:${id}`;
}
