import type { Subsystem } from '../../subsystem';
import { settingsMap } from './settings-map';

/** The company, its outlets and how they work. */
export const settings: Subsystem = {
  families: [settingsMap],
  collections: {
    stores: { right: 'stores', publicId: true },
    // records of a named kind, with fields of their own
    evaluations: { path: '/api/features/evaluations', right: 'features' },
    'listed-payment-methods': { path: '/api/features/payment_methods', right: 'features' },
  },
  documents: {
    companies: { path: '/api/company', of: 'company', right: 'stores' },
    'payment-methods': { path: '/api/payment-methods', right: 'settings' },
    'sales-settings': { path: '/api/sales-settings', right: 'features' },
  },
  indexes: { settings: ['store_id'] },
};
