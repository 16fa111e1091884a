/*
 * Checks how syncOperation turns a stored change into what the service gets: device ids in path
 * and body replaced, the bill's version chosen, and the device's totals added. The tests share one
 * set of mappings and a helper that wraps a path and body in a queue entry.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { LocalIdMappings, StoredMutation } from '../../shared/records';
import { syncOperation } from './sync-operation';

describe('a queued change for the service', () => {
  const mappings: LocalIdMappings = {
    orders: { '-12': 812, '-13': 813 },
    order_lines: { '-1': 11, '-2': 22 },
    order_versions: { '-12': 9000, 45: 9500 },
    register_shifts: { '-7': 70 },
  };
  const operation = (path: string, body: object = {}, optimistic?: object) =>
    syncOperation(
      {
        mutationId: 'm',
        deviceId: 'd',
        sequence: 4,
        storeId: 7,
        capturedAt: 5,
        request: { method: 'POST', path, body },
        optimistic,
      } as StoredMutation,
      mappings,
    );

  test("names the service's records", () => {
    const paths = {
      '/api/orders/-12/lines': '/api/orders/812/lines',
      '/api/orders/-12/timed-items/-2': '/api/orders/812/timed-items/22',
      '/api/register-shifts/-7': '/api/register-shifts/70',
      '/api/orders/-12?print=1': '/api/orders/812?print=1',
      '/api/orders/45/status': '/api/orders/45/status',
    };
    for (const [path, sent] of Object.entries(paths)) assert.equal(operation(path).path, sent);
    // An id is replaced only in a row directly under lines. The unknown -99 of the body itself and
    // of a topping therefore passes without an error, as do empty and null references.
    const body = {
      id: -99,
      lines: [{ id: -1, order_line_id: 5, toppings: [{ id: -99 }] }],
      moves: { line_ids: [-1, -2, 30], target_order_id: -13 },
      order_id: '',
      register_shift_id: null,
    };
    const before = structuredClone(body);
    assert.deepEqual(operation('/api/orders/45/split', body).body, {
      ...body,
      lines: [{ id: 11, order_line_id: 5, toppings: [{ id: -99 }] }],
      moves: { line_ids: [11, 22, 30], target_order_id: 813 },
    });
    // The entry's own body must stay as it was, since the replacement builds new objects.
    assert.deepEqual(body, before);
  });

  test('waits for the records that it needs', () => {
    for (const [path, body] of [
      ['/api/orders/-99/lines', {}],
      ['/api/orders/45/split', { line_ids: [-99] }],
      ['/api/orders/45/lines', { order_id: 'constructor' }],
    ] as const)
      assert.throws(() => operation(path, body), { code: 'LOCAL_DEPENDENCY_PENDING' }, path);
  });

  test("names the service's version for one that the device made, and leaves one that came from the service", () => {
    // A null operation id marks a version that came from the service, so 9900 stays although 9500
    // is known. Any other value, or none, lets the known version replace 100. Bill 46 has no known
    // version, and a body without a version gets none. The operation id itself is never sent.
    const cases: [path: string, body: object, sent: object][] = [
      ['/api/orders/-12/split', { expected_update_time: 100 }, { expected_update_time: 9000 }],
      [
        '/api/orders/45/table',
        { expected_update_time: 100, expected_offline_operation_id: 'before' },
        { expected_update_time: 9500 },
      ],
      [
        '/api/orders/45/table',
        { expected_update_time: 9900, expected_offline_operation_id: null },
        { expected_update_time: 9900 },
      ],
      ['/api/orders/46/table', { expected_update_time: 100 }, { expected_update_time: 100 }],
      ['/api/orders/45/table', {}, {}],
    ];
    for (const [path, body, sent] of cases) assert.deepEqual(operation(path, body).body, sent);
  });

  test('says what the device came to', () => {
    // Amounts may be strings and come out as numbers; those the order lacks are left out. A combo
    // line drops its item_id, while an absent option_id stays as an undefined member, which the
    // strict comparison sees.
    const line = { id: 1, item_id: 3, combo_id: null, quantity: '2', unit_price: 5, line_total: 10 };
    const order = { id: -12, grand_total: '10', lines: [line, { ...line, combo_id: 8 }] };
    const expected = {
      grand_total: 10,
      lines: [
        { item_id: 3, combo_id: null, option_id: undefined, quantity: 2, unit_price: 5, line_total: 10 },
        { combo_id: 8, option_id: undefined, quantity: 2, unit_price: 5, line_total: 10 },
      ],
    };
    assert.deepEqual(operation('/api/orders/45/split', {}, { data: { source: order } }), {
      operation_id: 'm',
      device_id: 'd',
      sequence: 4,
      store_id: 7,
      captured_at: 5,
      method: 'POST',
      path: '/api/orders/45/split',
      body: {},
      expected,
    });
    // The order is taken from source if there is one, otherwise from data itself; without either,
    // nothing is expected.
    assert.deepEqual(operation('/api/orders/45/lines', {}, { data: order }).expected, expected);
    assert.equal(operation('/api/orders/45/status').expected, null);
  });
});
