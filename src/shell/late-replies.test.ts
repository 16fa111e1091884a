/*
 * Takes a question from one of the note functions, changes one thing it depends on, and checks
 * that the answer turns from true to false. The questions compare with the shared `state`, `page`
 * and address at the moment they are asked, so a test sets these up first, takes its note, and
 * then makes the change.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../tools/testing/page-globals';
import { sessionOf } from '../../tools/testing/session';
import { noteContext, notePage, noteScreen, noteView } from './late-replies';
import { emptyCartMeta, page, state } from './state';

usePage();

test('a reply is late once the outlet, the user or the cache generation changed', () => {
  const changes: Record<string, () => void> = {
    outlet: () => (state.storeId = 8),
    user: () => (state.boot = sessionOf({ user: { id: 4 } })),
    'signed out': () => (state.boot = null),
    generation: () => (state.cache = {}),
  };
  for (const [name, change] of Object.entries(changes)) {
    Object.assign(state, { boot: sessionOf(), storeId: 7 });
    const stillHere = noteContext();
    // The session is another object now but has the same user id, and the id is what `noteOwner`
    // compares.
    state.boot = sessionOf();
    assert.equal(stillHere(), true, 'the same user, read again');
    change();
    assert.equal(stillHere(), false, name);
  }
});

test('a view is wanted while others work, until somebody goes on, opens it anew, or the network goes', () => {
  Object.assign(state, { boot: sessionOf(), storeId: 7 });
  // One signal serves all rounds and can't be un-aborted, so the round that aborts it has to come
  // last.
  const visit = new AbortController();
  const changes: [name: string, change: () => void][] = [
    ['view', () => (state.posView = 'orders')],
    ['route', () => (state.route = 'reports')],
    ['network', () => (state.offlineMode.active = true)],
    ['visit', () => visit.abort()],
  ];
  for (const [name, change] of changes) {
    Object.assign(state, { route: 'pos', posView: 'sale' });
    state.offlineMode.active = false;
    const isWanted = noteView(visit.signal);
    // A new cache generation would end `noteContext`, but `noteView` doesn't look at it.
    state.cache = {};
    assert.equal(isWanted(), true);
    change();
    assert.equal(isWanted(), false, name);
  }
  Object.assign(state, { route: 'dashboard', posView: 'sale' });
});

test('what opens late over a screen stays away as soon as the address has changed, which the view follows later', () => {
  Object.assign(state, { boot: sessionOf(), storeId: 7, route: 'pos', posView: 'tables' });
  location.hash = '#pos/catalog';
  const stillHere = noteScreen();
  state.posView = 'catalog';
  assert.equal(stillHere(), true, 'its own view has come');
  location.hash = '#pos/tables';
  assert.equal(stillHere(), false);
  Object.assign(state, { route: 'dashboard', posView: 'sale' });
});

test('a page of the office appears as it was read last, and not once somebody has gone on', () => {
  Object.assign(state, { boot: sessionOf(), storeId: 7 });
  // The notes are taken from left to right. With the counter at 0 they get 1 and 2, and 1 is no
  // longer the newest.
  const [older, newer] = [notePage(), notePage()];
  assert.deepEqual([older(), newer()], [false, true]);
  page.routeRequest += 1;
  assert.equal(newer(), false);
  // Noted after the count went up, so the sign-out alone can turn this one false.
  const last = notePage();
  state.boot = null;
  assert.equal(last(), false, 'signed out');
});

test('each ticket starts with a header of its own', () => {
  emptyCartMeta().delivery.address = 'Jl. Cikini 5';
  assert.equal(emptyCartMeta().delivery.address, '');
});
