import { html, type Markup } from '../page/html';

/** An amount whose currency steps back behind the digits: Rp12.345, -Rp1.500. */
export function moneyMarkup(text: string): Markup {
  const [, sign, digits] = /^(-?)Rp(.+)$/.exec(text) ?? [];
  return digits ? html`${sign}<span class="rp">Rp</span>${digits}` : html`${text}`;
}
