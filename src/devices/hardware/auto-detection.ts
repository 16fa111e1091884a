/*
 * Scans the four kinds of connection one after another and tells in the panel and in the log how
 * it went. Each scan ends as a `ScanResult`, also where it fails or lacks a permission, so one bad
 * transport doesn't stop those after it. The flags and the results live in the shared diagnostics,
 * which the list of found devices reads too. From there the panel can be filled again when the
 * screen is redrawn, without a new scan.
 */
import { $ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';
import {
  appBridge,
  cashierHardwareDiagnostics as diagnostics,
  plural,
  type ScanKind,
  type ScanResult,
} from './diagnostics-state';
import { renderCashierHardwareDiscovered } from './discovered-list';
import { addCashierHardwareLog } from './hardware-log';
import { scanCashierHardware } from './hardware-scan';
import { cashierHardwareError } from './recovery-advice';

const KINDS: readonly ScanKind[] = ['usb', 'bluetooth', 'lan', 'display'];

/** Looks for everything that can be found without asking anybody: once for each outlet, and again when `force` says so. */
export async function autoDetectCashierHardware({ force = false } = {}): Promise<void> {
  // A detection under way blocks a second one even with `force`; `force` only lifts the rule of
  // once for each outlet.
  if (diagnostics.autoScanning || (diagnostics.autoStarted && !force)) return;
  // Kept before the first wait, because `beginDiagnostics` overwrites the fields of this same
  // object when the outlet changes.
  const { storeId } = diagnostics;
  // Set before drawing: the empty list reads `autoScanning` to choose between "Checking…" and "No
  // hardware was found".
  Object.assign(diagnostics, { autoStarted: true, autoScanning: true, discovered: [], displays: [] });
  renderCashierHardwareDiscovered();
  cashierHardwareAutoStatus(
    'Checking USB, nearby and paired Bluetooth, outlet LAN/Wi-Fi, and attached displays. Missing permissions will be shown, not requested automatically.',
  );
  const results: ScanResult[] = [];
  // When the outlet changes midway, the results are dropped and `autoScanning` is left alone:
  // `beginDiagnostics` has already reset it, and a detection for the new outlet may have set it
  // again.
  for (const kind of KINDS) {
    results.push(await scan(kind));
    // The diagnostics of the other outlet have begun anew.
    if (diagnostics.storeId !== storeId) return;
  }
  // Must be off before the list and the panel are drawn, or both would still speak of a running
  // scan.
  diagnostics.autoScanning = false;
  diagnostics.scanStatus = Object.fromEntries(results.map(result => [result.kind, result]));
  renderCashierHardwareDiscovered();
  tellOutcome(results);
}

async function scan(kind: ScanKind): Promise<ScanResult> {
  // Ends as "manual-only", which doesn't count as missed, so a browser can still finish with the
  // success tone.
  if (kind === 'lan' && !appBridge()) {
    const message =
      'Standard browsers cannot scan the tablet local network. Use the Android APK or enter a private address manually.';
    return { kind, status: 'manual-only', count: 0, message };
  }
  if (!cashierHardwareAutoPermission(kind)) return { kind, status: 'permission-required', count: 0 };
  try {
    const found = await scanCashierHardware(kind, false, { automatic: true });
    return { kind, status: 'complete', count: found.length };
  } catch (failure) {
    const { code, message } = cashierHardwareError(failure);
    return { kind, status: 'failed', count: 0, code, message };
  }
}

/** Whether Android allows to look for them already. */
function cashierHardwareAutoPermission(kind: ScanKind): boolean {
  // Without the app there is no Android permission to wait for. With it, permissions that are
  // still null count as not granted, and USB and displays pass without a look at them.
  if (!appBridge()) return true;
  const { permissions } = diagnostics;
  if (kind === 'bluetooth') return permissions?.bluetooth?.granted === true;
  return kind !== 'lan' || permissions?.localNetwork?.granted === true;
}

/**
 * With 2 devices on USB, 1 on the LAN, no display and Bluetooth not permitted, it says "Found 3
 * devices. 1 transport could not be scanned…" in the warning tone.
 */
function tellOutcome(results: readonly ScanResult[]): void {
  const count = countFound(results);
  const missed = results.filter(isMissed).length;
  const rest = missed
    ? `${missed} transport${plural(missed)} could not be scanned; use the permission controls or manual connection below.`
    : 'All available transports were scanned.';
  cashierHardwareAutoStatus(`Found ${count} device${plural(count)}. ${rest}`, missed ? 'warning' : 'success');
  addCashierHardwareLog(
    missed ? 'warning' : 'success',
    'Automatic discovery',
    `Automatic discovery found ${count} device${plural(count)} across USB, Bluetooth, LAN/Wi-Fi, and displays.`,
    {
      code: missed ? 'AUTO_DISCOVERY_PARTIAL' : 'AUTO_DISCOVERY_COMPLETE',
      recovery: missed ? 'Grant only the displayed required permissions or use the manual connection form.' : '',
      details: {
        results,
        note: 'Cash drawers connected through printer RJ11/RJ12 ports cannot announce themselves and must be tested through their printer/controller.',
      },
    },
  );
}

/** What a browser can't scan at all needs nobody's attention. */
const isMissed = ({ status }: ScanResult) => status === 'failed' || status === 'permission-required';

function countFound(results: readonly ScanResult[]): number {
  return results.reduce((sum, { count }) => sum + count, 0);
}

type Tone = '' | 'success' | 'warning';

const HEADINGS = {
  '': 'Automatic detection',
  success: 'Automatic detection complete',
  warning: 'Automatic detection needs attention',
};

function cashierHardwareAutoStatus(message: string, tone: Tone = ''): void {
  const panel = $('#auto-detection');
  if (!panel) return;
  // While a scan runs, its heading wins over that of the tone.
  const heading = diagnostics.autoScanning ? 'Automatic detection running' : HEADINGS[tone];
  panel.dataset['tone'] = tone;
  panel.querySelector('strong')!.textContent = tr(heading);
  panel.querySelector('span')!.textContent = tr(message);
}

/** What the last detection has found, on a screen that is drawn anew. */
export function showLastDetection(): void {
  const [message, tone] = lastDetection();
  cashierHardwareAutoStatus(message, tone);
}

/**
 * The order matters: a running scan has set `autoStarted` as well, and `scanStatus` may still hold
 * the results of the scan before.
 */
function lastDetection(): [message: string, tone?: Tone] {
  if (diagnostics.autoScanning) return ['Checking available transports now.'];
  if (!diagnostics.autoStarted) return ['Starts when this menu opens.'];
  const results = Object.values(diagnostics.scanStatus);
  const count = countFound(results);
  const message = `Last automatic scan found ${count} device${plural(count)}. Choose Auto-detect again to refresh.`;
  return [message, results.some(isMissed) ? 'warning' : 'success'];
}
