import type { BluetoothAddress, BluetoothConnection, PermissionMap } from '../../bridge/bridge-records';
import { tr } from '../../shell/texts/language';
import { bluetoothPrinterAddress, printerBridge } from '../printer-targets';
import { type PrinterScope, updateBluetoothPrinterState } from './bluetooth-printer-state';

/** Asks for Android's leave where it is missing; newer versions part searching from connecting. */
export async function requireBluetoothPrinterPermission(scan = false): Promise<void> {
  const bridge = printerBridge()!;
  const { bluetooth } = (await bridge.getPermissionStatus()) as PermissionMap;
  const connect = scan ? undefined : bluetooth?.connect;
  if ((connect ?? bluetooth)?.granted) return;
  const { allGranted } = await bridge.requestPermissions([connect ? 'bluetoothConnect' : 'bluetooth']);
  if (!allGranted)
    throw new Error(tr('Nearby Devices permission is still denied. Bluetooth printer setup remains disabled.'));
}

interface Confirmation {
  /** Tells that Android is asking to pair. */
  showPairing?: () => void;
  /** Drops a connection that is there, and makes a new one. */
  forceReconnect?: boolean;
}

type Refusal = Error & { code?: string; details?: { bonded?: boolean } };

/** Connects a printer, and pairs it first if that is what was missing. Nothing when nobody waits for it any more. */
export async function confirmBluetoothPrinterConnection(
  device: BluetoothAddress & { bonded?: boolean },
  { current }: Pick<PrinterScope, 'current'>,
  { showPairing, forceReconnect = true }: Confirmation = {},
): Promise<BluetoothConnection | undefined> {
  const bridge = printerBridge()!;
  const address = bluetoothPrinterAddress(device);
  if (!address) throw notConnected();
  const target = { transport: 'bluetooth', address } as const;
  const connect = () => bridge.connectBluetoothDevice(target, { forceReconnect });
  if (!current()) return undefined;

  let connection: BluetoothConnection;
  try {
    connection = await connect();
  } catch (failure) {
    if (!current()) return undefined;
    const isPaired = await pairedWithTablet(failure as Refusal, device.bonded, address);
    if (!current()) return undefined;
    if (isPaired !== false) throw failure;
    showPairing?.();
    const pairing = await bridge.pairBluetoothDevice(target);
    if (!current()) return undefined;
    if (pairing.paired !== true || bluetoothPrinterAddress(pairing) !== address) throw failure;
    connection = await connect();
  }
  if (!current()) return undefined;
  if (bluetoothPrinterAddress(connection) !== address) throw notConnected();
  updateBluetoothPrinterState(connection);
  if (!connection.connected) throw connection.message ? new Error(connection.message) : notConnected();
  return connection;
}

/** Whether pairing could help: only `false` says that the printer isn't paired. */
async function pairedWithTablet(
  { code, details }: Refusal,
  bonded: boolean | undefined,
  address: string,
): Promise<boolean | undefined> {
  if (code !== 'BLUETOOTH_CONNECT_FAILED') return undefined;
  const known = details?.bonded ?? bonded;
  if (known !== undefined) return known;
  try {
    const options = { transports: ['bluetooth'], bluetooth: { activeDiscovery: false } };
    const { devices = [] } = await printerBridge()!.scanDevices(options);
    return devices.some(found => found.bonded && bluetoothPrinterAddress(found) === address);
  } catch {
    return undefined;
  }
}

export function notConnected(): Error {
  return new Error(tr('Disconnected · connect before printing'));
}
