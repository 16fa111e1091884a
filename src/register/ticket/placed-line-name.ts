import { html, type Markup } from '../../shared/page/html';
import type { OrderLine } from '../../shared/records';
import { state } from '../../shell/state';
import { language, tr } from '../../shell/texts/language';

/** What the outlet calls the item, in the language of its menu. */
export function placedLineName(line: OrderLine & { name?: string }): Markup {
  const name = globalThis.NalvoPosMenuLanguage?.lineMarkup(line, state.posData ?? undefined, language());
  return name ?? html`<strong data-no-translate>${line.item_name || line.name || tr('Item')}</strong>`;
}
