import type { PageReport } from '../../../offline/lite/pos-page-report';
import type { Epoch } from '../../records';

/** Whether a register may sell: some roles need a cashier nearby. */
export interface CashierCheck {
  required: boolean;
  ready: boolean;
  /** Only false slows the checks down. */
  enabled?: boolean;
  /** What this register shows others as their cashier. */
  cashier_proof?: string;
  /** Of the cashier that this register may sell beside. */
  verified_cashier_proof?: string;
  /** "direct_lan": they hear each other. */
  connection?: string;
}

/** With what the registers of an outlet know each other. */
export interface PeerCredential {
  store_id: number;
  outlet_tag: string;
  secret: string;
  outlet_name: string;
}

/** A device, by the key that its app has made. */
interface Device {
  store_id: number;
  device_id: string | undefined;
  public_key: string | undefined;
}

/** The service's word for a device among the outlet's registers. The app keeps it whole. */
export interface DeviceGrant extends Device {
  user_id: number;
  expires: Epoch;
  /** As an admin has set it, in the answer to that. */
  mode?: DeviceMode;
}

/** A lite register hands its work to the outlet's main one. */
export type DeviceMode = 'main' | 'lite';

/** The leave to hand in a copy of what waits on a register, and how large it may be. */
export interface CapturePermit {
  id: string;
  expires_at: Epoch;
  max_chunk_bytes: number;
  max_chunks: number;
  max_entries: number;
}

export interface AppUpdateRequest {
  request_id: string;
  /** How far the service knows it to be. */
  status: 'queued' | 'waiting_for_approval' | 'applying';
  expires_at: Epoch;
  /** None: whichever is newer. */
  target_version_code?: number | null;
}

/** How a register did what was asked of it. */
export interface SyncResult {
  store_id: number;
  request_id: string;
  result: 'synced' | 'nothing_pending' | 'needs_attention';
  synced: number;
  remaining: number;
}

export interface UpdateResult {
  store_id: number;
  kind: 'app_update';
  request_id: string;
  status: 'applied' | 'up_to_date' | 'waiting_for_approval' | 'applying' | 'needs_attention';
  installed_version_code: number | null;
  target_version_code: number | null;
}

/** A copy of what waits on a register comes in parts; their text is one JSON document. */
export type CapturePart = {
  store_id: number;
  kind: 'offline_capture';
  capture_id: string;
  snapshot_sha256: string;
  chunk_count: number;
} & ({ action: 'chunk'; chunk_index: number; content_base64: string } | { action: 'finish' });

/** What the service has of a copy, for the register to compare. */
export interface CaptureReceipt {
  index?: number;
  sha256?: string;
  bytes?: number;
  /** The copy is whole. */
  secured?: boolean;
  orders?: number;
  mutations?: number;
}

/** How the registers of an outlet find each other, and what the service asks of them. */
export interface RegisterRequests {
  'POST /api/pos/presence': {
    sent: {
      store_id: number;
      /** Somebody can sell there. */
      visible: boolean;
      /** What cashiers nearby show. */
      cashier_proofs: string[];
      pos_page: PageReport | undefined;
    };
    reply: { data: CashierCheck };
  };
  'GET /api/pos-peer-credential': { query: 'store_id'; reply: { data: PeerCredential } };
  'POST /api/pos/local-grant': { sent: Device; reply: { data: DeviceGrant } };
  'POST /api/pos/device-mode': {
    sent: Device & { mode: DeviceMode; pin: string };
    reply: { data: DeviceGrant };
  };

  'GET /api/pos/sync-request': {
    /** `capture=1` from a register on which something waits. */
    query: 'store_id' | 'app_update' | 'capture';
    reply: {
      data: { request_id: string } | null;
      offline_capture?: CapturePermit | null;
      app_update?: AppUpdateRequest | null;
    };
  };
  'POST /api/pos/sync-request': {
    sent: SyncResult | UpdateResult | CapturePart;
    /** Nothing for a result. */
    reply: { data: CaptureReceipt } | null;
  };
}
