import { drawIfChanged } from '../../shared/page/draw-if-changed';
import { draw, type Markup, nodesOf } from '../../shared/page/html';
import { type NamedPart, partsAfter, patchElement } from '../../shared/page/patch';
import { steadyList } from '../../shared/page/steady-list';

export interface GridCard {
  id: number;
  /** Differs when its markup may: comparing this costs a cheap screen far less than composing that. */
  version: string;
  markup: (named: NamedPart) => Markup;
  age: string;
}

/** Cards in their places: a redraw touches only what changed, and waits as long as a finger is down. */
export interface CardGrid {
  show(cards: GridCard[], empty: Markup): void;
  /** The order whose button was pressed, unless that button has only just come to its place. */
  pressed(button: Element): number | undefined;
}

interface ShownCard {
  element: Element;
  age: Text;
  version: string;
}

/** `drawn` is called after each redraw, which may come later than it was asked for. */
export function cardGrid(host: Element, drawn?: () => void): CardGrid {
  const shown = new Map<number, ShownCard>();
  const steady = steadyList(host, '[data-next]', button => `${orderOf(button)} ${button.dataset['next']}`);

  function paint(cards: GridCard[], empty: Markup): void {
    const kept = new Set(cards.map(({ id }) => id));
    for (const [id, { element }] of shown) {
      if (kept.has(id)) continue;
      element.remove();
      shown.delete(id);
    }
    if (!cards.length) drawIfChanged(host, empty);
    else if (!host.querySelector('[data-order]')) draw(host, '' as Markup);
    cards.forEach((card, index) => {
      const element = paintCard(card);
      if (host.children[index] !== element) host.insertBefore(element, host.children[index] ?? null);
    });
  }

  function paintCard({ id, version, markup, age }: GridCard): Element {
    let card = shown.get(id);
    if (card?.version !== version) {
      const { named, remember } = partsAfter(card?.element ?? null);
      const next = nodesOf(markup(named)).firstElementChild!;
      if (card) patchElement(card.element, next);
      const element = card?.element ?? next;
      remember(element);
      card = { element, version, age: element.querySelector('.age')!.firstChild as Text };
      shown.set(id, card);
    }
    // A new text node in each card would cost a cheap screen more than all the rest.
    if (card.age.data !== age) card.age.data = age;
    return card.element;
  }

  return {
    show: (cards, empty) =>
      steady.change(() => {
        paint(cards, empty);
        drawn?.();
      }),
    pressed: button => (steady.takes(button) ? orderOf(button) : undefined),
  };
}

function orderOf(button: Element): number {
  return Number(button.closest<HTMLElement>('[data-order]')!.dataset['order']);
}
