/*
 * Checks how printer records, the register's own printers and the cash drawer behave together,
 * with the app's bridge and the service replaced by doubles. The tests share the page's `state`
 * and `localStorage`, which the code under test reads directly, so both are reset before each one.
 * A test begins as a plain browser and calls `inApp` when it needs an app; the pulses that the app
 * receives then collect in `pulses`, and `outcome` decides what it answers.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../tools/testing/doubles';
import { answerRequests, MAIN_PAGE, toasts } from '../../tools/testing/main-page';
import { usePage } from '../../tools/testing/page-globals';
import { sessionOf } from '../../tools/testing/session';
import { bluetoothPrinterAddress } from '../bridge/android/bluetooth-address';
import type { DrawerPulse, DrawerResult } from '../bridge/bridge-records';
import type { CashierProfile, OutletPrinters, PaymentMethod, PrinterDevice, PrintPlan } from '../shared/records';
import { state } from '../shell/state';
import { cashDrawerOptions, openCashDrawer, pulseCashDrawer, shouldOpenPaymentDrawer } from './cash-drawer';
import { type ManualHardwareConnection, saveCashierManualHardwareConnections } from './manual-hardware-records';
import {
  bindPrinter,
  cashierPrinterBindings,
  registerPrinterSave,
  registerReceiptPrinter,
  registerReceiptPrinters,
  saveRegisterReceiptPrinters,
} from './printer-bindings';
import { replacePrinterDevice } from './printer-records';

const lan = (id: string, host: string): PrinterDevice => ({ id, name: id, type: 'lan', host, port: 9100 });
const usb = (id: string): PrinterDevice => ({ id, name: id, type: 'usb', vendor_id: 1208, product_id: 514 });
/**
 * Copies the device's fields into the plan, as stored plans have them, so a test can see whether a
 * later change of the device reaches the copy.
 */
const planFor = (device: PrinterDevice, more: Partial<PrintPlan> = {}): PrintPlan => ({
  ...device,
  id: `plan-${device.id}`,
  printer_id: device.id,
  ...more,
});
const profileOf = (printers: Partial<OutletPrinters>, behavior: CashierProfile['behavior'] = {}): CashierProfile => ({
  behavior,
  printers: { devices: [], lobby: [], kitchen: [], label: [], ...printers },
  print_rules: {},
});

describe('printers and the drawer', () => {
  usePage(MAIN_PAGE);
  let pulses: DrawerPulse[];
  let outcome: DrawerResult;
  const inApp = () => {
    // Reads `outcome` at the time of the call, so a test can change the answer after `inApp` has
    // run.
    const openDrawer = async (pulse: DrawerPulse) => {
      pulses.push(pulse);
      return outcome;
    };
    globalThis.POSBridge = { printerAvailable: true, bluetoothPrinterAddress, openCashDrawer: openDrawer } as never;
  };
  beforeEach(() => {
    connectAllBut({});
    localStorage.clear();
    pulses = [];
    outcome = { pulsed: true };
    // Without the bridge `printerBridge` answers undefined, which is how the code tells a browser
    // from the app.
    Reflect.deleteProperty(globalThis, 'POSBridge');
    // `saveLocal` compares route, outlet and user with these. The saves below pass outlet 7 and
    // user 3, so the session made here must belong to user 3.
    Object.assign(state, { storeId: 7, route: 'pos', boot: sessionOf(), cashierProfile: null });
    state.offlineMode.active = false;
  });

  test("a changed printer changes its plans, which keep what is the plan's own", () => {
    const [grill, bar] = [lan('grill', '10.0.0.5'), lan('bar', '10.0.0.6')];
    const { printers } = profileOf({
      devices: [grill, bar],
      kitchen: [planFor(grill, { plan_name: 'Hot food', copies: 2, category_ids: [4] }), planFor(bar)],
    });
    // No `opened` record is passed, so the change is laid over the present record without the
    // check for a removed printer.
    replacePrinterDevice({ ...grill, host: '10.0.0.9', paper_width: '80' }, printers);
    // An unknown id goes to the end of the list, and no plan refers to it: two devices become
    // three while the plans stay as they are.
    replacePrinterDevice(lan('new', '10.0.0.7'), printers);
    assert.deepEqual(
      printers.devices?.map(({ host }) => host),
      ['10.0.0.9', '10.0.0.6', '10.0.0.7'],
    );
    const { id, printer_id, plan_name, copies, category_ids, host, paper_width } = printers.kitchen[0]!;
    assert.deepEqual([id, printer_id, plan_name, copies, category_ids], ['plan-grill', 'grill', 'Hot food', 2, [4]]);
    assert.deepEqual([host, paper_width], ['10.0.0.9', '80']);
    assert.equal(printers.kitchen[1]!.host, '10.0.0.6');
  });

  test("the register's own printers: the first one prints receipts, and none is saved for whoever came after", () => {
    bindPrinter('grill', { address: 'AA:BB:CC:DD:EE:FF' });
    // A save for the kitchen sets `kitchenId` only. `activeId` stays empty, so the register still
    // has no receipt printer after it.
    const kitchen = registerPrinterSave(lan('pass', '10.0.0.5'), 7, 3, 'kitchen');
    kitchen.saveLocal();
    assert.equal(registerReceiptPrinter(), undefined);
    // Both are readied before either is saved, so both find the receipts' place free. `saveLocal`
    // reads the stored printers again, which is why `back` joins the list without taking the
    // receipts from `front`.
    const [first, second] = [
      registerPrinterSave(usb('front'), 7, 3),
      registerPrinterSave(lan('back', '10.0.0.6'), 7, 3),
    ];
    first.saveLocal();
    second.saveLocal();
    assert.match(first.success, /^Saved\. This printer is active/);
    const { activeId, kitchenId, devices } = registerReceiptPrinters();
    assert.deepEqual([activeId, kitchenId, devices?.length], ['front', 'pass', 3]);
    // Versions before several printers find it here.
    assert.deepEqual(cashierPrinterBindings(7)['register-cashier-usb'], usb('front'));
    // The register's printers and the bindings of the outlet's printers share one stored object,
    // so saving the former must carry the latter along.
    assert.ok(cashierPrinterBindings(7)['grill']);
    // The save was readied for outlet 7. With outlet 8 open it has to throw before it writes
    // anything.
    state.storeId = 8;
    assert.throws(() => second.saveLocal(), /The current outlet changed/);
  });

  test("a change of the register's own printer leaves it the jobs that it has", () => {
    // `registerKitchenPrinter` counts a printer only when the app can reach it and the profile has
    // no kitchen plans. Without this bridge and the empty profile below, the kitchen message would
    // not be chosen.
    globalThis.POSBridge = { printerAvailable: true } as never;
    state.cashierProfile = profileOf({});
    const pass = lan('pass', '10.0.0.5');
    const save = (device: PrinterDevice, destination?: 'lobby' | 'kitchen') => {
      const { saveLocal, success } = registerPrinterSave(device, 7, 3, destination);
      saveLocal();
      const { activeId, kitchenId, devices } = registerReceiptPrinters();
      return [activeId, kitchenId, devices!.at(-1)!.paper_width, success.slice(0, 25)];
    };
    save(pass, 'kitchen');
    const changed: PrinterDevice = { ...pass, paper_width: '80' };
    // With no destination given, a printer that already serves the kitchen gets no new job, so the
    // empty receipts' place stays empty.
    assert.deepEqual(save(changed), [null, 'pass', '80', 'Saved for kitchen tickets']);
    // Chosen anew for the receipts.
    assert.deepEqual(save(changed, 'lobby'), ['pass', 'pass', '80', 'Saved. This printer is ac']);
    // The row is replaced whole, so the paper width that `changed` had is gone again. The message
    // names the receipts because that job is looked at before the kitchen's when no destination is
    // given.
    assert.deepEqual(save(pass), ['pass', 'pass', undefined, 'Saved. This printer is ac']);
    // The receipts' printer has gone: the spare one that somebody connects takes its place.
    saveRegisterReceiptPrinters({ activeId: null, kitchenId: null, devices: [pass] });
    assert.deepEqual(save(pass), ['pass', null, undefined, 'Saved. This printer is ac']);
  });

  test('the drawer opens by its controller, else by the first printer that can be reached, and by one only', async t => {
    const front = lan('front', '10.0.0.5');
    // The first plan's USB printer has no vendor id and can't be reached, so the pulse has to pass
    // on to `front`.
    const profile = profileOf(
      { lobby: [planFor({ ...usb('gone'), vendor_id: null }), planFor(front)] },
      { cash_drawer_pin: 5, cash_drawer_pulse_ms: 150 },
    );
    const sent = answerRequests(t as TestContext, {
      'POST /api/cashier-profile/cash-drawer': { data: { pulsed: true } },
    });
    await pulseCashDrawer(profile);
    assert.equal(sent.length, 1, 'a browser asks the service');
    // With no printer at all, an optional pulse is skipped rather than sent to the service; the
    // count of requests at the end confirms it.
    assert.deepEqual(await pulseCashDrawer(profileOf({}), { optional: true }), { skipped: true });

    inApp();
    await pulseCashDrawer(profile);
    registerPrinterSave(lan('own', '10.0.0.8'), 7, 3).saveLocal();
    await pulseCashDrawer(profile);
    const controller = { role: 'drawer', transport: 'lan', host: '10.0.0.9', port: null };
    saveCashierManualHardwareConnections([controller as ManualHardwareConnection]);
    await pulseCashDrawer(profile);
    const hosts = pulses.map(({ device }) => (device as { host: string }).host);
    assert.deepEqual(hosts, ['10.0.0.5', '10.0.0.8', '10.0.0.9']);
    // Pin 5 passes unchanged, while the 150 ms of the profile arrive as 50.
    assert.deepEqual([pulses[0]!.pin, pulses[0]!.pulseMs], [5, 50]);
    assert.equal(sent.length, 1);
  });

  test('a pulse that moved nothing is a failure, with its reason where there is one', async () => {
    inApp();
    // Neither call below passes a profile, so both take this one from `state`.
    state.cashierProfile = profileOf({ lobby: [planFor(lan('front', '10.0.0.5'))] });
    outcome = { pulsed: false, reason: 'No drawer is connected.' };
    await assert.rejects(openCashDrawer(), { message: 'No drawer is connected.', code: 'DRAWER_NOT_PULSED' });
    outcome = { pulsed: false };
    await assert.rejects(pulseCashDrawer(), /^Error: The drawer pulse was not sent\.$/);
    // The failure goes to the caller alone; no notice is shown on the way.
    assert.deepEqual(toasts(), []);
  });

  test('which payments open it', () => {
    const method = (type: string) => ({ type }) as PaymentMethod;
    // Each row has the behavior, then whether cash and card open the drawer. Switching off the
    // opening after cash payments also overrules the mode `all`.
    const cases: [CashierProfile['behavior'], cash: boolean, card: boolean][] = [
      [{}, true, false],
      [{ cash_drawer_payment_mode: 'all' }, true, true],
      [{ cash_drawer_payment_mode: 'all', open_cash_drawer_after_cash_payment: false }, false, false],
    ];
    for (const [behavior, cash, card] of cases) {
      const opens = (type: string) => shouldOpenPaymentDrawer(profileOf({}, behavior), method(type));
      assert.deepEqual([opens('cash'), opens('card')], [cash, card], JSON.stringify(behavior));
    }
    assert.deepEqual(cashDrawerOptions(null), { pin: 2, pulseMs: 50 });
  });
});
