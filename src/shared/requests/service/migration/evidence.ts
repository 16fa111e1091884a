/*
 * Types the requests that list, start and reread audits of a migration run: the first two go by
 * the run's id, the single read by the audit's.
 */
import type { CodedMessage } from './runs';

export interface MigrationEvidenceRequests {
  /** The newest first. */
  'GET /api/zorim/migrations/runs/{id}/evidence-audits': { reply: { data: EvidenceAudit[] } };
  'POST /api/zorim/migrations/runs/{id}/evidence-audits': {
    /**
     * The selector has one possible value, so a caller chooses only the coverage.
     */
    sent: { table_selector: 'blockers'; coverage_mode: 'sample' | 'full' };
    reply: { data: EvidenceAudit };
  };
  'GET /api/zorim/migrations/evidence-audits/{id}': { reply: { data: EvidenceAudit } };
}

/** Figures about a plan's open questions; no source rows and no merchants. */
export interface EvidenceAudit {
  public_id: string;
  status?: string;
  coverage_mode?: 'sample' | 'full';
  audit_hash?: string;
  plan_hash?: string;
  scope_fingerprint?: string;
  source_key?: string;
  error?: CodedMessage | null;
  summary?: AuditSummary;
  /** Only in the single read. */
  report?: { summary?: AuditSummary; entries?: AuditEntry[] };
}

export interface AuditSummary {
  /**
   * Keys are open: a name that isn't there reads as undefined, although the type says number.
   */
  states?: Record<string, number>;
  blockers?: Record<string, number>;
  tables_examined?: number;
  dimension_results?: number;
}

export interface AuditEntry {
  source_table: string;
  /**
   * Metrics may be missing for a dimension, so check before reading `rows_examined`.
   */
  dimensions: Record<string, { state?: string; metrics?: { rows_examined?: number }; blockers?: string[] }>;
}
