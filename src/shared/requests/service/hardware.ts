import type { DrawerResult } from '../../../bridge/bridge-records';
import type { PrinterDevice } from '../../records';

/** A printer in the service's own network. */
interface PrinterPlace {
  store_id: number | null;
  host: string | undefined;
  port: number | null | undefined;
}

/** Whether something answered there. */
export interface PlaceCheck {
  reachable: boolean;
  host?: string;
  port?: number;
  latency_ms?: number;
  /** Why nothing did. */
  code?: string;
  message?: string;
}

export interface LanPrinter {
  host: string;
  port: number;
  latency_ms: number;
  /** As the printer calls its model. */
  factory_name?: string;
  service_name?: string;
}

/** How the service stands in the outlet's network, and how its printers answer. */
export interface ServiceDiagnostics {
  version?: string;
  system?: unknown;
  interfaces?: { address: string }[];
  /** The outlet's own service answers. */
  local_service?: boolean;
  proxy_server?: string;
  sync_password_configured?: boolean;
  printers?: PrinterCheck[];
}

interface PrinterCheck {
  printer_id?: string;
  /** The older name of `printer_id`. */
  id?: string;
  /** Null where only a tablet can tell. */
  reachable?: boolean | null;
  latency_ms?: number;
  code?: string;
  status?: string;
}

/** Printers, drawers and networks, as far as the service reaches them itself. */
export interface HardwareRequests {
  'GET /api/lan-printers/interfaces': {
    query: 'store_id';
    reply: { data: { interfaces: { address: string; label: string }[] } };
  };
  'POST /api/lan-printers/discover': {
    sent: { store_id: number | null; interface_address: string; port: number };
    reply: { data: { printers: LanPrinter[]; interface: { subnet: string } } };
  };
  'POST /api/lan-printers/check': { sent: PrinterPlace; reply: { data: PlaceCheck } };
  'POST /api/hardware/tcp-check': {
    sent: PrinterPlace;
    reply: { data: Pick<PlaceCheck, 'reachable' | 'latency_ms' | 'message'> };
  };

  'POST /api/cashier-profile/printer-test': {
    sent: { store_id: number | null; printer: PrinterDevice };
    reply: object;
  };
  'POST /api/cashier-profile/cash-drawer': {
    /** A test names the printer on which the drawer hangs. */
    sent: { store_id: number | null; diagnostic?: true; printer_id?: string };
    reply: { data: DrawerResult };
  };
  'GET /api/cashier-profile/diagnostics': { query: 'store_id'; reply: { data: ServiceDiagnostics } };

  /** With this password, of 4 to 12 digits, other registers join the outlet's. */
  'PUT /api/cashier-profile/sync-password': { sent: { store_id: number; password: string }; reply: object };
  'POST /api/cashier-profile/synchronize': { sent: { store_id: number; password: string }; reply: object };
}
