import { itemInitials } from '../../../shared/catalog/item-names';
import type { CardFace } from './card-face';

/** Those of a few screens. */
const KEPT = 120;

/** The pictures that cards have shown, the oldest first. Put back on the page, they are there at once. */
const pictures = new Map<string, HTMLImageElement>();

/** Puts a product's picture, or else its initials, in the place of what a card has shown so far. */
export function showPicture(shown: Element, { picture, name }: CardFace): void {
  if (!picture && shown.matches('.product-initials')) {
    shown.firstChild!.nodeValue = itemInitials(name);
    return;
  }
  // In the same element the picture from before would stay until this one has loaded.
  shown.replaceWith(picture ? pictureOf(picture, name) : initialsOf(name));
}

function pictureOf(src: string, alt: string): Element {
  const key = `${src} ${alt}`;
  const known = pictures.get(key);
  const picture = known?.naturalWidth && !known.isConnected ? known : newPicture(src, alt);
  pictures.delete(key);
  pictures.set(key, picture);
  if (pictures.size > KEPT) pictures.delete(pictures.keys().next().value!);
  return picture;
}

function newPicture(src: string, alt: string): HTMLImageElement {
  const settings = { className: 'product-image', alt, loading: 'lazy', decoding: 'async', src };
  return Object.assign(document.createElement('img'), settings);
}

function initialsOf(name: string): Element {
  const initials = document.createElement('span');
  initials.className = 'product-initials';
  initials.setAttribute('aria-hidden', 'true');
  initials.append(itemInitials(name));
  return initials;
}
