/*
 * Draws tables with pdfkit in memory and checks that no cell's text is lost or broken within a
 * word. The finished bytes are searched for text operators and their hex strings decoded, so the
 * checks see what was really drawn.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import PDFDocument from 'pdfkit';
import { drawTable } from './pdf-table';

/** The lines of text on a document's pages. */
async function linesOf(draw: (pdf: PDFKit.PDFDocument) => void): Promise<string[]> {
  // Compressed page contents would be unreadable to the pattern below, which would then find no
  // text.
  const pdf = new PDFDocument({ size: 'A4', layout: 'landscape', margin: 36, compress: false });
  const parts: Buffer[] = [];
  pdf.on('data', (part: Buffer) => parts.push(part));
  const isDone = new Promise(done => pdf.on('end', done));
  draw(pdf);
  pdf.end();
  await isDone;
  const shown = Buffer.concat(parts)
    .toString('latin1')
    .matchAll(/\[(.*?)\] TJ/g);
  return [...shown].map(([, line]) => {
    // Kerning can split a line into several hex pieces with numbers between them; joined, they
    // make one line again.
    const letters = [...line!.matchAll(/<([0-9a-f]+)>/g)].map(([, hex]) => hex).join('');
    return Buffer.from(letters, 'hex').toString('latin1').trim();
  });
}

test('a table on paper holds every text whole, with its headings on each page', async () => {
  const cells = ['SO-20261228-1307', 'Kopi Tubruk Toraja', 'Es Teh Leci', 'Rp1.234.567'];
  for (const times of [1, 3]) {
    const heads = Array.from({ length: times }, () => ['Order', 'Nama', 'Jumlah Terjual', 'Total']).flat();
    const row = Array.from({ length: times }, () => cells).flat();
    const table = { heads, rows: Array.from({ length: 50 }, () => row), figures: heads.map(() => false) };
    const lines = await linesOf(pdf => drawTable(pdf, { ...table, width: 770, letters: 8, line: '#dce6ed' }));
    const count = (text: string) => lines.join(' ').split(text).length - 1;
    assert.equal(count('SO-20261228-1307'), 50 * times);
    for (const word of ['Tubruk', 'Toraja', 'Leci', 'Rp1.234.567']) assert.equal(count(word), 50 * times, word);
    // Each drawing of the headings adds `times` matches, so more than that means they were
    // repeated on a later page.
    assert.ok(count('Terjual') > times);
    if (times === 1) assert.equal(count('Kopi Tubruk Toraja'), 50);
  }
});
