import type { DemoBusiness } from './demo/demo-business';
import { company, outlets } from './demo/outlets';
import { roles, users } from './demo/staff';

/** The café's people, until its menu can be read. */
export function demoBusiness(_options: { items?: number }): DemoBusiness {
  const items = [{ id: 1, store_id: 1, name: 'Kopi susu', sell_price: 24000 }];
  return { companies: [company], stores: outlets, users, roles, resources: { items }, tables: {} };
}
