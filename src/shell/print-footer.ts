import type { CashierProfile } from '../shared/records';
import { state } from './state';

const DEFAULT_MM = 40;

/** The blank paper after a print, so that the cutter clears the last line. */
export function printFooterMm(profile: CashierProfile | null = state.cashierProfile): number {
  const set = Number(profile?.print_rules?.paper_footer_mm);
  return Number.isFinite(set) ? Math.min(100, Math.max(0, Math.round(set))) : DEFAULT_MM;
}

export function printFooterCss(profile?: CashierProfile | null): string {
  return `${printFooterMm(profile)}mm`;
}

export function applyPrintFooterSetting(profile?: CashierProfile | null): void {
  document.documentElement.style.setProperty('--print-footer-mm', printFooterCss(profile));
}
