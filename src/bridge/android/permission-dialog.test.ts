/*
 * Works the permission dialog through its buttons, with a bridge whose general question is refused
 * and whose USB question throws. The two tests cover what follows: a refusal leads to the
 * settings, a failure to another try. The mocks aren't reset between them, so each test looks at
 * calls that only it makes.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, mock, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import { usePage } from '../../../tools/testing/page-globals';
import { openPermissionDialog, type PermissionRequest } from './permission-dialog';

describe('the permission dialog', () => {
  usePage();
  afterEach(() => document.body.replaceChildren());

  const requestPermissions = mock.fn(async () => ({ granted: false }));
  const requestUsbPermission = mock.fn(async (): Promise<object> => {
    throw new Error('The printer was unplugged.');
  });
  const openAppSettings = mock.fn(async () => ({}));
  const answered = mock.fn();
  const open = (request: PermissionRequest) =>
    openPermissionDialog(request, { requestPermissions, requestUsbPermission, openAppSettings }, answered);
  const button = (name: string) => document.querySelector<HTMLButtonElement>(`[data-permissions=${name}]`)!;
  const status = () => document.querySelector('[role=status]')!.textContent;

  test('a refusal leads to the settings of Android', async () => {
    // No text exists for "storage", so nothing is left to ask for and no dialog opens.
    assert.equal(open({ permissions: ['storage'] }), false);
    open({ permissions: ['usb'] });
    // Takes the place of the dialog before it. The repeated name counts once, and with two names
    // the device plays no part.
    open({ permissions: ['camera', 'camera', 'usb'], details: { device: {} } });
    assert.equal(document.querySelectorAll('dialog').length, 1);
    const titles = [...document.querySelectorAll('li strong')].map(title => title.textContent);
    assert.deepEqual(titles, ['Camera barcode scanner', 'USB device access']);
    button('continue').click();
    // Read before the bridge has answered: the label changes within the click itself.
    assert.equal(button('continue').textContent, 'Waiting for Android…');
    await settled();
    assert.deepEqual(requestPermissions.mock.calls[0]!.arguments as unknown[], [['camera', 'usb']]);
    assert.equal(answered.mock.callCount(), 1);
    assert.match(status()!, /still denied/);
    assert.deepEqual([button('continue').hidden, button('settings').hidden], [true, false]);
    button('settings').click();
    assert.equal(openAppSettings.mock.callCount(), 1);
    button('later').click();
    assert.equal(document.querySelector('dialog'), null);
  });

  test('a USB device is asked for by itself, and a fault can be tried again', async () => {
    const device = { deviceId: 3 };
    // Names inside `details` count as well. With "usb" alone and a device, the device is passed
    // instead of the names.
    open({ details: { permissions: ['usb'], device } });
    button('continue').click();
    await settled();
    assert.deepEqual(requestUsbPermission.mock.calls[0]!.arguments as unknown[], [device]);
    assert.equal(status(), 'The printer was unplugged.');
    assert.deepEqual([button('continue').disabled, button('continue').textContent], [false, 'Try permission again']);
  });
});
