/*
 * Takes a device found by a scan into use at this register. Printers go to their own setup,
 * scanners are matched with those Android offers and switched on, and the rest is put into the
 * form for manual connections, which is also where a scanner ends up that can't be matched.
 * Bluetooth pairing is a separate action that reports its outcome in the log and in a notice.
 */
import type { PrinterDevice } from '../../shared/records';
import { toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { tr, trAbout } from '../../shell/texts/language';
import { devices } from '../../subsystems';
import { refreshNativeBarcodeScannerStatus, settingsOpen } from '../scanner/scanner-status';
import { askAbout } from './asked-devices';
import { appBridge } from './diagnostics-state';
import { cashierHardwareRoleFor, type DiscoveredDevice } from './found-device';
import { openDiscoveredPrinterSetup } from './found-printer-dialog';
import { addCashierHardwareLog, logHardwareFailure, stopwatch } from './hardware-log';
import { cashierHardwareManualStatus, fillCashierManualHardwareForm } from './manual/manual-form';
import { cashierHardwareSavedMatch, isScanner } from './saved-match';

/** Takes a found device into use, each kind in its own way. */
export async function configureCashierDiscoveredHardware(device: DiscoveredDevice): Promise<void> {
  const { category } = device;
  if (category === 'printer') return openDiscoveredPrinterSetup(device);
  if (category === 'barcode_scanner' || category === 'input_device') return configureCashierDiscoveredScanner(device);
  // The form is filled before the hint for drawers is set, since the hint refers to what now
  // stands in it.
  connectFoundManually(device);
  if (category === 'cash_drawer')
    cashierHardwareManualStatus(
      'Save this drawer controller. Cash payments will prefer it before the drawer port on the cashier printer.',
      'info',
    );
}

/** Puts the device into the form for connections by hand: over its own record when it is saved. */
export function connectFoundManually(device: DiscoveredDevice): void {
  const match = cashierHardwareSavedMatch(device);
  // What is entered by hand becomes the outlet's: a printer of this register alone stays what it is.
  const saved = match?.kind === 'own' ? null : match;
  const role = cashierHardwareRoleFor(device);
  // What a scan guesses of a saved device counts for less than what somebody has chosen.
  const { id, name, paper_width } = { ...(saved?.record as Partial<PrinterDevice> | undefined) };
  // These fields are spread last and so win over the scan: a device reported as 'USB Printer' but
  // saved as 'Bar' appears as 'Bar'. The saved id makes the form refer to the existing record, and
  // a paper width is passed on just when the record has one. Without a record this is null, and
  // spreading null adds nothing.
  const chosen = saved && { id, name: name || device.name, ...(paper_width && { paper_width }) };
  fillCashierManualHardwareForm({ ...device, role, ...chosen } as typeof device, !!saved);
}

async function configureCashierDiscoveredScanner(device: DiscoveredDevice): Promise<void> {
  const enterByHand = (why: string) => {
    fillCashierManualHardwareForm({ ...device, role: 'scanner' });
    cashierHardwareManualStatus(why, 'warning');
  };
  const bridge = appBridge();
  if (!bridge)
    return enterByHand('Open the Android POS APK to capture a USB or Bluetooth scanner without field focus.');
  // The scan's own data isn't enough to select a scanner: its id has to come from the list in the
  // scanner status, so that is fetched anew and searched for the same device.
  const status = await refreshNativeBarcodeScannerStatus(true);
  const scanner = status?.externalDevices?.find(external => isScanner(device, external));
  if (!scanner)
    return enterByHand(
      'The device was detected, but Android does not expose it as a keyboard/HID scanner. Save it for maintenance or select it from Barcode scanner settings if it appears there.',
    );
  const changes = { enabled: true, mode: 'both', selectedDeviceId: scanner.id } as const;
  // The bridge's reply replaces the status in state, so the settings drawn below show the scanner
  // as it is now configured.
  state.barcodeScannerStatus = await bridge.configureBarcodeScanner(changes);
  toast('Barcode scanner enabled and saved on this POS.');
  if (settingsOpen()) await devices.renderCashierSettings();
}

export async function pairCashierBluetoothDevice(device: DiscoveredDevice): Promise<void> {
  const took = stopwatch();
  try {
    let details: object | undefined;
    // The bridge's reply is carried out through the outer variable, because askAbout takes the
    // changed fields of the device from the callback, here that it is bonded. A falsy result ends
    // the pairing without a log entry or notice.
    const isPaired = await askAbout(device, async () => {
      const target = { ...device, transport: 'bluetooth', address: device.address ?? '' } as const;
      details = await appBridge()!.pairBluetoothDevice(target);
      return { bonded: true };
    });
    if (!isPaired) return;
    const name = device.name || tr('Bluetooth device');
    addCashierHardwareLog('success', name, 'Bluetooth pairing completed.', {
      code: 'BLUETOOTH_PAIRED',
      duration_ms: took(),
      details,
    });
    toast(trAbout(name, '{x} paired.'));
  } catch (failure) {
    const recovery = 'Put the printer in pairing mode, accept the Android PIN prompt, then try Pair again.';
    // The log entry and the notice share one message; the recovery text is handed to the log along
    // with the failure.
    const { message } = logHardwareFailure(device.name || 'Bluetooth pairing', failure, took(), { recovery });
    toast(message, 'error');
  }
}
