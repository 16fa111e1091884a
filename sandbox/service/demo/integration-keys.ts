import { tokenDigest } from '../secrets';
import type { Row } from './demo-business';
import { company } from './outlets';
import { users } from './staff';
import { DAY_MS } from './tills';

/** Opens the demo company's data to whoever reads the start message. */
export const openApiKey = 'kvo_live_demo_kopi-nusantara';

/** What the company has connected, or tried to. Only the first of its keys is known to anybody. */
export function integrationKeys(now: number): Row[] {
  const key = (id: number, name: string, token_prefix: string, daysAgo: number, more: object): Row => ({
    id,
    company_id: company.id,
    name,
    public_id: `key-${id}`,
    token_prefix,
    token_digest: null,
    active: true,
    create_time: now - daysAgo * DAY_MS,
    created_by_name: users[0]!.name,
    ...more,
  });
  const scopes = ['company:read', 'stores:read', 'catalog:read', 'inventory:read', 'orders:read'];
  return [
    key(3, 'Trying the open API', 'kvo_live_demo', 3, { scopes, token_digest: tokenDigest(openApiKey) }),
    key(1, 'Accounting sync', 'kvo_live_63z1', 40, {
      scopes: ['orders:read', 'catalog:read'],
      last_used_time: now - DAY_MS / 12,
    }),
    key(2, 'Old stock tool', 'kvo_live_c7y4', 200, { scopes: ['inventory:read'], active: false }),
  ];
}
