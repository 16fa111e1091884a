import { html, type Markup, raw } from '../page/html';

/** What every outlet starts with reads in the language of the page; the rest is called what the merchant calls it. */
const EVERYBODYS = new Set<unknown>([
  // Payment methods.
  ...['Cash', 'QRIS', 'Debit Card', 'Credit Card', 'Member Card'],
  ...['Points', 'Bank Transfer', 'On Account', 'Complimentary'],
  // Sales types.
  ...['Dine In', 'Take Away', 'Pickup', 'Delivery'],
  // Charges without a rule of the outlet.
  ...['Table surcharge', 'Delivery fee', 'Manual additional fee', 'Manual tip', 'Cash change tip'],
  // A reservation at an outlet that doesn't sort its tables.
  'Any table',
  // What reports call what has no name.
  ...['Uncategorized', 'Tip'],
]);

export function isOwnName(name: string): boolean {
  return !EVERYBODYS.has(name);
}

export function givenName(name: string): Markup {
  return html`<span${raw(isOwnName(name) && html` data-no-translate`)}>${name}</span>`;
}

/** The same as plain text, where no part of the page can be marked. */
export function nameText(name: string, tr: (text: string) => string): string {
  return isOwnName(name) ? name : tr(name);
}

export function givenOption(value: string | number, name: string, isChosen: boolean): Markup {
  return html`<option value="${value}"${isOwnName(name) && ' data-no-translate'}${isChosen && ' selected'}>${name}</option>`;
}
