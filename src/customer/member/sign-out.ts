/*
 * Signs the member out at the service first, then clears what the page holds of them and reads the
 * menu again as a guest.
 */
import { tr } from '../frame/language';
import { closeModal } from '../frame/menu-dialog';
import { refreshMenuSession } from '../frame/menu-reading';
import { request } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { toast } from '../frame/notices';
import { storePath } from '../frame/visit';
import { updateMemberUi } from '../parts';

export async function signOutMembership(): Promise<void> {
  // If this rejects, nothing below runs and the page keeps its member.
  await request(storePath('/members/logout'), { method: 'POST', body: '{}' });
  forgetMember();
  updateMemberUi();
  closeModal();
  await refreshMenuSession();
  toast(tr('Signed out. You can continue as guest.'));
}

/** Whoever comes next on this phone sees nothing of the member. */
export function forgetMember(): void {
  Object.assign(state, { deliveryLocationDraft: null, checkoutDraft: null, member: null });
  // Before the menu has been read there is no data to clear.
  if (state.data) Object.assign(state.data, { member: null, member_card: null, member_cards: [] });
}
