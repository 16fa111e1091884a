import type { Services } from '../screen/services';
import { formatTime, type TimeValue } from '../time/wall-clock';
import type { ReportColumnType } from './report-reply';

export interface CellWords extends Pick<Services, 'idr' | 'number'> {
  /** A label in the person's language. */
  label: (english: string) => string;
  timeZone?: string | undefined;
}

export const NOTHING = '—';

type Format = (value: unknown, words: CellWords) => string;

const time: Format = (value, { timeZone }) => formatTime(value as TimeValue, timeZone);

const FORMATS: Record<ReportColumnType, Format> = {
  money: (value, { idr }) => idr(Number(value)),
  number: (value, { number }) => number(Number(value)),
  percent: (value, { number }) => `${number(Number(value))}%`,
  date: time,
  interval: (value, words) => [0, 1].map(end => time((value as unknown[])[end], words)).join(' – '),
  enum: (value, { label }) => label(String(value)),
  'local-date': value => reversedDate(String(value)),
};

/** Screens differ in what they format; the other types are shown as they are. */
export const SALES_TYPES: readonly string[] = ['money', 'number', 'percent', 'date'];
export const OPERATIONS_TYPES: readonly string[] = [...SALES_TYPES, 'enum'];
export const HANDOVER_TYPES: readonly string[] = ['money', 'number', 'date', 'interval', 'enum', 'local-date'];

/** A value of a report as people read it. */
export function cellText(value: unknown, type: string, words: CellWords, types: readonly string[]): string {
  if (value === undefined || value === null || value === '') return NOTHING;
  return types.includes(type) ? FORMATS[type as ReportColumnType](value, words) : String(value);
}

/** 2026-03-15 as 15-03-2026, and 2026-03 as 03-2026. */
export function reversedDate(date: string): string {
  return date.split('-').reverse().join('-');
}

/** Digits stand at the right. */
export function isFigure(type: string): boolean {
  return type === 'money' || type === 'number' || type === 'percent';
}
