import { typeKey } from '../../../shared/checkout/amount-entry';
import { readNumber } from '../../../shared/screen/fields';

interface TypedAmount {
  /** What the keys have made, which may end in a point. */
  text: string;
  /** The next key begins a new amount. */
  fresh: boolean;
}

/** At most ten digits before the point and two after it. */
const AMOUNT = /^\d{0,10}(\.\d{0,2})?$/;

/** The amount after a key, as digits with a point; null when the key changes nothing. */
export function nextAmount({ text, fresh }: TypedAmount, shown: string, key: string): string | null {
  const value = readNumber(shown);
  // Behind a point that was typed on a keyboard, the keys may bring the rest of the thousands.
  const typed = /\d[.,]\d{0,2}$/.test(shown)
    ? shown.replace(/[.,](?=\d{3}(\D|$))/g, '').replace(',', '.')
    : String(value ?? '');
  const before = text && Number(text) === (value ?? 0) ? text : typed;
  const base = fresh && key !== 'back' && key !== 'clear' ? '' : before;
  const next = typeKey(base, key, 2).replace(/^0+(?=\d)/, '');
  return AMOUNT.test(next) ? next : null;
}
