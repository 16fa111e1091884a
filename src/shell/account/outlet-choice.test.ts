/*
 * Drives outlet changes on a drawn main page, through the switcher in the top bar, the chooser
 * after sign-in and the removal of a deleted outlet. The service is replaced by canned answers
 * whose requests are recorded, so a test can check both what was sent and what the page shows.
 * Many tests start a change without awaiting it, act while the answer is pending, and only then
 * let it finish. Each test begins in outlet 7 with 8 as the alternative, and the shared state is
 * put back afterwards.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, refused, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import * as ticketDrafts from '../../register/ticket/drafts/pos-ticket-drafts';
import { draw, html } from '../../shared/page/html';
import { closeModal, isSheetTyped, modal } from '../dialogs/dialogs';
import { $ } from '../dom';
import { showApp } from '../navigation/app-shell';
import { state } from '../state';
import { changeActiveStore, leaveDeletedOutlet, openOutletSelector } from './outlet-choice';

describe('choosing an outlet', () => {
  usePage(MAIN_PAGE);
  const switcher = () => $<HTMLSelectElement>('#store-switcher')!;

  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
    // The first store is given no id here; the tests count on it being 7.
    state.boot = sessionOf({ stores: [{ name: 'Menteng' }, { id: 8, name: 'Kemang', brand_name: 'Kopi' }] });
    state.storeId = 7;
    showApp();
  });
  afterEach(() => {
    state.offlineMode.status = null;
    state.outletSelectionRequired = false;
    // The chooser is a locked dialog that a plain closeModal leaves open, so it has to be forced
    // away before the next test.
    closeModal(true);
  });

  // Sets the value first, as a browser does before its change event; the promise settles once the
  // queued change is through.
  async function switchTo(id: number): Promise<void> {
    switcher().value = String(id);
    await changeActiveStore({ target: switcher() } as unknown as Event);
  }

  test('the switcher always names the outlet in which the page works', async t => {
    state.offlineMode.status = { pendingOperations: 1 };
    const sent = answerRequests(t as TestContext, { 'POST /auth/select-outlet': refused(403, 'NO', 'Not yours.') });
    await switchTo(8);
    assert.deepEqual([switcher().value, sent.length], ['7', 0]);
    state.offlineMode.status = null;
    // A draft that can't be saved stops the change as well, before any request and without a toast
    // of its own.
    connectAllBut({ ticket: { saveCurrentTicketDraft: () => false } });
    await switchTo(8);
    assert.deepEqual([switcher().value, sent.length], ['7', 0]);
    connectAllBut({});
    await switchTo(8);
    // The 403 is a clear refusal, so the session isn't asked which outlet it holds: one request in
    // all.
    assert.deepEqual([switcher().value, sent.length], ['7', 1]);
    assert.deepEqual(toasts(), ['Synchronize all offline operations before switching outlets.', 'Not yours.']);

    // The new outlet is active already when this fails.
    const connectOrderPush = () => {
      throw new Error('No stream.');
    };
    connectAllBut({ orders: { connectOrderPush } });
    answerRequests(t as TestContext, { 'POST /auth/select-outlet': null });
    await switchTo(8);
    // By the time of the error workIn has put 8 into the state, so resetting the switcher writes 8
    // and not 7.
    assert.deepEqual([switcher().value, state.storeId, toasts().at(-1)], ['8', 8, 'No stream.']);
  });

  test('another outlet begins without what was chosen in the one before', async t => {
    answerRequests(t as TestContext, { 'POST /auth/select-outlet': null });
    const { cache } = state;
    Object.assign(state, { cart: [{}], editingOrderId: 5, catalogFilters: { items: {} } });
    connectAllBut({ ticket: { saveCurrentTicketDraft: () => true } });
    const switched = switchTo(8);
    // Opened while the request is still pending, so it belongs to outlet 7; workIn has to close it
    // once 8 is active.
    modal({ title: 'An item of Menteng', body: html`` });
    await switched;
    assert.equal($('#modal-root')!.textContent, '', 'it would be saved in Kemang');
    assert.deepEqual([state.cart, state.editingOrderId, state.catalogFilters], [[], null, {}]);
    // Compares identity: the change has to bring a new cache object, not the old one emptied.
    assert.notEqual(state.cache, cache);
    assert.equal(state.boot!.session.selected_store_id, 8);
  });

  test('a sheet that was typed while the outlet was changed keeps the page of the new one away no longer', async t => {
    answerRequests(t as TestContext, { 'POST /auth/select-outlet': null });
    const switched = switchTo(8);
    draw($('#main-content')!, html`<form data-sheet-address="#classic/receipts"></form>`);
    // A minimal tracker of typed forms: the sheet counts as typed until unwatch removes it from
    // the set, which the change of outlet has to bring about.
    const typed = new Set<Element>([$('#main-content form')!]);
    globalThis.NalvoModalExit = {
      dismiss() {},
      hasChanges: host => typed.has(host),
      unwatch: host => void typed.delete(host),
    } as typeof globalThis.NalvoModalExit;
    assert.ok(isSheetTyped());
    await switched;
    assert.ok(!isSheetTyped(), 'what belongs to Menteng would stand under the name of Kemang');
    globalThis.NalvoModalExit = undefined;
  });

  test('a deleted outlet is left for another one', async t => {
    const sent = answerRequests(t as TestContext, { 'POST /auth/select-outlet': null });
    leaveDeletedOutlet(7);
    // leaveDeletedOutlet doesn't wait for its request, so the test gives it a turn to be answered.
    await new Promise(setImmediate);
    assert.deepEqual([[...switcher().options].map(({ value }) => value), state.storeId, sent.length], [['8'], 8, 1]);
    // No store is left now, so the page works in none and there is nothing to select at the
    // service.
    leaveDeletedOutlet(8);
    assert.deepEqual([state.storeId, state.boot!.session.selected_store_id], [null, null]);
  });

  test('the last of two quick choices counts, and what was tapped meanwhile is kept', async t => {
    globalThis.NalvoTicketDrafts = ticketDrafts;
    const inOrder: (() => void)[] = [];
    const sent = answerRequests(t as TestContext, {
      'POST /auth/select-outlet': () => new Promise(done => inOrder.push(() => done(null))),
    });
    state.boot!.stores.push({ ...state.boot!.stores[0]!, id: 9 });
    // Draws the switcher again, as it could not take the value 9 without an option for it.
    showApp();
    state.cart = [{ name: 'Kopi', quantity: 1, unitPrice: 1 }];
    const switched = [switchTo(8), switchTo(9)];
    await new Promise(setImmediate);
    // The draft saved at the start of the change holds only Kopi. Teh comes while the service is
    // busy, so it survives only because the ticket is saved once more on leaving outlet 7.
    state.cart.push({ name: 'Teh', quantity: 1, unitPrice: 1 });
    // Answers the newest request first. Were both sent at once, 8 would be answered last and win;
    // as changes queue up, the request for 9 goes out only after 8 is done, and each turn lets the
    // next one arrive.
    while (inOrder.length) {
      inOrder.pop()!();
      await new Promise(setImmediate);
    }
    await Promise.all(switched);
    assert.deepEqual([state.storeId, switcher().value], [9, '9']);
    const chosen = sent.filter(({ request }) => request === 'POST /auth/select-outlet');
    assert.deepEqual(chosen.at(-1)!.body, { store_id: 9 });
    // The key ends in the user and the outlet, so this reads what was kept for outlet 7.
    const [draft] = ticketDrafts.read(localStorage, `nalvo.ticket-drafts.v1.${state.boot!.user.id}.7`);
    assert.deepEqual(
      draft!.cart.map(({ name }) => name),
      ['Kopi', 'Teh'],
    );
    globalThis.NalvoTicketDrafts = undefined;
  });

  test('an outlet is entered as slowly as the sign-in before it', async t => {
    const { mock } = t as TestContext;
    mock.timers.enable({ apis: ['setTimeout'] });
    // The answer takes 12 seconds, so a time limit shorter than that would give up on the change.
    const slowly = () => new Promise<null>(done => setTimeout(() => done(null), 12_000));
    answerRequests(t as TestContext, { 'POST /auth/select-outlet': slowly });
    const switched = switchTo(8);
    for (let seconds = 0; seconds < 13; seconds++) {
      // Only setTimeout is mocked, so setImmediate still gives pending promises a real turn before
      // the clock moves on by a second.
      await new Promise(setImmediate);
      mock.timers.tick(1000);
    }
    await switched;
    assert.deepEqual([state.storeId, switcher().value], [8, '8']);
  });

  test('an outlet that was entered without an answer is the one in which the page works', async t => {
    const selected = (selected_store_id: number) => ({ session: { selected_store_id } });
    const unheard = { 'POST /auth/select-outlet': refused(504, 'GATEWAY', 'No answer.') };
    // A 504 leaves open whether the change went through, so the session is asked. If it still
    // holds 7, the change has failed and is reported; if it holds 8, the change counts and no
    // toast follows, which is why one toast remains at the end.
    for (const [stored, shown] of [
      [7, 7],
      [8, 8],
    ] as const) {
      answerRequests(t as TestContext, { ...unheard, 'GET /api/bootstrap': selected(stored) });
      await switchTo(8);
      assert.deepEqual([state.storeId, switcher().value], [shown, String(shown)]);
    }
    assert.deepEqual(toasts(), ['No answer.']);
  });

  test('the chooser stays until an outlet is chosen', async t => {
    const sent = answerRequests(t as TestContext, { 'POST /auth/select-outlet': refused(503, 'BUSY', 'Later.') });
    let goesOn = 0;
    openOutletSelector(async () => void goesOn++);
    // Without force, the locked chooser ignores this.
    closeModal();
    const choice = $<HTMLButtonElement>('[data-login-outlet="8"]')!;
    // Kemang has no address or city, so its card falls back to the brand name of the company, not
    // to that of the store.
    assert.match(choice.textContent!.replace(/\s+/g, ' '), /Kemang Kopi Senja Continue →/);
    choice.click();
    // Nor can another one be chosen before this is answered.
    $('[data-login-outlet="7"]')!.click();
    assert.ok(choice.disabled);
    await new Promise(setImmediate);
    // After a failure the cards can be pressed again, and what follows the choice has not run.
    assert.deepEqual([choice.disabled, toasts(), goesOn], [false, ['Later.'], 0]);
    answerRequests(t as TestContext, { 'POST /auth/select-outlet': null });
    choice.click();
    await new Promise(setImmediate);
    assert.deepEqual([$('#modal-root')!.textContent, state.storeId, goesOn], ['', 8, 1]);
    // This list belongs to the first set of answers, so it shows that the press on outlet 7 sent
    // nothing.
    assert.deepEqual(sent, [{ request: 'POST /auth/select-outlet', body: { store_id: 8 } }]);

    answerRequests(t as TestContext, { 'POST /auth/select-outlet': refused(401, 'POS_ACCOUNT_IN_USE') });
    openOutletSelector(async () => undefined);
    $('[data-login-outlet="8"]')!.click();
    await new Promise(setImmediate);
    // An account in use elsewhere brings a question; cancelling it leads back to the sign-in
    // screen.
    $('[data-account-cancel]')!.click();
    assert.deepEqual([$('#modal-root')!.textContent, $('#auth-screen')!.hidden], ['', false]);

    // An operator works for several companies, so the card puts the brand before the outlet's
    // name.
    state.boot!.user.role = 'admin_it_provider';
    openOutletSelector(async () => undefined);
    assert.match($('[data-login-outlet="8"]')!.textContent!, /Kopi · Kemang/);
  });
});
