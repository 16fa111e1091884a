import { TRANSLATED, textsIn } from '../../src/shared/texts/text-table';

/** What English texts are in a language, by the package's lists. */
export function wordsIn(lists: readonly string[], language: string | undefined): (english: string) => string {
  const known = TRANSLATED.find(code => code === language);
  if (!known) return english => english;
  const texts = new Map(lists.flatMap(list => textsIn(list, known)));
  return english => texts.get(english) ?? english;
}
