import type { ActivationReadiness, IssuedPassword, MigratedAccount } from './launch-records';
import type {
  EvidenceAudit,
  MigrationConfig,
  MigrationPollStatus,
  MigrationRun,
  MigrationTargets,
  SourceInspection,
} from './records';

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
