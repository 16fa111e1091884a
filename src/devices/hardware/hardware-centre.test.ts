/*
 * Drives the hardware diagnostics page as a user would: each test fakes what a browser or the
 * app's bridge can see, loads the page, presses buttons and reads the drawn text, the log, the
 * request bodies or local storage. The tests share one page, one `profile` and the global `state`,
 * which beforeEach sets up anew. `outlet` goes up for each test, so what is kept per outlet starts
 * empty. Asynchronous work behind a click or a submit has to be waited for with `settled()` before
 * its result is asserted. An open printer dialog can outlive its test, which is why the last test
 * first submits what may still be there.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, MAIN_PAGE, refused, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import type { PermissionMap } from '../../bridge/bridge-records';
import * as screenManager from '../../bridge/customer-display/pos-screen-manager';
import { draw, html } from '../../shared/page/html';
import type { CashierProfile, PrinterDevice } from '../../shared/records';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { cashierManualHardwareConnections } from '../manual-hardware-records';
import { registerPrinterSave } from '../printer-bindings';
import { autoDetectCashierHardware } from './auto-detection';
import { loadCashierSystemDetection } from './diagnostics-centre';
import { cashierHardwareDiagnostics as diagnostics } from './diagnostics-state';
import { cashierHardwareLogs } from './hardware-log';
import { cashierPosInformationRows } from './pos-information';

/**
 * Waits on a real timer, so that the promise chains behind a click can finish; work that takes
 * longer than 10 ms would be asserted on too early.
 */
const settled = () => new Promise(done => setTimeout(done, 10));

/**
 * Makes a LAN printer named after its id. `fields` is spread last, so a test can replace even the
 * type, as the USB printer does.
 */
const printer = (id: string, fields: Partial<PrinterDevice>): PrinterDevice => ({
  id,
  name: id,
  type: 'lan',
  ...fields,
});

describe('the hardware diagnostics', () => {
  usePage(`${MAIN_PAGE}<main id="main-content"></main>`);
  let profile: CashierProfile;
  // Raised before each test, so the first one runs as outlet 101. The automatic search runs once
  // for each outlet, and a test that reused an id could find it already done.
  let outlet = 100;
  // Newest first, as the log puts each entry in front: `codes()[0]` is the latest outcome.
  const codes = () => cashierHardwareLogs().map(({ code }) => code);
  // A selector that matches nothing throws here, so a missing button fails the test at the press
  // and not at some later assertion.
  const press = async (selector: string) => {
    $(selector)!.click();
    await settled();
  };
  /** Lists that few browsers have. */
  const offer = (lists: object) => {
    // `configurable` lets beforeEach and later tests define the same property again; without it
    // the second definition would throw.
    for (const [name, value] of Object.entries(lists))
      Object.defineProperty(navigator, name, { value, configurable: true });
  };
  // The profile replies are functions, so they read `profile` when the request comes in and not
  // when the test starts. PUT answers with the profile as it was, so what was saved has to be read
  // from the body in the returned list of requests.
  const serve = (t: TestContext) =>
    answerRequests(t, {
      'GET /api/cashier-profile/diagnostics': {
        data: {
          version: '2.4',
          local_service: true,
          printers: [{ printer_id: 'lan', reachable: true, latency_ms: 4 }],
        },
      },
      'GET /api/cashier-profile': () => ({ data: profile }),
      'PUT /api/cashier-profile': () => ({ data: profile }),
    });
  beforeEach(() => {
    connectAllBut({});
    globalThis.NalvoScreenManager = screenManager;
    // Without a bridge the page takes the browser's way; a test that wants the app's way sets its
    // own bridge after this.
    globalThis.POSBridge = undefined;
    Object.defineProperty(globalThis, 'screen', { value: { width: 1280, height: 800 }, configurable: true });
    Object.defineProperty(globalThis, 'devicePixelRatio', { value: 1, configurable: true });
    // `undefined` stands for a browser without these lists. It also takes away what an earlier
    // test offered.
    offer({ usb: undefined, bluetooth: undefined });
    localStorage.clear();
    $('#toast-stack')!.textContent = '';
    // Replaces the whole content, so that nothing drawn by the test before can satisfy a selector.
    draw($('#main-content')!, html`<div id="hardware-centre"></div>`);
    const printers = { devices: [printer('lan', { host: '192.168.1.9' })], lobby: [], kitchen: [], label: [] };
    // The same object also becomes `state.cashierProfile` below, so a test that changes `profile`
    // in place changes what the page holds too.
    profile = { behavior: {}, printers, print_rules: {} };
    state.boot = sessionOf({ permissions: { settings: { update: true }, pos: { read: true } } });
    Object.assign(state, { storeId: ++outlet, route: 'pos', posView: 'settings', cache: {}, cashierProfile: profile });
  });

  after(() => Object.assign(state, { boot: null, storeId: null, route: 'dashboard', cache: {}, cashierProfile: null }));

  test('a browser finds what it may see; what it cannot scan is no fault of anybody', async t => {
    serve(t);
    // The saved printer below has the same two numbers but another name, so the match with the
    // saved one can't rest on the name.
    const usb = [{ productName: 'Thermal printer', vendorId: 1155, productId: 22339 }];
    offer({
      usb: { getDevices: async () => usb },
      bluetooth: { getDevices: async () => [{ id: 'bt', name: 'Scale' }] },
    });
    profile.printers.devices!.push(printer('usb', { type: 'usb', vendor_id: 1155, product_id: 22339 }));
    // Called without `false`, unlike in the other tests: here the load starts the automatic search
    // itself, and `settled()` waits for what it finds.
    await loadCashierSystemDetection();
    await settled();
    const states = $$('#found-hardware .badge').map(({ textContent }) => textContent);
    // Only the USB printer has a record in the profile, so the other rows are marked as new.
    assert.deepEqual(states, ['Saved printer', 'New · never saved', 'New · never saved']);
    assert.equal($('#auto-detection')!.dataset['tone'], 'success');
    // A LAN that can't be searched counts as manual-only and not as a failed scan, so the tone
    // above stays `success`.
    assert.equal(diagnostics.scanStatus.lan!.status, 'manual-only');
    // The 4 ms come from `latency_ms` in the diagnostics reply, matched by the printer id `lan`.
    assert.equal($('[data-hardware-status="lan"]')!.textContent, 'Connected · 4 ms');

    await press('[data-hardware-printer="usb"] [data-hardware-test="check"]');
    // The browser's list proves that the device is there, not that it accepts data, so the check
    // claims no more than its presence.
    assert.equal($('[data-hardware-status="usb"]')!.textContent, 'Present · write not verified');
    await press('[data-hardware-printer="usb"] [data-hardware-test="print"]');
    // The print came after the check, so its code stands first.
    assert.deepEqual(codes().slice(0, 2), ['DIRECT_TEST_UNAVAILABLE', 'DEVICE_PRESENT_UNVERIFIED']);
    assert.equal(cashierPosInformationRows()[0]![1], '2.4');
  });

  test('the app asks for no permission by itself, and says which search waits for one', async () => {
    const scans: string[] = [];
    // Bluetooth is granted and the local network is not, so the search takes three kinds and
    // leaves out the LAN. USB and displays have no entry here and are searched all the same.
    const permissions: PermissionMap = { bluetooth: { granted: true }, localNetwork: { granted: false } };
    const bridge = {
      isAvailable: true,
      // Each call names a single transport, so `scans` shows both which kinds were searched and in
      // what order.
      scanDevices: async ({ transports: [kind] }: { transports: string[] }) => {
        scans.push(kind!);
        const device = { transport: kind, id: `${kind}-1`, name: 'Thing' };
        // Both rows have the id `usb-1` and so the key `native:usb:usb-1`. The second replaces the
        // first, and one device called "Same thing" remains.
        return { devices: kind === 'usb' ? [device, { ...device, name: 'Same thing' }] : [] };
      },
    };
    globalThis.POSBridge = bridge as unknown as typeof globalThis.POSBridge;
    await loadCashierSystemDetection(false);
    // Set by hand between the load and the search, as this bridge has no `getPermissionStatus`
    // that could tell.
    diagnostics.permissions = permissions;
    await autoDetectCashierHardware();
    assert.deepEqual(scans, ['usb', 'bluetooth', 'display']);
    assert.deepEqual(
      diagnostics.discovered.map(({ name }) => name),
      ['Same thing'],
    );
    // The one transport is the LAN, which still waits for its permission.
    assert.match($('#auto-detection')!.textContent, /1 transport could not be scanned/);
    assert.equal(codes()[0], 'AUTO_DISCOVERY_PARTIAL');
    // Once for each outlet, unless somebody wants it again.
    await autoDetectCashierHardware();
    assert.equal(scans.length, 3);
  });

  test('a connection by hand: what it lacks, a closed list of the browser, and what is saved', async t => {
    const sent = serve(t);
    await loadCashierSystemDetection(false);
    const field = (name: string) => $<HTMLInputElement>(`#manual-hardware-form [name="${name}"]`)!;
    const choose = (name: string, value: string) => {
      field(name).value = value;
      // An event made in code doesn't bubble unless told to, and a listener on the form would then
      // miss it.
      field(name).dispatchEvent(new Event('change', { bubbles: true }));
    };
    await press('[data-manual="test"]');
    // The incomplete form marks the two fields it lacks and logs nothing: the list of codes is
    // still empty further down.
    assert.equal($$('#manual-hardware-form [aria-invalid]').length, 2);
    choose('role', 'display');
    assert.ok(field('displayId').disabled, 'only a display that Android knows has an id');
    const isAddress = (value: string) => {
      field('host').value = value;
      return field('host').checkValidity();
    };
    // The second value fails because a part of an IPv4 address ends at 255, the third because it
    // is a word. That word stays in the field, and the USB connection further down is saved in
    // spite of it.
    assert.deepEqual(['10.0.0.30', '10.0.0.300', 'layar'].map(isAddress), [true, false, false]);
    choose('role', 'printer');

    // WebUSB rejects with a `NotFoundError` when the user closes the chooser without a choice.
    // That is a decision and not a failure, so the status line tells it and the log stays empty.
    const closed = Object.assign(new Error('closed'), { name: 'NotFoundError' });
    offer({ usb: { getDevices: async () => [], requestDevice: () => Promise.reject(closed) } });
    choose('transport', 'usb');
    field('name').value = 'Scale';
    await press('[data-manual="test"]');
    assert.match($('#manual-hardware-status')!.textContent, /^No device was selected/);
    assert.deepEqual(codes(), []);

    // A scanner is this register's own affair; a printer is the outlet's too.
    choose('role', 'scanner');
    assert.ok(field('paper_width').disabled);
    // An event has to be cancelable for `preventDefault()` to have an effect on it.
    $('#manual-hardware-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    await settled();
    assert.equal(sent.length, 0);
    const [saved] = cashierManualHardwareConnections();
    // The paper width is kept as '58' although its field is disabled for a scanner, and a USB
    // connection has null for its port.
    assert.deepEqual([saved!.name, saved!.paper_width, saved!.port], ['Scale', '58', null]);

    await press('[data-saved-action="edit"]');
    choose('role', 'printer');
    $('#manual-hardware-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    await settled();
    const { printers } = sent.at(-1)!.body as CashierProfile;
    // The connection keeps its id when it becomes a printer, and it is added behind the outlet's
    // own printer instead of replacing the list.
    assert.deepEqual(
      printers.devices!.map(({ id, type }) => [id, type]),
      [
        ['lan', 'lan'],
        [saved!.id, 'usb'],
      ],
    );
    // Still one: the edit replaced the local record and added no second.
    assert.equal(cashierManualHardwareConnections().length, 1);
  });

  test('the screen beside the register is proposed, and nothing is saved without a purpose', async () => {
    // The second screen starts at 1280, which is the width given to the first in beforeEach, so it
    // lies directly to the right.
    const screens = [{ label: 'Till' }, { label: 'Guests', left: 1280 }];
    const getScreenDetails = async () => ({ screens, currentScreen: screens[0] });
    Object.assign(globalThis, { getScreenDetails });
    await loadCashierSystemDetection(false);
    const chosen = () => $('.display-choices input:checked')!.parentElement!.textContent;
    // Until somebody presses "detect" only the primary display is offered; afterwards the screen
    // that is not the register's own is chosen beforehand.
    assert.match(chosen(), /Primary display/);
    await press('[data-display="detect"]');
    assert.match(chosen(), /Guests/);
    assert.match($('#display-assignment')!.textContent, /2 connected screens detected\./);

    await press('[data-display="save"]');
    assert.deepEqual(toasts(), ['Choose a screen and its customer-facing purpose.']);
    await press('[name="display-purpose"][value="public_library"]');
    await press('[data-display="save"]');
    assert.match($('#display-assignment footer')!.textContent, /Saved on this device: Public Library/);
    // The same device under another outlet: the assignment is kept per outlet, so this one has
    // none yet.
    state.storeId = ++outlet;
    await loadCashierSystemDetection(false);
    assert.match($('#display-assignment footer')!.textContent, /No customer display is assigned/);
    // beforeEach doesn't reset this function, so the test takes it back itself; otherwise later
    // tests would find two screens.
    Object.assign(globalThis, { getScreenDetails: undefined });
  });

  test("the register's own printers are known, and checked with the outlet's", async () => {
    const bridge = {
      isAvailable: true,
      // Only the host of the register's own printer is out of reach, which gives the one "need
      // attention" among the four checks below.
      checkDevice: async ({ host }: { host: string }) => ({ reachable: host !== '192.168.1.40' }),
      scanDevices: async () => ({ devices: [{ transport: 'display', displayId: 2 }] }),
      getCapabilities: async () => ({}),
      getPermissionStatus: async () => ({}),
      canReadPosCloud: () => false,
    };
    globalThis.POSBridge = bridge as unknown as typeof globalThis.POSBridge;
    // Saved on the register only: `profile` still holds just `lan`, so the row for `till` shows
    // that local printers are read as well.
    registerPrinterSave(printer('till', { host: '192.168.1.40' }), outlet, state.boot!.user.id).saveLocal();
    await loadCashierSystemDetection(false);
    // Put straight into the list after one load and drawn by the next, so the test needs no LAN
    // search.
    diagnostics.discovered = [{ transport: 'lan', category: 'printer', name: 'Till', host: '192.168.1.40' }];
    await loadCashierSystemDetection(false);
    assert.match($('[data-hardware-printer="till"]')!.textContent, /Assigned: Lobby/);
    // The `s` flag lets `.*` run across line breaks in the drawn text.
    assert.match($('#found-hardware li')!.textContent, /Saved on this POS.*Manage printer/s);
    await press('[data-hardware="check-all"]');
    assert.match(cashierHardwareLogs()[0]!.message, /3 passed, 1 need attention/);
    // For a device that nobody saved, this same action opens the printer form, as in the next
    // test. For a known one it leads to the printers tab.
    await press('[data-found-action="configure"]');
    assert.equal(state.cashierSettingsTab, 'printers');
  });

  test('a found printer is saved with its first job, and this tablet knows how to reach it', async t => {
    const sent = serve(t);
    const bridge = {
      isAvailable: true,
      requestUsbPermission: async () => ({ granted: true }),
      bluetoothPrinterAddress: () => '',
      canReadPosCloud: () => false,
    };
    globalThis.POSBridge = bridge as unknown as typeof globalThis.POSBridge;
    state.cashierPrinterDestination = 'kitchen';
    await loadCashierSystemDetection(false);
    diagnostics.discovered = [
      {
        transport: 'usb',
        category: 'printer',
        name: 'Thermal',
        vendorId: 1155,
        productId: 22339,
        deviceId: 1003,
        permissionGranted: false,
        paperWidthMm: 80,
      },
    ];
    await loadCashierSystemDetection(false);
    await press('[data-found-action="configure"]');
    const form = $<HTMLFormElement>('#printer-form')!;
    // The 80 comes from `paperWidthMm` of the found device, so the form starts with what the scan
    // knew.
    assert.equal($('[name="paper_width"] [selected]', form)!.getAttribute('value'), '80');
    $<HTMLInputElement>('[name="job"][value="kitchen"]', form)!.checked = true;
    form.dispatchEvent(new Event('submit', { cancelable: true }));
    await settled();
    const { devices = [], kitchen } = (sent.at(-1)!.body as CashierProfile).printers;
    // The profile already has `lan` in the first place, so the new printer is the second.
    const { id, name } = devices[1]!;
    assert.deepEqual([name, kitchen[0]!.printer_id, kitchen[0]!.plan_name], ['Thermal', id, 'Thermal']);
    // The same at a second press, after a reply that got lost.
    assert.equal(kitchen[0]!.id, `plan-${id}`);
    // What this tablet needs to reach the printer stays in local storage, in a record per outlet.
    // It is looked up by the id that was sent to the server, so both sides must use the same one.
    const bindings = JSON.parse(localStorage.getItem(`zavpos.printer-bindings.${outlet}`)!);
    assert.equal(bindings[id].vendorId, 1155);
  });

  test('a found printer whose reply got lost is saved once, also from a dialog that was opened anew', async t => {
    let isLost = true;
    const sent = answerRequests(t, {
      'GET /api/cashier-profile/diagnostics': { data: { printers: [] } },
      'GET /api/cashier-profile': () => ({ data: profile }),
      'PUT /api/cashier-profile': () => {
        // The profile is changed before the reply is refused: the save worked, and only its answer
        // got lost. The body is laid over the old profile, so fields that it doesn't send stay.
        profile = { ...profile, ...(sent.at(-1)!.body as CashierProfile) };
        return isLost ? refused(503, 'AWAY') : { data: profile };
      },
    });
    // `?.` because no dialog may be open at all, as when this test runs alone.
    const submit = () => $('#printer-form')?.dispatchEvent(new Event('submit', { cancelable: true }));
    // The dialog of the test before is done, and closes.
    submit();
    await loadCashierSystemDetection(false);
    diagnostics.discovered = [{ transport: 'lan', category: 'printer', name: 'Bar', host: '192.168.1.77', port: 9100 }];
    await loadCashierSystemDetection(false);
    const store = async () => {
      await press('[data-found-action="configure"]');
      $<HTMLInputElement>('#printer-form [name="job"][value="kitchen"]')!.checked = true;
      submit();
      await settled();
      return profile.printers;
    };
    const first = await store();
    // Closes the dialog, so that the second `store()` has to open it from the found list again and
    // can't go on with the first form.
    await press('#printer-cancel');
    isLost = false;
    const second = await store();
    assert.equal(first.kitchen.length, 1);
    // Equal lists mean that both saves used the same ids. With a new id for each dialog the outlet
    // would now have the printer and its kitchen job twice.
    assert.deepEqual([second.devices, second.kitchen], [first.devices, first.kitchen]);
  });
});
