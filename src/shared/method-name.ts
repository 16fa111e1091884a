import { html, type Markup, raw } from './html';

/** The payment methods that every outlet has read in the language of the page. */
const EVERYBODYS = new Set<unknown>([
  ...['Cash', 'QRIS', 'Debit Card', 'Credit Card', 'Member Card'],
  ...['Points', 'Bank Transfer', 'On Account', 'Complimentary'],
]);

/** An outlet's other methods are called what the merchant calls them. */
export function isOwnMethod(name: string): boolean {
  return !EVERYBODYS.has(name);
}

export function methodName(name: string): Markup {
  return html`<span${raw(isOwnMethod(name) && html` data-no-translate`)}>${name}</span>`;
}
