import type { Calculation } from '../records';

/** A percentage or an amount, as it is typed on a keypad of the page. */
export interface AmountEntry {
  mode: Calculation;
  value: string;
  /** The next key begins a new value. */
  fresh: boolean;
}

export const ENTRY_KEYS = ['1', '2', '3', '4', '5', 'back', '6', '7', '8', '9', '0', '.'];
export const ENTRY_PRESETS = ['15', '10', '5'];

const LONGEST = 12;

/**
 * What a key of the page's keypads makes of a number: a digit, "00", ".", "back" or "clear". A third digit behind a point
 * shows that it parts the thousands of an amount: "5.000" is five thousand rupiah, and not five.
 */
export function typeKey(text: string, key: string, decimals = LONGEST, mode: Calculation = 'fixed'): string {
  if (key === 'clear') return '';
  if (key === 'back') return text.slice(0, -1);
  if (key === '.') return text.includes('.') ? text : `${text || '0'}.`;
  const next = text === '0' ? key : text + key;
  const joined = mode === 'fixed' ? next.replace(/^([1-9]\d*)\.(?=\d{3}$)/, '$1') : next;
  const [, fraction = ''] = joined.split('.');
  return text.length >= LONGEST || fraction.length > decimals ? text : joined;
}

export type EntryPress = 'unit' | 'preset' | 'key';

/** The entry after a press; what isn't on the keypad changes nothing. */
export function pressEntry(entry: AmountEntry, press: EntryPress, value: string, decimals?: number): AmountEntry {
  if (press === 'unit' && (value === 'percentage' || value === 'fixed')) return { mode: value, value: '', fresh: true };
  if (press === 'preset' && ENTRY_PRESETS.includes(value)) return { mode: 'percentage', value, fresh: true };
  if (press !== 'key' || !ENTRY_KEYS.includes(value)) return entry;
  const text = entry.fresh && value !== 'back' ? '' : entry.value;
  return { ...entry, value: typeKey(text, value, decimals, entry.mode), fresh: false };
}
