/*
 * Lists two integration keys of the first outlet's company, one active and one switched off, with
 * times counted back from `now`.
 */
import type { MoreRows } from './more-rows';
import { DAY_MS } from './tills';

/** What the company has connected, or tried to. */
export const integrations: MoreRows = ({ outlets, users, now }) => {
  const company_id = outlets[0]!.outlet.company_id;
  const key = (id: number, name: string, daysAgo: number, more: object) => ({
    ...{ id, company_id, name, public_id: `key-${id}`, token_prefix: `kvo_${(id * 7919).toString(36)}` },
    ...{ active: true, create_time: now - daysAgo * DAY_MS, created_by_name: users[0]!.name, ...more },
  });
  // Fields in `more` are spread last and win, which is how the second key becomes inactive.
  return {
    'integration-keys': [
      key(1, 'Accounting sync', 40, { scopes: ['orders:read', 'catalog:read'], last_used_time: now - DAY_MS / 12 }),
      key(2, 'Old stock tool', 200, { scopes: ['inventory:read'], active: false }),
    ],
  };
};
