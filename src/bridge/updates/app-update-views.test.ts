/*
 * Checks what the page shows for a given update status: the banner, the settings panel and the
 * repair panel of a register without its main one. Most tests push a status through
 * `receiveAppUpdateStatus`, which stores it and redraws all three, and then read the texts from
 * the page. When only the register's own state changes, such as the cart or the route, they call
 * `renderNativeAppUpdateStatus` themselves, since nothing else redraws here.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { usePage } from '../../../tools/testing/page-globals';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import type { AppUpdateStatus } from '../bridge-records';
import { nativeAppUpdate, nativeAppUpdateDownloadLink, nativeAppUpdateDownloadProgress } from './app-update-state';
import { receiveAppUpdateStatus, renderNativeAppUpdateStatus } from './app-update-views';
import { connectApp, forgetRegister, leaveRegisterAlone, READY, REGISTER_PAGE } from './idle-register.fixture';
import { onAutomaticUpdatesSwitch, putOffAppUpdate } from './update-choices';

/**
 * The text matches the pattern in `nativeAppInstallerNeedsAttention`, so this status counts as
 * stopped by Android although the update itself is still ready.
 */
const STOPPED: AppUpdateStatus = { ...READY, lastError: 'INSTALL_FAILED_ABORTED: user' };

describe('what the page shows of an update', () => {
  usePage(REGISTER_PAGE);
  beforeEach(() => {
    connectAllBut({});
    leaveRegisterAlone();
  });
  after(forgetRegister);

  // Looks the banner up at each call, because a redraw can remove or replace it.
  const banner = () => $('.pos-apk-update-banner');
  const lines = (host = banner()) => $$('strong, p, button', host!).map(({ textContent }) => textContent!.trim());

  test('a banner offers it until somebody puts this version off', async () => {
    connectApp({ deferAppUpdate: READY });
    receiveAppUpdateStatus({ ...READY, supportsDeferral: true });
    assert.deepEqual(lines(), [
      'Kuvo POS 2.0.0 is ready',
      'Verified app update · Your saved data is retained.',
      'Later',
      'Install update & restart',
    ]);
    await putOffAppUpdate();
    assert.equal(banner(), null);
    // Putting off holds for one version code only, so another code brings the banner back.
    receiveAppUpdateStatus({ ...READY, availableVersionCode: 201 });
    assert.ok(banner());
    // The same status is still there; leaving the register's route is enough to take the banner
    // away.
    state.route = 'dashboard';
    renderNativeAppUpdateStatus();
    assert.equal(banner(), null);
  });

  test('stays untouched while it says the same, so that a press on it arrives', () => {
    receiveAppUpdateStatus(READY);
    const button = $('[data-install-apk-update]');
    // `lastCheckTime` changes nothing that can be seen. The test compares the element itself and
    // not its text, since a press that begins on a replaced button would be lost.
    receiveAppUpdateStatus({ ...READY, lastCheckTime: 5 });
    assert.equal($('[data-install-apk-update]'), button);
    state.cart = [{}] as never;
    renderNativeAppUpdateStatus();
    // Looked up again, as the disabled button may be a new element.
    const off = $<HTMLButtonElement>('[data-install-apk-update]')!;
    assert.deepEqual([off.disabled, off.title], [true, 'the ticket has products']);
  });

  test('the button says what Android needs next, and a stopped update has a way out', () => {
    const labels = (
      [{ ...READY, state: 'confirmation-required' }, { ...READY, canRequestInstall: false }, STOPPED] as const
    ).map(status => {
      receiveAppUpdateStatus(status);
      return $('[data-install-apk-update]')!.textContent;
    });
    assert.deepEqual(labels, ['Confirm installation', 'Allow Android updates', 'Try installing again']);
    assert.match(lines()[1]!, /^Android stopped this update/);
    // This status does not say that a browser can install, so no download is offered yet.
    assert.equal($('[data-apk-download-fallback]'), null);

    const { location } = globalThis;
    // `nativeAppUpdateDownloadLink` returns an empty string unless the page is on https, so the
    // location is swapped before the download can show up.
    const onHttps = { protocol: 'https:', origin: 'https://pos.example' };
    Object.defineProperty(globalThis, 'location', { value: onHttps, configurable: true, writable: true });
    try {
      receiveAppUpdateStatus({ ...STOPPED, browserInstallAvailable: true });
      assert.equal($('[data-apk-download-fallback]')!.textContent, 'Open official APK download');
      // 'beta' is not among the known channels and gets no link, even on https.
      const links = ['legacy', 'beta'].map(channel => nativeAppUpdateDownloadLink({ channel }));
      assert.deepEqual(links, ['https://pos.example/mobile-apk/legacy/latest.apk', '']);
    } finally {
      // Put back in `finally`, so that a failed assertion does not leave the later tests on the
      // https address.
      Object.defineProperty(globalThis, 'location', { value: location, configurable: true, writable: true });
    }
  });

  test('the settings tell how it stands, and switch automatic updates', async () => {
    $('#extras')!.innerHTML = '<div id="pos-app-update-details"></div>';
    // One case for each way through `stageText`: the table, the error fallback, the bare word, and
    // the progress, where 1000 of 4000 bytes makes 25%.
    const stages: [status: AppUpdateStatus, text: string][] = [
      [{ state: 'up-to-date' }, 'App is up to date'],
      [{ state: 'error', lastError: 'No route' }, 'Update check will retry automatically'],
      [{ state: 'paused' }, 'paused'],
      [{ state: 'downloading', bytes: 4000, downloadedBytes: 1000 }, 'Downloading 25%'],
    ];
    for (const [status, text] of stages) {
      receiveAppUpdateStatus(status);
      assert.equal($('#extras [role=status]')!.textContent, text);
    }
    // Without `configureAppUpdates` the switch can't take hold, so the box that is checked by hand
    // below must end up unchecked again.
    connectApp({ configureAppUpdates: undefined });
    const box = $<HTMLInputElement>('#extras input')!;
    box.checked = true;
    await onAutomaticUpdatesSwitch({ target: box } as unknown as Event);
    assert.equal(box.checked, false);
    // The last status is still stored; the missing support alone brings the hint to install.
    nativeAppUpdate.supported = false;
    renderNativeAppUpdateStatus();
    assert.match(lines($('#extras'))[0]!, /^Install the updater-enabled APK once/);
  });

  test('a register that has lost its main one shows its repair', () => {
    $('#extras')!.innerHTML = '<div data-zazavevo-app-update></div>';
    // Two operations that are not sent yet make the panel say that it waits for transactions.
    state.offlineMode.status = { pendingOperations: 2 };
    receiveAppUpdateStatus(STOPPED);
    // The `s` flag lets the dots run across line breaks, so the pattern checks the order of the
    // three texts and not their layout.
    assert.match(
      $('#extras')!.textContent!,
      /Verified update ready · 2\.0\.0.*Waiting for transactions.*Android stopped/s,
    );
    receiveAppUpdateStatus({ ...READY, ready: false });
    assert.equal($('#extras')!.textContent, '');
  });

  test('a download of unknown size counts what came', () => {
    // 3.5 × 1,048,576 bytes are 3.5 MB; 250 of 200 bytes would be 125% and stops at 100; -5 is
    // raised to 0 before it is divided.
    const cases: [AppUpdateStatus, string][] = [
      [{ bytes: 0, downloadedBytes: 3.5 * 1_048_576 }, 'Downloading 3.5 MB…'],
      [{ bytes: 200, downloadedBytes: 250 }, 'Downloading 100%'],
      [{ downloadedBytes: -5 }, 'Downloading 0.0 MB…'],
    ];
    for (const [status, text] of cases) assert.equal(nativeAppUpdateDownloadProgress(status), text);
  });
});
