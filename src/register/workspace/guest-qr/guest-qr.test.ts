/*
 * Drives the guest QR dialog through a test page with scripted server replies. The first test
 * follows one code from a refused request through a successful one to its revocation, and the
 * second opens the dialog with the feature switched off. Both work on the shared `state` and the
 * same two page roots, so these are rebuilt before each test and `state` is emptied at the end.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { answerRequests, refused, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { registerData } from '../../../../tools/testing/register-data';
import { sessionOf } from '../../../../tools/testing/session';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { openTemporaryGuestQrGenerator } from './guest-qr-generator';

/**
 * Submitting and clicking give no promise to wait for, so a 5 ms timer lets the request and redraw
 * finish before the assertions.
 */
const settle = () => new Promise(done => setTimeout(done, 5));

describe("a guest's ordering code", () => {
  usePage('<div id="toast-stack"></div><div id="modal-root"></div>');
  // Eight entries, two more than the dialog lists, so the first test also covers the cut to six.
  const recent = Array.from({ length: 8 }, () => ({
    cashier_name: 'Sari',
    create_time: 1,
    duration_hours: 1,
    status: 'active',
  }));

  beforeEach(() => {
    connectSubsystems();
    state.boot = sessionOf();
    Object.assign(state, { storeId: 7, route: 'pos' });
    // The first test changes the recent list and the second turns `enabled` off, so neither may
    // inherit the other's register data.
    state.posData = registerData({ guestQrConfig: { enabled: true, recent } });
    for (const id of ['toast-stack', 'modal-root']) $(`#${id}`)!.textContent = '';
  });
  after(() => {
    // The first test puts its own `confirm` on the global object, which would otherwise outlive
    // this suite.
    Reflect.deleteProperty(globalThis, 'confirm');
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard', posData: null });
  });

  test('is issued for as long as the cashier says, and can be revoked', async t => {
    const code = {
      public_id: 'a/b',
      url: 'https://pos.example/menu',
      qr_data_url: 'data:image/png;base64,AA==',
      create_time: 1,
      expires_time: null,
      duration_hours: 0,
      store: { name: 'Menteng' },
    };
    await openTemporaryGuestQrGenerator();
    const hours = $<HTMLSelectElement>('[name="hours"]')!;
    assert.deepEqual([hours.value, hours.options.length, $$('.guest-qr-recent li').length], ['0', 7, 6]);
    const issue = () => $<HTMLFormElement>('#guest-qr-form')!.requestSubmit();
    answerRequests(t, { 'POST /api/temporary-guest-qr': refused(422, 'NO', 'Not now.') });
    issue();
    await settle();
    assert.equal($<HTMLButtonElement>('#issue-guest-qr')!.textContent, 'Generate unique QR');

    // The slash in `a/b` must reach the server as `%2F`; unencoded, the revoke request would not
    // match this route.
    const sent = answerRequests(t, {
      'POST /api/temporary-guest-qr': { data: code },
      'POST /api/temporary-guest-qr/a%2Fb/revoke': { data: {} },
    });
    issue();
    await settle();
    assert.deepEqual(sent[0]!.body, { store_id: 7, duration_hours: 0 });
    assert.match($('.modal')!.textContent!, /Menteng · Never expires.*no automatic expiry/s);
    // The eight earlier entries plus the new code.
    assert.equal(state.posData!.guestQrConfig.recent.length, 9);
    globalThis.confirm = () => true;
    $('#revoke-guest-qr')!.click();
    await settle();
    // Revoking leaves the recent list empty and closes the dialog.
    assert.deepEqual([state.posData!.guestQrConfig.recent, $('.modal')], [[], null]);
    // The successful issue adds no toast, so the refusal is followed directly by the revocation.
    assert.deepEqual(toasts(), ['Not now.', 'Guest QR revoked.']);
  });

  test('is not offered where guests cannot order', async () => {
    state.posData!.guestQrConfig.enabled = false;
    await openTemporaryGuestQrGenerator();
    assert.equal($('.modal'), null);
    assert.match(toasts()[0]!, /^Enable Guest QR/);
  });
});
