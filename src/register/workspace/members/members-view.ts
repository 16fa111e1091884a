import type { CartMeta, Order } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { noteOwner } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { priceAtService } from '../../checkout/adjustments/price-at-service';
import { changeBillHead } from '../../ticket/bill-head';
import { newestCopy } from '../../ticket/open-bill';
import { paintCartPanel } from '../../ticket/panel/ticket-panel';
import { requestCartPreview } from '../../ticket/prices/cart-preview';
import { repriceCart } from '../../ticket/prices/reprice-cart';
import { extendedOrder, refuseWhileSending } from '../../ticket/ticket-state';
import { renderPOS } from '../../views/render-pos';
import { showRefusal } from '../bill/current-bill';
import { currentCashierMembers } from './member-view-data';
import { paintCashierMembers } from './render-members';

/** After a change to a member: shows the member as the service has it now, and prices the ticket accordingly. */
export async function refreshMemberActions(memberId: number | string): Promise<void> {
  beginCacheGeneration();
  state.cashierSelectedMemberId = Number(memberId);
  // Somebody may have gone on to the office while the service answered, and the register reads them when it opens.
  if (state.route !== 'pos') return;
  await renderPOS(true);
  repriceCart();
}

/** Looks for the ticket's member; the view that was open comes back with the choice. */
export function openMemberPicker(): void {
  if (refuseWhileSending()) return;
  state.memberPickerReturn = state.posView === 'members' ? 'catalog' : state.posView || 'catalog';
  location.hash = 'pos/members';
}

/** Another view opens: whoever looks at a member after that doesn't mean the ticket. */
export function endMemberPicking(): void {
  if (state.posView !== 'members') state.memberPickerReturn = null;
}

/** Selects a member, for the ticket when it waits for one. */
export async function chooseMember(id: number): Promise<void> {
  const view = state.memberPickerReturn;
  if (view) {
    if (!giveToTicket(id)) return;
    state.memberPickerReturn = null;
    location.hash = `pos/${view}`;
    return;
  }
  state.cashierSelectedMemberId = id;
  const members = currentCashierMembers();
  if (members) paintCashierMembers(members);
  else await renderPOS();
}

/** Whom a bill has got on this ticket: the next choice takes their place. */
let given: { ticket: CartMeta; members: number[] } | undefined;

/** Others can't choose a member in the payment either. */
const mayChangeBills = (): boolean => can('orders', 'update');

/** Why a bill's member stays as it is; nothing when it may be another one. */
function whyMemberStays(bill: Order | null, given: number[]): string | undefined {
  if (Number(bill?.paid_total) > 0) return tr('This bill is paid in part. Its member stays as it is.');
  if (!bill?.member_id || given.includes(Number(bill.member_id))) return undefined;
  return tr(
    mayChangeBills()
      ? 'This bill has a member already. You can change it in the payment.'
      : 'This bill has a member already.',
  );
}

/** False while the ticket is being sent. */
function giveToTicket(id: number): boolean {
  if (refuseWhileSending()) return false;
  const bill = extendedOrder();
  const { cartMeta: ticket } = state;
  const members = given?.ticket === ticket ? given.members : [];
  const why = whyMemberStays(bill, members);
  if (why && !sameId(bill?.member_id, id)) {
    toast(why, 'notice');
    return true;
  }
  state.cashierSelectedMemberId = id;
  ticket.member_id = String(id);
  repriceCart();
  if (bill && !why) {
    given = { ticket, members: [...members, id] };
    void giveToBill(bill, id, given.members);
  } else toast('Member attached to the current order.');
  return true;
}

/** Its guests may pay without ordering anything more. */
async function giveToBill(bill: Order, member_id: number, given: number[]): Promise<void> {
  const { cartMeta } = state;
  const showPrices = () => {
    if (state.cartMeta !== cartMeta) return;
    repriceCart();
    paintCartPanel();
    void requestCartPreview();
  };
  const price = async (newest: Order) => {
    // One of its guests may have become its member by phone.
    const why = whyMemberStays(newest, given);
    if (why) throw new Error(why);
    return priceAtService(newest, { action: 'member', member_id }, noteOwner()).catch((failure: Error) => {
      // Its next items bring a member only to a bill that has none.
      if (isRefusal(failure) || newest.member_id) throw failure;
      return undefined;
    });
  };
  try {
    // Whoever orders on a bill without a member becomes its member, also where nobody can change the bill itself now.
    const isGiven = mayChangeBills() && !!(await changeBillHead(bill, price));
    // What was typed in the payment for the former one goes with them.
    if (isGiven) globalThis.NalvoCheckoutTender?.clearDraft(bill);
    showPrices();
    if (isGiven) toast('Member attached to the current order.');
    else
      toast(
        tr(
          mayChangeBills()
            ? 'The member joins the bill with its next items. Without any, choose the member in the payment.'
            : 'The member joins the bill with its next items.',
        ),
        'notice',
      );
  } catch (failure) {
    cartMeta.member_id = String(newestCopy(bill).member_id ?? '');
    showPrices();
    await showRefusal(failure, bill);
  }
}
