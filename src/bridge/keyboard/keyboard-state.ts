import { type KeyboardLayout, layoutFor } from './keyboard-layouts';
import type { TextField } from './text-fields';

/** The page's one keyboard. */
export const keyboard = {
  panel: null as HTMLElement | null,
  /** What the keyboard types into. */
  activeField: null as TextField | null,
  /** Has keys of its own on the page, and is kept from the system's keyboard. Never set beside `activeField`. */
  dedicatedField: null as HTMLElement | null,
  mode: 'letters' as 'letters' | 'symbols' | 'numeric',
  /** The next letter is a capital. */
  shift: false,
  layoutPreference: null as KeyboardLayout | null,
  /** A tap outside the active field has begun; its click decides what becomes of the keyboard. */
  pointerActionPending: false,
};

export function isOpen(): boolean {
  return !!keyboard.panel && !keyboard.panel.hidden;
}

export function typesNumbers(): boolean {
  return !!keyboard.activeField && layoutFor(keyboard.activeField) === 'numeric';
}
