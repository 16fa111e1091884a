/*
 * Runs documents built from a fixture through the two functions that decide where a document
 * prints. resolveNativePrinter turns the profile's printer into a transport and an address, while
 * withRegisterReceiptPrinter rewrites the profile itself. Both read the bindings in localStorage
 * and the bridge on globalThis when they are called, so a test has to set these up first.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { bluetoothPrinterAddress } from '../../bridge/android/bluetooth-address';
import type { PrinterTarget } from '../../bridge/bridge-records';
import type { BoundPrinter } from '../../shared/printing/printer-bindings';
import type { PrinterDevice } from '../../shared/records';
import { receiptData } from '../document/receipt.fixture';
import { resolveNativePrinter, withRegisterReceiptPrinter } from './printer-target';

describe('the printer of a document', () => {
  usePage();
  // Overwrites the whole record, so a second call in one test drops the bindings of the first.
  const bind = (bindings: object) => localStorage.setItem('zavpos.printer-bindings.7', JSON.stringify(bindings));

  // nativePrinterBridge accepts a bridge only with printerAvailable set; without it the tests
  // would take the path of a plain browser.
  beforeEach(() => {
    localStorage.clear();
    globalThis.POSBridge = { printerAvailable: true, bluetoothPrinterAddress } as never;
  });
  afterEach(() => {
    Reflect.deleteProperty(globalThis, 'POSBridge');
  });

  const targetOf = (printer_device: BoundPrinter, type = 'bill') =>
    resolveNativePrinter(receiptData(type, { profile: { printer_device: printer_device as PrinterDevice } }));

  test('is reached as this tablet knows it', () => {
    // The stored forms differ from the expected ones: '1003' comes out as the number 1003, and the
    // prefixed lower-case address with dashes as 66:32:8B:10:4A:01.
    bind({ own: { deviceId: '1003' }, far: { address: 'bluetooth:66-32-8b-10-4a-01' } });
    const cases: [BoundPrinter, PrinterTarget | undefined][] = [
      [{ type: 'builtin' }, { transport: 'builtin', deviceId: 'sunmi:internal' }],
      [
        { type: 'lan', host: '10.0.0.9' },
        { transport: 'tcp', host: '10.0.0.9', port: 9100 },
      ],
      [
        { type: 'usb', id: 'own', vendor_id: 1155 },
        { transport: 'usb', deviceId: 1003, vendorId: 1155 },
      ],
      [
        { type: 'usb', vendor_id: 1, product_id: 2 },
        { transport: 'usb', vendorId: 1, productId: 2 },
      ],
      [{ type: 'usb' }, { transport: 'usb' }],
      [
        { type: 'bluetooth', id: 'far' },
        { transport: 'bluetooth', address: '66:32:8B:10:4A:01' },
      ],
      [{ type: 'system' }, undefined],
    ];
    for (const [device, target] of cases) assert.deepEqual(targetOf(device), target, JSON.stringify(device));
    assert.throws(() => targetOf({ type: 'bluetooth', id: 'new' }), /Choose a Bluetooth device/);
    // The same LAN printer gives a tcp target for a bill, but a label in the system's language
    // returns undefined before a bridge is looked up.
    assert.equal(targetOf({ type: 'lan', host: '10.0.0.9', printer_language: 'system' }, 'label'), undefined);
  });

  test('without the app it is for the system or the service to print', () => {
    globalThis.POSBridge = undefined;
    assert.equal(targetOf({ type: 'usb', id: 'own' }), undefined);
  });

  test('is the register’s own for receipts, whatever the outlet has set up', () => {
    const device = { id: 'r1', type: 'bluetooth', address: '66328B104A01', paper_width: '58' };
    const outlet = { printer: { mode: 'lan' as const, host: '10.0.0.1' } };
    const printed = (type: string) =>
      withRegisterReceiptPrinter(receiptData(type, { profile: outlet }), false).profile!;
    bind({ 'register-cashier-printers': { activeId: 'r1', devices: [device] } });
    const bill = printed('bill');
    assert.deepEqual([bill.printer_device, bill.printer!.mode, bill.layout!.paper_width], [device, 'system', '58']);
    assert.equal(printed('kitchen').printer!.mode, 'lan');
    bind({ 'register-cashier-usb': { type: 'usb', deviceId: 5 } });
    assert.equal(printed('receipt').printer_device!.type, 'usb');
  });

  test('kitchen tickets take the register’s kitchen printer only as long as no plan has taken over', () => {
    const kitchen = (profile = {}) => withRegisterReceiptPrinter(receiptData('kitchen', { profile }), true).profile!;
    assert.throws(() => kitchen(), /Select a kitchen printer/);
    // The route is checked before the bindings, so this error wins even with no printer chosen.
    assert.throws(() => kitchen({ printer_route: { id: 'p' } }), /Kitchen printer settings changed/);
    const device = { id: 'k1', type: 'lan', host: '10.0.0.3', sound_after_print: true };
    bind({ 'register-cashier-printers': { kitchenId: 'k1', devices: [device] } });
    // The outlet's 3 copies become 1, and the sound setting comes from the device; a receipt would
    // keep the outlet's values for both.
    assert.deepEqual(kitchen({ printer: { copies: 3 } }).printer, {
      mode: 'system',
      copies: 1,
      sound_after_print: true,
    });
  });
});
