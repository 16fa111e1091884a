import { REPORT_PAPER } from '../../../shared/printing/report-geometry';
import type { LayoutRow } from '../shift-report/receipt-rows';
import type { ReportLine } from '../shift-report/shift-report-lines';

/** The report's own widths: other prints count 76 and 112 mm in another way. */
const DOTS: Readonly<Record<number, number>> = { 57: 384, 58: 384, 76: 512, 80: 576, 110: 832, 112: 896 };

export function reportLayout(lines: readonly ReportLine[], paperWidth: number): { dots: number; rows: LayoutRow[] } {
  const dots = DOTS[paperWidth] ?? 576;
  return { dots, rows: globalThis.NalvoShiftReport!.layoutLines(lines, textWidth, dots - 2 * REPORT_PAPER.margin) };
}

let measuring: CanvasRenderingContext2D | undefined;

/** In dots, as wide as it gets: bold. */
function textWidth(text: string): number {
  measuring ??= document.createElement('canvas').getContext('2d')!;
  measuring.font = reportFont(true);
  return measuring.measureText(text).width;
}

export const reportFont = (bold = false): string => `${bold ? 'bold ' : ''}${REPORT_PAPER.text}px Arial`;
