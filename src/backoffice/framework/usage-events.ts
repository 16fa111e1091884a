import { state } from '../../shell/state';
import { language } from '../../shell/texts/language';
import { offline } from '../../subsystems';

/** Tells the service what is being used. It goes by itself: what `api` does for a screen's requests would be too much. */
export function submitUsage(usage: object): Promise<Response> {
  return fetch('/api/usage', {
    method: 'POST',
    credentials: 'same-origin',
    headers: { 'Content-Type': 'application/json', 'Accept-Language': language() },
    body: JSON.stringify(usage),
  });
}

const LONGEST = 80;

/** Tells the service which screens people use. Nobody waits for it, and nobody misses it. */
export function recordUsage(menuKey: string | null | undefined, event_type = 'view'): void {
  if (!state.boot || !menuKey || offline.localFirstEnabled()) return;
  const menu_key = menuKey.replace(/[^A-Za-z0-9_:-]/g, '_').slice(0, LONGEST);
  const route = location.hash || '#dashboard';
  submitUsage({ menu_key, surface: 'backoffice', route, event_type, store_id: state.storeId }).catch(() => {});
}
