import type { Boot, Store, User } from '../../src/shared/records';

interface Session {
  user?: Partial<User>;
  company?: Partial<Boot['company']>;
  stores?: Partial<Store>[];
  permissions?: Boot['permissions'];
}

/** A session record for `state.boot`: one person in one outlet, with what the test cares about. */
export function sessionOf({ user, company, stores = [{}], permissions = {} }: Session = {}): Boot {
  return {
    user: { id: 3, public_id: 'u3', name: 'Sari', role: 'manager', company_id: 1, ...user },
    company: { id: 1, brand_name: 'Kopi Senja', ...company },
    stores: stores.map(store => ({ id: 7, company_id: 1, public_id: 's7', name: 'Kopi Senja Menteng', ...store })),
    permissions,
    session: { selected_store_id: 7 },
    epoch_time: 1_700_000_000_000,
  };
}
