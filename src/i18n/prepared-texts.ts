import { TRANSLATED, type Translated, textsIn } from '../shared/text-table';

/**
 * Each language of some lists as the text of a JSON object, by English text; in a later list, a text wins. A page reads
 * that several times faster than the lists themselves, and only in the language that it needs.
 */
export type PreparedTexts = Readonly<Record<Translated, string>>;

export function preparedTexts(...lists: string[]): PreparedTexts {
  const prepared = TRANSLATED.map(language => {
    const texts = Object.fromEntries(lists.flatMap(list => textsIn(list, language)));
    return [language, JSON.stringify(texts)];
  });
  return Object.fromEntries(prepared) as PreparedTexts;
}
