import type { Subsystem } from '../../subsystem';

/** The company, its outlets and how they work. */
export const settings: Subsystem = {
  collections: { stores: { right: 'stores', publicId: true } },
  documents: { 'payment-methods': { path: '/api/payment-methods', right: 'settings' } },
};
