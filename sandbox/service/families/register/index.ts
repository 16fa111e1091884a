/*
 * Puts together what the register subsystem offers: its route families, its record collections
 * with their rights and required fields, two documents and the fields to index. The functions
 * given as shown add to rows what can be derived from other records, so those names and counts are
 * worked out at reading. The functions given as written pass a row on to the code that must follow
 * its changes.
 */
import type { OrderRow } from '../../bills';
import { keepBooking } from '../../reservations';
import type { KeptRow } from '../../rows/collections';
import type { Subsystem } from '../../subsystem';
import { adminApprovals } from './admin-approvals';
import { cashierPresence } from './cashier-presence';
import { guestQr } from './guest-qr';
import { lanPrinting } from './lan-printing';
import { localRegister } from './local-register';
import { operationReasons } from './operation-reasons';
import { registerData } from './register-data';
import { registerNetwork } from './register-network';
import { registerRequests } from './register-requests';
import { followCheckerMode, registerSettings } from './register-settings';
import { shifts } from './shifts';
import { bookRecords, smallBooks } from './small-books';
import { giveTableCode, tableCodes } from './table-codes';
import { tableGroupMenus } from './table-group-menus';

/** What a register loads of its outlet, and what cashiers keep beside the bills. */
export const register: Subsystem = {
  families: [
    adminApprovals,
    registerData,
    operationReasons,
    smallBooks,
    shifts,
    guestQr,
    lanPrinting,
    localRegister,
    tableGroupMenus,
    tableCodes,
    registerSettings,
    ...[cashierPresence, registerNetwork, registerRequests],
  ],
  collections: {
    tables: {
      path: '/api/tables',
      right: 'tables',
      required: ['name'],
      fields: { table_group_id: 'number', capacity: 'number', surcharge_value: 'number', minimum_spend: 'number' },
      written: giveTableCode,
      // The group's name is looked up for each showing, so a renamed group appears at once on its
      // tables. A table whose group isn't found gets an undefined name.
      shown: ({ records }, rows) =>
        rows.map(row => ({
          ...row,
          table_group_name: records.get<KeptRow<'table-groups'>>('table-groups', Number(row.table_group_id))?.name,
        })),
    },
    'table-groups': {
      right: 'tables',
      required: ['name'],
      initial: { active: true },
      // table_count comes from the tables that point to the group, not from a counter that would
      // have to be kept in step. A group without item_ids counts 0 items.
      shown: ({ records }, rows) =>
        rows.map(row => ({
          ...row,
          table_count: records.count('tables', { where: { table_group_id: row.id } }),
          item_count: row.item_ids?.length ?? 0,
        })),
    },
    reservations: {
      right: 'reservations',
      publicId: true,
      required: ['customer_name', 'party_size'],
      fields: { member_id: 'number', table_id: 'number', party_size: 'number', duration_minutes: 'number' },
      written({ service, row, before }) {
        // Without a row there is no booking to keep; otherwise its earlier state goes along with
        // it.
        if (row) keepBooking(service, row, before);
      },
      // Whoever comes first stands first.
      shown: ({ records }, rows) =>
        rows
          .map(row => {
            // The link is held by the order, as reservation_id, so the order is searched for from
            // here. The first match is taken.
            const order = records.first<OrderRow>('orders', { where: { reservation_id: row.id } });
            // A reservation without an order gets neither field. The mapping makes a new list, so
            // the sort after it leaves the order of the given rows alone.
            return { ...row, ...(order && { order_id: order.id, order_status: order.status }) };
          })
          .sort((one, other) => Number(one['reservation_time']) - Number(other['reservation_time'])),
    },
    ...bookRecords,
    'operation-reasons': { path: '/api/features/operation_reasons', right: 'features', readable: true },
  },
  documents: {
    'cashier-profiles': { path: '/api/cashier-profile' },
    'receipt-profiles': { path: '/api/receipt-profile', written: followCheckerMode },
  },
  indexes: { 'guest-codes': ['public_id'], 'register-shifts': ['end_time'] },
};
