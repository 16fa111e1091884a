import { draw, type Markup } from './html';
import { type NamedPart, partsAfter, patchElement } from './patch';

/**
 * Draws a host anew while somebody works in it: open sections (`data-section`), focus, selection and scroll stay.
 * Items of a list (`data-items`) keep their element wherever others come and go; their `data-key` names them, or all
 * that they say. A large part that seldom changes goes through `named`, always in the same place.
 */
export function redraw(host: Element, content: Markup | ((named: NamedPart) => Markup)): void {
  const { named, remember } = partsAfter(host);
  const next = host.cloneNode(false) as Element;
  draw(next, typeof content === 'function' ? content(named) : content);
  for (const section of next.querySelectorAll<HTMLDetailsElement>('details[data-section]')) {
    const shown = counterpart(host, section, 'data-section');
    if (shown) section.open = shown.open;
  }
  // A list comes before those within its items.
  for (const list of next.querySelectorAll('[data-items]')) {
    const shown = counterpart(host, list, 'data-items');
    if (shown) alignItems(shown, list);
  }
  noteChoices(host);
  patchElement(host, next);
  remember(host);
}

/** What was ticked, chosen or typed isn't in the markup: a field would seem to be as it shall be. */
function noteChoices(host: Element): void {
  for (const field of host.querySelectorAll('input')) {
    field.toggleAttribute('checked', field.checked);
    if (field.type !== 'password' && field.value !== field.defaultValue) field.setAttribute('value', field.value);
  }
  for (const option of host.querySelectorAll('option')) option.toggleAttribute('selected', option.selected);
}

function counterpart<Found extends Element>(host: Element, wanted: Found, name: string): Found | undefined {
  const named = host.querySelectorAll<Found>(`[${name}]`);
  return [...named].find(shown => shown.getAttribute(name) === wanted.getAttribute(name));
}

/** The same items in the same order, so that each is patched by its own new state. */
function alignItems(shown: Element, next: Element): void {
  const wanted = new Set([...next.children].map(keyOf));
  for (const item of [...shown.children]) if (!wanted.delete(keyOf(item))) item.remove();
  const kept = new Map([...shown.children].map(item => [keyOf(item), item]));
  let place = shown.firstElementChild;
  for (const item of next.children) {
    const same = kept.get(keyOf(item));
    kept.delete(keyOf(item));
    if (same && same === place) place = place.nextElementSibling;
    else shown.insertBefore(same ?? item.cloneNode(true), place);
  }
}

function keyOf(item: Element): string {
  return item.getAttribute('data-key') ?? item.textContent ?? '';
}
