/*
 * Makes the files of a letter in memory, as PDF or as Word, from copies that already hold all
 * their text. Both formats take their lines from one helper, so they say the same in the same
 * order. The PDF starts a page for each copy, while the Word file runs on with an empty paragraph
 * after each.
 */
import { strToU8, zipSync } from 'fflate';
import PDFDocument from 'pdfkit';
import { esc } from '../../../../../src/shared/page/html';
import type { LetterCopy } from '../../../../../src/shared/requests/service/consoles/letters';

export interface SignedCopy extends LetterCopy {
  signatory: string;
}

/**
 * The title must stay first: the PDF takes the first line as its heading and sets the rest as body
 * text.
 */
function linesOf({ title, subtitle, recipient, audience, salutation, paragraphs, closing, signatory }: SignedCopy) {
  return [
    title,
    subtitle,
    `${recipient} ${audience}`,
    salutation,
    ...paragraphs,
    closing,
    signatory,
    'DodaVIV / Kuvo POS',
  ];
}

/** A page of text for each language. */
export async function letterPdf(reference: string, copies: SignedCopy[]): Promise<Uint8Array> {
  const pdf = new PDFDocument({ size: 'A4', margin: 64, info: { Title: reference } });
  const parts: Buffer[] = [];
  // The listeners are in place before any text is written and before the document ends, so that no
  // part is missed and the wait below can finish.
  pdf.on('data', (part: Buffer) => parts.push(part));
  const isDone = new Promise(done => pdf.on('end', done));
  for (const [index, copy] of copies.entries()) {
    // A new document already has its first page, so only the second copy and later ones add one.
    if (index) pdf.addPage();
    const [title, ...lines] = linesOf(copy);
    pdf.font('Helvetica').fontSize(9).text(reference).moveDown();
    pdf.font('Helvetica-Bold').fontSize(18).text(title!).moveDown();
    pdf.font('Helvetica').fontSize(11);
    for (const line of lines) pdf.text(line, { lineGap: 3 }).moveDown();
  }
  // Ending the document is what brings the 'end' event; only after that is the list of parts
  // complete.
  pdf.end();
  await isDone;
  return new Uint8Array(Buffer.concat(parts));
}

const WORD = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';
const PACKAGE = 'http://schemas.openxmlformats.org/package/2006';
const DOCUMENT = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml';

/** The smallest file that opens: its text, and what says that it is text. */
export function letterWord(reference: string, copies: SignedCopy[]): Uint8Array {
  // A copy with three paragraphs gives ten lines; with the reference before and the empty line
  // after it makes twelve, so two languages give 24 paragraphs.
  const lines = copies.flatMap(copy => [reference, ...linesOf(copy), '']);
  // The text is escaped because a bare & or < in a name would break the XML. The space attribute
  // keeps blanks at the ends of a line.
  const paragraphs = lines.map(line => `<w:p><w:r><w:t xml:space="preserve">${esc(line)}</w:t></w:r></w:p>`);
  const xml = (text: string) => strToU8(`<?xml version="1.0" encoding="UTF-8" standalone="yes"?>${text}`);
  // The part name, the Override and the relationship's Target all name word/document.xml; change
  // one and Word no longer finds the text.
  return zipSync({
    '[Content_Types].xml': xml(
      `<Types xmlns="${PACKAGE}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/word/document.xml" ContentType="${DOCUMENT}"/></Types>`,
    ),
    '_rels/.rels': xml(
      `<Relationships xmlns="${PACKAGE}/relationships"><Relationship Id="r1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/></Relationships>`,
    ),
    'word/document.xml': xml(`<w:document xmlns:w="${WORD}"><w:body>${paragraphs.join('')}</w:body></w:document>`),
  });
}
