import { downloadFile } from '../../shared/screen/csv';

type Cell = string | number | null | undefined;

/** Names come from everybody who signs up: what a spreadsheet would run as a formula gets an apostrophe in front. */
export function csvText(rows: readonly (readonly Cell[])[]): string {
  return rows.map(row => row.map(csvCell).join(',')).join('\r\n');
}

function csvCell(cell: Cell): string {
  const text = String(cell ?? '');
  return `"${isFormula(text) ? "'" : ''}${text.replaceAll('"', '""')}"`;
}

/** Numbers and telephone numbers may begin with a sign. */
function isFormula(text: string): boolean {
  return /^[=@\t]/.test(text) || (/^[+-]/.test(text) && !/^[+-][\d\s().,-]*\d[\d\s().,-]*$/.test(text));
}

export function exportCsv(name: string, header: readonly string[], rows: readonly (readonly Cell[])[]): void {
  downloadFile(name, new Blob([csvText([header, ...rows])], { type: 'text/csv;charset=utf-8' }));
}
