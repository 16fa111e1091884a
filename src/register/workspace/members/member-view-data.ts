import type { Member } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';

/** The members that the view shows, and for whom they were loaded. */
export interface MemberViewData {
  storeId: number;
  userId: number;
  members: Member[];
}

let viewData: MemberViewData | null = null;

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

/** A member that the register has loaded. */
export function knownMember(id: number): Member | undefined {
  const isIt = (member: Member) => sameId(member.id, id);
  return currentCashierMembers()?.members.find(isIt) ?? state.posData?.members?.find(isIt);
}
