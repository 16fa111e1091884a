import type { KeptRow, Write } from '../../rows/collections';
import { ServiceError } from '../../service-error';
import type { Subsystem } from '../../subsystem';
import { attendance } from './attendance';
import { people } from './people';

/** Without their role, its people could do nothing any more. */
function keepUsedRole({ service: { records }, row, before }: Write<KeptRow<'roles'>>): void {
  if (!row && records.count('users', { where: { role_profile_id: before!.id } }))
    throw new ServiceError(409, 'ROLE_IN_USE', 'People still have this role. Give them another one first.');
}

/** Who works for a company, when, and what they may do. */
export const staff: Subsystem = {
  families: [people, attendance],
  collections: {
    roles: { right: 'roles', required: ['name'], written: keepUsedRole },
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
