/** The languages that texts are translated into, and how the lists of texts name them. */
const COLUMNS = { id: 'Indonesian', 'zh-CN': 'Chinese', ko: 'Korean', ja: 'Japanese' };

export type Translated = keyof typeof COLUMNS;

export const TRANSLATED = Object.keys(COLUMNS) as Translated[];

/** A list of texts as people keep it: a row a line, tabs between the columns, "# " before a heading. */
export interface TextTable {
  columns: string[];
  rows: string[][];
}

export function readTextTable(list: string): TextTable {
  const lines = list.split(/\r?\n/).filter(line => line && !line.startsWith('# '));
  const [columns = [], ...rows] = lines.map(line => line.split('\t'));
  return { columns, rows };
}

/**
 * One language of a list: English texts with their translation, in the list's order; empty places are left out.
 * A page waits for this when it starts, so only the two columns are cut out.
 */
export function textsIn(list: string, language: Translated): [english: string, text: string][] {
  const column = /^.*/.exec(list)![0].split('\t').indexOf(COLUMNS[language]);
  if (column < 1) return [];
  const row = new RegExp(String.raw`^(?!# )([^\t\r\n]+)(?:\t[^\t\r\n]*){${column - 1}}\t([^\t\r\n]+)`, 'gm');
  const [, ...rows] = Array.from(list.matchAll(row), ([, english, text]): [string, string] => [english!, text!]);
  return rows;
}
