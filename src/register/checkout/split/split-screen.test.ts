/*
 * Drives the split screen through its markup as a cashier would, with clicks, typed values and a
 * submitted form, and checks the text, the model and the callbacks. `start` opens a screen and
 * keeps it in `view`, where the helpers look elements up anew on each call and so follow every
 * redraw. `told` gathers what the screen reports to its caller.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { html } from '../../../shared/page/html';
import type { Order, SalesType, SplitBills, Table } from '../../../shared/records';
import type { SplitContext } from './split-model';
import { open, type SplitView } from './split-screen';

/**
 * Member 5 is both the bill's member and a guest without a name, which shows that a person is
 * listed once. The angle brackets in the first name show that it is written as text and not as
 * markup.
 */
const order = {
  id: 9,
  status: 'open',
  channel: 'dine_in',
  sales_type_id: 1,
  table_ids: [11],
  update_time: 5,
  paid_total: 0,
  member_id: 5,
  member_name: 'Ani',
  guests: [{ member_id: 6, member_name: 'Budi' }, { member_id: 5 }],
  lines: [
    {
      id: 1,
      item_name: 'Kopi <susu>',
      quantity: 2,
      unit_price: 9000,
      combo_items: [{ item_name: 'Bubur' }, { item_name: 'Teh' }],
    },
    { id: 2, item_name: 'Kacang', quantity: 1.5, sale_unit: 'kg' },
  ],
} as unknown as Order;
const type = (id: number, channel: string) => ({ id, name: `Type ${id}`, channel }) as SalesType;
const bills = { source: order, separated: { id: 20 } } as SplitBills;

describe('the split screen', () => {
  usePage('<button id="tile">Split</button><div id="modal-root"></div>');
  let view: SplitView;
  const told: string[] = [];
  const start = (more: Partial<SplitContext> = {}) => {
    // No `mount` is given, so the screen lands in `#modal-root`. `more` comes last so that a test
    // can replace any of these.
    view = open({
      order,
      api: async () => ({ data: bills }),
      channels: [type(1, 'dine_in'), type(2, 'delivery'), type(3, 'delivery')],
      tables: [
        { id: 11, name: 'A1' },
        { id: 12, name: 'A2', capacity: 8 },
      ] as Table[],
      floors: [],
      orders: [],
      onCancel: () => told.push('cancelled'),
      onComplete: ({ separated }) => told.push(`split ${separated.id}`),
      ...more,
    });
    return view;
  };
  const find = (selector: string) => view.root.querySelector<HTMLInputElement>(selector)!;
  const press = (selector: string) => find(selector).click();
  // Setting a value from code fires no event, so one is sent by hand. It has to bubble, because
  // the screen listens at its root.
  const enter = (selector: string, value: string, event: 'change' | 'input') => {
    find(selector).value = value;
    find(selector).dispatchEvent(new Event(event, { bubbles: true }));
  };
  const submit = () => find('form').dispatchEvent(new Event('submit', { cancelable: true, bubbles: true }));
  // Hidden text counts as no alert.
  const alert = () => (find('[data-split-error]').hidden ? null : find('[data-split-error]').textContent);
  // `setImmediate` fires after the waiting promise callbacks, so what follows an answered request
  // has run by then.
  const settled = () => new Promise(setImmediate);

  // Closing can report a cancel, so `told` is emptied after it. The close also matters to the next
  // test, since only one screen can be open.
  afterEach(() => {
    document.querySelector('#modal-root')!.textContent = '';
    view.close();
    told.length = 0;
  });

  test('calls dishes as the rest of the register does', () => {
    start({ lineName: () => html`<strong>粥</strong>` });
    assert.equal(find('.split-lines strong').textContent, '粥');
  });

  test('moves quantities step by step, and counts them', () => {
    start();
    assert.equal(find('.split-lines strong').textContent, 'Kopi <susu>');
    assert.equal(find('.split-lines small').textContent, 'Bubur + Teh · Rp9.000', 'another has the same name');
    // A line starts at its full quantity, here 2, so there is nothing to add.
    assert.deepEqual([find('[data-split-plus="1"]').disabled, find('[data-split-minus="1"]').disabled], [true, false]);
    find('[data-split-minus="1"]').focus();
    press('[data-split-minus="1"]');
    // One step down from 2 reaches 1, the least for whole pieces. Changing a quantity also selects
    // its line.
    assert.deepEqual([find('[data-split-minus="1"]').disabled, find('[data-split-line="1"]').checked], [true, true]);
    assert.ok(document.activeElement === find('[data-split-close]'), 'its button is out of use now');
    const pressed = find('[type="submit"]');
    enter('[data-split-quantity="2"]', '0.25', 'change');
    assert.ok(pressed.isConnected, 'the press that ended the typing goes on');
    // One piece of the first line and 0.25 kg of the second.
    assert.equal(find('.split-count strong').textContent, '1.25');
    // Zero is refused, and the field goes back to the last good quantity, written with a decimal
    // comma.
    enter('[data-split-quantity="2"]', '0', 'change');
    assert.deepEqual(
      [alert(), find('[data-split-quantity="2"]').value],
      ['Enter a valid quantity for every selected item.', '0,25'],
    );
    assert.equal(pressed.isConnected, false, 'but not with a quantity that was refused');
    // Both lines are selected by now, so this press clears them. A change that succeeds also takes
    // the alert away.
    press('[data-split-all]');
    assert.deepEqual([find('.split-count strong').textContent, alert()], ['0', null]);
  });

  test('leads to a table, or to an address', () => {
    start();
    const members = [...view.root.querySelectorAll('[data-split-member="source"] option')].map(
      ({ textContent }) => textContent,
    );
    // The first choice is no member at all, then the bill's member, then the guests without the
    // repeated one.
    assert.deepEqual(members, ['Normal price', 'Ani', 'Budi']);
    press('[data-split-table="12"]');
    assert.equal(find('.split-where strong').textContent, 'A2');
    press('[data-split-channel="delivery"]');
    const { model } = view;
    // Changing the channel drops the table, takes the first type of the new channel and leaves out
    // the floors.
    assert.deepEqual([model.tableId, model.salesTypeId, find('.split-floors')], [null, 2, null]);
    // These fields write straight to the model on each input, before any change event.
    enter('[data-split-sales-type]', '3', 'input');
    enter('[data-split-delivery="address"]', 'Jl. Melati 3', 'input');
    assert.deepEqual([model.salesTypeId, model.delivery.address], [3, 'Jl. Melati 3']);
    // No sales type serves pickup, so its button can't be used.
    assert.equal(find('[data-split-channel="pickup"]').disabled, true);
  });

  test('splits once, then hands on the new bill', async () => {
    // The answer is held back, so the test decides how long the request is on its way.
    let answer!: (reply: unknown) => void;
    const api = mock.fn(() => new Promise(resolve => (answer = resolve)));
    start({ api });
    // Nothing is selected, so this attempt fails before the service is asked and doesn't add to
    // the call count below.
    submit();
    await settled();
    assert.equal(alert(), 'Select at least one item.');
    press('[data-split-line="1"]');
    // Two submits in a row must lead to a single call.
    submit();
    submit();
    // While the answer is awaited the screen refuses to close, and opening another returns this
    // one, even for a new context object.
    assert.deepEqual([view.close(), open({ ...view.context }) === view], [false, true]);
    answer({ data: bills });
    await settled();
    // Closing after a split that worked must not report a cancel as well, so `told` holds one
    // entry.
    assert.deepEqual([api.mock.callCount(), told, view.root.isConnected], [1, ['split 20'], false]);
  });

  test('leaves only the way out when nobody knows whether the bill was split', async () => {
    // A TypeError without a status counts as an open outcome, unlike a refusal by the service.
    start({ api: () => Promise.reject(new TypeError('Failed to fetch')) });
    press('[data-split-line="1"]');
    submit();
    await settled();
    assert.match(alert()!, /check both bills in Orders/);
    const usable = [...view.root.querySelectorAll('button, input, select')].filter(
      control => !control.matches(':disabled'),
    );
    assert.deepEqual(
      usable.map(({ textContent }) => textContent),
      ['×', 'Cancel'],
    );
    // No split was confirmed, so leaving still counts as cancelling.
    press('[data-split-cancel]');
    assert.deepEqual(told, ['cancelled']);
  });

  test('a split that worked is never reported as failed', async () => {
    const toast = mock.fn();
    // The split itself succeeds and only the caller's follow-up fails. The screen is closed by
    // then, so the message has to go to the toast.
    start({ toast, onComplete: () => Promise.reject(new Error('No network')) });
    press('[data-split-line="1"]');
    submit();
    await settled();
    assert.deepEqual(toast.mock.calls[0]!.arguments, [
      'The bill was split. Refresh POS to see the new bills.',
      'error',
    ]);
  });
});
