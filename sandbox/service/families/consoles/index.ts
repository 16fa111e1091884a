import type { Subsystem } from '../../subsystem';

/** What the operators of the service see of all companies. */
export const consoles: Subsystem = {};
