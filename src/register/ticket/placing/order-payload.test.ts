/*
 * Places one pickup ticket in the shared state and compares what cartOrderPayload makes of it,
 * down to the exact text of its lines.
 */
import assert from 'node:assert/strict';
import { afterEach, test } from 'node:test';
import { emptyCartMeta, state } from '../../../shell/state';
import { cartOrderPayload } from './order-payload';

// The state is one object for the whole module, so what a test leaves in it would reach the next.
afterEach(() => {
  state.cart.length = 0;
  Object.assign(state, { cartMeta: emptyCartMeta(), storeId: null });
});

test('a ticket becomes an order whose text is always the same', () => {
  state.storeId = 7;
  const localPlacement = { clientId: 'c', capturedAt: 1, key: 'k' };
  const pickup = { channel: 'pickup', pickup_code: ' 42 ', notes: 'Cepat', table_id: '11', guest_count: 0 } as const;
  state.cartMeta = { ...emptyCartMeta(), ...pickup, localPlacement };
  state.cart.push({ item_id: 1, name: 'Kopi', quantity: 2, unitPrice: 5, variant_id: 3, kitchen_hold: true });
  const payload = cartOrderPayload();
  const { notes, table_id, member_id, guests, lines } = payload;
  // The code loses its blanks and comes before the note. Table 11 turns into null because only
  // dine_in keeps a table.
  assert.deepEqual([notes, table_id, member_id], ['Pickup code: 42\nCepat', null, null]);
  assert.deepEqual(guests, [{ client_id: '0', name: 'Guest 1', seat_number: 1 }]);
  // Compared as text, since deepEqual would overlook a changed order of keys.
  assert.deepEqual(
    JSON.stringify(lines),
    '[{"combo_id":null,"item_id":1,"custom_item":null,"variant_ids":[3],"quantity":2,"combo_selections":[],"is_gift":false,"is_takeaway":false,"kitchen_hold":true,"guest_id":"0"}]',
  );
  assert.ok(!('localPlacement' in payload));
  assert.equal(JSON.stringify(cartOrderPayload()), JSON.stringify(payload));
});
