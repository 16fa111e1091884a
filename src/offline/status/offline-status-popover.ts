/*
 * Opens and closes the offline details for the rail's button and the Escape key, asking the page
 * itself each time whether they are shown. Opening moves the focus into them, then starts reading
 * the refusals and perhaps a sync, waiting for neither.
 */
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { resumeSavedPosWork } from '../replay/sync-triggers';
import { offlinePendingCount } from './offline-status';
import { POPOVER, showOfflineStatusPopover } from './offline-status-markup';
import { readRefusals } from './refused-work';

const popoverShown = () => $(`#${POPOVER}:not([hidden])`);

/** Opening it also tries to send what waits. */
export function toggleOfflineStatusPopover(): void {
  if (!$(`#${POPOVER}`) || !$('[data-offline-status-toggle]')) return;
  const open = !popoverShown();
  showOfflineStatusPopover(open);
  if (!open) return;
  $(`#${POPOVER}:not([hidden]) [data-offline-status-close]`)?.focus({ preventScroll: true });
  void readRefusals();
  // An offline register tries even with nothing waiting, as it may be able to go online again.
  if (state.offlineMode.active || offlinePendingCount() > 0) void resumeSavedPosWork({ wake: true });
}

export function closeOfflineStatusPopover(returnFocus = false): void {
  if (!popoverShown()) return;
  showOfflineStatusPopover(false);
  if (returnFocus) $$('[data-offline-status-toggle]').at(-1)?.focus({ preventScroll: true });
}

/** Escape closes the details, and then nothing else. */
export function closeOfflineStatusOnEscape(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || !popoverShown()) return;
  // Reached only while the details are shown; otherwise Escape keeps its usual effect.
  event.preventDefault();
  closeOfflineStatusPopover(true);
}
