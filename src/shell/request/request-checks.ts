import { offline, ticket } from '../../subsystems';
import { requireOnlineAccountChange } from '../account/account-checks';
import { posDirectEdit } from '../permissions';
import { posSettingsText } from '../texts/register-texts';
import type { ApiRequest } from './api-request';
import { dropPosCatalogCache } from './catalog-cache';

/** The first stage: fails for what may not be sent now, and gets the leave that some registers need. */
export async function refuse(request: ApiRequest): Promise<void> {
  const { url, method, options, accountChange } = request;
  globalThis.KuvoServiceMaintenance?.assertAvailable();
  if (method === 'GET' && options.signal?.aborted) throw requestCancelled();
  request.cashierProof = await offline.prepareZazaVevoRequest(method, url);
  if (accountChange) {
    dropPosCatalogCache();
    await requireOnlineAccountChange(accountChange, { url, body: options.body });
  }
  if (needsApproval(request) && !ticket.posSettingsEditable())
    throw Object.assign(new Error(posSettingsText()), { code: 'ADMIN_APPROVAL_REQUIRED' });
}

/** Whether an admin has to approve this change of the register's settings. */
export function needsApproval({ settingsWrite }: ApiRequest): boolean {
  return settingsWrite && !posDirectEdit('settings');
}

export function requestCancelled(): Error {
  return new DOMException('Request cancelled', 'AbortError');
}
