/*
 * Checks how the session in `state.boot` and the chosen `state.storeId` together settle the
 * current outlet, its time zone, its type of business and the words used for it. The tests write
 * straight into the shared `state`, so both fields are emptied after each one.
 */
import assert from 'node:assert/strict';
import { afterEach, test } from 'node:test';
import { sessionOf } from '../../tools/testing/session';
import { currentBusinessType, currentStore, currentTimeZone, syncStoreRecord } from './current-outlet';
import { state } from './state';
import { businessTypeOptions, catalogTerms, contextualField, resourceName } from './texts/business-texts';

afterEach(() => {
  Object.assign(state, { boot: null, storeId: null });
});

test('the outlet is found by its number, however the id was kept', () => {
  state.boot = sessionOf();
  // The session keeps the number 7; a strict comparison with this text would find no outlet.
  state.storeId = '7' as unknown as number;
  assert.equal(currentStore()?.name, 'Kopi Senja Menteng');
  assert.equal(currentTimeZone(), 'Asia/Jakarta');
  for (const [typed, counted] of [
    ['Asia/Tokyo', 'Asia/Tokyo'],
    ['Asia/Nowhere', 'Asia/Jakarta'],
  ]) {
    // A zone that does not exist counts as the default one, here Asia/Jakarta.
    state.boot.stores[0]!.timezone = typed!;
    assert.equal(currentTimeZone(), counted);
  }
});

test('a saved outlet updates the session, a new one joins it under the company', () => {
  state.boot = sessionOf({ company: { business_type: 'retail' } });
  const [outlet] = state.boot.stores;
  syncStoreRecord({ ...outlet!, name: 'Kopi Senja Cikini' });
  // The brand and type given here lose to those of the company. The name is already "Kopi Senja
  // Cikini", because the first call changed `outlet` itself.
  syncStoreRecord({ ...outlet!, id: 8, brand_name: 'Other', business_type: 'fnb' });
  assert.deepEqual(
    state.boot.stores.map(({ id, name, brand_name, business_type }) => [id, name, brand_name, business_type]),
    [
      [7, 'Kopi Senja Cikini', undefined, undefined],
      [8, 'Kopi Senja Cikini', 'Kopi Senja', 'retail'],
    ],
  );
});

test('platform staff work for the company of the outlet that they chose', () => {
  const { company: _own, ...boot } = sessionOf();
  state.boot = { ...boot, companies: [{ id: 1, brand_name: 'Kopi Senja', business_type: 'services' }] };
  // Without an outlet no company can be found, which leaves the default "fnb".
  assert.equal(currentBusinessType(), 'fnb');
  state.storeId = 7;
  assert.equal(currentBusinessType(), 'services');
  syncStoreRecord({ ...state.boot.stores[0]!, id: 8 });
  assert.equal(state.boot.stores[1]!.brand_name, 'Kopi Senja');
});

test('restaurants have a menu, other businesses have items', () => {
  // No session is set yet, so the default type decides.
  assert.equal(catalogTerms().catalog, 'Menu');
  Object.assign(state, { boot: sessionOf({ stores: [{ business_type: 'retail' }] }), storeId: 7 });
  assert.equal(resourceName('items'), 'item');
  assert.equal(resourceName('member-levels'), 'loyalty tier');

  const field = ['item_id', 'Menu item', 'select'] as const;
  assert.deepEqual(contextualField('variants', field), ['item_id', 'Item', 'select']);
  assert.deepEqual(contextualField('items', ['name', 'Name']), ['name', 'Item name']);
  // The field passed in must stay untouched, as callers may share it.
  assert.deepEqual(field, ['item_id', 'Menu item', 'select']);
  assert.match(businessTypeOptions('retail'), /&amp; Beverage<\/option><option value="retail" selected>Retail</);
});
