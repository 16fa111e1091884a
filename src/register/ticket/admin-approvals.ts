import { posDirectEdit } from '../../shell/permissions';
import { page, state } from '../../shell/state';

/** Whether the signed-in user may change the register's settings now: by right, or with an admin's approval. */
export function posSettingsEditable(): boolean {
  if (posDirectEdit('settings')) return true;
  const approval = page.posSettingsApproval;
  if (!approval || state.offlineMode.active) return false;
  const { store_id, user_id, expires_time } = approval;
  return (
    Number(store_id) === Number(state.storeId) &&
    Number(user_id) === Number(state.boot?.user.id) &&
    Number(expires_time) > Date.now()
  );
}

/** Ends an admin's approval to change the register's settings. */
export function dropPosSettingsApproval(): void {
  clearTimeout(page.posSettingsApprovalTimer ?? undefined);
  page.posSettingsApproval = null;
  page.posSettingsApprovalTimer = null;
}
