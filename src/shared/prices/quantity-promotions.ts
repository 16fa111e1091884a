import { money, readAmount, sum } from '../money/money';
import type { Promotion } from '../records';

/** A line that a promotion may touch. */
export interface QuantityLine {
  quantity: number;
  /** The part of its amount that no discount has taken yet. */
  remaining: number;
  /** With gifts that are chosen apart: whether its units count as bought, and whether they may be free. */
  purchaseEligible?: boolean;
  giftEligible?: boolean;
}

/** What promotions that count units take off each line. */
export function quantityDiscount(promotion: Partial<Promotion>, lines: QuantityLine[]): number[] {
  const units = lines.map(readUnits);
  const amounts = lines.map(() => 0);
  const { marketing_plan } = promotion;
  if (marketing_plan === 'nth_item_percentage') {
    const value = readAmount(promotion.value);
    for (const { line, count, price } of everyNth(promotion, units))
      amounts[line] = money((count * price * value) / 100);
  }
  if (marketing_plan === 'buy_x_get_y')
    for (const { line, count, price } of cheapestFree(promotion, units)) amounts[line] = money(count * price);
  return amounts;
}

/** The whole units of a line. */
interface Units {
  line: number;
  count: number;
  price: number;
  bought: boolean;
  gift: boolean;
}

function readUnits({ quantity, remaining, purchaseEligible, giftEligible }: QuantityLine, line: number): Units {
  const amount = readAmount(quantity);
  return {
    line,
    count: Math.max(0, Math.floor(amount)),
    price: Math.max(0, readAmount(remaining)) / Math.max(1, amount),
    bought: Boolean(purchaseEligible),
    gift: Boolean(giftEligible),
  };
}

/** Counts on from line to line. */
function everyNth(promotion: Partial<Promotion>, units: Units[]): Units[] {
  const nth = wholeNumber(promotion.nth_quantity);
  if (!nth) return [];
  let counted = 0;
  return units
    .filter(({ price }) => price > 0)
    .map(row => {
      const before = Math.floor(counted / nth);
      counted += row.count;
      return { ...row, count: Math.floor(counted / nth) - before };
    });
}

function cheapestFree(promotion: Partial<Promotion>, units: Units[]): Units[] {
  const buy = wholeNumber(promotion.buy_quantity);
  const free = wholeNumber(promotion.free_quantity);
  if (!buy || !free) return [];
  const cheapestFirst = units.filter(({ price }) => price > 0).sort((a, b) => a.price - b.price);
  return promotion.gift_item_selection
    ? chosenGifts(cheapestFirst, buy, free)
    : takeUnits(cheapestFirst, Math.floor(count(cheapestFirst) / (buy + free)) * free);
}

/** No unit both earns a gift and is one. */
function chosenGifts(units: Units[], buy: number, free: number): Units[] {
  const bought = count(units.filter(row => row.bought));
  const gifts = units.filter(row => row.gift);
  const giftsOnly = count(gifts.filter(row => !row.bought));
  const repeats = Math.min(
    Math.floor(bought / buy),
    Math.floor(count(gifts) / free),
    Math.floor((bought + giftsOnly) / (buy + free)),
  );
  return takeUnits(gifts, repeats * free, bought - repeats * buy);
}

/** Takes units in order; of those that were also bought, only as many as no gift needs to be earned. */
function takeUnits(units: Units[], wanted: number, spareBought = Number.POSITIVE_INFINITY): Units[] {
  return units.map(row => {
    const taken = Math.min(wanted, row.count, row.bought ? spareBought : row.count);
    wanted -= taken;
    if (row.bought) spareBought -= taken;
    return { ...row, count: taken };
  });
}

function count(units: Units[]): number {
  return sum(units.map(row => row.count));
}

/** 0 unless it is a whole number of at least 1. */
function wholeNumber(value: number | undefined): number {
  const number = Number(value);
  return Number.isInteger(number) && number >= 1 ? number : 0;
}
