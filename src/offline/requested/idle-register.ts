/*
 * Tells from the page and the shared state whether the register is free at this moment. It only
 * reads, so whoever awaits something afterwards has to ask again.
 */
import { isDialogOpen, isPaymentOpen } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';

/** Nobody works at the register, and it is busy with nothing itself. */
export function registerIsIdle(): boolean {
  // A hidden page is never idle, even with nothing open.
  return document.visibilityState === 'visible' && !sells() && !worksInBackground() && !waitsForSomebody();
}

/**
 * An opened bill counts as selling even with an empty cart, and so does a single cart line without
 * a bill.
 */
function sells(): boolean {
  const { posView, checkoutOpening, submittingOrder, editingOrderId, cart } = state;
  const { cashierTableOrder, cashierTableEdit, cashierTableOperations } = state;
  const onBill = editingOrderId || cashierTableOrder || cashierTableEdit || cashierTableOperations;
  return posView === 'pay' || isPaymentOpen() || !!checkoutOpening || !!submittingOrder || !!onBill || cart.length > 0;
}

function worksInBackground(): boolean {
  const { checkoutReplay, syncing, syncPromise, localPreparePromise, localCatchup, pullingLan } = state.offlineMode;
  const copies = localPreparePromise || localCatchup || pullingLan;
  return state.posPendingWrites > 0 || !!state.posRefreshing || !!(checkoutReplay || syncing || syncPromise || copies);
}

function waitsForSomebody(): boolean {
  return isDialogOpen() || !!$('#pos-lock-screen, #pos-bridge-modal-root');
}
