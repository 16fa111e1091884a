import texts from '../../i18n/texts/customer-membership.tsv';
import { ownWording } from '../../shared/texts/own-wording';

const wording = ownWording(texts);

export const asWritten = (text: string): string => text;

const KNOWN = ['id', 'zh-CN', 'ko', 'ja'];

/** An English text in a language, in the words of memberships. A language that nobody knows is taken for English. */
export function translate(text: string, language = 'en', fallback = asWritten): string {
  return KNOWN.includes(language) ? wording(text, english => fallback(String(english)), language) : text;
}
