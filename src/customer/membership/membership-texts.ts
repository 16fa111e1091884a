import texts from '../../i18n/texts/customer-membership.tsv';
import { ownWording } from '../../shared/own-wording';

const wording = ownWording(texts);

export const asWritten = (text: string): string => text;

/** An English text in a language, in the words of memberships. */
export function translate(text: string, language = 'en', fallback = asWritten): string {
  return wording(text, english => fallback(String(english)), language);
}
