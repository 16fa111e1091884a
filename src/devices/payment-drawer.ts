import type { CashierProfile, PaymentMethod } from '../shared/records';

/** Whether the outlet wants the drawer open after such a payment. */
export function shouldOpenPaymentDrawer(
  profile: CashierProfile | null | undefined,
  method: PaymentMethod | null | undefined,
): boolean {
  const { open_cash_drawer_after_cash_payment: opens, cash_drawer_payment_mode: mode } = profile?.behavior ?? {};
  return opens !== false && (mode === 'all' || method?.type === 'cash');
}
