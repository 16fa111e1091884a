import type { Markup } from '../shared/html';
import type { OfflineModeStatus } from '../shared/records';
import type { SyncCheckOptions } from './sync-triggers';

/** Switches to the saved copy of the outlet; false when that isn't possible. No copy is kept yet. */
export async function activateOfflineMode(_reason?: unknown): Promise<boolean> {
  return false;
}

/** Sends what the device saved, once the service can be reached. Nothing is saved yet. */
export async function checkForSavedOrderSync(_options: SyncCheckOptions = {}): Promise<void> {}

/** Does what the service asked this register to do. */
export async function checkRequestedRegisterSync(): Promise<void> {}

export function closeOfflineStatusPopover(_returnFocus = false): void {}

/** Lets the outlet's registers find each other. */
export async function configurePosPeerNetwork(
  _options: { requestPermission?: boolean; discover?: boolean } = {},
): Promise<unknown> {
  return null;
}

/** What the saved copy answers to a read, or nothing; with `accessOnly`, only whether the role may read it. */
export function offlineReadResponse(_url: string, _accessOnly = false): unknown {
  return undefined;
}

/** How offline work stands, with its details; nothing while there is none. */
export function offlineStatusControlMarkup(): Markup | undefined {
  return undefined;
}

export function paintZazaVevoStatus(): void {}

/** What a register that depends on a main register sends along; fails while none vouches for it. */
export async function prepareZazaVevoRequest(_method: string, _url: string): Promise<string | undefined> {
  return undefined;
}

/** Applies a write on the device and keeps it for the service. */
export async function queueOfflineApiMutation(_url: string, _options: RequestInit): Promise<unknown> {
  throw new Error('This APK must be updated before POS changes can be saved offline.');
}

/** Reads from the device's register database, for a screen that waits. */
export async function readInteractiveLocalPosData<Reply extends object>(
  _request: { action: string; [field: string]: unknown },
  _signal?: AbortSignal | null,
): Promise<Reply> {
  throw new Error('This POS cannot read its saved data yet.');
}

export async function refreshZazaVevoPresence(
  _options: { force?: boolean; visible?: boolean; reuseVerifiedConnection?: boolean } = {},
): Promise<unknown> {
  return undefined;
}

/** Reopens the register session that the app saved; false when there is none. */
export async function restoreApkSession(_status: OfflineModeStatus): Promise<boolean> {
  return false;
}

/** After a sign-in, goes on with the device's own register database; false when it has none. */
export async function reuseLocalRegister(): Promise<boolean> {
  return false;
}
