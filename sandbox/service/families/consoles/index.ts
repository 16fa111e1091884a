import type { Subsystem } from '../../subsystem';
import { operatorSession } from './operator-session';

/** What the operators of the service see of all companies. */
export const consoles: Subsystem = {
  // The session's check stands first: what follows it is for operators alone.
  open: [operatorSession],
};
