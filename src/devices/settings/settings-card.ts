import { html, type Markup, raw } from '../../shared/page/html';
import { tr } from '../../shell/texts/language';

/** What a tab is about, above its cards. */
export function panelHead(eyebrow: string, title: string, text: string): Markup {
  return html`<header class="panel-head">
    <p class="eyebrow">${tr(eyebrow)}</p>
    <h2>${tr(title)}</h2>
    <p class="quiet">${tr(text)}</p>
  </header>`;
}

/** Settings below each other, under a heading of their own where there are several such cards. */
export function settingRows(rows: readonly (Markup | false | undefined)[], title?: string): Markup {
  return html`<section class="card cashier-settings-card setting-rows">${raw(title && html`<h3 class="rows-head">${tr(title)}</h3>`)}${raw(rows)}</section>`;
}
