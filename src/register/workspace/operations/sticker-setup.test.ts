/*
 * Tests the sticker settings against a page with the real label printer and a fake save. One
 * printer is shared by a kitchen plan and a label plan, so a single save has to reach three rows.
 * The fake either refuses with a message or hands the test's own printers to the update, which is
 * why the results can be read from `profile` afterwards. The second test covers a user without the
 * right to update, and a register without label plans.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { MAIN_PAGE } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import type { SettingsSave } from '../../../devices/settings-autosave';
import { labelPrinter } from '../../../print/labels/label-printer';
import { deepCopy } from '../../../shared/deep-copy';
import type { CashierProfile, PrinterDevice } from '../../../shared/records';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { connectMainPage } from './operations-context';
import { editLabel, printerSettings } from './sticker-setup';

/**
 * Gap and dpi both lie outside what the dialog offers: it takes gaps from 0 to 6 mm and 203 or 300
 * dpi. The test relies on this to see them brought back into range.
 */
const cups = { id: 'cups', name: 'Cups', type: 'lan', label_gap_mm: 9, label_dpi: 600 } as PrinterDevice;
const plan = { ...cups, id: 'plan', printer_id: 'cups', plan_name: 'Drinks' };

describe('stickers', () => {
  usePage(`${MAIN_PAGE}<div class="cashier-settings-page"></div>`);
  let profile: CashierProfile;
  let saves: boolean;
  // Looked up anew on each call, because `printerSettings` replaces the section.
  const section = () => document.querySelector('#pos-sticker-settings')!;

  beforeEach(() => {
    connectAllBut({});
    globalThis.NalvoLabelPrinter = labelPrinter;
    const printers = { devices: [cups], lobby: [], kitchen: [{ ...plan, id: 'bar' }], label: [plan] };
    profile = deepCopy({ behavior: {}, printers, print_rules: {} });
    Object.assign(state, { storeId: 7, route: 'pos', cashierProfile: profile });
    state.boot = sessionOf({ permissions: { settings: { update: true } } });
    // Stands for the real save: `saves` decides whether the update runs or the error is reported,
    // and is also the answer.
    const saveCashierSettings = async ({ updatePrinters, onError }: SettingsSave) => {
      if (saves) updatePrinters!(profile.printers);
      else onError!('Try later.');
      return saves;
    };
    connectMainPage({ ...services, saveCashierSettings, renderCashierSettings: async () => undefined } as never);
  });

  test('a printer has one kind of sticker, whatever prints on it', async () => {
    printerSettings(profile);
    // The row shows the dpi as stored, 600, while size and language come from the defaults.
    assert.match(section().textContent!, /Drinks.*lan · 40x30 mm · ESCPOS · 600 dpi.*Sticker setup/s);
    editLabel('plan');
    const form = document.querySelector<HTMLFormElement>('#dialog-form')!;
    const gap = form.querySelector<HTMLInputElement>('[name="label_gap_mm"]')!;
    // The stored 9 mm has been cut to the maximum of 6.
    assert.equal(gap.value, '6');
    // Zero is a valid gap and must not be taken for a missing one; the last assertion expects it
    // in the saved rows.
    gap.value = '0';
    form.querySelector<HTMLInputElement>('[value="60x40"]')!.checked = true;
    // The loop assigns the outer `saves` that the fake reads. The first submit fails and leaves
    // the form open, so the second sends the same entries again.
    for (saves of [false, true]) {
      document.querySelector<HTMLButtonElement>('#modal-root [type="submit"]')!.click();
      // Gives the asynchronous save time to finish before the page is examined.
      await new Promise(done => setTimeout(done, 5));
      if (!saves) assert.equal(document.querySelector('.form-failure')!.textContent, 'Try later.');
    }
    // Taken from the profile after saving, since the update puts new lists in place of the old
    // ones.
    const { devices, kitchen, label } = profile.printers;
    for (const { label_size, label_dpi, label_gap_mm } of [...devices!, ...kitchen, ...label])
      assert.deepEqual([label_size, label_dpi, label_gap_mm], ['60x40', 203, 0]);
  });

  test('whoever may not change settings only looks', () => {
    state.boot = sessionOf({ permissions: { settings: { read: true } } });
    printerSettings(profile);
    assert.match(section().textContent!, /View only/);
    // Leaves no dialog behind, so that the count of zero below speaks for `editLabel` alone.
    closeModal();
    editLabel('plan');
    assert.equal(document.querySelector('#modal-root')!.childElementCount, 0);
    printerSettings({ ...profile, printers: { ...profile.printers, label: [] } });
    assert.match(section().textContent!, /assign it to Labels first/);
  });
});
