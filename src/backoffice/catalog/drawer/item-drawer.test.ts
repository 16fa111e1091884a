/*
 * Opens the item editor on a simulated page and works its drawer through the same fields, buttons
 * and events that a user would. Replies come from a table of rows that each test fills before
 * opening, and the results are read from the fields or from the functions that collect the form
 * for saving. The application state is shared by the tests, so it is set up before each one, and
 * the dialog is closed after it. Tests that open the editor repeatedly with other rows also empty
 * the cache between the rounds.
 */
import assert from 'node:assert/strict';
import { after, afterEach, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import * as offline from '../../../offline';
import { draw, html } from '../../../shared/page/html';
import type { Combo } from '../../../shared/records';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { connectDoubles } from '../../../subsystems';
import * as framework from '../../framework';
import type { Option, Variant } from '../catalog-records';
import '../categories/category-picker.script';
import '../checklists/ingredient-picker.script';
import '../checklists/topping-picker.script';
import '../fees/fee-editor.script';
import '../labels/item-labels.script';
import '../media/item-editor-media.script';
import '../menu-panel/item-multi-menu-panel.script';
import '../../../shared/prices/charges/checkout-charges.script';
import '../../../shared/prices/multi-menu-pricing.script';
import '../../../shared/prices/variant-pricing.script';
import { openItemEditor } from '../item-editor';
import { collectItemSaleSchedules } from '../item-sale-windows';
import { itemBody } from '../item-save/item-body';
import '../item-variants.script';
import './reference-item-editor.script';

/**
 * A required choice of the Sugar group with its id in its SKU. What a test passes in more replaces
 * these values, the group included.
 */
const sugar = (id: number, name: string, more: Partial<Variant> = {}): Variant => ({
  id,
  item_id: 1,
  name,
  group_name: 'Sugar',
  selection_type: 'multiple',
  is_required: true,
  sku: `S${id}`,
  ...more,
});

describe("the item's drawer", () => {
  usePage();
  let rows: Record<string, object[]>;

  beforeEach(() => {
    draw(document.body, html`<div id="modal-root"></div><div id="toast-stack"></div><main id="main-content"></main>`);
    connectDoubles({ offline, framework });
    rows = { items: [{ id: 1, name: 'Teh', sell_price: 9000, is_weighing_item: 1, selling_unit: 'Gram' }] };
    // The last part of the path picks the reply: a request for /api/resources/fees?store_id=7 gets
    // rows.fees. What a test has not filled in comes back as an empty list, so the drawer's other
    // requests succeed without any setup.
    mock.method(globalThis, 'fetch', async (url: string) => {
      const { pathname } = new URL(url, 'http://x');
      return Response.json({ data: rows[pathname.split('/').at(-1)!] ?? [] });
    });
    const all = { read: true, create: true, update: true, delete: true };
    const permissions = { items: all, variants: all };
    const stores = [{ id: 7, name: 'Menteng', company_id: 3, timezone: 'Asia/Jakarta' }];
    // The empty cache makes each test read its own rows instead of those of the test before.
    Object.assign(state, { cache: {}, storeId: 7, boot: { user: { id: 1 }, stores, permissions, company: {} } });
  });
  // Its menus are still on their way.
  afterEach(async () => {
    closeModal(true);
    await turn();
  });
  after(() => {
    mock.restoreAll();
    Object.assign(state, { cache: {}, storeId: null, boot: null });
  });

  const form = () => $<HTMLFormElement>('#resource-form')!;
  // Waits for one timer, by which time promise callbacks that were already due have run. Handlers
  // that await something need this before their result is checked.
  const turn = () => new Promise(done => setTimeout(done));
  // Setting a value by script fires no events, so both are sent: some parts of the form may listen
  // for input and others for change.
  const change = (selector: string, value: string) => {
    const field = $<HTMLInputElement>(selector)!;
    field.value = value;
    for (const event of ['input', 'change']) field.dispatchEvent(new Event(event, { bubbles: true }));
  };
  const names = (selector: string) => $$<HTMLInputElement>(selector).map(({ value }) => value);

  test('a variant that is taken away and chosen again is the same one, and on sale', async () => {
    rows['variants'] = [sugar(5, 'Less', { is_for_sale: 0 }), sugar(6, 'None', { is_for_sale: 0 })];
    await openItemEditor(1);
    $('.chip [data-variant]')!.click();
    assert.deepEqual(names('.catalog-variant-name'), ['None']);
    $('[data-add-variant]')!.click();
    await turn();
    const [less] = $$<HTMLInputElement>('.variant-choices .choice input');
    // Less is no longer chosen but None still is, so the box of the group is neither ticked nor
    // empty.
    assert.deepEqual(
      [less!.checked, $<HTMLInputElement>('.variant-choices [data-group]')!.indeterminate],
      [false, true],
    );
    less!.checked = true;
    $('[data-apply]')!.click();
    await turn();
    const again = globalThis
      .NalvoItemVariants!.collect(form())
      .map(({ id, sku, is_required, is_for_sale }) => [id, sku, is_required, is_for_sale]);
    // The id and SKU show that the stored variant was taken up again rather than a new one made.
    // It now stands last, and is on sale although it was stored with is_for_sale 0; None, which
    // was not touched, stays off sale.
    assert.deepEqual(again, [
      [6, 'S6', true, false],
      [5, 'S5', true, true],
    ]);
  });

  test('a priced group stands with the prices, and allows no second way to set them', async () => {
    // The general price is what sets Pot apart: its group goes to the price rows, while None,
    // without a price, remains a chip.
    rows['variants'] = [sugar(5, 'Pot', { group_name: 'Size', general_price: 20_000 }), sugar(6, 'None')];
    await openItemEditor(1);
    assert.deepEqual(names('.prices .catalog-variant-name'), ['Pot']);
    assert.equal($('.default-price')!.hidden, true);
    assert.equal($<HTMLButtonElement>('.prices > .add')!.disabled, true);
    assert.deepEqual(
      $$('.chip').map(chip => chip.firstChild!.textContent),
      ['None'],
    );
  });

  test('a choice that adds to the price says so', async () => {
    rows['variants'] = [sugar(5, 'Less'), sugar(6, 'Palm', { price_delta: 2000 })];
    await openItemEditor(1);
    // The text of a chip includes the × of its remove button, hence the sign at the end.
    assert.deepEqual(
      $$('.chip').map(chip => chip.textContent),
      ['Less×', 'Palm + Rp2.000×'],
    );
  });

  test('whoever deletes a dish is told which combos include it', async () => {
    const questions: (string | undefined)[] = [];
    // push returns the new length, so the answer is false: the question is recorded and the
    // deletion declined.
    globalThis.confirm = question => !questions.push(question);
    const posComboCatalog = async () => [{ name: 'Paket Pagi', items: [{ item_id: 1 }] }] as Combo[];
    connectDoubles({ offline, framework, registerCatalog: { posComboCatalog } });
    await openItemEditor(1);
    $('[data-delete-item]')!.click();
    // The question is asked after the note about combos has been awaited, so it is not there yet
    // right after the click.
    await turn();
    const note = 'These combos include what you delete, and may go off sale: Paket Pagi';
    assert.deepEqual(questions, [`Teh\n\n${note}\n\nDelete item?`]);
  });

  test('a service that takes long to tell of combos holds no deletion up', async t => {
    const questions: (string | undefined)[] = [];
    globalThis.confirm = question => !questions.push(question);
    // This promise never settles, so the question can appear only if the drawer stops waiting by
    // itself.
    connectDoubles({ offline, framework, registerCatalog: { posComboCatalog: () => new Promise(() => {}) } });
    await openItemEditor(1);
    // The mock clock starts after the editor has opened, so that opening runs on real timers. It
    // is reset before turn(), which needs a real timeout to finish.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    $('[data-delete-item]')!.click();
    t.mock.timers.tick(1500);
    t.mock.timers.reset();
    await turn();
    // Without a note its paragraph is left out altogether, with no empty lines in its place.
    assert.deepEqual(questions, ['Teh\n\nDelete item?']);
  });

  test('a scanner in the field for the barcode saves nothing', async () => {
    await openItemEditor(1);
    const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
    // dispatchEvent returns false when a listener has prevented the default, which for Enter in a
    // field would be to submit the form.
    assert.equal($('[name="barcode"]')!.dispatchEvent(enter), false);
  });

  test('the first of several prices is the one that the item had; arrow keys put them in order', async () => {
    rows['options'] = [] satisfies Option[];
    await openItemEditor(1);
    $('.prices .add')!.click();
    // One press makes two rows: the price that the item had, 9.000, and an empty one for the new
    // price.
    assert.deepEqual(names('.catalog-option-name'), ['Default price', '']);
    assert.deepEqual(names('.catalog-option-general'), ['9.000', '']);
    change('.catalog-option-row:last-child .catalog-option-name', 'Large');
    const grip = $('.catalog-option-row:last-child .grip')!;
    // The first press moves Large to the top. The second finds nothing above it and must leave the
    // order alone.
    for (let press = 0; press < 2; press++)
      grip.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowUp', bubbles: true }));
    assert.deepEqual(names('.catalog-option-name'), ['Large', 'Default price']);
    await openItemEditor(1);
    // An empty price has to be carried over as empty; a 0 in the first row would be a real price
    // that nobody typed.
    change('[name="sell_price"]', '');
    $('.prices .add')!.click();
    assert.deepEqual(names('.catalog-option-general'), ['', ''], 'none is typed yet, which is not nothing');
  });

  test('usual amounts have names, and weight and time are never both on', async () => {
    await openItemEditor(1);
    const unit = () => $<HTMLSelectElement>('.sales-unit select')!;
    const shown = () => unit().selectedOptions[0]!.textContent;
    // The stored word is 'Gram', which the list has to recognise as its own 'g'.
    assert.equal(shown(), 'g', 'an older way to write it');
    change('.sales-unit select', '4');
    assert.deepEqual(
      [names('[name="selling_unit"]'), names('[name="quantity_multiplier"]')],
      [['g'], ['28,349523125']],
    );
    // 250 matches none of the listed amounts, so the list falls back to Custom while the typed
    // number stays.
    change('[name="quantity_multiplier"]', '250');
    assert.equal(shown(), 'Custom');
    const time = $<HTMLInputElement>('[name="is_time_item"]')!;
    time.checked = true;
    time.dispatchEvent(new Event('change', { bubbles: true }));
    assert.equal($<HTMLInputElement>('[name="is_weighing_item"]')!.checked, false);
    assert.equal(shown(), 'Custom', 'twenty minutes');
    // If 1 were taken for a listed amount, the list would leave Custom while the user is still
    // typing 15.
    change('[name="time_unit_minutes"]', '1');
    assert.equal(shown(), 'Custom', 'the first digit of 15');
  });

  test('a stock in pieces is counted in what the item is sold by, whichever unit that becomes', async () => {
    Object.assign(rows['items']![0]!, { is_weighing_item: 0, selling_unit: 'g', stock_tracking_enabled: 1 });
    await openItemEditor(1);
    const [weighing, stockUnit] = [
      $<HTMLInputElement>('[name="is_weighing_item"]')!,
      $<HTMLInputElement>('[name="stock_unit"]')!,
    ];
    // With no stock unit of its own, the field follows the sales unit: g, then kg, then empty once
    // weighing is off. A typed word such as roll is not replaced when weighing is switched on
    // again.
    weighing.click();
    assert.equal(stockUnit.value, 'g');
    change('.sales-unit select', '3');
    assert.equal(stockUnit.value, 'kg');
    weighing.click();
    assert.equal(stockUnit.value, '');
    change('[name="stock_unit"]', 'roll');
    weighing.click();
    assert.equal(stockUnit.value, 'roll');
  });

  test('pieces that were counted already stay pieces, and single kilos are kilos', async () => {
    // Each row gives the stored item and, last, the stock unit expected once the sales unit is g.
    // A stock of 48 without a unit that is sold per 100 g stays without one, as 48 would otherwise
    // turn from pieces into grams. An item sold by single kilos has its stock in kg, and keeps
    // that when the sales unit changes.
    for (const [is_weighing_item, selling_unit, quantity_multiplier, stock_unit, stock_quantity, unit] of [
      [1, 'g', 100, '', 48, ''],
      [1, 'g', 100, 'pcs', 48, 'pcs'],
      [1, 'g', 100, '', 0, ''],
      [0, 'g', 100, '', 48, ''],
      [0, 'g', 1, '', 48, ''],
      [1, 'kg', 1, '', 48, 'kg'],
    ] as const) {
      const sold = { is_weighing_item, selling_unit, quantity_multiplier };
      Object.assign(rows['items']![0]!, { ...sold, stock_tracking_enabled: 1, stock_unit, stock_quantity });
      // Without this the editor could show the record cached in the round before.
      Object.assign(state, { cache: {} });
      await openItemEditor(1);
      if (!is_weighing_item) $('[name="is_weighing_item"]')!.click();
      change('[name="selling_unit"]', 'g');
      assert.equal($<HTMLInputElement>('[name="stock_unit"]')!.value, unit);
    }
  });

  test('what is in stock keeps its measure; the word for pieces can be corrected', async () => {
    // With 24 in stock, pcs may become bungkus, another word for the same count, but not kg, which
    // would change what 24 means. With 0 in stock there is nothing to misread, so kg is accepted.
    for (const [is_weighing_item, stock_unit, stock_quantity, typed, accepted] of [
      [0, 'pcs', 24, 'bungkus', true],
      [0, '', 24, 'bungkus', true],
      [0, 'pcs', 24, 'kg', false],
      [0, 'pcs', 0, 'kg', true],
      [0, 'kg', 24, 'g', false],
      [1, 'pcs', 24, 'bungkus', false],
    ] as const) {
      const sold = { is_weighing_item, selling_unit: 'g', quantity_multiplier: 100 };
      Object.assign(rows['items']![0]!, { ...sold, stock_tracking_enabled: 1, stock_unit, stock_quantity });
      Object.assign(state, { cache: {} });
      await openItemEditor(1);
      const unit = $<HTMLInputElement>('[name="stock_unit"]')!;
      change('[name="stock_unit"]', typed);
      // A script can set the value of a read-only field, so validity alone would not show that a
      // user cannot change it.
      assert.equal(!unit.readOnly && unit.checkValidity(), accepted, `${stock_quantity} ${stock_unit}: ${typed}`);
    }
  });

  test('sale windows keep what the drawer does not show, and are refused when they never open', async () => {
    // The window runs past midnight, from 22:00 to 02:00, which has to be accepted although the
    // end is the smaller time.
    const stored = { enabled: 1, weekdays: '1,3', table_group_id: 9, table_ids: [4], daily_start_time: '22:00' };
    rows['schedules'] = [{ ...stored, daily_end_time: '02:00' }];
    await openItemEditor(1);
    const [window] = collectItemSaleSchedules(form());
    assert.deepEqual(window, {
      start_time: null,
      end_time: null,
      weekdays: [1, 3],
      daily_start_time: '22:00',
      daily_end_time: '02:00',
      table_group_id: 9,
      table_ids: [4],
      enabled: true,
    });
    for (const day of $$<HTMLInputElement>('.window-weekday')) day.checked = false;
    assert.throws(() => collectItemSaleSchedules(form()), /at least one weekday/);
    // The weekdays are still unticked here, yet the error is about the end: a window that is
    // switched off is still refused when its dates are reversed.
    change('.window-start', '2026-03-02T10:00');
    change('.window-end', '2026-03-02T09:00');
    $<HTMLInputElement>('.window-enabled')!.checked = false;
    assert.throws(() => collectItemSaleSchedules(form()), /end must be later/);
  });

  test('an item that is edited while it is sold out goes back to where it was sold', async () => {
    const item = { id: 1, name: 'Teh', is_for_sale: 0, menu_access_json: '{"qr_enabled":false}' } as const;
    rows['items'] = [item];
    await openItemEditor(1);
    // The stored qr_enabled must survive the edit. The empty lists are what the form adds for
    // channels and sales types.
    assert.deepEqual(itemBody(form(), item)['menu_access'], { qr_enabled: false, channels: [], sales_type_ids: [] });
  });

  test('an item that was sold only at a table that is gone can be freed', async () => {
    state.boot!.permissions['tables'] = { read: true };
    // The window names table 4 while the reply for tables is empty, so its tile has to come from
    // the window itself. A press then takes the table out.
    rows['schedules'] = [{ enabled: 1, table_ids: [4] }];
    await openItemEditor(1);
    $('.choice-tiles .window-table')!.click();
    assert.deepEqual(collectItemSaleSchedules(form())[0]!.table_ids, []);
  });
});
