/*
 * Finds out whether a device met in a scan is already known to this register. Four sources are
 * searched in turn: the profile's printers, the register's own, the chosen scanner and the
 * connections entered by hand. Every comparison but the scanner's first requires the same
 * transport and then compares what identifies a device there: host and port, address, USB model or
 * display number. A missing identifier counts as no match, so two unknown devices aren't taken for
 * one.
 */
import type { ExternalScanner } from '../../bridge/bridge-records';
import type { PrinterBinding } from '../../shared/printing/printer-bindings';
import type { PrinterDevice } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { state } from '../../shell/state';
import { cashierManualHardwareConnections, type ManualHardwareConnection } from '../manual-hardware-records';
import { cashierPrinterBindings, registerReceiptPrinters } from '../printer-bindings';
import { printerDevices } from '../printer-records';
import { diagnosedProfile } from './diagnostics-state';
import { cashierHardwareTransportFor, type DiscoveredDevice } from './found-device';

/** As what a found device is known already. */
export type SavedMatch =
  | { kind: 'printer'; record: PrinterDevice }
  /** Saved on this register only. */
  | { kind: 'own'; record: PrinterDevice }
  | { kind: 'scanner'; record: ExternalScanner }
  | { kind: 'local'; record: ManualHardwareConnection };

/**
 * The order decides when a device is saved twice: one that stands in the profile and was also
 * entered by hand comes back as "printer". The kind tells the caller which type of record it
 * holds.
 */
export function cashierHardwareSavedMatch(device: DiscoveredDevice): SavedMatch | null {
  const profile = diagnosedProfile();
  const printer = profile && printerDevices(profile).find(saved => isPrinter(device, saved));
  if (printer) return { kind: 'printer', record: printer };
  const own = registerReceiptPrinters().devices?.find(saved => isPrinter(device, saved));
  if (own) return { kind: 'own', record: own };
  const scanner = chosenScanner();
  if (scanner && isScanner(device, scanner)) return { kind: 'scanner', record: scanner };
  const local = cashierManualHardwareConnections().find(saved => isConnection(device, saved));
  return local ? { kind: 'local', record: local } : null;
}

export function isPrinter(device: DiscoveredDevice, printer: PrinterDevice): boolean {
  const transport = cashierHardwareTransportFor(device);
  if (printer.type !== transport) return false;
  // What this register has stored about the printer, or nothing. It fills in identifiers that the
  // printer's own record may lack.
  const binding = (cashierPrinterBindings(state.storeId)[printer.id] ?? {}) as PrinterBinding;
  switch (transport) {
    case 'lan':
      // A missing port stands for 9100 on both sides: a device without a port matches a printer
      // saved with 9100, but not one saved with 9101.
      return device.host === printer.host && (Number(device.port) || 9100) === (Number(printer.port) || 9100);
    case 'bluetooth': {
      const address = device.address || device.deviceId || device.device_id;
      const known = [printer.device_id, binding.address, binding.deviceId, binding.device_id];
      // The check for an address is needed because missing values are compared as empty text,
      // which an empty address would equal.
      return !!address && known.some(value => String(value ?? '') === String(address));
    }
    case 'usb':
      // The printer's record comes before the binding, for each of the two ids by itself.
      return isSameModel(device, {
        vendorId: printer.vendor_id ?? binding.vendorId ?? binding.vendor_id,
        productId: printer.product_id ?? binding.productId ?? binding.product_id,
      });
    default:
      return false;
  }
}

interface UsbModel {
  vendorId?: number | null | undefined;
  productId?: number | null | undefined;
}

/**
 * Compares the model and not the single unit, so two devices of the same make and model count as
 * the same.
 */
function isSameModel(device: DiscoveredDevice, model: UsbModel): boolean {
  const vendor = device.vendorId ?? device.vendor_id;
  const product = device.productId ?? device.product_id;
  // Sorted out first, because a missing id says nothing. On the device's side 0 counts as missing
  // too.
  if (!vendor || !product || model.vendorId == null || model.productId == null) return false;
  return sameId(vendor, model.vendorId) && sameId(product, model.productId);
}

/**
 * Other connected scanners aren't considered, and with scanning switched off there is no chosen
 * one.
 */
function chosenScanner(): ExternalScanner | undefined {
  const { enabled, externalDevices = [], selectedDeviceId } = state.barcodeScannerStatus ?? {};
  return enabled ? externalDevices.find(({ id }) => id === selectedDeviceId) : undefined;
}

/** The app names the devices that type in its own way, so the model or the name has to do. */
export function isScanner(device: DiscoveredDevice, scanner: ExternalScanner): boolean {
  // Either is enough: with equal names the scanner matches even if the ids differ or are missing.
  return (!!device.vendorId && isSameModel(device, scanner)) || (!!device.name && device.name === scanner.name);
}

function isConnection(device: DiscoveredDevice, saved: ManualHardwareConnection): boolean {
  const transport = cashierHardwareTransportFor(device);
  if (saved.transport !== transport) return false;
  switch (transport) {
    case 'lan':
      // Unlike in `isPrinter`, a missing port becomes 0 here, so it matches another missing port
      // but not a saved 9100.
      return device.host === saved.host && (Number(device.port) || 0) === (Number(saved.port) || 0);
    case 'bluetooth':
      return !!saved.address && saved.address === String(device.address || device.deviceId || '');
    case 'usb':
      return isSameModel(device, saved);
    case 'display':
      // Compared with null and not by truth, since 0 can be the number of a display.
      return saved.displayId !== null && sameId(device.displayId, saved.displayId);
    // Connections saved with the transport "keyboard" end here and are not matched to a found
    // device.
    default:
      return false;
  }
}
