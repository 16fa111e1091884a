/*
 * Draws the whole diagnostics page and connects its buttons to the checks, scans and tests. The
 * page is first drawn with empty containers, which the render functions of the other modules then
 * fill from the shared diagnostics. Only after that are the status and the permissions loaded, and
 * the automatic detection follows. Buttons carry their action as a data attribute, which is looked
 * up in a table when they are clicked. Later changes redraw single containers, so the lists that
 * change listen on the container and not on their buttons.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { CashierProfile, PrinterDevice } from '../../shared/records';
import { withButtonOff } from '../../shell/dialogs/busy-button';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';
import { panelHead } from '../settings/settings-card';
import { runAllCashierHardwareChecks } from './all-checks';
import { autoDetectCashierHardware, showLastDetection } from './auto-detection';
import { cashierHardwarePrinterCards, configuredPrinters } from './configured-printers';
import { checkCashierHardwareDevice } from './device-check';
import {
  beginDiagnostics,
  diagnosedProfile,
  cashierHardwareDiagnostics as diagnostics,
  type ScanKind,
} from './diagnostics-state';
import { renderCashierHardwareDiscovered } from './discovered-list';
import { bindCashierDisplayPanel, cashierDisplayPanelMarkup } from './display-panel';
import { closeCashierHardwareDisplay, testCashierHardwareDisplay } from './display-test';
import {
  configureCashierDiscoveredHardware,
  connectFoundManually,
  pairCashierBluetoothDevice,
} from './found-device-setup';
import { renderCashierHardwareLogs } from './hardware-log';
import { scanCashierHardware } from './hardware-scan';
import { askToClearLog, copyHardwareLog, exportHardwareLog } from './log-tools';
import { bindManualHardware, manualHardwareSection } from './manual/manual-form';
import { printCashierHardwareTest, pulseCashierHardwareDrawer } from './physical-tests';
import { loadCashierDiagnostics } from './runtime-status';
import { cashierHardwarePermissionRows, updateCashierHardwareSummary } from './runtime-summary';
import { bindScannerField, scannerTestPanel } from './scanner-field';

/** Draws the diagnostics into their tab, and looks for devices the first time that they open for an outlet. */
export async function loadCashierSystemDetection(loadDiagnostics = true): Promise<void> {
  // The tab may show a notice instead of this container, and the profile may not be loaded yet; in
  // both cases nothing is started.
  const host = $('#hardware-centre');
  const profile = diagnosedProfile();
  if (!host || !profile) return;
  // Goes before the drawing, so that nothing of the outlet before gets onto the page.
  beginDiagnostics();
  draw(host, html`${raw(centre(profile))}${raw(cashierDisplayPanelMarkup())}`);
  bindCashierHardwareDiagnostics(host);
  bindCashierDisplayPanel(() => void loadCashierSystemDetection());
  // With `false` the page is only redrawn from what is already known.
  if (!loadDiagnostics) return;
  // Waited for, since the detection reads `diagnostics.permissions`, and null there would make it
  // report Bluetooth and LAN as not permitted.
  await loadCashierDiagnostics(false);
  // Not waited for: it shows its own progress, and returns at once when this outlet has had its
  // detection.
  void autoDetectCashierHardware();
}

/**
 * Only gives markup. The ids in it are what the other modules look for, so a renamed id leaves its
 * part empty or makes the binding fail.
 */
function centre(profile: CashierProfile): Markup {
  const head = panelHead(
    'Connection test center',
    'Hardware diagnostics',
    'Test this POS device, permissions, printers, cash drawers, customer displays, scanners, USB, Bluetooth, and the local network from one menu.',
  );
  return html`${raw(head)}
    <nav class="hardware-tools">${raw(TOOLS.map(([action, label, look]) => html`<button type="button" class="button ${look}" data-hardware="${action}">${tr(label)}</button>`))}</nav>
    <div id="latest-outcome" class="notice-line" role="status" hidden></div>
    <div id="hardware-summary" class="hardware-summary"></div>
    ${raw(
      part(
        ...['Runtime & permissions', 'Denied access remains visible and dependent tests stay blocked.'],
        html`<ul id="hardware-permissions" class="hardware-permissions"><li>${tr('Checking permissions…')}</li></ul>`,
      ),
    )}
    ${raw(part('Discover connected hardware', 'Discovery does not send print data or open a drawer.', discovery()))}
    ${raw(manualHardwareSection())}
    ${raw(
      part(
        'Configured printers & drawers',
        'Print and drawer tests perform a physical action. A successful write means bytes were accepted; always confirm the paper or drawer actually moved.',
        html`<div id="configured-printers">${raw(cashierHardwarePrinterCards(profile))}</div>`,
      ),
    )}
    <div class="card cashier-settings-card test-panels">${raw(displayTest())}${raw(scannerTestPanel())}</div>
    <section class="card cashier-settings-card hardware-part">
      <header class="hardware-head"><div><p class="eyebrow">${tr('Local device record')}</p><h3>${tr('Detailed diagnostic log')}</h3>
        <p class="quiet">${tr('Stored only in this browser on this POS device. Secrets, receipt data, and scanned barcode values are not recorded.')}</p></div></header>
      <ul id="hardware-log" class="hardware-log"></ul>
    </section>`;
}

/**
 * Action, label and look. The action must also be a key of `ACTIONS`, or a click on the button
 * does nothing.
 */
const TOOLS = [
  ['detect', 'Auto-detect again', ''],
  ['check-all', 'Run all safe checks', 'primary'],
  ['refresh', 'Refresh status', ''],
  ['copy', 'Copy log', 'plain'],
  ['export', 'Export log', 'plain'],
  ['clear', 'Clear log', 'plain danger'],
] as const;

/**
 * The kind goes into `data-scan` and comes back from there as the argument of the scan.
 */
const SCANS: readonly [kind: ScanKind, label: string][] = [
  ['usb', 'Scan USB'],
  ['bluetooth', 'Scan Bluetooth'],
  ['lan', 'Scan LAN'],
  ['display', 'Scan displays'],
];

function part(title: string, text: string, content: Markup): Markup {
  return html`<section class="card cashier-settings-card hardware-part">
    <header class="hardware-head"><div><h3>${tr(title)}</h3><p class="quiet">${tr(text)}</p></div></header>
    ${raw(content)}
  </section>`;
}

function discovery(): Markup {
  // The panel of the automatic detection needs its `strong` and its `span`: the heading and the
  // message are written into them.
  return html`<div class="notice-line" id="auto-detection" role="status"><div><strong>${tr('Automatic detection')}</strong><span>${tr('Starts when this menu opens.')}</span></div></div>
    <div class="scan-buttons">${raw(SCANS.map(([kind, label]) => html`<button type="button" class="button" data-scan="${kind}">${tr(label)}</button>`))}</div>
    <ul id="found-hardware" class="device-list"><li class="empty">${tr('No discovery scan has run in this session.')}</li></ul>`;
}

function displayTest(): Markup {
  // The choice starts with a placeholder; the displays are filled in whenever the list of found
  // devices is drawn.
  return html`<section>
    <h3>${tr('External customer display')}</h3>
    <p class="quiet">${tr('Shows a customer-safe sample order on a connected second display.')}</p>
    <span class="field"><select id="test-display" aria-label="${tr('Detected display')}"><option value="">${tr('Scan displays first')}</option></select></span>
    <div class="test-buttons"><button type="button" class="button" data-hardware="show-display">${tr('Show test screen')}</button>
      <button type="button" class="button plain" data-hardware="close-display">${tr('Close test screen')}</button></div>
  </section>`;
}

/** Somebody has changed the outlet's printers elsewhere. */
export function followOutletPrinters(): void {
  // Without the tab on the screen there is nothing to follow; the next opening draws from the
  // current profile anyway.
  const [host, profile] = [$('#configured-printers'), diagnosedProfile()];
  if (!host || !profile) return;
  // Only the content of the container is replaced, so its click listener goes on working for the
  // new cards.
  draw(host, cashierHardwarePrinterCards(profile));
  // A found device may have become a saved one, or the other way round, which changes its badge
  // and its button.
  renderCashierHardwareDiscovered();
}

/** What each button of the page does. */
const ACTIONS: Record<string, (button: HTMLButtonElement) => unknown> = {
  // `force` is needed because the detection has usually run once by the time somebody clicks here.
  detect: button => withButtonOff(button, () => autoDetectCashierHardware({ force: true })),
  'check-all': runAllCashierHardwareChecks,
  refresh: () => loadCashierDiagnostics(true),
  copy: copyHardwareLog,
  export: exportHardwareLog,
  clear: askToClearLog,
  'show-display': testCashierHardwareDisplay,
  'close-display': closeCashierHardwareDisplay,
};

const PRINTER_TESTS: Record<string, (printer: PrinterDevice, button: HTMLButtonElement) => Promise<unknown>> = {
  // Wrapped, so that the button isn't handed over as the options of the check.
  check: printer => checkCashierHardwareDevice(printer),
  print: printCashierHardwareTest,
  drawer: pulseCashierHardwareDrawer,
};

function bindCashierHardwareDiagnostics(host: HTMLElement): void {
  // These calls fill the containers that have just been drawn, so they can't run before `draw`.
  renderCashierHardwareLogs();
  updateCashierHardwareSummary();
  cashierHardwarePermissionRows();
  renderCashierHardwareDiscovered();
  bindManualHardware();
  showLastDetection();
  bindScannerField();

  // These buttons stay as long as the page does, so they can have their own listeners.
  for (const button of $$<HTMLButtonElement>('[data-hardware]', host))
    button.addEventListener('click', () => void quietly(() => ACTIONS[button.dataset['hardware']!]!(button)));
  for (const button of $$<HTMLButtonElement>('[data-scan]', host))
    button.addEventListener(
      'click',
      () => void quietly(() => withButtonOff(button, () => scanCashierHardware(button.dataset['scan'] as ScanKind))),
    );
  // Listens on the container, because `followOutletPrinters` replaces the cards inside it.
  $('#configured-printers', host)!.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLButtonElement>('[data-hardware-test]');
    const id = button?.closest<HTMLElement>('[data-hardware-printer]')?.dataset['hardwarePrinter'];
    // Looked up at the click, not when drawing, so the test runs with the printer's present
    // settings. A click beside the buttons gives no button, and nothing happens.
    const printer = configuredPrinters(diagnosedProfile()!).find(device => device.id === id);
    if (button && printer) void quietly(() => PRINTER_TESTS[button.dataset['hardwareTest']!]!(printer, button));
  });
  $('#found-hardware', host)!.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLButtonElement>('[data-found-action]');
    const place = button?.closest<HTMLElement>('[data-found]')?.dataset['found'];
    // `data-found` is the place in `discovered`, so the list has to be drawn again whenever that
    // array changes. A click outside a device gives NaN and finds none.
    const device = diagnostics.discovered[Number(place)];
    if (!button || !device) return;
    const { foundAction } = button.dataset;
    // These don't go through `quietly`: a failed configuration is shown as a toast.
    if (foundAction === 'pair') void pairCashierBluetoothDevice(device);
    else if (foundAction === 'manual') connectFoundManually(device);
    else configureCashierDiscoveredHardware(device).catch((failure: Error) => toast(failure.message, 'error'));
  });
}

/** What fails has already said so in the log. */
async function quietly(action: () => unknown): Promise<void> {
  // The call is inside the `try` together with the wait, so an action that throws at once is
  // caught just like one that rejects later.
  try {
    await action();
  } catch {}
}
