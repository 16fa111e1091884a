/** What the usual fonts need for each character of ASCII, in font sizes. */
const ASCII_WIDTHS = new Float64Array(128).fill(0.57);
for (let code = 65; code <= 90; code++) ASCII_WIDTHS[code] = 0.68;
for (const character of " ijlftrI.,:;'|()-") ASCII_WIDTHS[character.charCodeAt(0)] = 0.3;
for (const character of 'mwMW@%') ASCII_WIDTHS[character.charCodeAt(0)] = 0.88;

/**
 * How wide a line really comes out, in dots. For finding the lines that must be drawn narrower, or they would run into
 * their neighbour or off the paper.
 */
export function inkWidth(text: string, fontSize: number, bold = false): number {
  let ems = 0;
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index);
    ems += code < 128 ? ASCII_WIDTHS[code]! : code < 0x2000 ? 0.57 : 1;
  }
  return ems * fontSize * (bold ? 1.05 : 1);
}
