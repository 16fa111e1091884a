import { toast } from '../../../shell/dialogs/notices';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { repriceCart } from '../../ticket/prices/reprice-cart';
import { renderPOS } from '../../views/render-pos';
import { currentCashierMembers } from './member-view-data';
import { paintCashierMembers } from './render-members';

/** After a change to a member: shows the member as the service has it now, and prices the ticket accordingly. */
export async function refreshMemberActions(memberId: number | string): Promise<void> {
  beginCacheGeneration();
  state.cashierSelectedMemberId = Number(memberId);
  await renderPOS(true);
  repriceCart();
}

/** Looks for the ticket's member; the view that was open comes back with the choice. */
export function openMemberPicker(): void {
  state.memberPickerReturn = state.posView === 'members' ? 'catalog' : state.posView || 'catalog';
  location.hash = 'pos/members';
}

/** Selects a member, for the ticket when it waits for one. */
export async function chooseMember(id: number): Promise<void> {
  state.cashierSelectedMemberId = id;
  const view = state.memberPickerReturn;
  if (view) {
    state.memberPickerReturn = null;
    state.cartMeta.member_id = String(id);
    repriceCart();
    location.hash = `pos/${view}`;
    toast('Member attached to the current order.');
    return;
  }
  const members = currentCashierMembers();
  if (members) paintCashierMembers(members);
  else await renderPOS();
}
