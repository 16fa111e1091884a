/*
 * Keeps the distinct Chinese names of the visible menu rows and calls back when they change. A new
 * menu is checked twice: first whether its rows, name records and visibility are those already
 * indexed, then whether the names found differ. A row changed in place is noticed too, because
 * nameRecord returns a new record for it.
 */
import { isChineseName } from './chinese-text';
import { type NamedRow, type NameRecord, nameRecord } from './name-record';

export interface MenuRow extends NamedRow {
  menu_access_allowed?: unknown;
  is_for_sale?: unknown;
}

export interface MenuData {
  items?: readonly MenuRow[];
  combos?: readonly MenuRow[];
}

interface IndexedRow {
  row: MenuRow;
  record: NameRecord;
  visible: boolean;
}

/** The Chinese names of what the register shows now. */
export interface MenuIndex {
  readonly names: readonly string[];
  set(data: MenuData, scope?: unknown): void;
  clear(): void;
}

/** Calls back when the names have changed. */
export function createMenuIndex(changed: () => void): MenuIndex {
  let names: string[] = [];
  let scope: string | undefined;
  let signature = '';
  let rows: IndexedRow[] = [];

  /** The register asks at every redraw, so nothing is made for a menu that stayed the same. */
  function isIndexed(items: readonly MenuRow[], combos: readonly MenuRow[]): boolean {
    const same = (row: MenuRow, index: number) => {
      // The lengths are compared before this runs, so the index always has a row.
      const known = rows[index]!;
      return known.row === row && known.record === nameRecord(row) && known.visible === isVisible(row);
    };
    return (
      rows.length === items.length + combos.length &&
      items.every(same) &&
      combos.every((row, index) => same(row, items.length + index))
    );
  }

  return {
    get names() {
      return names;
    },
    set({ items = [], combos = [] }, newScope = '') {
      const key = String(newScope);
      if (key === scope && isIndexed(items, combos)) return;
      scope = key;
      rows = [...items, ...combos].map(row => ({ row, record: nameRecord(row), visible: isVisible(row) }));
      const visible = rows.filter(row => row.visible).flatMap(({ record }) => record.names);
      const found = [...new Set(visible.filter(isChineseName))];
      // The scope is part of the signature, so a new scope calls back even with equal names. A new
      // order of the names does too.
      const newSignature = [key, ...found].join('\0');
      if (newSignature === signature) return;
      signature = newSignature;
      names = found;
      changed();
    },
    clear() {
      names = [];
      // No key equals undefined, so the next set indexes afresh even for the same menu.
      scope = undefined;
      signature = '';
      rows = [];
      changed();
    },
  };
}

/**
 * A missing field leaves the row visible. Access is denied only by false, while a sale flag hides
 * the row as 0 or false.
 */
function isVisible(row: MenuRow): boolean {
  return row?.menu_access_allowed !== false && row?.is_for_sale !== 0 && row?.is_for_sale !== false;
}
