/** Dots of one character unit, at a font size of one dot. */
const UNIT = 0.54;

/**
 * The estimated width of one character. No font is measured, so that a document comes out the same on every device
 * and needs no page.
 */
function charUnits(character: string): number {
  if (character === '\t') return 4;
  if (character.codePointAt(0)! > 0xff) return 2;
  if ('MW@#%&'.includes(character)) return 1.35;
  return "ilI1.,'`".includes(character) ? 0.55 : 1;
}

export function measure(text: string): number {
  let units = 0;
  for (const character of text) units += charUnits(character);
  return units;
}

/** Breaks a text into the lines that fit: between words, and inside a word only when it is longer than a line. */
export function wrap(text: string, maxWidth: number, fontSize: number): string[] {
  const limit = Math.max(1, maxWidth / (fontSize * UNIT));
  return text
    .replace(/\r/g, '')
    .split('\n')
    .flatMap(paragraph => wrapParagraph(paragraph, limit));
}

function wrapParagraph(paragraph: string, limit: number): string[] {
  const lines: string[] = [];
  let line = '';
  let used = 0;
  let space = '';
  const breakLine = () => {
    lines.push(line);
    line = '';
    used = 0;
  };

  for (const run of paragraph.match(/\s+|\S+/g) ?? []) {
    if (!run.trim()) {
      if (line) space = run;
      continue;
    }
    if (line && used + measure(space) + measure(run) > limit) breakLine();
    else {
      line += space;
      used += measure(space);
    }
    space = '';
    for (const character of run) {
      const units = charUnits(character);
      if (line && used + units > limit) breakLine();
      line += character;
      used += units;
    }
  }
  lines.push(line);
  return lines;
}
