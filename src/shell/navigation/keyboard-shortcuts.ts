import { framework } from '../../subsystems';
import { isDialogOpen } from '../dialogs/dialogs';
import { $ } from '../dom';
import { closeHelpSurface } from '../help/help-surfaces';
import { helpControl } from '../help/help-targets';
import { openHelpCenter } from '../help/help-wiring';
import { state } from '../state';
import { setMobileNavigation } from './navigation';
import { onSignInScreen } from './visible-screen';

/** Scanners type as well: a letter so close to others is part of a code. */
const ALONE_MS = 100;

let lastKey = Number.NEGATIVE_INFINITY;
let opening: ReturnType<typeof setTimeout> | undefined;

/** F1 explains, N begins to sell, Escape closes what is on top. */
export function onShortcut(event: KeyboardEvent): void {
  // A browser that fills in a form tells of keys without a name.
  if (!event.key) return;
  clearTimeout(opening);
  const isAlone = event.timeStamp - lastKey > ALONE_MS;
  lastKey = event.timeStamp;
  if (event.defaultPrevented || $('#pos-lock-screen, #kuvo-service-maintenance')) return;
  if (event.key === 'F1') {
    event.preventDefault();
    explainFocused();
  } else if (event.key === 'Escape') {
    // The browser would close the question that a changed form opens with the same key press.
    if (closeTopmost()) event.preventDefault();
  } else if (event.key.toLowerCase() === 'n' && isAlone && mayOpenRegister(event))
    opening = setTimeout(() => {
      location.hash = 'pos';
    }, ALONE_MS);
}

function explainFocused(): void {
  const control = helpControl(document.activeElement);
  if (control) framework.showHelpPopover(control, true);
  else void openHelpCenter();
}

/** Only where the letter can't be meant for anything else, and nothing would be lost. */
function mayOpenRegister({ ctrlKey, altKey, metaKey, target }: KeyboardEvent): boolean {
  if (ctrlKey || altKey || metaKey || isDialogOpen() || $('dialog[open]')) return false;
  if (!state.boot || onSignInScreen()) return false;
  const focused = target as HTMLElement;
  return !focused.isContentEditable && !focused.closest?.('input, textarea, select, [contenteditable]');
}

/** Whether there was something of ours to close. */
function closeTopmost(): boolean {
  if (document.body.classList.contains('nav-open')) {
    setMobileNavigation(false, true);
    return true;
  }
  // The browser closes its own dialogs; what lies below them stays.
  if ($('dialog[open]') || closeHelpSurface()) return false;
  // A locked dialog has no such button: only its own ones close it.
  const button = $('#modal-root .modal-close');
  button?.click();
  return !!button;
}
