import type { PrintRules } from '../records';

const DEFAULT_MM = 40;

/** The blank paper after a print, so that the cutter clears the last line. */
export function paperFooterMm(rules: Pick<PrintRules, 'paper_footer_mm'> | null | undefined): number {
  const set = Number(rules?.paper_footer_mm);
  return Number.isFinite(set) ? Math.min(100, Math.max(0, Math.round(set))) : DEFAULT_MM;
}
