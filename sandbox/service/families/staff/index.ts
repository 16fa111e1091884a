import type { Subsystem } from '../../subsystem';
import { people } from './people';

/** Who works for a company, when, and what they may do. */
export const staff: Subsystem = {
  families: [people],
  collections: { roles: { right: 'roles' }, shifts: { right: 'users' } },
};
