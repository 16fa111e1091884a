/*
 * Shows the guests' menu page in a frame of the settings screen and posts the unsaved profile into
 * it. The frame is looked up by its id on each call, and the language it was last told is kept per
 * frame element, so a newly drawn frame counts as told nothing.
 */
import { html, type Markup } from '../../../shared/page/html';
import type { CustomerMenuProfile } from '../../../shared/records';
import { currentStore } from '../../../shell/current-outlet';
import { $ } from '../../../shell/dom';
import { language, tr } from '../../../shell/texts/language';

const FRAME = 'customer-menu-preview-frame';

/** The language that a frame was last told. */
const told = new WeakMap<HTMLIFrameElement, string>();

/** The menu as guests open it, for what isn't saved yet. */
export function customerMenuPreview(): Markup {
  const outlet = encodeURIComponent(currentStore()?.public_id ?? '');
  const address = `/menu/${outlet}?preview=1&embedded=1&lang=${encodeURIComponent(language())}`;
  return html`<iframe id="${FRAME}" src="${address}" title="${tr('Live customer storefront preview')}"></iframe>`;
}

export function updateCustomerMenuPreview(profile: CustomerMenuProfile): void {
  const frame = $<HTMLIFrameElement>(`#${FRAME}`);
  if (!frame?.contentWindow) return;
  const now = language();
  // Language goes along only when it differs from what this frame was last told.
  const isNews = told.get(frame) !== now;
  told.set(frame, now);
  const message = { type: 'zavpos:customer-menu-preview', profile, language: isNews ? now : '' };
  // The browser delivers this only while the frame holds a page of our own origin.
  frame.contentWindow.postMessage(message, location.origin);
}

/** Whoever has just loaded knows nothing. */
export function forgetPreviewLanguage(): void {
  const frame = $<HTMLIFrameElement>(`#${FRAME}`);
  if (frame) told.delete(frame);
}

export function onPreviewLoaded(listener: () => void): void {
  $(`#${FRAME}`)?.addEventListener('load', listener);
}
