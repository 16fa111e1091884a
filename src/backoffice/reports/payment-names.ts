import type { PaymentMethod } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { api } from '../../shell/request/request';
import { cachedPosRequest, keptRead } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { trName } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';

export async function readPaymentMethods(): Promise<PaymentMethod[]> {
  const { data } = await api<ReplyTo<'GET /api/cashier-options'>>(`/api/cashier-options?store_id=${state.storeId}`);
  const { paymentMethods } = data;
  return (Array.isArray(paymentMethods) ? paymentMethods : paymentMethods?.methods) ?? [];
}

const cacheKey = () => `payment-methods:${state.storeId}`;

/** Reports tell payment methods by their keys. What the outlet calls them is read beside the figures, which do without. */
export async function withMethodNames<Report>(report: Promise<Report>): Promise<Report> {
  const names = cachedPosRequest(cacheKey(), false, readPaymentMethods, Number.POSITIVE_INFINITY).catch(() => {});
  return (await Promise.all([report, names]))[0];
}

/** What the outlet calls a payment method, as far as that is known here. */
export function methodName(key: string): string {
  const methods = state.posData?.paymentMethods?.methods ?? keptRead<PaymentMethod[]>(cacheKey());
  const known = methods?.find(method => method.key === key);
  return known ? trName(known.name) : titleCase(key);
}
