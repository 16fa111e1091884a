/** Widths of the characters up to U+00FF, by their codes; others (Chinese, Korean, emoji …) are all of one width. */
export interface WidthTable {
  latin: Float64Array;
  others: number;
}

export function widthTable(usual: number, special: Record<string, number>, others: number): WidthTable {
  const latin = new Float64Array(256).fill(usual);
  for (const [characters, width] of Object.entries(special))
    for (const character of characters) latin[character.charCodeAt(0)] = width;
  return { latin, others };
}

export function textWidth(text: string, { latin, others }: WidthTable): number {
  let width = 0;
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index);
    if (code < 256) width += latin[code]!;
    // The second half of an emoji adds nothing to the first.
    else if (code < 0xdc00 || code > 0xdfff) width += others;
  }
  return width;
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
