import type { Epoch } from '../../shared/records';

/** The registers that this one hears on the outlet's network. */
export interface PosPeerStatus {
  supported?: boolean;
  enabled?: boolean;
  running?: boolean;
  storeId?: number;
  deviceId?: string;
  deviceName?: string;
  outletName?: string;
  listenPort?: number;
  manualHost?: string;
  manualPort?: number;
  sameOutletCount?: number;
  error?: string;
  peers?: PosPeer[];
}

export interface PosPeer {
  deviceId: string;
  deviceName?: string;
  /** As it is called on this tablet. */
  displayName?: string;
  model?: string;
  host?: string;
  sameOutlet?: boolean;
  /** "other_outlet", "verification_failed", or anything else while it is being verified. */
  relation?: string;
  authenticated?: boolean;
  available?: boolean;
  lastSeenAt?: Epoch;
  /** What it tells the other registers of its outlet. */
  state?: {
    pendingOrders?: number;
    pendingMutations?: number;
    zazavevoCashierProof?: string;
    localLan?: { claim?: { revision?: unknown; notice?: unknown } };
  };
}

/** The outlet's credential from the service, a main register's address entered by hand, or an end to it. */
export type PosPeerOptions =
  | {
      enabled: true;
      storeId: number;
      outletTag: string;
      secret: string;
      outletName: string;
      deviceName: string;
      cashierProof: string;
    }
  | { enabled: true; manualHost: string; manualPort: number }
  | { enabled: false };
