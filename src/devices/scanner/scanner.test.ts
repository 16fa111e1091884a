/*
 * Tests the scanners from a key press, a bridge answer or a status message to what is sold, shown
 * or refused. Doubles stand in for the catalog and the settings page: one records the codes it is
 * given, the other counts drawings. Page and state are shared by the tests, so they are reset
 * before each one. Tests that need the app put a bridge on globalThis and take it away at the end.
 * Keyboard scans run on a clock of their own, so no test waits for real pauses.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { MAIN_PAGE, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import type { BarcodeScannerStatus } from '../../bridge/bridge-records';
import { draw, html, raw } from '../../shared/page/html';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { scanBarcodeWithCamera } from './camera-scan';
import { watchKeyboardScanner } from './keyboard-scanner';
import { receiveNativeBarcode } from './scanned-barcode';
import { receiveBarcodeScannerStatus } from './scanner-status';
import { cashierBarcodeScannerSettingsMarkup, scannerTab } from './scanner-tab';

/**
 * The selected id is deliberately not in the empty device list, which brings up the label for a
 * disconnected scanner.
 */
const ready: BarcodeScannerStatus = {
  enabled: true,
  mode: 'both',
  selectedDeviceId: 'gone',
  externalDevices: [],
  camera: { available: true, permissionGranted: true },
  lan: { enabled: true, host: '192.168.1.50', port: 4000, state: 'connected' },
};

describe('barcode scanners', () => {
  usePage(`${MAIN_PAGE}<main id="main-content"></main>`);
  let sold: unknown[] = [];
  let drawings = 0;
  // Sets up a sale in view: the route, the view and the two elements without which a scan is
  // refused. Tests then take away or replace what they are about.
  beforeEach(() => {
    [sold, drawings] = [[], 0];
    // push returns the new length, which !! turns into true. As the catalog finds no match here, a
    // trial scan reports that no active item uses the code.
    connectAllBut({
      registerCatalog: { scanPosBarcode: code => !!sold.push(code), posBarcodeMatches: () => [] },
      devices: { renderCashierSettings: async () => void drawings++ },
    });
    Object.assign(state, {
      route: 'pos',
      posView: 'catalog',
      cashierSettingsTab: 'behavior',
      barcodeScannerStatus: null,
    });
    for (const id of ['toast-stack', 'modal-root']) $(`#${id}`)!.textContent = '';
    draw($('#main-content')!, html`<div id="product-grid"></div><div id="cart-panel"></div>`);
  });

  test('every scan sells a piece; what stands in the way is named, the topmost first', () => {
    // The same code three times without a pause must give three pieces; nothing may filter
    // repeats.
    for (let scan = 0; scan < 3; scan++) receiveNativeBarcode({ value: ' 899 ' });
    receiveNativeBarcode({ value: '  ' });
    assert.deepEqual(sold, ['899', '899', '899']);

    // Empties the stack first, so that the toast found belongs to this scan; undefined means that
    // it was dropped silently.
    const refusal = () => {
      $('#toast-stack')!.textContent = '';
      receiveNativeBarcode({ value: '899' });
      return toasts()[0];
    };
    // From here on each step adds an obstacle of higher rank while a lower one still holds. The
    // grid is missing to the end and the dialog stays open under the lock screen, so the messages
    // prove the order of the checks.
    $('#product-grid')!.remove();
    assert.match(refusal()!, /^Open a new sale/);
    draw($('#main-content')!, html`<div id="cashier-product-editor"></div>`);
    assert.match(refusal()!, /^Finish or close the current item/);
    draw($('#modal-root')!, html`<p></p>`);
    assert.match(refusal()!, /^Close the current dialog/);
    draw($('#main-content')!, html`<div id="pos-lock-screen"></div>`);
    assert.equal(refusal(), undefined);
    assert.equal(sold.length, 3);
  });

  describe('that types like a keyboard', () => {
    before(watchKeyboardScanner);
    beforeEach(() => {
      // Without a session the keyboard scanner takes no codes at all.
      state.boot = sessionOf();
    });
    after(() => {
      state.boot = null;
    });
    let time = 0;

    /** Answers whether the last key was left to the page. */
    function type(keys: string[], pause: number, target = document.activeElement!): boolean {
      // The jump of a second exceeds the 100 ms pause, so neither keys nor a closing Enter of an
      // earlier call can count towards this one.
      time += 1000;
      let isLeft = true;
      for (const key of keys) {
        const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
        // An event's own timeStamp comes from the real clock and is read-only, so a property on
        // the event covers it.
        Object.defineProperty(event, 'timeStamp', { value: time });
        isLeft = target.dispatchEvent(event);
        // A dispatched keydown doesn't type by itself. The character is added here as a browser
        // would do it, unless the scanner code has prevented the key.
        if (isLeft && key.length === 1 && target instanceof HTMLInputElement) {
          target.value += key;
          target.dispatchEvent(new Event('input', { bubbles: true }));
        }
        time += pause;
      }
      return isLeft;
    }

    // Enter comes after length × pause. "20671" on a button takes 5 × 30 = 150 ms, within 5 × 35 =
    // 175. In a field, up to five characters get 12 ms each: "1001" takes 32 of 48 ms and is a
    // scan, "1234" takes 80 and is none. "250000" takes 360 ms where 210 are allowed. The single
    // key is too short at any speed, and the search field keeps its code although it is quick
    // enough.
    const CASES: [what: string, on: string, code: string, pause: number, isScan: boolean][] = [
      ['a scanner on a button', '<button></button>', '2000000000671', 5, true],
      ['a slow, wireless one', '<button></button>', '20671', 30, true],
      ['a scanner in a quantity', '<input value="1">', '2000000000671', 5, true],
      ["a shop's own short code", '<input value="1">', '1001', 8, true],
      ['a quantity by hand', '<input value="1">', '250000', 60, false],
      ['four fingers rolling over a PIN', '<input type="password">', '1234', 20, false],
      ['a key by itself', '<button></button>', '1', 5, false],
      ["an order's number that is looked for", '<input type="search">', '2000000000671', 5, false],
    ];
    for (const [what, on, code, pause, isScan] of CASES)
      test(`${what} ${isScan ? 'sells, and changes nothing else' : 'is none'}`, () => {
        // Added beside the grid and the cart, as a scan sells only while both are there.
        $('#main-content')!.insertAdjacentHTML('beforeend', on);
        const target = $('#main-content')!.lastElementChild as HTMLInputElement;
        const before = target.value;
        target.focus();
        assert.equal(type([...code, 'Enter'], pause), !isScan);
        assert.deepEqual(sold, isScan ? [code] : []);
        // A scan's characters do land in the field at first, and are taken back at its Enter.
        // Typing by hand has to stay.
        if (target.matches('input')) assert.equal(target.value, isScan ? before : before + code);
      });

    test('is none in a browser that fills in a form: its keys have no names', t => {
      // An exception in a listener doesn't reach the caller of dispatchEvent but is reported to
      // the window, so that is where the test looks.
      const fail = t.mock.fn();
      addEventListener('error', fail);
      document.body.dispatchEvent(new Event('keydown', { bubbles: true }));
      removeEventListener('error', fail);
      assert.equal(fail.mock.callCount(), 0);
    });

    test("fills in a dialog's field, but no amount", () => {
      // The card number keeps its code and its Enter. The amount is excluded by its decimal
      // inputmode: the code is removed again and its Enter is blocked, so it can't confirm the
      // dialog.
      draw($('#modal-root')!, html`<input name="card_number"><input name="amount" inputmode="decimal">`);
      const filled = $$<HTMLInputElement>('#modal-root input').map(field => {
        field.focus();
        const isLeft = type([...'2000000000671', 'Enter'], 5);
        return [field.value, isLeft];
      });
      assert.deepEqual(filled, [
        ['2000000000671', true],
        ['', false],
      ]);
    });

    test('ends its code with two keys, and the second one presses nothing', () => {
      draw($('#main-content')!, html`<div id="product-grid"></div><div id="cart-panel"></div><button></button>`);
      $('button')!.focus();
      // The first Enter sells. The second follows 5 ms later, within 100 ms of the scan, so it is
      // blocked without selling again.
      assert.ok(!type([...'899899', 'Enter', 'Enter'], 5));
      assert.deepEqual(sold, ['899899']);
    });

    test('sells nothing in the office, where barcodes are given to what is sold', () => {
      state.route = 'items';
      draw($('#main-content')!, html`<input>`);
      $('input')!.focus();
      // Outside the register a field keeps the code and its Tab. With the focus on no field the
      // code is taken as a scan, then refused because no sale is open.
      assert.ok(type([...'2000000000671', 'Tab'], 5));
      assert.ok(!type([...'2000000000671', 'Tab'], 5, document.body));
      assert.match(toasts()[0]!, /^Open a new sale/);
      draw($('#main-content')!, html`<input data-number="money" value="5">`);
      const stock = $<HTMLInputElement>('input')!;
      stock.focus();
      // Eight characters are just long enough to count as a product's code in an office amount.
      // Its Enter is blocked and the 5 comes back, but nothing is passed on as a scan.
      assert.deepEqual([type([...'96385074', 'Enter'], 5), stock.value], [false, '5'], 'a stock is no barcode');
    });
  });

  test('on its own tab a scan is only tried out, and a link that comes and goes disturbs nobody', () => {
    Object.assign(state, { posView: 'settings', cashierSettingsTab: 'scanner', barcodeScannerStatus: ready });
    draw($('#main-content')!, html`${raw(cashierBarcodeScannerSettingsMarkup(ready))}`);
    // Showing a result scrolls to its line, which this test has no use for.
    $('#scanner-result')!.scrollIntoView = () => {};
    receiveNativeBarcode({ value: '899', source: 'lan' });
    assert.match(
      $('#scanner-result')!.textContent,
      /^LAN scanner read 3 characters\. Barcode read, but no active item/,
    );
    assert.deepEqual(sold, []);
    assert.match($('#main-content')!.textContent, /Saved scanner · currently disconnected/);

    // Only the connection's state and error differ, and these don't count as settings: the line's
    // text changes and nothing is drawn. The mode below does count, so the tab is drawn once.
    receiveBarcodeScannerStatus({ ...ready, lan: { ...ready.lan, state: 'reconnecting', error: 'No route' } });
    assert.deepEqual([$('#lan-scanner-state')!.textContent, drawings], ['Reconnecting · No route', 0]);
    receiveBarcodeScannerStatus({ ...ready, mode: 'camera' });
    assert.equal(drawings, 1);
  });

  test('a network scanner needs its address only while it is on', () => {
    const sent: unknown[] = [];
    const bridge = {
      isAvailable: true,
      // push returns a length above zero, so && goes on to answer with a status, as the app would.
      configureBarcodeScanner: async (options: object) => sent.push(options) && ready,
    };
    globalThis.POSBridge = bridge as unknown as typeof globalThis.POSBridge;
    const status = { ...ready, lan: {} };
    const panel = $('#main-content')!;
    draw(panel, html`${raw(cashierBarcodeScannerSettingsMarkup(status))}`);
    scannerTab.bind!(panel, {} as never, status);
    const form = $<HTMLFormElement>('#lan-scanner')!;
    const save = () => form.dispatchEvent(new Event('submit', { cancelable: true }));
    // Switched off, the empty form is valid and is sent with port 0. The view is still the
    // catalog, so saving doesn't redraw the tab and the same form can be submitted again.
    save();
    $<HTMLInputElement>('[name="enabled"]', form)!.checked = true;
    save();
    assert.equal(form.querySelectorAll('[aria-invalid]').length, 2);
    // Still one entry: the second attempt, with the scanner on and both fields empty, stopped at
    // the complaints.
    assert.deepEqual(sent, [{ lan: { enabled: false, host: '', port: 0 } }]);
    globalThis.POSBridge = undefined;
  });

  test('a network scanner that is being entered outlives the switch which lets it be saved', async () => {
    const bridge = { isAvailable: true, configureBarcodeScanner: async () => ready };
    globalThis.POSBridge = bridge as unknown as typeof globalThis.POSBridge;
    Object.assign(state, { posView: 'settings', cashierSettingsTab: 'scanner' });
    const panel = $('#main-content')!;
    // Puts a new div into the page and binds it, as the real settings page must after each
    // drawing. Listeners of the earlier drawing go with their elements.
    const show = async (enabled: boolean) => {
      draw(panel, html`<div>${raw(cashierBarcodeScannerSettingsMarkup({ ...ready, enabled, lan: {} }))}</div>`);
      scannerTab.bind!($('#main-content > div')!, {} as never, ready);
    };
    connectAllBut({ devices: { renderCashierSettings: () => show(true) } });
    await show(false);
    const fields = () => $$<HTMLInputElement>('#lan-scanner input');
    const [on, host, port] = fields();
    // Setting the properties leaves the defaults from the markup untouched. This difference is how
    // redrawScanners recognises what is being entered and has to be kept.
    on!.checked = true;
    [host!.value, port!.value] = ['192.168.1.50', '4000'];
    const entered = () => fields().map(({ value, checked }) => [value, checked]);
    const before = entered();
    // Functions, because the first press replaces the controls; the second button must be looked
    // up in the new drawing.
    for (const press of [() => $('[data-setting="scanner.enabled"]')!, () => $('[data-scanners-again]')!]) {
      press().click();
      // A click just starts the saving and drawing. The timeout lets the pending promises finish
      // before the fields are compared.
      await new Promise(done => setTimeout(done));
      assert.deepEqual([entered(), $<HTMLButtonElement>('#lan-scanner [type="submit"]')!.disabled], [before, false]);
    }
    globalThis.POSBridge = undefined;
  });

  test('the camera says why it does not scan, and its button works again', async () => {
    // The bridge reads this variable at each call, and the camera scan forces a new read, so
    // assigning it changes what the app reports next.
    let status: BarcodeScannerStatus = { ...ready, mode: 'external' };
    const bridge = {
      isAvailable: true,
      getBarcodeScannerStatus: async () => status,
      requestPermissions: async () => ({ allGranted: false }),
      startBarcodeScan: async () => ({ value: '899', source: 'camera' }),
    };
    globalThis.POSBridge = bridge as unknown as typeof globalThis.POSBridge;
    draw(
      $('#main-content')!,
      html`<div id="product-grid"></div><div id="cart-panel"></div><button type="button">Scan</button>`,
    );
    const button = $<HTMLButtonElement>('#main-content button')!;
    await scanBarcodeWithCamera(false, button);
    // The mode now allows the camera, so the scan gets as far as the permission, which the bridge
    // refuses.
    status = { ...ready, camera: { available: true, permissionGranted: false } };
    await scanBarcodeWithCamera(false, button);
    assert.deepEqual(toasts(), [
      'Enable Camera or USB + camera in Barcode scanner settings first.',
      'Camera permission was not granted. Camera scanning remains off.',
    ]);
    status = ready;
    await scanBarcodeWithCamera(false, button);
    // With the permission there already, no request is made and the code is sold. The button's own
    // label is back after two failures and a success.
    assert.deepEqual([sold, button.disabled, button.textContent], [['899'], false, 'Scan']);
    globalThis.POSBridge = undefined;
  });
});
