import { TRANSLATED, type Translated, textsIn } from '../shared/texts/text-table';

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

/**
 * A table for others too, who count on its size: the texts of the first list, and of the next ones as many as there is
 * room for. Each text is there in all of the languages.
 */
export function publishedTexts(languages: readonly Translated[], size: number, lists: string[]): PreparedTexts {
  const tables = languages.map(language => new Map(lists.flatMap(list => textsIn(list, language))));
  const ownTexts = new Set(textsIn(lists[0]!, languages[0]!).map(([english]) => english));
  const isWhole = (english: string) => ownTexts.has(english) || (english.length <= LONGEST && !english.includes('{'));
  const texts = [...tables[0]!.keys()].filter(english => isWhole(english) && tables.every(table => table.has(english)));
  const chosen = texts.slice(0, size);
  if (chosen.length < size)
    throw new Error(`Only ${chosen.length} of ${size} texts are in ${languages.join(' and ')}.`);
  const prepared = languages.map((language, place) => {
    return [language, JSON.stringify(Object.fromEntries(chosen.map(text => [text, tables[place]!.get(text)])))];
  });
  return Object.fromEntries(prepared) as PreparedTexts;
}

const LONGEST = 208;

/** The same in half the room: the English texts once, and each language as a list beside them, with 0 for a gap. */
export type TextTable = PreparedTexts & { readonly english: string };

/** `known` are texts that the page has from elsewhere. */
export function textTable(lists: string[], known: Partial<PreparedTexts> = {}): TextTable {
  const languages = TRANSLATED.map(language => {
    const elsewhere = JSON.parse(known[language] ?? '{}') as Record<string, string>;
    const texts = lists.flatMap(list => textsIn(list, language));
    return [language, new Map(texts.filter(([english]) => !Object.hasOwn(elsewhere, english)))] as const;
  });
  return tableOf(languages);
}

export function tableOf(languages: (readonly [Translated, ReadonlyMap<string, string>])[]): TextTable {
  const english = [...new Set(languages.flatMap(([, texts]) => [...texts.keys()]))];
  const columns = languages.map(([language, texts]) => {
    return [language, JSON.stringify(english.map(text => texts.get(text) ?? 0))];
  });
  return { english: JSON.stringify(english), ...(Object.fromEntries(columns) as PreparedTexts) };
}
