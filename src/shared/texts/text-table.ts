/** The languages that texts are translated into, and how the lists of texts name them. */
const COLUMNS = { id: 'Indonesian', 'zh-CN': 'Chinese', ko: 'Korean', ja: 'Japanese' };

export type Translated = keyof typeof COLUMNS;

export const TRANSLATED = Object.keys(COLUMNS) as Translated[];

/**
 * One language of a list: English texts with their translation, in the list's order; empty places are left out. People
 * keep a list as rows with tabs between the columns and "# " before a heading.
 */
export function textsIn(list: string, language: Translated): [english: string, text: string][] {
  const lines = list.split(/\r?\n/).filter(line => line && !line.startsWith('# '));
  const [columns = [], ...rows] = lines.map(line => line.split('\t'));
  const column = columns.indexOf(COLUMNS[language]);
  return rows.flatMap(row => (row[column] ? [[row[0]!, row[column]]] : []));
}
