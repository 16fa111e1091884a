/*
 * Turns a migration run into the texts and markup of the plan panel, from the cards at the top to
 * the count of errors at the end. Nothing here touches the page or the shared state: the functions
 * take a run or its tables and return their part, and the caller decides where it goes. The
 * findings come from small helpers that each return list items, joined in a fixed order: source
 * proof, reconciliation, readiness, warnings. Records may lack fields, so the code falls back to
 * words such as "unavailable" or "unknown" where a zero or a blank would mislead.
 */
import { number } from '../../consoles/shell/format';
import { renderDataTable } from '../../consoles/shell/markup';
import { html, type Markup, raw } from '../../shared/page/html';
import type {
  MigrationRun,
  PlanTable,
  PlanWarning,
  Reconciliation,
  RunSummary,
  TableMode,
} from '../../shared/requests/service/migration/runs';
import { cards, digest, notice } from './areas';

/**
 * The coverage has one row for each of these, in this order. The coverage heading spells out
 * "Eight" and "8" by itself, so a change to this list has to be made there too.
 */
const SCHEMAS = [
  'vorn_data_center',
  'vorn_disconf',
  'vorn_item',
  'vorn_job',
  'vorn_member',
  'vorn_open',
  'vorn_order',
  'vorn_shop',
];
/**
 * Caps the per-record failures and the blockers, each list on its own. Warnings are written in
 * full.
 */
const SHOWN = 50;

/**
 * A run without a mode counts as an initial cutover. Every underscore goes, so "live_staging"
 * reads "live staging".
 */
export function modeOf({ run_mode }: MigrationRun): string {
  return (run_mode || 'initial_cutover').replaceAll('_', ' ');
}

/** Whose data a run brings over: ids alone are soon mixed up. */
export function merchantsOf({ summary }: MigrationRun): string {
  // A run may have no summary or no selection yet; both lists are then empty and the result is an
  // empty string.
  const { enterprises = [], shops = [] } = summary?.selected ?? {};
  const names = (sources: typeof shops) => sources.map(({ id, name }) => name || id).join(', ');
  // An empty group is dropped before joining, so the dot stands only between two groups: companies
  // "A, B" without outlets give just "A, B".
  return [names(enterprises), names(shops)].filter(Boolean).join(' · ');
}

export function planCards(plan: MigrationRun): Markup {
  return cards(
    ['Run mode', modeOf(plan)],
    ['Cycle', number(plan.cycle_number)],
    ['Source rows', number(plan.source_row_count)],
    ['Native rows', number(plan.native_row_count)],
    ['Archived rows', number(plan.archive_row_count)],
    ['Excluded rows', number(plan.excluded_row_count)],
    ['Table coverage', number(plan.table_count)],
  );
}

export function planDigests({ public_id, plan_hash, summary }: MigrationRun): Markup {
  // Without a lineage the run counts as its own root, so "mig-1" gives "root mig-1 · parent none".
  const { root_public_id, parent_public_id, activation_eligible } = summary?.lineage ?? {};
  // Only an exact true makes a run eligible; a missing value reads as "staging only".
  const eligible = activation_eligible === true ? 'activation eligible after proof' : 'staging only';
  const lineage = `root ${root_public_id || public_id} · parent ${parent_public_id || 'none'} · ${eligible}`;
  return html`${raw([digest('Lineage', lineage), digest('Plan hash', plan_hash || 'Unavailable')])}`;
}

/** How much of each schema comes over, and as what. */
export function schemaCoverage(tables: readonly PlanTable[]): Markup {
  // The rows start from the schemas and not from the tables, so a schema without tables still
  // shows, with zeros.
  const rows = SCHEMAS.map(schema => {
    const own = tables.filter(({ source_schema }) => source_schema === schema);
    // Counts tables, not rows, unlike "selected rows" beside it.
    const as = (mode: TableMode) => own.filter(({ migration_mode }) => migration_mode === mode).length;
    return {
      schema,
      tables: own.length,
      'selected rows': selectedRows(own),
      native: as('native'),
      archive: as('archive'),
      excluded: as('excluded'),
    };
  });
  const covered = rows.filter(row => row.tables).length;
  // Sums only what the schema rows hold. Two tables of vorn_item, one of vorn_shop and one of a
  // schema that isn't listed give "2 / 8 schemas · 3 tables".
  const counted = rows.reduce((sum, row) => sum + row.tables, 0);
  // These names are also the keys of the row objects above, so both have to change together.
  const columns = ['schema', 'tables', 'selected rows', 'native', 'archive', 'excluded'];
  return html`${raw(
    digest('Eight-schema coverage', `${covered} / 8 schemas · ${number(counted)} tables`),
  )}<div class="scroll">${raw(renderDataTable(columns, rows))}</div>`;
}

/** One table that couldn't be counted leaves no sum. */
function selectedRows(tables: PlanTable[]): number | 'unavailable' {
  // Null and undefined both count as unknown, while 0 is a real count. Tables with 3 and null rows
  // give "unavailable", not 3.
  if (tables.some(({ selected_rows }) => typeof selected_rows !== 'number')) return 'unavailable';
  // The check above makes the assertion hold. A schema without tables ends at 0.
  return tables.reduce((sum, { selected_rows }) => sum + selected_rows!, 0);
}

export function tableList(tables: readonly PlanTable[]): Markup {
  // A selected count of 0 stays 0, since only null and undefined become "unavailable". An empty
  // date column, by contrast, reads "master snapshot" just like a missing one.
  const rows = tables.map(table => ({
    schema: table.source_schema,
    table: table.source_table,
    mode: table.migration_mode,
    target: (table.target_tables ?? []).join(', '),
    'window column': table.date_column || 'master snapshot',
    selected: table.selected_rows ?? 'unavailable',
    status: table.status,
  }));
  return renderDataTable(['schema', 'table', 'mode', 'target', 'window column', 'selected', 'status'], rows);
}

/** What was proven, what is still open, and what to look at. */
export function planNotices({ summary = {}, warnings = [] }: MigrationRun): Markup {
  const lines = [
    ...verificationNotice(summary),
    ...reconciliationNotices(summary.reconciliation),
    ...readinessNotices(summary),
    ...warnings.map(warningNotice),
  ];
  return html`<ul class="findings">${raw(lines)}</ul>`;
}

export function retainedErrors({ errors = [] }: MigrationRun): Markup {
  // Counts every error on the run, including those already resolved.
  const text = `${number(errors.length)} migration errors are retained with source table and record identities.`;
  return html`<p class="quiet">${errors.length > 0 && text}</p>`;
}

function verificationNotice({ source_verification: proof }: RunSummary): Markup[] {
  if (!proof) return [];
  const counts = [number(proof.row_count), number(proof.table_count)];
  // The strong wording needs both the proof flag and the exact frozen mode. With either one
  // missing, the capture is reported only as recorded.
  if (proof.activation_proof === true && proof.mode === 'exact_frozen_snapshot')
    return [
      notice(
        'SOURCE SNAPSHOT VERIFIED',
        ` · ${counts[0]} rows across ${counts[1]} tables matched both the approved preview digests and the loaded row-chain checksums.`,
        true,
      ),
    ];
  return [
    notice(
      'CAPTURE RECORDED',
      ` · ${counts[0]} loaded rows across ${counts[1]} tables have durable row-chain evidence. Go live can enable this capture after integrity checks. Changes made later in DodaVIV are not included.`,
    ),
  ];
}

const upper = (status: string | undefined) => (status || 'unknown').toUpperCase();

function reconciliationNotices(reconciliation: Reconciliation | undefined): Markup[] {
  if (!reconciliation) return [];
  const {
    status,
    rows_read,
    rows_mapped,
    rows_archived,
    financial_controls = [],
    entity_reconciliation: entities,
  } = reconciliation;
  // Only the passed controls are counted and named; the status in the heading tells whether the
  // whole reconciliation passed.
  const passed = financial_controls.filter(control => control.status === 'passed').length;
  const rows = `${number(rows_read)} rows read, ${number(rows_mapped)} mapped, ${number(rows_archived)} archived`;
  const lines = [
    notice(
      `RECONCILIATION ${upper(status)}`,
      ` · ${rows}; ${number(passed)} financial controls passed.`,
      status === 'passed',
    ),
  ];
  // The per-record lines need their own part of the record; without it the totals stand alone.
  if (!entities) return lines;
  const { records_checked, invariants_checked, failure_count, failures = [] } = entities;
  const checks = `${number(records_checked)} records and ${number(invariants_checked)} relationship/value checks`;
  const failed = `${number(failure_count)} ${failure_count === 1 ? 'failure' : 'failures'}.`;
  lines.push(notice(`PER-RECORD ${upper(entities.status)}`, ` · ${checks}; ${failed}`, entities.status === 'passed'));
  for (const { code, table, source_id, invariant } of failures.slice(0, SHOWN)) {
    const where = `${table || 'unknown table'} · source ${source_id || 'n/a'}`;
    lines.push(notice(code || 'ENTITY_FAILURE', ` · ${where} · ${invariant || 'invariant'}`));
  }
  if (entities.failures_truncated)
    lines.push(html`<li>Additional per-record failures are retained in the run evidence.</li>`);
  return lines;
}

/**
 * A missing readiness is treated as not ready and still yields the review line. A ready one
 * returns early, so blockers it may carry are not listed.
 */
function readinessNotices({ cutover_readiness: readiness }: RunSummary): Markup[] {
  if (readiness?.status === 'ready')
    return [notice('CUTOVER READY', ' · Every populated table passed the current mapping contract.', true)];
  const blockers = readiness?.blockers ?? [];
  // A blocking count of 0 falls through to the number of blockers, as a missing one does: 51
  // blockers without a count read "51".
  const count = number(readiness?.blocking_table_count || blockers.length);
  const lines = [
    notice(
      'WORKFLOW REVIEW',
      ` · ${count} mapping or semantic gaps remain visible below. Retained workflow gaps do not prevent export or Go live; loading and data-integrity failures must still be repaired.`,
    ),
    ...blockers
      .slice(0, SHOWN)
      .map(({ code, table, domain, reason }) =>
        notice(code || 'REVIEW', ` · ${table || domain || 'plan'} · ${reason || 'Review required'}`),
      ),
  ];
  // The rest is worked out from the list that was cut: 51 blockers leave 51 - 50 = 1.
  if (blockers.length > SHOWN)
    lines.push(html`<li>${number(blockers.length - SHOWN)} additional findings are retained in the plan.</li>`);
  return lines;
}

function warningNotice(warning: string | PlanWarning): Markup {
  if (typeof warning === 'string') return notice('REVIEW', ` · ${warning}`);
  const { code, table, message, cause_code, expected_rows, actual_rows } = warning;
  // Both numbers are needed for the comparison, and 0 counts as one. Otherwise the value is false
  // and the filter below drops it together with the other empty parts.
  const isCounted = typeof expected_rows === 'number' && typeof actual_rows === 'number';
  const counts = isCounted && `expected ${number(expected_rows)}, read ${number(actual_rows)}`;
  const parts = [table, message || table, cause_code, counts].filter(Boolean);
  return notice(code || 'REVIEW', ` · ${parts.join(' · ')}`);
}
