/** When the kitchen should prepare a line: first or second. */
export const PRINT_LABELS = ['1ST', '2ND'] as const;

export type PrintLabel = (typeof PRINT_LABELS)[number];

const LEADING_LABEL = new RegExp(`^\\[(${PRINT_LABELS.join('|')})\\]\\s*`);

/** Notes carry their print label in front: "[1ST] no ice". */
export function splitPrintLabel(notes: string | null | undefined): { label: PrintLabel | null; memo: string } {
  const text = notes ?? '';
  const label = LEADING_LABEL.exec(text);
  return { label: (label?.[1] as PrintLabel) ?? null, memo: text.slice(label?.[0].length ?? 0) };
}

export function joinPrintLabel(label: PrintLabel | null, memo: string): string {
  return [label && `[${label}]`, memo.trim()].filter(Boolean).join(' ');
}
