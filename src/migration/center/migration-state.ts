import type { EvidenceAudit } from '../../shared/requests/service/migration/evidence';
import type {
  ActivationReadiness,
  IssuedPassword,
  MigratedAccount,
} from '../../shared/requests/service/migration/launch';
import type { MigrationRun } from '../../shared/requests/service/migration/runs';
import type {
  MigrationConfig,
  MigrationTargets,
  SourceInspection,
} from '../../shared/requests/service/migration/source';

/** How the console's own reading of a run's status goes, which says nothing about the run. */
export interface MigrationPollStatus {
  /** The run that was read last. */
  runId?: string;
  lastSuccess?: number;
  pending?: boolean;
  startedTime?: number;
  error?: string | null;
}

/** What the migration centre knows, as long as the page lives. The records are the service's, as they were last read. */
export interface MigrationState {
  config: MigrationConfig | null;
  targets: MigrationTargets | null;
  inspection: SourceInspection | null;
  /** The run that the plan panel shows. */
  plan: MigrationRun | null;
  /** The run that was pressed, until it has been read: nothing can be started meanwhile. */
  opening: { id: string } | null;
  /** Rises with each run that the operator opens: a plan that took longer doesn't push it out. */
  openings: number;
  runs: MigrationRun[];
  /** Those of the shown plan, the newest first. */
  evidenceAudits: EvidenceAudit[];

  selectedEnterprises: Set<string>;
  selectedShops: Set<string>;
  /** They stay out when their company is chosen again. */
  excludedShops: Set<string>;
  mappingChoices: Map<string, { action: 'create' | 'merge'; storeId: string }>;
  /** Rises with every change of what a plan is built from: a plan built for an older one is dropped. */
  scopeRevision: number;
  /** Previews of an earlier choice: they go on in the service, but don't come back by themselves. */
  abandonedPlans: Set<string>;
  buildPending: boolean;
  startPending: { public_id: string; plan_hash: string | null | undefined } | null;

  refreshGeneration: number;
  refreshPromise: Promise<void> | null;
  refreshController: AbortController | null;
  pollStatus: MigrationPollStatus | null;
  /** Commands on their way, as "run/command". */
  actionsPending: Set<string>;

  /** The run whose staged activation is open. */
  activation: { id: string; data: ActivationReadiness | null } | null;
  /** The run whose passwords are open; the secret is shown once. */
  accounts: {
    id: string;
    rows: MigratedAccount[];
    secret: (IssuedPassword & { userId: string }) | null;
    isIssuing?: boolean;
  } | null;
  /** Makes the address of every status reading its own, so that no cache answers it. */
  statusRequestSequence: number;
}

export function newMigrationState(): MigrationState {
  return {
    config: null,
    targets: null,
    inspection: null,
    plan: null,
    opening: null,
    openings: 0,
    runs: [],
    evidenceAudits: [],
    selectedEnterprises: new Set(),
    selectedShops: new Set(),
    excludedShops: new Set(),
    mappingChoices: new Map(),
    scopeRevision: 0,
    abandonedPlans: new Set(),
    buildPending: false,
    startPending: null,
    refreshGeneration: 0,
    refreshPromise: null,
    refreshController: null,
    pollStatus: null,
    actionsPending: new Set(),
    activation: null,
    accounts: null,
    statusRequestSequence: 0,
  };
}
