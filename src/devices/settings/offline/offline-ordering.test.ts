/*
 * Runs the offline settings against a simulated page and device, with the catalog, the bridge and
 * the network replaced by doubles. The tests cover the drawn card, the timer that follows the
 * device's copy, and the enabling dialog from a missing PIN to a finished download. Two variables,
 * `failedPictures` and `rightPin`, steer the doubles and can be changed in the middle of a test.
 * Page, toasts and doubles are set up anew before each test.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { useOfflineDevice } from '../../../../tools/testing/offline-device';
import { usePage } from '../../../../tools/testing/page-globals';
import * as offline from '../../../offline';
import { draw } from '../../../shared/page/html';
import type { CashierProfile, OfflineModeStatus } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { connectDoubles } from '../../../subsystems';
import type { SettingsView } from '../settings-tab';
import { openOfflineEnableDialog } from './offline-enable-dialog';
import { cashierOfflineSettingsMarkup } from './offline-ordering-card';
import { offlineOrderingTab } from './offline-ordering-tab';

/**
 * Gives waiting promise callbacks a turn to run. One turn may not be enough for a chain of
 * requests, so the tests call it in a loop until the expected result shows.
 */
const settled = () => new Promise(setImmediate);

describe('offline ordering in the settings', () => {
  usePage(MAIN_PAGE);
  const device = useOfflineDevice();
  const { fetch } = globalThis;
  let failedPictures: number;
  let rightPin: boolean;

  beforeEach(() => {
    [failedPictures, rightPin] = [0, true];
    $('#toast-stack')!.textContent = '';
    device.status.enabled = false;
    // The catalog double offers ten picture addresses and reports `failedPictures` as it stands at
    // the moment of the call.
    connectDoubles({
      offline,
      registerCatalog: {
        posData: async () => ({ items: [], orders: [] }) as never,
        canPrefetchPictures: () => true,
        posCatalogImageUrls: () => Array.from({ length: 10 }, (_, place) => `/media/${place}`),
        fetchPicturesNow: async () => failedPictures,
      },
      workspace: {},
      ticket: {},
    });
    Object.assign(globalThis.POSBridge!, {
      getImageCacheStatus: async () => ({ pending: 0 }),
      configureOfflineMode: async (options: { enabled: boolean }) => ({ status: { ...device.status, ...options } }),
    });
    // `rightPin` is read per request, so one test can have a PIN refused with 401 and the next
    // attempt accepted.
    globalThis.fetch = async () =>
      rightPin
        ? Response.json({ ok: true })
        : Response.json({ error: { code: 'INVALID_POS_PIN', message: 'Wrong PIN.' } }, { status: 401 });
    return () => {
      globalThis.fetch = fetch;
    };
  });

  test('shows what waits, and offers only what is possible', () => {
    const button = (status: OfflineModeStatus, allowed: boolean, editable = true, online = true) => {
      const profile = { behavior: { offline_mode_allowed: allowed } } as CashierProfile;
      draw($('#app-shell')!, cashierOfflineSettingsMarkup(status, null, profile, editable, editable && online));
      return $<HTMLButtonElement>('[data-offline-enable], [data-offline-disable]')!;
    };
    // In order: not allowed, allowed, allowed without a connection, already enabled without a
    // connection, and enabled but not editable. The third and fourth show that enabling needs the
    // connection while disabling does not.
    const states = [
      button({ enabled: false }, false).disabled,
      button({ enabled: false }, true).disabled,
      button({ enabled: false }, true, true, false).disabled,
      button({ enabled: true }, true, true, false).disabled,
      button({ enabled: true }, true, false).disabled,
    ];
    assert.deepEqual(states, [true, false, true, false, true]);

    const total = { clientId: 'c', localTotal: 1000, serverTotal: 2000 };
    // Seven adjusted orders, SO-0 to SO-6, go in; the list is expected to show the last five,
    // starting at SO-2.
    state.offlineMode.adjustments = Array.from({ length: 7 }, (_, place) => ({ ...total, orderNumber: `SO-${place}` }));
    // One failed order and one failed mutation add up to the "2 failed" expected below; the
    // pending operation is counted apart.
    button({ enabled: true, pendingOperations: 1, failedOrders: 1, failedMutations: 1 }, true);
    assert.match($('.device-box')!.textContent!, /1 pending operation · 2 failed/);
    assert.match($('.note.warn')!.textContent!, /2 operations need attention/);
    const adjusted = $$('.adjusted-totals li').map(({ textContent }) => textContent!.split(' ')[0]);
    assert.deepEqual(adjusted, ['SO-2', 'SO-3', 'SO-4', 'SO-5', 'SO-6']);
  });

  test('says so when the device gets its copy of the outlet for whoever works here', t => {
    // The clock has to be mocked before `bind`, which starts the interval; a real timer would not
    // react to `tick`.
    t.mock.timers.enable({ apis: ['setInterval'] });
    // User 99 stands for somebody other than the signed-in cashier, so the saved copy does not
    // serve the person at the register.
    const status = { enabled: true, snapshotSavedAt: 1, storeId: 7, userId: 99 };
    const view = { profile: { behavior: {} }, editable: true } as SettingsView;
    const panel = $('#app-shell')!;
    draw(panel, offlineOrderingTab.content(view, { status, images: null }));
    offlineOrderingTab.bind!(panel, view, { status, images: null });
    assert.match($('.device-box')!.textContent!, /This cashier can’t work offline here yet/);
    // The timer reads the shared state and not the status given to `bind`, so the change is made
    // here. One tick of 1000 ms is one look.
    state.offlineMode.status = { ...status, userId: state.boot!.user.id };
    t.mock.timers.tick(1000);
    assert.match($('.device-box')!.textContent!, /Outlet data saved/);
  });

  test('is switched on with a PIN and a fresh copy of the outlet', async () => {
    // Filled by the dialog's final redraw, which the last loop takes as the sign that enabling is
    // done.
    const redraws: boolean[] = [];
    const view = { redraw: async () => void redraws.push(true) };
    state.boot!.user.has_pos_pin = false;
    await openOfflineEnableDialog(view);
    assert.equal($('#modal-root form'), null);
    assert.match(toasts().join(), /Set a four-digit PIN/);

    state.boot!.user.has_pos_pin = true;
    await openOfflineEnableDialog(view);
    const form = $<HTMLFormElement>('#modal-root form')!;
    // Dispatching the event directly skips the browser's own form validation, so the dialog's
    // checks are what is tested.
    const submit = () => form.dispatchEvent(new Event('submit', { cancelable: true }));
    $<HTMLInputElement>('[name="pin"]')!.value = '2468';
    submit();
    assert.equal($('[name="understood"]')!.getAttribute('aria-invalid'), 'true');
    $<HTMLInputElement>('[name="understood"]')!.checked = true;
    rightPin = false;
    submit();
    while (!$('.form-failure')!.textContent) await settled();
    assert.equal($('[data-offline-progress]')!.textContent, 'Wrong PIN.');
    const copy = () => state.offlineMode.snapshot;
    assert.equal(copy(), null);

    // Of ten pictures two fail, which gives the 8 in the expected toast; failed pictures do not
    // keep the copy from being stored.
    [rightPin, failedPictures] = [true, 2];
    submit();
    while (!redraws.length) await settled();
    assert.match(
      toasts().join(),
      /8 catalog images prepared on this device\. Some images will use text placeholders\./,
    );
    assert.equal(copy()?.storeId, 7);
  });
});
