/*
 * Works a register and the simulated devices around it, and checks what the cashier is told when
 * one of them is off, wrongly set up or ready. tablet.device is the page with the devices,
 * tablet.register the cashier's program. All tests share the one tablet and need their order: the
 * bottles scanned in the first are paid in the third, and the log exported in the last has to hold
 * events that earlier ones caused.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { HardwareLogEntry } from '../src/devices/hardware/hardware-log';
import { idr } from '../src/shared/money/rupiah';
import type { CashierProfile, Member } from '../src/shared/records';
import { type Tablet, useProgram } from './program';
import { askService, openRegister, serviceRows, setPrinter, startTicket } from './register';

describe('scanner, drawer, screen and printers of a register', () => {
  const program = useProgram();
  let tablet: Tablet;
  let barcode = '';
  let guest: Member;
  before(async () => {
    tablet = await openRegister(program, 'sari');
    await tablet.device.addStyleTag({ content: '#alerts { display: none }' });
    // Playwright dismisses dialogs by itself only while nobody listens; a listener has to answer,
    // or the page stands still.
    tablet.device.on('dialog', question => void question.accept());
    guest = (await serviceRows<Member>(program, '/api/resources/members'))[0]!;
    await openCatalog();
    // Taken from the register's own data, which is why the catalog is opened first.
    barcode = await tablet.register.evaluate(
      () => globalThis.operations.state.posData!.items.find(({ name }) => name === 'Air Mineral')!.barcode!,
    );
  });

  async function openCatalog(): Promise<void> {
    await tablet.register.evaluate(() => {
      location.hash = '#pos/catalog';
    });
    await tablet.register.locator('.product-card').first().waitFor();
  }
  async function openTab(name: string): Promise<void> {
    const { register } = tablet;
    await register.evaluate(() => {
      location.hash = '#pos/settings';
    });
    await register.locator('#settings-panel').waitFor();
    await register.click(`[data-cashier-settings-tab="${name}"]`);
    await register.locator(`[data-cashier-settings-tab="${name}"].active`).waitFor();
  }
  async function openDiagnostics(): Promise<void> {
    await openTab('diagnostics');
    await tablet.register.locator('#auto-detection[data-tone="success"]').waitFor();
  }
  async function scan(times: number): Promise<void> {
    const { device } = tablet;
    await device.locator('[data-panel="input"]').click();
    await device.fill('#scanner input', barcode);
    // All submissions happen in one go inside the page, with no pause between them, which separate
    // presses from here could not do.
    await device.locator('#scanner').evaluate((form: HTMLFormElement, count) => {
      for (let scanned = 0; scanned < count; scanned++) form.requestSubmit();
    }, times);
    await device.locator('[data-panel="output"]').click();
  }
  const pieces = () =>
    tablet.register.evaluate(() =>
      globalThis.operations.state.cart.reduce((sum, { quantity }) => sum + Number(quantity), 0),
    );
  const outcome = (text: string) => tablet.register.locator('#latest-outcome', { hasText: text }).waitFor();

  test('24 quick scans are 24 bottles; in the settings a scan only names the item', async () => {
    const { register } = tablet;
    await scan(24);
    await register.waitForFunction(
      () => globalThis.operations.state.cart.reduce((sum, { quantity }) => sum + Number(quantity), 0) === 24,
    );
    await openTab('scanner');
    await scan(1);
    await register.getByText('Matched item · Air Mineral').waitFor();
    // Besides the scan in the settings, this can catch a late duplicate of the 24, since the wait
    // above ends as soon as the sum is reached.
    assert.equal(await pieces(), 24);
  });

  test('a drawer without its cable never counts as opened, and the log says what to do', async () => {
    const { device, register } = tablet;
    await setPrinter(device, 'drawer', 'off');
    await openDiagnostics();
    await register.locator('[data-hardware-test="drawer"]').first().click();
    await outcome('Its cable is not in the printer.');
    await outcome('Next step');
    await openCatalog();
    // The wait starts before the press, so a toast that soon vanishes is not missed.
    await Promise.all([
      register.locator('.toast', { hasText: 'Its cable is not in the printer.' }).waitFor(),
      register.getByRole('button', { name: 'Drawer' }).click(),
    ]);
    // count does not wait. It can be asked now because the failure has already been shown.
    assert.equal(await register.getByText('Cash drawer command sent.').count(), 0);
  });

  test('the second screen shows a sample, and once it is assigned the bill that is being paid', async () => {
    const { device, register } = tablet;
    await setPrinter(device, 'display-2', 'off');
    await openDiagnostics();
    await register.click('[data-hardware="show-display"]');
    await outcome('Connect and power the second display');
    await setPrinter(device, 'display-2', '');
    await register.click('[data-hardware="show-display"]');
    const screen = device.locator('#second-screen');
    await screen.getByText('Rp55.000').waitFor();
    await register.click('[data-hardware="close-display"]');
    await screen.getByText('Off').waitFor();

    await register.click('[data-display="detect"]');
    await register.locator('.display-choices label', { hasText: 'Customer screen' }).locator('input').check();
    await register.locator('[name="display-purpose"][value="customer_review"]').check();
    await register.click('[data-display="save"]');
    await register.getByText('Saved on this device: Customer Order Review').waitFor();

    await openCatalog();
    // The member is put straight into the state, so the cart panel has to be painted by hand. The
    // log test later looks for this guest's name.
    await register.evaluate(id => {
      const { state, ticket } = globalThis.operations;
      state.cartMeta.member_id = id;
      ticket.paintCartPanel();
    }, String(guest.id));
    await register.locator('[data-pos-pay]').first().click();
    await register.locator('#payment-form').waitFor();
    // The expected amount comes from the register's own order, so prices can change without
    // touching this test.
    const { grand_total, member_id } = await register.evaluate(() => globalThis.operations.state.order!);
    assert.equal(Number(member_id), guest.id);
    await screen.getByText(idr(grand_total)).waitFor();
    await register.click('[data-method-key="qris"]');
    await register.click('[data-checkout-key="pay"]');
    // Waits until the payment is over, so that the next test starts without an open form.
    await register.locator('#payment-form').waitFor({ state: 'detached' });
  });

  test('a kitchen printer with a wrong address is corrected, and its plan prints there as before', async () => {
    const { device, register } = tablet;
    // Serves both for the first, wrong address and for the corrected one; the saved row showing
    // the host tells that the form was stored.
    const saveConnection = async (host: string) => {
      await register.fill('#manual-hardware-form [name="host"]', host);
      await register.click('#manual-hardware-form [type="submit"]');
      await register.locator('[data-saved]', { hasText: host }).waitFor();
    };
    await openDiagnostics();
    await register.click('[data-settings-gate="unlock"]');
    await register.fill('.admin-pin input', '1945');
    await register.click('.admin-pin [type="submit"]');
    await register.locator('[data-settings-gate="lock"]').waitFor();
    await register.click('#manual-hardware summary');
    await register.fill('#manual-hardware-form [name="name"]', 'Dapur belakang');
    await saveConnection('192.168.10.99');

    const path = '/api/cashier-profile';
    const profile = await askService<CashierProfile>(program, 'GET', `${path}?store_id=1`);
    const { devices = [] } = profile.printers;
    const printer = devices.find(({ name }) => name === 'Dapur belakang')!;
    // The plan copies the printer's fields, its host included, and points back to it by
    // printer_id. Correcting the printer therefore has to reach this copy as well.
    const plan = { ...printer, id: 'plan', printer_id: printer.id, plan_name: 'Drinks', copies: 2 };
    await askService(program, 'PUT', path, {
      store_id: 1,
      printers: { ...profile.printers, kitchen: [plan] },
    });
    await register.click('[data-saved-action="edit"]');
    await saveConnection('192.168.10.21');
    const { printers } = await askService<CashierProfile>(program, 'GET', `${path}?store_id=1`);
    // Only the host may differ: the name, the two copies and the link to the printer stay as they
    // were.
    assert.deepEqual(printers.kitchen, [{ ...plan, host: '192.168.10.21' }]);

    await startTicket(register, 'corrected');
    await register.click('#review-order');
    await device.locator('.paper', { hasText: 'Kitchen printer' }).first().waitFor();
  });

  test('the log for support holds neither the code nor the guest', async () => {
    const { device, register } = tablet;
    await openDiagnostics();
    await register.locator('#scanner-field').fill(barcode);
    await register.press('#scanner-field', 'Enter');
    await outcome('13 characters');
    await register.click('[data-hardware="export"]');
    // The link carries the file itself: what follows the first comma is its content in base64.
    const file = (await device.locator('#reports a').first().getAttribute('href'))!;
    const text = Buffer.from(file.split(',')[1]!, 'base64').toString();
    const { logs } = JSON.parse(text) as { logs: HardwareLogEntry[] };
    const codes = logs.map(({ code }) => code);
    // Some of these stem from earlier tests, such as the drawer without its cable, so this test
    // needs them to have run.
    for (const code of ['BARCODE_SCAN_RECEIVED', 'MANUAL_CONNECTION_SAVED', 'DISPLAY_TEST_SHOWN', 'DRAWER_NOT_PULSED'])
      assert.ok(codes.includes(code), code);
    // Searches the whole file, not just its logs, so a code or name in any other part would be
    // found as well.
    assert.ok(!text.includes(barcode));
    assert.ok(!text.includes(guest.name));
  });
});
