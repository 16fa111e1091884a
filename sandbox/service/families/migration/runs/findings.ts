/*
 * Holds the fixed messages and blockers that a migration run can report, and builds the two kinds
 * that depend on a table: the warning of a preview and the error of a stopped worker. Nothing here
 * decides when a finding applies; the callers pick it and hand in the tables and times.
 */
import type {
  CodedMessage,
  PlanTable,
  PlanWarning,
  ReadinessBlocker,
  RunError,
} from '../../../../../src/shared/requests/service/migration/runs';

/** What the service found wrong, in its own words. */
export const PREVIEW_FAILURE: CodedMessage = {
  code: 'DODAVIV_SOURCE_MISMATCH',
  message: 'The source changed while its rows were counted. Stop the old outlets or choose a window that has ended.',
};

export function previewWarnings(tables: readonly PlanTable[]): PlanWarning[] {
  // Takes the last payment table of the list, as there is one for each month. The list must hold
  // at least one, or the destructuring throws.
  const { source_schema, source_table, selected_rows } = tables.findLast(table =>
    /^order_payment/.test(table.source_table),
  )!;
  // A table without a count is taken as 0. The warning then reports three rows more than expected,
  // such as 103 for 100.
  const expected_rows = selected_rows ?? 0;
  return [
    {
      code: 'SOURCE_COUNT_MISMATCH',
      table: `${source_schema}.${source_table}`,
      message: 'Payments arrived while the table was read.',
      cause_code: 'ROWS_CHANGED',
      expected_rows,
      actual_rows: expected_rows + 3,
    },
  ];
}

export const GAPS_REMAIN: CodedMessage = {
  code: 'WORKFLOW_GAPS_RETAINED',
  message: 'The data is complete. Some ways of working of the old outlets have no counterpart yet.',
};

/**
 * Tables are written as schema.table without a month, the form that the evidence audits match by
 * prefix.
 */
export const WORKFLOW_GAPS: ReadinessBlocker[] = [
  {
    code: 'POINTS_EXPIRY_UNMAPPED',
    table: 'vorn_member.member_point_log',
    domain: 'members',
    reason: 'Points that expire after a year would stay valid.',
  },
  {
    code: 'SPLIT_TENDER_UNMAPPED',
    table: 'vorn_order.order_payment',
    domain: 'payments',
    reason: 'Deposits paid before the order have no payment method here.',
  },
  {
    code: 'COMBO_CHOICE_REVIEW',
    table: 'vorn_item.combo_item',
    domain: 'catalog',
    reason: 'Combos whose parts have their own price need a decision.',
  },
];

/** The table at which a worker gave up. */
export function stopError(
  { source_schema, source_table }: PlanTable,
  create_time: number,
  resolved: boolean,
): RunError {
  const message = 'The connection to the source broke off. Rows saved so far are kept; resume to go on from here.';
  return { code: 'SOURCE_CONNECTION_LOST', source_schema, source_table, message, resolved, create_time };
}
