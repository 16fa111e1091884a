import type { Fields } from '../store/records';

/** A file that spreadsheets open, with the columns' headings in its first line. */
export function csvFile(name: string, columns: { key: string; label: string }[], rows: Fields[]): Response {
  const lines = [columns.map(({ label }) => cell(label)), ...rows.map(row => columns.map(({ key }) => cell(row[key])))];
  // Without the mark at the beginning, spreadsheets misread letters beyond ASCII.
  return new Response(`\ufeff${lines.map(line => `${line.join(',')}\r\n`).join('')}`, {
    headers: { 'Content-Type': 'text/csv; charset=utf-8', 'Content-Disposition': `attachment; filename="${name}"` },
  });
}

/** A text that begins like a formula must not become one. */
function cell(value: unknown): string {
  if (typeof value === 'number') return String(value);
  const text = String(value ?? '').replace(/^[=+\-@\t\r]/, "'$&");
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}
