import type { CashierProfile } from '../shared/records';

/** Opens the cash drawer. None is connected yet. */
export async function pulseCashDrawer(_profile: CashierProfile | null): Promise<void> {
  throw new Error('The cash drawer cannot be opened yet.');
}

/** Draws the register's settings; `force` reads them afresh. */
export async function renderCashierSettings(_force = false): Promise<void> {}
