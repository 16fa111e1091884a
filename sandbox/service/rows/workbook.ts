import writeWorkbook from 'write-excel-file/node';
import type { Fields } from '../store/records';

/** The heading of each column, by the field that stands below it. */
export type WorkbookColumns = Record<string, string>;

const TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

/** Rows as a workbook. Texts stay texts there, even those that begin like a formula. */
export async function workbookFile(name: string, columns: WorkbookColumns, rows: Fields[]): Promise<Response> {
  const heads = Object.values(columns).map(value => ({ value, fontWeight: 'bold' as const }));
  const cells = rows.map(row => Object.keys(columns).map(field => cellOf(row[field])));
  const file = await writeWorkbook([heads, ...cells], {
    columns: heads.map(() => ({ width: 24 })),
    stickyRowsCount: 1,
  }).toBuffer();
  return new Response(new Uint8Array(file), {
    headers: { 'Content-Type': TYPE, 'Content-Disposition': `attachment; filename="${name}"` },
  });
}

function cellOf(value: unknown): string | number | null {
  if (typeof value === 'number') return value;
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  return value === null || value === undefined || value === '' ? null : String(value);
}
