import { draw, type Markup, nodesOf } from '../../shared/page/html';
import { type NamedPart, partsAfter, patchElement } from '../../shared/page/patch';

export interface GridCard {
  id: number;
  /** Differs when its markup may: comparing this costs a cheap screen far less than composing that. */
  version: string;
  markup: (named: NamedPart) => Markup;
  age: string;
}

/** So long must a button have stood under a finger before it takes a press: a double tap is one press. */
export const SETTLED_AFTER_MS = 600;
/** The page may never hear that a finger was lifted, such as where the browser's own menu opened under it. */
export const LONGEST_PRESS_MS = 3000;
/** A touch becomes a click a little after the finger left. */
const CLICK_FOLLOWS_WITHIN_MS = 60;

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

export function cardGrid(host: Element): CardGrid {
  const shown = new Map<number, ShownCard>();
  /** What stands in each place, and since when. */
  let places: { button: string; since: number }[] = [];
  let isTouched = false;
  let waiting: (() => void) | undefined;

  let forgotten: ReturnType<typeof setTimeout> | undefined;

  const letGo = () => {
    clearTimeout(forgotten);
    isTouched = false;
    waiting?.();
    waiting = undefined;
  };
  const hold = ({ button }: PointerEvent) => {
    if (button) return;
    isTouched = true;
    clearTimeout(forgotten);
    forgotten = setTimeout(letGo, LONGEST_PRESS_MS);
  };
  document.addEventListener('pointerdown', hold, true);
  document.addEventListener('pointerup', () => setTimeout(letGo, CLICK_FOLLOWS_WITHIN_MS), true);
  document.addEventListener('pointercancel', letGo, true);

  function paint(cards: GridCard[], empty: Markup): void {
    const kept = new Set(cards.map(({ id }) => id));
    for (const [id, { element }] of shown) {
      if (kept.has(id)) continue;
      element.remove();
      shown.delete(id);
    }
    if (!cards.length) {
      if (host.innerHTML !== empty) draw(host, empty);
    } else if (!host.querySelector('[data-order]')) draw(host, '' as Markup);
    cards.forEach((card, index) => {
      const element = paintCard(card);
      if (host.children[index] !== element) host.insertBefore(element, host.children[index] ?? null);
    });
    const now = Date.now();
    places = cards.map(({ id }, index) => {
      const step = shown.get(id)!.element.querySelector<HTMLElement>('[data-next]')?.dataset['next'];
      const button = `${id} ${step}`;
      const before = places[index];
      return before?.button === button ? before : { button, since: now };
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
    show(cards, empty) {
      if (isTouched) waiting = () => paint(cards, empty);
      else paint(cards, empty);
    },
    pressed(button) {
      const card = button.closest<HTMLElement>('[data-order]')!;
      const place = places[[...host.children].indexOf(card)];
      if (!place || Date.now() - place.since < SETTLED_AFTER_MS) return undefined;
      return Number(card.dataset['order']);
    },
  };
}
