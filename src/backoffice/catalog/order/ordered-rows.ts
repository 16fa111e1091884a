const ROW = 'tr[data-item-order-id]';

/** The rows of a list that can be put in order, as they stand there now. */
export interface OrderedRows {
  all: () => HTMLElement[];
  /** The ids of those that a row can change places with, itself among them. */
  idsAround: (row: HTMLElement) => number[];
  areTogether: (one: HTMLElement, other: HTMLElement) => boolean;
  /** Every handle, and whether its row is alone in its group. */
  handles: () => { handle: HTMLButtonElement; isAlone: boolean }[];
}

export const idOf = (row: HTMLElement): number => Number(row.dataset['itemOrderId']);

export const rowAround = (element: Element | null): HTMLElement | null => element?.closest<HTMLElement>(ROW) ?? null;

/** `groupAttribute` names the data attribute whose value rows that belong together share. */
export function orderedRows(container: HTMLElement, groupAttribute?: string): OrderedRows {
  const groupOf = (row: HTMLElement) => (groupAttribute ? (row.dataset[groupAttribute] ?? '') : '');
  const all = () => [...container.querySelectorAll<HTMLElement>(ROW)];
  const areTogether = (one: HTMLElement, other: HTMLElement) => groupOf(one) === groupOf(other);
  return {
    all,
    areTogether,
    idsAround: row =>
      all()
        .filter(other => areTogether(row, other))
        .map(idOf),
    handles() {
      const sizes = new Map<string, number>();
      for (const row of all()) sizes.set(groupOf(row), (sizes.get(groupOf(row)) ?? 0) + 1);
      return [...container.querySelectorAll<HTMLButtonElement>('button[data-item-drag]')].map(handle => {
        const row = rowAround(handle);
        return { handle, isAlone: !row || sizes.get(groupOf(row))! < 2 };
      });
    },
  };
}
