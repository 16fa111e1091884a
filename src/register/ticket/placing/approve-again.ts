/*
 * Gets fresh approvals for a ticket's own prices after a failure whose code begins with
 * ADMIN_APPROVAL. The caller learns at once whether the failure is handled here, while the lines
 * are then approved one after another in the background. Each new token is written into its line
 * in state.cart.
 */
import { hasOwnPrice } from '../../../shared/prices/line-choices';
import type { CartLine } from '../../../shared/records';
import { namedToast, toast } from '../../../shell/dialogs/notices';
import type { ApiError } from '../../../shell/request/api-error';
import { state } from '../../../shell/state';
import { trAbout } from '../../../shell/texts/language';
import { approvalCancelled, authorizePosLinePrice } from '../../approvals/admin-approvals';
import { dropCartPreview } from '../prices/cart-preview';

/**
 * When the leave for a price has run out before its ticket was placed, an admin is asked again. The ticket goes out with the
 * next press. False for any other failure.
 */
export function asksToApproveAgain(failure: unknown): boolean {
  if (approvalCancelled(failure) || !(failure as Partial<ApiError>).code?.startsWith('ADMIN_APPROVAL')) return false;
  const lines = state.cart.filter(line => hasOwnPrice(line) && line.priceApprovalToken);
  if (!lines.length) return false;
  // Not awaited, so the caller has its answer before any admin is asked. Failures are caught
  // inside.
  void approveInTurn(lines);
  return true;
}

async function approveInTurn(lines: CartLine[]): Promise<void> {
  const { cart } = state;
  try {
    for (const line of lines) {
      namedToast(
        trAbout(line.name, 'The approval of this price has run out. An admin has to approve it again: {x}'),
        'error',
      );
      const approval = await authorizePosLinePrice(line, line.priceOverride!);
      // The ticket may have changed during the wait. A replaced cart, a removed line or a running
      // submission ends the whole round, and this token is not written.
      if (state.cart !== cart || !cart.includes(line) || state.submittingOrder) return;
      if (approval) line.priceApprovalToken = approval.token;
      dropCartPreview();
    }
    namedToast(trAbout(lines.map(({ name }) => name).join(', '), 'Price approved. Press Order again: {x}'));
  } catch (failure) {
    if (!approvalCancelled(failure)) toast((failure as Error).message, 'error');
  }
}
