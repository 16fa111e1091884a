/*
 * Sends a short text ticket to a printer through the app's bridge, and supplies the outlet name
 * that test prints show.
 */
import type { PrinterTarget } from '../../bridge/bridge-records';
import { currentStore } from '../../shell/current-outlet';
import { tr } from '../../shell/texts/language';
import { printFooterMm } from '../../shell/texts/print-footer';
import { printerBridge } from '../printer-targets';

export const TEST_SENT = 'Test page sent. Check the printed paper.';

/** Prints a few lines through the app, and answers what to say then. */
export async function printTestTicket(
  device: PrinterTarget,
  lines: readonly string[],
  sound: boolean,
): Promise<string> {
  // The exclamation mark checks nothing at run time: without a bridge this throws, so a caller has
  // to rule that out first.
  await printerBridge()!.printReceipt({
    device,
    text: `\n${['Kuvo POS', ...lines].join('\n')}\n\n`,
    cut: true,
    soundAfterPrint: sound,
    footerMarginMm: printFooterMm(),
  });
  return TEST_SENT;
}

export function outletName(): string {
  // An empty name falls back as well as a missing outlet.
  return currentStore()?.name || tr('Store');
}
