/*
 * Decides what becomes of a code that was read. The conditions stand in order of precedence and
 * the first that applies wins, so a scan gives one message at most. On the scanner tab it is tried
 * out, under the lock screen it is dropped silently, and a code that passes them all goes to the
 * catalog.
 */
import type { BarcodeScan } from '../../bridge/bridge-records';
import { isDialogOpen } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { registerCatalog } from '../../subsystems';
import { showBarcodeScannerTestResult } from './scanner-live-test';
import { scannerTabOpen } from './scanner-status';

/** Takes what a scanner has read. Each scan is one piece, however fast the next one follows. */
export function receiveNativeBarcode(scan: BarcodeScan): void {
  // " 899 " counts as "899"; a missing or blank value ends here without a message.
  const code = String(scan.value ?? '').trim();
  if (!code) return;
  if (scannerTabOpen()) showBarcodeScannerTestResult(scan);
  else if ($('#pos-lock-screen')) return;
  else if (isDialogOpen() || $('#pos-bridge-modal-root, dialog[open]'))
    refuse('Close the current dialog before scanning another item.');
  else if ($('#cashier-product-editor')) refuse('Finish or close the current item before scanning another barcode.');
  else if (!isSelling()) refuse('Open a new sale and select the table or order before scanning an item.');
  else registerCatalog.scanPosBarcode(code);
}

function isSelling(): boolean {
  // The state alone isn't enough: the grid and the cart must be in the page, too.
  const inView = state.route === 'pos' && (state.posView === 'sale' || state.posView === 'catalog');
  return inView && !!$('#product-grid') && !!$('#cart-panel');
}

function refuse(message: string): void {
  toast(tr(message), 'error');
}
