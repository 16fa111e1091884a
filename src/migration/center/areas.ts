import { detail } from '../../consoles/shell/markup';
import { html, type Markup, raw } from '../../shared/page/html';
import type { NamedPart } from '../../shared/page/patch';
import { redraw } from '../../shared/page/redraw';

/** Draws one of the centre's areas, by its id. */
export function drawArea(id: string, content: Markup | ((named: NamedPart) => Markup)): void {
  const area = document.getElementById(id);
  if (area) redraw(area, content);
}

export function tell(id: string, text: string): void {
  document.getElementById(id)!.textContent = text;
}

/** What stands in an area that has nothing to show. */
export function emptyNote(text: string): Markup {
  return html`<p class="empty">${text}</p>`;
}

export function loadingNote(text: string): Markup {
  return html`<p class="empty" role="status"><i class="spinner"></i>${text}</p>`;
}

/** Figures under their labels, in one row. */
export function cards(...pairs: [label: string, value: string | number | undefined][]): Markup {
  return html`<dl class="pairs figures">${raw(pairs.map(([label, value]) => detail(label, value)))}</dl>`;
}

/** A long fixed text that is compared, not read. */
export function digest(label: string, text: string): Markup {
  return html`<p class="digest"><b>${label}</b> ${text}</p>`;
}

/** A line whose first words say what it is about. */
export function notice(heading: string, text: string, isGood = false): Markup {
  return html`<li class="${isGood && 'good'}"><b>${heading}</b>${text}</li>`;
}
