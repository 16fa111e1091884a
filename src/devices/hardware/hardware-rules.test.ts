/*
 * Checks the rules behind the hardware page by calling their functions directly: what a found
 * device is taken for, which advice a failure gets and what the log keeps. The first two tests run
 * mostly through tables, one row for each case. The log test works on local storage and
 * `state.storeId`, and its order counts: it goes from a broken store to a full one and then to
 * another outlet.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { state } from '../../shell/state';
import {
  cashierHardwareClassification,
  cashierHardwareRoleFor,
  cashierHardwareTransportFor,
  type DiscoveredDevice,
} from './found-device';
import { addCashierHardwareLog, cashierHardwareDetails, cashierHardwareLogs } from './hardware-log';
import { cashierHardwareError, cashierHardwareRecovery } from './recovery-advice';

describe('what a found device is, and what to do when it fails', () => {
  // Both elements are needed: adding an entry draws the log as soon as `#hardware-log` is there,
  // and that expects the other one beside it.
  usePage('<ul id="hardware-log"></ul><div id="latest-outcome"></div>');

  test('names, classes and ports tell the kind of a device', () => {
    // Names with two telling words show which one wins: a display over a label, a drawer over a
    // printer. On the LAN, port 9100 is enough for a printer, while 8080 leaves the device unknown
    // with low confidence. A category that the device brings along is kept.
    const kinds: [device: DiscoveredDevice, category: string, confidence: string, role: string][] = [
      [{ transport: 'usb', name: 'Thermal printer' }, 'printer', 'high', 'printer'],
      [{ transport: 'usb', name: 'Customer display' }, 'customer_display', 'high', 'display'],
      [{ transport: 'usb', name: 'Label LCD' }, 'customer_display', 'high', 'display'],
      [{ transport: 'usb', name: 'Drawer printer' }, 'cash_drawer', 'high', 'drawer'],
      [{ transport: 'lan', port: 9100 }, 'printer', 'high', 'printer'],
      [{ transport: 'lan', port: 8080 }, 'peripheral', 'low', 'other'],
      [{ transport: 'usb', name: 'Keyboard', interfaceClasses: [3] }, 'input_device', 'medium', 'scanner'],
      [{ transport: 'display', isDefault: true }, 'display', 'high', 'display'],
      [{ transport: 'bluetooth', name: 'Headset' }, 'bluetooth_device', 'low', 'other'],
      [{ transport: 'lan', category: 'network_device' }, 'network_device', 'medium', 'other'],
    ];
    // `expected` holds category, confidence and role in the order of the table, and the comparison
    // depends on it. The device is given as the message, so that a failure names its row.
    for (const [device, ...expected] of kinds) {
      const { category, confidence } = cashierHardwareClassification(device);
      assert.deepEqual([category, confidence, cashierHardwareRoleFor(device)], expected, JSON.stringify(device));
    }
    // Letter case doesn't count, `type` stands in for a missing `transport`, and a device with
    // neither is taken for a LAN device.
    const transports = [{ transport: 'WiFi' }, { type: 'Bluetooth' }, {}].map(cashierHardwareTransportFor);
    assert.deepEqual(transports, ['lan', 'bluetooth', 'lan']);
  });

  test('each failure has its next step, by its code before its words', () => {
    // The two rows with `BRIDGE_TIMEOUT` differ in their words only: naming `showCustomerDisplay`
    // leads to the advice about the second display, anything else to the general one for a
    // timeout. The second row shows that a code in small letters is understood too.
    const advices: [code: string, message: string, advice: RegExp][] = [
      ['BLUETOOTH_PERMISSION_DENIED', '', /^Grant the named/],
      ['usb_device_not_found', '', /^Reconnect the USB cable/],
      ['BRIDGE_TIMEOUT', 'Android did not finish showCustomerDisplay', /second display/],
      ['BRIDGE_TIMEOUT', 'It timed out', /^Check power/],
      ['', '', /^Review the technical details/],
    ];
    for (const [code, message, advice] of advices) assert.match(cashierHardwareRecovery(code, message), advice);

    const details = { port: 9100 };
    // Shaped like a refused request: code and details lie in `payload.error`, and the empty
    // message makes the general text step in.
    const refused = Object.assign(new Error(''), { payload: { error: { code: 'LAN_INTERFACE_NOT_FOUND', details } } });
    const { code, message, details: kept } = cashierHardwareError(refused);
    assert.deepEqual([code, message, kept], ['LAN_INTERFACE_NOT_FOUND', 'The hardware test failed.', details]);
    assert.equal(cashierHardwareError(undefined).code, 'TEST_FAILED');
  });

  test('the log keeps the newest 150 entries of an outlet, and survives what it cannot read or store', t => {
    state.storeId = 7;
    localStorage.setItem('nalvo.hardware-diagnostics.v1.7', '{broken');
    // From 0 to 150 there are 151 entries, so "No. 0" falls out and "No. 1" is the oldest left.
    // The first one also meets the broken text and starts a new list.
    for (let entry = 0; entry <= 150; entry++) addCashierHardwareLog('info', 'Test', `No. ${entry}`);
    const logs = cashierHardwareLogs();
    assert.deepEqual([logs.length, logs[0]!.message, logs.at(-1)!.message], [150, 'No. 150', 'No. 1']);

    // From here on nothing can be stored; the mock is undone when the test ends.
    t.mock.method(Object.getPrototypeOf(localStorage), 'setItem', () => {
      throw new Error('full');
    });
    assert.equal(addCashierHardwareLog('warning', 'Test', 'Too much', { duration_ms: 1.6 }).duration_ms, 2);
    state.storeId = 8;
    // Outlet 8 has its own key, so the 150 entries of outlet 7 are not seen.
    assert.deepEqual(cashierHardwareLogs(), []);

    const circle: Record<string, unknown> = {};
    circle['self'] = circle;
    assert.equal(cashierHardwareDetails(circle), '[object Object]');
    assert.equal(cashierHardwareDetails('x'.repeat(9000)).length, 6000);
  });
});
