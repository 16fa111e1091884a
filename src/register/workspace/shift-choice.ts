/*
 * Keeps the chosen shift view and past shift in the shared state and redraws the register;
 * choosing the view already shown does nothing.
 */
import { state } from '../../shell/state';
import { renderPOS } from '../views/render-pos';

/** Shows the running shift, or the past ones. */
export async function showShiftView(view: string): Promise<void> {
  if (view === state.cashierShiftView) return;
  // Any name but 'history' leads to the running shift.
  state.cashierShiftView = view === 'history' ? 'history' : 'current';
  await renderPOS();
}

export function showPastShift(id: string): Promise<unknown> {
  state.cashierSelectedShiftId = id;
  return renderPOS();
}
