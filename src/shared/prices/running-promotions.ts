import { money, readAmount, sum } from '../money/money';
import type { Channel, Epoch, Promotion } from '../records';
import { wallClock } from '../time/wall-clock';

/** What of an order decides which promotions run for it. */
export interface PromotedOutlet {
  channel?: Channel | undefined;
  /** The outlet's. */
  timeZone: string;
}

/** A line that was ordered, and when: its guests keep the offers of that moment, however long they stay. */
export interface OrderedLine {
  base: number;
  create_time: Epoch;
}

export interface RunningPromotion {
  promotion: Promotion;
  /** The positions of the lines that were ordered while it ran. */
  during: number[];
  /** What these cost. */
  subtotal: number;
}

/** The promotions that apply to such an order by themselves. What they take off, `applyPromotions` tells. */
export function runningPromotions(
  promotions: readonly Promotion[],
  lines: readonly OrderedLine[],
  { channel, timeZone }: PromotedOutlet,
): RunningPromotion[] {
  const clocks = new Map(lines.map(({ create_time }) => [create_time, '']));
  for (const at of clocks.keys()) clocks.set(at, wallClock(at, timeZone));
  return promotions.flatMap(promotion => {
    if (!isOffered(promotion, channel)) return [];
    const during = [...lines.keys()].filter(index => {
      const { create_time: at } = lines[index]!;
      return isValidAt(promotion, at) && isOpenAt(promotion, clocks.get(at)!);
    });
    const subtotal = money(sum(during.map(index => lines[index]!.base)));
    return during.length && readAmount(promotion.minimum_spend) <= subtotal ? [{ promotion, during, subtotal }] : [];
  });
}

function isOffered(promotion: Promotion, channel: Channel | undefined): boolean {
  const { enabled, auto_apply, delete_time, applies_delivery, applies_outlet } = promotion;
  if (delete_time || !enabled || !auto_apply) return false;
  return Boolean(channel === 'delivery' ? applies_delivery : applies_outlet);
}

function isValidAt({ valid_from, valid_to }: Promotion, at: Epoch): boolean {
  return !(valid_from && Number(valid_from) > at) && !(valid_to && Number(valid_to) < at);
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
