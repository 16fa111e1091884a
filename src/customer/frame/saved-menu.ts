import type { PublicMenuReply } from '../../shared/records';
import { renderCustomerCategories } from '../catalog/category-chips';
import { productRows } from '../catalog/product-grid';
import { applyCustomerBranding, showCustomerTab } from '../parts';
import { pageLanguage, tr } from './language';
import { state } from './menu-state';
import { visit } from './visit';

/** What a saved menu is found by; none for a guest whose menu isn't everybody's. */
function catalogCacheKey(): string | null {
  if (visit.guestQrToken || visit.previewMode) return null;
  return `kuvo.public-menu.v1.${visit.storePublicId}.${pageLanguage()}.${visit.tableCode ?? 'takeaway'}`;
}

export function rememberPublicCatalog(reply: PublicMenuReply): void {
  const [key, storage] = [catalogCacheKey(), pageStorage()];
  if (!key || !storage) return;
  const remember = () => globalThis.KuvoCustomerSubmit?.rememberCatalog(storage, key, reply);
  // The dishes come first: writing a large menu takes as long as drawing it.
  if ('requestIdleCallback' in globalThis) requestIdleCallback(remember, { timeout: 2000 });
  else remember();
}

/** Shows the menu as it was last seen here. False when there is none. */
export function showSavedCatalog(): boolean {
  const [key, storage] = [catalogCacheKey(), pageStorage()];
  const saved = key && storage && globalThis.KuvoCustomerSubmit?.savedCatalog(storage, key);
  if (!saved) return false;
  try {
    const nobody = { member: null, member_card: null, member_cards: [], available_member_cards: [], coupons: [] };
    state.data = { ...saved, ...nobody, work_context: null };
    state.catalogStale = true;
    applyCustomerBranding(state.data);
    renderCustomerCategories(state.data);
    productRows();
    showCustomerTab('order');
    document.body.classList.add('guest-ready');
    catalogNote('Saved menu · Checking for updates…');
    return true;
  } catch {
    // A copy that an older page made can lack what this one reads.
    state.data = null;
    state.catalogStale = false;
    return false;
  }
}

/** Says above the dishes how fresh they are; nothing takes the note away. */
export function catalogNote(message: string | null): void {
  let note = document.getElementById('customer-catalog-refresh');
  if (!message) {
    note?.remove();
    return;
  }
  if (!note) {
    note = document.createElement('p');
    note.id = 'customer-catalog-refresh';
    note.className = 'catalog-note';
    note.setAttribute('role', 'status');
    document.getElementById('guest-products')!.before(note);
  }
  note.textContent = tr(message);
}

function pageStorage(): Storage | null {
  try {
    return localStorage;
  } catch {
    return null;
  }
}
