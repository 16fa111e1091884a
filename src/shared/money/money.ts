import { CodedError } from '../requests/coded-error';

/** An amount as records carry it: a number, or its digits. Nothing counts as 0. */
export type Amount = number | string | null | undefined;

/** What is no number fails here, before it can reach a bill. */
export function readAmount(value: Amount): number {
  const amount = Number(value ?? 0);
  if (!Number.isFinite(amount)) throw unusable();
  return amount;
}

/** Rounds to cents. The service rounds in this very way: any other way differs from it by a cent now and then. */
export function money(value: Amount): number {
  const cents = Math.round((readAmount(value) + Number.EPSILON) * 100);
  // Cents beyond this can't be told apart any more.
  if (!Number.isSafeInteger(cents)) throw unusable();
  return cents / 100 || 0; // never minus zero
}

/** Whether an amount covers another. They may miss each other by a rounding error, but not by a cent. */
export function covers(amount: number, other: number): boolean {
  return amount >= other - 0.009;
}

/** Amounts are shown in whole rupiah: whoever enters the one that they see means all of it. */
export function asShown(entered: number, amount: number): number {
  return entered === Math.round(amount) ? amount : entered;
}

/** What is still to pay on a bill. */
export function balanceDue({ grand_total, paid_total }: { grand_total: number; paid_total?: number }): number {
  return money(Math.max(0, grand_total - Number(paid_total ?? 0)));
}

export function sum(amounts: readonly number[]): number {
  return amounts.reduce((total, amount) => total + amount, 0);
}

/** Spreads an amount in whole cents by weight; the last weight takes what is left. */
export function spread(amount: Amount, weights: readonly number[]): number[] {
  const shares = weights.map(weight => Math.max(0, weight));
  let cents = Math.round(money(amount) * 100);
  let open = sum(shares);
  return shares.map(weight => {
    const share = open > 0 ? Math.min(cents, Math.round((cents * weight) / open)) : 0;
    cents -= share;
    open -= weight;
    return share / 100 || 0;
  });
}

function unusable(): CodedError {
  return new CodedError(
    'INVALID_AMOUNT',
    'An amount here is not a valid number. Correct the price or fee, then try again.',
  );
}
