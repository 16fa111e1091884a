/*
 * Follows two people through checking in at one register, with the place, the camera and the PIN
 * each failing once before it works. The first person is signed in and uses the browser's
 * simulated camera and position; the colleague is chosen from a list, enters a PIN and uploads a
 * picture, because the camera is denied. At the end the service's history must hold exactly two
 * records with a photo, and a photo must really load.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame } from 'playwright-core';
import type { AttendanceRecord } from '../src/shared/records';
import { useProgram } from './program';
import { openRegister, serviceRows } from './register';

const AT_THE_DOOR = { latitude: -6.19524, longitude: 106.8326, accuracy: 8 };
/**
 * Only the latitude differs, by 0.01836 degrees. At about 111 km a degree that is some 2,040 m,
 * which the expected message matches with or without a thousands separator.
 */
const TWO_KM_AWAY = { latitude: -6.2136, longitude: 106.8326, accuracy: 8 };
/**
 * An upload made from bytes in memory, so the test needs no picture on disk.
 */
const PICTURE = {
  name: 'me.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
};

describe('attendance', () => {
  const program = useProgram();
  const action = (register: Frame, name: string) => register.locator(`[data-attendance-action="${name}"]:enabled`);

  test('people come and go with a picture, from the door only, and colleagues with their own PIN', async () => {
    const { device, register } = await openRegister(program, 'sari');
    const context = device.context();
    await context.grantPermissions(['camera', 'geolocation']);
    await context.setGeolocation(TWO_KM_AWAY);
    await register.evaluate(() => {
      location.hash = '#pos/attendance';
    });
    const takePhoto = async () => {
      // A video's width is 0 until the stream has delivered its size; a picture taken earlier
      // would have nothing to show.
      await register.waitForFunction(() => !!document.querySelector('video')?.videoWidth);
      await register.locator('[data-camera-take]').click();
      await register.locator('[data-camera-confirm]').click();
    };
    // The whole capture is gone through first, and the distance is reported only after the photo.
    await action(register, 'check-in').click();
    await takePhoto();
    await register.getByText(/^You are 2.?\d+ m from the store/).waitFor();

    // The reply gets lost, and the register finds out by itself.
    await context.setGeolocation(AT_THE_DOOR);
    // The check-in gets through and only its reply is cut, once. The check-out button that appears
    // later shows that the register has learned of the check-in without a second press.
    program.sandbox.addFault({ match: '^POST /api/attendance/check-in$', cut: 'after', times: 1 });
    await action(register, 'check-in').click();
    await register.locator('.attendance-capture textarea').fill('Hujan');
    await takePhoto();
    await action(register, 'check-out').waitFor();

    // Wulan, at the same register. Android refuses the camera.
    await device.click('[data-panel=android]');
    await device.click('#allow-camera');
    await register.locator('[data-attendance-employee-choice]').selectOption({ label: 'Wulan Kenanga' });
    // Each try starts anew: check-in, the PIN digit by digit, the denied camera question, and then
    // the file. A wrong PIN is therefore reported only after the picture was confirmed.
    const comeWith = async (pin: string) => {
      await action(register, 'check-in').click();
      for (const digit of pin) await register.locator(`[data-reference-key="${digit}"]`).click();
      await register.getByRole('button', { name: 'Continue to camera' }).click();
      await device.click('#permission-question [value=deny]');
      await register.getByText('Camera permission is required for attendance.').waitFor();
      await register.locator('.attendance-capture [type="file"]').setInputFiles(PICTURE);
      await register.locator('[data-camera-confirm]').click();
    };
    await comeWith('2468');
    await register.getByText('This PIN is not right.').waitFor();
    await comeWith('8642');
    await action(register, 'check-out').waitFor();

    const rows = await serviceRows(program, '/api/attendance/history');
    // Records without a photo are left out. The tries from too far away and with the wrong PIN
    // must not add a row here.
    const came = (rows as unknown as AttendanceRecord[])
      .filter(({ check_in_photo_available }) => check_in_photo_available)
      .map(({ employee_name, check_in_notes }) => [employee_name, check_in_notes]);
    assert.deepEqual(came, [
      ['Sari Rembulan', 'Hujan'],
      ['Wulan Kenanga', ''],
    ]);
    await register.locator('[data-attendance-tab="history"]').click();
    await register.locator('[data-attendance-photo]').first().click();
    // The natural width stays 0 for an image that has not loaded, so this proves more than that
    // the element exists.
    await register.waitForFunction(
      () => !!document.querySelector<HTMLImageElement>('.attendance-photo img')?.naturalWidth,
    );
  });
});
