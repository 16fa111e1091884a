import type { Subsystem } from '../../subsystem';
import { attendance } from './attendance';
import { people } from './people';

/** Who works for a company, when, and what they may do. */
export const staff: Subsystem = {
  families: [people, attendance],
  collections: {
    roles: { right: 'roles', required: ['name'] },
    shifts: {
      right: 'users',
      // Everybody may know who works when.
      readable: true,
      required: ['user_id', 'shift_date', 'start_time', 'end_time'],
      fields: { user_id: 'number' },
      initial: { status: 'scheduled' },
    },
  },
};
