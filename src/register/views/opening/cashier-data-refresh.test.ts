/*
 * Tests the update that a cashier starts by hand, from the busy button to the closing toast. The
 * app's bridge and offline parts are doubles that note their calls in `calls`, while the service
 * double keeps the paths it was asked for in `service.asked`. Each test sets flags in the shared
 * `state.offlineMode` to steer which path the update takes.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { MAIN_PAGE, refused, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { useRegisterService } from '../../../../tools/testing/register-service';
import { $ } from '../../../shell/dom';
import { page, state } from '../../../shell/state';
import { refreshCashierData } from './cashier-data-refresh';

describe('a data update that the cashier asks for', () => {
  usePage(`${MAIN_PAGE}<main id="main-content"></main><button data-pos-refresh><span></span></button>`);
  const service = useRegisterService();
  const calls: string[] = [];
  let disconnected = false;
  const button = () => $<HTMLButtonElement>('[data-pos-refresh]')!;

  beforeEach(() => {
    calls.length = 0;
    disconnected = false;
    $('#toast-stack')!.textContent = '';
    connectAllBut({
      bridge: { checkApkForDataRefresh: async () => !!calls.push('look for an app update') },
      offline: {
        posNetworkDisconnected: () => disconnected,
        localFirstEnabled: () => state.offlineMode.localFirst === true,
        catchUpLocalRegister: async () => void calls.push('catch up'),
        provisionLocalRegister: async () => !!calls.push('provision'),
      },
    });
  });
  // These flags outlive a test in the shared `state`; one left set would send the next test down
  // another path.
  afterEach(() => Object.assign(state.offlineMode, { localFirst: false, status: null, dataRefreshOnReconnect: false }));

  test('reads everything anew, and the button waits', async () => {
    const { cache } = state;
    const update = refreshCashierData();
    assert.deepEqual([button().disabled, button().textContent], [true, 'Updating data…']);
    // The first update is still in flight, so this second call returns at the guard. That is why
    // the access check is counted once below.
    await refreshCashierData();
    await update;
    assert.equal(service.asked.filter(path => path.startsWith('/api/pos-access')).length, 1);
    assert.notEqual(state.cache, cache);
    assert.deepEqual(
      [toasts(), calls, button().disabled],
      [['Cashier data updated.'], ['look for an app update'], false],
    );
  });

  test('waits for the network, and says so once', async () => {
    disconnected = true;
    await refreshCashierData();
    // Empties the stack after the first notice, so that a toast found later can only come from the
    // second call.
    $('#toast-stack')!.textContent = '';
    await refreshCashierData();
    assert.deepEqual([toasts(), state.offlineMode.dataRefreshOnReconnect, service.asked], [[], true, []]);
  });

  test('leaves the product alone that somebody is choosing', async () => {
    $('#main-content')!.innerHTML = '<form id="cashier-product-editor"></form>';
    const { cache } = state;
    await refreshCashierData();
    assert.ok($('#cashier-product-editor'));
    // The cache has been replaced although the form still stands: the update began a new
    // generation but left the screen alone, and claimed no success.
    assert.deepEqual([toasts(), state.cache === cache], [[], false]);
    $('#main-content')!.textContent = '';
    // The view would follow once the product is chosen.
    clearTimeout(page.posLiveRefreshTimer!);
  });

  test('says what went wrong, and not that it worked', async () => {
    // The 503 counts as a service out of reach and gives the reconnect message. The 403 that
    // follows adds no toast at all, so one message is expected for two failed updates.
    service.answers['/api/pos-access'] = () => refused(503, '');
    await refreshCashierData();
    service.answers['/api/pos-access'] = () => refused(403, 'FORBIDDEN');
    await refreshCashierData();
    assert.deepEqual(toasts(), ['POS could not reconnect. Your work is saved on this device.']);
    assert.equal(button().disabled, false);
  });

  test("goes through the device's own database where the register works from that", async () => {
    for (const [status, expected] of [
      [{ localRevisions: 1, localDeltas: '1' }, 'catch up'],
      [{}, 'provision'],
    ] as const) {
      // Catching up needs both figures to be 1, and the text '1' passes because it is converted
      // first. An empty status yields NaN and leads to provisioning.
      calls.length = 0;
      Object.assign(state.offlineMode, { localFirst: true, status });
      await refreshCashierData().catch(() => undefined);
      assert.equal(calls[0], expected);
    }
  });
});
