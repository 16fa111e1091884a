import { type Markup, nodesOf } from '../../../shared/page/html';
import { ProductCard } from './product-card';
import type { ProductPortion } from './product-page';

/** What a grid holds. */
interface Shown {
  cards: ProductCard[];
  below?: { markup: Markup; element: Element } | undefined;
}

const grids = new WeakMap<Element, Shown>();

/** What stands below the products where the next ones will be drawn: a mark, or the button at the end of a page. */
export function listEnd(grid: Element): HTMLElement | undefined {
  const last = grid.lastElementChild as HTMLElement | null;
  return last?.matches('[data-pos-catalog-more], [data-pos-catalog-rest]') ? last : undefined;
}

export function shownCards(grid: Element): readonly ProductCard[] {
  return grids.get(grid)?.cards ?? [];
}

/**
 * Puts a portion of the products into the grid, from a place on. No card moves: that would have it laid out from
 * nothing. Until the rest of a new list follows, the old one stays below, so that nothing goes blank on a large screen.
 */
export function showProducts(grid: Element, from: number, { faces, below, restFollows }: ProductPortion): void {
  const shown = grids.get(grid) ?? { cards: [] };
  grids.set(grid, shown);
  const { cards } = shown;
  if (below !== shown.below?.markup) {
    shown.below?.element.remove();
    shown.below = below && { markup: below, element: grid.appendChild(nodesOf(below).firstElementChild!) };
  }
  for (const [index, face] of faces.entries()) {
    const card = cards[from + index] ?? new ProductCard();
    card.show(face);
    if (card === cards[from + index]) continue;
    cards.push(card);
    grid.insertBefore(card.element, shown.below?.element ?? null);
  }
  if (from || !restFollows) for (const { element } of cards.splice(from + faces.length)) element.remove();
}
