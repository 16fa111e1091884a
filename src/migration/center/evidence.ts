/*
 * Runs evidence scans for the blocker rows of the current plan and draws their results. A scan
 * posts its mode, reads the finished audit again for its report, puts it first in
 * `state.migration.evidenceAudits` and renders it; loading fills the same list from the service.
 * The plan can change during a request, so its id is kept at the start and compared before shared
 * state or the result area is touched. `scanned` holds the buttons disabled until the scan ends.
 */
import { number } from '../../consoles/shell/format';
import { $, renderDataTable } from '../../consoles/shell/markup';
import { state } from '../../consoles/shell/state';
import { toast, toastFailure } from '../../consoles/shell/toast';
import { html, type Markup, raw } from '../../shared/page/html';
import type { DataOf } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { EvidenceAudit } from '../../shared/requests/service/migration/evidence';
import type { MigrationRun } from '../../shared/requests/service/migration/runs';
import { cards, digest, drawArea, emptyNote, loadingNote, notice } from './areas';
import { read, runPath, send } from './requests';

const RESULT = 'migration-evidence-result';
/**
 * The sentence below the check table writes this limit out as 200, so the two have to change
 * together.
 */
const SHOWN_CHECKS = 200;
const SCANNED = ['ready', 'completed', 'failed', 'paused'];
const BUTTONS = { sample: 'migration-evidence-sample', full: 'migration-evidence-full' } as const;

/** The plan whose blocker rows are being scanned. A scan of one plan says nothing about another. */
let scanned: string | undefined;

export function updateMigrationEvidenceControls(): void {
  const { plan, opening } = state.migration;
  // `scanned` blocks the buttons for whichever plan is now shown, so a second scan can't start
  // while one for an earlier plan is still running.
  const mayScan = !!plan && !opening && !scanned && isScannable(plan);
  for (const id of Object.values(BUTTONS)) $<HTMLButtonElement>(`#${id}`)!.disabled = !mayScan;
}

export function isScannable({ public_id, plan_hash, status = '', summary }: MigrationRun): boolean {
  // A run without a status falls back to an empty text, which is not in the list, and so can't be
  // scanned.
  return !summary?.offline_transfer && !!public_id && !!plan_hash && SCANNED.includes(status);
}

function isCurrent(id: string): boolean {
  return state.migration.plan?.public_id === id;
}

export async function runMigrationEvidence(mode: 'sample' | 'full'): Promise<void> {
  const id = state.migration.plan?.public_id;
  if (!id || scanned) return;
  // Set before the first `await`, so that a second click during the request returns at the check
  // above.
  scanned = id;
  updateMigrationEvidenceControls();
  const button = $(`#${BUTTONS[mode]}`)!;
  const { textContent: rest } = button;
  button.textContent = mode === 'full' ? 'Scanning all blocker rows…' : 'Sampling blocker rows…';
  drawArea(
    RESULT,
    loadingNote(
      'Running aggregate-only tenant, relationship, timestamp, and status checks. Source rows and identifiers will not be returned…',
    ),
  );
  try {
    const scope: SentTo<'POST /api/zorim/migrations/runs/{id}/evidence-audits'> = {
      table_selector: 'blockers',
      coverage_mode: mode,
    };
    const made = await send<DataOf<'POST /api/zorim/migrations/runs/{id}/evidence-audits'>>(
      `${runPath(id)}/evidence-audits`,
      scope,
    );
    // The report is an extra: if reading it fails, the audit from the scan is shown without it and
    // the scan still counts as done. For a plan no longer shown the read is skipped.
    const audit = isCurrent(id) ? await withReport(made).catch(() => made) : made;
    if (isCurrent(id)) {
      // An audit already listed moves to the front instead of appearing twice: with a and b
      // listed, a new b gives b, a.
      const others = state.migration.evidenceAudits.filter(({ public_id }) => public_id !== audit.public_id);
      state.migration.evidenceAudits = [audit, ...others];
      renderMigrationEvidence(audit);
    }
    toast('Aggregate mapping evidence scan completed. Human review is still required.');
  } catch (error) {
    toastFailure(error);
    // Replaces the loading note with whatever audits the service holds for this plan. That
    // function handles its own read failures, so nothing is thrown from here.
    if (isCurrent(id)) await loadMigrationEvidenceAudits();
  } finally {
    // Cleared before the controls are updated, since they stay disabled while it is set. Being in
    // `finally`, this also happens after a failure.
    scanned = undefined;
    button.textContent = rest;
    updateMigrationEvidenceControls();
  }
}

/** Only the single read brings it. */
function withReport({ public_id }: EvidenceAudit): Promise<EvidenceAudit> {
  return read<DataOf<'GET /api/zorim/migrations/evidence-audits/{id}'>>(
    `evidence-audits/${encodeURIComponent(public_id)}`,
  );
}

export async function loadMigrationEvidenceAudits(): Promise<void> {
  const id = state.migration.plan?.public_id;
  if (!id) return;
  // Audits already in state stay visible during the read; the loading note is only for an empty
  // list.
  if (!state.migration.evidenceAudits.length) drawArea(RESULT, loadingNote('Reading the evidence of this plan…'));
  try {
    const audits = await read<DataOf<'GET /api/zorim/migrations/runs/{id}/evidence-audits'>>(
      `${runPath(id)}/evidence-audits`,
    );
    // Only the first audit is read singly, because it is the one rendered by default. Both reads
    // share this `try`, so a failure of either empties the list and shows the message.
    const newest = audits[0] && (await withReport(audits[0]));
    if (!isCurrent(id)) return;
    state.migration.evidenceAudits = newest ? [newest, ...audits.slice(1)] : [];
    renderMigrationEvidence();
  } catch (error) {
    if (!isCurrent(id)) return;
    state.migration.evidenceAudits = [];
    drawArea(RESULT, emptyNote((error as Error).message));
  }
}

/**
 * Called without an audit, it takes the first one in state. The offline case is tested before the
 * audit, so an offline plan shows its note even when audits are listed.
 */
export function renderMigrationEvidence(audit: EvidenceAudit | undefined = state.migration.evidenceAudits[0]): void {
  const { plan } = state.migration;
  if (!plan) drawArea(RESULT, emptyNote('Build a frozen plan first.'));
  else if (plan.summary?.offline_transfer)
    drawArea(
      RESULT,
      emptyNote(
        'This package binds the source PC’s reviewed evidence. Further source scans and resync run on that PC; production verifies the installed offline snapshot.',
      ),
    );
  else if (!audit) drawArea(RESULT, emptyNote('No aggregate evidence scan has been run for this plan.'));
  else drawArea(RESULT, auditMarkup(audit));
}

export function auditMarkup(audit: EvidenceAudit): Markup {
  const { status, coverage_mode, audit_hash, plan_hash, scope_fingerprint, source_key, error, report } = audit;
  // The audit's own summary wins, even an empty one; the report's is used only when the first is
  // null or undefined. With neither, the counts are undefined and `countTable` leaves its tables
  // out.
  const { states, blockers, tables_examined, dimension_results } = audit.summary ?? report?.summary ?? {};
  const known = (text: string | undefined) => text || 'Unavailable';
  return html`${raw([
    cards(
      ['Status', (status || 'unknown').toUpperCase()],
      ['Coverage', coverage_mode || '—'],
      ['Tables', number(tables_examined)],
      ['Checks', number(dimension_results)],
      ['Approvals', '0 · review required'],
    ),
    digest('Evidence audit hash', known(audit_hash)),
    digest(
      'Immutable binding',
      `plan ${known(plan_hash)} · scope ${known(scope_fingerprint)} · source ${known(source_key)}`,
    ),
    error &&
      html`<ul class="findings">${raw(
        notice(error.code || 'FAILED', ` · ${error.message || 'Evidence scan failed.'}`),
      )}</ul>`,
    countTable('state', states),
    countTable('blocker', blockers),
    checkTable(report?.entries ?? []),
  ])}<ul class="findings">${raw(
    notice(
      'REVIEW REQUIRED',
      ' · This report measures evidence. It does not approve enum meanings, relationships, formulas, or activation.',
    ),
  )}</ul>`;
}

function countTable(name: string, counts: Record<string, number> | undefined): Markup | undefined {
  if (!counts) return undefined;
  // The computed key has to equal the column name given to the table. For the name `state`, a
  // count of 12 under `matched` becomes a row with state `matched` and results 12.
  const rows = Object.entries(counts).map(([key, results]) => ({ [name]: key, results }));
  return renderDataTable([name, 'results'], rows);
}

function checkTable(entries: NonNullable<NonNullable<EvidenceAudit['report']>['entries']>): Markup | undefined {
  // Makes one row per table and dimension, so 3 tables with 4 dimensions each give 12 rows. `??`
  // keeps a count of 0 visible, while `||` turns an empty blocker list, joined to an empty text,
  // into a dash.
  const rows = entries.flatMap(({ source_table, dimensions }) =>
    Object.entries(dimensions).map(([dimension, { state: result, metrics, blockers }]) => ({
      table: source_table,
      dimension,
      state: result || 'unknown',
      'rows examined': metrics?.rows_examined ?? '—',
      blockers: blockers?.join(', ') || '—',
    })),
  );
  if (!rows.length) return undefined;
  const bound = `${number(entries.length)} table reports are bound to this audit. No source rows or tenant identifiers were returned.`;
  // With 250 rows the sentence says 200 of 250; with exactly 200 this is false and adds nothing.
  const cut = rows.length > SHOWN_CHECKS && ` Showing the first 200 of ${number(rows.length)} aggregate checks.`;
  return html`<div class="scroll">${raw(
    renderDataTable(['table', 'dimension', 'state', 'rows examined', 'blockers'], rows.slice(0, SHOWN_CHECKS)),
  )}</div><ul class="findings">${raw(notice('AGGREGATE ONLY', ` · ${bound}${cut || ''}`))}</ul>`;
}
