import texts from '../../i18n/texts/online-order.tsv';
import { ownWording } from '../../shared/texts/own-wording';

const wording = ownWording(texts);

/** An English text in the page's language, in the words of ordering online. */
export function text(value: string): string {
  return wording(value, english => globalThis.VezERIR18a?.t(english) ?? String(english));
}
