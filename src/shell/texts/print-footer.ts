/*
 * Reads the footer length from a cashier's print rules and hands it to the styles as a property of
 * the root element.
 */
import { paperFooterMm } from '../../shared/printing/paper-footer';
import type { CashierProfile } from '../../shared/records';
import { state } from '../state';

export function printFooterMm(profile: CashierProfile | null = state.cashierProfile): number {
  return paperFooterMm(profile?.print_rules);
}

export function printFooterCss(profile?: CashierProfile | null): string {
  // An undefined profile passed on here still becomes the one in the state.
  return `${printFooterMm(profile)}mm`;
}

export function applyPrintFooterSetting(profile?: CashierProfile | null): void {
  document.documentElement.style.setProperty('--print-footer-mm', printFooterCss(profile));
}
