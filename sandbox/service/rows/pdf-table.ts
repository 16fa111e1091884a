const [PADDING, LEAST_LETTERS] = [4, 5];
/** Widths are sums of fractions: without a little air the last word of a line could fall to the next. */
const AIR = 0.5;

export interface PdfTable {
  /** Repeated on each page; none for a list of names and values. */
  heads: string[];
  rows: string[][];
  /** Columns whose texts stand at the right. */
  figures: boolean[];
  width: number;
  letters: number;
  line: string;
}

/** A table in which every cell holds its whole text: columns get the room that their longest words need. */
export function drawTable(pdf: PDFKit.PDFDocument, table: PdfTable): void {
  const { heads, rows, figures, line } = table;
  const widths = columnWidths(pdf, table);
  const { left, top, bottom } = pdf.page.margins;
  const height = (cells: string[]) =>
    Math.max(...cells.map((text, column) => pdf.heightOfString(text, { width: widths[column]! - 2 * PADDING })));
  const drawRow = (cells: string[], font: string) => {
    pdf.font(font);
    const tall = height(cells) + 2 * PADDING;
    if (pdf.y + tall > pdf.page.height - bottom) {
      pdf.addPage();
      pdf.y = top;
      if (heads.length && cells !== heads) drawRow(heads, BOLD);
      pdf.font(font);
    }
    const { y } = pdf;
    let x = left;
    for (const [column, text] of cells.entries()) {
      const width = widths[column]!;
      const align = figures[column] ? 'right' : 'left';
      pdf.text(text, x + PADDING, y + PADDING, { width: width - 2 * PADDING, align });
      x += width;
    }
    pdf
      .moveTo(left, y + tall)
      .lineTo(x, y + tall)
      .lineWidth(0.5)
      .strokeColor(line)
      .stroke();
    pdf.x = left;
    pdf.y = y + tall;
  };
  if (heads.length) drawRow(heads, BOLD);
  for (const cells of rows) drawRow(cells, PLAIN);
}

const [PLAIN, BOLD] = ['Helvetica', 'Helvetica-Bold'];

/** No word is broken, if need be with smaller letters. What is left over goes to the longer texts first. */
function columnWidths(pdf: PDFKit.PDFDocument, { heads, rows, figures, width, letters }: PdfTable): number[] {
  for (let size = letters; ; size--) {
    pdf.fontSize(size);
    const columns = figures.map((_, column) => {
      const need = { least: 0, whole: 0 };
      const measure = (text: string) => {
        need.whole = Math.max(need.whole, pdf.widthOfString(text));
        for (const word of text.split(' ')) need.least = Math.max(need.least, pdf.widthOfString(word));
      };
      pdf.font(BOLD);
      if (heads.length) measure(heads[column]!);
      pdf.font(PLAIN);
      for (const text of new Set(rows.map(cells => cells[column]!))) measure(text);
      const room = 2 * PADDING + AIR;
      return { least: need.least + room, whole: need.whole + room };
    });
    const sum = (of: 'least' | 'whole') => columns.reduce((total, column) => total + column[of], 0);
    const [least, whole] = [sum('least'), sum('whole')];
    if (whole <= width) return columns.map(column => column.whole + (width - whole) / columns.length);
    if (least <= width)
      return columns.map(column => column.least + ((width - least) * (column.whole - column.least)) / (whole - least));
    if (size <= LEAST_LETTERS) return columns.map(column => (column.least * width) / least);
  }
}
