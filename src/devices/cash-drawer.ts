import type { DrawerPulse, DrawerResult, PrinterTarget } from '../bridge/bridge-records';
import type { CashierProfile, PaymentMethod } from '../shared/records';
import type { ReplyTo, SentTo } from '../shared/requests/service';
import { toast } from '../shell/dialogs/notices';
import { api } from '../shell/request/request';
import { state } from '../shell/state';
import { tr } from '../shell/texts/language';
import { cashierManualHardwareConnections } from './manual-hardware-records';
import { registerReceiptPrinter } from './printer-bindings';
import { bridgePrinterTarget, cashierPeripheralTarget, printerBridge } from './printer-targets';

/** Opens the drawer for the cashier. Without the service only the app itself can; false when it can't either. */
export async function openCashDrawer(): Promise<boolean> {
  const profile = state.cashierProfile;
  if (state.offlineMode.active && !drawerTarget(profile)) {
    toast('Connect a local lobby printer before opening the cash drawer offline.', 'error');
    return false;
  }
  await pulseCashDrawer(profile);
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

export function cashDrawerOptions(
  profile: CashierProfile | null | undefined,
): Required<Pick<DrawerPulse, 'pin' | 'pulseMs'>> {
  const { cash_drawer_pin, cash_drawer_pulse_ms } = profile?.behavior ?? {};
  const pulseMs = ([50, 100, 200] as const).find(length => length === cash_drawer_pulse_ms) ?? 50;
  return { pin: cash_drawer_pin === 5 ? 5 : 2, pulseMs };
}

/**
 * Opens the drawer through the first way that there is, and through no other: a second pulse could come when somebody
 * has just closed it. An `optional` one does without a drawer.
 */
export async function pulseCashDrawer(
  profile: CashierProfile | null = state.cashierProfile,
  { optional = false }: { optional?: boolean } = {},
): Promise<DrawerResult & { skipped?: boolean }> {
  const device = drawerTarget(profile);
  if (device) return moved(await printerBridge()!.openCashDrawer({ device, ...cashDrawerOptions(profile) }));
  const hasPlans = !!profile?.printers?.lobby?.length;
  if (optional && (!hasPlans || printerBridge() || state.offlineMode.active)) return { skipped: true };
  const body = JSON.stringify({ store_id: state.storeId } satisfies SentTo<'POST /api/cashier-profile/cash-drawer'>);
  type Reply = ReplyTo<'POST /api/cashier-profile/cash-drawer'> | undefined;
  const reply = await api<Reply>('/api/cashier-profile/cash-drawer', { method: 'POST', body });
  return moved(reply?.data);
}

/** A controller of its own, else the printer that the drawer hangs on. */
function drawerTarget(profile: CashierProfile | null): PrinterTarget | null {
  if (!printerBridge()) return null;
  const controller = cashierManualHardwareConnections().find(({ role }) => role === 'drawer');
  const printers = [registerReceiptPrinter(), ...(profile?.printers?.lobby ?? [])];
  return (
    (controller && cashierPeripheralTarget(controller)) ||
    printers.map(printer => bridgePrinterTarget(printer)).find(target => target) ||
    null
  );
}

/** An answer can also say that nothing has moved. */
function moved(result: DrawerResult = {}): DrawerResult {
  if (result?.pulsed !== false) return result;
  const message = result.reason || tr('The drawer pulse was not sent.');
  throw Object.assign(new Error(message), { code: 'DRAWER_NOT_PULSED', details: result });
}
