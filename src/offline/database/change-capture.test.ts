/*
 * Follows a capture through its life: the path picks the sections, their JSON texts are compared
 * with the later data, and a rollback refills the original objects. A capture has to be taken
 * before the data changes, since it is the only record of the earlier state.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { PosData } from '../../shared/records';
import { captureChange, changesSince, rollbackChange } from './change-capture';

describe('what a change may touch', () => {
  test('follows from its path', () => {
    const cases = {
      '/api/orders/-3/payments': ['data.orders', 'data.members'],
      '/api/receipt-profile': ['views.receiptProfile', 'data.cashierProfile'],
      '/api/pos/combos/3/availability': ['data.combos'],
      '/api/resources/toppings/3': ['data.toppings'],
      '/api/pos/bookkeeping': ['views.bookkeeping'],
      '/api/orders': [],
    };
    for (const [path, sections] of Object.entries(cases))
      assert.deepEqual([...captureChange({} as PosData, 'POST', path).keys()], sections, path);
  });

  test('is told by what became of it', () => {
    const data = { orders: [{ id: 12, total: 1 }, { id: 5 }, { id: 6 }] } as unknown as PosData;
    const capture = captureChange(data, 'POST', '/api/orders/12/payments');
    assert.deepEqual(changesSince(capture, data), []);
    // The row is changed in place, so only the text taken at capture can show it. Row 6 stays as
    // it was and must not be reported.
    Object.assign(data.orders[0]!, { total: 2 });
    data.orders.splice(1, 1, { id: -8 } as never);
    // There was no member list at capture, so the section is compared and reported whole, under
    // "$".
    data.members = [{ id: 1 }] as never;
    assert.deepEqual(changesSince(capture, data), [
      { section: 'data.orders', key: '12', value: { id: 12, total: 2 } },
      { section: 'data.orders', key: '-8', value: { id: -8 } },
      { section: 'data.orders', key: '5', value: null },
      { section: 'data.members', key: '$', value: [{ id: 1 }] },
    ]);
  });

  test('is put back into the same lists and records', () => {
    const [bill, other] = [{ id: 12, lines: [1] }, { id: 5 }];
    const orders = [bill, other];
    const data = { orders, cashierProfile: { name: 'Bar' } } as unknown as PosData;
    const captures = ['/api/orders/12/lines', '/api/cashier-profile'].map(path => captureChange(data, 'POST', path));
    Object.assign(bill, { lines: [1, 2], paid: true });
    // The new list drops bill 5, which the rollback can still restore because the capture holds
    // the record itself.
    data.orders = [{ id: -8 }, bill] as never;
    Object.assign(data.cashierProfile, { name: 'Dapur' });
    for (const capture of captures) rollbackChange(capture, data);
    assert.deepEqual(data, { orders: [{ id: 12, lines: [1] }, { id: 5 }], cashierProfile: { name: 'Bar' } });
    // Equal contents are not enough: whoever holds the old list or a bill must see the restored
    // data too.
    assert.ok((data.orders as unknown) === orders && orders[0] === bill && orders[1] === other);
  });
});
