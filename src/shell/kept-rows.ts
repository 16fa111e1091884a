import { pageStorage } from './page-storage';
import { noteSilentFailure } from './silent-failures';
import { state } from './state';

/** Whose something kept is: that of one person in one outlet. */
export function keeper(): string {
  return `${state.boot?.user.id}.${state.storeId}`;
}

/** What a page left on the device for the next one. */
export function keptRows<Row>(key: string): Row[] {
  try {
    return JSON.parse(pageStorage().getItem(key) ?? '[]') as Row[];
  } catch {
    return [];
  }
}

export function keepRows(key: string, rows: readonly unknown[]): void {
  try {
    if (rows.length) pageStorage().setItem(key, JSON.stringify(rows));
    else pageStorage().removeItem(key);
  } catch (failure) {
    noteSilentFailure(failure);
  }
}
