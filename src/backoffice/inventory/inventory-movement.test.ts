/*
 * Runs the movement dialog against a service played by a replaced `fetch`: reads answer with one
 * ingredient, and writes are kept in `booked`. Both tests open the dialog afresh and press its
 * submit button. The switch for lost replies stays on once it is set, so the test that sets it
 * comes last.
 */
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
  let booked: { quantity: string }[];
  let isReplyLost = false;
  const { fetch } = globalThis;

  before(() => {
    connectAllBut({});
    Object.assign(state, { storeId: 1, cache: {} });
    globalThis.fetch = async (_url, { method = 'GET', body } = {}) => {
      // Stock starts at 10 and grows by what was booked, so after one movement of 1 a read gives
      // 11.
      const stock_quantity = booked.reduce((sum, { quantity }) => sum + Number(quantity), 10);
      if (method === 'GET')
        return Response.json({ data: [{ id: 4, name: 'Susu', stock_quantity, cost_per_unit: 21_500 }] });
      booked.push(JSON.parse(String(body)));
      // The booking is already kept at this point: the write took place and only its answer is
      // lost.
      if (isReplyLost) throw new TypeError('Failed to fetch');
      return Response.json({ data: { id: 1 } }, { status: 201 });
    };
  });
  after(() => {
    globalThis.fetch = fetch;
  });

  const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector);
  async function open(): Promise<void> {
    // An emptied cache makes the dialog read the ingredient from the replaced `fetch` again.
    Object.assign(state, { cache: {} });
    booked = [];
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
    // The second press comes before any reply and must not book again.
    press();
    await until(isClosed);
    // The dots typed group thousands, so `1.500` is sent as `1500`.
    const typed = { ingredient_id: 4, movement_type: 'in', quantity: '1500', unit_cost: '25000', notes: '' };
    assert.deepEqual(booked, [typed]);
  });

  test('that got no answer may be there: the stock is shown as it is now, for the person to decide', async () => {
    await open();
    isReplyLost = true;
    press();
    await until(() => !find('.form-failure')!.hidden);
    assert.match(find('.form-failure')!.textContent!, /may have been saved/);
    // The untouched quantity of 1 was booked on top of 10.
    assert.match(find('.modal-head')!.textContent!, /Currently 11 units on hand/);
    assert.equal(booked.length, 1);
  });
});
