/*
 * Carries out the test, check and remove buttons on an outlet printer's card. Each looks the
 * printer up by id in the loaded cashier profile at the moment of the press, so a test or check of
 * a printer that is gone simply ends. A test takes the first route that fits: the bridge, the
 * service for LAN printers, then a page opened here. Removal runs in a fixed order: disconnect,
 * save for the outlet, forget the binding.
 */
import type { PrinterDevice } from '../../shared/records';
import { androidPosHost } from '../../shell/android-host';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';
import { bindPrinter } from '../printer-bindings';
import { PLAN_LISTS, printerDevices } from '../printer-records';
import { bridgePrinterTarget, printerBridge } from '../printer-targets';
import { saveCashierSettings } from '../settings-autosave';
import { updateBluetoothPrinterState } from './bluetooth-printer-state';
import { printServiceTestPage } from './lan-printer-dialog';
import { askService } from './lan-printer-discovery';
import type { Rerender } from './printer-destination';
import { openTestPage } from './system-test-page';
import { outletName, printTestTicket } from './test-ticket';

/**
 * Undefined both when no profile is loaded and when the id isn't in it; callers treat the two
 * alike.
 */
function outletPrinter(id: string): PrinterDevice | undefined {
  return state.cashierProfile ? printerDevices(state.cashierProfile).find(device => device.id === id) : undefined;
}

/** Prints a test page by the best way that this page has. */
export async function testCashierPrinter(id: string): Promise<void> {
  const printer = outletPrinter(id);
  if (!printer) return;
  try {
    const said = await printTestPage(printer);
    // Nothing is said after a page was opened, since that route answers undefined.
    if (said) toast(said);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

/** Answers what to say when it went out. */
async function printTestPage(printer: PrinterDevice): Promise<string | undefined> {
  const { name, type, sound_after_print } = printer;
  // A bridge target wins over the type, so a printer that has one never reaches the branches
  // below.
  const target = bridgePrinterTarget(printer);
  if (target) {
    await printTestTicket(target, [outletName(), 'PRINTER TEST', name], !!sound_after_print);
    return 'Test data sent. Check that the ticket printed on paper.';
  }
  const isOwn = type === 'usb' || type === 'bluetooth';
  // A bridge without a target means that this printer isn't connected yet. Without any bridge, USB
  // and Bluetooth printers go on to the checks below.
  if (isOwn && printerBridge())
    throw new Error(
      `${tr('This')} ${titleCase(type)} ${tr('printer has no device connection. Choose Connect before testing.')}`,
    );
  if (type === 'lan') {
    await printServiceTestPage(printer);
    return 'Printer test page sent. Check the printed paper.';
  }
  if (type !== 'system' && androidPosHost())
    throw new Error(
      tr('Update this POS APK and connect the printer in printer settings. Direct printer tests stay inside POS.'),
    );
  openTestPage(printer, 'zavpos-printer-test', 'PRINTER TEST', 'English · Indonesia · 中文');
  return undefined;
}

/** Asks the service whether a network printer answers, and says so on its card. */
export async function checkCashierPrinter(id: string, button: HTMLButtonElement): Promise<void> {
  const printer = outletPrinter(id);
  if (printer?.type !== 'lan') return;
  // Looks the badge up at each call, because the card may be redrawn or removed while the check
  // waits.
  const show = (text: string, tone: 'good' | 'warn' | 'accent') => {
    const badge = $(`[data-printer-status="${CSS.escape(id)}"]`);
    if (!badge) return;
    badge.textContent = text;
    badge.className = `badge ${tone}`;
  };
  button.disabled = true;
  show(tr('Checking connection…'), 'accent');
  try {
    // A missing, zero or non-numeric port becomes 9100, as 0 and NaN are both falsy; "9101" gives
    // 9101.
    const about = { host: printer.host, port: Number(printer.port) || 9100 };
    const reply = await askService('check', about);
    if (reply.reachable) {
      show(`${tr('Reachable')} · ${reply.latency_ms} ms`, 'good');
      toast('Printer connection is reachable.');
    } else {
      show(`${tr('Unavailable')} · ${reply.code}`, 'warn');
      toast(tr(reply.message), 'error');
    }
  } catch (failure) {
    show(tr('Connection check failed'), 'warn');
    toast((failure as Error).message, 'error');
  } finally {
    button.disabled = false;
  }
}

/** Takes a printer out of the outlet, with all that it prints. This tablet forgets it once the outlet has. */
export async function removePrinterDevice(id: string, rerender: Rerender): Promise<void> {
  if (!confirm(tr('Remove this printer device and all of its assignments from this outlet?'))) return;
  // Read before the waits, so that the binding cleared at the end belongs to the outlet where the
  // removal began.
  const { storeId } = state;
  const printer = outletPrinter(id);
  const target = printer?.type === 'bluetooth' && bridgePrinterTarget(printer);
  try {
    // Disconnects first: if that fails, the function returns with the outlet's settings untouched.
    if (target) updateBluetoothPrinterState(await printerBridge()!.disconnectBluetoothDevice(target));
  } catch (failure) {
    toast((failure as Error).message, 'error');
    return;
  }
  const removed = await saveCashierSettings({
    notify: false,
    updatePrinters(printers) {
      printers.devices = (printers.devices ?? []).filter(device => device.id !== id);
      // Plans go in the same save as their device, so that none keeps the id of a removed printer.
      for (const list of PLAN_LISTS) printers[list] = (printers[list] ?? []).filter(plan => plan.printer_id !== id);
    },
  });
  // Without a save the outlet may still have the printer, so the binding stays.
  if (!removed) return;
  bindPrinter(id, null, storeId);
  toast('Printer device removed and settings saved.');
  await rerender(false);
}
