import type { POSBridge } from '../../bridge/android/pos-bridge';
import type { PrinterTarget } from '../../bridge/bridge-records';
import {
  type PrinterBinding,
  printerBindings,
  printerTarget,
  registerPrinters,
} from '../../shared/printing/printer-bindings';
import type { PrinterDevice } from '../../shared/records';
import type { ReceiptData } from '../document/receipt-data';

/** Documents that every register prints on its own receipt printer, if it has one. */
const CASHIER_DOCUMENTS = ['bill', 'receipt', 'checker', 'finance'];
const CONNECTED = ['usb', 'lan', 'bluetooth'];

/** The bridge to print with: the register's own, when this page sits within it. */
export function nativePrinterBridge(): POSBridge | undefined {
  try {
    const outer = parent === window ? undefined : (parent as Window & typeof globalThis).POSBridge;
    if (outer?.printerAvailable) return outer;
  } catch {
    // The page around this one belongs to somebody else.
  }
  return globalThis.POSBridge?.printerAvailable ? globalThis.POSBridge : undefined;
}

/** Puts this register's own printer in the place of the outlet's. */
export function withRegisterReceiptPrinter(data: ReceiptData, forKitchen: boolean): ReceiptData {
  const { document, profile, store } = data;
  if (forKitchen && (document.type !== 'kitchen' || profile?.printer_route))
    throw new Error('Kitchen printer settings changed. Open the order and choose its current printer.');
  const bridge = nativePrinterBridge();
  if (!forKitchen && (!bridge || !CASHIER_DOCUMENTS.includes(document.type ?? 'receipt'))) return data;

  const { activeId, kitchenId, devices = [] } = registerPrinters(printerBindings(store?.id));
  const printer = devices.find(({ id }) => id === (forKitchen ? kitchenId : activeId));
  if (!bridge || !printer || !CONNECTED.includes(printer.type)) {
    if (forKitchen) throw new Error('Select a kitchen printer in the POS printer settings.');
    return data;
  }
  const { paper_width, sound_after_print = false } = printer;
  return {
    ...data,
    profile: {
      ...profile,
      printer_device: printer,
      layout: { ...profile?.layout, ...(paper_width && { paper_width }) },
      printer: { ...profile?.printer, mode: 'system', ...(forKitchen && { copies: 1, sound_after_print }) },
    },
  };
}

/** Where the app shall print the document; nothing when the system's dialog or the service has to do it. */
export function resolveNativePrinter({ document, profile, store }: ReceiptData): PrinterTarget | undefined {
  const device = profile?.printer_device ?? lanPrinter(profile?.printer);
  if (!device || (document.type === 'label' && device.printer_language === 'system')) return undefined;
  const bridge = nativePrinterBridge();
  if (!bridge) {
    const needsApp = ['builtin', 'bluetooth', 'usb'].includes(device.type ?? '');
    if (needsApp && /\b(Kuvo|Nalvo)POSBridge\//i.test(navigator.userAgent))
      throw new Error('Update this POS APK and connect the printer in printer settings.');
    return undefined;
  }
  const { printer_id, id = '' } = device as PrinterDevice & { printer_id?: string };
  const binding = printerBindings(store?.id)[printer_id || id] as PrinterBinding | undefined;
  const target = printerTarget(device, binding, bridge.bluetoothPrinterAddress);
  if (target) return target;
  if (device.type === 'bluetooth')
    throw new Error('Choose a Bluetooth device for this printer in POS printer settings.');
  // The app says best what is wrong with a USB printer that it can't tell from others.
  return device.type === 'usb' ? { transport: 'usb' } : undefined;
}

function lanPrinter(
  printer: { mode?: string; host?: string; port?: number } | undefined,
): Partial<PrinterDevice> | undefined {
  if (printer?.mode !== 'lan') return undefined;
  return { type: 'lan', host: printer.host ?? '', port: printer.port ?? 9100 };
}
