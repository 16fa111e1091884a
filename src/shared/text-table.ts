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

/** One language of a list: English texts with their translation, in the list's order; empty places are left out. */
export function textsIn({ columns, rows }: TextTable, language: Translated): [english: string, text: string][] {
  const column = columns.indexOf(COLUMNS[language]);
  return rows.flatMap(row => (row[column] ? [[row[0]!, row[column]]] : []));
}
