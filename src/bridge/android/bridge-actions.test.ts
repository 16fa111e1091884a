/*
 * Checks what reaches the app when pages call its operations, and how a Bluetooth address is read.
 * Each row of `requests` makes one call against a fake request function that records its
 * arguments, and these must equal the expected action name, payload and waiting time. The address
 * test runs several spellings through `bluetoothPrinterAddress`. No real bridge is involved.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { BluetoothAddress, PrinterTarget } from '../bridge-records';
import { bluetoothPrinterAddress } from './bluetooth-address';
import { type BridgeOperations, bridgeOperations } from './bridge-actions';

const LAN: PrinterTarget = { transport: 'tcp', host: '192.168.1.50', port: 9100 };
/**
 * The capital B is deliberate input: the longer waits below are reached only if the transport is
 * compared without regard to case.
 */
const BLUETOOTH = { transport: 'Bluetooth', address: 'AA:BB:CC:DD:EE:FF' } as unknown as PrinterTarget;

describe('the operations of the app', () => {
  // Each row holds the action name, the call, the payload and the time in milliseconds. An
  // undefined time means that the operation sets none. Some calls pass the wrong type on purpose:
  // 'yes' must arrive as true, a lone text instead of a list as an empty list, and the store '12'
  // as the number 12.
  const requests: [string, (bridge: BridgeOperations) => unknown, object | undefined, number | undefined][] = [
    ['getOfflineOrders', bridge => bridge.getOfflineOrders(), undefined, 60_000],
    ['getPosSession', bridge => bridge.getPosSession(), undefined, undefined],
    [
      'resolveOfflineOrder',
      bridge => bridge.resolveOfflineOrder('c1', { mappings: { orders: { '-1': 90 } } }),
      { clientId: 'c1', mappings: { orders: { '-1': 90 } } },
      60_000,
    ],
    [
      'localPosData',
      bridge => bridge.localPosData({ action: 'order', id: '-1' }),
      { action: 'order', id: '-1' },
      60_000,
    ],
    ['installAppUpdate', bridge => bridge.installAppUpdate(), { useBrowser: false }, undefined],
    ['configureAppUpdates', bridge => bridge.configureAppUpdates('yes' as never), { automatic: true }, undefined],
    ['reloadUiPackage', bridge => bridge.reloadUiPackage(), { safe: true }, 0],
    ['prefetchImages', bridge => bridge.prefetchImages('/a.png' as never), { urls: [], force: false }, 60_000],
    [
      'startOrderNotificationStream',
      bridge => bridge.startOrderNotificationStream('12'),
      { storeId: 12, sound: true },
      undefined,
    ],
    [
      'scanDevices',
      bridge => bridge.scanDevices({ transports: ['usb', 'lan'] }),
      { transports: ['usb', 'lan'] },
      30_000,
    ],
    ['scanDevices', bridge => bridge.scanDevices({ transports: ['display'] }), { transports: ['display'] }, 15_000],
    ['scanDevices', bridge => bridge.scanDevices(), undefined, 15_000],
    ['checkDevice', bridge => bridge.checkDevice(BLUETOOTH), { device: BLUETOOTH }, 40_000],
    ['checkDevice', bridge => bridge.checkDevice(LAN), { device: LAN }, 15_000],
    [
      'connectBluetoothDevice',
      bridge => bridge.connectBluetoothDevice(BLUETOOTH),
      { device: BLUETOOTH, forceReconnect: false },
      40_000,
    ],
    ['printReceipt', bridge => bridge.printReceipt({ device: BLUETOOTH }), { device: BLUETOOTH }, 60_000],
    ['printReceipt', bridge => bridge.printReceipt({ device: LAN }), { device: LAN }, 45_000],
  ];

  test('send what they are given, and wait as long as it may take', () => {
    for (const [name, call, payload, timeout] of requests) {
      let sent: unknown[] = [];
      // The result needs no await: an async function runs up to its first await at once, so the
      // request has been recorded by the time of the check.
      call(
        bridgeOperations(async (...request) => {
          sent = request;
          return {};
        }),
      );
      // The strict comparison tells an undefined payload from an empty object, so an operation
      // without arguments must send none.
      assert.deepEqual(sent, [name, payload, timeout]);
    }
  });

  test('a Bluetooth address is found in whichever field and form it comes', () => {
    const address = 'AA:BB:CC:DD:EE:FF';
    // A broken address in the first field doesn't end the search: with 'AA:BB:CC' there, the
    // twelve digits of `deviceId` are still found. When nothing fits, the answer is an empty text
    // and not an error.
    const devices: [BluetoothAddress, string][] = [
      [{ address: 'bluetooth:aa-bb-cc-dd-ee-ff' }, address],
      [{ address: ` ${address} ` }, address],
      [{ address: 'AA:BB:CC', deviceId: 'aabbccddeeff' }, address],
      [{ device_id: address }, address],
      [{ address: 'AA:BB:CC' }, ''],
      [{}, ''],
    ];
    for (const [device, expected] of devices) assert.equal(bluetoothPrinterAddress(device), expected);
  });
});
