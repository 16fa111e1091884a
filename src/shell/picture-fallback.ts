/*
 * Replaces a product picture that failed to load with the product's initials. The handler ignores
 * events from other elements, finds the name in the surrounding product card or dialog, fills a
 * placeholder in the picture's parent and then removes the picture.
 */
import { itemInitials } from '../shared/catalog/item-names';

const HOLDERS = [
  'cashier-product-editor-image',
  'cashier-availability-image',
  'topping-choice-image',
  'combo-choice-image',
];
const PICTURES = ['img.product-image', ...HOLDERS.map(holder => `.${holder} > img`)].join(', ');
const PRODUCTS =
  '.product-card, .cashier-product-editor, .cashier-availability-product, .topping-choice, .combo-choice-card';

/** Puts a product's initials where its picture could not be loaded. */
export function onPosItemImageError(event: Event): void {
  const picture = event.target as HTMLImageElement;
  const holder = picture instanceof Element && picture.matches(PICTURES) && picture.parentElement;
  if (!holder) return;
  const name = picture.closest(PRODUCTS)?.querySelector('.product-name, h2, h3, strong')?.textContent?.trim();
  // Must come before the picture is removed, since a new placeholder is inserted in front of it.
  const placeholder = placeholderIn(holder, picture);
  placeholder.classList.add('product-initials');
  placeholder.textContent = itemInitials(name || picture.alt || 'Item');
  placeholder.setAttribute('aria-hidden', 'true');
  picture.closest('.product-card')?.classList.add('has-no-photo');
  holder.classList.add('initials');
  picture.remove();
}

function placeholderIn(holder: Element, picture: Element): Element {
  // The recommended badge is a span as well and must not be overwritten with initials.
  const found = [...holder.children].find(child => child.matches('span:not(.product-recommended)'));
  if (found) return found;
  const placeholder = document.createElement('span');
  picture.before(placeholder);
  return placeholder;
}
