/*
 * Runs the Bluetooth printer dialog as one promise. Paired printers load at once, a nearby search
 * can follow, and both feed one map keyed by address, from which the list is filtered, ranked and
 * redrawn. A click on a row connects that printer, and success, cancelling or closing the dialog
 * all end in the same finishing step. Three flags shared by the inner functions keep loading,
 * connecting and ending from getting in each other's way, so each await is followed by a look at
 * them before the page is touched.
 */
import type { BluetoothConnection, FoundDevice } from '../../bridge/bridge-records';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { $, $$ } from '../../shell/dom';
import { tr, trAbout } from '../../shell/texts/language';
import { bluetoothPrinterAddress, printerBridge } from '../printer-targets';
import { confirmBluetoothPrinterConnection, requireBluetoothPrinterPermission } from './bluetooth-connection';
import { bluetoothPairingPrompt, bluetoothPrinterScope, type PrinterScope } from './bluetooth-printer-state';
import { type StatusTone, setPrinterDialogStatus, statusLine } from './printer-dialog';

/** What the app tells of a device, with more than other screens need. */
export type NearbyPrinter = Partial<FoundDevice> & {
  /**
   * Filled by the browser's own chooser, which knows a device by this id and has no address to
   * give.
   */
  device_id?: string;
  paper_width?: string;
  paperWidthConfidence?: string;
  paperWidthSource?: string;
  /** 2 is a device of low energy only. */
  type?: number;
};
/**
 * The connection is there when the app made it; a printer picked in the browser's list comes
 * without one.
 */
export type ChosenPrinter = NearbyPrinter & { connection?: BluetoothConnection };

/**
 * Handed to the app as the time limit, and named as 5 seconds in the search message, so the two
 * have to change together.
 */
const SEARCH_MS = 5000;
const LOW_ENERGY = 2;

/** Shows the paired printers, searches for others, and connects the chosen one. Nothing when somebody leaves it. */
export function chooseBluetoothPrinter(
  scope: PrinterScope = bluetoothPrinterScope(),
): Promise<ChosenPrinter | undefined> {
  // Keyed by address, so a printer that is both paired and found nearby stays one row.
  const known = new Map<string, NearbyPrinter>();
  // A list may still be loading while a printer connects, so these are separate flags and not one
  // state. Once ended is set it stays set.
  let [scanning, connecting, ended] = [false, false, false];
  let finish!: (chosen?: ChosenPrinter) => void;
  const outcome = new Promise<ChosenPrinter | undefined>(done => {
    // Only the first call counts. The flag is set before the dialog is closed, since closing may
    // come back here through onClose. The isConnected test keeps a dialog that has meanwhile taken
    // this one's place from being closed. If the scope has run out, even a connected printer is
    // answered with undefined.
    finish = chosen => {
      if (ended) return;
      ended = true;
      stopSearch();
      if (list.isConnected) closeModal();
      done(scope.current() ? chosen : undefined);
    };
  });

  modal({
    title: tr('Choose Bluetooth printer'),
    subtitle: tr('Paired printers load first. Find nearby searches for new printers without blocking this list.'),
    body: html`<section class="connection">
        <h3>${tr('Bluetooth printers')}</h3>
        <button type="button" class="button" id="bluetooth-search" disabled>${tr('Find nearby')}</button>
        <p class="quiet">${tr('A single printer may accept only one tablet at a time. Disconnect it on the other tablet before connecting here.')}</p>
        ${raw(statusLine('Loading paired printers…', 'busy'))}
        <ul class="found-devices"></ul>
        <label class="tick-line"><input type="checkbox" class="tick-box" id="other-bluetooth"><span>${tr('Show other Bluetooth devices')}</span></label>
      </section>`,
    footer: html`<button type="button" class="button" id="printer-cancel">${tr('Cancel')}</button>`,
    onClose: () => finish(),
  });
  // Looked up right after the dialog is drawn; a renamed class or id in the body above would break
  // the lines that follow.
  const list = $('.found-devices')!;
  const line = $('.connection .printer-status')!;
  const searchButton = $<HTMLButtonElement>('#bluetooth-search')!;
  const others = $<HTMLInputElement>('#other-bluetooth')!;
  const tell = (message: string, tone: StatusTone) => setPrinterDialogStatus(line, message, tone);

  $('#printer-cancel')!.addEventListener('click', () => finish());
  searchButton.addEventListener('click', () => void scan(true));
  others.addEventListener('change', drawList);
  void scan(false);
  return outcome;

  // Cancelling is a courtesy to the app, so its failure is swallowed. Without a bridge nothing is
  // called.
  function stopSearch(): void {
    if (scanning)
      printerBridge()
        ?.cancelBluetoothDiscovery()
        .catch(() => undefined);
  }

  // Loads the paired printers, or with search also looks for new ones. One run at a time, and none
  // while a printer connects. The dialog may be left during the permission question or the scan,
  // hence the two checks of ended.
  async function scan(search: boolean): Promise<void> {
    if (scanning || connecting || ended) return;
    scanning = true;
    searchButton.disabled = true;
    if (search) searchButton.textContent = tr('Searching…');
    const what = search
      ? 'Searching nearby for up to 5 seconds. Paired printers remain selectable.'
      : 'Loading paired printers…';
    tell(what, 'busy');
    try {
      await requireBluetoothPrinterPermission(search);
      if (ended) return;
      const options = { activeDiscovery: search, timeoutMs: SEARCH_MS };
      const { devices = [] } = await printerBridge()!.scanDevices({ transports: ['bluetooth'], bluetooth: options });
      if (ended) return;
      // Marks of an earlier search are cleared once the new reply is in, so "Seen in this scan"
      // speaks of the latest search and a failed one leaves the list as it was. Setting keys the
      // map already has doesn't prolong the loop.
      if (search) for (const [address, printer] of known) known.set(address, { ...printer, discovered: false });
      for (const device of devices as NearbyPrinter[]) {
        const address = bluetoothPrinterAddress(device);
        // New details go over the old ones, and what only the earlier reply told is kept. A device
        // without a usable address is left out, as it could not be keyed.
        if (address) known.set(address, { ...known.get(address), ...device, address });
      }
      drawList();
      const done = search
        ? 'Search finished. Select the printer address you want to connect.'
        : 'Paired printers loaded. Use Find nearby if your printer is missing.';
      // A connection begun during the scan has its own message on this line, which must stay.
      if (!connecting) tell(done, '');
    } catch (failure) {
      if (!ended && !connecting) tell((failure as Error).message, 'error');
    } finally {
      scanning = false;
      searchButton.textContent = tr('Find nearby');
      // The counterpart is in connect, which sets this from scanning: whichever of the two ends
      // last turns the button on again.
      searchButton.disabled = connecting;
    }
  }

  function drawList(): void {
    const shown = [...known.values()].filter(printer => others.checked || isOffered(printer)).sort(byLikelihood);
    const none = html`<li class="advice">${tr('No paired printer shown. Choose Find nearby with the printer powered on.')}</li>`;
    draw(list, shown.length ? html`${raw(shown.map(row))}` : none);
    // Buttons and printers are paired by position, which holds because each row has exactly one
    // button and the row for an empty list has none.
    $$('button', list).forEach((button, index) => {
      button.addEventListener('click', () => void connect(shown[index]!));
    });
  }

  function row({ name, address, discovered, bonded }: NearbyPrinter): Markup {
    const paired = bonded ? 'Saved pairing — not checked' : 'Not paired';
    return html`<li><span><strong data-no-translate>${name || tr('Bluetooth printer')}</strong><small>${address} · ${tr(discovered ? 'Seen in this scan' : paired)}</small></span><button type="button" class="button"${connecting && ' disabled'}>${tr('Connect')}</button></li>`;
  }

  async function connect(printer: NearbyPrinter): Promise<void> {
    if (connecting || ended) return;
    // The outlet, user or screen has changed since the dialog opened, so it ends without a choice.
    if (!scope.current()) {
      finish();
      return;
    }
    // Set before the list is redrawn, so the rows come out disabled, and before the search is
    // stopped, so the end of that scan doesn't write over the message below.
    connecting = true;
    searchButton.disabled = true;
    drawList();
    tell(trAbout(printer.name || tr('Bluetooth printer'), 'Connecting to {x}…'), 'busy');
    stopSearch();
    try {
      const connection = await confirmBluetoothPrinterConnection(
        printer,
        { current: () => !ended && scope.current() },
        { forceReconnect: false, showPairing: () => tell(bluetoothPairingPrompt(), 'busy') },
      );
      // No connection means undefined, which closes the dialog as if nothing had been chosen.
      finish(connection && { ...printer, connection });
    } catch (failure) {
      // After a failure the dialog stays open for another try. The flag falls before the redraw,
      // or the rows would stay disabled.
      connecting = false;
      searchButton.disabled = scanning;
      drawList();
      tell((failure as Error).message, 'error');
    }
  }
}

function isPrinter({ category, name = '' }: NearbyPrinter): boolean {
  // The name decides when the category doesn't: "Thermal 58" passes, "Headset" does not.
  return category === 'printer' || /rpp|printer|thermal|receipt/i.test(name);
}

/** Headphones and watches only stand in the way. */
function isOffered(device: NearbyPrinter): boolean {
  const { bonded, category, type } = device;
  // Besides likely printers, a paired device of no particular category is offered unless it is low
  // energy only. The tick box for other devices gets round this filter.
  return isPrinter(device) || (!!bonded && (!category || category === 'bluetooth_device') && type !== LOW_ENERGY);
}

function byLikelihood(one: NearbyPrinter, other: NearbyPrinter): number {
  // The weights keep the criteria in order: a paired printer not seen now has 4 + 2 = 6, an
  // unpaired one just found 4 + 1 = 5, and a paired, seen device of another kind 2 + 1 = 3. Equal
  // ranks go by name.
  const rank = (device: NearbyPrinter) =>
    (isPrinter(device) ? 4 : 0) + (device.bonded ? 2 : 0) + (device.discovered ? 1 : 0);
  return rank(other) - rank(one) || (one.name ?? '').localeCompare(other.name ?? '');
}
