import type { PaperWidth } from '../shared/records';
import { state } from '../shell/state';

/** A device that somebody entered by hand at this register. It stays there. */
export interface ManualHardwareConnection {
  id: string;
  manual: true;
  role: 'printer' | 'drawer' | 'display' | 'scanner' | 'other';
  transport: 'lan' | 'bluetooth' | 'usb' | 'display' | 'keyboard';
  name: string;

  // Of the ways to connect, only the fields of the chosen one are filled.
  host: string;
  port: number | null;
  address: string;
  vendorId: number | null;
  productId: number | null;
  deviceId: number | null;
  displayId: number | null;

  paper_width: PaperWidth;
  savedAt: number;
}

const KEPT = 30;

function cashierManualHardwareKey(): string {
  return `nalvo.manual-hardware.v1.${state.storeId ?? 'default'}`;
}

/** The newest first. */
export function cashierManualHardwareConnections(): ManualHardwareConnection[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(cashierManualHardwareKey()) ?? '[]');
    if (Array.isArray(stored)) return stored.slice(0, KEPT);
  } catch {}
  return [];
}

export function saveCashierManualHardwareConnections(connections: readonly ManualHardwareConnection[]): void {
  localStorage.setItem(cashierManualHardwareKey(), JSON.stringify(connections.slice(0, KEPT)));
}
