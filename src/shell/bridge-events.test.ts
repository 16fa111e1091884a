/*
 * Sends events of the app straight into the dispatcher, with doubles for the subsystems, and looks
 * at what they leave behind in state, storage, notices and `calls`. `scope` and `calls` are shared
 * and emptied before each test. The double reads `scope` when it is asked, so a test can change it
 * between two events.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../tools/testing/doubles';
import { toasts } from '../../tools/testing/main-page';
import { usePage } from '../../tools/testing/page-globals';
import { dispatchBridgeEvent } from './bridge-events';
import { page, state } from './state';

describe('news of the app', () => {
  usePage('<div id="toast-stack"></div>');
  let scope: string;
  const calls: string[] = [];
  beforeEach(() => {
    calls.length = 0;
    scope = '';
    connectAllBut({
      bridge: { idleUiUpdateScope: () => scope },
      registerCatalog: { checkNativeImageManifest: async force => void calls.push(`pictures ${force}`) },
      devices: { showNearbyRegisters: () => calls.push('settings') },
      offline: { handleOfflineModeStatus: () => Promise.reject(new Error('Unreadable.')) },
    });
    state.storeId = 7;
  });
  after(() => {
    Object.assign(state, { storeId: null, posPeers: null, route: 'dashboard', posView: 'sale' });
    state.cashierSettingsTab = 'behavior';
    state.offlineMode.lastError = '';
  });

  const tell = (type: string, payload: object = {}) =>
    dispatchBridgeEvent(new CustomEvent('pos-bridge', { detail: { type, payload } }));

  test('of newer pages is told where they wait for the next start', () => {
    const downloaded = { result: 'downloaded', version: 'ui-2', reloadSupported: true };
    tell('ui-update-ready', { ...downloaded, result: 'up-to-date' });
    // Each object inherits a `toString`. The dispatcher must look at the table's own entries, or
    // this type would call the inherited one.
    tell('toString');
    // With a scope and `reloadSupported` the register restarts by itself, so nothing is said.
    // Below, the same scope without that support does lead to a notice.
    scope = '1:7';
    tell('ui-update-ready', downloaded);
    assert.deepEqual(toasts(), []);
    tell('ui-update-ready', { ...downloaded, reloadSupported: false });
    assert.match(toasts().join(), /^UI update ui-2 downloaded securely\./);
  });

  test('of lost pictures has all of them fetched again', () => {
    // The key ends in the store id set before each test. Both the stored and the remembered
    // revision have to go.
    localStorage.setItem('nalvo.pos-image-manifest.7', '5');
    page.nativeImageManifestRevision = '5';
    tell('image-cache-cleared');
    const kept = [localStorage.getItem('nalvo.pos-image-manifest.7'), page.nativeImageManifestRevision];
    assert.deepEqual([kept, calls], [[null, ''], ['pictures true']]);
  });

  test('of nearby registers is drawn only where it is looked at', () => {
    // Comes while the list of registers isn't open: the state takes it, but nothing is drawn. That
    // is why `calls` holds one entry after two events.
    tell('pos-peer-status', { peers: [] });
    Object.assign(state, { route: 'pos', posView: 'settings', cashierSettingsTab: 'peers' });
    tell('pos-peer-status', { peers: [], running: true });
    assert.deepEqual([state.posPeers, calls], [{ peers: [], running: true }, ['settings']]);
  });

  test('that cannot be handled is noted, not shown', async () => {
    tell('offline-mode-status', {});
    // The rejection is handled after `tell` has returned; one turn of the event loop lets that
    // happen.
    await new Promise(setImmediate);
    assert.equal(state.offlineMode.lastError, 'Unreadable.');
  });
});
