import type { CashierProfile, PrinterDevice, PrintPlan } from '../shared/records';
import { state } from '../shell/state';
import { bridgePrinterTarget, registerReceiptPrinters } from './printer-target';

/** The outlet's printers. A missing list is made in the profile, so that what is added to it gets saved. */
export function printerDevices({ printers }: CashierProfile): PrinterDevice[] {
  printers.devices ??= [];
  return printers.devices;
}

/** Those that are more than the system's print dialog. */
export function physicalPrinterDevices(profile: CashierProfile): PrinterDevice[] {
  return printerDevices(profile).filter(({ type }) => type !== 'system');
}

/** The outlet's kitchen print plans, the service's own among them. */
export function kitchenPrinterRoutes(profile: CashierProfile | null | undefined): PrintPlan[] {
  const { kitchen = [], kitchen_option_routes = [] } = profile?.printers ?? {};
  return [...kitchen, ...kitchen_option_routes];
}

/** The printer that this register uses for receipts. */
export function registerReceiptPrinter(storeId: number | null = state.storeId): PrinterDevice | undefined {
  const { activeId, devices = [] } = registerReceiptPrinters(storeId);
  return devices.find(({ id }) => id === activeId);
}

/** This register's own kitchen printer, which serves outlets without kitchen plans. */
export function registerKitchenPrinter(profile = state.cashierProfile): PrinterDevice | undefined {
  if (state.route !== 'pos' || !profile || kitchenPrinterRoutes(profile).length) return undefined;
  const { kitchenId, devices = [] } = registerReceiptPrinters();
  const printer = kitchenId ? devices.find(({ id }) => id === kitchenId) : undefined;
  return printer && bridgePrinterTarget(printer) ? printer : undefined;
}
