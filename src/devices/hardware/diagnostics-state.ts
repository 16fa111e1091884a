import type { BridgeCapabilities, PermissionMap } from '../../bridge/bridge-records';
import type { CashierProfile } from '../../shared/records';
import type { ServiceDiagnostics } from '../../shared/requests/service/hardware';
import { state } from '../../shell/state';
import type { DiscoveredDevice } from './found-device';

export type ScanKind = 'usb' | 'bluetooth' | 'lan' | 'display';

export interface ScanResult {
  kind: ScanKind;
  status: 'complete' | 'failed' | 'permission-required' | 'manual-only';
  count: number;
  code?: string;
  message?: string;
}

/** All that the diagnostics know of an outlet's devices. */
interface Diagnostics {
  storeId: number | null;
  server: ServiceDiagnostics | null;
  capabilities: BridgeCapabilities | null;
  permissions: PermissionMap | null;
  /** In the order in which they were found. */
  discovered: DiscoveredDevice[];
  /** Keys of those that Android is being asked about. */
  asked: Set<string>;
  /** The screens beside the register's own. */
  displays: DiscoveredDevice[];
  /** All safe checks are on their way. */
  running: boolean;
  autoStarted: boolean;
  autoScanning: boolean;
  /** How the last automatic detection went. */
  scanStatus: Partial<Record<ScanKind, ScanResult>>;
}

const initial = (): Diagnostics => ({
  storeId: null,
  server: null,
  capabilities: null,
  permissions: null,
  discovered: [],
  asked: new Set(),
  displays: [],
  running: false,
  autoStarted: false,
  autoScanning: false,
  scanStatus: {},
});

export const cashierHardwareDiagnostics: Diagnostics = initial();

/** Another outlet has other devices. */
export function beginDiagnostics(): void {
  if (cashierHardwareDiagnostics.storeId === state.storeId) return;
  Object.assign(cashierHardwareDiagnostics, initial(), { storeId: state.storeId });
}

export function diagnosedProfile(): CashierProfile | undefined {
  return state.cashierProfile ?? state.posPrinterData?.cashierProfile;
}

/** The whole bridge to the Android app, which reaches more than printers. */
export function appBridge(): NonNullable<typeof globalThis.POSBridge> | undefined {
  return globalThis.POSBridge?.isAvailable ? globalThis.POSBridge : undefined;
}

/** For the log, which is English: whoever reads it speaks another language than the register. */
export function capital(word: string): string {
  return word.charAt(0).toUpperCase() + word.slice(1);
}

export function plural(count: number): string {
  return count === 1 ? '' : 's';
}
