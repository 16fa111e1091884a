import { money, readAmount } from '../money/money';
import type { Channel, Epoch, OfferTerms, Promotion } from '../records';
import { wallClock } from '../time/wall-clock';

/** A line that was ordered, with the offers of that moment: its guests keep them, however long they stay. */
export interface OrderedLine {
  base: number;
  /** Missing when nobody could tell. */
  offers?: OfferTerms[] | undefined;
}

export interface RunningPromotion {
  promotion: OfferTerms;
  /** The positions of the lines that were ordered while it ran. */
  during: number[];
  /** What these cost. */
  subtotal: number;
}

/** The promotions that apply to such an order by themselves. What they take off, `applyPromotions` tells. */
export function runningPromotions(lines: readonly OrderedLine[], channel: Channel | undefined): RunningPromotion[] {
  const running = new Map<string, RunningPromotion>();
  // Lines that were ordered together share their offers, and some name hundreds of items.
  const known = new Map<OfferTerms, string>();
  lines.forEach(({ offers = [], base }, index) => {
    for (const promotion of offers) {
      if (!(channel === 'delivery' ? promotion.applies_delivery : promotion.applies_outlet)) continue;
      // Edited, it is another offer; a new name changes nothing.
      const terms = known.get(promotion) ?? JSON.stringify({ ...promotion, name: '' });
      known.set(promotion, terms);
      const offer = running.get(terms) ?? { promotion, during: [], subtotal: 0 };
      running.set(terms, offer);
      offer.during.push(index);
      offer.subtotal = money(offer.subtotal + base);
    }
  });
  return [...running.values()].filter(({ promotion, subtotal }) => readAmount(promotion.minimum_spend) <= subtotal);
}

/** Gives the lines that are new the offers of the moment when they were ordered, where the outlet stands. */
export function linesWithOffers<Line extends { create_time: Epoch; offers?: OfferTerms[] | undefined }>(
  lines: readonly Line[],
  promotions: readonly Promotion[],
  timeZone: string,
): (Line & { offers: OfferTerms[] })[] {
  const known = new Map<Epoch, OfferTerms[]>();
  const offersOf = ({ create_time: at }: Line) => {
    if (!known.has(at)) known.set(at, offersAt(promotions, at, timeZone));
    return known.get(at)!;
  };
  return lines.map(line => ({ ...line, offers: line.offers ?? offersOf(line) }));
}

function offersAt(promotions: readonly Promotion[], at: Epoch, timeZone: string): OfferTerms[] {
  const clock = wallClock(at, timeZone);
  return promotions
    .filter(({ delete_time, enabled, auto_apply }) => !delete_time && enabled && auto_apply)
    .filter(promotion => isValidAt(promotion, at) && isOpenAt(promotion, clock))
    .map(termsOf);
}

const TERMS: Record<keyof OfferTerms, true> = {
  id: true,
  name: true,
  marketing_plan: true,
  scope: true,
  discount_type: true,
  value: true,
  max_discount: true,
  buy_quantity: true,
  free_quantity: true,
  gift_item_selection: true,
  gift_item_ids: true,
  nth_quantity: true,
  minimum_spend: true,
  minimum_repeat: true,
  multiply_limit_enabled: true,
  multiply_limit: true,
  item_selection: true,
  item_ids: true,
  option_ids: true,
  qualification_type: true,
  qualification_min_quantity: true,
  qualifying_item_ids: true,
  applies_outlet: true,
  applies_delivery: true,
  cashier_only: true,
  discount_non_discounted: true,
  stackable: true,
  allow_other_discounts: true,
};

/** In one form, whoever stored the offer: empty fields say as much as missing ones. */
function termsOf(promotion: Promotion): OfferTerms {
  const terms = (Object.keys(TERMS) as (keyof OfferTerms)[]).flatMap(name => {
    const term = promotion[name];
    return term && String(term) ? [[name, term === true ? 1 : term]] : [];
  });
  return { ...Object.fromEntries(terms), value: promotion.value };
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
