/*
 * Checks that permissions are denied unless the session grants them, and that the report link
 * follows the same grants. Each test puts a session into the shared state, which is emptied
 * afterwards.
 */
import assert from 'node:assert/strict';
import { afterEach, test } from 'node:test';
import { sessionOf } from '../../tools/testing/session';
import { reportSidebarDestination } from './navigation/report-sidebar';
import { can, posCanEditPrices, posDirectEdit } from './permissions';
import { state } from './state';

afterEach(() => {
  state.boot = null;
});

test('only what the session grants is allowed', () => {
  assert.equal(can('orders'), false, 'signed out');
  // Read is refused while create is granted, which shows that one action never implies another.
  const permissions = { orders: { read: false, create: true }, pos: { read: true }, settings: { update: true } };
  state.boot = sessionOf({ permissions });
  assert.equal(can('orders'), false);
  assert.equal(can('orders', 'create'), true);
  assert.equal(can('members'), false);
  // Passes through pos read plus orders create; item_prices isn't granted at all.
  assert.equal(posCanEditPrices(), true);
  assert.equal(posDirectEdit('settings'), true);
  state.boot = sessionOf({ permissions, user: { role: 'staff' } });
  assert.equal(posDirectEdit('settings'), false, 'staff need a PIN whatever the map says');
});

test('the report link leads to the first report that is allowed', () => {
  state.boot = sessionOf({ permissions: { finance: { read: true } } });
  assert.equal(reportSidebarDestination()?.route, 'pnl');
  state.boot = sessionOf();
  assert.equal(reportSidebarDestination(), undefined);
});
