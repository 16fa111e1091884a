import { draw } from '../../shared/page/html';
import { registerCatalog, ticket } from '../../subsystems';
import { toast } from '../dialogs/notices';
import { $$ } from '../dom';
import { page } from '../state';
import { tr } from '../texts/language';

export interface FullscreenStatus {
  enabled?: boolean;
  /** "browser", or the app's own. */
  mode?: string;
  /** The app goes back to full screen by itself. */
  persistent?: boolean;
}

const CHECKBOXES = 'input[type="checkbox"][data-pos-fullscreen-toggle]';

async function posFullscreenStatus(): Promise<FullscreenStatus> {
  if (globalThis.POSBridge?.isAvailable) return globalThis.POSBridge.getFullscreenStatus();
  return inBrowser(isPageFullscreen());
}

function inBrowser(enabled: boolean): FullscreenStatus {
  return { enabled, mode: 'browser', persistent: false };
}

function isPageFullscreen(): boolean {
  return !!document.fullscreenElement;
}

/** The person can also leave full screen by a key or a gesture. */
export function followFullscreen(): void {
  document.addEventListener('fullscreenchange', () => syncPosFullscreenControls(isPageFullscreen()));
  if (globalThis.POSBridge?.isAvailable) void globalThis.POSBridge.ready.then(refreshPosFullscreenControls);
}

/** Has every control of the page say whether it is full screen. */
export function syncPosFullscreenControls(enabled = false): void {
  page.posFullscreenEnabled = enabled;
  document.documentElement.dataset['posFullscreen'] = String(enabled);
  const label = tr(enabled ? 'Exit full screen' : 'Enter full screen');
  for (const button of $$('button[data-action="toggle-fullscreen"]')) {
    if (button.title === label && button.getAttribute('aria-pressed') === String(enabled)) continue;
    button.setAttribute('aria-label', label);
    button.title = label;
    button.setAttribute('aria-pressed', String(enabled));
    draw(button, ticket.controlIcon(enabled ? 'fullscreen-exit' : 'fullscreen'));
  }
  for (const checkbox of $$<HTMLInputElement>(CHECKBOXES)) checkbox.checked = enabled;
}

/** Nothing when it could not be changed; the person has then been told. */
async function setPosFullscreen(enabled: boolean): Promise<FullscreenStatus | undefined> {
  try {
    const status = globalThis.POSBridge?.isAvailable
      ? await globalThis.POSBridge.setFullscreen(enabled)
      : await setPageFullscreen(enabled);
    syncPosFullscreenControls(status.enabled);
    return status;
  } catch (failure) {
    syncPosFullscreenControls(isPageFullscreen());
    toast((failure as Error).message || 'Could not change full-screen mode.', 'error');
    return undefined;
  }
}

async function setPageFullscreen(enabled: boolean): Promise<FullscreenStatus> {
  if (!enabled && isPageFullscreen()) await document.exitFullscreen();
  if (enabled) {
    if (!document.fullscreenEnabled) throw new Error(tr('Full screen is not available in this browser.'));
    await document.documentElement.requestFullscreen();
  }
  return inBrowser(enabled);
}

/** Asks how it really is. */
async function refreshPosFullscreenControls(): Promise<FullscreenStatus> {
  try {
    const status = await posFullscreenStatus();
    syncPosFullscreenControls(status.enabled);
    return status;
  } catch {
    return { enabled: page.posFullscreenEnabled };
  }
}

export async function togglePosFullscreen(): Promise<void> {
  const { enabled } = await posFullscreenStatus().catch(() => ({ enabled: page.posFullscreenEnabled }));
  await setPosFullscreen(!enabled);
}

/** For a view that has just drawn controls of its own. */
export function bindPosFullscreenControls(): void {
  syncPosFullscreenControls(page.posFullscreenEnabled);
  for (const checkbox of $$<HTMLInputElement>(CHECKBOXES)) {
    checkbox.addEventListener('change', async () => {
      checkbox.disabled = true;
      const changed = await setPosFullscreen(checkbox.checked);
      checkbox.disabled = false;
      if (!changed) checkbox.checked = page.posFullscreenEnabled;
    });
  }
  // The view doesn't wait for the question to the app.
  registerCatalog.afterPosPaint(refreshPosFullscreenControls);
}
