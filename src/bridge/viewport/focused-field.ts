/*
 * Scrolls the focused field into the part of the screen that is still visible. Sign-in fields are
 * left to the browser's own scrolling, while dialog fields are measured against both the visible
 * area and their scrolling container.
 */
import type { VisibleArea } from './host-viewport';

const FIELDS = 'input:not([type="hidden"]), textarea, select, [contenteditable="true"]';

/** What scrolls by itself within a dialog. */
const SCROLL_AREAS = [
  'modal-body',
  'checkout-tender-picker',
  'checkout-adjust-right',
  'checkout-tip-editor',
  'checkout-split-service',
  'checkout-payment-side',
]
  .map(name => `.${name}`)
  .join();

const NEAREST: ScrollIntoViewOptions = { block: 'nearest', inline: 'nearest' };

/** Brings the field that is typed into back above the keyboard, on the sign-in screen and in the register's dialogs. */
export function keepFocusedFieldVisible(visible: VisibleArea): void {
  const field = document.activeElement;
  if (!field?.matches(FIELDS)) return;
  if (field.closest('#auth-screen')) field.scrollIntoView(NEAREST);
  else if (field.closest('.pos-visible-viewport')) keepVisibleInDialog(field, visible);
}

function keepVisibleInDialog(field: Element, visible: VisibleArea): void {
  const area = scrollAreaOf(field);
  const frame = area?.getBoundingClientRect();
  const box = field.getBoundingClientRect();
  // The free strip is where the visible area and the container overlap; without a container, the
  // visible area alone counts.
  const top = Math.max(visible.top, frame?.top ?? visible.top);
  const end = visible.top + visible.usableHeight;
  const bottom = Math.min(end, frame?.bottom ?? end);
  if (box.top >= top && box.bottom <= bottom) return;
  if (area && area.scrollHeight > area.clientHeight) {
    // A field taller than the strip is aligned at its top. Otherwise it moves just far enough: a
    // bottom edge at 470 with the strip ending at 450 scrolls by 20.
    const fromTop = box.top < top || box.height > bottom - top;
    area.scrollTop += fromTop ? box.top - top : box.bottom - bottom;
  } else {
    field.scrollIntoView(NEAREST);
  }
}

function scrollAreaOf(field: Element): Element | null {
  // In a short dialog the whole modal scrolls instead of an inner part, except on the checkout
  // screen.
  const short = document.documentElement.getAttribute('data-pos-dialog-short') === 'true';
  const wholeDialog = short && field.closest('.pos-dialog-frame > .modal:not(.pos-checkout-screen)');
  return wholeDialog || field.closest(SCROLL_AREAS);
}
