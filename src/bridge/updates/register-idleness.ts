/*
 * Judges whether the register is at rest, from the time since the last input and from the screen
 * that is open. A quiet sign-in screen counts as well as the views of a signed-in register, so
 * idleScreenOpen asks for it before it requires a user.
 */
import { isSigningIn } from '../../shell/account/sign-in';
import { androidPosHost } from '../../shell/android-host';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import { nativeAppUpdate } from './app-update-state';

export const IDLE_AFTER_MS = 120_000;

export function millisecondsSinceInput(): number {
  return Date.now() - nativeAppUpdate.lastInteraction;
}

const IDLE_VIEWS = ['sale', 'catalog', 'tables'];

/** The screen is one at which a register is left alone. */
export function idleScreenOpen(): boolean {
  if (nativeAppUpdateAuthReady()) return true;
  if (!state.boot?.user || state.route !== 'pos') return false;
  const { posView, cashierSettingsTab } = state;
  if (IDLE_VIEWS.includes(posView) || (posView === 'settings' && cashierSettingsTab === 'about')) return true;
  // It can't sell anyway until it finds its main register.
  return androidPosHost() && !!$<HTMLDialogElement>('#zazavevo-status[open]') && offline.zazavevoOrderBlocked();
}

/**
 * Joining without an argument puts a comma between the two, which makes one selector list. Forms
 * that are hidden don't count.
 */
const SIGN_IN_FIELDS = ['input', 'textarea'].map(field => `#auth-screen form:not(.hidden) ${field}`).join();

/** Nobody is signing in on the tablet's sign-in screen. */
export function nativeAppUpdateAuthReady(): boolean {
  if (!androidPosHost() || !$('#auth-screen:not(.hidden)') || isSigningIn()) return false;
  const fields = $$<HTMLInputElement | HTMLTextAreaElement>(SIGN_IN_FIELDS);
  return !fields.some(field => field === document.activeElement || isFilledIn(field));
}

function isFilledIn({ type, value }: HTMLInputElement | HTMLTextAreaElement): boolean {
  // Hidden fields and checkboxes have a value that nobody typed; an untouched checkbox reads "on".
  return type !== 'hidden' && type !== 'checkbox' && value !== '';
}
