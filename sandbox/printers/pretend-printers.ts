import type { DrawerResult, FoundDevice } from '../../src/bridge/bridge-records';

/** What the person at the desk has done to a device; a missing one is ready. */
export type Condition = 'off' | 'no-paper' | 'held' | 'not-allowed';
export type Conditions = Partial<Record<string, Condition>>;

export interface PretendPrinter extends FoundDevice {
  name: string;
}

/** Each of the first two outlets has a network of its own. Others are where the tablet is, with the first one's printers. */
export const networkOf = (outlet: number): string => `192.168.${outlet === 2 ? 20 : 10}.`;

const lan = (host: string, name: string, latencyMs: number): PretendPrinter => ({
  transport: 'lan',
  id: `${host}:9100`,
  host,
  port: 9100,
  name,
  latencyMs,
  category: 'printer',
});

/** All printers that there are: the tablet reaches each of them, the service those on the network. */
export const pretendPrinters: readonly PretendPrinter[] = [
  { transport: 'builtin', deviceId: 'sunmi:internal', name: 'Built-in printer', category: 'printer', paperWidthMm: 80 },
  ...[1, 2].flatMap(outlet =>
    ['Kitchen printer', 'Bar printer', 'Label printer'].map((name, index) =>
      lan(`${networkOf(outlet)}${21 + index}`, name, 4 + index),
    ),
  ),
  // Just unpacked: no outlet knows it yet.
  lan('192.168.10.24', 'New LAN printer', 3),
  {
    transport: 'usb',
    deviceId: 1003,
    vendorId: 1155,
    productId: 22339,
    name: 'USB thermal printer',
    productName: 'Thermal printer',
    interfaceClasses: [7],
    paperWidthMm: 58,
  },
  { transport: 'bluetooth', address: '66:32:8B:10:4A:01', name: 'Counter printer', category: 'printer', bonded: true },
  { transport: 'bluetooth', address: '66:32:8B:10:4A:02', name: 'Mobile printer', category: 'printer', bonded: false },
];

/** It hangs on a printer, and can't be found by itself. */
export const DRAWER = 'drawer';

/** Tells devices apart, wherever their condition is kept. */
export function deviceKey({ transport, host, address, id }: FoundDevice): string {
  return host ?? address ?? id ?? transport;
}

/** What a printer answers that has sent a pulse and felt no drawer. */
export function drawerAnswer(conditions: Conditions): DrawerResult {
  if (conditions[DRAWER] !== 'off') return { pulsed: true };
  return { pulsed: false, reason: 'The cash drawer did not move. Its cable is not in the printer.' };
}

export interface Trouble {
  code: string;
  message: string;
}

/** Why a printer answers nobody now: in the words of app and service, which name it and what to do. */
export function silence(printer: PretendPrinter, conditions: Conditions): Trouble | undefined {
  const { transport, name } = printer;
  const condition = conditions[deviceKey(printer)];
  if (condition === 'held')
    return {
      code: transport === 'bluetooth' ? 'BLUETOOTH_CONNECT_FAILED' : 'PRINTER_BUSY',
      message: `${name} is in use by another tablet. Disconnect it there, then connect it here.`,
    };
  if (condition !== 'off') return undefined;
  switch (transport) {
    case 'usb':
      return { code: 'USB_DEVICE_NOT_FOUND', message: `${name} is not connected. Switch it on and check its cable.` };
    case 'bluetooth':
      return {
        code: 'BLUETOOTH_CONNECT_FAILED',
        message: `${name} does not answer. Switch it on and bring it near this tablet.`,
      };
    default:
      return { code: 'DEVICE_UNREACHABLE', message: `${name} does not answer. Switch it on and check its network.` };
  }
}

/** Why nothing comes out of it. */
export function troublePrinting(printer: PretendPrinter, conditions: Conditions): Trouble | undefined {
  if (conditions[deviceKey(printer)] !== 'no-paper') return silence(printer, conditions);
  return {
    code: 'PRINTER_OUT_OF_PAPER',
    message: `${printer.name} is out of paper. Put in a new roll, then print again.`,
  };
}
