import type { Subsystem } from '../../subsystem';
import { catalogImport } from './catalog-import';

/** Bringing a business over from another system. */
export const migration: Subsystem = { families: [catalogImport] };
