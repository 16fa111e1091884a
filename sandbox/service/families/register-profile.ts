import { requireStore } from '../access';
import { type Family, newRoutes } from '../service';

/** How the registers of an outlet work. */
export const registerProfile: Family = ({ records }) =>
  newRoutes().get('/api/cashier-profile', c => {
    const store = requireStore(c.var.account, c.req.query('store_id'));
    return c.json({ data: records.get('cashier-profiles', store ?? 0) ?? null });
  });
