import type { DirectMigrationRequests } from './direct';
import type { MigrationEvidenceRequests } from './evidence';
import type { MigrationLaunchRequests } from './launch';
import type { MigrationRunRequests } from './runs';
import type { MigrationSourceRequests } from './source';
import type { MigrationTransferRequests } from './transfer';
import type { WorkbookRequests } from './workbooks';

/**
 * Bringing merchants over from an earlier system. Reads of a run end in `_fresh` and a number that is never the same:
 * it means nothing, but keeps old copies from answering.
 */
export interface MigrationRequests
  extends MigrationSourceRequests,
    MigrationRunRequests,
    MigrationEvidenceRequests,
    MigrationLaunchRequests,
    MigrationTransferRequests,
    DirectMigrationRequests,
    WorkbookRequests {}
