/*
 * Drives the item dialog in a simulated page against a service that keeps its records in memory,
 * and checks both what was sent and what is stored. The page's fetch is replaced by ask, which
 * notes the writes in sent and can lose one of them as cut says. The service lives through the
 * whole suite while the page and its state are set up anew for each test. The order of the tests
 * therefore matters: the first one makes Es Kopi Aren, which several later ones open and change,
 * and some count on the ids given so far.
 */
import assert from 'node:assert/strict';
import { after, afterEach, before, beforeEach, describe, mock, test } from 'node:test';
import { errorReply, serviceRoutes } from '../../../../sandbox/service/create-service';
import { openService } from '../../../../sandbox/service/open-service';
import { newRoutes, type Routes, type Service } from '../../../../sandbox/service/service';
import { usePage } from '../../../../tools/testing/page-globals';
import { until } from '../../../../tools/testing/until';
import * as offline from '../../../offline';
import { draw, html, nodesOf } from '../../../shared/page/html';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { connectDoubles } from '../../../subsystems';
import * as framework from '../../framework';
import '../categories/category-picker.script';
import '../checklists/ingredient-picker.script';
import '../checklists/topping-picker.script';
import '../drawer/reference-item-editor.script';
import '../fees/fee-editor.script';
import '../labels/item-labels.script';
import '../media/item-editor-media.script';
import '../menu-panel/item-multi-menu-panel.script';
import '../../../shared/prices/charges/checkout-charges.script';
import '../../../shared/prices/multi-menu-pricing.script';
import '../../../shared/prices/variant-pricing.script';
import { openItemEditor } from '../item-editor';
import { catalogVariantGroup } from '../item-variant-sections';
import '../item-variants.script';

describe('saving an item', () => {
  usePage();
  let service: Service;
  let routes: Routes;
  let close: () => void;
  // Written with a capital because the shorthand in the request headers uses the variable's name
  // as the header's name.
  let Cookie = '';
  /** The writes that the page has sent. */
  let sent: string[];
  /** What becomes of the write with this number. */
  let cut: { at: number; when: 'before' | 'after' } | null;

  // Opens the service with one outlet and one topping, fee and ingredient, which all get id 1, and
  // signs in once. The cookie of that reply goes with the requests of all the tests.
  before(async () => {
    const user = { company_id: 1, role: 'admin_store', active: true, password: 'kopi-aren' };
    const own = { store_id: 1, company_id: 1 };
    const opened = await openService(':memory:', {
      companies: [{ id: 1 }],
      stores: [{ id: 1, company_id: 1, name: 'Menteng', timezone: 'Asia/Jakarta' }],
      users: [{ ...user, id: 1, name: 'Ratna', email: 'ratna@kopi.example', store_ids: [1] }],
      roles: [],
      resources: {
        toppings: [{ ...own, id: 1, name: 'Extra shot', price: 5000 }],
        fees: [{ ...own, id: 1, name: 'Cup', fee_type: 'other', calculation: 'fixed', value: 1000, enabled: false }],
        ingredients: [{ ...own, id: 1, name: 'Beans', symbol: 'g', cost_per_unit: 200 }],
      },
      tables: {},
    });
    ({ service, close } = opened);
    routes = newRoutes().route('/', serviceRoutes(service)).onError(errorReply);
    const body = JSON.stringify({ email: 'ratna@kopi.example', password: 'kopi-aren' });
    const reply = await routes.request('/auth/login', { method: 'POST', body });
    Cookie = reply.headers.getSetCookie().join('; ');
  });
  afterEach(async () => {
    closeModal(true);
    // One turn of the timers lets work that closing has queued finish before the next test draws
    // its page.
    await new Promise(done => setTimeout(done));
  });
  after(() => {
    close();
    mock.restoreAll();
    Object.assign(state, { cache: {}, storeId: null, boot: null });
  });

  // Empties the log, the cut and the page's cache, and draws the bare places that dialogs and
  // messages need. The service's records are left as the earlier tests made them.
  beforeEach(() => {
    [sent, cut] = [[], null];
    draw(document.body, html`<div id="modal-root"></div><div id="toast-stack"></div><main id="main-content"></main>`);
    // The catalog behind the dialog is not under test, so drawing it is replaced by a function
    // that does nothing.
    connectDoubles({ offline, framework: { ...framework, renderCatalog: async () => {} } });
    // Some tests put their own fetch in place of this one. Setting it before each test means that
    // they need not put it back.
    mock.method(globalThis, 'fetch', ask);
    const all = { read: true, create: true, update: true, delete: true };
    const rights = ['items', 'variants', 'toppings', 'fees', 'ingredients', 'categories', 'tables', 'orders'];
    const permissions = Object.fromEntries(rights.map(right => [right, all]));
    const stores = [{ id: 1, name: 'Menteng', company_id: 1, timezone: 'Asia/Jakarta' }];
    Object.assign(state, { cache: {}, storeId: 1, boot: { user: { id: 1 }, stores, permissions, company: {} } });
  });

  // Stands in for the network. Reads go straight to the service and are not counted. A write is
  // noted first, so cut.at counts from 1: with at 2 and when "before", the second write never
  // reaches the service, while with "after" the service carries it out and only the answer is
  // lost. The page sees the same TypeError in both cases and cannot tell them apart.
  async function ask(url: string, options: RequestInit = {}): Promise<Response> {
    const { method = 'GET' } = options;
    const send = () => routes.request(url, { ...options, headers: { ...options.headers, Cookie } } as RequestInit);
    if (method === 'GET') return send();
    // Leaves a text that can be compared without knowing ids: a PUT to
    // /api/items/7/recipe?store_id=1 becomes "PUT items/N/recipe". Only the first number is
    // replaced.
    sent.push(`${method} ${url.replace(/^\/api\/|\?.*/g, '').replace(/\d+/, 'N')}`);
    const isCut = cut?.at === sent.length;
    if (isCut && cut!.when === 'before') throw new TypeError('Failed to fetch');
    const reply = await send();
    if (isCut) throw new TypeError('Failed to fetch');
    return reply;
  }

  const type = (selector: string, value: string, at = 0) => {
    const field = $$<HTMLInputElement>(selector)[at]!;
    field.value = value;
    // Setting a value from code raises no event, so the page would not notice the typing without
    // this one.
    field.dispatchEvent(new Event('input', { bubbles: true }));
  };
  const tick = (selector: string) => {
    const box = $<HTMLInputElement>(selector)!;
    box.checked = !box.checked;
    // As with typing, a box that is ticked from code tells nobody, so the change event is sent by
    // hand.
    box.dispatchEvent(new Event('change', { bubbles: true }));
  };
  // Presses save and waits until neither the form nor anything around it is busy, which is also
  // the case once the dialog has closed. It returns after a failed save just as after a good one.
  // The page has to mark itself busy during the submit event, because the first look comes right
  // after it.
  async function save(): Promise<void> {
    $('#resource-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    while ($('#resource-form [aria-busy], [aria-busy] #resource-form')) await new Promise(done => setImmediate(done));
  }
  const rowsOf = (kind: string, item: number) =>
    service.records.list(kind, { where: { item_id: item }, sort: 'sort_order' });
  // Returns a list, so that an item made twice shows up as two entries.
  const found = (name: string) => service.records.list('items').filter(item => item.name === name);

  /** Two sizes, a choice of sugar, an extra shot, a fee for the cup, and eighteen grams of beans. */
  async function fillIn(name: string): Promise<void> {
    await openItemEditor();
    type('[name="name"]', name);
    // The dot groups thousands, so this is stored as 22_000. Nobody types a price for the size
    // Small below; it is expected to have this one.
    type('[name="sell_price"]', '22.000');
    // Opens the rows for sizes. After this, the second argument of type picks the text and the
    // third the row, counted from 0.
    $('.prices .add')!.click();
    type('.catalog-option-name', 'Small');
    type('.catalog-option-name', 'Large', 1);
    type('.catalog-option-general', '27.000', 1);
    const sugar = catalogVariantGroup({ name: 'Sugar', values: [{ name: 'Less' }, { name: 'Normal' }] });
    $('.catalog-variant-list')!.append(nodesOf(sugar));
    for (const choice of ['.item-topping-check', '.catalog-fee-check', '.recipe-check']) tick(choice);
    type('.recipe-qty', '18');
  }

  // Reads the service's own records rather than the page, and gives one entry for each item of
  // that name. Comparing it with a list of one therefore also proves that nothing was made twice.
  function whatIsStored(name: string): unknown {
    return found(name).map(({ id, is_for_sale, cogs_per_unit }) => ({
      sizes: rowsOf('options', id).map(row => [row.name, row.general_price]),
      sugar: rowsOf('variants', id).map(row => row.name),
      more: ['item-toppings', 'item-fees', 'item-recipes'].map(kind => rowsOf(kind, id).length),
      is_for_sale,
      cogs_per_unit,
    }));
  }
  // What fillIn must lead to, however often the save was interrupted. The cost of 3600 comes from
  // the recipe: 18 grams of beans at 200 each.
  const whole = {
    sizes: [
      ['Small', 22_000],
      ['Large', 27_000],
    ],
    sugar: ['Less', 'Normal'],
    more: [1, 1, 1],
    is_for_sale: true,
    cogs_per_unit: 3600,
  };
  // The writes of an undisturbed save, in order. The item leads because the others need its id,
  // and the last request puts it on sale. Other tests find the place to cut by looking up a
  // request here, so a change in the order of saving has to be made here too.
  const requests = [
    'POST resources/items',
    'PUT items/N/recipe',
    'PUT items/N/toppings',
    'POST resources/options',
    'POST resources/options',
    'PUT items/N/variants',
    'PUT items/N/fees',
    'PATCH resources/items/N',
  ];

  test('sends the item first, and puts it on sale last', async () => {
    await fillIn('Es Kopi Aren');
    await save();
    assert.deepEqual(sent, requests);
    assert.deepEqual(whatIsStored('Es Kopi Aren'), [whole]);
  });

  // Loses every one of the eight writes once before and once after it arrives, which makes sixteen
  // items. The name holds the round, so found sees no item of another round.
  for (const when of ['before', 'after'] as const)
    test(`goes on where the network went, ${when} each request arrived`, async () => {
      for (let at = 1; at <= requests.length; at++) {
        const name = `Kopi ${when} ${at}`;
        sent = [];
        cut = { at, when };
        await fillIn(name);
        await save();
        // Marks where the first press ended, so that what the second press sends can be looked at
        // by itself.
        const stopped = sent.length;
        // The item itself is found at once, and the same press goes on with what belongs to it.
        const isFound = when === 'after' && at === 1;
        // After the first press the item is complete in two cases only: it was found again and the
        // press went on to the end, or just the answer to the final request was lost.
        const isWhole = isFound || (when === 'after' && at === requests.length);
        // With the first request lost on its way there is no item at all, which counts as not on
        // sale.
        assert.equal(found(name)[0]?.is_for_sale ?? false, isWhole, `nobody buys half of ${name}`);
        cut = null;
        if (!isFound) await save();
        assert.deepEqual(whatIsStored(name), [whole], name);
        if (isFound) continue;
        // Writes of the item itself are left out on both sides, as only its parts are compared
        // here.
        const again = sent.slice(stopped).filter(request => !request.includes('resources/items'));
        // A request that never arrived has to be sent again, so the rest starts with it; one that
        // arrived is done, so the rest starts after it. With at 3 and "before", that is the
        // toppings, two options, the variants and the fees.
        const rest = requests.slice(when === 'before' ? at - 1 : at).filter(one => !one.includes('resources/items'));
        // What replaces a whole part may be sent once more.
        const repeated = when === 'after' && /^PUT .*(recipe|toppings|fees)$/.test(requests[at - 1]!);
        // With at 3 and "after", the toppings come once more in front of the rest. Options and
        // variants get no such allowance: sending them again could make them twice, so they have
        // to be recognised.
        assert.deepEqual(again, repeated ? [requests[at - 1], ...rest] : rest, name);
      }
    });

  test('an item that got no answer is made once, however the service writes its list of labels', async () => {
    mock.method(globalThis, 'fetch', async (url: string, options: RequestInit = {}) => {
      const reply = await ask(url, options);
      const [made] = found('Es Cendol');
      if (options.method !== 'POST' || !made) return reply;
      // The service now holds the same labels with a space between them. A page that compared the
      // two as plain text would not know its own item and would make another.
      service.records.change('items', made, { labels_json: '["spicy", "nut"]' });
      throw new TypeError('Failed to fetch');
    });
    await openItemEditor();
    type('[name="name"]', 'Es Cendol');
    type('[name="sell_price"]', '15.000');
    type('[name="labels_json"]', '["spicy","nut"]');
    await save();
    // The item may already be found during the first press, which closes the form. Only a form
    // that is still open is sent again.
    if ($('#resource-form')) await save();
    assert.equal(found('Es Cendol').length, 1);
  });

  test('a size that got no answer is made once, also when the service has given it a code and a place', async () => {
    // The place in the list counts from 0 and the cut from 1, hence the added one: the fourth
    // write, which is the first size, is made but not answered.
    cut = { at: requests.indexOf('POST resources/options') + 1, when: 'after' };
    await fillIn('Kopi Tubruk');
    await save();
    const { id } = found('Kopi Tubruk')[0]!;
    // Changes fields of the size that the form did not fill in that way, so it has to be
    // recognised although it no longer equals what was sent.
    for (const size of service.records.list('options', { where: { item_id: id } }))
      service.records.change('options', size, { sku: `KT-${size.id}`, sort_order: 9 });
    cut = null;
    await save();
    // The names are sorted here because the changed place of one size decides the order in which
    // they are listed.
    assert.deepEqual(
      rowsOf('options', id)
        .map(({ name }) => name)
        .sort(),
      ['Large', 'Small'],
    );
  });

  test('variants that got no answer are known again in whatever order the service lists them', async () => {
    mock.method(globalThis, 'fetch', async (url: string, options: RequestInit = {}) => {
      const reply = await ask(url, options);
      // Turns round only the lists of variants that are read with a parent_id; writes and other
      // reads pass through. A body can be read only once, so a new response is made from it.
      if (options.method || !/variants.*parent_id/.test(url)) return reply;
      return Response.json({ data: (await reply.json()).data.reverse() });
    });
    cut = { at: requests.indexOf('PUT items/N/variants') + 1, when: 'after' };
    await fillIn('Kopi Durian');
    await save();
    cut = null;
    await save();
    assert.deepEqual(whatIsStored('Kopi Durian'), [whole]);
  });

  // Opens the item from the first test. Its recipe, toppings, fees and variants are untouched, and
  // the exact list shows that none of them is sent.
  test('a new price of one size writes the item and that size', async () => {
    await openItemEditor(found('Es Kopi Aren')[0]!.id);
    type('.catalog-option-general', '28.000', 1);
    await save();
    assert.deepEqual(sent, ['PATCH resources/items/N', 'PATCH resources/options/N']);
  });

  test('details typed on one screen leave the price alone that was changed on another', async () => {
    const { id } = found('Es Kopi Aren')[0]!;
    await openItemEditor(id);
    // Happens after the dialog has read the item, so the form still holds the older price. Sending
    // all fields would put it back.
    service.records.change('items', service.records.get('items', id)!, { sell_price: 25_000, cost_price: 900 });
    type('[name="details"]', 'With palm sugar');
    await save();
    const { sell_price, details } = service.records.get('items', id)!;
    assert.deepEqual([sell_price, details], [25_000, 'With palm sugar']);
  });

  test('a second manager is refused, reads why, and keeps what was typed', async () => {
    const { id } = found('Es Kopi Aren')[0]!;
    await openItemEditor(id);
    const [less] = rowsOf('variants', id);
    // Changed behind the open dialog. The variants are written as a whole, so going on would undo
    // this name; the save has to stop and leave both the record and the typed text alone.
    service.records.change('variants', less!, { name: 'Little' });
    type('.catalog-variant-name', 'None');
    await save();
    assert.match($('.form-failure')!.textContent, /Somebody else has changed the variants/);
    assert.equal($<HTMLInputElement>('.catalog-variant-name')!.value, 'None');
    assert.deepEqual(
      rowsOf('variants', id).map(({ name }) => name),
      ['Little', 'Normal'],
    );
  });

  test('a size that was deleted by a save that then failed comes back as a new one', async () => {
    const { id } = found('Es Kopi Aren')[0]!;
    await openItemEditor(id);
    const row = $('.catalog-option-row')!;
    row.remove();
    type('.catalog-variant-name', 'Half');
    // The item, the other size in its new place, the deletion, and then the variants.
    cut = { at: 4, when: 'before' };
    await save();
    // The very element that was removed returns, though the service no longer has its size. It
    // goes to the end of the list, which is why Small is expected after Large.
    $('.catalog-option-list')!.append(row);
    cut = null;
    await save();
    assert.deepEqual(
      rowsOf('options', id).map(({ name }) => name),
      ['Large', 'Small'],
    );
  });

  describe('beside somebody else', () => {
    /** An item with three sizes, a topping, a fee and an ingredient, open in its dialog. */
    async function open(name: string) {
      const own = { store_id: 1, company_id: 1 };
      const { id } = service.records.create('items', { ...own, name, sell_price: 20_000 });
      // The index from entries becomes the place of the size: Kecil 0, Sedang 1, Besar 2.
      for (const [sort_order, size] of ['Kecil', 'Sedang', 'Besar'].entries())
        service.records.create('options', { ...own, item_id: id, name: size, general_price: 20_000, sort_order });
      await put(id, 'toppings', { toppings: [{ topping_id: 1, required: false, max_quantity: 3 }] });
      await put(id, 'fees', { fee_ids: [1] });
      await put(id, 'recipe', { ingredients: [{ ingredient_id: 1, quantity: 18 }] });
      await openItemEditor(id);
      // Looks the size up when it is called, so it gives the record as it stands at that moment.
      return { id, size: (name: string) => rowsOf('options', id).find(row => row.name === name)! };
    }
    // Plays the other person: it goes to the service directly, so it neither appears in sent nor
    // counts towards a cut.
    const put = (id: number, part: string, fields: object) =>
      routes.request(`/api/items/${id}/${part}`, {
        method: 'PUT',
        headers: { Cookie },
        body: JSON.stringify(fields),
      });
    const removeRow = (at: number) => $$('.catalog-option-row')[at]!.remove();
    const sizes = (id: number) => rowsOf('options', id).map(row => [row.name, row.general_price]);

    test('keeps the price of a size that was only moved here', async () => {
      const { id, size } = await open('Es Jeruk');
      service.records.change('options', size('Besar'), { general_price: 31_000 });
      // Without Kecil, Besar moves from place 2 to 1 and has to be written for that alone. Its
      // price was not touched here, so the 31_000 of the other person must survive.
      removeRow(0);
      type('.catalog-option-general', '21.000');
      await save();
      assert.deepEqual(sizes(id), [
        ['Sedang', 21_000],
        ['Besar', 31_000],
      ]);
    });

    test('goes on without a size that was deleted, and makes it anew when it was changed here', async () => {
      const { id, size } = await open('Es Teler');
      for (const name of ['Kecil', 'Sedang', 'Besar']) service.records.remove('options', size(name));
      // Leaves Kecil, whose price is changed next, and Besar, which merely moves up. Only the
      // change typed here is a reason to make a deleted size again, so one size remains.
      removeRow(1);
      type('.catalog-option-general', '25.000');
      await save();
      assert.equal($('#resource-form'), null);
      assert.deepEqual(sizes(id), [['Kecil', 25_000]]);
    });

    test('makes no size twice when another outlet is opened while it is saved', async () => {
      const { id } = await open('Es Oyen');
      mock.method(globalThis, 'fetch', (url: string, options: RequestInit = {}) => {
        // The outlet changes in the middle of the save, with the first PATCH. If later reads
        // followed it, they would find no sizes and the save could take the existing ones for
        // missing.
        if (options.method === 'PATCH') state.storeId = 2;
        // The other outlet has no such item.
        return url.includes('store_id=2') ? Response.json({ data: [] }) : ask(url, options);
      });
      type('.catalog-option-general', '21.000');
      await save();
      assert.deepEqual(sizes(id), [
        ['Kecil', 21_000],
        ['Sedang', 20_000],
        ['Besar', 20_000],
      ]);
    });

    test('toppings, fees and the recipe keep what both have chosen', async () => {
      const own = { store_id: 1, company_id: 1 };
      const more = (kind: string, fields: object) => {
        // These become numbers 2 and 3 of their kinds, after the one from the start. The ids below
        // rely on it, so no earlier test may add a topping, fee or ingredient.
        for (const name of ['Jelly', 'Susu oat']) service.records.create(kind, { ...own, name, ...fields });
      };
      more('toppings', { price: 4000 });
      more('fees', { fee_type: 'other', calculation: 'fixed', value: 500 });
      more('ingredients', { symbol: 'g', cost_per_unit: 10 });
      const { id } = await open('Es Campur');
      // The other person adds number 3 while number 2 is ticked here. Both have to stay, with the
      // stored rows first and the one from here behind them: 1, 3, 2.
      await put(id, 'toppings', { toppings: [1, 3].map(topping_id => ({ topping_id, required: false })) });
      await put(id, 'fees', { fee_ids: [1, 3] });
      await put(id, 'recipe', { ingredients: [1, 3].map(ingredient_id => ({ ingredient_id, quantity: 18 })) });
      tick('.item-topping-check[data-topping-id="2"]');
      tick('.catalog-fee-check[value="2"]');
      type('.recipe-qty', '20');
      await save();
      const stored = (kind: string, name: string) => rowsOf(kind, id).map(row => row[name]);
      assert.deepEqual(stored('item-toppings', 'topping_id'), [1, 3, 2]);
      assert.deepEqual(stored('item-fees', 'fee_id'), [1, 3, 2]);
      assert.deepEqual(stored('item-recipes', 'quantity'), [20, 18]);
    });
  });

  test('an item that is deleted late closes no other that was opened meanwhile', async () => {
    const [gone, next] = ['Es Kacang', 'Es Buah'].map(name =>
      service.records.create('items', { store_id: 1, company_id: 1, name, sell_price: 20_000 }),
    );
    let answer = () => {};
    mock.method(globalThis, 'fetch', async (url: string, options: RequestInit = {}) => {
      // Holds the deletion back until answer is called. Until then answer does nothing; the
      // waiting request puts its own release there.
      if (options.method === 'DELETE') await new Promise<void>(done => (answer = done));
      return ask(url, options);
    });
    globalThis.confirm = () => true;
    await openItemEditor(gone!.id);
    $('[data-delete-item]')!.click();
    await openItemEditor(next!.id);
    type('[name="name"]', 'Es Buah Segar');
    answer();
    await until(() => !service.records.get('items', gone!.id));
    // The record is gone before the page has dealt with the reply, so the page gets one more turn
    // to close the wrong dialog if it were going to.
    await new Promise(done => setTimeout(done));
    assert.equal($<HTMLInputElement>('[name="name"]')?.value, 'Es Buah Segar');
  });

  test('a tax of the item stays linked out of sight, and a typed cost is not replaced by that of the recipe', async () => {
    const own = { store_id: 1, company_id: 1 };
    const tax = { name: 'PB1', fee_type: 'tax', calculation: 'percentage', value: 10, is_global: false };
    const { id: fee_id } = service.records.create('fees', { ...own, ...tax });
    const { id } = service.records.create('items', { ...own, name: 'Es Doger', sell_price: 20_000 });
    service.records.create('item-fees', { ...own, item_id: id, fee_id });
    // The typed cost and the one from the recipe differ, 5000 and 7500, so the check at the end
    // shows which of them was written back.
    const size = { name: 'Besar', general_price: 20_000, cost_price: 5000, cogs_per_unit: 7500 };
    service.records.create('options', { ...own, item_id: id, ...size });
    await openItemEditor(id);
    // The tax has no box in the form, so it cannot be read from there. The first box, ticked
    // below, is that of the cup.
    assert.equal($(`.catalog-fee-check[value="${fee_id}"]`), null);
    type('.catalog-option-general', '21.000');
    tick('.catalog-fee-check');
    await save();
    const stored = (kind: string, name: string) => rowsOf(kind, id).map(row => row[name]);
    assert.deepEqual([stored('item-fees', 'fee_id').sort(), stored('options', 'cost_price')], [[1, fee_id], [5000]]);
  });

  test('the price of the item shows itself when it is what a save lacks', async () => {
    const own = { store_id: 1, company_id: 1 };
    const { id } = service.records.create('items', { ...own, name: 'Teh', sell_price: null });
    service.records.create('variants', { ...own, item_id: id, name: 'Pot', group_name: 'Size', general_price: 30_000 });
    await openItemEditor(id);
    const row = $('.default-price')!;
    $('.prices [data-remove-variant]')!.click();
    await new Promise(done => setTimeout(done));
    // Still hidden after the last size is gone, which shows that it is the save that brings the
    // row out.
    assert.equal(row.hidden, true);
    await save();
    // Nothing was sent: the missing price is noticed before the first request.
    assert.deepEqual([row.hidden, sent], [false, []]);
    assert.equal($('[name="sell_price"]')!.getAttribute('aria-invalid'), 'true');
  });
});
