/*
 * Translates this section's English wording, with the page's translator as the alternative source.
 */
import texts from '../../i18n/texts/delivery-location.tsv';
import { ownWording } from '../../shared/texts/own-wording';

const wording = ownWording(texts);

export function text(value: string): string {
  return wording(value, english => globalThis.VezERIR18a?.t(english) ?? String(english));
}
