/*
 * Checks the way from a chosen split to its request and outcome: step sizes, free tables, the body
 * that is sent, the refusals, and what a repeated submit does after each kind of answer. Small
 * builders make just enough of an order, table or sales type, and each case overrides what it
 * needs. `oneOut` gives the later tests a split that would pass, so a refusal comes from the one
 * thing a case changes.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Order, OrderLine, SalesType, SplitBills, Table, TimedSession } from '../../../shared/records';
import { ApiError } from '../../../shell/request/api-error';
import { quantityStep } from './quantities';
import { createModel, type SplitContext, setQuantity, tableAvailability } from './split-model';
import { payload, submit } from './split-request';

/**
 * The cast lets a test name only the fields it cares about; the others are undefined at run time.
 */
const line = (id: number, quantity: number, more: Partial<OrderLine> = {}) => ({ id, quantity, ...more }) as OrderLine;
/**
 * Three pieces, 2.5 kg and an emptied line cover whole, weighed and zero quantities. Overrides
 * replace a field outright, so a case that passes `lines` loses all three of these.
 */
const bill = (more: Partial<Order> = {}) =>
  ({
    id: 9,
    status: 'confirmed',
    channel: 'dine_in',
    sales_type_id: 2,
    table_ids: [11],
    update_time: 77,
    member_id: 5,
    paid_total: 0,
    lines: [line(1, 3), line(2, 2.5, { sale_unit: 'kg' }), line(3, 0)],
    ...more,
  }) as Order;
const type = (id: number, channel: string, more = {}) =>
  ({ id, channel, active: 1, status: 'active', ...more }) as SalesType;
const table = (id: number, more = {}) => ({ id, name: `T${id}`, active: 1, ...more }) as Table;

/**
 * The bill itself sits at table 11. Order 10 is open and holds table 12, while order 8 is paid and
 * so leaves table 13 free. The default `api` rejects, so a test that sends by mistake doesn't pass
 * for a success.
 */
const context = (more: Partial<SplitContext> = {}): SplitContext => ({
  order: bill(),
  api: () => Promise.reject(new Error('No request is expected.')),
  channels: [
    type(1, 'dine_in'),
    type(2, 'dine_in'),
    type(3, 'delivery'),
    type(4, 'delivery', { active: 0 }),
    type(5, 'web'),
  ],
  tables: [table(11), table(12), table(13), table(14, { active: 0 })],
  orders: [bill({ id: 10, table_ids: [12] }), bill({ id: 8, table_ids: [13], status: 'paid' })],
  ...more,
});

/** A split that takes one piece of the first line. */
const oneOut = (split: SplitContext = context()) => {
  // Taking 1 of 3 pieces leaves 2 on the line, so the rule that the original bill keeps something
  // is met.
  const model = createModel(split);
  model.selected.add(1);
  setQuantity(model, 1, 1);
  return model;
};

describe('splitting a bill', () => {
  test('moves whole pieces, and as little as a scale can tell', () => {
    // Each pair is a line and the least amount that may move from it. A `quantity_step` on the
    // line wins over the default of whole pieces, and a timed session moves only as a whole, here
    // 2.2.
    const steps: [OrderLine, number][] = [
      [line(1, 3), 1],
      [line(1, 2, { sale_unit: 'combo' }), 1],
      [line(1, 2.5, { sale_unit: 'kg' }), 0.001],
      [line(1, 1.23456), 0.00001],
      [line(1, 4, { quantity_step: 0.25 }), 0.25],
      [line(1, 2.2, { sale_unit: 'min', timed_session: {} as TimedSession }), 2.2],
    ];
    for (const [row, step] of steps) assert.equal(quantityStep(row), step, JSON.stringify(row));

    const model = createModel(context());
    // The quantity is rounded to six decimals, and the rounded value is both returned and stored.
    assert.equal(setQuantity(model, 2, 1.23456789), 1.234568);
    const refused: [number, number, RegExp][] = [
      [1, 1.5, /Whole items/],
      [1, 0, /valid quantity/],
      [1, 4, /valid quantity/],
      [2, Number.NaN, /valid quantity/],
      [3, 1, /valid quantity/],
    ];
    for (const [id, quantity, message] of refused) assert.throws(() => setQuantity(model, id, quantity), { message });
    assert.equal(model.quantities.get(2), 1.234568);
  });

  test('knows which tables are free', () => {
    const free = (split: SplitContext) => split.tables.map(table => tableAvailability(split, table));
    // In order: the bill's own table, one held by order 10, one whose order is paid, and an
    // inactive one.
    assert.deepEqual(free(context()), [true, false, true, false]);
    // A `tableAvailable` in the context overrules the orders: 12 is free in spite of order 10, and
    // 13 is not. Table 11 stays available although the callback says no to it.
    assert.deepEqual(free(context({ tableAvailable: ({ id }) => id === 12 })), [true, true, false, false]);
  });

  test('starts where the bill is served, and asks for what was chosen', () => {
    const model = oneOut();
    // Type 4 is inactive and type 5 belongs to the web, so neither is offered. The start is the
    // order's own type 2, not the first one of its channel.
    assert.deepEqual([model.types.map(({ id }) => id), model.salesTypeId], [[1, 2, 3], 2]);
    model.tableId = 11;
    model.separatedMemberId = null;
    const request = {
      expected_update_time: 77,
      channel: 'dine_in',
      sales_type_id: 2,
      table_id: 11,
      separate_same_table: true,
      source_member_id: 5,
      separated_member_id: null,
      lines: [{ id: 1, quantity: 1 }],
    };
    // Comparing as text also checks the order of the keys, that a null member is sent as null, and
    // that no `delivery` key appears for dine-in.
    assert.equal(JSON.stringify(payload(model, context())), JSON.stringify(request));

    // `tableId` stays 11 in the model, so the null `table_id` expected below can only come from
    // the change of channel.
    Object.assign(model, { channel: 'delivery', salesTypeId: 3, delivery: { customer_name: ' Ani ' } });
    assert.throws(() => payload(model, context()), /recipient and address/);
    // The leading space must go before the cut: 601 characters become 600, then 500. Cutting first
    // would leave 499.
    model.delivery.address = ` ${'a'.repeat(600)}`;
    const { table_id, delivery } = payload(model, context());
    assert.deepEqual(
      [table_id, delivery],
      [null, { customer_name: 'Ani', customer_phone: '', address: 'a'.repeat(500), province: '', city: '' }],
    );
  });

  test('refuses what no service would split', () => {
    // The optional function changes the model after it was made, for choices that a context can't
    // express. In the "Keep at least" case the only line holds 1 piece, and `oneOut` takes it.
    const cases: [RegExp, Partial<SplitContext>, ((model: ReturnType<typeof oneOut>) => void)?][] = [
      [/role cannot/, { canSplit: false }],
      [/no longer available/, { order: bill({ status: 'partially_paid' }) }],
      [/no longer available/, { order: bill({ kitchen_status: 'cancelled' }) }],
      [/before recording any payment/, { order: bill({ paid_total: 1 }) }],
      [/Remove custom fees/, { order: bill({ checkout_adjustments: { whole_discount_fixed: 5 } }) }],
      [/active Sales Type/, { channels: [] }],
      [/Select at least/, {}, ({ selected }) => selected.clear()],
      [/Keep at least/, { order: bill({ lines: [line(1, 1)] }) }],
      [/destination table/, {}, model => Object.assign(model, { tableId: 12 })],
    ];
    for (const [message, more, change] of cases) {
      const split = context(more);
      const model = oneOut(split);
      change?.(model);
      assert.throws(() => payload(model, split), message);
    }
  });

  test('asks once, and never again when nobody knows what became of it', async () => {
    const bills = { source: bill(), separated: bill({ id: 20 }) } as SplitBills;
    // `retry` tells whether a second attempt may reach the service. It may after a 409 or a plain
    // error, but not after success or an answer that leaves the outcome open.
    const outcomes: [string, () => unknown, { retry: boolean; message?: RegExp }][] = [
      ['done', () => ({ data: bills }), { retry: false }],
      [
        'refused',
        () => Promise.reject(new ApiError(409, { error: { message: 'Changed' } })),
        { retry: true, message: /Changed$/ },
      ],
      ['not here', () => Promise.reject(new Error('Reconnect')), { retry: true, message: /Reconnect$/ }],
      ['gateway', () => Promise.reject(new ApiError(503)), { retry: false, message: /Could not confirm/ }],
      [
        'no answer',
        () => Promise.reject(new TypeError('Failed to fetch')),
        { retry: false, message: /Could not confirm/ },
      ],
      ['half an answer', () => ({ data: { source: bill() } }), { retry: false, message: /Could not confirm/ }],
    ];
    for (const [name, answer, { retry, message }] of outcomes) {
      const sent: unknown[] = [];
      // The call is noted before it is answered, so attempts that fail are counted too.
      const api: SplitContext['api'] = async (url, { method, timeoutMs }) => {
        sent.push([method, url, timeoutMs]);
        return answer();
      };
      const split = context({ api });
      const model = oneOut(split);
      // Not awaited on purpose: `submit` runs up to the `api` call at once, so the model is
      // already busy when the next line tries again.
      const first = submit(model, split);
      assert.equal(await submit(model, split), undefined, 'while it is on its way');
      if (message) await assert.rejects(first, message, name);
      else assert.equal(await first, bills);
      // How this attempt ends doesn't matter, only whether it was sent; hence the empty catch.
      await submit(model, split).catch(() => {});
      assert.deepEqual(sent, Array(retry ? 2 : 1).fill(['POST', '/api/orders/9/split', 18_000]), name);
    }
  });
});
