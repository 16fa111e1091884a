/*
 * Reads and writes two profile records of an outlet through a pair of functions that each take a
 * record type and return a handler. Both find the record under the outlet's id, so an outlet has
 * one of each.
 */
import type { Context } from 'hono';
import { requireStore } from '../access';
import { bodyFields } from '../request-body';
import { type Family, newRoutes, type RequestContext } from '../service';
import type { Fields } from '../store/records';

/** How the registers of an outlet work, and how their documents look. */
export const registerProfile: Family = ({ records }) => {
  const read = (type: string) => (c: Context<RequestContext>) => {
    const store = requireStore(c.var.account, c.req.query('store_id'));
    return c.json({ data: records.get(type, store ?? 0) ?? null });
  };
  /** What is sent takes the place of what was there; in its parts, field by field. */
  const write = (type: string) => async (c: Context<RequestContext>) => {
    const { store_id, ...fields } = await bodyFields(c);
    const store = requireStore(c.var.account, store_id ?? c.req.header('X-Nalvo-Offline-Store-Id')) ?? 0;
    // An outlet without a profile starts from a bare row under its own id.
    const row = records.get(type, store) ?? { id: store, store_id: store, update_time: 0 };
    // The merge goes one level deep: a stored part { a: 1, b: 2 } and a sent { b: 3 } make { a: 1,
    // b: 3 }. Lists, null and plain values replace the old value whole.
    const merged = Object.entries(fields).map(([name, value]) => [
      name,
      isPart(value) ? { ...(row[name] as Fields), ...value } : value,
    ]);
    return c.json({ data: records.change(type, row, Object.fromEntries(merged)) });
  };
  return newRoutes()
    .get('/api/cashier-profile', read('cashier-profiles'))
    .put('/api/cashier-profile', write('cashier-profiles'))
    .get('/api/receipt-profile', read('receipt-profiles'))
    .put('/api/receipt-profile', write('receipt-profiles'));
};

function isPart(value: unknown): value is Fields {
  // typeof also says 'object' for null and for lists, so both are ruled out by hand.
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
