import type { Translated } from '../shared/texts/text-table';
import type { TextTable } from './prepared-texts';

/** Texts of one language by their English ones. */
export interface Dictionary {
  get(english: string): string | undefined;
  has(english: string): boolean;
}

export type Texts = Readonly<Record<string, string>>;

export function readTable(table: TextTable, language: Translated): Texts {
  const english = JSON.parse(table.english) as string[];
  const column = JSON.parse(table[language]) as (string | 0)[];
  // An object without a prototype takes thousands of texts several times faster.
  const texts: Record<string, string> = Object.create(null);
  column.forEach((text, place) => {
    if (text) texts[english[place]!] = text;
  });
  return texts;
}

/** One language of a table that has all that a page says. */
export function dictionaryOf(table: TextTable, language: Translated): Dictionary {
  return new Map(Object.entries(readTable(table, language)));
}
