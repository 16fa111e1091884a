import type { CashierProfile } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { noteOwner } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { cachedPosRequest, keptRead } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { applyPrintFooterSetting } from '../../shell/texts/print-footer';
import { devices } from '../../subsystems';
import { cacheKeys } from './cache-keys';
import type { KeptRead } from './kept-reads';

const READ_MS = 5000;

/** How the outlet's registers work. `keepKnown` takes what is known, however old. */
export async function readProfile(read: KeptRead, keepKnown: boolean, given?: CashierProfile): Promise<CashierProfile> {
  if (!can('pos') && !can('stores') && !can('orders', 'create')) return plainProfile();
  const key = cacheKeys.cashierProfile();
  const known = keepKnown && keptRead<CashierProfile>(key);
  return known || read(key, 'cashier-profile', { given });
}

/** For who may not see it. */
function plainProfile(): CashierProfile {
  return {
    behavior: { quick_modes: {}, auto_checkout_modes: {} },
    printers: { devices: [], lobby: [], kitchen: [], label: [] },
    print_rules: {},
  };
}

/** The register goes by this profile from now on. */
export function takeProfile(profile: CashierProfile): void {
  state.cashierProfile = devices.withUnsavedSettings(profile);
  applyPrintFooterSetting(profile);
}

/** For work outside the views, which read it with their other data. */
export function currentProfile(): Promise<CashierProfile> {
  const address = `/api/cashier-profile?store_id=${state.storeId}`;
  const options = { timeoutMs: READ_MS, backgroundRead: true };
  const read = async () => (await api<ReplyTo<'GET /api/cashier-profile'>>(address, options)).data;
  return cachedPosRequest(cacheKeys.cashierProfile(), false, read);
}

/** Some views are shown without it. Only it says where to print. */
export async function readMissingProfile(): Promise<void> {
  if (state.cashierProfile) return;
  const sameOwner = noteOwner();
  const profile = await currentProfile();
  if (sameOwner() && !state.cashierProfile) takeProfile(profile);
}
