/*
 * Offers three actions on the local hardware log: copying it as text, saving it as a JSON file and
 * clearing it. Copy and export each read the entries afresh at the moment of the call, and a
 * failed copy or file save ends in an error notice rather than a rejected promise.
 */
import { copyValue } from '../../shared/page/copy-value';
import { toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { appBridge } from './diagnostics-state';
import { cashierHardwareLogs, clearHardwareLog } from './hardware-log';

export async function copyHardwareLog(): Promise<void> {
  try {
    await copyValue(JSON.stringify(cashierHardwareLogs(), null, 2));
    toast('Diagnostic log copied.');
  } catch (failure) {
    toast(`${tr('Could not copy log:')} ${(failure as Error).message}`, 'error');
  }
}

/** Puts the log into a file for support: through the app on a tablet, as a download in a browser. */
export async function exportHardwareLog(): Promise<void> {
  // One timestamp serves both the content and the file name, so the two can be matched later:
  // store 7 at 1000 gives a name ending in -7-1000.json.
  const exported_at = Date.now();
  const log = {
    exported_at,
    store_id: state.storeId,
    runtime: appBridge() ? 'android' : 'browser',
    logs: cashierHardwareLogs(),
  };
  const file = new Blob([JSON.stringify(log, null, 2)], { type: 'application/json' });
  try {
    await globalThis.POSBridge!.saveFile(file, `kuvo-pos-hardware-diagnostics-${state.storeId}-${exported_at}.json`);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

export function askToClearLog(): void {
  if (confirm(tr('Clear the local hardware diagnostic log for this outlet?'))) clearHardwareLog();
}
