/*
 * Takes the open editor off the page and gives the focus back to where it was opened from.
 */
import { $ } from '../../../shell/dom';
import type { EditorPanel } from './editor';

/** Closes whichever editor covers the products. */
export function closePosProductEditor(returnFocus = true): void {
  const panel = $<EditorPanel>('#cashier-product-editor');
  if (!panel) return;
  panel.cleanUp?.();
  // Must precede the removal: a detached panel no longer finds the catalog around it.
  panel.closest('.cashier-catalog')?.classList.remove('product-editor-open', 'combo-builder-open');
  panel.remove();
  const { openedFrom } = panel;
  if (returnFocus && openedFrom instanceof HTMLElement && openedFrom.isConnected)
    openedFrom.focus({ preventScroll: true });
}
