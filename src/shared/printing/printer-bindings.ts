import type { PrinterTarget } from '../../bridge/bridge-records';
import type { PrinterDevice } from '../records';

/** How this tablet reaches a printer. The app names the ids in one way, printer records in the other. */
export interface PrinterBinding {
  address?: string;
  deviceId?: string | number;
  device_id?: string | number;
  vendorId?: number | null;
  vendor_id?: number | null;
  productId?: number | null;
  product_id?: number | null;
}

export type BoundPrinter = Partial<PrinterDevice> & Omit<PrinterBinding, 'device_id'>;

/** Printers that only this register knows. */
export interface RegisterPrinters {
  devices?: (PrinterDevice & PrinterBinding)[];
  /** Prints receipts. */
  activeId?: string | null;
  /** Prints for the kitchen of an outlet without kitchen plans. */
  kitchenId?: string | null;
}

/** By printer id, and under two names of their own the register's printers. */
type Bindings = Readonly<Record<string, unknown>>;

const REGISTER_PRINTERS = 'register-cashier-printers';
/** Where a single receipt printer stood before there could be several. */
const FORMER_PRINTER = 'register-cashier-usb';

/** What this tablet has stored about an outlet's printers. */
export function printerBindings(storeId: number | null | undefined): Bindings {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(`zavpos.printer-bindings.${storeId}`) ?? '{}');
    if (stored && typeof stored === 'object') return stored as Bindings;
  } catch {}
  return {};
}

export function registerPrinters(bindings: Bindings): RegisterPrinters {
  const printers = bindings[REGISTER_PRINTERS] as RegisterPrinters | undefined;
  if (Array.isArray(printers?.devices)) return printers;
  const former = bindings[FORMER_PRINTER] as PrinterDevice | undefined;
  if (former?.type !== 'usb') return { activeId: null, devices: [] };
  return { activeId: FORMER_PRINTER, devices: [{ ...former, id: FORMER_PRINTER }] };
}

/** The printer as the app addresses it; null when something is missing. */
export function printerTarget(
  printer: BoundPrinter,
  binding: PrinterBinding | undefined,
  bluetoothAddress: (record: PrinterBinding) => string,
): PrinterTarget | null {
  switch (printer.type) {
    case 'builtin':
      return { transport: 'builtin', deviceId: 'sunmi:internal' };
    case 'lan':
      return { transport: 'tcp', host: printer.host ?? '', port: Number(printer.port) || 9100 };
    case 'usb':
      return usbTarget({ ...(printer as PrinterBinding), ...binding });
    case 'bluetooth': {
      const address = bluetoothAddress(binding ?? {}) || bluetoothAddress(printer as PrinterBinding);
      return address ? { transport: 'bluetooth', address } : null;
    }
    default:
      return null;
  }
}

/** Android gives a printer another id each time it is plugged in; its maker's numbers stay. */
function usbTarget(printer: PrinterBinding): PrinterTarget | null {
  const id = String(printer.deviceId ?? printer.device_id ?? '').trim();
  const vendorId = printer.vendorId ?? printer.vendor_id;
  const productId = printer.productId ?? printer.product_id;
  const model = { ...(vendorId != null && { vendorId }), ...(productId != null && { productId }) };
  if (id) return { transport: 'usb', deviceId: Number.isFinite(Number(id)) ? Number(id) : id, ...model };
  const isKnown = [vendorId, productId].every(
    number => number != null && Number.isInteger(Number(number)) && Number(number) >= 0,
  );
  return isKnown ? { transport: 'usb', vendorId: Number(vendorId), productId: Number(productId) } : null;
}
