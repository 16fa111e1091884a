/*
 * Gives the register its access to devices: it scans, checks, pairs and connects them, and finds
 * the printer for a job. Most actions first resolve their target to a device that answers, or fail
 * with a fault; printing asks for paper and a standing Bluetooth connection on top. Pairings and
 * connections are two separate stored lists, and a device must be paired before it can connect.
 * Changes to the connections go through one helper, which also tells the pages.
 */
import { bluetoothPrinterAddress } from '../../../../src/bridge/android/bluetooth-address';
import type {
  BluetoothConnection,
  FoundDevice,
  PermissionName,
  ScanOptions,
} from '../../../../src/bridge/bridge-records';
import {
  deviceKey,
  type PretendPrinter,
  silence,
  type Trouble,
  troublePrinting,
} from '../../../printers/pretend-printers';
import { deviceRecord } from '../../device-record';
import { sendEvent } from '../connected-pages';
import { DeviceFault } from '../device-fault';
import { devicesNearby, findDevice, kindOf } from './devices-nearby';
import { requirePermission } from './permissions';
import { printerConditions } from './printer-conditions';
import { allowedUsbNow, usbName } from './usb-access';

type Target = { device: Partial<FoundDevice> };

/**
 * Kinds that aren't listed, such as USB and built-in printers, need no permission before a scan.
 */
const NEEDED: Record<string, PermissionName> = { bluetooth: 'bluetooth', lan: 'localNetwork' };

/** The tablet's own; it reaches others, but looks only here. */
const NETWORK = '192.168.10.';

/**
 * Adds to the devices that the fixed list already marks as bonded; both count as paired.
 */
const pairedHere = deviceRecord<string[]>('paired-bluetooth', []);
const connected = deviceRecord<string[]>('connected-bluetooth', []);

/** Finds, checks, pairs and connects what is near the tablet. */
export const hardware = {
  async scanDevices({ transports = ['usb', 'builtin'], bluetooth }: ScanOptions) {
    // "wifi" and "tcp" come down to one "lan", so its permission is asked for once.
    const kinds = [...new Set(transports.map(kindOf))];
    for (const kind of kinds) if (NEEDED[kind]) await requirePermission(NEEDED[kind]);
    const [paired, allowed] = [await pairedHere.read(), await allowedUsbNow()];
    const conditions = await printerConditions.read();
    // The order matters: withState has to add the pairings made here before the last filter looks
    // at "bonded". A paired Bluetooth device is thus listed even while it is off, whereas an
    // unpaired one needs an active search and no condition noted under its address.
    const devices = devicesNearby
      .filter(({ transport }) => kinds.includes(transport))
      .filter(({ host }) => !host || host.startsWith(NETWORK))
      // The tablet remembers what it is paired with; anything else has to answer.
      .filter(device => device.transport === 'bluetooth' || conditions[deviceKey(device)] !== 'off')
      .map(device => withState(device, paired, allowed))
      // What isn't paired is heard only while the tablet searches.
      .filter(
        ({ transport, bonded, address }) =>
          transport !== 'bluetooth' || bonded || (bluetooth?.activeDiscovery !== false && !conditions[address!]),
      );
    return { devices };
  },

  async checkDevice({ device }: Target) {
    // A device that doesn't answer ends in a fault here, so the result never says reachable:
    // false. A missing USB permission is only reported.
    const { transport, host, port, latencyMs = 2 } = await present(device);
    const permissionGranted = transport !== 'usb' || (await allowedUsbNow()).includes(usbName(device));
    return { reachable: true, latencyMs, host, port, permissionGranted, message: 'Ready' };
  },

  async pairBluetoothDevice({ device }: Target) {
    await requirePermission('bluetooth');
    const { address = '' } = await present(device);
    // The set keeps an address once, however often it is paired.
    await pairedHere.change(addresses => [...new Set([...addresses, address])]);
    return { paired: true, address };
  },

  async connectBluetoothDevice({ device }: Target): Promise<BluetoothConnection> {
    await requirePermission('bluetoothConnect');
    const { address = '', bonded, name } = await present(device);
    // The details tell the page that pairing is what's missing; complain sends bonded: true with
    // the same code when only the connection is.
    if (!bonded && !(await pairedHere.read()).includes(address))
      throw new DeviceFault('BLUETOOTH_CONNECT_FAILED', `${name} is not paired with this tablet.`, {
        details: { bonded: false },
      });
    return setConnected(address, true);
  },

  // Works from the address alone, so a printer that is switched off can still be disconnected.
  disconnectBluetoothDevice: ({ device }: Target) => setConnected(bluetoothPrinterAddress(device), false),

  async getBluetoothConnectionStatus({ device }: Target): Promise<BluetoothConnection> {
    const address = bluetoothPrinterAddress(device);
    return connection(address, (await connected.read()).includes(address));
  },

  cancelBluetoothDiscovery: () => ({}),
};

/** The device itself; fails when nothing answers there. */
export async function present(target: Partial<FoundDevice>): Promise<FoundDevice> {
  // The address worked out for a Bluetooth target replaces whatever the target carried, so that it
  // compares equal to the one in the list.
  const found = findDevice({ ...target, ...bluetoothAddressOf(target) });
  if (found) {
    complain(silence(found as PretendPrinter, await printerConditions.read()));
    return found;
  }
  // Built-in printers and unknown transports have no entry of their own and get the general
  // message.
  const [code, message] = MISSING[kindOf(target.transport)] ?? ['PRINTER_UNAVAILABLE', 'The printer does not answer.'];
  throw new DeviceFault(code, message);
}

/** The same for a device that shall print: it has paper, and a Bluetooth connection stands. */
export async function ready(target: Partial<FoundDevice>): Promise<FoundDevice> {
  const printer = await present(target);
  // Silence is dealt with first, then trouble with printing, then the connection, so the first
  // cause found is the one reported. Devices without an address skip the last step.
  complain(troublePrinting(printer as PretendPrinter, await printerConditions.read()));
  if (printer.address && !(await connected.read()).includes(printer.address))
    complain({
      code: 'BLUETOOTH_CONNECT_FAILED',
      message: `${printer.name} is not connected. Choose Connect in the printer settings, then print again.`,
    });
  return printer;
}

/** Android tells the register of every connection that is lost. */
export function followPrinters(): void {
  printerConditions.follow(async conditions => {
    // The list is read once before the loop, so dropping an address from the record doesn't
    // disturb the round.
    for (const address of await connected.read()) {
      const printer = findDevice({ transport: 'bluetooth', address }) as PretendPrinter;
      const trouble = silence(printer, conditions);
      if (trouble) await setConnected(address, false, trouble.message);
    }
  });
}

function bluetoothAddressOf(target: Partial<FoundDevice>): { address?: string } {
  // An empty object for other transports leaves their target as it was when it is spread over it.
  return kindOf(target.transport) === 'bluetooth' ? { address: bluetoothPrinterAddress(target) } : {};
}

function complain(trouble: Trouble | undefined): void {
  if (!trouble) return;
  const isPaired = trouble.code === 'BLUETOOTH_CONNECT_FAILED' && { details: { bonded: true } };
  throw new DeviceFault(trouble.code, trouble.message, isPaired || {});
}

const MISSING: Record<string, [code: string, message: string]> = {
  bluetooth: ['BLUETOOTH_DEVICE_NOT_FOUND', 'The Bluetooth device was not found.'],
  usb: ['USB_DEVICE_NOT_FOUND', 'The USB device was not found.'],
  lan: ['DEVICE_UNREACHABLE', 'Nothing answers at this address.'],
};

function withState(device: FoundDevice, paired: string[], allowed: string[]): FoundDevice {
  // "discovered" goes by the fixed list alone, so a device that was paired here is both bonded and
  // discovered.
  if (device.transport === 'bluetooth')
    return { ...device, bonded: device.bonded || paired.includes(device.address!), discovered: !device.bonded };
  return device.transport === 'usb' ? { ...device, permissionGranted: allowed.includes(usbName(device)) } : device;
}

async function setConnected(address: string, isConnected: boolean, why?: string): Promise<BluetoothConnection> {
  // Taking the address out first keeps it from standing twice: connecting A in [A, B] gives [B,
  // A].
  await connected.change(addresses => [
    ...addresses.filter(other => other !== address),
    ...(isConnected ? [address] : []),
  ]);
  // A reason comes last and so replaces the plain "Disconnected". The event goes out even when the
  // state was the same before.
  const state = { ...connection(address, isConnected), ...(why && { message: why }) };
  sendEvent('bluetooth-connection', state);
  return state;
}

function connection(address: string, isConnected: boolean): BluetoothConnection {
  const [state, message] = isConnected ? ['connected', 'Connected'] : ['disconnected', 'Disconnected'];
  return { address, connected: isConnected, state, message };
}
