/**
 * Widths of the characters up to U+00FF, by their codes; others (Chinese, Korean, emoji …) are all of one width. They
 * are in hundredths: whole numbers add up exactly, and much faster in code that runs only once.
 */
export interface WidthTable {
  latin: Uint16Array;
  others: number;
}

export function widthTable(usual: number, special: Record<string, number>, others: number): WidthTable {
  const hundredths = (width: number) => Math.round(width * 100);
  const latin = new Uint16Array(256).fill(hundredths(usual));
  for (const [characters, width] of Object.entries(special))
    for (const character of characters) latin[character.charCodeAt(0)] = hundredths(width);
  return { latin, others: hundredths(others) };
}

export function textWidth(text: string, { latin, others }: WidthTable): number {
  let width = 0;
  for (let index = 0, { length } = text; index < length; index++) {
    const code = text.charCodeAt(index);
    if (code < 256) width += latin[code]!;
    // The second half of an emoji adds nothing to the first.
    else if (code < 0xdc00 || code > 0xdfff) width += others;
  }
  return width / 100;
}

/** What the usual fonts need, in font sizes. */
const INK = widthTable(0.57, { ABCDEFGHIJKLNOPQRSTUVXYZ: 0.68, " ijlftrI.,:;'|()-": 0.3, 'mwMW@%': 0.88 }, 1);
const BOLD = 1.05;

/** How wide a line really comes out, in dots. */
export function inkWidth(text: string, fontSize: number, bold = false): number {
  return textWidth(text, INK) * fontSize * (bold ? BOLD : 1);
}

/** Whether a line must be drawn narrower, or it would run into its neighbour or off the paper. */
export function isTooWide(text: string, fontSize: number, bold: boolean, room: number): boolean {
  // Most texts are short enough even if all their letters were of the widest.
  return text.length * fontSize * BOLD > room && inkWidth(text, fontSize, bold) > room;
}
