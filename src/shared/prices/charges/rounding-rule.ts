import { type Amount, money } from '../../money/money';
import type { Flag, RoundingRule } from '../../records';
import { CodedError } from '../../requests/coded-error';

export const roundingUnits: readonly number[] = Object.freeze([0.01, 0.1, 1, 10, 100, 500, 1000]);

const CALCULATIONS: readonly unknown[] = ['floor', 'round', 'ceil'] satisfies RoundingRule['calculation'][];

/** The rule with its unit as a number; without a rule, down to whole rupiah. */
export function roundingRule(rule: unknown = { calculation: 'floor', unit: 1 }): RoundingRule {
  const { calculation, unit } = (rule ?? {}) as RoundingRule;
  if (!CALCULATIONS.includes(calculation) || !roundingUnits.includes(Number(unit)))
    throw invalid('Choose a valid wipe-off or rounding mode and step.');
  return { calculation, unit: Number(unit) };
}

/** Counts in whole digits: a total such as 1.005 lies just beside its step as a floating-point number. */
export function roundedTotal(total: Amount, rule?: unknown): number {
  const { calculation, unit } = roundingRule(rule);
  const amount = Number(total ?? 0);
  if (!(amount >= 0 && Math.round(amount * 100) <= Number.MAX_SAFE_INTEGER))
    throw invalid('The rounded total is invalid or too large.');

  const [, whole = '', fraction = '', exponent = '0'] = /^(\d+)\.?(\d*)(?:e(.+))?$/.exec(String(amount))!;
  const decimals = fraction.length - Number(exponent);
  const places = Math.max(2, decimals);
  const digits = BigInt(whole + fraction) * 10n ** BigInt(places - decimals);
  const cent = 10n ** BigInt(places - 2);
  const step = BigInt(Math.round(unit * 100)) * cent;

  const rest = digits % step;
  const up = calculation === 'ceil' ? rest > 0n : calculation === 'round' && 2n * rest >= step;
  const cents = Number(((digits / step + (up ? 1n : 0n)) * step) / cent);
  if (cents > Number.MAX_SAFE_INTEGER) throw invalid('The rounded total is too large.');
  return cents / 100;
}

/** What rounding adds to the total; negative when it takes off. */
export function roundingAdjustment(total: Amount, enabled: Flag | null | undefined, rule?: unknown): number {
  return enabled ? money(roundedTotal(total, rule) - money(total)) : 0;
}

function invalid(message: string): CodedError {
  return new CodedError('INVALID_ROUNDING_RULE', message);
}
