/*
 * Edits the opening cash field key by key: one shared function reads its text, applies a change
 * and writes it back.
 */
import { $ } from '../../shell/dom';

/** The keys beside the amount with which a shift opens. */
export function typeOpeningCashDigit(digit: string): void {
  changeOpeningCash(cash => (cash === '0' ? digit : cash + digit));
}

export function deleteOpeningCashDigit(): void {
  changeOpeningCash(cash => cash.slice(0, -1));
}

export function clearOpeningCash(): void {
  changeOpeningCash(() => '0');
}

function changeOpeningCash(change: (cash: string) => string): void {
  const field = $<HTMLInputElement>('#cashier-opening-cash');
  // Empty or unreadable text becomes 0, and so does a negative amount.
  if (field) field.value = String(Math.max(0, Number(change(field.value)) || 0));
}
