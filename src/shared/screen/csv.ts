/** Numbers stay bare digits, so that a spreadsheet can count with them. */
export type Cell = string | number | null | undefined;

/** A file for spreadsheets. Text that one would take for a formula gets an apostrophe in front. */
export function csvText(rows: readonly (readonly Cell[])[]): string {
  return `\uFEFF${rows.map(row => row.map(csvCell).join(',')).join('\r\n')}`;
}

function csvCell(cell: Cell): string {
  const text = String(cell ?? '');
  const isFormula = typeof cell === 'string' && /^\s*[=+@-]/.test(text);
  return `"${isFormula ? "'" : ''}${text.replace(/"/g, '""')}"`;
}

/**
 * The same for texts that hold values of any kind, as operators read them: numbers and telephone numbers may begin with
 * a sign.
 */
export function csvOfTexts(rows: readonly (readonly string[])[]): string {
  const isFormula = (text: string) =>
    /^[=@\t]/.test(text) || (/^[+-]/.test(text) && !/^[+-][\d\s().,-]*\d[\d\s().,-]*$/.test(text));
  const cell = (text: string) => `"${isFormula(text) ? "'" : ''}${text.replaceAll('"', '""')}"`;
  return rows.map(row => row.map(cell).join(',')).join('\r\n');
}

export function downloadCsv(name: string, rows: readonly (readonly Cell[])[]): void {
  downloadFile(name, new Blob([csvText(rows)], { type: 'text/csv;charset=utf-8' }));
}

/** Offers a file that was made here as a download. */
export function downloadFile(name: string, file: Blob): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  document.body.append(link);
  link.click();
  link.remove();
  // Some browsers read the file only after the press.
  setTimeout(() => URL.revokeObjectURL(link.href), 1000);
}
