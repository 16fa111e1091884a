import { moneyText } from '../../../shared/screen/fields';
import { rupiahIn } from '../../../shared/screen/rupiah-keys';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { renderPOS } from '../../views/render-pos';

/** Shows the running shift, or the past ones. */
export async function showShiftView(view: string): Promise<void> {
  if (view === state.cashierShiftView) return;
  state.cashierShiftView = view === 'history' ? 'history' : 'current';
  await renderPOS();
}

/** Whoever opens the view another time looks for the running shift, or has to begin one. */
export function leavePastShifts(): void {
  state.cashierShiftView = 'current';
}

export function showPastShift(id: string): Promise<unknown> {
  state.cashierSelectedShiftId = id;
  return renderPOS();
}

/** The keys beside the amount with which a shift opens. */
export function typeOpeningCashDigit(digit: string): void {
  changeOpeningCash(cash => (cash === '0' ? digit : cash + digit));
}

export function deleteOpeningCashDigit(): void {
  changeOpeningCash(cash => cash.slice(0, -1));
}

export function clearOpeningCash(): void {
  changeOpeningCash(() => '0');
}

function changeOpeningCash(change: (cash: string) => string): void {
  const field = $<HTMLInputElement>('#cashier-opening-cash');
  if (field) field.value = moneyText(Number(change(String(Number(rupiahIn(field.value))))) || 0);
}

/** The past shift that is on the screen. */
export function rememberChosenShift(id: number | null): void {
  state.cashierSelectedShiftId = id;
}
