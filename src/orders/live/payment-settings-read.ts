/*
 * Fetches the cashier options of the current outlet and hands them to
 * rememberPaymentMethodSettings, unless a newer read or a change of outlet has overtaken the
 * reply.
 */
import type { ReplyTo } from '../../shared/requests/service';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { page, state } from '../../shell/state';
import { rememberPaymentMethodSettings } from './payment-settings';

const GIVE_UP_AFTER_MS = 5000;

/** Learns how the outlet is paid and sells now. */
export async function refreshPaymentMethodSettings(): Promise<void> {
  const { storeId } = state;
  if (!state.boot || !storeId || state.offlineMode.active || !can('orders', 'create')) return;
  const read = ++page.paymentSettingsSyncRevision;
  const address = `/api/cashier-options?store_id=${storeId}`;
  const { data } = await api<ReplyTo<'GET /api/cashier-options'>>(address, { timeoutMs: GIVE_UP_AFTER_MS });
  // With two reads under way, the first holds 1 while the counter says 2, so its reply is dropped
  // even if it arrives last.
  if (read !== page.paymentSettingsSyncRevision || state.storeId !== storeId) return;
  await rememberPaymentMethodSettings(data.paymentMethods, data.salesSettings, storeId);
}
