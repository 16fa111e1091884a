/*
 * Checks that the scope of a ticket's products comes out in one spelling, whatever form its fields
 * have in the shared cart state.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, test } from 'node:test';
import { emptyCartMeta, state } from '../../shell/state';
import { posMenuAccessScope } from './register-view-utilities';

describe('what decides which products a ticket may have', () => {
  afterEach(() => {
    state.cartMeta = emptyCartMeta();
  });

  test('is its channel, sales type and member, however they are written', () => {
    // The text '3' becomes the number 3, while '0' and 'x' both become null, since 0 and NaN are
    // falsy.
    const cases: [meta: object | undefined, scope: string][] = [
      [undefined, '["dine_in",null,null]'],
      [{ channel: 'pickup', sales_type_id: '3', member_id: '0' }, '["pickup",3,null]'],
      [{ channel: '', sales_type_id: 'x', member_id: '41' }, '["dine_in",null,41]'],
    ];
    for (const [meta, scope] of cases) {
      state.cartMeta = meta as never;
      assert.equal(posMenuAccessScope(), scope);
    }
  });
});
