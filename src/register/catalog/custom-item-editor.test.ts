/*
 * The tests open the custom item dialog, fill in its form, submit it and enter an admin PIN, then
 * look at state.cart, the notices and the screen. A save runs in two halves: submitting leaves it
 * waiting for the approval, and the PIN or the cancel button lets it go on. setTimeout is mocked
 * for the whole suite while setImmediate stays real, and the waits between the steps rest on that.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, mock, type TestContext, test } from 'node:test';
import { answerRequests } from '../../../tools/testing/main-page';
import type { Category } from '../../shared/records';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { enterAdminPin } from '../approvals/admin-pin.fixture';
import { line, setTicket, useTicket } from '../ticket/ticket.fixture';
import { openCustomItemEditor } from './custom-item-editor';

const APPROVE = 'POST /api/pos/admin-approval';

describe('something that is in no catalog', () => {
  useTicket();
  // Notices would keep the tests waiting.
  before(() => mock.timers.enable({ apis: ['setTimeout'] }));
  after(() => mock.timers.reset());
  beforeEach(() => {
    // One active and one inactive category, so that the first test can tell that 'Lama' is left
    // out of the choices.
    state.posData!.categories = [
      { id: 4, name: 'Seni', active: 1 },
      { id: 5, name: 'Lama', active: 0 },
    ] as Category[];
  });

  const field = (name: string) => $<HTMLInputElement>(`#custom-item-form [name="${name}"]`)!;
  // Setting a value from a script fires no input event, so listeners that react to typing don't
  // run until a test dispatches one.
  const fill = (values: Record<string, string>) => {
    for (const [name, value] of Object.entries(values)) field(name).value = value;
  };
  // Pending promise callbacks run before this returns, so by then the save has been refused or is
  // waiting for its approval.
  async function save(): Promise<void> {
    $('#custom-item-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    await new Promise(done => setImmediate(done));
  }
  const toast = () => $$('.toast span').pop()?.textContent;

  test('is sold at the price that was typed, once that is approved', async t => {
    const sent = answerRequests(t as TestContext, { [APPROVE]: { data: { token: 'pin' } } });
    await openCustomItemEditor();
    assert.deepEqual(
      [...$<HTMLSelectElement>('#custom-item-form select')!.options].map(({ text }) => text),
      ['No category', 'Seni'],
    );
    // Blanks satisfy the required attribute; the pattern of the name field has to stop them.
    fill({ name: '  ', price: '250000' });
    await save();
    assert.equal(state.cart.length, 0, 'a name of blanks');
    fill({ name: ' Lukisan ', category: '4', quantity: '2.000', notes: ' lobi ', price: '250.000' });
    await save();
    assert.equal(state.cart.length, 0, 'not for 250 rupiah');
    // Number('250.000') is 250, which is why the save above must not go through. After this event
    // the same digits count as 250000.
    field('price').dispatchEvent(new Event('input'));
    await save();
    assert.equal(state.cart.length, 0, 'nobody has approved it yet');
    await enterAdminPin('1945');
    const { name, custom_category_id, custom_category_name, quantity, notes, ...line } = state.cart[0]!;
    assert.deepEqual(
      [name, custom_category_id, custom_category_name, quantity, notes],
      ['Lukisan', 4, 'Seni', 2000, 'lobi'],
    );
    assert.deepEqual([line.unitPrice, line.priceOverride, line.priceApprovalToken], [250_000, 250_000, 'pin']);
    const custom_item = { name: 'Lukisan', category_id: 4 };
    const priced = { item_id: null, combo_id: null, option_id: null, variant_ids: [], unit_price_override: 250_000 };
    const asked = { store_id: 7, scope: 'order_price', line: { ...priced, custom_item }, pin: '1945' };
    // The whole list is compared, so the two refused saves must not have asked for an approval.
    assert.deepEqual(sent, [{ request: APPROVE, body: asked }]);
    assert.deepEqual([toast(), $('.modal')], ['Lukisan added to this order.', null]);
    // 2000 × 250000 makes 500000000, and the pattern needs just the start of that amount. The s
    // flag lets the dot cross line breaks.
    assert.match($('#cart-panel .ticket-line')!.textContent!, /Lukisan.*Rp500\.000/s);
  });

  test('stays in its dialog while nobody approves, and never reaches another ticket', async t => {
    answerRequests(t as TestContext, { [APPROVE]: { data: { token: 'pin' } } });
    await openCustomItemEditor();
    fill({ name: 'Lukisan', price: '5' });
    await save();
    $('[data-admin-pin-cancel]')!.click();
    // The cancellation has to get through the save's finally block, which enables the button
    // again; otherwise the next save would return at once.
    await new Promise(setImmediate);
    assert.deepEqual([toast(), field('name').value], [undefined, 'Lukisan']);
    await save();
    // The save compares the array itself, so a new empty one is enough to stand for another
    // ticket.
    state.cart = [];
    await enterAdminPin('1945');
    assert.equal(state.cart.length, 0);
  });

  test('is changed in its place', async t => {
    answerRequests(t as TestContext, { [APPROVE]: { data: { token: 'pin' } } });
    const saved = { is_custom: true, name: 'Lukisan', quantity: 3, unitPrice: 9, priceOverride: 9, is_takeaway: true };
    setTicket([saved, line(1)]);
    await openCustomItemEditor(0);
    assert.deepEqual([field('quantity').value, field('price').value, field('is_takeaway').checked], ['3', '9', true]);
    // A gift costs 0 whatever its price field says, so the 9 must not reach the line.
    field('is_gift').checked = true;
    fill({ price: '9' });
    await save();
    await enterAdminPin('1945');
    assert.deepEqual(
      state.cart.map(({ name, unitPrice }) => [name, unitPrice]),
      [
        ['Lukisan', 0],
        ['Kopi', 20_000],
      ],
    );
  });

  test('is not for everybody', async () => {
    state.boot!.permissions = { pos: { read: true } };
    await openCustomItemEditor();
    assert.deepEqual([toast(), $('.modal')], ['Your role cannot add custom-priced items.', null]);
  });
});
