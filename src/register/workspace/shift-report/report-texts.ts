import { billedLabel } from '../../../shared/reports/billed-label';
import { isOwnName } from '../../../shared/texts/given-names';
import type { ReportRow } from './shift-report-model';

/** How the page writes amounts, numbers, times and its language. */
export interface ReportTexts {
  idr(amount: number): string;
  number?(value: number): string;
  dateTime(time: number | null | undefined): string;
  tr?(text: string): string;
}

/** The row of what all finished bills come to. */
export const BILLED = 'Receivable';

export type AmountTexts = Omit<ReportTexts, 'dateTime'>;

/** A payment method keeps the name that the merchant gave it. */
export const keepsName = ({ method, label }: ReportRow): boolean => !!method && isOwnName(label);

/** The two sides of a row. */
export function rowTexts(row: ReportRow, texts: AmountTexts): { name: string; value: string } {
  const { tr = String } = texts;
  const translated = row.label === BILLED ? billedLabel(BILLED, tr) : tr(row.label);
  const label = keepsName(row) ? row.label : translated;
  return { name: 'count' in row ? `${label} (${countText(row.count, texts)})` : label, value: valueText(row, texts) };
}

export function valueText({ value, type = 'money' }: ReportRow, { idr, number = String }: AmountTexts): string {
  if (value === null) return '—';
  if (type === 'text') return String(value);
  return type === 'money' ? idr(Number(value)) : number(Number(value));
}

export function countText(count: number | null | undefined, { number = String }: AmountTexts): string {
  return count == null ? '—' : number(count);
}
