import writeWorkbook from 'write-excel-file/node';
import type { Fields } from '../store/records';

/** The heading of each column, by the field that stands below it. */
export type WorkbookColumns = Record<string, string>;

/** Spreadsheets refuse longer ones. */
const LONGEST_TITLE = 31;
const TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

export interface WorkbookSheet {
  title: string;
  columns: WorkbookColumns;
  rows: Fields[];
}

/** Rows as a workbook. */
export function workbookFile(name: string, columns: WorkbookColumns, rows: Fields[]): Promise<Response> {
  return workbookOf(name, [{ title: 'Sheet1', columns, rows }]);
}

/** Several tables in one workbook. Texts stay texts there, even those that begin like a formula. */
export async function workbookOf(name: string, sheets: WorkbookSheet[]): Promise<Response> {
  const filled = sheets.map(({ title, columns, rows }) => {
    const heads = Object.values(columns).map(value => ({ value, fontWeight: 'bold' as const }));
    const cells = rows.map(row => Object.keys(columns).map(field => cellOf(row[field])));
    const look = { columns: heads.map(() => ({ width: 24 })), stickyRowsCount: 1 };
    return { data: [heads, ...cells], sheet: title.slice(0, LONGEST_TITLE), ...look };
  });
  const file = await writeWorkbook(filled).toBuffer();
  return new Response(new Uint8Array(file), {
    headers: { 'Content-Type': TYPE, 'Content-Disposition': `attachment; filename="${name}"` },
  });
}

function cellOf(value: unknown): string | number | null {
  if (typeof value === 'number') return value;
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  return value === null || value === undefined || value === '' ? null : String(value);
}

const YES = ['yes', 'y', 'true', 'on', '1', 'ya', 'x', '是'];
const NO = ['no', 'n', 'false', 'off', '0', 'tidak', '-', '否'];

/** What people write in a column of yes and no; undefined for anything else. */
export function flagIn(cell: unknown): boolean | undefined {
  const text = String(cell).trim().toLowerCase();
  return YES.includes(text) || (NO.includes(text) ? false : undefined);
}
