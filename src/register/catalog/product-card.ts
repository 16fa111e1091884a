import { html, nodesOf } from '../../shared/html';
import { itemInitials } from '../../shared/item-names';
import type { CardFace } from './card-face';

const BLANK = html`<button type="button" class="product-card" data-no-translate>
  <span class="product-visual"><span></span><span class="product-recommended"></span></span>
  <small class="product-category"></small>
  <strong class="product-name"></strong>
  <small class="product-second-name"></small>
  <small class="product-note"></small>
  <small class="product-status"></small>
  <span class="product-price"><b><small></small></b><b class="product-add">+</b></span>
</button>`;

/** Where each text of a face stands on the card. */
const PLACES = {
  badge: '.product-recommended',
  category: '.product-category',
  name: '.product-name',
  secondName: '.product-second-name',
  notes: '.product-note',
  statusLabel: '.product-status',
  from: '.product-price small',
  price: '.product-price b',
} as const;

type Place = keyof typeof PLACES;
const PLACE_NAMES = Object.keys(PLACES) as Place[];

let blank: Element | undefined;

/**
 * A card of the grid. Every key and every category shows a dozen other products, so cards aren't drawn anew as other
 * markup is: they stay on the page and take over the words that differ.
 */
export class ProductCard {
  readonly element: HTMLButtonElement;
  face: CardFace | undefined;
  private readonly texts = {} as Record<Place, Text>;

  constructor() {
    blank ??= document.adoptNode(nodesOf(BLANK).firstElementChild!);
    this.element = blank.cloneNode(true) as HTMLButtonElement;
    for (const place of PLACE_NAMES)
      this.texts[place] = this.element.querySelector(PLACES[place])!.appendChild(document.createTextNode(''));
  }

  show(face: CardFace): void {
    const { element, texts, face: before } = this;
    const differs = (...fields: (keyof CardFace)[]) => fields.some(field => face[field] !== before?.[field]);
    for (const place of PLACE_NAMES) if (differs(place)) texts[place].data = face[place];
    if (differs('kind')) {
      element.removeAttribute(MARKS[face.kind === 'combo' ? 'item' : 'combo']);
      texts.badge.parentElement!.className = `badge ${face.kind === 'combo' ? 'accent' : 'warn'} product-recommended`;
    }
    if (differs('kind', 'id')) element.setAttribute(MARKS[face.kind], String(face.id));
    if (differs('name', 'statusLabel')) element.title = face.statusLabel || face.name;
    if (differs('status')) texts.statusLabel.parentElement!.className = `product-status ${face.status}`;
    if (differs('available')) element.disabled = element.classList.toggle('sold-out', !face.available);
    // A picture that couldn't be loaded is tried again: the network may be back.
    if (differs('picture', 'name') || (face.picture && element.classList.contains('has-no-photo'))) {
      element.classList.toggle('has-no-photo', !face.picture);
      // In the same element the picture from before would stay until this one has loaded.
      texts.badge.parentElement!.previousElementSibling!.replaceWith(face.picture ? pictureOf(face) : initialsOf(face));
    }
    this.face = face;
  }
}

const MARKS = { item: 'data-add-item', combo: 'data-add-combo' } as const;

function pictureOf({ picture, name }: CardFace): Element {
  const settings = { className: 'product-image', alt: name, loading: 'lazy', decoding: 'async', src: picture };
  return Object.assign(document.createElement('img'), settings);
}

function initialsOf({ name }: CardFace): Element {
  const initials = document.createElement('span');
  initials.className = 'product-initials';
  initials.setAttribute('aria-hidden', 'true');
  initials.textContent = itemInitials(name);
  return initials;
}
