import { unsavedSheets } from '../../shared/screen/form-sheet';
import { $ } from '../dom';
import { route } from '../navigation/router';
import { onSignInScreen } from '../navigation/visible-screen';
import { beginCacheGeneration } from '../request/request-cache';
import { state } from '../state';
import { language, languageText } from './language';
import { captureLanguageDraft, hasChosenFile, restoreLanguageDraft } from './language-draft';
import { updateStoreClock } from './store-clock';

let running = false;
let pending = false;

/** Draws the page in its new language. Changes that come meanwhile end in one more pass. */
export async function refreshDisplayLanguage(): Promise<void> {
  beginCacheGeneration();
  if (state.boot) state.boot.language = language();
  nameOrderButton();
  updateStoreClock();
  pending = true;
  if (running) return;
  running = true;
  try {
    while (pending) {
      pending = false;
      if (!languageRefreshBlocked()) await redraw();
    }
  } finally {
    running = false;
  }
}

async function redraw(): Promise<void> {
  const context = languageRefreshContext();
  const draft = captureLanguageDraft();
  await route();
  if (context === languageRefreshContext() && !languageRefreshBlocked()) restoreLanguageDraft(draft);
  globalThis.VezERIR18a?.apply();
}

/** The register's most important word is chosen by hand, not translated. */
function nameOrderButton(): void {
  const button = $('#review-order[data-no-translate]');
  if (button) button.textContent = languageText({ en: 'Order', id: 'Pesan', 'zh-CN': '下单' });
}

/** Drawing the screen anew would take away what somebody is doing. */
function languageRefreshBlocked(): boolean {
  const locked = document.body.classList.contains('pos-locked') || $('#pos-lock-screen');
  const busy = $('#modal-root')?.childElementCount || $('#cashier-product-editor') || $('#customer-menu-form');
  const isTyped = unsavedSheets().length > 0 || hasChosenFile();
  return !state.boot || state.outletSelectionRequired || onSignInScreen() || !!locked || !!busy || isTyped;
}

/** Who works where, on which screen. */
function languageRefreshContext(): string {
  const user = state.boot?.user;
  return `${user?.public_id || user?.id}:${state.storeId}:${location.hash}`;
}
