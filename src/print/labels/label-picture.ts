/*
 * Lays out the values of a sticker as an SVG of exactly the label's dots, one text element a row.
 * svg starts with a comfortable text size and takes a dot off until the wrapped rows fit the
 * height; each new size needs a new wrapping, as smaller text gets more characters into a row.
 * Widths are estimated from the kind of character, so no font has to be measured.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { escapeXml } from '../../shared/printing/escape-xml';
import { geometry, type LabelGeometry, type LabelPrinter } from './label-settings';

/** The value that stands out: the item, after the outlet and the order. */
const EMPHASISED = 2;
const EMPHASIS = 1.15;
const LINE_HEIGHT = 1.2;

interface Row {
  text: string;
  emphasised: boolean;
}

/** One sticker as a picture, in the largest text that fits. */
export function svg(values: readonly string[], device: LabelPrinter): LabelGeometry & { svg: Markup } {
  const label = geometry(device);
  const { width, height, label_dpi } = label;
  // Sizes are given in millimetres, so text is equally large on paper at either resolution. At 203
  // dpi there are about 8 dots to a millimetre: the margin is 12 dots, and text goes from 20 down
  // to 9.
  const dotsPerMm = label_dpi / 25.4;
  const margin = Math.round(1.5 * dotsPerMm);
  const smallest = Math.round(1.15 * dotsPerMm);
  let size = Math.round(2.5 * dotsPerMm);
  let rows = rowsAt(size);
  // On a 40x30 label at 203 dpi there are 240 - 24 = 216 dots for the rows. Nine rows at size 20
  // take 9 × 20 × 1.2 = 216 and just fit; a tenth makes the text shrink.
  while (rows.length * size * LINE_HEIGHT > height - 2 * margin) {
    if (--size < smallest)
      throw new Error('Item details do not fit this sticker. Choose a larger label or shorten the item note.');
    rows = rowsAt(size);
  }

  function rowsAt(fontSize: number): Row[] {
    const room = width - 2 * margin;
    return values.flatMap((value, index) => {
      const emphasised = index === EMPHASISED;
      // A unit is the font size, so the larger text has fewer of them: 288 dots hold 14.4 units at
      // size 20, but about 12.5 where the text is emphasised.
      const units = room / (emphasised ? EMPHASIS * fontSize : fontSize);
      return wrap(value, units).map(text => ({ text, emphasised }));
    });
  }

  const texts = rows.map(({ text, emphasised }, index) => {
    // In SVG y is the baseline of the text, so the first row stands one text size below the
    // margin.
    const y = margin + size + index * LINE_HEIGHT * size;
    return html`<text x="${margin}" y="${y}" font-size="${emphasised ? EMPHASIS * size : size}" font-weight="${emphasised ? 700 : 400}">${raw(escapeXml(text))}</text>`;
  });
  return {
    ...label,
    svg: html`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" font-family="Arial,sans-serif"><rect width="${width}" height="${height}" fill="#fff"/>${raw(texts)}</svg>`,
  };
}

/** Rows may break anywhere: there is little room, and a cut word still tells more than a missing one. */
function wrap(value: string, maxUnits: number): string[] {
  const rows: string[] = [];
  let row = '';
  let used = 0;
  // Iterating a string goes by code point, so a break never cuts a surrogate pair in two.
  for (const character of value.replace(/[\r\n]+/g, ' · ')) {
    const units = unitsOf(character);
    // The test for a row keeps a character wider than the whole room from leaving an empty row
    // before it.
    if (row && used + units > maxUnits) {
      rows.push(row);
      row = '';
      used = 0;
    }
    row += character;
    used += units;
  }
  return [...rows, row];
}

/**
 * Rough widths as a share of the font size; what is not ASCII counts as a full unit, so that wide
 * scripts have room.
 */
function unitsOf(character: string): number {
  if (/[WMwm@%&#]/.test(character)) return 1;
  if (/[A-Z]/.test(character)) return 0.75;
  return character < '\u0080' ? 0.62 : 1;
}
