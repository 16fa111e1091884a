/*
 * Turns the raw figures of a run into numbers and display text; the formatters go through `count`,
 * so a missing, negative or unreadable figure becomes 0.
 */
import type { TableCheckpoint } from '../../../shared/requests/service/migration/runs';
import { whenUsed } from '../../../shared/when-used';

/** A number to count with, whatever a record holds. */
export function count(value: unknown): number {
  const figure = Number(value);
  return Number.isFinite(figure) && figure > 0 ? figure : 0;
}

// A log has hundreds of both, every few seconds; making a format takes longer than using it.
const grouped = whenUsed(() => new Intl.NumberFormat('en-US'));
/**
 * An undefined locale means the reader's own, while `grouped` is fixed to one.
 */
const localTime = whenUsed(() => {
  const day = { year: 'numeric', month: 'numeric', day: 'numeric' } as const;
  return new Intl.DateTimeFormat(undefined, { ...day, hour: 'numeric', minute: 'numeric', second: 'numeric' });
});

export function number(value: unknown): string {
  return grouped().format(count(value));
}

/**
 * A time of 0 counts as none.
 */
export function clock(epoch: unknown): string {
  return count(epoch) ? localTime().format(count(epoch)) : 'Saved checkpoint';
}

/**
 * Rounds down to whole seconds and leaves out hours when there are none: 3725000 gives '1h 2m 5s'
 * and 65000 gives '1m 5s'.
 */
export function elapsed(milliseconds: number): string {
  const seconds = Math.floor(count(milliseconds) / 1000);
  const hours = Math.floor(seconds / 3600);
  return `${hours ? `${hours}h ` : ''}${Math.floor((seconds % 3600) / 60)}m ${seconds % 60}s`;
}

export function tableName({ source_schema, source_table }: TableCheckpoint): string {
  return [source_schema, source_table].filter(Boolean).join('.');
}

/**
 * Each figure goes through `count`, so one unreadable record adds 0 and doesn't turn the total
 * into NaN.
 */
export function sum<Entry>(entries: readonly Entry[] | undefined, figure: (entry: Entry) => unknown): number {
  return (entries ?? []).reduce((total, entry) => total + count(figure(entry)), 0);
}

export function completed(checkpoints: readonly TableCheckpoint[]): number {
  return checkpoints.filter(({ status }) => status === 'completed').length;
}
