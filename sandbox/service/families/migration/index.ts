import type { Subsystem } from '../../subsystem';

/** Bringing a business over from another system. */
export const migration: Subsystem = {};
