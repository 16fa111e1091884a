import { notBuilt } from '../../shared/not-built';

export const deleteStockDocument = notBuilt<[id: number]>('Stock documents cannot be deleted yet.');
/** Makes, changes or shows a stock document. */
export const openItemStockDocument = notBuilt<
  [kind: string | null, id?: number, presetItem?: object | null, readOnly?: boolean]
>('Stock documents cannot be opened yet.');
