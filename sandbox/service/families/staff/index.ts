import type { Subsystem } from '../../subsystem';

/** Who works for a company, when, and what they may do. */
export const staff: Subsystem = {
  collections: { roles: { right: 'roles' }, shifts: { right: 'users' } },
};
