import { textWidth, widthTable } from '../shared/printing/text-width';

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
