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

/** The same in half the room: the English texts once, and each language as a list beside them, with 0 for a gap. */
export type TextTable = PreparedTexts & { readonly english: string };

export function textTable(...lists: string[]): TextTable {
  const languages = TRANSLATED.map(language => {
    return [language, new Map(lists.flatMap(list => textsIn(list, language)))] as const;
  });
  const english = [...new Set(languages.flatMap(([, texts]) => [...texts.keys()]))];
  const columns = languages.map(([language, texts]) => {
    return [language, JSON.stringify(english.map(text => texts.get(text) ?? 0))];
  });
  return { english: JSON.stringify(english), ...(Object.fromEntries(columns) as PreparedTexts) };
}
