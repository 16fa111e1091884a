/*
 * Changes the printers that belong to this register: which one prints receipts, which is lent to
 * the kitchen, and which are gone. Each change reads the whole saved record, builds a changed copy
 * and hands it to one shared step that saves, tells and redraws. The test print leaves the record
 * as it is and goes to the printer directly. An id that the record doesn't hold changes nothing
 * when a printer is chosen or tested.
 */
import type { PrinterBinding, RegisterPrinters } from '../../shared/printing/printer-bindings';
import type { PrinterDevice } from '../../shared/records';
import { toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { languageText } from '../../shell/texts/language';
import { registerPrinterAppRequired, registerReceiptPrinters, saveRegisterReceiptPrinters } from '../printer-bindings';
import { kitchenPrinterRoutes } from '../printer-records';
import { bridgePrinterTarget } from '../printer-targets';
import type { Rerender } from './printer-destination';
import { printTestTicket } from './test-ticket';

export function registerOnlyPrinter(id: string): (PrinterDevice & PrinterBinding) | undefined {
  return registerReceiptPrinters().devices?.find(device => device.id === id);
}

/**
 * The record is saved before the redraw, so what reads it while drawing finds the new choice. A
 * message is shown only where the caller gives one.
 */
async function keep(printers: RegisterPrinters, rerender: Rerender, message?: string): Promise<void> {
  saveRegisterReceiptPrinters(printers);
  if (message) toast(message);
  await rerender(false);
}

export async function useForReceipts(id: string, rerender: Rerender): Promise<void> {
  if (registerOnlyPrinter(id))
    await keep({ ...registerReceiptPrinters(), activeId: id }, rerender, languageText(CHANGED));
}

/** Lends the printer to the kitchen, or takes it back. The outlet's own kitchen plans come first. */
export async function useForKitchen(id: string, rerender: Rerender): Promise<void> {
  // Lending belongs to the POS route and needs a loaded cashier profile, as the outlet's kitchen
  // routes are read from it below.
  if (state.route !== 'pos' || !state.cashierProfile || !registerOnlyPrinter(id)) return;
  const printers = registerReceiptPrinters();
  // Taking back is checked first, so it works even when the outlet has kitchen routes by now;
  // those only stop a new loan.
  if (printers.kitchenId === id) await keep({ ...printers, kitchenId: null }, rerender);
  else if (!kitchenPrinterRoutes(state.cashierProfile).length) await keep({ ...printers, kitchenId: id }, rerender);
}

export async function testRegisterPrinter(id: string): Promise<void> {
  const device = registerOnlyPrinter(id);
  if (!device) return;
  const target = bridgePrinterTarget(device);
  if (!target) throw new Error(registerPrinterAppRequired());
  toast(await printTestTicket(target, ['PRINTER TEST', device.name], !!device.sound_after_print));
}

export async function removeRegisterPrinter(id: string, rerender: Rerender): Promise<void> {
  if (!confirm(languageText(REMOVE))) return;
  const { devices = [], activeId, kitchenId, ...rest } = registerReceiptPrinters();
  const others = devices.filter(device => device.id !== id);
  // Clears a role only if the removed printer held it. With activeId 'a' and kitchenId 'b',
  // removing 'a' gives null and 'b'; a role that was never set becomes null too.
  const without = (chosen: string | null | undefined) => (chosen === id ? null : (chosen ?? null));
  await keep({ ...rest, devices: others, activeId: without(activeId), kitchenId: without(kitchenId) }, rerender);
}

const CHANGED = {
  en: 'Receipt printer changed on this POS.',
  id: 'Printer struk di POS ini telah diganti.',
  'zh-CN': '已更改本机小票打印机。',
};
const REMOVE = {
  en: 'Remove this printer from this register?',
  id: 'Hapus printer ini dari POS ini?',
  'zh-CN': '从本机移除此打印机？',
};
