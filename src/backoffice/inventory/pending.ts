import { notBuilt } from '../../shared/not-built';

export const deleteStockDocument = notBuilt<[id: number]>('Stock documents cannot be deleted yet.');
/** Records what came in, went out or was wasted of an ingredient. */
export const openInventoryMovement = notBuilt<[ingredientId: number]>('Stock cannot be moved yet.');
/** Makes, changes or shows a stock document. */
export const openItemStockDocument = notBuilt<
  [kind: string | null, id?: number, presetItem?: object | null, readOnly?: boolean]
>('Stock documents cannot be opened yet.');
