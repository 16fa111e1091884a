import type { BluetoothAddress, PrinterTarget } from '../bridge/bridge-records';
import {
  type PrinterBinding,
  printerBindings,
  printerTarget,
  registerPrinters,
} from '../shared/printing/printer-bindings';
import type { PrinterDevice, PrintPlan } from '../shared/records';
import { state } from '../shell/state';
import type { ManualHardwareConnection } from './manual-hardware-records';
import { printerDevices } from './printer-records';

/** The app's way to printers, where this page has one. */
export function printerBridge(): NonNullable<typeof globalThis.POSBridge> | undefined {
  const bridge = globalThis.POSBridge;
  return bridge?.printerAvailable || bridge?.isAvailable ? bridge : undefined;
}

/** How the app reaches a printer from this tablet; nothing when it can't. */
export function bridgePrinterTarget(printer: PrinterDevice | PrintPlan | null | undefined): PrinterTarget | null {
  const bridge = printerBridge();
  if (!printer || !bridge) return null;
  const id = ('printer_id' in printer && printer.printer_id) || printer.id;
  const binding = printerBindings(state.storeId)[id] as PrinterBinding | undefined;
  return printerTarget(printer, binding, bridge.bluetoothPrinterAddress);
}

/** How the app reaches a device that somebody entered by hand. Whether there is an app, the caller asks. */
export function cashierPeripheralTarget(
  connection: Partial<ManualHardwareConnection> & ConnectionOfOldForm,
): PrinterTarget | null {
  const { address, host, port } = connection;
  const deviceId = connection.deviceId ?? connection.device_id;
  switch (String(connection.transport || connection.type || 'lan').toLowerCase()) {
    case 'usb': {
      const vendorId = connection.vendorId ?? connection.vendor_id;
      const productId = connection.productId ?? connection.product_id;
      return { transport: 'usb', deviceId, vendorId, productId } as PrinterTarget;
    }
    case 'bluetooth':
      return { transport: 'bluetooth', address: address || String(deviceId ?? '') };
    case 'lan':
    case 'tcp':
    case 'wifi':
    case 'ethernet':
      return { transport: 'tcp', host: host ?? '', port: Number(port) || 9100 };
    default:
      return null;
  }
}

/** Found devices and printers name the same things in their own ways. */
interface ConnectionOfOldForm {
  type?: string;
  device_id?: string | number | null;
  vendor_id?: number | null;
  product_id?: number | null;
}

/** "" without a usable address. */
export function bluetoothPrinterAddress(record: BluetoothAddress): string {
  return globalThis.POSBridge?.bluetoothPrinterAddress?.(record) ?? '';
}

/** A Bluetooth printer of the outlet, or one that only this register has. */
export function bluetoothPrinterRecord(id: string, registerOnly = false): PrinterDevice | undefined {
  const { cashierProfile, storeId } = state;
  const outletPrinters = cashierProfile ? printerDevices(cashierProfile) : [];
  const printers = registerOnly ? registerPrinters(printerBindings(storeId)).devices : outletPrinters;
  return printers?.find(printer => printer.id === id && printer.type === 'bluetooth');
}
