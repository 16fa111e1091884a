import { textWidth, widthTable } from '../../shared/printing/text-width';

/** Dots of one character unit, at a font size of one dot. */
const UNIT = 0.54;
const UNITS = widthTable(1, { '\t': 4, 'MW@#%&': 1.35, "ilI1.,'`": 0.55 }, 2);

/**
 * The estimated width of a text in character units. No font is measured, so that a document comes out the same on
 * every device and needs no page.
 */
export function measure(text: string): number {
  return textWidth(text, UNITS);
}

/** The whole dots that a text takes in one line. */
export function textRoom(text: string, fontSize: number): number {
  return Math.ceil(measure(text) * fontSize * UNIT);
}

/** Breaks a text into the lines that fit: between words, and inside a word only when it is longer than a line. */
export function wrap(text: string, maxWidth: number, fontSize: number): string[] {
  const limit = Math.max(1, maxWidth / (fontSize * UNIT));
  if (!text.includes('\n') && !text.includes('\r')) return wrapParagraph(text, limit);
  const paragraphs = text.replace(/\r/g, '').split('\n');
  return paragraphs.flatMap(paragraph => wrapParagraph(paragraph, limit));
}

function wrapParagraph(paragraph: string, limit: number): string[] {
  const words = paragraph.trim();
  return measure(words) <= limit ? [words] : breakParagraph(words, limit);
}

function breakParagraph(paragraph: string, limit: number): string[] {
  const lines: string[] = [];
  let line = '';
  // Each word with the blanks before it.
  for (const spaced of paragraph.match(/\s*\S+/g) ?? []) {
    if (measure(line + spaced) <= limit) {
      line += spaced;
      continue;
    }
    if (line) lines.push(line);
    const pieces = breakWord(spaced.trim(), limit);
    line = pieces.pop()!;
    lines.push(...pieces);
  }
  return [...lines, line];
}

function breakWord(word: string, limit: number): string[] {
  if (measure(word) <= limit) return [word];
  const pieces: string[] = [];
  let piece = '';
  for (const character of word) {
    if (piece && measure(piece + character) > limit) {
      pieces.push(piece);
      piece = '';
    }
    piece += character;
  }
  return [...pieces, piece];
}
