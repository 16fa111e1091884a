/*
 * Tests the full-screen payment layout on a real form in a test page, and the bill and discount
 * rows as plain functions. Most layout tests go through one helper that draws the dialog, mounts
 * the layout on it and leaves the form in a shared variable for the lookups. Expected values are
 * the texts a cashier would read, with white space collapsed. The last test runs a table of orders
 * through the discount lists.
 */
import assert from 'node:assert/strict';
import { describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { paymentForm } from '../../../../tools/testing/payment-form';
import { idr } from '../../../shared/money/rupiah';
import { draw, html, raw } from '../../../shared/page/html';
import type { Order, PaymentMethod } from '../../../shared/records';
import { attachCheckoutPanels } from '../payment/payment-dialog';
import { discountRows, summary } from './bill-summary';
import type { CheckoutReferenceContext } from './checkout-context';
import { mount } from './checkout-layout';
import { managedDiscountRows } from './discount-list';

/**
 * The figures needn't agree with each other: the lines come to 40.000 and the subtotal says
 * 100.000. The tests check what is shown for given totals, not how the totals come about.
 */
const bill = (more: object = {}) =>
  ({
    id: 9,
    order_number: 'M-9',
    store_id: 7,
    channel: 'dine_in',
    table_name: 'A1',
    subtotal: 100_000,
    discount_total: 0,
    fees: [],
    payments: [],
    grand_total: 85_000,
    paid_total: 0,
    lines: [{ id: 1, item_name: 'Kopi', quantity: 2, unit_price: 20_000, line_total: 40_000 }],
    ...more,
  }) as unknown as Order;
const text = (element: Element | null | undefined) => element?.textContent?.replace(/\s+/g, ' ').trim();

describe('the reference layout', () => {
  usePage('<main></main>');
  // The key defaults to the type; the two methods of type "other" need keys of their own to be
  // told apart.
  const method = (type: PaymentMethod['type'], key: string = type) =>
    ({ key, type, name: key, enabled: true }) as PaymentMethod;
  const methods = [
    method('other', 'a'),
    method('free'),
    method('transfer'),
    method('other', 'b'),
    method('cash'),
    method('member_card'),
  ];
  const member = mock.fn();
  let form: HTMLFormElement;
  // Apart from closing, no handler is given, so controls are disabled unless a test passes theirs.
  const contextOf = (order: Order, more: Partial<CheckoutReferenceContext> = {}) =>
    ({
      order,
      tr: String,
      idr,
      dateTime: String,
      staff: 'Sari',
      storeName: 'Senja',
      close() {},
      ...more,
    }) as CheckoutReferenceContext;
  // The section around the form is required, as mounting looks for it from the form upwards. The
  // form itself gets five methods; the sixth, the member card, is known only from the settings
  // written on the form before mounting. The result is the whole dialog, since the navigation lies
  // outside the form.
  const show = (order = bill(), more: Partial<CheckoutReferenceContext> = {}, fields = {}) => {
    const host = document.querySelector('main')!;
    const content = paymentForm({ methods: methods.slice(0, 5), due: order.grand_total, fields });
    draw(host, html`<section class="pos-checkout-screen">${raw(content)}</section>`);
    form = host.querySelector('form')!;
    form.dataset['paymentSettings'] = JSON.stringify({ methods });
    return mount(form, contextOf(order, more));
  };
  // Typed as if the element were always found, though it can be null; some checks below rely on
  // that null.
  const find = (selector: string) => form.querySelector<HTMLButtonElement>(selector)!;

  test('sorts the dialog’s own buttons, and they still do what they did', () => {
    const host = document.querySelector('main')!;
    draw(host, html`<section class="pos-checkout-screen">${raw(paymentForm({ due: 5 }))}</section>`);
    form = host.querySelector('form')!;
    const pressed = mock.fn();
    // Index 5 is the sixth button, which the tile table names "tip". The listener is added before
    // mounting, so the click proves that the button was moved and not rebuilt.
    form.querySelectorAll('.checkout-action-grid button')[5]!.addEventListener('click', pressed);
    // One payment is paid and one refunded. Paid ones alone count, plus the one being made now,
    // which gives round 2.
    mount(form, contextOf(bill({ payments: [{ status: 'paid' }, { status: 'refunded' }] })));
    find('[data-checkout-action="tip"]').click();
    assert.equal(pressed.mock.callCount(), 1);
    assert.equal(form.querySelectorAll('.checkout-reference-tools [data-checkout-action]').length, 6);
    assert.deepEqual([text(find('.checkout-round-number')), find('.checkout-action-grid')], ['2', null]);
    const disabled = ['member', 'new', 'edit', 'place'].map(name => find(`[data-checkout-${name}]`).disabled);
    assert.deepEqual(disabled, [true, true, true, true]);
    // The drawer and the orders have no handler here. The menu key falls back to closing the
    // payment, so it is enabled.
    assert.deepEqual(
      [0, 1, 2].map(dock => find(`[data-checkout-dock="${dock}"]`).disabled),
      [true, false, true],
    );
  });

  test('the tool of the screen below closes the payment', () => {
    const close = mock.fn();
    // Sets the hash without loading anything, so that the first link points at the screen below
    // and the second doesn't. Both are clicked, and just one may close the payment.
    history.replaceState(null, '', '#pos/sale');
    const dialog = show(bill(), { close, rail: html`<a href="#pos/sale">Cashier</a><a href="#pos/orders">Orders</a>` });
    for (const link of dialog.querySelectorAll<HTMLElement>('.checkout-navigation a')) link.click();
    assert.equal(close.mock.callCount(), 1);
    history.replaceState(null, '', '#');
  });

  test('the pad waits with the confirm button', async () => {
    show();
    find('.confirm-payment').disabled = true;
    // The pad's key follows through a mutation observer, which reports after the current code has
    // finished; waiting one turn lets it run.
    await new Promise(setImmediate);
    assert.deepEqual([find('[data-checkout-key="pay"]').disabled, find('[aria-busy]') !== null], [true, true]);
  });

  test('without the tender panel, it sorts the methods and follows the amount', t => {
    // The timers must be replaced before the form is mounted, so that the timeouts it sets can be
    // stepped by hand.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    show(bill(), { member }, { member_id: 5 });
    const cells = [...find('.checkout-method-tiles').children].map(cell => text(cell));
    // The methods went in shuffled. Cash leads, the two "other" methods keep their sequence at the
    // end, "free" gets no tile, and a blank cell closes the row.
    assert.deepEqual(cells, ['cash', 'member_card', 'transfer', 'a', 'b', '']);
    find('[data-method-key="member_card"]').click();
    assert.equal(member.mock.callCount(), 1);
    const amount = form.querySelector<HTMLInputElement>('[name="amount"]')!;
    const due = () => [text(find('.checkout-due span')), text(find('.checkout-due strong'))];
    assert.deepEqual(due(), ['Receivable', 'Rp85.000']);
    // Setting the value from code fires no input event. The test therefore presses a tile and lets
    // a zero timeout pass before it reads the due amount again.
    amount.value = '50000';
    find('[data-checkout-action="free"]').click();
    t.mock.timers.tick(0);
    assert.deepEqual(due(), ['Amount received', 'Rp50.000']);
  });

  test('stands before the tender panel fills it', t => {
    const order: string[] = [];
    const script = (name: string) => ({ mount: () => order.push(name) }) as never;
    // The tender script is listed first on purpose of the check: the order found must come from
    // the calls, not from how the globals were set.
    Object.assign(globalThis, { NalvoCheckoutTender: script('tender'), NalvoCheckoutReference: script('layout') });
    // The layout arranges the plain payment itself only while no tender script is present, so a
    // leftover global would change the tests that follow.
    t.after(() => {
      for (const name of ['NalvoCheckoutTender', 'NalvoCheckoutReference']) Reflect.deleteProperty(globalThis, name);
    });
    attachCheckoutPanels(form, {} as never, {} as never);
    assert.deepEqual(order, ['layout', 'tender']);
  });

  test('shows the ticket line by line', () => {
    const line = { quantity: 1, unit_price: 5000, line_total: 5000 };
    show(
      bill({
        lines: [
          {
            ...line,
            quantity: 1.1,
            item_name: 'Teh',
            is_gift: 1,
            is_takeaway: 1,
            kitchen_hold: 1,
            option_name: 'default_sku_name',
          },
          {
            ...line,
            item_name: 'Kopi',
            quantity: 2.2,
            toppings: [{ quantity: 2, topping_name: 'Keju' }, { name: 'Boba' }],
            notes: 'cepat',
          },
          {
            ...line,
            item_name: 'Paket',
            unit_price: undefined,
            combo_items: [{ item_name: 'Nasi', option_name: 'Besar', quantity: 2 }],
          },
        ],
      }),
    );
    // The gift shows 0 despite its price, 2.2 × 5.000 gives 11.000, and the combo without a unit
    // price shows its line total. The option called "default_sku_name" doesn't appear at all.
    assert.deepEqual([...form.querySelectorAll('.bill-ticket-lines li')].map(text), [
      '● Teh GiftTake AwayHold 1.1 Rp0',
      '✓ Kopi 2× Keju + Boba · cepat 2.2 Rp11.000',
      '✓ Paket 1 Rp5.000',
      '└ Nasi / Besar 2',
    ]);
    // 1.1 + 2.2 + 1 makes 4.3; the two portions inside the combo aren't counted.
    assert.equal(text(find('.bill-ticket-sum span')), '4.3 Item(s)');
  });

  test('adds up the bill in words that say each rate once', () => {
    const fee = (fee_name: string, value: number, more = {}) => ({
      fee_name,
      value,
      fee_type: 'service',
      calculation: 'percentage',
      amount: 1,
      ...more,
    });
    draw(
      document.querySelector('main')!,
      summary(
        bill({
          fees: [fee('Service', 5), fee('Service 5,5%', 5.5), fee('PB1', 10, { fee_type: 'tax' })],
          tax_total: 1,
          included_tax_total: 1,
          rounding_adjustment: -20,
          discount_total: 10_000,
          manual_discount_percent: 10,
          paid_total: 90_000,
        }),
        { tr: String, idr },
      ),
    );
    // With no breakdown and no other offer, the 10 percent explains the whole discount and gets
    // named. Paying 90.000 on a bill of 85.000 leaves a balance of 0, not a negative one.
    assert.deepEqual([...document.querySelectorAll('dl div')].map(text), [
      ...[
        'SubtotalRp100.000',
        'Item Discount-Rp10.000',
        '(10%OFF) Discount allRp10.000',
        'Service (5%)Rp1',
        'Service 5,5%Rp1',
      ],
      ...['PB1 (10%) · IncludedRp1', 'Rounding-Rp20', 'TotalRp85.000', 'Already paidRp90.000', 'Balance dueRp0'],
    ]);
    // The service may write totals as digits.
    draw(document.querySelector('main')!, summary(bill({ paid_total: '0.00' }), { tr: String, idr }));
    assert.doesNotMatch(text(document.querySelector('dl')!)!, /Already paid/);
  });
});

test('discounts are told apart as far as the bill allows', () => {
  const row = (kind: string, amount: number, value = 0) => ({
    kind,
    name: kind,
    value,
    amount,
    calculation: 'percentage',
  });
  const shown = (more: object) => discountRows(bill(more)).map(({ name, amount }) => `${name} ${amount}`);
  // The partial discount of 0 drops out, and the whole discount moves ahead of the member's.
  assert.deepEqual(shown({ discount_breakdown: [row('member', 5), row('partial', 0), row('whole', 7)] }), [
    'whole 7',
    'member 5',
  ]);
  // A promotion may have a share in the 9, so the 10 percent isn't named.
  assert.deepEqual(shown({ discount_total: 9, promotions: [{}], manual_discount_percent: 10 }), [
    'Recorded discount 9',
  ]);

  const line = (manual_discount_percent: number) => ({ manual_discount_percent });
  const managed = (more: object) =>
    managedDiscountRows(bill(more)).map(({ kind, value, amount }) => [kind, value, amount]);
  // Each case pairs changes to the order with the expected kind, value and amount. In the first,
  // the whole discount takes its 10 from the order and its 7 from the breakdown, and the member
  // has a row even at 0. Without a breakdown, a discount with several possible sources becomes one
  // row. The two promotions written as "5.00" and "3.00" must add up to 8 and not be joined as
  // text.
  const cases: [object, unknown[]][] = [
    [
      {
        manual_discount_percent: 10,
        member_id: 5,
        lines: [line(5), line(0), line(5)],
        discount_breakdown: [row('whole', 7), row('partial', 3, 5)],
      },
      [
        ['whole', 10, 7],
        ['partial', 5, 3],
        ['member', undefined, 0],
      ],
    ],
    [{ manual_discount_percent: 10, member_id: 5, discount_total: 15_000 }, [['all', undefined, 15_000]]],
    [{ coupons: [{}], discount_total: 15_000 }, [['code', undefined, 15_000]]],
    [{ checkout_adjustments: { whole_discount_fixed: 500 }, discount_total: 500 }, [['whole', 500, 500]]],
    [
      {
        promotions: [{}, {}],
        discount_breakdown: [5, 3].map(amount => ({ kind: 'promotion', amount: `${amount}.00` })),
      },
      [['promotion', undefined, 8]],
    ],
    [{}, []],
  ];
  // The order's changes serve as the message, so a failure tells which case it was.
  for (const [more, rows] of cases) assert.deepEqual(managed(more), rows, JSON.stringify(more));
});
