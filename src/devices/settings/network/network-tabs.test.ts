/*
 * Exercises the register settings against a page in memory, with the device bridge and fetch
 * replaced by doubles. The doubles write what they were asked into one shared list, and a redraw
 * of the view lands there too, so the tests can check both what happened and in which order.
 * Handlers start work that nobody hands back as a promise, so the tests loop over settled() until
 * the page or the list shows the result. Each test draws the markup first and binds it afterwards,
 * since binding looks up elements that must already be there.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { useOfflineDevice } from '../../../../tools/testing/offline-device';
import { usePage } from '../../../../tools/testing/page-globals';
import * as offline from '../../../offline';
import { draw } from '../../../shared/page/html';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { connectDoubles } from '../../../subsystems';
import type { SettingsView } from '../settings-tab';
import { bindDeviceMode, cashierDeviceModeMarkup } from './device-mode-card';
import { cashierPosPeerSettingsMarkup, showNearbyRegisters } from './nearby-registers-tab';
import { serverAddress } from './register-network-tab';

/**
 * Resolves after the promise callbacks already waiting have run, which lets a chain of awaits move
 * on one stage per call.
 */
const settled = () => new Promise(setImmediate);

describe('the settings of registers that work together', () => {
  usePage(MAIN_PAGE);
  const device = useOfflineDevice();
  const { fetch } = globalThis;
  // Mixed entries in order of arrival: a bare string for a bridge action or a redraw, an object
  // for peer options, and a pair of path and mode for a request.
  let asked: unknown[];
  // Decides how the fetch double answers; a test flips it between two submits to get a refusal and
  // then a success.
  let isRight: boolean;
  const view = { redraw: async () => void asked.push('redraw') } as SettingsView;
  const panel = () => $('#settings-panel')!;

  beforeEach(() => {
    asked = [];
    isRight = true;
    draw($('#app-shell')!, '<div id="settings-panel"></div>' as never);
    $('#toast-stack')!.textContent = '';
    const register = { posSettingsEditable: () => true, saveCurrentTicketDraft: () => true };
    connectDoubles({ offline, ticket: register, bridge: { renderZazaVevoAppUpdate: () => undefined }, orders: {} });
    Object.assign(device.status, { localLan: 1, deviceLite: false });
    // The state and the device hold the same status object, so a change the bridge double makes to
    // deviceLite shows through the state without another assignment.
    state.offlineMode.status = device.status;
    const lan: Record<string, object> = { 'lan-identity': { publicKey: 'key' } };
    Object.assign(globalThis.POSBridge!, {
      localPosData: async ({ action, ...more }: { action: string }) => {
        asked.push(action);
        // Having an authorization in the call turns the lite mode on, and leaving it out turns it
        // off, so the same action serves both directions.
        if (action === 'lan-authorize') device.status.deviceLite = 'authorization' in more;
        return lan[action] ?? {};
      },
      configurePosPeers: async (options: object) => {
        asked.push(options);
        return {};
      },
      discoverPosPeers: async () => ({}),
      getPosPeerStatus: async () => ({}),
      getPermissionStatus: async () => ({}),
    });
    globalThis.fetch = async (address, options) => {
      // The query is cut off before the path is noted, and a request without a body is read as an
      // empty object, giving an undefined mode instead of a parse error.
      asked.push([String(address).split('?')[0], JSON.parse(String(options?.body ?? '{}')).mode]);
      return isRight
        ? Response.json({ data: { expires: 1 } })
        : Response.json({ error: { code: 'INVALID_ADMIN_PIN', message: 'Wrong PIN.' } }, { status: 403 });
    };
    return () => {
      globalThis.fetch = fetch;
    };
  });

  test('change the mode only with a PIN, and never over saved work', async () => {
    draw(panel(), cashierDeviceModeMarkup({}));
    bindDeviceMode(panel(), view);
    const press = () => $('[data-device-mode]')!.click();
    // A copy with one pending order; the shared status stays as it was, so it can be put back
    // below.
    state.offlineMode.status = { ...device.status, pendingOrders: 1 };
    press();
    assert.equal($('#modal-root form'), null);
    assert.match(toasts().join(), /Selesaikan sinkronisasi/);

    // It must be the shared object again, because the copy would not follow the deviceLite change
    // made by the bridge double.
    state.offlineMode.status = device.status;
    press();
    const field = $<HTMLInputElement>('#modal-root [name="pin"]')!;
    // An event sent this way skips the browser's own validation of the fields, and it has to be
    // cancelable for preventDefault to have an effect.
    const submit = () =>
      $<HTMLFormElement>('#modal-root form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    isRight = false;
    field.value = '1945';
    submit();
    // Ends only once a failure text appears; without one the test would keep looping.
    while (!$('.form-failure')!.textContent) await settled();
    assert.deepEqual([field.value, $('.form-failure')!.textContent], ['', 'Wrong PIN.']);
    assert.ok(!asked.includes('lan-authorize'));

    isRight = true;
    field.value = '1945';
    submit();
    while (!asked.includes('redraw')) await settled();
    assert.ok(offline.zazavevoRequired());
    // The list is not emptied between the two submits, so these first two entries stem from the
    // attempt with the wrong PIN: the identity is read before the PIN goes to the service.
    assert.deepEqual(asked.slice(0, 2), ['lan-identity', ['/api/pos/device-mode', 'lite']]);
  });

  test('keep an admin at the main register', () => {
    state.boot!.user.role = 'admin_store';
    draw(panel(), cashierDeviceModeMarkup({}));
    assert.equal($('[data-device-mode]'), null);
    assert.match(panel().textContent!, /Akun admin tetap menjadi POS utama\./);
  });

  test('look for the main register at any address, on the usual port', async () => {
    draw(panel(), cashierDeviceModeMarkup({ manualHost: '10.0.0.9', manualPort: 9000 }));
    bindDeviceMode(panel(), view);
    const form = $<HTMLFormElement>('[data-main-address]')!;
    // Relies on the order in the form: the host comes first, the port second.
    const [host, port] = $$<HTMLInputElement>('input', form) as [HTMLInputElement, HTMLInputElement];
    assert.deepEqual([host.value, port.value], ['10.0.0.9', '9000']);
    host.value = ' 10.0.0.7 ';
    port.value = '';
    form.dispatchEvent(new Event('submit', { cancelable: true }));
    while (!asked.includes('redraw')) await settled();
    // The spaces around the host are gone, and the empty port has become the number 8766, not the
    // 9000 that was drawn before.
    assert.deepEqual(asked[0], { enabled: true, manualHost: '10.0.0.7', manualPort: 8766 });
  });

  test('list the neighbours as they come and go, without disturbing what is typed', () => {
    const peer = (deviceId: string, more: object) => ({ deviceId, deviceName: deviceId, available: true, ...more });
    const shown = { pendingOrders: 1, pendingMutations: 2 };
    const peers = [peer('Bar', { sameOutlet: true, state: shown }), peer('Next door', { relation: 'other_outlet' })];
    draw(panel(), cashierPosPeerSettingsMarkup({ running: true, peers }));
    const boxes = () => $$('.register-summary strong').map(({ textContent }) => textContent);
    assert.deepEqual(boxes(), ['Android POS', '1', '1']);
    assert.match($('.register-list')!.textContent!, /1 offline order · 2 queued changes/);

    const host = $<HTMLInputElement>('[name="host"]')!;
    host.value = '10.';
    // Only the first neighbour becomes unavailable. The count for the same outlet drops from 1 to
    // 0 while the other outlet stays at 1, and the missing neighbour remains listed as stale.
    showNearbyRegisters({ running: true, peers: [{ ...peers[0]!, available: false }, peers[1]!] });
    assert.deepEqual([boxes(), $('[name="host"]')], [['Android POS', '0', '1'], host]);
    assert.equal($$('.register-list .stale').length, 1);
  });

  test('tell the address of the service as others see it', () => {
    const page = { protocol: 'http:', port: '8080', origin: 'http://localhost:8080' } as Location;
    // Port 8080 is carried over to the given host, an empty port adds no colon, and without a host
    // the page's own origin is the answer.
    assert.equal(serverAddress('10.0.0.5', page), 'http://10.0.0.5:8080');
    assert.equal(serverAddress('10.0.0.5', { ...page, port: '' }), 'http://10.0.0.5');
    assert.equal(serverAddress(undefined, page), 'http://localhost:8080');
  });
});
