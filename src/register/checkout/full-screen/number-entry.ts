import { type AmountEntry, pressEntry } from '../../../shared/checkout/amount-entry';
import { followEntry, showEntry } from '../../../shared/checkout/amount-field';
import type { Calculation } from '../../../shared/records';

/** The number of one overlay. */
export interface NumberEntry {
  readonly mode: Calculation;
  readonly value: number;
  set(mode: Calculation, value: string): void;
}

/** Lets the overlay's keys write its number, and tells the listener of every change. */
export function wireNumber(
  form: Element,
  listener: (value: number, mode: Calculation) => void = () => {},
): NumberEntry {
  const unit = form.querySelector<HTMLElement>('[data-adjust-unit].active')?.dataset['adjustUnit'];
  const { value } = form.querySelector<HTMLInputElement>('[name="value"]')!;
  let entry: AmountEntry = { mode: unit === 'fixed' ? 'fixed' : 'percentage', value, fresh: true };
  const change = (next: AmountEntry) => {
    entry = next;
    showEntry(form, entry);
    listener(Number(entry.value), entry.mode);
  };
  followEntry(form, (press, value) => change(pressEntry(entry, press, value)));
  return {
    get mode() {
      return entry.mode;
    },
    get value() {
      return Number(entry.value);
    },
    set: (mode, value) => change({ mode, value, fresh: true }),
  };
}

/** Whether the number can be a discount or a fee. */
export function isInRange({ mode, value }: NumberEntry): boolean {
  return value >= 0 && value <= (mode === 'percentage' ? 100 : 999_999_999);
}
