/** Reads that show an outlet's turnover, which some roles may not see. */
export const SHOWS_TOTALS =
  /^\/api\/(dashboard|reports|pos\/reports|register-shifts|register-handovers|register-shift-summary|bookkeeping|pos\/bookkeeping|receivables|order-library)([/?]|$)/;
