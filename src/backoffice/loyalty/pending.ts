import { notBuilt } from '../../shared/not-built';

/** A promotion's editor; `null` for a new one. */
export const openPromotionEditor = notBuilt<[id: number | null, onSaved: () => unknown]>(
  'Promotions cannot be edited yet.',
);
