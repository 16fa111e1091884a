/*
 * Lets callers write optional sections and rows inline: falsy entries are dropped before the copy
 * is put together.
 */
import { oneLine } from '../../shared/printing/written-notes';
import type { PrintCopy } from './print-copy';
import type { PrintRow, PrintSection } from './print-model';

export type Maybe<T> = T | false | '' | 0 | null | undefined;

export function present<T>(parts: Maybe<T>[]): T[] {
  return parts.filter(Boolean) as T[];
}

/** The blocks that have something to say, with a rule between two of them. */
export function betweenRules(blocks: Maybe<PrintSection>[][]): PrintSection[] {
  // Empty blocks go before rules are placed, so [[a], [null], [b]] gives a, one rule, b.
  return blocks
    .map(block => present(block))
    .filter(block => block.length)
    .flatMap((block, index) => (index ? [{ type: 'rule' }, ...block] : block));
}

export function rows(...rows: Maybe<PrintRow>[]): PrintSection {
  // Stays a section even when no row is left, so its block still counts as filled.
  return { type: 'rows', rows: present(rows) };
}

export function memo({ order, term }: PrintCopy, bold = true): Maybe<PrintSection> {
  // Without notes the result is falsy, and `present` drops it.
  return order.notes && { type: 'note', label: term('note'), text: oneLine(order.notes), bold };
}
