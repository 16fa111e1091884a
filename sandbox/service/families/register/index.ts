import type { Subsystem } from '../../subsystem';
import { adminApprovals } from './admin-approvals';
import { cashierDay } from './cashier-day';
import { guestQr } from './guest-qr';
import { operationReasons } from './operation-reasons';
import { registerData } from './register-data';
import { shifts } from './shifts';

/** What a register loads of its outlet, and what cashiers keep beside the bills. */
export const register: Subsystem = {
  families: [adminApprovals, registerData, operationReasons, cashierDay, shifts, guestQr],
  collections: {
    tables: { right: 'tables' },
    'table-groups': { right: 'tables' },
    reservations: { right: 'reservations', publicId: true },
    'operation-reasons': { path: '/api/features/operation_reasons', right: 'features', readable: true },
  },
  documents: {
    'cashier-profiles': { path: '/api/cashier-profile' },
    'receipt-profiles': { path: '/api/receipt-profile' },
  },
  indexes: { 'guest-codes': ['public_id'], 'register-shifts': ['end_time'] },
};
