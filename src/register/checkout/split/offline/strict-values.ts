import { money } from '../../../../shared/money/money';
import { CodedError } from '../../../../shared/requests/coded-error';

/** The device prices a bill only where it comes to the very result of the service; elsewhere it refuses. */
export function onlyOnline(): CodedError {
  return new CodedError(
    'OFFLINE_SPLIT_RECALC_REQUIRED',
    'Reconnect to Wi-Fi before splitting this bill. Its pricing cannot be recalculated safely offline.',
  );
}

export function refuseIf(obstacle: unknown): void {
  if (obstacle) throw onlyOnline();
}

/** A number; 0 for nothing. */
export function strictNumber(value: unknown): number {
  const number = Number(value ?? 0);
  refuseIf(!Number.isFinite(number));
  return number;
}

export function strictMoney(value: unknown): number {
  return money(strictNumber(value));
}

/** Whether any of the values isn't nothing. */
export function anyOf(...values: unknown[]): boolean {
  return values.some(value => strictNumber(value) !== 0);
}
