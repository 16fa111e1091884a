import { draw, type Markup } from '../shared/html';

const drawn = new WeakMap<Element, Markup>();

/** Leaves what stands there alone when it is the same: a press on it, its focus and its reader aren't disturbed. */
export function drawIfChanged(host: Element, markup: Markup): void {
  if (drawn.get(host) === markup && host.hasChildNodes()) return;
  draw(host, markup);
  drawn.set(host, markup);
}
