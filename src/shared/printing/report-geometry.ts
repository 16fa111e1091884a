/** Where everything stands on the paper of a report, in dots. */
export const REPORT_PAPER = { row: 30, text: 24, margin: 12, rule: 8 } as const;
