/*
 * Saves the connection described by the form. For a printer or cash drawer on lan, usb or
 * bluetooth, the outlet's printer record is saved first, then a binding on this register if it
 * isn't lan, and last the local list of manual connections. Other devices go into the local list
 * alone. The same id is used in all of these places, which is what ties them together and lets a
 * repeated save update instead of add.
 */
import type { PrinterBinding } from '../../../shared/printing/printer-bindings';
import type { PrinterDevice, PrinterType } from '../../../shared/records';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { noteOwner } from '../../../shell/late-replies';
import {
  cashierManualHardwareConnections,
  type ManualHardwareConnection,
  saveCashierManualHardwareConnections,
} from '../../manual-hardware-records';
import { bindPrinter } from '../../printer-bindings';
import { replacePrinterDevice } from '../../printer-records';
import { saveCashierSettings } from '../../settings-autosave';
import { withBusyLabel } from '../busy-label';
import { loadCashierSystemDetection } from '../diagnostics-centre';
import { addCashierHardwareLog, logHardwareFailure, stopwatch } from '../hardware-log';
import {
  cashierHardwareManualStatus,
  cashierManualHardwareValue,
  isManualFormValid,
  manualForm,
  syncCashierManualHardwareForm,
} from './manual-form';

/** Keeps the form's connection on this register. What prints or opens a drawer becomes one of the outlet's printers too. */
export async function saveCashierManualHardware(event: Event): Promise<void> {
  event.preventDefault();
  const button = $<HTMLButtonElement>('[type="submit"]', manualForm()!)!;
  // Parts are matched before the check, so that fields of a transport no longer chosen are
  // disabled when the form is judged and read.
  syncCashierManualHardwareForm();
  if (button.disabled || !isManualFormValid()) return;
  const connection = cashierManualHardwareValue();
  const took = stopwatch();
  // Taken before the first wait, so that a switch of outlet during the request can be noticed
  // afterwards.
  const sameOwner = noteOwner();
  await withBusyLabel(button, 'Saving…', async () => {
    try {
      const isPrinter = isOutletPrinter(connection);
      // Must come before the local writes: if it throws, neither the binding nor the local list is
      // touched, and the form still holds the id for another try.
      if (isPrinter) await saveOutletPrinter(printerOf(connection));
      // The lists of this register belong to the outlet that is open.
      if (!sameOwner()) return;
      // A LAN printer's host and port are in the printer record itself, so only USB and Bluetooth
      // get a binding on this register.
      if (isPrinter && connection.transport !== 'lan') bindPrinter(connection.id, bindingOf(connection));
      keep(connection);
      noteSaved(connection);
      toast(
        isPrinter
          ? 'Connection saved. Assign the printer/controller in the Printer menu when needed.'
          : 'Manual connection saved on this POS.',
      );
      await loadCashierSystemDetection(false);
    } catch (failure) {
      const { message } = logHardwareFailure(connection.name, failure, took());
      cashierHardwareManualStatus(message, 'error');
    }
  });
}

function isOutletPrinter({ role, transport }: ManualHardwareConnection): boolean {
  return (role === 'printer' || role === 'drawer') && ['lan', 'usb', 'bluetooth'].includes(transport);
}

/** In turn with all other saves, on the newest printers. Its plans print at the new address from then on. */
async function saveOutletPrinter(printer: PrinterDevice): Promise<void> {
  let problem = '';
  const saved = await saveCashierSettings({
    updatePrinters: printers => void replacePrinterDevice(printer, printers),
    notify: false,
    onError: message => {
      problem = message;
    },
  });
  // The settings save reports failure through its result and a callback; throwing here passes the
  // message to the caller's single error path and stops the later steps.
  if (!saved) throw new Error(problem);
}

/**
 * Fills just the fields that suit the transport. The device id is the address for Bluetooth, the
 * number as text for USB (5 gives "5", null gives "") and blank for lan. The port is 9100 unless a
 * lan port was given.
 */
function printerOf(connection: ManualHardwareConnection): PrinterDevice {
  const { id, name, transport, host, port, paper_width, address, deviceId, vendorId, productId } = connection;
  const isUsb = transport === 'usb';
  return {
    id,
    name,
    type: transport as PrinterType,
    host: transport === 'lan' ? host : '',
    port: (transport === 'lan' && port) || 9100,
    paper_width,
    device_id: transport === 'bluetooth' ? address : isUsb ? String(deviceId ?? '') : '',
    vendor_id: isUsb ? vendorId : null,
    product_id: isUsb ? productId : null,
  };
}

function bindingOf(connection: ManualHardwareConnection): PrinterBinding {
  const { transport: type, name, address, deviceId, vendorId, productId } = connection;
  const { device_id = '' } = printerOf(connection);
  const ids = { vendor_id: vendorId, vendorId, product_id: productId, productId };
  const named = { type, name, device_id, address, ...ids };
  // An unknown device id is left out altogether rather than stored as null.
  return deviceId === null ? named : { ...named, deviceId };
}

/** One that is changed keeps its place. */
function keep(connection: ManualHardwareConnection): void {
  // The id decides: a known one is replaced where it stands, a new one goes to the top of the
  // list.
  const saved = cashierManualHardwareConnections();
  const isKnown = saved.some(({ id }) => id === connection.id);
  saveCashierManualHardwareConnections(
    isKnown ? saved.map(other => (other.id === connection.id ? connection : other)) : [connection, ...saved],
  );
}

function noteSaved({ name, role, transport, host, port }: ManualHardwareConnection): void {
  // Spreading an empty host or a null port adds nothing, so a USB entry is logged without either
  // key.
  const place = { ...(host && { host }), ...(port && { port }) };
  addCashierHardwareLog('success', name, 'Manual connection saved.', {
    code: 'MANUAL_CONNECTION_SAVED',
    details: { role, transport, ...place },
  });
}
