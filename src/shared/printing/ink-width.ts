/**
 * How wide a line really comes out in the usual fonts, in dots. For finding the lines that must be drawn
 * narrower, or they would run into their neighbour or off the paper.
 */
export function inkWidth(text: string, fontSize: number, bold = false): number {
  let ems = 0;
  for (const character of text) {
    if (character > '\u2000') ems += 1;
    else if (/[ ijlftrI.,:;'|()-]/.test(character)) ems += 0.3;
    else if (/[mwMW@%]/.test(character)) ems += 0.88;
    else ems += /[A-Z]/.test(character) ? 0.68 : 0.57;
  }
  return ems * fontSize * (bold ? 1.05 : 1);
}
