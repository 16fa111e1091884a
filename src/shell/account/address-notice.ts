import { draw, html } from '../../shared/page/html';
import { language } from '../texts/language';

/** A sentence around an address, by language: what stands before it and after it. */
export type AddressTexts = Record<'en', readonly [string, string]> & Partial<Record<string, readonly [string, string]>>;

export function showAddressNotice(line: Element, texts: AddressTexts, address: string): void {
  const [before, after] = texts[language()] ?? texts.en;
  draw(line, html`<span data-no-translate>${before}<strong>${address}</strong>${after}</span>`);
}
