import { dropDoubleTap } from '../../../shared/page/double-tap';
import { draw, type Markup } from '../../../shared/page/html';
import { $ } from '../../../shell/dom';
import type { EditorPanel } from './editor';

/** Puts an editor in the place of the products. */
export function openEditorPanel(catalog: Element, label: string, content: Markup): EditorPanel {
  const panel: EditorPanel = Object.assign(document.createElement('section'), {
    id: 'cashier-product-editor',
    className: 'cashier-product-editor',
    openedFrom: document.activeElement,
  });
  panel.setAttribute('role', 'region');
  panel.setAttribute('aria-label', label);
  draw(panel, content);
  const place = catalog.scrollTop;
  catalog.append(panel);
  catalog.classList.add('product-editor-open');
  showFromTop(catalog, panel, place);
  dropDoubleTap();
  return panel;
}

/** Where the products scroll with everything else, they come back as they were left: at this `place` before they went. */
export function showFromTop(catalog: Element, panel: EditorPanel, place: number): void {
  panel.scrolled = place;
  catalog.scrollTop = 0;
}

/** Closes whichever editor covers the products. */
export function closePosProductEditor(returnFocus = true): void {
  const panel = $<EditorPanel>('#cashier-product-editor');
  if (!panel) return;
  panel.cleanUp?.();
  const catalog = panel.closest('.cashier-catalog');
  catalog?.classList.remove('product-editor-open', 'combo-builder-open');
  panel.remove();
  dropDoubleTap();
  if (catalog && panel.scrolled) catalog.scrollTop = panel.scrolled;
  const { openedFrom } = panel;
  if (returnFocus && openedFrom instanceof HTMLElement && openedFrom.isConnected)
    openedFrom.focus({ preventScroll: true });
}
