import { noteVisit } from '../../../shell/late-replies';
import { state } from '../../../shell/state';
import { currentProfile } from '../../data/cashier-profile';

/** Asks how to print the report that is on the screen. */
export async function printCashierShift(): Promise<void> {
  const { storeId } = state;
  if (!state.cashierShiftPrintSnapshot) return;
  const sameVisit = noteVisit(null);
  const profile = state.offlineMode.active ? state.cashierProfile! : await currentProfile();
  // Its totals may be newer by now: others go on selling.
  if (state.cashierShiftPrintSnapshot && state.storeId === storeId && sameVisit())
    await globalThis.NalvoPosOperations?.printShift(profile);
}
