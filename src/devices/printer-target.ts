import type { PrinterTarget } from '../bridge/bridge-records';
import {
  type PrinterBinding,
  printerBindings,
  printerTarget,
  type RegisterPrinters,
  registerPrinters,
} from '../shared/printing/printer-bindings';
import type { PrinterDevice, PrintPlan } from '../shared/records';
import { state } from '../shell/state';

/** How the app reaches a printer from this tablet; nothing when it can't. */
export function bridgePrinterTarget(printer: PrinterDevice | PrintPlan | null | undefined): PrinterTarget | null {
  const bridge = globalThis.POSBridge;
  if (!printer || !(bridge?.printerAvailable || bridge?.isAvailable)) return null;
  const id = ('printer_id' in printer && printer.printer_id) || printer.id;
  const binding = printerBindings(state.storeId)[id] as PrinterBinding | undefined;
  return printerTarget(printer, binding, bridge.bluetoothPrinterAddress);
}

/** The printers that are saved on this register only. */
export function registerReceiptPrinters(storeId: number | null = state.storeId): RegisterPrinters {
  return registerPrinters(printerBindings(storeId));
}
