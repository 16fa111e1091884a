import type { Epoch } from '../../shared/records';
import { coverPage } from '../dialogs/dialogs';
import { $ } from '../dom';
import { state } from '../state';

export const LOCK_KEY = 'nalvo.pos.lock.v1';

/** Who locked the register, and where: a reload comes back locked. */
export interface PosLock {
  user_public_id: string;
  name: string;
  store_id: number | null;
  store_name: string;
  locked_at: Epoch;
}

export function readPosLock(): PosLock | null {
  try {
    return JSON.parse(localStorage.getItem(LOCK_KEY) ?? 'null') as PosLock | null;
  } catch {
    return null;
  }
}

/** Fails when the device can't remember it. */
export function storePosLock(lock: PosLock): void {
  localStorage.setItem(LOCK_KEY, JSON.stringify(lock));
}

/** What the record holds for a moment when a PIN opens the register: its other tabs hear of it. */
export const OPENED = 'null';

export function tellOpened(): void {
  try {
    localStorage.setItem(LOCK_KEY, OPENED);
  } catch {
    // The other tabs ask for the PIN themselves.
  }
}

/** Whether the signed-in employee locked the register. Another one's lock is void. */
export function posLockRequired(): boolean {
  const lock = readPosLock();
  const user = state.boot?.user;
  if (!lock || !user) return false;
  if (lock.user_public_id === user.public_id) return true;
  removePosLock({ clearRecord: true });
  return false;
}

/** Takes the lock screen away; the register stays locked for the next start unless the record goes too. */
export function removePosLock({ clearRecord = false } = {}): void {
  $('#pos-lock-screen')?.remove();
  setPageLocked(false);
  if (!clearRecord) return;
  try {
    localStorage.removeItem(LOCK_KEY);
  } catch {
    // What could not be stored needs no removing.
  }
}

/** What lies below the lock screen can't be reached by keyboard either. */
export function setPageLocked(locked: boolean): void {
  document.body.classList.toggle('pos-locked', locked);
  coverPage();
}
