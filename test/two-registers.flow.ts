/*
 * Changes the settings of one outlet at two registers, with one of them offline or slow, and
 * checks that the service ends up with the changes of both. Expected values are derived from what
 * was stored at the start, so the test does not depend on the initial settings. At the end an
 * order is printed, to show that the added printers are really used.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame } from 'playwright-core';
import type { CashierProfile, PrinterDevice } from '../src/shared/records';
import { eventually, holdRequests, useProgram } from './program';
import { allPapers, askService, openRegister } from './register';

describe("an outlet's settings, changed at two registers", () => {
  const program = useProgram();
  // Asks the service and not a register, so a change that is only shown or saved on a tablet does
  // not count.
  const stored = () => askService<CashierProfile>(program, 'GET', '/api/cashier-profile?store_id=1');

  /** Anew, too: while a line comes or goes, the page in view is drawn again under the pointer. */
  async function openSettings(register: Frame): Promise<void> {
    // Goes by way of the tables because setting the hash to the value it already has would do
    // nothing. The settings are only awaited as attached, since their checkboxes need not be
    // visible.
    await register.evaluate(() => {
      location.hash = '#pos/tables';
    });
    await register.locator('.floor-table').first().waitFor();
    await register.evaluate(() => {
      location.hash = '#pos/settings';
    });
    await register.locator('[data-setting="behavior.quick_order"]').waitFor({ state: 'attached' });
  }

  // Clicks inside the page instead of with the pointer, so a box that is hidden or just being
  // drawn again is no obstacle.
  const press = (register: Frame, setting: string) =>
    register.locator(`[data-setting="behavior.${setting}"]`).evaluate((box: HTMLInputElement) => box.click());

  /** As the dialog of a printer does, with a kitchen plan that gets every dish. */
  const addPrinter = (register: Frame, id: string, host: string) =>
    register.evaluate(
      printer =>
        globalThis.operations.devices.saveCashierSettings({
          // Changes the given settings in place: the device itself, and a plan that points to it
          // by printer_id. Wok thus gets the plan plan-Wok, the id that the checks below look for.
          updatePrinters(printers) {
            printers.devices!.push(printer);
            printers.kitchen.push({ ...printer, id: `plan-${printer.id}`, printer_id: printer.id, copies: 1 });
          },
        }),
      { id, name: id, type: 'lan', host, port: 9100, paper_width: '80' } as PrinterDevice,
    );

  test('the service ends with all of it, and each printer gets its ticket', async () => {
    const one = await openRegister(program, 'bagus');
    const other = await openRegister(program, 'ratna');
    await Promise.all([openSettings(one.register), openSettings(other.register)]);
    const before = await stored();

    // One is cut off while the other goes on.
    const status = one.register.locator('[data-offline-status-toggle]');
    await one.device.locator('#no-network').check();
    await status.getByText('OFFLINE').waitFor();
    // Going offline may have drawn the page again, so the settings are opened anew before the box
    // is pressed.
    await openSettings(one.register);
    await press(one.register, 'quick_order');
    // The first register's change has to be waiting there before the other one makes its own.
    await status.getByText('1').first().waitFor();
    await addPrinter(other.register, 'Wok', '192.168.10.21');
    await press(other.register, 'auto_lock');
    await one.device.locator('#no-network').uncheck();
    // The two switches as plain booleans and the ids of the kitchen plans. The ids are sorted, as
    // the order in which the printers arrive does not matter.
    const all = async () => {
      const { behavior, printers } = await stored();
      return [!!behavior.quick_order, !!behavior.auto_lock, printers.kitchen.map(({ id }) => id).sort()];
    };
    const plans = before.printers.kitchen.map(({ id }) => id);
    const { quick_order, auto_lock } = before.behavior;
    // Each switch was pressed once, so both are the opposite of the start, and the plan added
    // meanwhile has not been overwritten by the late change.
    await eventually(all, [!quick_order, !auto_lock, [...plans, 'plan-Wok'].sort()]);
    await one.register.locator('.rail-open').waitFor();
    await openSettings(one.register);

    // The newest save counts: what the other adds after a slow one is there beside it.
    const letGo = await holdRequests(one.device, 'PUT', /^\/api\/cashier-profile$/);
    // The second press brings quick_order back to its first value. The save is held until the
    // register shows it as under way, and only then let go.
    await press(one.register, 'quick_order');
    await one.register.locator('[data-cashier-save-status][data-tone="saving"]').waitFor();
    letGo();
    await eventually(all, [!!quick_order, !auto_lock, [...plans, 'plan-Wok'].sort()]);
    await addPrinter(other.register, 'Pastry', '192.168.10.22');
    // Pastry joins Wok, and the switch from the slow save keeps its value.
    await eventually(all, [!!quick_order, !auto_lock, [...plans, 'plan-Pastry', 'plan-Wok'].sort()]);

    // The order is made through the service's API, past the ticket, and its print menu is then
    // opened by id.
    await other.register.evaluate(async () => {
      const { api, print, state } = globalThis.operations;
      const lines = [{ item_id: 1, quantity: 1, variant_ids: [], toppings: [], combo_selections: [] }];
      const body = JSON.stringify({ store_id: state.storeId, channel: 'takeaway', lines });
      const { data } = await api<{ data: { id: number } }>('/api/orders', { method: 'POST', body });
      await print.openPrintMenu(data.id);
    });
    await other.register.click('[data-print-order-copy=kitchen]');
    await other.register.click('#reprint-all');
    // A coffee is for the bar's plan, and for both new ones.
    assert.deepEqual((await allPapers(other, 3)).sort(), ['Bar printer', 'Bar printer', 'Kitchen printer']);
  });
});
