import { deepCopy } from '../../shared/deep-copy';
import { type Row, readSection, writeSection } from '../../shared/local-changes';
import type { LocalChange, OfflineViews, PosData } from '../../shared/records';

/** A part of the register data, as the device's database names it. */
export type Section = `data.${keyof PosData}` | `views.${keyof OfflineViews}`;

/** Parts of the register data as they were before a change: the change can be told from them, and taken back. */
export interface ChangeCapture {
  readonly views: OfflineViews | undefined;
  readonly sections: ReadonlyMap<string, CapturedSection>;
}

/** Anything but a list is copied whole. */
type CapturedSection = { rows: Map<string, CapturedRow> } | { rows?: never; value: unknown };

interface CapturedRow {
  /** The record itself: others hold it too. */
  row: Row;
  /** Copied one level deep, as a catalog is long. Changes therefore replace what lies deeper and never write into it. */
  fields: Row;
}

export function capture(data: PosData, sections: readonly Section[]): ChangeCapture {
  return {
    views: data.offlineViews,
    sections: new Map(sections.map(section => [section, captured(readSection(data, section))])),
  };
}

function captured(value: unknown): CapturedSection {
  if (!Array.isArray(value)) return { value: value === undefined ? value : deepCopy(value) };
  return { rows: new Map(value.filter(hasId).map((row: Row) => [String(row.id), { row, fields: { ...row } }])) };
}

/** What has changed since, as the device's database records it. */
export function changes({ sections }: ChangeCapture, data: PosData): LocalChange[] {
  return [...sections].flatMap(([section, before]) => {
    const now = readSection(data, section);
    if (before.rows) return changedRows(section, before.rows, Array.isArray(now) ? now.filter(hasId) : []);
    return sameText(before.value, now) ? [] : [{ section, key: '$', value: now ?? null }];
  });
}

function changedRows(section: string, before: Map<string, CapturedRow>, now: Row[]): LocalChange[] {
  const ids = new Set(now.map(({ id }) => String(id)));
  const written = now.filter(row => !unchanged(before.get(String(row.id))?.fields, row));
  const removed = [...before.keys()].filter(id => !ids.has(id));
  return [
    ...written.map(value => ({ section, key: String(value.id), value })),
    ...removed.map(key => ({ section, key, value: null })),
  ];
}

function unchanged(before: Row | undefined, now: Row): boolean {
  if (!before) return false;
  const names = Object.keys(now);
  const alike = names.length === Object.keys(before).length && names.every(name => before[name] === now[name]);
  return alike || sameText(before, now);
}

function sameText(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}

/** Takes changes back. Records stay the same objects, and what others have added since stays. */
export function rollback({ views, sections }: ChangeCapture, data: PosData, done: readonly LocalChange[]): void {
  for (const { section, key } of done) {
    const before = sections.get(section)!;
    if (before.rows) restoreRow(readSection(data, section), before.rows, key);
    else writeSection(data, section, before.value);
  }
  if (views) data.offlineViews = views;
  else delete data.offlineViews;
}

function restoreRow(rows: unknown, before: Map<string, CapturedRow>, key: string): void {
  if (!Array.isArray(rows)) return;
  const index = rows.findIndex(({ id }) => String(id) === key);
  const known = before.get(key);
  if (!known) {
    if (index >= 0) rows.splice(index, 1);
    return;
  }
  for (const name of Object.keys(known.row)) delete known.row[name];
  Object.assign(known.row, known.fields);
  if (index < 0) rows.splice([...before.keys()].indexOf(key), 0, known.row);
}

function hasId(row: Row): boolean {
  return Object.hasOwn(row, 'id');
}
