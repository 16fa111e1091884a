/*
 * Tests the offline split through offlinePreview alone. The helpers build an outlet and bills
 * whose totals come from the real charge engine, because the preview refuses a bill whose figures
 * it can't reproduce. One test runs through many generated bills and checks sums, one looks
 * closely at what the two bills carry, and two go through refusals: those left to the service and
 * those told to the cashier.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { Chance } from '../../../../../sandbox/service/demo/chance';
import { money } from '../../../../shared/money/money';
import { calculate } from '../../../../shared/prices/charges/charge-engine';
import type { Fee, Item, Order, OrderLine, PosData, SalesType } from '../../../../shared/records';
import { offlinePreview, type SplitBody, type SplitPreviewOptions } from './offline-split-preview';

const fee = (id: number, fee_type: string, value: number, more: Partial<Fee> = {}) =>
  ({ id, name: `Fee ${id}`, fee_type, calculation: 'percentage', value, enabled: 1, is_global: 1, ...more }) as Fee;
const salesType = (id: number, channel: string, more: Partial<SalesType> = {}) =>
  ({
    id,
    name: `Type ${id}`,
    channel,
    active: 1,
    status: 'active',
    fee_ids: [],
    rounding_enabled: false,
    ...more,
  }) as SalesType;
/**
 * Items 4 and 8 are untaxed, the others follow the store. billOf uses the same division by four
 * for `taxable`, so the two must change together.
 */
const item = (id: number, more: Partial<Item> = {}) =>
  ({ id, name: `Item ${id}`, tax_mode: id % 4 ? 'store' : 'off', is_for_sale: 1, ...more }) as Item;

/**
 * One fee of each kind: a service percentage chosen by the dine-in type, a global tax, and a fixed
 * amount tied to item 2. Pickup alone rounds, to units of 100. The one promotion doesn't apply by
 * itself, so it doesn't stop a split. `more` replaces whole entries and isn't merged into them.
 */
const outlet = (more: Partial<PosData> = {}): PosData =>
  ({
    fees: [
      fee(1, 'service', 5, { is_global: 0 }),
      fee(2, 'tax', 10),
      fee(3, 'other', 500, { calculation: 'fixed', is_global: 0 }),
    ],
    itemFees: { data: [{ fee_id: 3, item_id: 2 }] },
    salesTypes: [
      salesType(1, 'dine_in', { fee_ids: [1] }),
      salesType(2, 'pickup', { rounding_enabled: 1, rounding_rule: { calculation: 'round', unit: 100 } }),
      salesType(3, 'delivery'),
    ],
    salesSettings: {
      rules: {
        tax_enabled: true,
        extra_fee_enabled: true,
        tax_on_item: false,
        tax_before_discount: false,
        exclude_delivery_from_tax: true,
      },
    },
    offlineViews: { promotionsLoaded: true, promotions: [{ enabled: 1, auto_apply: 0 }] },
    items: Array.from({ length: 9 }, (_, index) => item(index + 1)),
    tables: [{ id: 11, name: 'A1', active: 1 }],
    orders: [],
    members: [],
    combos: [],
    options: [],
    ...more,
  }) as unknown as PosData;

const line = (id: number, quantity: number, unit_price: number, more: Partial<OrderLine> = {}) =>
  ({
    id,
    item_id: id,
    item_name: `Line ${id}`,
    quantity,
    unit_price,
    line_total: money(quantity * unit_price),
    ...more,
  }) as OrderLine;

/** A bill of the first sales type, with the figures that the service gives it. */
function billOf(lines: OrderLine[], more: Partial<Order> = {}): Order {
  const subtotal = money(lines.reduce((total, { line_total }) => total + line_total, 0));
  // Repeats the outlet's fees in the form the engine takes: the service fee is marked as chosen by
  // the sales type and the fixed fee names its item. If this and outlet() drift apart, the preview
  // finds other totals than the bill's and refuses bills that should split.
  const charges = calculate({
    lines: lines.map(({ item_id, line_total, quantity }) => ({
      item_id: item_id!,
      amount: line_total,
      quantity,
      taxable: item_id! % 4 !== 0,
    })),
    fees: [
      { ...fee(1, 'service', 5, { is_global: 0 }), selected_by_sales_type: true },
      fee(2, 'tax', 10),
      { ...fee(3, 'other', 500, { calculation: 'fixed', is_global: 0 }), item_ids: [2] },
    ],
    rules: outlet().salesSettings!.rules,
    subtotal,
    net: subtotal,
  });
  return {
    id: 9,
    order_number: 'M-9',
    store_id: 7,
    status: 'confirmed',
    channel: 'dine_in',
    sales_type_id: 1,
    update_time: 77,
    lines,
    payments: [],
    promotions: [],
    fees: charges.appliedFees,
    subtotal,
    discount_total: 0,
    tax_total: charges.taxTotal,
    included_tax_total: 0,
    fee_total: charges.feeTotal,
    tip_total: 0,
    paid_total: 0,
    grand_total: money(subtotal + charges.taxAddedTotal + charges.feeTotal),
    ...more,
  } as Order;
}

/**
 * The time 5000 is what the sale hours below are measured against, and -500 is the id that the new
 * bill must get. allowLocalIds is left out, so negative line ids are refused.
 */
const options: SplitPreviewOptions = {
  calculate,
  canReadPromotions: true,
  capturedAt: 5000,
  localId: -500,
  mutationId: 'm',
};
/**
 * 77 is the update time that billOf gives its bills; a body without it would be taken for a split
 * of an outdated bill.
 */
const take = (lines: [number, number][], more: SplitBody = {}): SplitBody => ({
  expected_update_time: 77,
  lines: lines.map(([id, quantity]) => ({ id, quantity })),
  ...more,
});

describe('a bill split without the service', () => {
  test('over thousands of bills, nothing is lost and each new bill adds up', () => {
    // A fixed start for the random choices, so that the round named in a failure can be run again.
    const chance = new Chance(17);
    const data = outlet();
    for (let round = 0; round < 2000; round++) {
      const lines = Array.from({ length: chance.between(2, 5) }, (_, index) => {
        // About a third of the lines are weighed, with three decimals from 2.001 to 9.999; the
        // others are whole numbers from 1 to 6.
        const quantity = chance.happens(0.3) ? chance.between(2001, 9999) / 1000 : chance.between(1, 6);
        return line(
          index + 1,
          quantity,
          chance.pick([15_000, 27_500, 0, 3333.33, 0.05]),
          Number.isInteger(quantity) ? {} : { sale_unit: 'kg' },
        );
      });
      const order = billOf(lines);
      // The first line is never chosen and so stays on the old bill, which may not end up empty.
      // Rounds in which nothing was chosen are skipped.
      const chosen = lines.slice(1).filter(() => chance.happens(0.6));
      if (!chosen.length) continue;
      // A line moves whole or in part. A weighed line of 3 or more can give 1.001, which leaves at
      // least 1.999 behind; a smaller one moves whole.
      const parts = chosen.map(({ id, quantity }): [number, number] => [
        id,
        chance.happens(0.5) || quantity < 3
          ? quantity
          : Number.isInteger(quantity)
            ? chance.between(1, quantity)
            : 1.001,
      ]);
      const where = chance.pick([{}, { channel: 'pickup', sales_type_id: 2 }] as SplitBody[]);
      const { source, separated } = offlinePreview(order, data, take(parts, where), options);

      const moved = new Map(parts);
      const kept = new Map(source.lines.map(({ id, quantity }) => [id, quantity]));
      // A line that moved whole is missing from the old bill and counts as 0 there. The small
      // margin allows for fractions that binary numbers can't hold exactly, as in 5.3 less 1.001.
      for (const { id, quantity } of lines)
        assert.ok(Math.abs((kept.get(id) ?? 0) + (moved.get(id) ?? 0) - quantity) < 1e-9, `round ${round}, line ${id}`);
      // The new bill must list its lines in the order of the old one.
      assert.deepEqual(
        separated.lines.map(({ quantity }) => quantity),
        lines.flatMap(({ id }) => moved.get(id) ?? []),
      );
      for (const bill of [source, separated]) {
        const sum = (amounts: number[]) => money(amounts.reduce((total, amount) => total + amount, 0));
        assert.equal(sum(bill.lines.map(({ line_total }) => line_total)), bill.subtotal);
        const charges = sum(bill.fees.map(({ amount }) => amount));
        // The subtotal, the fees and the rounding must give the grand total to the cent, for both
        // bills. The rounding matters when the new bill goes to pickup.
        assert.equal(sum([bill.subtotal, charges, bill.rounding_adjustment!]), bill.grand_total, `round ${round}`);
      }
    }
  });

  test('the new bill is its own, and the old one keeps the delivery and its lines', () => {
    const toppings = [{ id: 4, server_id: 5, name: 'Boba' }] as never;
    const bill = billOf(
      [line(1, 3, 10_000, { toppings, server_id: 8, cogs_total: 10 }), line(5, 1, 5000, { unit_cogs: 2 })],
      {
        server_id: 90,
        guests: [{ name: 'Ani' }],
        cogs_total: 12,
      } as Partial<Order>,
    );
    // Kept as text, so that a change anywhere inside the bill shows up, even in a nested topping.
    const before = JSON.stringify(bill);
    const where: SplitBody = { table_id: 11, notes: ' cepat ' };
    const { source, separated } = offlinePreview(bill, outlet(), take([[1, 1]], where), options);
    assert.equal(JSON.stringify(bill), before);
    assert.deepEqual(
      source.lines.map(({ id, quantity, cogs_total }) => [id, quantity, cogs_total]),
      [
        [1, 2, 6.67],
        [5, 1, undefined],
      ],
    );
    // What came onto the bill without a network knows what one of it costs.
    assert.deepEqual([source.cogs_total, separated.cogs_total], [8.67, 3.33]);
    // The new bill must not pass for the old one: it has its own negative id and number, no guests
    // and no id from the service. The note is trimmed and put after the number of the bill it came
    // from.
    const { id, order_number, notes, table_name, status, guests, server_id, lines, outstanding, offline_pending } =
      separated;
    assert.deepEqual(
      [id, order_number, notes, table_name, status, guests, server_id, offline_pending, outstanding],
      [-500, 'M-9-OFF-SPLIT', 'Split from M-9 · cepat', 'A1', 'confirmed', [], undefined, true, 12_050],
    );
    // The line and its topping drop the ids they had and point to their new owners, -500 and -501.
    assert.deepEqual(
      lines.map(line => [line.id, line.order_id, line.server_id, line.cogs_total, line.toppings]),
      [[-501, -500, undefined, 3.33, [{ name: 'Boba', order_line_id: -501 }]]],
    );
  });

  test('what the device cannot price for certain waits for the service', () => {
    const lines = [line(1, 3, 10_000), line(5, 2, 5000)];
    const body = take([[1, 1]]);
    // Each case gives a name, changes to the bill, and optionally changes to the outlet and to the
    // request. Several are about something missing: a promotion or schedule without switches
    // counts as running, and empty rules are unknown, not off.
    const bills: [string, Partial<Order>, Partial<PosData>?, SplitBody?][] = [
      ['a percentage discount', { manual_discount_percent: 10 }],
      ['a redeemed voucher', { vouchers: [{ discount_amount: 0 }] }],
      ['a cent of difference', { grand_total: billOf(lines).grand_total + 0.01 }],
      ['other fees', { fees: [] }],
      ['a running promotion', {}, { offlineViews: { promotionsLoaded: true, promotions: [{ id: 1 }] } } as never],
      ['unknown rules', {}, { salesSettings: { rules: {} } }],
      ["another member's prices", {}, {}, { source_member_id: 4 }],
      ['an unknown member', { member_id: 5 }],
      ['an unknown item', {}, { items: [] }],
      ['a menu by the hour', {}, { items: [item(1, { sale_schedules: [{}] }), item(5)] }],
      [
        'prices of another menu',
        {},
        { salesTypes: [outlet().salesTypes[0]!, salesType(2, 'pickup', { multi_menu: {} as never })] },
        { channel: 'pickup', sales_type_id: 2 },
      ],
    ];
    // The code is compared and not the message, as it sets these refusals apart from mistakes that
    // the cashier can correct.
    for (const [name, bill, data, more] of bills)
      assert.throws(
        () => offlinePreview(billOf(lines, bill), outlet(data), { ...body, ...more }, options),
        { code: 'OFFLINE_SPLIT_RECALC_REQUIRED' },
        name,
      );
    // Half a cent of difference still passes, while the whole cent above is refused; together the
    // two mark the limit.
    const nearly = billOf(lines);
    assert.ok(offlinePreview({ ...nearly, grand_total: nearly.grand_total + 0.005 }, outlet(), body, options));
    // The counterpart of the unknown member above: once the device holds the member and a card
    // with member prices, the same bill can be split.
    const member = { id: 5, name: 'Ani', member_cards: [{ discount_type: 'member_price', level: { id: 3 } }] } as never;
    assert.ok(offlinePreview(billOf(lines, { member_id: 5 }), outlet({ members: [member] }), body, options));
  });

  test('what the cashier can put right is said plainly', () => {
    const lines = [line(1, 3, 10_000), line(5, 2, 5000)];
    const cases: [RegExp, SplitBody, Partial<PosData>?][] = [
      [/another screen/, { expected_update_time: 76 }],
      [/valid quantity/, { lines: [{ id: -1, quantity: 1 }] }],
      [
        /valid quantity/,
        {
          lines: [
            { id: 1, quantity: 1 },
            { id: 1, quantity: 1 },
          ],
        },
      ],
      [/Keep at least/, { lines: lines.map(({ id, quantity }) => ({ id, quantity })) }],
      [/active Sales Type/, { channel: 'delivery' }],
      [/destination table/, { table_id: 12 }],
      [/Item 1 has a minimum order of 2\.$/, {}, { items: [item(1, { min_order: 2 }), item(5)] }],
      [/Item 1 is not available/, {}, { items: [item(1, { menu_access_json: '{"members_only":true}' }), item(5)] }],
      [/item is unavailable/, {}, { items: [item(1, { sale_end_time: 4999 }), item(5)] }],
    ];
    for (const [message, body, data] of cases)
      assert.throws(
        () => offlinePreview(billOf(lines), outlet(data), { ...take([[1, 1]]), ...body }, options),
        message,
      );
    // The same minimum of 2 and the same single piece as above, but a weighed item isn't held to
    // it.
    const weighed = outlet({ items: [item(1, { min_order: 2, is_weighing_item: 1 }), item(5)] });
    assert.ok(offlinePreview(billOf(lines), weighed, take([[1, 1]]), options));
    assert.throws(() => offlinePreview(undefined, outlet(), take([]), options), /Refresh this order/);
  });
});
