import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sessionOf } from '../../tools/testing/session';
import { noteContext } from './late-replies';
import { emptyCartMeta, state } from './state';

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
    state.boot = sessionOf();
    assert.equal(stillHere(), true, 'the same user, read again');
    change();
    assert.equal(stillHere(), false, name);
  }
});

test('each ticket starts with a header of its own', () => {
  emptyCartMeta().delivery.address = 'Jl. Cikini 5';
  assert.equal(emptyCartMeta().delivery.address, '');
});
