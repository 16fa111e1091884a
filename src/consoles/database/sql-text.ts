/** The statements that are rehearsed first; everything else goes out as a read. */
export const WRITES = ['INSERT', 'UPDATE', 'DELETE', 'CREATE', 'ALTER', 'DROP'];

/** The first word after blanks and comments, in capitals; none when the text begins with anything else. */
export function sqlKeyword(sql: string): string {
  const [, keyword = ''] = /^(?:\s|--[^\n]*(?:\n|$)|\/\*[\s\S]*?\*\/)*([A-Za-z]*)/.exec(sql) ?? [];
  return keyword.toUpperCase();
}

export function quotedSqlName(name: string): string {
  return `"${name.replaceAll('"', '""')}"`;
}

/** JSON, since values have types. */
export function sqlParameters(text: string): unknown {
  if (!text.trim()) return [];
  try {
    return JSON.parse(text);
  } catch {
    throw new Error('Enter valid JSON parameters.');
  }
}

export interface SqlTable {
  name: string;
  columns: { name: string; pk: number; hidden: number }[];
}

export interface Template {
  sql: string;
  parameters: null[];
}

/** A statement to begin with; a text instead says why there is none. */
export function sqlTemplate(kind: string, table: SqlTable | undefined): Template | string {
  const without = (sql: string): Template => ({ sql, parameters: [] });
  if (kind === 'CREATE')
    return without('CREATE TABLE new_table (\n  id INTEGER PRIMARY KEY,\n  name TEXT NOT NULL\n);');
  if (!table) return 'Choose a table first.';
  const name = quotedSqlName(table.name);
  const writable = table.columns.filter(({ pk, hidden }) => !pk && !hidden).map(column => quotedSqlName(column.name));
  const nulls = (count: number): null[] => Array(count).fill(null);
  if (kind === 'SELECT') return without(`SELECT * FROM ${name} LIMIT 100;`);
  if (kind === 'INSERT')
    return {
      sql: `INSERT INTO ${name} (${writable.join(', ')})\nVALUES (${writable.map(() => '?').join(', ')});`,
      parameters: nulls(writable.length),
    };
  const keys = table.columns.filter(({ pk }) => pk).sort((one, other) => one.pk - other.pk);
  if (!keys.length) return 'This table has no primary key. Write an explicit filtered query.';
  const filter = keys.map(column => `${quotedSqlName(column.name)} = ?`).join(' AND ');
  if (kind === 'DELETE') return { sql: `DELETE FROM ${name} WHERE ${filter};`, parameters: nulls(keys.length) };
  if (!writable.length) return 'No editable column found.';
  return { sql: `UPDATE ${name} SET ${writable[0]} = ?\nWHERE ${filter};`, parameters: nulls(keys.length + 1) };
}
