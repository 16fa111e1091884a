import type { SentTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { toast } from '../../shell/dialogs/notices';
import { posDirectEdit } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { page, state } from '../../shell/state';
import { devices, offline } from '../../subsystems';
import { approvalCancelled, requestPosAdminApproval } from './admin-approvals';

/** Whether the signed-in user may change the register's settings now: by right, or with an admin's approval. */
export function posSettingsEditable(): boolean {
  if (posDirectEdit('settings')) return true;
  const approval = page.posSettingsApproval;
  if (!approval || state.offlineMode.active) return false;
  const { store_id, user_id, expires_time } = approval;
  return (
    sameId(store_id, state.storeId) &&
    sameId(user_id, state.boot?.user.id) &&
    Number(expires_time) > offline.trustedClockNow()
  );
}

/** Asks an admin for the leave to change the register's settings, which holds for a while. */
export async function unlockPosSettings(): Promise<void> {
  try {
    const approval = await requestPosAdminApproval('settings');
    dropPosSettingsApproval();
    page.posSettingsApproval = approval;
    const left = Math.max(0, Number(approval.expires_time ?? 0) - offline.trustedClockNow());
    page.posSettingsApprovalTimer = setTimeout(() => {
      dropPosSettingsApproval();
      if (state.route === 'pos' && state.posView === 'settings') void devices.renderCashierSettings();
    }, left);
    await devices.renderCashierSettings();
  } catch (failure) {
    if (!approvalCancelled(failure)) toast((failure as Error).message, 'error');
  }
}

export async function lockPosSettings(): Promise<void> {
  revokePosSettingsApproval();
  await devices.renderCashierSettings();
}

/** Gives the leave back before its time; the service forgets it too. */
export function revokePosSettingsApproval(): void {
  const approval = page.posSettingsApproval;
  dropPosSettingsApproval();
  if (!approval) return;
  api('/api/pos/admin-approval', {
    method: 'DELETE',
    headers: { 'X-POS-Admin-Approval': approval.token },
    body: JSON.stringify({ store_id: approval.store_id } satisfies SentTo<'DELETE /api/pos/admin-approval'>),
  }).catch(() => undefined);
}

/** Ends an admin's approval to change the register's settings. */
export function dropPosSettingsApproval(): void {
  clearTimeout(page.posSettingsApprovalTimer ?? undefined);
  page.posSettingsApproval = null;
  page.posSettingsApprovalTimer = null;
}
