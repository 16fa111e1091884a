import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { draw, html } from '../../shared/page/html';
import { state } from '../../shell/state';
import { openInventoryMovement } from './inventory-movement';

describe('a movement of an ingredient', () => {
  usePage();
  let booked: Map<string, unknown>;
  /** How many replies get lost. */
  let lost = 0;
  const { fetch } = globalThis;

  before(() => {
    connectAllBut({});
    Object.assign(state, { storeId: 1, cache: {} });
    globalThis.fetch = async (_url, { method = 'GET', body, headers } = {}) => {
      if (method === 'GET')
        return Response.json({ data: [{ id: 4, name: 'Susu', stock_quantity: 10, cost_per_unit: 21_500 }] });
      const name = new Headers(headers).get('X-Nalvo-Offline-Operation-Id');
      booked.set(name!, JSON.parse(String(body)));
      if (lost-- > 0) throw new TypeError('Failed to fetch');
      return Response.json({ data: { id: 1 } }, { status: 201 });
    };
  });
  after(() => {
    globalThis.fetch = fetch;
  });

  const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector);
  async function open(): Promise<void> {
    Object.assign(state, { cache: {} });
    booked = new Map();
    draw(document.body, html`<main id="main-content"></main><div id="modal-root"></div><div id="toast-stack"></div>`);
    await openInventoryMovement('4');
  }
  const press = () => find('.modal [type="submit"]')!.click();
  const isClosed = () => !find('.modal form');

  test('is booked once, as it was typed', async () => {
    await open();
    find<HTMLInputElement>('[name="quantity"]')!.value = '1.500';
    find<HTMLInputElement>('[name="unit_cost"]')!.value = '25.000';
    press();
    press();
    await until(isClosed);
    const typed = { ingredient_id: 4, movement_type: 'in', quantity: '1500', unit_cost: '25000', notes: '' };
    assert.deepEqual([...booked.values()], [typed]);
  });

  test('goes out again under the same name when its reply got lost', async () => {
    await open();
    lost = 1;
    press();
    await until(() => !find('.form-failure')!.hidden);
    press();
    await until(isClosed);
    assert.equal(booked.size, 1);
  });
});
