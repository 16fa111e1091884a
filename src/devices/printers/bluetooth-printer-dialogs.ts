/*
 * Takes a Bluetooth printer from discovery to a saved record, and edits one that is saved already.
 * Pairing gets a device from the app's chooser, the browser's list or an existing record, brings
 * it into one binding shape, and opens a form whose test and save both read the current fields.
 * Saving goes one of two ways: to this register's own printers, or to the outlet's shared printers
 * together with a first plan, after which the binding is stored under the printer's id. A scope
 * taken at the start is asked again after waits and before saving, so nothing lands in another
 * outlet.
 */
import { html, raw } from '../../shared/page/html';
import type { PaperWidth, PrinterDevice } from '../../shared/records';
import { textField } from '../../shared/screen/fields';
import { androidPosHost } from '../../shell/android-host';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { ticket } from '../../subsystems';
import {
  bindPrinter,
  registerPrinterAppRequired,
  registerPrinterDescription,
  registerPrinterSave,
  registerReceiptPrinters,
} from '../printer-bindings';
import { kitchenPrinterRoutes, newPrinterId, replacePrinterDevice } from '../printer-records';
import { bluetoothPrinterAddress, bluetoothPrinterRecord, printerBridge } from '../printer-targets';
import { type ChosenPrinter, chooseBluetoothPrinter } from './bluetooth-printer-chooser';
import { bluetoothPrinterScope, type PrinterScope } from './bluetooth-printer-state';
import { chooseBrowserPrinter, isChoiceClosed } from './browser-bluetooth';
import { bindNewPrinterAssignment, newPrinterAssignment, newPrinterAssignmentFields } from './first-plan-fields';
import { type Rerender, shownDestination } from './printer-destination';
import {
  commonValues,
  openPrinterDialog,
  optionalField,
  type PrinterSave,
  paperWidthField,
  printerSoundField,
} from './printer-dialog';
import { openTestPage } from './system-test-page';
import { outletName, printTestTicket } from './test-ticket';

interface PairingOptions {
  /**
   * Saves the printer for this register alone, without the fields for a first plan. Needs the
   * app's bridge.
   */
  registerOnly?: boolean;
  /** A printer of this register that is to be changed. */
  deviceId?: string | undefined;
  /**
   * Passed on when the printer is new; an edited one is saved without a destination.
   */
  registerDestination?: 'lobby' | 'kitchen';
}

/** How this tablet reaches the printer. */
interface BluetoothBinding {
  /**
   * Several values stand here under two spellings, such as vendor_id and vendorId. bindingOf fills
   * both of a pair from one source, so they agree.
   */
  type: 'bluetooth';
  name: string;
  paper_width: PaperWidth;
  paper_width_confidence: string;
  paper_width_source: string;
  device_id: string;
  address: string;
  deviceId?: string | number;
  vendor_id: number | null;
  vendorId: number | null;
  product_id: number | null;
  productId: number | null;
}

/** Finds a printer, then asks what it is called and what it prints. */
export async function pairCashierPrinter(
  rerender: Rerender,
  onError: (message: string) => void,
  { registerOnly = false, deviceId, registerDestination = 'lobby' }: PairingOptions = {},
): Promise<void> {
  const scope = bluetoothPrinterScope();
  // Without an outlet or a user there is nothing to save to, so no dialog opens.
  if (!scope.current()) return;
  if (registerOnly && !printerBridge()) {
    sayAppRequired();
    return;
  }
  try {
    // A known printer skips the search and goes straight to the form. If the id yields no record,
    // the chooser opens as for a new one.
    const known = registerOnly && deviceId ? bluetoothPrinterRecord(deviceId, true) : undefined;
    const device = known ? (known as unknown as ChosenPrinter) : await choosePrinter(scope);
    // Undefined means the chooser was left, which is no error and gets no message.
    if (!device || !scope.current()) return;
    openAddDialog({ device, known, scope, rerender, registerOnly, registerDestination });
  } catch (failure) {
    // A failure that arrives after the screen has changed is dropped, as its message would show up
    // in the wrong place.
    if (!scope.current()) return;
    const closed = isChoiceClosed(failure) && tr('No Bluetooth printer selected. Choose Bluetooth to try again.');
    onError(closed || (failure as Error).message);
  }
}

/**
 * The app's chooser comes back with a connection made, the browser's list with just a name and an
 * id.
 */
async function choosePrinter(scope: PrinterScope): Promise<ChosenPrinter | undefined> {
  if (printerBridge()) return chooseBluetoothPrinter(scope);
  return chooseBrowserPrinter();
}

function sayAppRequired(): void {
  modal({
    title: tr('Add Bluetooth printer'),
    body: html`<p>${registerPrinterAppRequired()}</p>`,
    footer: html`<button type="button" class="button" id="printer-cancel">${tr('Close')}</button>`,
  });
  $('#printer-cancel')!.addEventListener('click', () => closeModal());
}

interface Adding {
  device: ChosenPrinter;
  known: PrinterDevice | undefined;
  scope: PrinterScope;
  rerender: Rerender;
  registerOnly: boolean;
  registerDestination: 'lobby' | 'kitchen';
}

function openAddDialog({ device, known, scope, rerender, registerOnly, registerDestination }: Adding): void {
  // Read once, so the subtitle, the plan's fields and the saved plan speak of the same destination
  // even if the settings behind the dialog move on.
  const destination = shownDestination();
  // Shared by the test, the save and the step after it, so all three mean the same device.
  const binding = bindingOf(device);
  // Made once for the dialog, not at each save: a second try after a failed save carries the same
  // id and so replaces rather than doubles the printer.
  const id = known?.id ?? newPrinterId();
  // An empty confidence means the width below is only a default, so the hint asks for a choice
  // instead of claiming a detection.
  const confidence = binding.paper_width_confidence;
  const widthHint = confidence
    ? `${tr('Detected from the device')} (${tr(confidence)}). ${tr('You can override it.')}`
    : tr('Choose the paper installed in this printer.');
  const name = html`<input name="name" maxlength="120" value="${binding.name}" data-no-translate placeholder="${tr('Example: Kitchen bar')}">`;
  const about = html`${raw(optionalField('Printer name', name))}
    ${raw(paperWidthField(binding.paper_width, widthHint))}
    ${raw(printerSoundField(known?.sound_after_print))}
    <p class="note">${tr('This permission is stored on this POS device. Direct Android printing does not require a system print dialog.')}</p>`;

  const form = openPrinterDialog({
    title: tr(known ? 'Edit Bluetooth printer' : 'Add Bluetooth printer'),
    subtitle: registerOnly
      ? registerPrinterDescription()
      : tr(`The device was found. Configure it and its first ${destination} assignment together.`),
    narrow: registerOnly,
    body: registerOnly
      ? about
      : html`<div>${raw(about)}</div><div>${raw(newPrinterAssignmentFields(destination))}</div>`,
    save: 'Save printer',
    rerender,
    bind: bindNewPrinterAssignment,
    test,
    // The scope is asked at the moment of saving, since the form may have been open for long.
    prepare: () => (scope.current() ? prepare() : { error: OUTLET_CHANGED }),
  });

  // Reads the form afresh at each call, so a test prints with what is typed now, saved or not. It
  // may run only once openPrinterDialog has returned the form. An empty name falls back to the
  // device's own.
  function value(): PrinterDevice {
    const common = commonValues(form);
    return {
      ...common,
      id,
      name: common.name || binding.name || tr('Bluetooth printer'),
      type: 'bluetooth',
      host: '',
      port: 9100,
      device_id: binding.device_id,
      vendor_id: binding.vendor_id,
      product_id: binding.product_id,
    };
  }

  // With the bridge it prints directly; otherwise it opens a page for the system's print dialog.
  // The string returned is the message for the dialog, and a thrown error is the failure.
  async function test(): Promise<string> {
    if (!scope.current()) throw new Error(tr(OUTLET_CHANGED));
    const printer = value();
    if (printerBridge()) {
      // The first filled value wins: address, then the app's device id, then the stored id.
      const address = binding.address || String(binding.deviceId ?? '') || binding.device_id;
      const lines = [outletName(), 'BLUETOOTH PRINTER TEST', printer.name, 'Connection successful'];
      return printTestTicket({ transport: 'bluetooth', address }, lines, !!printer.sound_after_print);
    }
    // Inside the Android app without a bridge the print page is not tried; the message asks for an
    // update instead.
    if (androidPosHost()) throw new Error(tr('Update this POS APK to use direct Bluetooth and USB printing.'));
    openTestPage(printer, 'nalvo-paired-printer-test', 'BLUETOOTH PRINTER TEST');
    return 'Print dialog opened. Choose a printer in the system dialog.';
  }

  function prepare(): PrinterSave | { error: string } {
    const printer = value();
    if (registerOnly) {
      // Asked again at saving, because kitchen routes may have been set up for the outlet while
      // the form was open.
      if (registerDestination === 'kitchen' && kitchenPrinterRoutes(state.cashierProfile).length)
        return { error: 'Kitchen printer settings changed. Reopen printer settings and try again.' };
      const address = bluetoothPrinterAddress(binding);
      // A printer this register already has at the same address lends its id to the record, so
      // pairing it again doesn't make a second identity. An empty address matches nothing, or
      // devices without one would all count as the same.
      const same = registerReceiptPrinters().devices?.find(
        row => address && row.type === 'bluetooth' && bluetoothPrinterAddress(row) === address,
      );
      // The form's values go over those found on the device: a detected width of 58 gives way to
      // 80 if somebody chose that. The address and the doubled spellings remain from the binding.
      const record = { ...binding, ...printer, id: same?.id ?? id };
      return registerPrinterSave(record, scope.storeId, scope.userId, known ? undefined : registerDestination);
    }
    // The plan is read from the form here; update below only puts the printer and that plan into
    // the list it is given.
    const addPlan = newPrinterAssignment(form, printer, destination);
    return {
      update(printers) {
        replacePrinterDevice(printer, printers);
        addPlan(printers);
      },
      success: 'Printer saved and assigned.',
      // Stored after the save under the id the shared record has, which is how the two are matched
      // later.
      afterSave: storeId => bindPrinter(id, binding, storeId),
    };
  }
}

/**
 * Brings the app's, the browser's and a stored record's spellings into one shape. A device
 * reporting paperWidthMm 80 gets '80'; one that tells no width gets '58' with an empty confidence.
 * Missing vendor and product numbers become null.
 */
function bindingOf(device: ChosenPrinter): BluetoothBinding {
  const vendor = device.vendorId ?? null;
  const product = device.productId ?? null;
  return {
    type: 'bluetooth',
    name: device.name || tr('Bluetooth receipt printer'),
    paper_width: String(device.paper_width ?? device.paperWidthMm ?? '58') as PaperWidth,
    paper_width_confidence: device.paperWidthConfidence ?? '',
    paper_width_source: device.paperWidthSource ?? '',
    device_id: String(device.address || device.deviceId || device.device_id || ''),
    address: device.address ?? '',
    ...(device.deviceId !== undefined && { deviceId: device.deviceId }),
    vendor_id: vendor,
    vendorId: vendor,
    product_id: product,
    productId: product,
  };
}

const OUTLET_CHANGED = 'The current outlet changed. Refresh this page and try again.';

/** Changes what the outlet calls a Bluetooth printer; its connection stays. */
export function openBluetoothPrinterEditor(rerender: Rerender, id: string): void {
  // An unknown id or settings that can't be edited open nothing.
  const device = bluetoothPrinterRecord(id);
  if (!device || !ticket.posSettingsEditable()) return;
  const scope = bluetoothPrinterScope();
  openPrinterDialog({
    title: tr('Edit Bluetooth printer'),
    subtitle: tr(
      'The connection authorization is stored on this POS device. The printer name and assigned jobs are shared for this outlet.',
    ),
    narrow: true,
    body: html`${raw(textField({ name: 'name', label: tr('Printer name'), value: device.name, required: true, isName: true, more: html`maxlength="120"` }))}
      ${raw(paperWidthField(device.paper_width))}
      ${raw(printerSoundField(device.sound_after_print))}`,
    save: 'Save printer',
    rerender,
    prepare(form) {
      if (!scope.current()) return { error: OUTLET_CHANGED };
      // The old record is the base, so its id and connection fields survive and just the form's
      // values change.
      const changed = { ...device, ...commonValues(form) };
      return {
        // The record as it stood at opening goes along with the changed one.
        update: printers => void replacePrinterDevice(changed, printers, device),
        success: 'Bluetooth printer settings saved.',
      };
    },
  });
}
