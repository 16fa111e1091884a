/*
 * Records which menus accounts open or press, and sums this up for the system owner. One route
 * writes events under USAGE, the other groups them by menu and surface in SQL. The last id given
 * out lives in the closure that both routes are made in, and only the writing route moves it on.
 */
import type { MenuUsage } from '../../../../../src/shared/requests/service/consoles/provider';
import type { Row } from '../../../demo/demo-business';
import { bodyFields, queryOf } from '../../../request-body';
import { type Family, newRoutes } from '../../../service';
import { requireSystemOwner } from './provider-access';

/** Somebody opened a menu, or pressed something that has its key. */
export interface UsageEvent extends Row {
  time: number;
  menu_key: string;
  surface: string;
  event_type: string;
  user_id: number;
}

export const USAGE = 'usage-events';
const DAY = 24 * 3_600_000;
const LONGEST_PERIOD = 90;

/** What the pages tell of their use, and which menus that makes the busiest. */
export const usage: Family = ({ records, now }) => {
  // Goes on from the highest stored id, so that a new start does not give out ids again; without
  // events the first one gets 1.
  let last = records.first(USAGE, { sort: '-id' })?.id ?? 0;
  return newRoutes()
    .post('/api/usage', async c => {
      const { menu_key, surface, event_type, store_id } = await bodyFields(c);
      const { user, stores } = c.var.account;
      // Looked up among the account's own outlets only: any other id leaves store_id null, and the
      // company is then the user's.
      const store = stores.find(({ id }) => id === Number(store_id));
      const event: UsageEvent = {
        id: ++last,
        time: now(),
        menu_key: String(menu_key ?? '').slice(0, 80),
        surface: String(surface ?? ''),
        event_type: event_type === 'click' ? 'click' : 'view',
        user_id: user.id,
        store_id: store?.id ?? null,
        company_id: store?.company_id ?? user.company_id,
      };
      // Nobody follows these: in the log of changes they would push out what registers wait for.
      if (event.menu_key) records.addMissing(USAGE, [event]);
      // An event without a menu key is dropped, yet gets the same answer.
      return c.body(null, 201);
    })
    .get('/api/provider/usage-heatmap', c => {
      requireSystemOwner(c.var.account);
      // Missing, 0 or unreadable becomes 30; then -5 becomes 1 and 400 becomes 90.
      const days = Math.min(LONGEST_PERIOD, Math.max(1, Number(queryOf(c).days) || 30));
      const menus = records.query<MenuUsage>(
        `SELECT body ->> 'menu_key' AS menu_key, count(*) AS event_count, count(DISTINCT body ->> 'user_id') AS unique_users,
          count(DISTINCT company_id) AS company_count, body ->> 'surface' AS surface
        FROM usage_events WHERE delete_time IS NULL AND body ->> 'time' >= @from
        GROUP BY menu_key, surface ORDER BY event_count DESC, menu_key`,
        { from: now() - days * DAY },
      );
      return { data: { menus } };
    });
};
