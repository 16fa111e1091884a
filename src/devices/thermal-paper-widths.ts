/*
 * Builds the choices of paper width for a select.
 */
import { html, type Markup, raw } from '../shared/page/html';

/** Paper widths of thermal printers, in millimetres. */
const thermalPaperWidthLabels = {
  '57': '57 mm (EDC / portable)',
  '58': '58 mm (mini POS)',
  '76': '76 mm (3-inch)',
  '80': '80 mm (standard POS)',
  '110': '110 mm (shipping / logistics)',
  '112': '112 mm (4.4-inch / warehouse)',
} as const;

/**
 * `Object.keys` gives whole-number keys in ascending order, however they are written above.
 */
const thermalPaperWidths = Object.keys(thermalPaperWidthLabels) as (keyof typeof thermalPaperWidthLabels)[];

/**
 * A width that isn't listed marks no option, and a plain dropdown then shows the first, 57.
 */
export function thermalPaperWidthOptions(selected = '58'): Markup {
  const options = thermalPaperWidths.map(
    width =>
      html`<option value="${width}"${raw(width === selected && html` selected`)}>${thermalPaperWidthLabels[width]}</option>`,
  );
  return html`${raw(options)}`;
}
