import { draw, html, type Markup } from '../../shared/page/html';

const shown = new WeakMap<Element, Markup>();

/** The place of a part. It has no box of its own. */
export function place(name: string): Markup {
  return html`<div class="tray-part" data-part="${name}"></div>`;
}

/**
 * Draws the parts of a dialog, each only when it differs from what was drawn last: typing, maps and the focus stay.
 * Answers which are new.
 */
export function paintParts(dialog: Element, parts: Record<string, Markup | false | undefined>): string[] {
  return Object.entries(parts).flatMap(([name, part]) => {
    const host = dialog.querySelector(`[data-part="${name}"]`);
    const markup = part || html``;
    if (!host || (shown.get(host) ?? '') === markup) return [];
    const focused = controlsOf(host).indexOf(document.activeElement as HTMLElement);
    draw(host, markup);
    shown.set(host, markup);
    if (focused >= 0) controlsOf(host)[focused]?.focus({ preventScroll: true });
    return [name];
  });
}

function controlsOf(host: Element): HTMLElement[] {
  return [...host.querySelectorAll<HTMLElement>('button, input, select, textarea')];
}
