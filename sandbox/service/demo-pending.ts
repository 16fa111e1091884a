import type { DemoBusiness } from './demo/demo-business';

/** The least business that people can sign in to. */
export function demoBusiness(_options: { items?: number }): DemoBusiness {
  const password = 'kopi-susu-2024';
  return {
    companies: [{ id: 1, brand_name: 'Kedai Senja', business_type: 'fnb', inventory_scope: 'store' }],
    stores: [
      { id: 1, company_id: 1, public_id: 'senja-menteng', name: 'Menteng', brand_name: 'Kedai Senja', active: true },
      { id: 2, company_id: 1, public_id: 'senja-kemang', name: 'Kemang', brand_name: 'Kedai Senja', active: true },
    ],
    users: [
      {
        id: 1,
        company_id: 1,
        name: 'Ratna',
        email: 'owner@kedai.example',
        password,
        role: 'admin_store',
        demo_title: 'Owner',
      },
      {
        id: 2,
        company_id: 1,
        name: 'Dimas',
        email: 'cashier@kedai.example',
        password,
        pos_pin: '2468',
        role: 'staff',
        work_mode: 'cashier',
        store_ids: [1],
        demo_title: 'Cashier',
      },
    ],
    roles: [],
    resources: {
      items: [{ id: 1, store_id: 1, name: 'Kopi susu', sell_price: 24000 }],
      categories: [{ id: 1, store_id: 1, name: 'Coffee' }],
    },
    tables: {},
  };
}
