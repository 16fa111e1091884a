import { draw, type Markup } from './html';

const drawn = new WeakMap<Element, Markup>();

/**
 * Leaves what stands there alone when it is the same: a press on it, its focus and its reader aren't disturbed. What is
 * another keeps its scroll; `redraw` keeps more.
 */
export function drawIfChanged(host: Element, markup: Markup): void {
  if (drawn.get(host) === markup && host.hasChildNodes()) return;
  const { scrollTop, scrollLeft } = host;
  draw(host, markup);
  drawn.set(host, markup);
  host.scrollTop = scrollTop;
  host.scrollLeft = scrollLeft;
}
