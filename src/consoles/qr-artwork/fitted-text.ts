import type { CardText } from './card-layout';
import type { Design } from './qr-design';

/** Letters are set at one large size and then made small: at the size of a footer, browsers round each to whole pixels. */
const SET_AT = 100;
/** How high capitals stand: the eye takes their middle, not that of the line, for the middle of a text. */
const CAPITALS = 0.71 * SET_AT;
const LINE = 1.24;
const MOST_LINES = 2;
const MOST_ROUNDS = 40;

const SANS = '"Kuvo POS Roboto", Arial, "Microsoft YaHei", sans-serif';
const SERIF = 'Georgia, "Noto Serif CJK SC", "Microsoft YaHei", serif';

export function drawText(context: CanvasRenderingContext2D, text: CardText, font: Design['font']): void {
  if (!text.text) return;
  const weight = text.bold || font === 'strong' ? 750 : 500;
  context.font = `${weight} ${SET_AT}px ${font === 'elegant' ? SERIF : SANS}`;
  context.fillStyle = text.colour;
  context.textAlign = 'center';
  const { size, lines } = fitText(text, part => context.measureText(part).width / SET_AT);
  lines.forEach((line, index) => {
    const middle = text.top + text.height / 2 + (index - (lines.length - 1) / 2) * size * LINE;
    context.save();
    context.translate(text.left + text.width / 2, middle);
    context.scale(size / SET_AT, size / SET_AT);
    context.fillText(line, 0, CAPITALS / 2);
    context.restore();
  });
}

type Measure = (text: string) => number;

/** Two lines at most, smaller and smaller until they fit. `measure` tells widths at size 1. */
export function fitText(
  { text, width, height, size }: Pick<CardText, 'text' | 'width' | 'height' | 'size'>,
  measure: Measure,
): { size: number; lines: string[] } {
  const widths = new Map<string, number>();
  const widthOf: Measure = part => {
    const known = widths.get(part) ?? measure(part);
    widths.set(part, known);
    return known;
  };
  const letters = [...text];
  let fitted = size;
  for (let round = 1; round < MOST_ROUNDS; round++, fitted *= 0.93) {
    // Most sizes are ruled out without a look at where lines end, but for a blank that is lost there.
    const least = Math.ceil((widthOf(text) - 1) / (width / fitted));
    if (least > MOST_LINES || least * fitted * LINE > height) continue;
    const lines = wrap(letters, width / fitted, widthOf, MOST_LINES + 1);
    if (lines.length <= MOST_LINES && lines.length * fitted * LINE <= height) return { size: fitted, lines };
  }
  return { size: fitted, lines: wrap(letters, width / fitted, widthOf) };
}

/** Between any two letters, as Chinese is broken too. */
function wrap(letters: string[], room: number, widthOf: Measure, most = Number.POSITIVE_INFINITY): string[] {
  const lines: string[] = [];
  for (let start = 0; start < letters.length && lines.length < most; ) {
    const end = start + lettersThatFit(letters.slice(start), room, widthOf);
    const line = letters.slice(start, end).join('').trim();
    if (line) lines.push(line);
    start = end;
  }
  return lines;
}

/** One at least. Halving finds the end of a long line with a few measurements. */
function lettersThatFit(letters: string[], room: number, widthOf: Measure): number {
  const fits = (count: number) => widthOf(letters.slice(0, count).join('').trimStart()) <= room;
  if (fits(letters.length)) return letters.length;
  let [most, tooMany] = [1, letters.length];
  while (tooMany - most > 1) {
    const middle = (most + tooMany) >> 1;
    if (fits(middle)) most = middle;
    else tooMany = middle;
  }
  return most;
}
