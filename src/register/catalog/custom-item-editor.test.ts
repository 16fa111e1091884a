import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData } from '../../../tools/testing/register-data';
import { draw, html } from '../../shared/html';
import type { CartLine, Category } from '../../shared/records';
import { $, $$ } from '../../shell/dom';
import { emptyCartMeta, state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import { openCustomItemEditor } from './custom-item-editor';

describe('something that is in no catalog', () => {
  usePage();
  let approve: () => Promise<{ token: string } | null>;
  before(() => {
    mock.timers.enable({ apis: ['setTimeout'] });
    connectDoubles({
      ticket: {
        syncCartMeta: () => {},
        refreshCart: () => {},
        refuseWhileSending: () => false,
        authorizePosLinePrice: () => approve() as never,
      },
    });
  });
  beforeEach(() => {
    draw(document.body, html`<div id="modal-root"></div><div id="toast-stack"></div>`);
    approve = async () => null;
    const categories = [
      { id: 4, name: 'Seni', active: 1 },
      { id: 5, name: 'Lama', active: 0 },
    ] as Category[];
    Object.assign(state, { route: 'pos', posData: registerData({ categories }), cart: [] });
    state.boot = { user: { id: 1 }, permissions: { pos: { read: true }, orders: { create: true } } } as never;
  });
  after(() => {
    mock.timers.reset();
    Object.assign(state, { route: 'dashboard', posData: null, cart: [], boot: null, cartMeta: emptyCartMeta() });
  });

  const field = (name: string) => $<HTMLInputElement>(`#custom-item-form [name="${name}"]`)!;
  const fill = (values: Record<string, string>) => {
    for (const [name, value] of Object.entries(values)) field(name).value = value;
  };
  async function save(): Promise<void> {
    $('#custom-item-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    await new Promise(done => setImmediate(done));
  }
  const toast = () => $$('.toast span').pop()?.textContent;

  test('is sold at the price that was typed, once that is approved', async () => {
    approve = async () => ({ token: 'pin' });
    await openCustomItemEditor();
    assert.deepEqual(
      [...$<HTMLSelectElement>('select')!.options].map(({ text }) => text),
      ['No category', 'Seni'],
    );
    fill({ name: '  ', price: '250000' });
    await save();
    assert.equal(state.cart.length, 0, 'a name of blanks');
    fill({ name: ' Lukisan ', category: '4', quantity: '2', notes: ' lobi ', price: '250.000' });
    await save();
    assert.equal(state.cart.length, 0, 'not for 250 rupiah');
    field('price').dispatchEvent(new Event('input'));
    await save();
    const { name, custom_category_id, custom_category_name, quantity, notes, ...line } = state.cart[0]!;
    assert.deepEqual(
      [name, custom_category_id, custom_category_name, quantity, notes],
      ['Lukisan', 4, 'Seni', 2, 'lobi'],
    );
    assert.deepEqual([line.unitPrice, line.priceOverride, line.priceApprovalToken], [250_000, 250_000, 'pin']);
    assert.deepEqual([toast(), $('.modal')], ['Lukisan added to this order.', null]);
  });

  test('stays in its dialog while nobody approves, and never reaches another ticket', async () => {
    await openCustomItemEditor();
    fill({ name: 'Lukisan', price: '5' });
    approve = () => Promise.reject(Object.assign(new Error('Cancelled'), { code: 'ADMIN_APPROVAL_CANCELLED' }));
    await save();
    assert.deepEqual([toast(), field('name').value], [undefined, 'Lukisan']);
    approve = async () => {
      state.cart = [];
      return null;
    };
    await save();
    assert.equal(state.cart.length, 0);
  });

  test('is changed in its place', async () => {
    const other: CartLine = { item_id: 1, name: 'Kopi', quantity: 1, unitPrice: 5 };
    const saved = { is_custom: true, name: 'Lukisan', quantity: 3, unitPrice: 9, priceOverride: 9, is_takeaway: true };
    state.cart = [saved, other];
    await openCustomItemEditor(0);
    assert.deepEqual([field('quantity').value, field('price').value, field('is_takeaway').checked], ['3', '9', true]);
    field('is_gift').checked = true;
    fill({ price: '9' });
    await save();
    assert.deepEqual(
      state.cart.map(({ name, unitPrice }) => [name, unitPrice]),
      [
        ['Lukisan', 0],
        ['Kopi', 5],
      ],
    );
  });

  test('is not for everybody', async () => {
    state.boot!.permissions = { pos: { read: true } };
    await openCustomItemEditor();
    assert.deepEqual([toast(), $('.modal')], ['Your role cannot add custom-priced items.', null]);
  });
});
