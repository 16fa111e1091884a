import { html, nodesOf } from '../../../shared/page/html';
import type { CardFace } from './card-face';
import { showPicture } from './card-picture';

/** A browser that translates pages would put other texts in place of those that a card keeps for its next product. */
const BLANK = html`<button type="button" class="product-card" data-no-translate translate="no">
  <span></span>
  <span class="product-recommended"></span>
  <small class="product-category"></small>
  <strong class="product-name"></strong>
  <small class="product-second-name"></small>
  <small class="product-note"></small>
  <small class="product-status"></small>
  <b class="product-price"><small></small></b>
</button>`;

/** The texts of a face, as their elements follow each other on the card after the picture. */
const PLACES = ['badge', 'category', 'name', 'secondName', 'notes', 'statusLabel', 'price', 'from'] as const;

const TIMED = ['available', 'statusLabel', 'price', 'from'] as const;

const MARKS = { item: 'data-add-item', combo: 'data-add-combo' } as const;

let blank: Element | undefined;

/**
 * A card of the grid. Every key and every category shows a dozen other products, so cards aren't drawn anew as other
 * markup is: they stay on the page and take over the words that differ.
 */
export class ProductCard {
  readonly element: HTMLButtonElement;
  private face: CardFace | undefined;
  private readonly texts = {} as Record<(typeof PLACES)[number], Text>;

  constructor() {
    if (!blank) {
      blank = document.adoptNode(nodesOf(BLANK).firstElementChild!);
      // The blanks between its elements would be copied into every card.
      blank.replaceChildren(...blank.children);
    }
    this.element = blank.cloneNode(true) as HTMLButtonElement;
    const [, ...holders] = this.element.querySelectorAll('*');
    for (const [index, place] of PLACES.entries()) this.texts[place] = holders[index]!.appendChild(new Text());
  }

  /** Follows a sale or a price that begins or ends by the clock; all else stays, such as a picture that couldn't be loaded. */
  followClock(faceOf: (product: CardFace['product']) => CardFace): void {
    const { face: before } = this;
    const face = before && faceOf(before.product);
    if (face && TIMED.some(field => face[field] !== before[field])) this.show(face);
  }

  show(face: CardFace): void {
    const { element, texts, face: before } = this;
    const differs = (field: keyof CardFace) => face[field] !== before?.[field];
    for (const place of PLACES) {
      if (!differs(place)) continue;
      texts[place].data = face[place];
      if (!face[place] || !before?.[place]) texts[place].parentElement!.hidden = !face[place];
    }
    if (differs('kind')) {
      element.removeAttribute(MARKS[face.kind === 'combo' ? 'item' : 'combo']);
      texts.badge.parentElement!.className = `badge ${face.kind === 'combo' ? 'accent' : 'warn'} product-recommended`;
    }
    if (differs('kind') || differs('id')) element.setAttribute(MARKS[face.kind], String(face.id));
    if (differs('name') || differs('statusLabel')) element.title = face.statusLabel || face.name;
    if (differs('status')) texts.statusLabel.parentElement!.className = `product-status ${face.status}`;
    if (differs('available')) element.disabled = element.classList.toggle('sold-out', !face.available);
    // A picture that couldn't be loaded is tried again: the network may be back.
    if (differs('picture') || differs('name') || (face.picture && element.classList.contains('has-no-photo'))) {
      element.classList.toggle('has-no-photo', !face.picture);
      showPicture(element.firstElementChild!, face);
    }
    this.face = face;
  }
}
