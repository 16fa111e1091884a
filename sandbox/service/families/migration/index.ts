import type { Subsystem } from '../../subsystem';
import { catalogImport } from './catalog-import';
import { migrationRuns } from './runs/run-requests';
import { migrationSource } from './runs/source-requests';

/** Bringing a business over from another system. */
export const migration: Subsystem = { open: [migrationSource, migrationRuns], families: [catalogImport] };
