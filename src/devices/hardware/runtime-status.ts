/*
 * Reads the state of this register, stores it in the shared diagnostics and has the screens
 * follow. Inside the app the bridge answers, in a browser the service does, and both answers are
 * brought into one shape. The store comes first, since the summary and the permission rows read
 * the shared record and not the reply. An answer that arrives after the owner has changed is
 * dropped.
 */
import type { BridgeCapabilities, PermissionMap } from '../../bridge/bridge-records';
import type { ReplyTo } from '../../shared/requests/service';
import type { ServiceDiagnostics } from '../../shared/requests/service/hardware';
import { noteOwner } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { cashierHardwareSetDeviceStatus, latencyText } from './device-status';
import { appBridge, cashierHardwareDiagnostics as diagnostics } from './diagnostics-state';
import { addCashierHardwareLog, logHardwareFailure, stopwatch } from './hardware-log';
import { cashierHardwarePermissionRows, updateCashierHardwareSummary } from './runtime-summary';

/**
 * Field names match those of the shared diagnostics, into which the record is copied whole. The
 * side that wasn't asked is null and thereby clears what stood there.
 */
interface RuntimeStatus {
  server: ServiceDiagnostics | null;
  capabilities: BridgeCapabilities | null;
  permissions: PermissionMap | null;
}

/** Asks the app, or in a browser the service, how things are. With `record` its success is noted, and a failure thrown. */
export async function loadCashierDiagnostics(record = true): Promise<RuntimeStatus | null> {
  const took = stopwatch();
  // Has to be noted before the request, so that there is something to compare with once the answer
  // is in.
  const sameOwner = noteOwner();
  try {
    const status = await readStatus();
    // Null means a late answer here, and a failure further down; callers can't tell the two apart.
    if (!sameOwner()) return null;
    // Must precede the redraws below, which would otherwise show the former state.
    Object.assign(diagnostics, status);
    updateCashierHardwareSummary();
    cashierHardwarePermissionRows();
    showPrinters(status.server);
    if (record) noteStatus(status, took());
    return status;
  } catch (failure) {
    // Logged with or without `record`, which for a failure decides just whether the caller sees it
    // thrown.
    if (sameOwner()) logHardwareFailure('Runtime status', failure, took());
    if (record) throw failure;
    return null;
  }
}

async function readStatus(): Promise<RuntimeStatus> {
  const bridge = appBridge();
  if (bridge) {
    // Both are asked at once, and if one fails the whole reading fails, so the stored state
    // doesn't mix new capabilities with old permissions.
    const [capabilities, permissions] = await Promise.all([bridge.getCapabilities(), bridge.getPermissionStatus()]);
    return { server: null, capabilities, permissions };
  }
  const address = `/api/cashier-profile/diagnostics?store_id=${state.storeId}`;
  const { data } = await api<ReplyTo<'GET /api/cashier-profile/diagnostics'>>(address);
  return { server: data, capabilities: null, permissions: null };
}

/** Those that the service has tried itself. */
function showPrinters(server: ServiceDiagnostics | null): void {
  // With the app's answer `server` is null, so the loop has nothing to do and the device labels
  // stay as they are.
  for (const printer of server?.printers ?? []) {
    const { printer_id, id = '', reachable, code, status = '' } = printer;
    const place = printer_id || id;
    // Three cases: true and false are results of a try, while a missing value means there is none,
    // and the service's own status text is shown without a tone.
    if (reachable === true) cashierHardwareSetDeviceStatus(place, `Connected${latencyText(printer)}`, 'success');
    else if (reachable === false) cashierHardwareSetDeviceStatus(place, code || 'Connection failed', 'error');
    else cashierHardwareSetDeviceStatus(place, status);
  }
}

function noteStatus({ server, capabilities, permissions }: RuntimeStatus, duration_ms: number): void {
  // Matters for the browser's message alone; in the app `server` is null and the other text is
  // taken.
  const answer = server?.local_service ? 'is responding' : 'did not respond';
  const message = appBridge()
    ? 'Status refreshed from this Android POS.'
    : `Status refreshed. Server ${answer}; running in a standard browser.`;
  // Without a server part these are all undefined, and the log entry relies on the bridge's data
  // instead.
  const { version, system, interfaces, printers } = server ?? {};
  addCashierHardwareLog('success', 'Runtime status', message, {
    code: 'STATUS_REFRESHED',
    duration_ms,
    details: {
      version,
      system,
      interfaces,
      browser: navigator.userAgent,
      screen: { width: screen.width, height: screen.height, dpr: devicePixelRatio },
      bridge: capabilities,
      permissions,
      server_printers: printers,
    },
  });
}
