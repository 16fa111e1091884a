import { money } from '../money/money';
import type { ShiftDetails, ShiftSummary } from '../records';

/** Figures that tell how things stand, not what has happened: the later ones hold. */
const STANDING = /^open_|_time$|version$/;

/** One summary of two spans of time that follow each other. */
export function addSummaries(earlier: ShiftSummary, later: ShiftSummary): ShiftSummary {
  const both = { ...earlier, ...later } as unknown as Record<string, unknown>;
  for (const [name, value] of Object.entries(earlier))
    if (typeof value === 'number' && !STANDING.test(name)) both[name] = money(value + Number(both[name] ?? 0));
  const details: ShiftDetails = { ...later.details };
  for (const name of ['items', 'categories', 'toppings', 'topups', 'bookkeeping'] as const)
    Object.assign(details, { [name]: addRows<object>(earlier.details?.[name], later.details?.[name]) });
  return {
    ...(both as unknown as ShiftSummary),
    start_time: earlier.start_time,
    payments: addRows(earlier.payments, later.payments) ?? [],
    details,
  };
}

/** Rows with the same names become one; a list that the earlier one lacks can't be completed. */
function addRows<Row extends object>(earlier: Row[] | undefined, later: Row[] = []): Row[] | undefined {
  if (!earlier) return undefined;
  const namesOf = (row: Row) => JSON.stringify(Object.values(row).filter(value => typeof value === 'string'));
  const rows = new Map(earlier.map(row => [namesOf(row), row]));
  for (const row of later) {
    const known = rows.get(namesOf(row));
    rows.set(namesOf(row), known ? added(known, row) : row);
  }
  return [...rows.values()];
}

function added<Row extends object>(one: Row, other: Row): Row {
  const figures = Object.entries(other).filter(([, value]) => typeof value === 'number');
  const sums = figures.map(([name, value]) => [name, money(value + Number(one[name as keyof Row] ?? 0))]);
  return { ...one, ...Object.fromEntries(sums) };
}
