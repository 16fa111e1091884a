/*
 * Serves audits of a migration run: one route makes an audit from the run's plan and blockers, the
 * others list a run's audits or read one with its report. An audit is worked out in full within
 * its request and kept under its own id, so later changes to the run leave it as it was. Only the
 * single read hands out the report; the list and the answer to the creation go through shown,
 * which takes it off.
 */
import { createHash, randomUUID } from 'node:crypto';
import type { AuditEntry, EvidenceAudit } from '../../../../../src/shared/requests/service/migration/evidence';
import { bodyFields } from '../../../request-body';
import { type Family, newRoutes } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';
import { RunBook } from './run-book';

const BASE = '/api/zorim/migrations';
const AUDITS = 'migration-audits';
const SAMPLE = 500;
/** Looked at even where nothing is open. */
const ALWAYS = ['vorn_shop.shop', 'vorn_item.item', 'vorn_member.member_account'];

/**
 * What is kept beyond the public shape: run ties the audit to its run, and time puts the newest
 * first.
 */
interface KeptAudit extends EvidenceAudit {
  run: string;
  time: number;
}

/** Figures about the tables that a plan has questions about. */
export const migrationEvidence: Family = service => {
  const { values } = service;
  const runs = new RunBook(service);
  const shown = ({ run: _run, time: _time, report: _report, ...audit }: KeptAudit): EvidenceAudit => audit;
  return newRoutes()
    .get(`${BASE}/runs/:id/evidence-audits`, c => {
      const { public_id } = runs.find(c.req.param('id'));
      const own = values.entries<KeptAudit>(AUDITS).filter(([, { run }]) => run === public_id);
      const newest = own.map(([, audit]) => audit).sort((one, other) => other.time - one.time);
      return { data: newest.map(shown) };
    })
    .get(`${BASE}/evidence-audits/:audit`, c => {
      const audit = values.get<KeptAudit>(AUDITS, c.req.param('audit'));
      if (!audit) throw notFound('This audit');
      return { data: { ...shown(audit), report: audit.report } };
    })
    .post(`${BASE}/runs/:id/evidence-audits`, async c => {
      const run = runs.find(c.req.param('id'));
      const { plan_hash, summary, tables = [] } = runs.read(run);
      if (!plan_hash) throw new ServiceError(409, 'DODAVIV_PLAN_MISSING', 'This run has no plan yet.');
      // Anything but the exact word full, a missing value included, gives a sample.
      const coverage_mode = (await bodyFields(c)).coverage_mode === 'full' ? 'full' : 'sample';
      const blockers = summary?.cutover_readiness?.blockers ?? [];
      const examined = blockers.length ? blockers : ALWAYS.map(table => ({ table, code: undefined }));
      const entries = examined.map(({ table = '', code }): AuditEntry => {
        // Matched by prefix, so that a blocker on vorn_order.order_payment gathers the payment
        // tables of each month. A blocker without a table has an empty prefix and takes in every
        // table.
        const rows = tables.filter(one => `${one.source_schema}.${one.source_table}`.startsWith(table));
        const count = rows.reduce((sum, { selected_rows }) => sum + (selected_rows ?? 0), 0);
        // With 1,200 selected rows a sample reports 500 and a full audit 1,200; with 80 both
        // report 80.
        const metrics = { rows_examined: coverage_mode === 'full' ? count : Math.min(SAMPLE, count) };
        const proven = { state: 'consistent', metrics, blockers: [] };
        // Only the status dimension can need a review; the other three are consistent throughout.
        const status = code ? { state: 'needs review', metrics, blockers: [code] } : proven;
        return { source_table: table, dimensions: { tenant: proven, relationship: proven, timestamp: proven, status } };
      });
      const audit: KeptAudit = {
        public_id: randomUUID(),
        run: run.public_id,
        time: service.now(),
        status: 'completed',
        coverage_mode,
        plan_hash,
        scope_fingerprint: digest(run.scope),
        source_key: digest('vorn').slice(0, 16),
        audit_hash: digest(entries),
        summary: {
          states: { consistent: 4 * entries.length - blockers.length, 'needs review': blockers.length },
          ...(blockers.length && { blockers: Object.fromEntries(blockers.map(({ code }) => [code, 1])) }),
          tables_examined: entries.length,
          dimension_results: 4 * entries.length,
        },
        report: { entries },
      };
      values.set(AUDITS, audit.public_id, audit);
      c.status(201);
      return { data: shown(audit) };
    });
};

function digest(content: unknown): string {
  // The hash depends on the order of keys and entries, as JSON.stringify writes them in the order
  // they have.
  return createHash('sha256').update(JSON.stringify(content)).digest('hex');
}
