/*
 * Checks the rows that a bill prints between its subtotal and its total. Fixed orders pin the
 * wording, order and grouping of these rows, and 500 generated orders prove that the printed
 * amounts reach the printed total. Each order goes through the whole document composer, so the
 * tests read finished rows and not the results of single helpers. The two row helpers find their
 * place by the labels "Subtotal" and "Total", which therefore have to read the same in each
 * language tested here.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { FeeType } from '../../shared/records';
import { buildDocument } from './compose-document';
import type { PrintRow } from './print-model';
import { receiptData } from './receipt.fixture';
import type { PrintedOrder, ReceiptLayout } from './receipt-data';

/**
 * Payment rows are switched off and the lobby template is empty, so little else follows the
 * totals. A layout passed in is spread last: one that brings its own templates replaces the empty
 * lobby template altogether.
 */
function totalRows(order: PrintedOrder, layout: ReceiptLayout = {}): PrintRow[] {
  const data = receiptData('bill', { order, layout: { show_payment: false, templates: { lobby: {} }, ...layout } });
  const rows = buildDocument(data).sections.flatMap(section => (section.type === 'rows' ? section.rows : []));
  return rows.slice(rows.findIndex(({ left }) => left === 'Subtotal'));
}

/** The rows between the discount and the total. */
function chargesOf(order: PrintedOrder, layout?: ReceiptLayout): string[] {
  // The discount defaults to zero, which prints no discount row. Dropping just the first row, the
  // subtotal, is then enough to start at the charges.
  const rows = totalRows({ discount_total: 0, ...order }, layout).map(({ left, right }) => `${left} ${right}`);
  return rows.slice(
    1,
    rows.findIndex(row => row.startsWith('Total')),
  );
}

const fee = (fee_type: FeeType, fee_name: string, amount: number) => ({ fee_type, fee_name, amount });

describe('charges on a bill', () => {
  test('each has its name; what has none is summed up', () => {
    const service = fee('service', 'Service', 3000);
    const tax = fee('tax', 'PB1', 5000);
    // Named charges are compared with the order's totals, and the difference becomes a row of its
    // own. In "service after tax" the fees total 4.000 but only 3.000 has a name, so "Other fees
    // Rp1.000" follows.
    const cases: [string, PrintedOrder, ReceiptLayout, string[]][] = [
      ['none at all', { fees: [], tax_total: 0, fee_total: 0 }, {}, ['Tax Rp0', 'Other fees Rp0']],
      ['tax without a name', { fees: [], tax_total: 500, fee_total: 0 }, {}, ['Tax Rp500', 'Other fees Rp0']],
      [
        'tax inside the prices',
        { fees: [tax], tax_total: 5000, included_tax_total: 5000 },
        {},
        ['PB1 · Tax included in prices Rp5.000'],
      ],
      [
        'some tax inside the prices',
        { fees: [tax], tax_total: 6000, included_tax_total: 1000 },
        {},
        ['PB1 Rp5.000', 'Tax Rp1.000', 'Tax included in prices Rp1.000'],
      ],
      [
        'service after tax',
        { fees: [service, tax], tax_total: 5000, fee_total: 4000 },
        {},
        ['PB1 Rp5.000', 'Service Rp3.000', 'Other fees Rp1.000'],
      ],
      [
        'service before tax',
        { fees: [service, tax], tax_total: 5000, fee_total: 4000 },
        { service_charge_before_tax: true },
        ['Service Rp3.000', 'PB1 Rp5.000', 'Other fees Rp1.000'],
      ],
      [
        'tips by name and the rest',
        { fees: [fee('tip', 'Staff', 2000)], tax_total: 0, tip_total: 2500 },
        {},
        ['Staff Rp2.000', 'Tip Rp500'],
      ],
      ['no breakdown', { fees: [service, tax], tip_total: 700 }, { show_tax_breakdown: false }, ['Tip Rp700']],
    ];
    for (const [name, order, layout, rows] of cases) assert.deepEqual(chargesOf(order, layout), rows, name);
  });

  test('what the program itself charged is said in the language of the receipt', () => {
    // "Kemasan" is a name that the text table doesn't know, so it must come out unchanged between
    // translated ones. The fee total of 10.200 is exactly 9.000 + 500 + 700, which leaves no row
    // for a rest.
    const other = [fee('other', 'Delivery fee', 9000), fee('other', 'Kemasan', 500)];
    const fees = [fee('tip', 'Manual tip', 2000), ...other, fee('service', 'Table surcharge', 700)];
    const order = { fees, tax_total: 0, fee_total: 10_200, tip_total: 2000 };
    const rows = chargesOf(order, { language: 'id' });
    assert.deepEqual(rows, ['Ongkos kirim Rp9.000', 'Kemasan Rp500', 'Biaya tambahan meja Rp700', 'Tip Rp2.000']);
  });

  test('whatever was charged, the rows add up to the total', () => {
    // A fixed seed makes each run try the same 500 orders, so a failure can be repeated. The
    // product stays below 2^53, which keeps the remainder exact.
    let seed = 20_260_929;
    const upTo = (most: number) => {
      seed = (seed * 48_271) % 2_147_483_647;
      return seed % (most + 1);
    };
    const amountOf = (text: string) => Number(text.replace(/[^\d-]/g, ''));
    for (let round = 0; round < 500; round++) {
      const types: FeeType[] = ['tax', 'service', 'other', 'tip'];
      // Percentages leave parts of a rupiah, and each row is rounded by itself.
      const parts = [1, 4][upTo(1)]!;
      const exact = (most: number) => upTo(most * parts) / parts;
      const charged = Array.from({ length: upTo(5) }, () => fee(types[upTo(3)]!, `Fee ${round}`, exact(20_000)));
      const sumOf = (...wanted: FeeType[]) =>
        charged.filter(row => wanted.includes(row.fee_type)).reduce((sum, { amount }) => sum + amount, 0);
      const tax_total = sumOf('tax') + (upTo(1) ? exact(3000) : 0);
      // Tax inside the prices is tried as none, all or a part of the tax, but only in rounds with
      // whole amounts.
      const included_tax_total = parts > 1 ? 0 : [0, tax_total, upTo(tax_total)][upTo(2)]!;
      const fee_total = sumOf('service', 'other') + (upTo(1) ? exact(3000) : 0);
      const tip_total = sumOf('tip') + (upTo(1) ? exact(3000) : 0);
      const subtotal = upTo(500_000);
      const discount_total = exact(subtotal);
      const added = tax_total - included_tax_total + fee_total + tip_total;
      // The total is set 1 to 100 below the rounded-down sum, so the rounding is never zero and
      // its row can be looked up without a check. A sum of 1000.75 gives a total from 900 to 999.
      const grand_total = Math.floor(subtotal - discount_total + added) - 1 - upTo(99);
      const rounding_adjustment = grand_total - (subtotal - discount_total + added);

      const totals = { subtotal, discount_total, tax_total, included_tax_total, fee_total, tip_total, grand_total };
      const order = { ...totals, rounding_adjustment };
      const templates = { lobby: { rounding: true } };
      const rows = totalRows({ ...order, fees: charged }, { service_charge_before_tax: !!upTo(1), templates });
      const rounding = amountOf(rows.find(({ left }) => left === 'Rounding')!.right);
      const printed = rows.slice(
        0,
        rows.findIndex(({ left }) => left === 'Total'),
      );
      // With named taxes, one row says how much of them is already in the prices.
      const sum = printed.reduce((total, { left, right, size }) => {
        // A label that says the tax is in the prices adds nothing to the sum. The small row is
        // even subtracted, as the named rows already hold that tax: 5.000 + 1.000 − 1.000 leaves
        // the 5.000 that was really added.
        if (!left.includes('Tax included in prices')) return total + amountOf(right);
        return size === 'small' ? total - amountOf(right) : total;
      }, rounding);
      assert.equal(sum, amountOf(rows.find(({ left }) => left === 'Total')!.right), JSON.stringify(order));
    }
  });
});
