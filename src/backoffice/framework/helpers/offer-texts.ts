import type { Coupon, Epoch, Promotion } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { WEEK } from '../../../shared/time/week';
import { currentStore } from '../../../shell/current-outlet';
import { api } from '../../../shell/request/request';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { epochFromStoreDateTime, storeDateTimeInput } from '../../../shell/texts/store-time';

/** Some days of the week in a few words: "Mon–Fri, Sun". */
export function weekdayText(days: Promotion['weekdays']): string {
  const chosen = String(days ?? '').split(',');
  const week = WEEK.map(([label, day]) => chosen.includes(String(day)) && tr(label));
  const runs: string[][] = [[]];
  for (const day of week) {
    if (day) runs.at(-1)!.push(day);
    else runs.push([]);
  }
  const texts = runs
    .filter(run => run.length)
    .map(run => (run.length > 2 ? `${run[0]}–${run.at(-1)}` : run.join(', ')));
  return texts.join(', ');
}

/** The outlet's day of a time, as the value of a date field. */
export function promotionDateInput(time: Epoch | null | undefined): string {
  return storeDateTimeInput(time).slice(0, 10);
}

const LAST_MOMENT = 59_999;

/**
 * When a promotion begins or ends. An unchanged day keeps the time that was stored, unless `keep` is off: another outlet
 * may be in another zone. An end lasts as long as its day.
 */
export function promotionValidityTimestamp(
  day: string,
  stored: Epoch | null | undefined,
  isEnd = false,
  keep = true,
): Epoch | null {
  if (!day) return null;
  if (keep && stored != null && promotionDateInput(stored) === day) return Number(stored);
  const time = epochFromStoreDateTime(`${day}T${isEnd ? '23:59' : '00:00'}`);
  return isEnd && time !== null ? time + LAST_MOMENT : time;
}

export function promotionSelectionLabel({ item_selection, item_ids = [], option_ids = [] }: Promotion): string {
  if (item_selection !== 'selected') return tr('All eligible items');
  const parts = [
    item_ids.length && `${number(item_ids.length)} ${tr('item(s)')}`,
    option_ids.length && `${number(option_ids.length)} ${tr('SKU(s)')}`,
  ];
  return parts.filter(Boolean).join(' · ') || tr('No items selected');
}

export function promotionChannelLabel({ applies_outlet, applies_delivery, cashier_only }: Promotion): string {
  const place = applies_delivery ? (applies_outlet ? 'Outlet & delivery' : 'Delivery') : 'Outlet';
  return cashier_only ? `${place} · cashier only` : place;
}

/** The coupons of the current outlet and its company, read once in a cache generation. */
export function couponRows(force = false): Promise<Coupon[]> {
  const { storeId } = state;
  const company = currentStore()?.company_id ?? '';
  const load = async () =>
    (await api<ReplyTo<'GET /api/coupons'>>(`/api/coupons?store_id=${storeId}&company_id=${company}`)).data;
  return cachedPosRequest(`coupons:${company}:${storeId}`, force, load, Number.POSITIVE_INFINITY);
}

export function couponBenefit({ discount_type, value }: Pick<Coupon, 'discount_type' | 'value'>): string {
  if (discount_type === 'complimentary') return 'Complimentary item';
  return discount_type === 'percentage' ? `${number(value)}% OFF` : idr(value);
}
