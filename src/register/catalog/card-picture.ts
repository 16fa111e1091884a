import { itemInitials } from '../../shared/item-names';
import type { CardFace } from './card-face';

/** Those of a few screens. */
const KEPT = 120;

/** Loaded pictures that no card shows now, the oldest first. Put back, they are there at once. */
const spare = new Map<string, HTMLImageElement>();

/** Puts a product's picture, or else its initials, in the place of what a card has shown so far. */
export function showPicture(shown: Element, { picture, name }: CardFace): void {
  if (!picture && shown.matches('.product-initials')) {
    shown.firstChild!.nodeValue = itemInitials(name);
    return;
  }
  // In the same element the picture from before would stay until this one has loaded.
  shown.replaceWith(picture ? pictureOf(picture, name) : initialsOf(name));
  if (shown instanceof HTMLImageElement && shown.naturalWidth) keep(shown);
}

function keep(picture: HTMLImageElement): void {
  spare.set(keyOf(picture.getAttribute('src')!, picture.alt), picture);
  if (spare.size > KEPT) spare.delete(spare.keys().next().value!);
}

function pictureOf(src: string, alt: string): Element {
  const kept = spare.get(keyOf(src, alt));
  spare.delete(keyOf(src, alt));
  const settings = { className: 'product-image', alt, loading: 'lazy', decoding: 'async', src };
  return kept ?? Object.assign(document.createElement('img'), settings);
}

function keyOf(src: string, alt: string): string {
  return `${src} ${alt}`;
}

function initialsOf(name: string): Element {
  const initials = document.createElement('span');
  initials.className = 'product-initials';
  initials.setAttribute('aria-hidden', 'true');
  initials.append(itemInitials(name));
  return initials;
}
