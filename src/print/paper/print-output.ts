/*
 * Turns a print model into an SVG picture, an HTML preview or plain lines of text. Both pictures
 * take one path: `layoutCommands` places the marks in dots, `mark` makes an SVG element of each,
 * and `renderHtml` embeds the finished SVG in an `img`. Plain text skips the layout and reads the
 * model itself, so a new kind of section needs a case in `sectionText` as well as in the layout's
 * `drawSection`.
 */
import { textToBase64 } from '../../shared/base64';
import { html, type Markup, raw } from '../../shared/page/html';
import { escapeXml } from '../../shared/printing/escape-xml';
import type { PrintDocument, PrintSection } from '../document/print-model';
import { type LayoutCommand, type LayoutPlan, layoutCommands, type PictureSources } from './print-layout';

/**
 * The widths in `wrap-text` are estimates that don't follow this list, so another font changes how
 * full a line looks but not where it breaks.
 */
const FONTS =
  'Noto Sans CJK SC, Noto Sans CJK KR, Noto Sans CJK JP, Microsoft YaHei, Malgun Gothic, Yu Gothic, Segoe UI, Arial, sans-serif';

/** A document as one picture, a dot of the printer to each of its units. */
export function renderSvg(model: PrintDocument, pictures?: PictureSources): LayoutPlan & { svg: Markup } {
  const plan = layoutCommands(model, pictures);
  const { width, height } = plan;
  // The white ground covers the blank paper at the end too, as `height` includes it. `xml:space`
  // keeps runs of blanks inside a line, which the wrapping leaves in.
  const svg = html`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" font-family="${FONTS}" xml:space="preserve"><rect width="${width}" height="${height}" fill="#fff"/>${raw(plan.commands.map(mark))}</svg>`;
  return { ...plan, svg };
}

function mark(command: LayoutCommand): Markup | false {
  if (command.type === 'line') {
    const { x1, x2, y } = command;
    return html`<line x1="${x1}" y1="${y}" x2="${x2}" y2="${y}" stroke="#000" stroke-width="1" stroke-dasharray="5 4"/>`;
  }
  const { x, y } = command;
  if (command.type === 'image') {
    const { href, width, height } = command;
    // An empty address draws nothing, but the layout has already moved past the box, so its space
    // stays blank.
    return (
      !!href &&
      html`<image href="${raw(escapeXml(href))}" x="${x}" y="${y}" width="${width}" height="${height}" preserveAspectRatio="xMidYMid meet"/>`
    );
  }
  const { text, anchor, size, weight, fit } = command;
  // `textLength` would also stretch a text that is shorter, so it is set only when the layout
  // found the text too wide.
  const squeezed = !!fit && html` textLength="${fit}" lengthAdjust="spacingAndGlyphs"`;
  return html`<text x="${x}" y="${y}" dominant-baseline="hanging" text-anchor="${anchor}" font-size="${size}" font-weight="${weight}" fill="#000"${raw(squeezed)}>${raw(escapeXml(text))}</text>`;
}

/** The same picture on a sheet as wide as the paper. */
export function renderHtml(model: PrintDocument, pictures?: PictureSources): Markup {
  const { svg, width, height } = renderSvg(model, pictures);
  const { type, paperWidth, title } = model;
  // A width that is no number, or 0, counts as 80 mm here; the class name still carries the value
  // as it came.
  const millimetres = Number(paperWidth) || 80;
  return html`<article class="thermal-receipt shared-print-render document-${type} paper-${paperWidth}" style="--receipt-width:${millimetres}mm;padding:0;min-height:0"><img class="shared-print-raster" src="data:image/svg+xml;base64,${textToBase64(svg)}" width="${width}" height="${height}" alt="${title} preview"></article>`;
}

/** A document as lines of text, without empty ones. */
export function plainText(model: PrintDocument): string[] {
  const checker = model.type === 'checker';
  const lines = [
    checker ? '' : model.title,
    ...model.header.map(({ text }) => text),
    ...model.sections.flatMap(section => sectionText(section, checker)),
    model.footer,
  ];
  return lines.filter((line): line is string => !!line);
}

function sectionText(section: PrintSection, checker: boolean): string[] {
  switch (section.type) {
    case 'rows':
      // `join` skips an empty side, so a row with only a right text gets no stray colon.
      return section.rows.map(({ left, right, emphasis }) =>
        join([left, right], checker ? '   ' : emphasis ? ' ' : ': '),
      );
    case 'items':
      return section.items.flatMap(({ name, details }) => [name, details]);
    case 'checker-items':
      return section.items.flatMap(({ name, quantity, amount, details }) => {
        // Quantity and amount belong beside the first line of a name; its further lines follow on
        // their own. "Tea\nTeh" with quantity "2x" in front gives "2x  Tea" and then "Teh".
        const [first = '', ...others] = name.split('\n');
        const parts = section.quantityFirst ? [quantity, first, amount] : [first, quantity, amount];
        return [join(parts, '  '), ...others, details];
      });
    case 'note':
      return [`${section.label}: ${section.text}`];
    case 'text':
    case 'center':
      return [section.text];
    case 'qr':
      return [section.caption];
    case 'rule':
      return [];
  }
}

function join(parts: string[], separator: string): string {
  return parts.filter(Boolean).join(separator);
}
