import type { Member } from '../../../shared/records';
import { toast } from '../../../shell/dialogs/notices';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { repriceCart } from '../../ticket/prices/reprice-cart';
import { renderPOS } from '../../views/render-pos';
import { paintCashierMembers } from '../pending';

/** The members that the view shows, and for whom they were loaded. */
interface MemberViewData {
  storeId: number;
  userId: number;
  members: Member[];
}

let viewData: MemberViewData | null = null;
let portraits: IntersectionObserver | null = null;

/** The members view keeps its list here after each load. */
export function keepCashierMembers(data: MemberViewData): void {
  viewData = data;
}

/** The members view on screen, so that others can draw it again without a load. */
export function currentCashierMembers(): MemberViewData | undefined {
  if (!viewData || state.route !== 'pos' || state.posView !== 'members') return undefined;
  const current = viewData.storeId === Number(state.storeId) && viewData.userId === Number(state.boot?.user.id);
  return current ? viewData : undefined;
}

/** Loads portraits as they scroll into view, until the view is drawn again. */
export function keepMemberPortraits(observer: IntersectionObserver): void {
  portraits = observer;
}

export function stopCashierMemberPortraits(): void {
  portraits?.disconnect();
  portraits = null;
}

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
