import texts from '../../i18n/texts/store-info.tsv';
import { ownWording } from '../../shared/texts/own-wording';

const wording = ownWording(texts);

export const asWritten = (text: string): string => text;

/** An English text in a language, in the words of an outlet's own page. */
export function translate(key: string, language = 'en', tr = asWritten): string {
  return wording(key, text => tr(String(text)), language);
}
