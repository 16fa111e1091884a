import texts from '../../i18n/texts/store-info.tsv';
import { ownWording } from '../../shared/own-wording';
import type { Translate } from '../../shared/screen/services';

const wording = ownWording(texts);

/** An English text in a language, in the words of an outlet's own page. */
export function translate(key: string, language = 'en', tr: Translate = text => text): string {
  return wording(key, tr, language);
}
