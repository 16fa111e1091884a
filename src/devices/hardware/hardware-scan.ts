/*
 * Searches for one kind of devices, through the app's bridge if there is one and otherwise with
 * what the browser or the POS server can tell. The rows found are merged into the shared
 * `diagnostics.discovered`, drawn and, if wanted, logged. Each source gives its rows a `_key`,
 * which decides whether a device is new or already in the list. A result that arrives after the
 * owner has changed is dropped, and a failure is thrown on, so callers must be ready for it.
 */
import type { ReplyTo } from '../../shared/requests/service';
import { noteOwner } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { askService } from '../printers/lan-printer-discovery';
import { allowedBluetoothDevices, allowedUsbDevices } from './browser-devices';
import {
  appBridge,
  capital,
  cashierHardwareDiagnostics as diagnostics,
  plural,
  type ScanKind,
} from './diagnostics-state';
import { renderCashierHardwareDiscovered } from './discovered-list';
import { cashierDetectedScreens, detectScreens } from './display-screens';
import { cashierHardwareClassification, type DiscoveredDevice } from './found-device';
import { addCashierHardwareLog, logHardwareFailure, stopwatch } from './hardware-log';
import { hardwareFault } from './recovery-advice';

/**
 * Used for the app's search only; the search through the server asks for port 9100 alone.
 */
const LAN_PORTS = [9100, 631, 515, 80, 443, 8080];
/**
 * The list keeps its order, so beyond 300 it is the devices found last that are cut.
 */
const MOST = 300;

interface Options {
  /** Nobody asked for it: the browser isn't to ask about its screens. */
  automatic?: boolean;
}

/** Looks for one kind of devices and adds them to the list. `record` notes the outcome in the log. */
export async function scanCashierHardware(
  kind: ScanKind,
  record = true,
  { automatic = false }: Options = {},
): Promise<DiscoveredDevice[]> {
  const took = stopwatch();
  // Has to be noted before the search starts; taken after the `await` it would describe the new
  // owner and the check would prove nothing.
  const sameOwner = noteOwner();
  const area = `${capital(kind)} discovery`;
  try {
    const rows = appBridge() ? await scanFromApp(kind) : await SCANS[kind](automatic);
    if (!sameOwner()) return [];
    cashierHardwareMergeDiscovered(rows);
    if (kind === 'display') {
      // Replaced and not merged, so a screen that was unplugged is gone from here after the next
      // search. The merge has already drawn the list, so it is drawn again with the new displays.
      diagnostics.displays = rows.filter(isExternal);
      renderCashierHardwareDiscovered();
    }
    if (record) noteScan(kind, area, rows, took());
    return rows;
  } catch (failure) {
    // After a change of owner the failure would land in the log of another outlet, so it is only
    // thrown.
    if (record && sameOwner()) logHardwareFailure(area, failure, took());
    throw failure;
  }
}

/** Not the register's own screen. */
export function isExternal({ isDefault, isCurrent }: DiscoveredDevice): boolean {
  // The app marks the register's own screen with `isDefault`, the browser with `isCurrent`. Only a
  // plain `true` counts, so a display without the mark is taken for an external one.
  return appBridge() ? isDefault !== true : isCurrent !== true;
}

function noteScan(kind: ScanKind, area: string, rows: DiscoveredDevice[], duration_ms: number): void {
  const details = { duration_ms, details: rows };
  if (rows.length) {
    const message = `Detected ${rows.length} ${kind} device${plural(rows.length)}.`;
    addCashierHardwareLog('success', area, message, { code: 'DEVICES_DETECTED', ...details });
    return;
  }
  // A search that worked and found nothing is a warning with its own advice; errors are left to
  // the `catch` of the scan.
  const recovery =
    kind === 'display'
      ? 'Connect a second display and enable extended-screen mode, then scan again.'
      : 'Check power, cable, pairing, and permission state, then scan again.';
  const message = `No ${kind} devices were detected.`;
  addCashierHardwareLog('warning', area, message, { code: 'NO_DEVICES_FOUND', recovery, ...details });
}

async function scanFromApp(kind: ScanKind): Promise<DiscoveredDevice[]> {
  // Spreading `false` adds nothing, so only a LAN search carries ports.
  const options = { transports: [kind], ...(kind === 'lan' && { lan: { ports: LAN_PORTS } }) };
  const { devices = [] } = await appBridge()!.scanDevices(options);
  return devices.map((device, place) => {
    // The first of these that isn't empty or 0 makes the key: a display with `displayId` 2 and no
    // `id` becomes `native:display:2`. With none of them the place in the reply has to do, and
    // then another device at that place in a later search counts as the same one.
    const { id, displayId, deviceId, address, host } = device;
    // The numbers of a display and of a USB device may be the same.
    return { ...device, _key: `native:${kind}:${id || displayId || deviceId || address || host || place}` };
  });
}

/** What a browser can find. */
const SCANS: Record<ScanKind, (automatic: boolean) => Promise<DiscoveredDevice[]>> = {
  async display(automatic) {
    // Asking for the screens can bring up a question of the browser, so an automatic search is
    // content with the screens that are already known.
    const screens = automatic ? cashierDetectedScreens() : (await detectScreens()).screens;
    return screens.map(screen => ({
      ...screen,
      _key: `browser:${screen.key}`,
      transport: 'display',
      name: screen.label,
      classificationConfidence: 'high',
      ...(screen.isCurrent
        ? { category: 'display', categoryLabel: 'POS display' }
        : { category: 'customer_display', categoryLabel: 'Customer display' }),
    }));
  },
  async usb() {
    const devices = await allowedUsbDevices('This browser cannot enumerate USB devices.');
    // The serial number tells two devices of one model apart. Without it the place is used, so the
    // first such device gets a key like `webusb:1155:22339:0`.
    return devices.map(({ productName, vendorId, productId, serialNumber }, place) => ({
      _key: `webusb:${vendorId}:${productId}:${serialNumber || place}`,
      transport: 'usb',
      name: productName || `USB device ${place + 1}`,
      vendorId,
      productId,
      permissionGranted: true,
    }));
  },
  async bluetooth() {
    const refusal = 'This browser cannot enumerate previously authorized Bluetooth devices.';
    const devices = await allowedBluetoothDevices(refusal);
    return devices.map(({ id, name }) => ({
      _key: `webbt:${id}`,
      transport: 'bluetooth',
      name: name || 'Bluetooth device',
      deviceId: id,
    }));
  },
  async lan() {
    const address = `/api/lan-printers/interfaces?store_id=${state.storeId}`;
    const { interfaces = [] } = (await api<ReplyTo<'GET /api/lan-printers/interfaces'>>(address)).data;
    // Thrown instead of answering an empty list, so that the log can tell a server without a
    // network from a network without printers.
    if (!interfaces.length)
      throw hardwareFault('LAN_INTERFACE_NOT_FOUND', 'No private LAN interface is available on the POS server.');
    // The interfaces are asked at the same time, and one rejected request fails the whole search.
    // A printer that is reached through two of them gets the same key twice and is listed once.
    const replies = await Promise.all(
      interfaces.map(({ address: interface_address }) => askService('discover', { interface_address, port: 9100 })),
    );
    return replies
      .flatMap(({ printers = [] }) => printers)
      .map(printer => ({
        ...printer,
        _key: `lan:${printer.host}:${printer.port}`,
        transport: 'lan',
        name: `LAN printer ${printer.host}`,
        category: 'printer',
        categoryLabel: 'Printer',
        classificationConfidence: 'high',
      }));
  },
};

/** A device that is found again keeps its place in the list. */
function cashierHardwareMergeDiscovered(rows: readonly DiscoveredDevice[]): void {
  // Rows that went through this merge have a `_key`; the other parts serve devices that were put
  // into the list in another way.
  const keyOf = ({ _key, id, transport, type, name }: DiscoveredDevice) => _key || id || `${transport || type}:${name}`;
  const known = new Map(diagnostics.discovered.map(device => [keyOf(device), device]));
  rows.forEach((row, place) => {
    const { transport, type, deviceId, address, host, name } = row;
    const key = row._key || row.id || `${transport || type}:${deviceId ?? address ?? host ?? name ?? place}`;
    // A Map keeps the place of a key whose value is replaced. The new row replaces the old one
    // whole, so a field that only the earlier search knew is lost.
    known.set(key, { ...row, ...classified(row), _key: key });
  });
  diagnostics.discovered = [...known.values()].slice(0, MOST);
  renderCashierHardwareDiscovered();
}

function classified(device: DiscoveredDevice): DiscoveredDevice {
  // A category from the search itself wins, as with screens and LAN printers; the empty object
  // leaves the row as it is. USB and Bluetooth devices from a browser come without one and are
  // classified here.
  if (device.category) return {};
  const { category, label, confidence } = cashierHardwareClassification(device);
  return { category, categoryLabel: label, classificationConfidence: confidence };
}
