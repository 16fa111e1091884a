import type { CashierProfile, PaymentMethod } from '../shared/records';
import { toast } from '../shell/dialogs/notices';
import { state } from '../shell/state';
import { pulseCashDrawer } from './pending';
import { registerReceiptPrinter } from './printer-lists';
import { bridgePrinterTarget } from './printer-target';

/** Opens the drawer for the cashier. Without the service only a printer of the app's own can; false when there is none. */
export async function openCashDrawer(): Promise<boolean> {
  const printer = registerReceiptPrinter() ?? state.cashierProfile?.printers.lobby[0];
  if (state.offlineMode.active && !(printer && bridgePrinterTarget(printer))) {
    toast('Connect a local lobby printer before opening the cash drawer offline.', 'error');
    return false;
  }
  await pulseCashDrawer(state.cashierProfile);
  toast('Cash drawer command sent.');
  return true;
}

/** Whether the outlet wants the drawer open after such a payment. */
export function shouldOpenPaymentDrawer(
  profile: CashierProfile | null | undefined,
  method: PaymentMethod | null | undefined,
): boolean {
  const { open_cash_drawer_after_cash_payment: opens, cash_drawer_payment_mode: mode } = profile?.behavior ?? {};
  return opens !== false && (mode === 'all' || method?.type === 'cash');
}
