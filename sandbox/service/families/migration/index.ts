import type { Subsystem } from '../../subsystem';
import { catalogImport } from './catalog-import';
import { migratedAccounts } from './launch/accounts';
import { stagedActivation } from './launch/activation';
import { goLive } from './launch/go-live';
import { directMigration } from './migration2/migration2-requests';
import { migrationEvidence } from './runs/evidence-requests';
import { migrationRuns } from './runs/run-requests';
import { migrationSource } from './runs/source-requests';
import { offlinePackages } from './transfer/transfer-requests';

/** Bringing a business over from another system: its menu alone, or all of it. */
export const migration: Subsystem = {
  open: [
    ...[migrationSource, migrationRuns, migrationEvidence, goLive, migratedAccounts, stagedActivation],
    offlinePackages,
    directMigration,
  ],
  families: [catalogImport],
};
