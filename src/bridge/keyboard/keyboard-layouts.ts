/*
 * Decides which keys a field gets and whether they are split, as pure rules without drawing
 * anything. Field attributes choose between letters and digits and fill the variable places of the
 * digit pad; window width and the person's preference choose between full and split.
 */
import { inputModeFor } from './input-modes';
import { fieldType, type TextField, takesOnlyDigits } from './text-fields';

export type KeyboardLayout = 'full' | 'split';

const NARROW = 760;
const WIDE = 900;

/**
 * Each character is one key. Both sets need four rows, since letterKeys puts shift and backspace
 * around the fourth.
 */
export const LETTER_ROWS = ['1234567890', 'qwertyuiop', 'asdfghjkl', 'zxcvbnm'];
export const SYMBOL_ROWS = ['1234567890', '@#$%&-+()/', `*"':;!?_=`, '.,[]{}\\|'];

export function layoutFor(field: TextField): 'numeric' | 'letters' {
  // The mode comes from inputModeFor because the attribute itself reads "none" while the keyboard
  // holds the field.
  const numeric =
    ['number', 'tel'].includes(fieldType(field)) || ['numeric', 'decimal', 'tel'].includes(inputModeFor(field));
  return numeric ? 'numeric' : 'letters';
}

/** Split, each half lies under one thumb. */
export function keyboardLayout(width: number, preference: KeyboardLayout | null, numeric: boolean): KeyboardLayout {
  if (numeric || width < NARROW) return 'full';
  return preference ?? (width >= WIDE ? 'split' : 'full');
}

export function canSplit(width: number): boolean {
  return width >= NARROW;
}

export function splitRow<Row extends string | readonly unknown[]>(row: Row): [left: Row, right: Row] {
  // An odd key goes to the left: nine letters become five and four.
  const middle = Math.ceil(row.length / 2);
  return [row.slice(0, middle) as Row, row.slice(middle) as Row];
}

export function numericKeyRows(field: TextField): string[][] {
  const telephone = isTelephone(field);
  let extra = 'next';
  if (telephone) extra = '+';
  else if (allowsNegative(field)) extra = '-';
  return [
    ['1', '2', '3', 'backspace'],
    ['4', '5', '6', 'clear'],
    ['7', '8', '9', extra],
    [telephone ? '*' : '00', '0', numericCorner(field, telephone), 'done'],
  ];
}

export function allowsNegative(field: TextField): boolean {
  // A missing or empty `min` becomes NaN and offers no minus key; "-10" does, "0" doesn't.
  const minimum = Number(field.getAttribute('min') || Number.NaN);
  return Number.isFinite(minimum) && minimum < 0;
}

function numericCorner(field: TextField, telephone: boolean): string {
  if (telephone) return '#';
  return inputModeFor(field) === 'decimal' || field.getAttribute('step')?.includes('.') ? '.' : '000';
}

function isTelephone(field: TextField): boolean {
  return !takesOnlyDigits(field) && [fieldType(field), inputModeFor(field)].includes('tel');
}
