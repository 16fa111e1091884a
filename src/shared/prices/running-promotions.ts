import { readAmount } from '../money/money';
import type { Channel, Epoch, Promotion } from '../records';
import { wallClock } from '../time/wall-clock';

/** What of an order decides whether a promotion runs for it. */
export interface PromotionMoment {
  channel?: Channel | undefined;
  subtotal: number;
  at: Epoch;
  /** The outlet's. */
  timeZone: string;
}

/** The promotions that apply to such an order by themselves. What they take off, `applyPromotions` tells. */
export function runningPromotions(promotions: readonly Promotion[], moment: PromotionMoment): Promotion[] {
  const clock = wallClock(moment.at, moment.timeZone);
  return promotions.filter(promotion => isOffered(promotion, moment) && isOpenAt(promotion, clock));
}

function isOffered(promotion: Promotion, { channel, subtotal, at }: PromotionMoment): boolean {
  const { enabled, auto_apply, delete_time, minimum_spend, valid_from, valid_to } = promotion;
  if (delete_time || !enabled || !auto_apply) return false;
  if (readAmount(minimum_spend) > subtotal) return false;
  if ((valid_from && Number(valid_from) > at) || (valid_to && Number(valid_to) < at)) return false;
  return Boolean(channel === 'delivery' ? promotion.applies_delivery : promotion.applies_outlet);
}

const EVERY_DAY = '0,1,2,3,4,5,6';

/** Past midnight, the hours of an evening still belong to its weekday. */
export function isOpenAt(
  { start_time, end_time, weekdays }: Pick<Promotion, 'start_time' | 'end_time' | 'weekdays'>,
  clock: string,
): boolean {
  const [start, end, time] = [start_time || '00:00', end_time || '23:59', clock.slice(11, 16)];
  const today = new Date(`${clock.slice(0, 10)}T00:00:00Z`).getUTCDay();
  const isOvernight = start > end;
  const isOpen = isOvernight ? time >= start || time <= end : time >= start && time <= end;
  const day = isOvernight && time <= end ? (today + 6) % 7 : today;
  const days = String(weekdays ?? '') || EVERY_DAY;
  return isOpen && days.split(',').some(listed => listed.trim() === String(day));
}
