/*
 * Ends a session with signInAgain and checks what the sign-in screen then holds, refuses and
 * focuses. Each test starts in the open app with outlet 7 and a fresh page.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { drawMainPage, MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { html } from '../../shared/page/html';
import { modal } from '../dialogs/dialogs';
import { $ } from '../dom';
import { lockPos } from '../lock/pos-lock';
import { showApp } from '../navigation/app-shell';
import { onShortcut } from '../navigation/keyboard-shortcuts';
import { route } from '../navigation/router';
import { page, state } from '../state';
import { showAuth } from './auth-screen';
import { signInAgain } from './session-renewal';

describe('the sign-in screen after the service ended a session', () => {
  usePage(MAIN_PAGE);
  let drawn: number;

  beforeEach(() => {
    drawn = 0;
    // Counts how often the dashboard is drawn, to show that routing draws nothing behind the
    // sign-in screen.
    connectAllBut({ reports: { renderDashboard: async () => void drawn++ } });
    drawMainPage();
    // The address starts without a hash, so an empty one at the end proves that no shortcut has
    // led anywhere.
    history.replaceState(null, '', '/app');
    Object.assign(state, { boot: sessionOf({ user: { has_pos_pin: true } }), storeId: 7, route: 'dashboard' });
    showApp();
  });

  test('leaves nothing of that session to the next person', () => {
    $('#main-content')!.textContent = 'Sari, Menteng';
    state.outletSelectionRequired = true;
    page.unprintedDishes.add('7:Klepon');
    // A locked dialog must go as well: it belongs to the session that has ended.
    modal({ title: 'Choose', body: html`<p>Outlets</p>`, locked: true });
    signInAgain();
    assert.deepEqual([$('#modal-root')!.childElementCount, state.outletSelectionRequired], [0, false]);
    assert.deepEqual([$('#main-content')!.textContent, page.unprintedDishes.size], ['', 0]);
  });

  test('is neither locked nor left for a screen', async () => {
    signInAgain();
    lockPos();
    addEventListener('keydown', onShortcut, { once: true });
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'n', bubbles: true }));
    await route();
    assert.deepEqual([!!$('#pos-lock-screen'), location.hash, drawn], [false, '', 0]);
  });

  test('typing goes on in the form that a press has opened', () => {
    const focused = () => (document.activeElement as HTMLInputElement).name;
    // The login form came up by itself here, so nothing takes the focus, and the body, which has
    // no name, keeps it.
    signInAgain();
    assert.equal(focused(), undefined);
    showAuth('otp');
    assert.equal(focused(), 'otp');
    // Login is focused this time because the focus was in the otp form when the switch began.
    // showForm notes that before it hides the old form.
    showAuth('login');
    assert.equal(focused(), 'email');
  });
});
