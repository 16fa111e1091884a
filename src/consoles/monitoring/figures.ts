import { html, type Markup, raw } from '../../shared/page/html';

/** A row of figures, each under its name. */
export function figures(values: Record<string, string>): Markup {
  const cells = Object.entries(values).map(
    ([label, value]) => html`<div class="metric"><span>${label}</span><strong>${value}</strong></div>`,
  );
  return html`${raw(cells)}`;
}
