import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, MAIN_PAGE, refused, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { bluetoothPrinterAddress } from '../../bridge/android/bluetooth-address';
import { deepCopy } from '../../shared/deep-copy';
import { draw, html, raw } from '../../shared/page/html';
import type { CashierProfile, Category, Item, PrinterDevice, PrintPlan } from '../../shared/records';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { bindPrinter, cashierPrinterBindings, registerPrinterSave, registerReceiptPrinters } from '../printer-bindings';
import { confirmBluetoothPrinterConnection } from './bluetooth-connection';
import { openPrinterCategoryPicker } from './kitchen-routing-pickers';
import { openLanPrinterDialog } from './lan-printer-dialog';
import { openPrinterPlanDialog } from './print-plan-dialog';
import { removePrinterDevice, testCashierPrinter } from './printer-card-actions';
import { bindPrinterIpEditor, printerIpEditor, privateLanPrinterAddress } from './printer-ip-editor';
import { openPrinterDeviceSetup } from './printer-setup-entry';
import { sortMenu } from './three-printer-test';
import { syncUsbPrinterAssignments } from './usb-printer-assignments';
import { openUsbPrinterDialog } from './usb-printer-dialog';

/**
 * Clicks don't hand back the promise of their handler. A short timer lets the chain of answered
 * requests run out before the test looks at the result.
 */
const settled = () => new Promise(done => setTimeout(done, 5));
const usb: PrinterDevice = { id: 'usb', name: 'Front', type: 'usb', vendor_id: 1, product_id: 2 };
/**
 * The name is the printer's id unless `more` says otherwise, so a plan that later reads 'Front'
 * has taken its name from the device.
 */
const plan = (id: string, printer_id: string, more: Partial<PrintPlan> = {}): PrintPlan => ({
  id,
  printer_id,
  name: printer_id,
  type: 'usb',
  ...more,
});

describe("setting up the outlet's printers", () => {
  usePage(MAIN_PAGE);
  let stored: CashierProfile;
  let refusal: Response | undefined;
  /** The service has stored what it seems to refuse. */
  let replyLost = false;
  // Reads are answered apart from the other requests, so `sent` can be empty although the profile
  // was fetched. Both answers are deep copies: otherwise the register would hold the service's own
  // objects and no test could tell them apart.
  const serve = (t: TestContext, answers = {}) => {
    const reads = { 'GET /api/cashier-profile': () => ({ data: deepCopy(stored) }) };
    // Writes the whole body over `stored`, as a full replacement of the lists in it. A stale body
    // would therefore wipe out what a test has changed meanwhile, which is what the tests about
    // other registers rely on. With `replyLost`, the body is stored and the refusal still goes
    // out.
    const put = () => {
      if (!refusal || replyLost) Object.assign(stored, deepCopy(sent.at(-1)!.body as CashierProfile));
      return refusal ?? { data: deepCopy(stored) };
    };
    const sent = answerRequests(t, { 'PUT /api/cashier-profile': put, ...answers }, reads);
    return sent;
  };
  // Setting `value` from code fires no event, so the input event is sent by hand; it bubbles so
  // that a listener on the form hears it too.
  const type = (field: HTMLInputElement, value: string) => {
    field.value = value;
    field.dispatchEvent(new Event('input', { bubbles: true }));
  };
  // Reads the line in the footer; the dialog that asks for the kind of printer has its line in the
  // body.
  const status = () => $('.modal-foot .printer-status')!.textContent;

  beforeEach(() => {
    connectAllBut({});
    localStorage.clear();
    refusal = undefined;
    replyLost = false;
    // Tests that need the app's bridge put one on the global object. Left there, it would turn the
    // next test into one that runs inside the app.
    Reflect.deleteProperty(globalThis, 'POSBridge');
    // Printer 'usb' has a receipt plan and kitchen plan 'b', and 'other' has kitchen plan 'c'.
    // Taking 'usb' away must leave 'c' alone.
    const printers = {
      devices: [usb, { ...usb, id: 'other', name: 'Other' }],
      lobby: [plan('a', 'usb')],
      kitchen: [plan('b', 'usb', { copies: 2, category_ids: [4] }), plan('c', 'other')],
      label: [],
    };
    stored = { store_id: 7, behavior: {}, printers, print_rules: {} };
    state.boot = sessionOf({ permissions: { settings: { update: true }, pos: { read: true } } });
    const profile = deepCopy(stored);
    // The bindings of this register are kept by outlet, so the 7 here has to match the 7 that the
    // tests pass to `cashierPrinterBindings`.
    Object.assign(state, { storeId: 7, route: 'pos', posView: 'settings', cache: {}, cashierProfile: profile });
    // Decides where the first plan of a new printer goes; the LAN test finds its plan under
    // `lobby` because of it.
    state.cashierPrinterDestination = 'lobby';
    draw($('#toast-stack')!, html``);
  });

  test('addresses of a network at home, and no others', () => {
    const homely = ['10.0.0.1', '172.16.5.9', '172.31.255.254', '192.168.1.100'];
    // Just outside each range (172.15, 172.32, 192.169), then the last parts 0 and 255, which no
    // single device has in such a network, then three parts only and a part above 255.
    const others = ['172.15.0.1', '172.32.0.1', '192.169.1.1', '10.0.0.0', '10.0.0.255', '10.0.0', '10.0.0.256'];
    for (const address of homely) assert.ok(privateLanPrinterAddress(address), address);
    for (const address of others) assert.ok(!privateLanPrinterAddress(address), address);
  });

  test('an address is typed part by part, on either keyboard', () => {
    draw($('#modal-root')!, html`<form>${raw(printerIpEditor())}</form>`);
    const form = $<HTMLFormElement>('#modal-root form')!;
    const { sync } = bindPrinterIpEditor(form);
    const parts = $$<HTMLInputElement>('[data-ip-part]', form);
    const press = (...keys: string[]) => {
      for (const key of keys) $(`[data-ip-key="${key}"]`, form)!.click();
    };
    const host = () => $<HTMLInputElement>('[name="host"]', form)!.value;
    // 300 is cut to 255, and a part with three digits passes the focus on. The host is joined from
    // all four parts even when they are empty, hence '255...'. No private range starts with 255,
    // so the field carries an error.
    type(parts[0]!, '300');
    assert.equal(document.activeElement, parts[1]);
    assert.equal(host(), '255...');
    assert.match(parts[0]!.validationMessage, /private LAN address/);
    type(parts[0]!, '192');
    // After '192' the focus is in the second part. 1, 6 and 8 fill it and move on, so the last 1
    // lands in the third: '192.168.1.'.
    press('1', '6', '8', '1');
    assert.equal(host(), '192.168.1.');
    // The first press empties the third part. The second finds nothing there, steps back and takes
    // the 8 from 168, which leaves '192.16..'.
    press('back', 'back');
    assert.equal(host(), '192.16..');
    // 8 completes 168 again and moves on, 0 goes into the third part, and the fourth is typed
    // directly.
    press('8', '0');
    type(parts[3]!, '24');
    sync();
    assert.deepEqual([host(), parts[0]!.validity.customError], ['192.168.0.24', false]);
  });

  test('what a USB printer is for follows the ticks; its other plans stay as they are', () => {
    const { printers } = stored;
    printers.kitchen.push(plan('d', 'usb', { plan_name: 'Gorengan' }));
    // `null` takes the plan away, and a name gives it to the printer's first plan there or makes a
    // new plan. The lists are changed in place.
    syncUsbPrinterAssignments({ lobby: null, kitchen: 'Grill', label: 'Cups' }, { ...usb, name: 'New' }, printers);
    assert.deepEqual(printers.lobby, []);
    const [grill, other, fried] = printers.kitchen;
    // Plan 'b' takes the new names and keeps its two copies and its category.
    assert.deepEqual(
      [grill!.id, grill!.plan_name, grill!.name, grill!.copies, grill!.category_ids],
      ['b', 'Grill', 'New', 2, [4]],
    );
    // 'c' belongs to another printer, and 'd' is a second plan of this one; neither is renamed.
    assert.deepEqual([other!.plan_name, fried!.plan_name], [undefined, 'Gorengan']);
    assert.deepEqual([printers.label[0]!.printer_id, printers.label[0]!.copies], ['usb', 1]);
  });

  test('a printer that could not be removed stays, with its connection and its plans', async t => {
    serve(t);
    globalThis.confirm = () => true;
    bindPrinter('usb', { deviceId: 5 });
    refusal = refused(500, 'INTERNAL_ERROR', 'Try later.');
    // The callback that redraws fails the test if it runs, since a refused removal must leave the
    // screen as it was.
    await removePrinterDevice('usb', () => assert.fail('nothing has changed'));
    assert.deepEqual(toasts(), ['Try later.']);
    // The binding must go after the service has agreed, not before; otherwise a refusal would
    // leave a listed printer that this tablet can't reach.
    assert.ok(cashierPrinterBindings(7)['usb']);
    assert.equal(state.cashierProfile!.printers.devices!.length, 2);

    refusal = undefined;
    await removePrinterDevice('usb', () => undefined);
    assert.equal(cashierPrinterBindings(7)['usb'], undefined);
    const { devices, lobby, kitchen } = stored.printers;
    // Plans 'a' and 'b' printed on the removed device and go with it.
    assert.deepEqual([devices!.map(({ id }) => id), lobby, kitchen.map(({ id }) => id)], [['other'], [], ['c']]);
  });

  test("a cashier connects this tablet to the outlet's USB printer, and changes nothing else of it", async t => {
    const sent = serve(t);
    // Without the right to update settings, the fields of the shared record are locked, and those
    // that tell which device is plugged in stay open.
    state.boot = sessionOf({ permissions: { pos: { read: true } } });
    bindPrinter('usb', { deviceId: 5 });
    openUsbPrinterDialog(() => undefined, { deviceId: 'usb' });
    const open = $$<HTMLInputElement>('#printer-form input, #printer-form select').filter(({ disabled }) => !disabled);
    assert.deepEqual(
      open.map(({ name }) => name),
      ['device_id', 'vendor_id', 'product_id'],
    );
    open[1]!.value = '77';
    $('#printer-save')!.click();
    await settled();
    // Nothing is sent: the new vendor goes into this register's binding, and the outlet's record
    // keeps its own.
    assert.deepEqual([status(), sent], ['Authorized on this POS', []]);
    assert.equal(cashierPrinterBindings(7)['usb']!['vendorId' as never], 77);
  });

  test('a USB printer takes the width that its model suggests when it is new, or in the place of another model', async () => {
    const found = { name: 'TM-80', deviceId: 9, vendorId: 1, productId: 2, paperWidthMm: 76, permissionGranted: true };
    globalThis.POSBridge = { printerAvailable: true, scanDevices: async () => ({ devices: [found] }) } as never;
    // The scan finds product 2, which suggests 76 mm. A saved printer with product 2 keeps 58; one
    // with product 3 is being replaced by another model and takes 76, and so does a new one.
    for (const [deviceId, width, product_id] of [
      ['usb', '58', 2],
      ['usb', '76', 3],
      [undefined, '76', 2],
    ] as const) {
      state.cashierProfile!.printers.devices = [{ ...usb, product_id }];
      openUsbPrinterDialog(() => undefined, { deviceId, autoDetect: true });
      // The first wait is for the scan that `autoDetect` starts, the second for what the click on
      // the found device sets off.
      await settled();
      $('.found-devices button')!.click();
      await settled();
      const [id, paper] = ['device_id', 'paper_width'].map(name => $<HTMLInputElement>(`[name="${name}"]`)!.value);
      assert.deepEqual([id, paper], ['9', width]);
    }
  });

  test('a new LAN printer comes with its first plan; without the app the service prints its test page', async t => {
    const sent = serve(t, {
      'GET /api/lan-printers/interfaces': { data: { interfaces: [{ address: '10.0.0.2', label: '10.0.0.0/24' }] } },
      'POST /api/cashier-profile/printer-test': { data: {} },
    });
    let redrawn = 0;
    openLanPrinterDialog(() => redrawn++);
    await settled();
    assert.match($('.lan-discovery .printer-status')!.textContent!, /^1 private POS server network was detected/);
    $('#printer-save')!.click();
    assert.equal(status(), 'Check the highlighted printer fields.');
    for (const [index, part] of $$<HTMLInputElement>('[data-ip-part]').entries())
      type(part, ['10', '0', '0', '9'][index]!);
    // With no bridge on the global object, the test page goes through the service, so the last
    // request shows which printer the dialog would have used.
    const tested = async () => {
      $('#printer-test')!.click();
      await settled();
      assert.equal(status(), 'Test page sent. Check the printed paper.');
      return (sent.at(-1)!.body as { printer: PrinterDevice }).printer;
    };
    const printer = await tested();
    // No name was typed, so one is made from the address; the port is the dialog's default.
    assert.deepEqual([printer.name, printer.host, printer.port], ['LAN printer 10.0.0.9', '10.0.0.9', 9100]);
    $<HTMLInputElement>('[name="name"]')!.value = 'Dapur';
    $<HTMLSelectElement>('[name="paper_width"]')!.value = '80';
    $<HTMLInputElement>('[name="sound_after_print"]')!.checked = true;
    const { name, paper_width, sound_after_print } = await tested();
    assert.deepEqual([name, paper_width, sound_after_print], ['Dapur', '80', true], 'as the dialog has it');

    refusal = refused(500, 'INTERNAL_ERROR', 'Try later.');
    // The save is stored, but the register is told that it failed, so the person tries again. The
    // second save must recognise its own first one.
    replyLost = true;
    $('#printer-save')!.click();
    await settled();
    assert.equal(status(), 'Could not save printer settings. Try again. Try later.');
    refusal = undefined;
    $('#printer-save')!.click();
    await settled();
    // `redrawn` is 1 after two attempts: the failed one doesn't redraw the panel.
    assert.deepEqual([status(), $('#printer-save')!.textContent, redrawn], ['Printer saved and assigned.', 'Done', 1]);
    // The id comes from the test page printed before saving, so it must stay the same through
    // tests and both saves. One plan in the list shows that the repeated save didn't add a second.
    const plans = stored.printers.lobby.filter(({ printer_id }) => printer_id === printer.id);
    assert.deepEqual(
      plans.map(({ plan_name }) => plan_name),
      ['Cashier receipt'],
    );
  });

  test('a plan keeps what it prints, and is not saved for a printer that has gone meanwhile', async t => {
    serve(t);
    openPrinterPlanDialog('kitchen', () => undefined, 'b');
    $<HTMLInputElement>('[name="plan_name"]')!.value = 'Wok';
    // One step up from the two copies that plan 'b' has, which gives the 3 below.
    $('[data-step="1"]')!.click();
    // Removes 'usb' at the service only. The register's copy still has it, so the refusal has to
    // come from a fresh read.
    stored.printers.devices!.shift();
    $('#printer-save')!.click();
    await settled();
    assert.match(status()!, /The selected printer is unavailable/);
    stored.printers.devices!.push(usb);
    // The dialog has stayed open with what was typed, so a second click is enough once the printer
    // is back.
    $('#printer-save')!.click();
    await settled();
    const { plan_name, copies, category_ids, name } = stored.printers.kitchen[0]!;
    assert.deepEqual([plan_name, copies, category_ids, name], ['Wok', 3, [4], 'Front']);
  });

  test('how often a label prints can be changed; receipts print once, and nobody is asked', async t => {
    serve(t);
    stored.printers.label = [plan('d', 'usb', { copies: 2 })];
    // `stored` was changed after `beforeEach` made the register's copy, so the copy is made anew.
    state.cashierProfile = deepCopy(stored);
    openPrinterPlanDialog('label', () => undefined, 'd');
    $('[data-step="-1"]')!.click();
    $('#printer-save')!.click();
    await settled();
    assert.equal(stored.printers.label[0]!.copies, 1);
    const asks = () => !!$('#printer-form [name="copies"]');
    openPrinterPlanDialog('lobby', () => undefined, 'a');
    // Looked up before the next dialog opens, because both use the same form id.
    const known = asks();
    openLanPrinterDialog(() => undefined);
    assert.deepEqual([known, asks()], [false, false]);
  });

  test('a plan keeps what another register has changed of it meanwhile, and stays removed', async t => {
    serve(t);
    // The register still looks whether somebody undid what it saved before.
    state.storeId = 8;
    const rename = async (name: string) => {
      $<HTMLInputElement>('[name="plan_name"]')!.value = name;
      $('#printer-save')!.click();
      await settled();
    };
    openPrinterPlanDialog('kitchen', () => undefined, 'b');
    // Changed at the service after the dialog opened. Since a save sends whole lists, the flag
    // survives only if the new name is put onto a fresh read.
    stored.printers.kitchen[0]!.print_separately = true;
    await rename('Wok');
    const { plan_name, category_ids, print_separately } = stored.printers.kitchen[0]!;
    assert.deepEqual([plan_name, category_ids, print_separately], ['Wok', [4], true]);

    openPrinterPlanDialog('kitchen', () => undefined, 'b');
    // Saving the register's older copy would bring the plan back; the list must still hold 'c'
    // alone.
    stored.printers.kitchen.shift();
    await rename('Panggang');
    assert.match(status()!, /This kitchen plan has been removed/);
    assert.deepEqual(
      stored.printers.kitchen.map(({ id }) => id),
      ['c'],
    );
  });

  test('changing a printer keeps what somebody else has changed of it meanwhile', async t => {
    serve(t);
    const lan: PrinterDevice = { id: 'lan', name: 'LAN printer 10.0.0.9', type: 'lan', host: '10.0.0.9', port: 9100 };
    stored.printers.devices!.push(lan);
    // The spread of `plan` comes last, so the row keeps the printer's host and port but has 'lan'
    // as its name. The full name expected below is therefore written by the save.
    stored.printers.label = [{ ...lan, ...plan('d', 'lan') }];
    state.cashierProfile = deepCopy(stored);
    openLanPrinterDialog(() => undefined, { deviceId: 'lan' });
    // Another register sets the label size on the device and on its plan, both of which repeat the
    // printer's fields.
    for (const row of [stored.printers.devices!.at(-1)!, stored.printers.label[0]!]) row.label_size = '60x40';
    type($$<HTMLInputElement>('[data-ip-part]')[3]!, '8');
    $('#printer-save')!.click();
    await settled();
    // A name that was made of the address follows it.
    for (const { name, host, label_size } of [stored.printers.devices!.at(-1)!, stored.printers.label[0]!])
      assert.deepEqual([name, host, label_size], ['LAN printer 10.0.0.8', '10.0.0.8', '60x40']);
  });

  test('what a plan prints is not saved once the plan is gone', async t => {
    const sent = serve(t);
    // The picker gets its category rows from the catalogue; this double returns them flat, without
    // a tree.
    connectAllBut({ registerCatalog: { categoryTreeRows: rows => rows.map(row => ({ ...row, _depth: 0 })) as never } });
    state.posPrinterData = { categories: [{ id: 4, name: 'Grill' } as Category] } as never;
    const drawn: boolean[] = [];
    openPrinterCategoryPicker('b', force => drawn.push(force));
    stored.printers.kitchen.shift();
    $$<HTMLButtonElement>('#modal-root button')
      .find(({ textContent }) => textContent === 'Save selection')!
      .click();
    await settled();
    // The panel is redrawn with `true`, although nothing was saved, so that the plan that has gone
    // disappears from it.
    assert.deepEqual([toasts(), drawn], [['This kitchen plan has been removed. Nothing was saved.'], [true]]);
    assert.equal(sent.length, 0);
  });

  test("names are only text on the system's test page", async () => {
    const written: string[] = [];
    const popup = {
      addEventListener() {},
      closed: true,
      document: { write: (text: string) => written.push(text), close() {} },
    };
    window.open = () => popup as never;
    // A printer of type 'system' prints through a browser window, so its name ends up in written
    // HTML and has to arrive there escaped.
    state.cashierProfile!.printers.devices = [{ ...usb, type: 'system', name: '<img src=x>' }];
    await testCashierPrinter('usb');
    assert.match(written[0]!, /&lt;img src=x&gt;/);
  });

  test('a Bluetooth printer is paired only when that is what was missing', async () => {
    const address = '66:32:8B:10:4A:02';
    const calls: string[] = [];
    // Connecting fails until pairing has been done in the same call. `details` is what the failure
    // itself says about pairing, and `paired` is what a scan would report.
    const connect = (details: object | undefined, paired: boolean) => {
      calls.length = 0;
      let isPaired = false;
      globalThis.POSBridge = {
        printerAvailable: true,
        bluetoothPrinterAddress,
        async connectBluetoothDevice() {
          calls.push('connect');
          if (!isPaired) throw Object.assign(new Error('No.'), { code: 'BLUETOOTH_CONNECT_FAILED', details });
          return { address, connected: true };
        },
        async scanDevices() {
          calls.push('scan');
          return { devices: [{ transport: 'bluetooth', address, bonded: paired }] };
        },
        async pairBluetoothDevice() {
          calls.push('pair');
          isPaired = true;
          return { paired: true, address };
        },
      } as never;
      return confirmBluetoothPrinterConnection({ address }, { current: () => true });
    };
    // The failure already says that the printer isn't bonded, so no scan is needed before pairing.
    assert.ok((await connect({ bonded: false }, false))!.connected);
    assert.deepEqual(calls, ['connect', 'pair', 'connect']);
    // The failure says nothing, so a scan is made. It finds the printer bonded, pairing wouldn't
    // help, and the first error is passed on.
    await assert.rejects(connect(undefined, true), /No\./);
    assert.deepEqual(calls, ['connect', 'scan']);
  });

  test("the register's own kitchen printer gets a wider paper, and no receipts", async () => {
    const address = '66:32:8B:10:4A:02';
    const pass: PrinterDevice = { id: 'pass', name: 'Pass', type: 'bluetooth', device_id: address };
    const bridge = { printerAvailable: true, isAvailable: true, bluetoothPrinterAddress };
    globalThis.POSBridge = bridge as unknown as typeof globalThis.POSBridge;
    // Puts the printer on this register as its kitchen printer, without the outlet's profile.
    registerPrinterSave(pass, 7, state.boot!.user.id, 'kitchen').saveLocal();
    await openPrinterDeviceSetup('bluetooth', () => undefined, { registerOnly: true, deviceId: 'pass' });
    $<HTMLSelectElement>('#printer-form [name="paper_width"]')!.value = '80';
    $('#printer-save')!.click();
    await settled();
    const { activeId, kitchenId, devices } = registerReceiptPrinters();
    // The shared destination is still 'lobby' here, yet editing must not make the printer the
    // receipt printer: `activeId` stays null.
    assert.deepEqual([activeId, kitchenId, devices![0]!.paper_width], [null, 'pass', '80']);
  });

  test('the menu is parted into food and drinks, with nothing in both', () => {
    const category = (id: number, name: string, parent_category_id: number | null = null) =>
      ({ id, name, parent_category_id }) as Category;
    const item = (id: number, name: string, category_id: number | null = null) => ({ id, name, category_id }) as Item;
    // 'Panas' says nothing about drinks by its own name; it counts as one through its parent.
    const categories = [category(1, 'Drinks'), category(2, 'Panas', 1), category(3, 'Makanan')];
    // All five are filed under food, so names decide: 1, 2 and 5 are drinks. 'Teapot stand' stays
    // food, as 'tea' is merely the start of a word there.
    const names = ['Es Teh', 'Kopi Susu', 'Barbecue', 'Teapot stand', '奶茶'].map((name, index) =>
      item(index + 1, name, 3),
    );
    // 'Jahe' is a drink through category 2. 'Roti' has no category and no telling name, and falls
    // to food.
    const { food, drinks } = sortMenu([...names, item(6, 'Jahe', 2), item(7, 'Roti')], categories);
    assert.deepEqual(drinks, { item_ids: [1, 2, 5, 6], category_ids: [1, 2] });
    assert.deepEqual(food, { item_ids: [3, 4, 7], category_ids: [3] });
  });
});
