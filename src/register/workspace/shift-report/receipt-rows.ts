/*
 * Turns the lines of a shift report into receipt rows and draws those rows as an SVG preview.
 * layoutLines breaks texts by a measuring function that the caller provides, so its widths must be
 * in the same dots as the paper's. previewSvg gives each row the same height and doesn't wrap
 * again, so it relies on rows that already fit.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { REPORT_PAPER as PAPER } from '../../../shared/printing/report-geometry';
import type { ReportLine } from './shift-report-lines';

/** One row of the receipt. */
export type LayoutRow = { text: string; right?: string; bold?: boolean; align?: 'center' } | { rule: true };

/** How wide a text is, in dots. */
type Measure = (text: string) => number;

/** Between a label and its value. */
const GAP = 12;

/** Breaks the lines of a report into the rows of a receipt. */
export function layoutLines(lines: readonly ReportLine[], measure: Measure, width: number): LayoutRow[] {
  return lines.flatMap((line): LayoutRow[] => {
    if (typeof line === 'string') return wrapped(line, measure, width).map(text => ({ text }));
    if ('rule' in line) return [{ rule: true }];
    // The spread hands bold and align on to each row that the text breaks into.
    if ('text' in line) return wrapped(line.text, measure, width).map(text => ({ ...line, text }));
    const { left, right, bold = false } = line;
    // With a width of 300 and a value of 80, the label gets 300 - 80 - 12 = 208 dots.
    const space = width - measure(right) - GAP;
    // Beside a very long value the label would break into slivers, so it takes the full width and
    // the value gets a row of its own below.
    if (space < measure('MMMM'))
      return [...wrapped(left, measure, width).map(text => ({ text, bold })), { text: '', right, bold }];
    const rows = wrapped(left, measure, space);
    // The value stands beside the last row of its label.
    return rows.map((text, index) => ({ text, bold, ...(index === rows.length - 1 && { right }) }));
  });
}

function wrapped(text: string, measure: Measure, limit: number): string[] {
  const rows: string[] = [];
  let row = '';
  const close = () => {
    rows.push(row);
    row = '';
  };
  for (const word of text.split(/\s+/).filter(Boolean)) {
    if (row && measure(`${row} ${word}`) > limit) close();
    if (measure(word) <= limit) {
      row = row ? `${row} ${word}` : word;
      continue;
    }
    // A word wider than a whole row is broken between letters. Its last piece stays open, so the
    // next word can follow on the same row.
    for (const letter of word) {
      if (row && measure(row + letter) > limit) close();
      row += letter;
    }
  }
  // Even an empty text gives one row, or the value beside an empty label would be lost.
  if (row || !rows.length) close();
  return rows;
}

const heightOf = (rows: readonly LayoutRow[]): number => PAPER.text + PAPER.row * rows.length;

/** The receipt as a drawing. */
export function previewSvg(rows: readonly LayoutRow[], dots: number): Markup {
  const height = heightOf(rows);
  const drawn = rows.map((row, index) => {
    // The baseline of the text; a rule is drawn a little above it.
    const y = PAPER.row * (index + 1);
    if ('rule' in row) {
      const level = y - PAPER.rule;
      return html`<line x1="${PAPER.margin}" x2="${dots - PAPER.margin}" y1="${level}" y2="${level}" stroke="black"/>`;
    }
    const { text, right, bold, align } = row;
    const weight = bold ? 700 : 400;
    const place = align === 'center' ? html`x="${dots / 2}" text-anchor="middle"` : html`x="${PAPER.margin}"`;
    const value =
      right !== undefined &&
      html`<text x="${dots - PAPER.margin}" text-anchor="end" y="${y}" font-weight="${weight}">${right}</text>`;
    return html`<text ${raw(place)} y="${y}" font-weight="${weight}">${text}</text>${raw(value)}`;
  });
  return html`<svg viewBox="0 0 ${dots} ${height}" role="img" aria-label="Shift receipt preview" font-family="Arial,sans-serif" font-size="${PAPER.text}" data-no-translate>
    <rect width="${dots}" height="${height}" fill="white"/>${raw(drawn)}
  </svg>`;
}
