/*
 * Plays guests at the online menus of two outlets: opening hours read from another time zone,
 * queue numbers, and table codes found by the camera. One phone at the menteng outlet is opened
 * beforehand and passes from the queue test to the camera test, so the first has to leave it
 * usable; the hours test changes kemang and opens its own page there. For the camera, a QR picture
 * is drawn on a canvas whose stream the page receives.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { qrPicture } from '../sandbox/service/qr-picture';
import type { OnlineOutletRecord } from '../src/shared/records';
import { openMenuAsGuest } from './guests';
import { useProgram } from './program';
import { askService } from './register';

describe("an outlet on its guests' phones", () => {
  const program = useProgram();
  let phone: Page;

  const openMenu = (outlet: string, timeZone?: string) =>
    openMenuAsGuest(program, `kopi-nusantara-${outlet}`, timeZone);
  const textOf = (page: Page, selector: string) => page.locator(selector).textContent();

  before(async () => {
    phone = await openMenu('menteng');
  });

  test('a closed one says when it opens by its own clock, and still shows its menu', async () => {
    const address = '/api/online-outlets/2';
    const { rules } = await askService<OnlineOutletRecord>(program, 'GET', address);
    // Now, and for an hour either way, it is closed in Jakarta.
    const hour = (later: number) => new Date(Date.now() + (7 + later) * 3_600_000).toISOString().slice(11, 13);
    // The closed stretch runs from end to start. At 10:30 in Jakarta, start is 12:00 and end is
    // 09:00, so the outlet is open from noon past midnight and has been shut since nine.
    const [start, end] = [`${hour(2)}:00`, `${hour(-1)}:00`];
    const daily_hours = { enabled: true, start, end };
    await askService(program, 'PUT', address, { ...rules, by_week: false, daily_hours });
    const traveller = await openMenu('kemang', 'America/New_York');
    await traveller.locator('#guest-opening-status', { hasText: /^Closed now$/ }).waitFor();
    await traveller.getByRole('button', { name: 'Takeaway Closed' }).click();
    const notice = traveller.getByRole('alertdialog');
    // The page runs in New York time, yet the hours must appear as they were saved, unconverted
    // and with the outlet's zone beside them.
    await notice.getByText(`Every day: ${start} – ${end}`).waitFor();
    await notice.getByText('Asia/Jakarta').waitFor();
    await traveller.getByRole('button', { name: 'I Understand' }).click();
    await traveller.locator('#guest-products').getByText('Es Kopi Susu Nusantara').first().waitFor();
  });

  test('who takes a number is counted on the other phones, and blocked people get none', async () => {
    const other = await openMenu('menteng');
    for (const page of [phone, other]) await page.getByRole('button', { name: 'Queue', exact: true }).click();
    const row = other.locator('.queue-rows li', { hasText: 'Meja sedang' });
    // Seeing zero first makes the later one proof of a change that reached this phone without a
    // reload.
    await row.getByText('0 tables in queue').waitFor();
    await phone.getByRole('button', { name: 'Take · Meja sedang' }).click();
    await phone.getByLabel('Your name').fill('Rani');
    const send = phone.getByRole('button', { name: 'Get queue number' });
    // Three spellings of one number: without blanks and signs, and with a leading 0 turned into
    // 62, each gives 6281234567890.
    for (const blocked of ['0812 3456 7890', '+62 812-3456-7890', '6281234567890']) {
      await phone.getByLabel('Phone').fill(blocked);
      // Listening starts before the press, so a message that goes away quickly is still caught.
      // Earlier rounds may have left the same words on the page, and last() narrows them to one
      // element.
      await Promise.all([
        phone.getByText('Online services are not available for this contact.').last().waitFor(),
        send.click(),
      ]);
      await phone.waitForFunction(() => !document.querySelector<HTMLButtonElement>('[data-queue-send]')?.disabled);
    }
    await phone.getByLabel('Phone').fill('0812 3456 7891');
    await send.click();
    await phone.getByText('B-08').waitFor();
    await row.getByText('1 tables in queue').waitFor();
    await phone.getByRole('button', { name: 'Done' }).click();
  });

  test("the camera finds a table's code, and only this outlet's", async () => {
    const link = (outlet: string, table: string) =>
      `${program.sandbox.browserUrl}/menu/kopi-nusantara-${outlet}?table=${outlet}-${table}`;
    // The function is sent to the page as text, so it can use its argument and the page's globals
    // but nothing from this module. It must run before the press that asks for the camera.
    await phone.evaluate(showToCamera, qrPicture(link('kemang', 'a1')));
    await Promise.all([
      phone.getByText('This table QR belongs to another store.').waitFor(),
      phone.getByRole('button', { name: 'Dine in' }).click(),
    ]);
    await phone.keyboard.press('Escape');

    await phone.fill('#guest-search', 'Air Mineral');
    for (let glass = 0; glass < 2; glass++) await phone.getByRole('button', { name: 'Add Air Mineral' }).click();
    await phone.click('#guest-cart-button');
    await phone.getByLabel('Your name').fill('Rani');
    await phone.evaluate(showToCamera, qrPicture(link('menteng', 'a3')));
    await Promise.all([
      phone.getByText('Table verified. Your order is now dine-in.').waitFor(),
      phone.getByRole('button', { name: 'Scan table QR' }).click(),
    ]);
    // The scan sets the table and the address, while the two lines in the tray and the name typed
    // before it must survive.
    assert.match((await textOf(phone, '#guest-table'))!, /^A3 · /);
    assert.equal(new URL(phone.url()).searchParams.get('table'), 'menteng-a3');
    assert.match((await textOf(phone, '.order-details'))!, /Eat at the outlet.*A3/s);
    assert.equal(await phone.locator('.tray-lines li').count(), 2);
    assert.equal(await phone.getByLabel('Your name').inputValue(), 'Rani');
    assert.equal(await phone.getByRole('button', { name: 'Takeaway / Delivery' }).isVisible(), false);
  });
});

/** Holds a picture before the page's camera. */
async function showToCamera(address: string): Promise<void> {
  const picture = new Image();
  picture.src = address;
  await picture.decode();
  const camera = globalThis as { cameraView?: HTMLCanvasElement; cameraFrames?: number };
  // Kept on the page's global object, so a later call draws on the same canvas and a stream
  // already taken from it shows the new picture.
  camera.cameraView ??= document.createElement('canvas');
  const canvas = camera.cameraView;
  // Otherwise the timer of an earlier call would go on drawing the old picture over the new one.
  // On the first call there is none, and clearing undefined does nothing.
  clearInterval(camera.cameraFrames);
  [canvas.width, canvas.height] = [640, 480];
  const draw = () => {
    const surface = canvas.getContext('2d')!;
    surface.fillStyle = '#dde';
    surface.fillRect(0, 0, 640, 480);
    // Centred with a plain margin around it: (640 − 380) / 2 = 130 and (480 − 380) / 2 = 50.
    surface.drawImage(picture, 130, 50, 380, 380);
  };
  draw();
  // A camera sends frames of what stands still, too.
  camera.cameraFrames = window.setInterval(draw, 100);
  navigator.mediaDevices.getUserMedia = async () => canvas.captureStream(10);
}
