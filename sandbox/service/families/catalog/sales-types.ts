import type { Collection } from '../../rows/collections';
import { ServiceError } from '../../service-error';

/** Where orders come from, menus with prices of their own included. */
export const salesTypes: Collection = {
  path: '/api/sales-types',
  right: 'features',
  readable: true,
  required: ['name', 'category'],
  initial: { platform: '', active: true, fee_ids: [], rounding_enabled: false },
  written({ service: { records }, row, before }) {
    if (!row) {
      if (records.first('orders', { store: before!.store_id!, where: { sales_type_id: before!.id } }))
        throw new ServiceError(409, 'SALES_TYPE_USED', 'This sales type has orders. Turn it off instead.');
      return;
    }
    const menu = row.multi_menu as { parent_sales_type_id?: number } | null | undefined;
    if (menu && !records.get('sales-types', Number(menu.parent_sales_type_id)))
      throw new ServiceError(422, 'NO_BASE_SALES_TYPE', 'Choose a base sales type.');
    const channel = row.category === 'take_away' ? 'pickup' : row.category;
    const status = row.active ? 'active' : 'inactive';
    if (row.channel !== channel || row.status !== status) records.change('sales-types', row, { channel, status });
  },
};
