import {
  printerBindings as cashierPrinterBindings,
  type PrinterBinding,
  type RegisterPrinters,
  registerPrinters,
} from '../shared/printing/printer-bindings';
import type { PrinterDevice } from '../shared/records';
import { androidPosHost } from '../shell/android-host';
import { state } from '../shell/state';
import { languageText, tr } from '../shell/texts/language';
import { ticket } from '../subsystems';
import { kitchenPrinterRoutes, withRow } from './printer-records';
import { bridgePrinterTarget, printerBridge } from './printer-targets';

/** What this tablet alone knows of the outlet's printers, by their ids. */
export { cashierPrinterBindings };

/** Takes the place of all that was stored: read it first. */
function saveCashierPrinterBindings(
  bindings: Readonly<Record<string, unknown>>,
  storeId: number | null = state.storeId,
): void {
  localStorage.setItem(`zavpos.printer-bindings.${storeId}`, JSON.stringify(bindings));
}

/** Keeps how this tablet reaches a printer of the outlet; nothing forgets it. */
export function bindPrinter(printerId: string, binding: PrinterBinding | null, storeId = state.storeId): void {
  const { [printerId]: _old, ...others } = cashierPrinterBindings(storeId);
  saveCashierPrinterBindings(binding ? { ...others, [printerId]: binding } : others, storeId);
}

/** The printers that are saved on this register only. */
export function registerReceiptPrinters(storeId: number | null = state.storeId): RegisterPrinters {
  return registerPrinters(cashierPrinterBindings(storeId));
}

export function saveRegisterReceiptPrinters(printers: RegisterPrinters, storeId: number | null = state.storeId): void {
  const { 'register-cashier-usb': _former, ...bindings } = cashierPrinterBindings(storeId);
  const active = printers.devices?.find(({ id }) => id === printers.activeId);
  // Earlier versions, and the receipt page beside them, look for a single USB printer.
  const former = active?.type === 'usb' && { 'register-cashier-usb': active };
  saveCashierPrinterBindings({ ...bindings, 'register-cashier-printers': printers, ...former }, storeId);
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

/** Printers added now are saved on this register only: its receipts are its own affair, or its person may do no more. */
export function registerPrinterSetup(): boolean {
  if (state.route !== 'pos') return false;
  const hasBridge = androidPosHost() || !!printerBridge();
  const forReceipts = (state.cashierPrinterDestination || 'lobby') === 'lobby';
  return !ticket.posSettingsEditable() || (hasBridge && forReceipts);
}

export interface RegisterPrinterSave {
  /** Throws when somebody else, or another outlet, is here by now. */
  saveLocal(): void;
  /** What to say then. */
  success: string;
}

/**
 * Readies a printer to be saved on this register only. While none prints the receipts it takes them, unless it was only
 * changed and works for the kitchen.
 */
export function registerPrinterSave(
  device: PrinterDevice & PrinterBinding,
  storeId: number | null,
  userId: number | undefined,
  destination?: 'lobby' | 'kitchen',
): RegisterPrinterSave {
  const { activeId, kitchenId } = registerReceiptPrinters(storeId);
  const job = destination ?? (kitchenId === device.id ? undefined : 'lobby');
  const isActive = activeId === device.id || (job === 'lobby' && !activeId);
  const isForKitchen = job === 'kitchen' || (!isActive && registerKitchenPrinter()?.id === device.id);
  return {
    saveLocal() {
      if (state.route !== 'pos' || state.storeId !== storeId || state.boot?.user.id !== userId)
        throw new Error(tr('The current outlet changed. Refresh this page and try again.'));
      const printers = registerReceiptPrinters(storeId);
      const chosen = {
        ...(job === 'kitchen' && { kitchenId: device.id }),
        ...(job === 'lobby' && { activeId: printers.activeId || device.id }),
      };
      saveRegisterReceiptPrinters(
        { ...printers, devices: withRow(printers.devices ?? [], device), ...chosen },
        storeId,
      );
    },
    success: languageText(SAVED[isForKitchen ? 'kitchen' : isActive ? 'selected' : 'spare']),
  };
}

const SAVED = {
  kitchen: {
    en: 'Saved for kitchen tickets on this POS.',
    id: 'Tersimpan untuk tiket dapur di POS ini.',
    'zh-CN': '已保存为本机厨房打印机。',
  },
  selected: {
    en: 'Saved. This printer is active for cashier receipts on this POS.',
    id: 'Tersimpan. Printer ini aktif untuk struk kasir di POS ini.',
    'zh-CN': '已保存并设为本机收银小票打印机。',
  },
  spare: {
    en: 'Printer saved. Choose Use for receipts in printer settings to make it active.',
    id: 'Printer tersimpan. Pilih Gunakan untuk struk di pengaturan printer untuk mengaktifkannya.',
    'zh-CN': '打印机已保存。在打印机设置中选择用于小票以启用。',
  },
};

export function registerPrinterDescription(): string {
  return languageText({
    en: 'This printer is saved for cashier receipts on this POS.',
    id: 'Printer ini disimpan untuk struk kasir di POS ini.',
    'zh-CN': '此打印机保存在本机，用于打印收银小票。',
  });
}

export function registerPrinterAppRequired(): string {
  return androidPosHost()
    ? languageText({
        en: 'Update the Kuvo POS Android app, then try connecting the printer again.',
        id: 'Perbarui aplikasi Kuvo POS Android, lalu coba hubungkan kembali printer.',
        'zh-CN': '请更新 Kuvo POS 安卓应用，然后重新连接打印机。',
      })
    : languageText({
        en: 'Open the Kuvo POS Android app on this register to connect the printer.',
        id: 'Buka aplikasi Kuvo POS Android di perangkat ini untuk menghubungkan printer.',
        'zh-CN': '请在本机打开 Kuvo POS 安卓应用以连接打印机。',
      });
}
