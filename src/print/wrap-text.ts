/** Dots of one character unit, at a font size of one dot. */
const UNIT = 0.54;

/** The units of the characters up to U+00FF; all others take two. */
const LATIN_UNITS = new Float64Array(256).fill(1);
for (const character of 'MW@#%&') LATIN_UNITS[character.charCodeAt(0)] = 1.35;
for (const character of "ilI1.,'`") LATIN_UNITS[character.charCodeAt(0)] = 0.55;
LATIN_UNITS[9] = 4;

/**
 * The estimated width of a text. No font is measured, so that a document comes out the same on every device and needs
 * no page.
 */
export function measure(text: string): number {
  let units = 0;
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index);
    if (code < 256) units += LATIN_UNITS[code]!;
    else if (!isSecondHalf(code)) units += 2;
  }
  return units;
}

/** Of a character that takes two codes, such as an emoji. */
function isSecondHalf(code: number): boolean {
  return code >= 0xdc00 && code <= 0xdfff;
}

/** Breaks a text into the lines that fit: between words, and inside a word only when it is longer than a line. */
export function wrap(text: string, maxWidth: number, fontSize: number): string[] {
  const limit = Math.max(1, maxWidth / (fontSize * UNIT));
  return text
    .replace(/\r/g, '')
    .split('\n')
    .flatMap(paragraph => {
      const words = paragraph.trim();
      return measure(words) <= limit ? words : breakParagraph(words, limit);
    });
}

function breakParagraph(paragraph: string, limit: number): string[] {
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
      space = run;
      continue;
    }
    if (line && used + measure(space + run) > limit) breakLine();
    else {
      line += space;
      used += measure(space);
    }
    space = '';
    for (const character of run) {
      const units = measure(character);
      if (line && used + units > limit) breakLine();
      line += character;
      used += units;
    }
  }
  return [...lines, line];
}
