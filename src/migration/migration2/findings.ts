/*
 * Turns a failed reconciliation into markup: a heading with the count, the row totals, and the
 * findings in a section that unfolds. When the receiver sent no report, a hint on how to fetch the
 * details takes their place.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type {
  ProductionProgress,
  VerificationFinding,
  VerificationFindings,
} from '../../shared/requests/service/migration/direct';
import { number } from './format';

/** What production found wrong after the import. */
export function verificationFindings(job: string, production?: ProductionProgress | null): Markup | undefined {
  // Any other state, also a missing one, yields nothing to draw.
  if (production?.reconciliation !== 'failed') return undefined;
  const { reconciliation_findings: report, detail, processed_rows, total_rows, skipped_rows } = production;
  // The first count that is present wins, and zero counts as present: 0 actionable of 5 failures
  // shows 0. With no count at all, the heading goes without a number.
  const count = report?.actionable_failure_count ?? report?.failure_count ?? detail?.failed;
  const rest = report
    ? reportMarkup(job, report)
    : html`<p>The installed receiver returned the finding count without its details. Update production, then use Refresh production status to retrieve the failed checks and save them in the local TXT report.</p>`;
  return html`<section class="mig2-findings"><h4>Verification needs attention${typeof count === 'number' && ` · ${number(count)} findings`}</h4>
    <p>${number(processed_rows)} / ${number(total_rows)} rows processed; ${number(skipped_rows)} source rows skipped. Verification has not passed.</p>
    ${raw(rest)}</section>`;
}

function reportMarkup(job: string, report: VerificationFindings): Markup {
  const { findings = [], accepted_historical_exception_count: accepted = 0, retry_guidance, truncated } = report;
  // Shown when at least one exception was accepted; its total covers all failures, not just the
  // actionable ones.
  const exceptions = html`<p><b>${number(accepted)} owner-reviewed historical exceptions retained.</b> Original amounts and payment records remain unchanged. These remain flagged and do not certify native verification. Total findings including these exceptions: ${number(report.failure_count)}.</p>`;
  return html`${raw(accepted > 0 && exceptions)}${raw(!!retry_guidance && html`<p>${retry_guidance}</p>`)}
    <details data-section="findings of ${job}"><summary>Show ${number(findings.length)} detailed findings${truncated && ' (limited list)'}</summary>
      <ol>${raw(findings.map(findingMarkup))}</ol></details>`;
}

function findingMarkup(finding: VerificationFinding): Markup {
  const { code, source_id, invariant } = finding;
  // Compared with undefined and null, so that a source id of 0 is still shown.
  const source = source_id === undefined || source_id === null ? '' : ` · source ${source_id}`;
  return html`<li><b>${code}</b> · ${placeOf(finding)}${source}${!!invariant && ` · ${invariant}`}<small>${JSON.stringify(finding)}</small></li>`;
}

function placeOf({ table, source_schema, source_table, metric, group }: VerificationFinding): string | undefined {
  // An empty part is dropped before joining, so a table without a schema has no leading dot; if
  // both are missing, the metric or the group names the place.
  return table || [source_schema, source_table].filter(Boolean).join('.') || metric || group;
}
