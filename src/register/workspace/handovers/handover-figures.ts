/*
 * Turns the numbers of a saved handover into text, and category nodes into statistic rows, for the
 * paper and the screen version alike. `figureTexts` wraps the caller's formatters once, and the
 * resulting object is handed down to the functions that write figures. `statisticsOf` gives nested
 * category figures the same row shape as the flat lists, so one block or table writer serves both.
 */
import type { CategoryStatsNode, HandoverRecord, StatisticRow } from '../../../shared/records';

/** A figure that was never saved shows as a dash. */
export interface HandoverTexts {
  idr(amount: number): string;
  number?(value: number): string;
  dateTime(time: number | null | undefined): string;
  tr?(text: string): string;
}

/**
 * The top of a tree is depth 0, so depths 0 to 16 are written, and the limit also ends the
 * recursion.
 */
export const DEEPEST = 16;

export interface FigureTexts {
  tr(text: string): string;
  money(value: number | null | undefined): string;
  count(value: number | null | undefined): string;
  time(value: number | null | undefined): string;
}

export function figureTexts({ idr, number = String, dateTime, tr = String }: HandoverTexts): FigureTexts {
  // Tests for null and undefined alone, so a saved 0 is still written as a figure.
  const known = (write: (value: number) => string) => (value: number | null | undefined) =>
    value == null ? '—' : write(Number(value));
  // A time of 0 counts as missing here, unlike an amount of 0.
  return { tr, money: known(idr), count: known(number), time: value => (value ? dateTime(value) : '—') };
}

export const isReversed = ({ status }: Pick<HandoverRecord, 'status'>): boolean => status === 'reversed';

/** The option of an item, unless it has none. */
export function optionOf({ option_name }: StatisticRow): string {
  return option_name && option_name !== 'default_sku_name' ? option_name : '';
}

/** What a category sold or gave away, in rupiah. */
export function statisticsOf(node: CategoryStatsNode, kind: 'sold' | 'given', divisor = 1): StatisticRow[] {
  const { itemList = [] } = (kind === 'sold' ? node.instStatisticsVo : node.giveInstStatisticsVo) ?? {};
  // A missing amount leaves its key out, so it later shows as a dash instead of 0. With divisor
  // 100, a fee of 150000 becomes 1500.
  const rupiah = (amount: number | null | undefined) => (amount == null ? {} : { amount: amount / divisor });
  return itemList.map(({ name = '', skuName, count, weightCount, fee, discountFee }) => ({
    name,
    ...(skuName && { option_name: skuName }),
    ...(count != null && { quantity: count }),
    ...(weightCount != null && { weight_quantity: weightCount }),
    ...rupiah(fee),
    ...(discountFee != null && { discount: discountFee / divisor }),
  }));
}

/** "Tunai (3)" */
export function counted(name: string, count: number | null | undefined, { count: text }: FigureTexts): string {
  return `${name} (${text(count)})`;
}
