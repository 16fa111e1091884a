/*
 * Works out the discounts that hang on the customer or on single lines: the card's percentage, the
 * cashier's percentages and the birthday benefit. Each takes its amount off the quoted lines as it
 * goes, so the functions share those lines and a later one that asks for the remainder works on
 * less. The results carry the amount and, for percentages, the base and line indexes in onCharges,
 * from which taxes and fees can be discounted later.
 */
import { money, readAmount, sum } from '../../shared/money/money';
import { benefitApplies } from '../../shared/prices/member-benefit';
import type { BirthdayBenefit } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { wallClock } from '../../shared/time/wall-clock';
import { type QuotedDiscount, type QuotedOrder, refusal, remaining, takeOff } from './quoted-order';

/** The percentage of the member's card, on all but toppings. Member prices are in the lines already. */
export function memberDiscount({ lines, eligible, benefit }: QuotedOrder): QuotedDiscount | null {
  const percent = readAmount(benefit.discount_percent);
  if (benefit.discount_type !== 'percentage' || !(percent > 0)) return null;
  const covered = eligible.filter(index => benefitApplies(benefit, lines[index]!.item_id, lines[index]!.combo_id));
  let [base, amount] = [0, 0];
  for (const index of covered) {
    const line = lines[index]!;
    // The topping total is for one unit: a base of 50 for two units with toppings of 5 each leaves
    // 40, of which 10 percent is 4.
    const withoutToppings = money(Math.max(0, line.base - readAmount(line.topping_total) * line.quantity));
    // Rounded line by line, so that the amount is the sum of what the lines gave up.
    const discount = money((withoutToppings * percent) / 100);
    takeOff(line, discount);
    base = money(base + withoutToppings);
    amount = money(amount + discount);
  }
  if (!amount) return null;
  const onCharges = { source: 'member', percent, item_base: base, eligible_indexes: covered };
  return { kind: 'member', name: 'Member discount', calculation: 'percentage', value: percent, amount, onCharges };
}

/** What the cashier took off single lines: one discount for each percentage. */
export function itemDiscounts({ lines, eligible }: QuotedOrder): QuotedDiscount[] {
  const percents = new Map<number, number[]>();
  for (const index of eligible) {
    const percent = Number(lines[index]!.manual_discount_percent ?? 0);
    // Written as a negation so that NaN is refused along with percentages above 100.
    if (!(percent <= 100)) throw refusal('Review the item discount.');
    if (percent > 0) percents.set(percent, [...(percents.get(percent) ?? []), index]);
  }
  return [...percents].map(([percent, covered]) => {
    // Read before anything is taken off. With 30 and 20 left at 10 percent, the lines lose 3 and
    // 2, and the discount reports 5 on a base of 50.
    const before = covered.map(index => remaining(lines[index]!));
    const amounts = before.map(left => money((left * percent) / 100));
    covered.forEach((index, position) => {
      takeOff(lines[index]!, amounts[position]!);
    });
    const base = money(sum(before));
    return {
      kind: 'partial',
      name: 'Partial discount',
      calculation: 'percentage',
      value: percent,
      amount: money(sum(amounts)),
      onCharges: { source: `partial:${percent}`, percent, item_base: base, eligible_indexes: covered },
    };
  });
}

export interface QuotedBirthday {
  benefit: BirthdayBenefit;
  discount: QuotedDiscount | null;
}

/** What the member gets today, when it is their birthday where the outlet stands. */
export function birthdayDiscount(order: QuotedOrder): QuotedBirthday {
  const given = (order.data.offlineViews?.birthdayBenefit ?? {}) as BirthdayBenefit;
  // Without a full date there is no birthday to compare, so the member isn't eligible. Otherwise
  // month and day must match the outlet's date, not the device's.
  const [, birthday] = /^\d{4}-(\d{2}-\d{2})$/.exec(order.dateOfBirth) ?? [];
  const eligible = birthday === wallClock(order.at, order.timeZone).slice(5, 10);
  const benefit: BirthdayBenefit = { ...given, eligible, applied: false };
  if (!given.active || !eligible) return { benefit, discount: null };
  // Points leave the bill's amount alone: they are only reported with the benefit.
  if (given.benefit_type === 'points') {
    const points_amount = readAmount(given.points);
    return { benefit: { ...benefit, points_amount, applied: points_amount > 0 }, discount: null };
  }
  const isFreeItem = given.benefit_type === 'free_item';
  const discount = isFreeItem ? freeItem(order, given) : birthdayPercentage(order, readAmount(given.percentage));
  // A benefit that takes nothing off, such as a free item that isn't on the bill, stays eligible
  // but not applied.
  return discount.amount ? { benefit: { ...benefit, applied: true }, discount } : { benefit, discount: null };
}

/** One unit; of a line that holds less than one, all of it. */
function freeItem({ lines, eligible }: QuotedOrder, { item_id }: BirthdayBenefit): QuotedDiscount {
  const index = eligible.find(index => item_id && sameId(lines[index]!.item_id, item_id));
  const line = lines[index ?? -1];
  // With 40 left on a line of two units, 20 comes off; a line of half a unit is divided by 1 and
  // so loses all.
  const amount = line ? money(remaining(line) / Math.max(1, line.quantity)) : 0;
  if (line) takeOff(line, amount);
  return ofBirthday(amount);
}

function birthdayPercentage({ lines, eligible }: QuotedOrder, percent: number): QuotedDiscount {
  const before = eligible.map(index => remaining(lines[index]!));
  const base = money(sum(before));
  const amount = money((base * percent) / 100);
  eligible.forEach((index, position) => {
    // Shares the amount by what each line has left: 10 percent of 30 and 10 is 4, split into 3 and
    // 1. A base of zero would make the division NaN.
    if (base) takeOff(lines[index]!, money((before[position]! * amount) / base));
  });
  const onCharges = { source: 'birthday', percent, item_base: base, eligible_indexes: eligible };
  return { ...ofBirthday(amount), onCharges };
}

/**
 * Has no onCharges of its own, so a free item isn't extended over taxes and fees; the percentage
 * adds it.
 */
function ofBirthday(amount: number): QuotedDiscount {
  return { kind: 'birthday', name: 'Birthday discount', calculation: 'fixed', amount };
}
