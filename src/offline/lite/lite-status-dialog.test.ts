/*
 * Checks when the status screen and its badge appear, what they say, and what survives a repaint.
 * The tests write the outcome of a check straight into page.zazavevoPresence and call
 * paintZazaVevoStatus, so no request is made.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { $, $$ } from '../../shell/dom';
import { page, state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import * as offline from '../index';
import { zazavevoLog } from './lite-presence';
import { paintZazaVevoStatus } from './lite-status-dialog';

describe('the screen of a register that waits for its cashier', () => {
  usePage();
  useOfflineDevice();

  // The binding has to match person 3 at outlet 7, or the register would stay blocked even with
  // ready true.
  const verified = (ready: boolean) =>
    Object.assign(page.zazavevoPresence, {
      binding: '3:7',
      checkedAt: Date.now(),
      status: { ready },
      serverReached: true,
    });
  const pressEscape = () =>
    $('#zazavevo-status')!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', cancelable: true }));

  beforeEach(() => {
    connectDoubles({ offline, bridge: { renderZazaVevoAppUpdate: () => undefined } });
    state.boot!.pos_role_policy = { zazavevo_dependency: true };
    document.body.innerHTML = '<div id="toast-stack"></div>';
  });

  test('lies over everything until somebody vouches; the badge then leads back to it', () => {
    verified(false);
    paintZazaVevoStatus();
    const dialog = $('#zazavevo-status')!;
    // Signed in and server reached are the two that pass; no neighbour and no cashier is there for
    // the others.
    assert.match(
      dialog.textContent!,
      /Waiting for local setup.*2 \/ 4 checks passed.*Starting session and LAN checks…/s,
    );
    assert.ok($('[data-zazavevo-close]')!.hidden && !$('#zazavevo-connection') && $('#toast-stack', dialog));
    pressEscape();
    // Escape must not open a locked register.
    assert.ok($('#zazavevo-status'));

    verified(true);
    paintZazaVevoStatus();
    // The notices were moved into the dialog, so they have to be back in the page, and only once,
    // when it goes.
    assert.deepEqual([$('#zazavevo-status'), $$('#toast-stack').length], [null, 1]);
    $('#zazavevo-connection')!.click();
    assert.match($('#zazavevo-status')!.textContent!, /Cashier connection verified.*4 \/ 4 checks passed/s);
    pressEscape();
    assert.ok(!$('#zazavevo-status') && $('#zazavevo-connection'));
  });

  test('leaves focus and buttons alone when the next check is told', () => {
    verified(false);
    paintZazaVevoStatus();
    const button = $<HTMLButtonElement>('[data-zazavevo-check]')!;
    button.focus();
    zazavevoLog('One more check');
    paintZazaVevoStatus();
    // Only parts whose markup changed are drawn, so the button is the same element and keeps the
    // focus.
    assert.equal(document.activeElement, button);
    assert.match($('[data-part="log"] li')!.textContent!, /One more check/);
  });

  test('is gone where no outlet is chosen', () => {
    verified(false);
    paintZazaVevoStatus();
    // The register is still blocked by its role; without an outlet there is nothing to wait for.
    state.storeId = null;
    paintZazaVevoStatus();
    assert.ok(!$('#zazavevo-status') && !$('#zazavevo-connection'));
  });
});
