import { framework } from '../../subsystems';
import { isDialogOpen } from '../dialogs/dialogs';
import { $ } from '../dom';
import { closeHelpSurface } from '../help/help-surfaces';
import { helpControl } from '../help/help-targets';
import { openHelpCenter } from '../help/help-wiring';
import { state } from '../state';
import { setMobileNavigation } from './navigation';
import { onSignInScreen } from './visible-screen';

/** F1 explains, N begins to sell, Escape closes what is on top. */
export function onShortcut(event: KeyboardEvent): void {
  if (event.defaultPrevented || $('#pos-lock-screen, #kuvo-service-maintenance')) return;
  if (event.key === 'F1') {
    event.preventDefault();
    explainFocused();
  } else if (event.key === 'Escape') closeTopmost();
  else if (event.key.toLowerCase() === 'n' && mayOpenRegister(event)) location.hash = 'pos';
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

function closeTopmost(): void {
  if (document.body.classList.contains('nav-open')) setMobileNavigation(false, true);
  // The browser closes its own dialogs; what lies below them stays.
  else if ($('dialog[open]') || closeHelpSurface()) return;
  // A locked dialog has no such button: only its own ones close it.
  else $('#modal-root .modal-close')?.click();
}
