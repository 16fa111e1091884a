/*
 * Opens the identity switcher as it runs right after a sign-in and checks where the address and
 * any open dialog end up. Each case answers the request for contexts with a work address, and
 * mostly with no memberships, so that no choice is needed.
 */
import assert from 'node:assert/strict';
import { before, beforeEach, describe, type TestContext, test } from 'node:test';
import { answerRequests, drawMainPage, MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { html } from '../../shared/page/html';
import { connectSubsystems } from '../connect-subsystems';
import { modal } from '../dialogs/dialogs';
import { $ } from '../dom';
import { state } from '../state';
import { openIdentitySwitcher } from './identity-switcher';

describe('after a sign-in, who is no customer', () => {
  usePage(MAIN_PAGE);
  before(connectSubsystems);
  beforeEach(() => {
    drawMainPage();
    state.boot = sessionOf();
    state.storeId = 7;
  });

  const contexts = (url: string) => ({
    person: { name: 'Sari', email: 'sari@kopi.example' },
    work: { company_name: 'Kopi', role: 'manager', view: 'backoffice', url },
    memberships: [],
  });

  test('goes to the work view, as far as it can be opened here', async t => {
    // Without entry to the register, its orders lead to the back office's orders and its other
    // screens to the dashboard. An address without a hash means the dashboard as well.
    const cases: [url: string, registerEntry: boolean, leadsTo: string][] = [
      ['/app#pos/tables', true, '#pos/tables'],
      ['/app#pos', false, '#dashboard'],
      ['/app#pos/orders', false, '#orders'],
      ['/app', true, '#dashboard'],
    ];
    for (const [url, pos_entry, leadsTo] of cases) {
      // Starts on a screen that is none of the targets, so that each case has to move.
      history.replaceState(null, '', '#reports');
      state.boot!.pos_entry = pos_entry;
      answerRequests(t as TestContext, { 'GET /auth/contexts': contexts(url) });
      await openIdentitySwitcher(true);
      assert.equal(location.hash, leadsTo, url);
    }
  });

  test('stays where they went in the meantime', async t => {
    history.replaceState(null, '', '#dashboard');
    // Moves on while the request is under way, after the starting address has been noted; the two
    // then differ and the person is left alone.
    const goOn = () => {
      history.replaceState(null, '', '#team');
      return contexts('/app#dashboard');
    };
    answerRequests(t as TestContext, { 'GET /auth/contexts': goOn });
    await openIdentitySwitcher(true);
    assert.equal(location.hash, '#team');
  });

  test('is not disturbed at work', async t => {
    history.replaceState(null, '', '#pos');
    state.boot!.pos_entry = true;
    // Stands for a payment begun before the contexts arrive.
    modal({ title: 'Note', body: html`<input>` });
    answerRequests(t as TestContext, { 'GET /auth/contexts': contexts('/app#pos') });
    await openIdentitySwitcher(true);
    assert.ok($('#modal-root input'));
    // Neither the choice of a view nor another screen takes the place of a payment.
    const member = { public_id: 'm', company_name: 'Kopi', level_name: '', points_balance: 0, menu_url: '/m' };
    // Without the dialog, the first answer would change the screen and the second would open the
    // switcher over it.
    for (const found of [contexts('/app#dashboard'), { ...contexts('/app#pos'), memberships: [member] }]) {
      answerRequests(t as TestContext, { 'GET /auth/contexts': found });
      await openIdentitySwitcher(true);
      assert.ok($('#modal-root input'));
    }
  });
});
