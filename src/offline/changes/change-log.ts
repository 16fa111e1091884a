import { deepCopy } from '../../shared/deep-copy';
import { type Row, readSection, writeSection } from '../../shared/local-changes';
import type { LocalChange, OfflineViews, PosData } from '../../shared/records';

/** A part of the register data, as the device's database names it. */
export type Section = `data.${keyof PosData}` | `views.${keyof OfflineViews}`;

/**
 * Follows one change of the register data, so that it can be told to the device's database and taken back. Records are
 * copied as they are edited: a catalog is long, and somebody waits.
 */
export class ChangeLog {
  private readonly views: OfflineViews | undefined;
  private readonly lists = new Map<string, readonly Row[]>();
  /** What isn't a list, copied whole. */
  private readonly values = new Map<string, unknown>();
  /** Records with their fields as they were. */
  private readonly edited = new Map<object, object>();

  /** The sections are all that the change may touch. */
  constructor(
    private readonly data: PosData,
    sections: readonly Section[],
  ) {
    this.views = data.offlineViews;
    for (const section of sections) {
      const value = readSection(data, section);
      if (Array.isArray(value)) this.lists.set(section, [...value]);
      else this.values.set(section, value === undefined ? value : deepCopy(value));
    }
  }

  /** Hands out a record for changing. What lies deeper in it is replaced, never written into. */
  readonly edit = <Record extends object>(record: Record): Record => {
    if (!this.edited.has(record)) this.edited.set(record, { ...record });
    return record;
  };

  /** What was done so far, as the device's database records it. */
  changes(): LocalChange[] {
    const values = [...this.values].flatMap(([section, before]) => {
      const value = readSection(this.data, section);
      return sameText(before, value) ? [] : [{ section, key: '$', value: value ?? null }];
    });
    return [...values, ...[...this.lists].flatMap(([section, before]) => this.changedRows(section, before))];
  }

  private changedRows(section: string, before: readonly Row[]): LocalChange[] {
    const now = readSection(this.data, section) as Row[];
    const edited = [...this.edited].filter(([row, fields]) => now.includes(row as Row) && !sameText(fields, row));
    const moved = now.length !== before.length || now.some((row, index) => row !== before[index]);
    const [added, removed] = moved ? [without(now, before), without(before, now)] : [[], []];
    return [
      ...[...added, ...edited.map(([row]) => row as Row)].map(row => ({ section, key: String(row.id), value: row })),
      ...removed.map(({ id }) => ({ section, key: String(id), value: null })),
    ];
  }

  /** Takes these changes back, also from register data that was put together since. What others added stays. */
  rollback(done: readonly LocalChange[], places: Iterable<PosData> = [this.data]): void {
    for (const [record, before] of this.edited) {
      for (const name of Object.keys(record)) delete (record as Row)[name];
      Object.assign(record, before);
    }
    for (const data of places) {
      for (const { section, key } of done)
        if (this.values.has(section)) writeSection(data, section, this.values.get(section));
        else this.restoreRow(readSection(data, section) as Row[] | undefined, section, key);
      if (this.views) data.offlineViews = this.views;
      else delete data.offlineViews;
    }
  }

  private restoreRow(rows: Row[] | undefined, section: string, key: string): void {
    const hasKey = ({ id }: Row) => String(id) === key;
    const [known, now] = [this.lists.get(section)!.findIndex(hasKey), rows?.findIndex(hasKey) ?? -1];
    if (known < 0 && now >= 0) rows!.splice(now, 1);
    if (known >= 0 && now < 0) rows?.splice(known, 0, this.lists.get(section)![known]!);
  }
}

function without(rows: readonly Row[], others: readonly Row[]): Row[] {
  const known = new Set(others);
  return rows.filter(row => !known.has(row));
}

function sameText(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}
