import type { Order } from '../../../shared/records';
import { noteOwner, noteVisit } from '../../../shell/late-replies';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { cancellationHasPayment } from '../../ticket/placed-order-rules';

/** One cancellation, from its dialog to the kitchen's ticket. */
export interface CancellationFlow {
  /** As it was shown. */
  order: Order;
  isPaid: boolean;
  isAdmin: boolean;
  /** The register goes back to its main view while the service cancels. */
  returnsToRegister: boolean;
  /** The outlet and the person are the same. */
  isCurrent(): boolean;
  /** And so is the view. */
  isInView(): boolean;
  /** And the dialog is still there. */
  isOpen(): boolean;
}

export function beginCancellation(order: Order, form: () => HTMLFormElement | null): CancellationFlow {
  const isCurrent = noteOwner();
  const sameVisit = noteVisit(null);
  const isInView = () => isCurrent() && sameVisit();
  return {
    order,
    isPaid: cancellationHasPayment(order),
    isAdmin: state.boot?.user.role === 'admin_store',
    returnsToRegister: state.route === 'pos',
    isCurrent,
    isInView,
    isOpen: () => isInView() && !!form()?.isConnected,
  };
}

/** Who has to agree to the cancellation of an unpaid order on a register with its own database; null elsewhere. */
export function localApproval({ isPaid, isAdmin }: CancellationFlow): 'admin' | 'cashier' | null {
  if (isPaid || !offline.localFirstEnabled()) return null;
  return isAdmin ? 'admin' : 'cashier';
}
