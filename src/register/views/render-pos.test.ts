/*
 * Runs `renderPOS` against a test page and a register service whose answers each test can replace,
 * and then checks the title, the address, the shared state and the paths that were asked for.
 * Every test starts with a freshly drawn main page and with doubles for the connected subsystems.
 * Going offline works only where a test has set `savedCopy`. Much of the behaviour depends on
 * timing, so many tests hold an answer back or change the state in the middle of a drawing.
 */
import assert from 'node:assert/strict';
import { after, afterEach, before, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { drawMainPage, MAIN_PAGE, refused } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { useRegisterService } from '../../../tools/testing/register-service';
import type { PosData } from '../../shared/records';
import { $ } from '../../shell/dom';
import { beginCacheGeneration, beginCacheGenerationKeeping } from '../../shell/request/request-cache';
import { page, state } from '../../shell/state';
import * as drafts from '../ticket/drafts/pos-ticket-drafts';
import { cashierSavedDrafts } from '../ticket/drafts/ticket-draft';
import { toggleTicketOperations } from '../ticket/panel/ticket-operations';
import { canShowLoadedPosView } from './opening/painted-data';
import { refreshShownView } from './register-view-utilities';
import { priceBehindSearch, renderPOS } from './render-pos';
import { noteMenuVisit } from './view-resolution';

/**
 * Gives work that nobody awaits, such as timers and reads in the background, 20 ms to finish.
 */
const settled = () => new Promise(done => setTimeout(done, 20));

describe("the register's view", () => {
  usePage(MAIN_PAGE);
  const service = useRegisterService();
  // Filled by the doubles that some tests connect: one 'later' for each time a live refresh was
  // put off.
  const calls: string[] = [];
  let savedCopy: PosData | undefined;

  const title = () => $('#main-content h1')?.textContent;
  const text = () => $('#main-content')!.textContent!;
  // Counts the access checks so far; comparing two counts tells whether a drawing asked the
  // service again.
  const access = () => service.asked.filter(path => path.startsWith('/api/pos-access')).length;
  // Without fields the floor has no tables, which makes the register show its open orders as
  // cards.
  const inFloor = (fields: object) => {
    service.answers['/api/pos-tables'] = { data: { tables: [], table_groups: [], ...fields } };
  };
  const behaves = (behavior: object) => {
    service.answers['/api/cashier-profile'] = { data: { behavior, printers: {}, print_rules: {} } };
  };

  beforeEach(() => {
    calls.length = 0;
    savedCopy = undefined;
    drawMainPage();
    // Connected anew before each test, because some tests connect doubles of their own.
    connectAllBut({
      offline: {
        // Mirrors both outcomes: with a saved copy the mode switches on and the answer is true;
        // without one nothing changes and the answer is false.
        activateOfflineMode: async () => {
          if (savedCopy) Object.assign(state.offlineMode, { active: true });
          return !!savedCopy;
        },
        offlinePosData: async () => savedCopy!,
      },
    });
  });
  afterEach(async () => {
    // Work still running must end before the offline mode is reset, or it could change the state
    // of the next test.
    await settled();
    state.offlineMode.active = false;
  });

  test('is the floor, the order cards or the catalog, as the outlet sells', async () => {
    const tables = { tables: [{ id: 1, active: 1 }] };
    // The title tells which view was chosen. With the same active table, `sale` is 'New order' for
    // dine_in but 'Cashier' for pickup, because pickup uses order cards whatever the tables are.
    // `tables` with an empty floor also ends as 'Cashier', and an unknown name as 'Messages'.
    const cases: [view: string, floor: object, behavior: object, channel: string, title: string][] = [
      ['tables', tables, {}, 'dine_in', 'New order'],
      ['sale', tables, {}, 'dine_in', 'New order'],
      ['sale', tables, { business_model: 'quick_service' }, 'dine_in', 'Menu'],
      ['tables', tables, { quick_order: true }, 'dine_in', 'New order'],
      ['sale', tables, { quick_order: true }, 'pickup', 'Cashier'],
      ['tables', {}, {}, 'dine_in', 'Cashier'],
      ['catalog', {}, {}, 'delivery', 'Menu'],
      ['misspelt', tables, {}, 'dine_in', 'Messages'],
    ];
    for (const [view, floor, behavior, channel, expected] of cases) {
      inFloor(floor);
      behaves(behavior);
      // Without this, a case could be drawn from the floor and profile of the case before.
      Object.assign(state, { posView: view, cache: {}, posData: null });
      state.cartMeta.channel = channel as never;
      await renderPOS();
      assert.equal(title(), expected, `${view}, ${channel}, ${JSON.stringify(behavior)}`);
    }
  });

  test('is the floor where somebody goes back to the menu, or loads it again, and nobody is served there now', async () => {
    const { cartMeta } = state;
    // The defaults describe the one situation that leads to the floor: a menu entry in the
    // history, an active table, no special behaviour and an untouched ticket header.
    const opens = async ({ menu = true, tables = [{ id: 1, active: 1 }], behavior = {}, header = {} }) => {
      inFloor({ tables });
      behaves(behavior);
      history.replaceState(menu ? { menu } : null, '', '#pos/catalog');
      Object.assign(state, { posView: 'catalog', cache: {}, posData: null, cartMeta: { ...cartMeta, ...header } });
      // Has to follow `replaceState`, so that the visit is noted with this case's history entry in
      // place.
      noteMenuVisit();
      await renderPOS();
      return location.hash;
    };
    assert.equal(await opens({}), '#pos/tables');
    // Each case changes a single condition of the defaults, and that alone must keep the address
    // on the catalog.
    for (const stays of [
      { menu: false },
      { tables: [] },
      { behavior: { business_model: 'quick_service' } },
      { header: { channel: 'pickup' } },
      { header: { table_id: '1' } },
    ])
      assert.equal(await opens(stays), '#pos/catalog', JSON.stringify(stays));
    state.cartMeta = cartMeta;
  });

  test("leaves the ticket's open menu when others' orders draw the products anew", async () => {
    state.posView = 'catalog';
    await renderPOS();
    toggleTicketOperations($('.cashier-ticket-actions [data-action="ticket-note"]')!);
    const menu = $('.ticket-operations');
    await renderPOS();
    // The same element must still be there, not an equal one. Checking `menu` first keeps the test
    // from passing when no menu was found either time.
    assert.ok(menu && $('.ticket-operations') === menu);
  });

  test('stays closed to whom the service or the role refuses', async () => {
    service.answers['/api/pos-access'] = () => refused(403, 'FORBIDDEN', 'Your shift has ended.');
    assert.equal(await renderPOS(), false);
    await settled();
    assert.match(text(), /Your shift has ended\./);
    // After a refusal no context may remain that would let the loaded data be shown again.
    assert.equal(page.posViewDataContext, null);

    // Held on to so that the end of this part can tell a replaced cache from one that was merely
    // changed.
    const { cache } = state;
    service.answers['/api/pos-access'] = { bootstrap: { ...service.boot, permissions: { pos: { read: true } } } };
    await renderPOS();
    assert.match(text(), /Access unavailable/);
    assert.notEqual(state.cache, cache, 'what was read with other rights');

    state.posView = 'messages';
    // Here the role may read the register, but the outlet's entry flag closes it, which must give
    // a different message from the case above.
    service.answers['/api/pos-access'] = { bootstrap: { ...service.boot, pos_entry: false } };
    assert.equal(await renderPOS(), false);
    assert.match(text(), /You do not have permission to perform this action\./);
  });

  test('goes over to the saved copy where only the network fails, and else says what failed', async () => {
    await renderPOS();
    const known = state.posData!;
    const away = new TypeError('Failed to fetch');
    service.answers['/api/pos-access'] = () => Promise.reject(away);
    // No copy is saved yet, so going offline fails and the network error reaches the caller.
    await assert.rejects(renderPOS(), away);
    // The copy has no tables, so its title is 'Cashier' and not 'New order'; that shows which data
    // was drawn.
    savedCopy = { ...known, tables: [] };
    await renderPOS();
    assert.deepEqual([title(), state.posData], ['Cashier', savedCopy]);

    Object.assign(state.offlineMode, { active: false });
    service.answers['/api/pos-access'] = { bootstrap: service.boot };
    // The register goes offline and its cache is replaced while this very answer is on its way.
    // The reservations must still appear.
    service.answers['/api/reservation-availability'] = () => {
      Object.assign(state.offlineMode, { active: true });
      state.cache = {};
      return { data: { categories: [] } };
    };
    state.posView = 'reservations';
    await renderPOS();
    assert.equal(title(), 'Reservations');

    Object.assign(state.offlineMode, { active: false });
    // A saved copy is still at hand, but status 500 is an answer from the service and not a lost
    // network, so the error is thrown.
    service.answers['/api/pos-access'] = () => refused(500, 'BROKEN');
    await assert.rejects(renderPOS(), { code: 'BROKEN' });
  });

  test('never appears once another was asked for, or the outlet changed', async () => {
    // The first change asks for the same view again, which may rightly draw; the text is therefore
    // compared only for the other two.
    const changes = [() => void renderPOS(), () => (state.posView = 'orders'), () => (state.storeId = 8)];
    for (const change of changes) {
      Object.assign(state, { storeId: 7, posView: 'catalog', cache: {}, posData: null });
      $('#main-content')!.textContent = 'Before';
      let answer = () => {};
      // Holds the answer back until the test calls `answer`, so that the change surely comes while
      // the view is being read.
      const wait = new Promise<void>(done => {
        answer = done;
      });
      service.answers['/api/menu-access'] = async () => {
        await wait;
        return { data: [] };
      };
      const run = renderPOS();
      // Lets the drawing get as far as the held request before anything changes.
      await settled();
      change();
      answer();
      await run;
      if (change !== changes[0]) assert.equal(text(), 'Before', String(change));
    }
  });

  test('is read once more when a change was saved while it opened', async () => {
    Object.assign(state, { posView: 'catalog', cache: {}, posData: null });
    $('#main-content')!.textContent = 'Grey';
    // Each answer takes one change off the list and so replaces the cache during the read. An
    // empty list at the end proves at least two reads, and the title shows that the view appears
    // although the second read was disturbed too.
    const changes = [() => (state.cache = {}), () => (state.cache = {})];
    service.answers['/api/menu-access'] = async () => {
      changes.pop()?.();
      return { data: [1] };
    };
    await renderPOS();
    assert.deepEqual([title(), changes.length], ['Menu', 0]);
  });

  test('is read once although another register places an order while it opens', async () => {
    Object.assign(state, { posView: 'tables', cache: {}, posData: null });
    service.answers['/api/pos-access'] = () => {
      // Stands for an order from elsewhere. Unlike a replaced cache, it must not cause a second
      // read of the floor, but it does make the loaded floor too old to come back to.
      beginCacheGenerationKeeping([]);
      return { bootstrap: service.boot };
    };
    await renderPOS();
    assert.equal(service.asked.filter(path => path.startsWith('/api/pos-tables')).length, 1);
    assert.equal(canShowLoadedPosView(), false, 'who comes back to the floor sees that order');
  });

  test('follows the person to another outlet when this one is lost, without the old ticket', async () => {
    // The only outlet left has another id than the one in use, so the register has to move there.
    const stores = [{ ...service.boot.stores[0]!, id: 9, name: 'Kopi Senja Kemang' }];
    service.answers['/api/pos-access'] = { bootstrap: { ...service.boot, stores } };
    state.cart = [{ name: 'Kopi', quantity: 1, unitPrice: 1 }];
    Object.assign(state.cartMeta, { guest_count: 4, member_id: '5' });
    await renderPOS();
    const { guest_count, member_id } = state.cartMeta;
    // The line on the ticket is gone, and guests and member are back from 4 and '5' to 1 and
    // empty.
    assert.deepEqual([state.storeId, state.cart, guest_count, member_id], [9, [], 1, '']);
    assert.equal(title(), 'New order');
    assert.equal($<HTMLSelectElement>('#store-switcher')!.value, '9');
    const notice = $('.question')!;
    // The `s` flag lets the dots match across line breaks in the notice.
    assert.match(notice.textContent!, /now works for Kopi Senja Kemang.*were not ordered/s);
    $('button', notice)!.click();
    assert.equal(notice.isConnected, false);
  });

  test('takes over who has signed in at another tab, in the office around it too', async () => {
    const user = { ...service.boot.user, id: 77, name: 'Maya Lestari' };
    service.answers['/api/pos-access'] = { bootstrap: { ...service.boot, user } };
    await renderPOS();
    assert.equal($('#user-name')!.textContent, 'Maya Lestari');
  });

  test('asks again after a new sign-in, and for the session where the access check left it out', async () => {
    let tries = 0;
    const { data } = service.answers['/api/sales-types'] as { data: object[] };
    // The first call finds `tries` at 0 and is refused with 401; the next one gets the data. The
    // count of 2 shows that it was asked exactly once more.
    service.answers['/api/sales-types'] = () => (tries++ ? { data } : refused(401, 'SIGNED_OUT'));
    // An access reply without a session makes the register ask the bootstrap address for it.
    service.answers['/api/pos-access'] = {};
    service.answers['/api/bootstrap'] = () => service.boot;
    await renderPOS();
    // The round trip through JSON drops undefined fields, as a real reply would, so that the two
    // compare as equal.
    assert.deepEqual([title(), tries, state.boot], ['New order', 2, JSON.parse(JSON.stringify(service.boot))]);
  });

  test('is drawn again from what is on the screen only as long as that holds', async () => {
    // True when the drawing got by without a new access check, which means that it used what was
    // loaded.
    const again = async () => {
      const before = access();
      await renderPOS(false, true);
      return access() === before;
    };
    await renderPOS(true);
    await settled();
    assert.equal(await again(), true);
    beginCacheGenerationKeeping([]);
    // Orders of others don't stop a redraw of the view that is on the screen; they only stop a
    // return to it from elsewhere, as the next check shows.
    assert.equal(await again(), true, 'others have ordered');
    assert.equal(canShowLoadedPosView(), false, 'who comes back to the floor sees whose tables are taken');
    state.cache = {};
    assert.equal(await again(), false);
    await renderPOS(true);
    // The content is the same, but it is another object: loaded data holds only as long as its
    // identity does.
    state.posData = { ...state.posData! };
    assert.equal(await again(), false);
  });

  test('changes in the background only when the cashier has nothing in hand', async () => {
    await renderPOS();
    // A focused field stands for something in hand; if the background drawing went through, this
    // field would be gone.
    $('#main-content')!.innerHTML = '<input id="memo">';
    $('#memo')!.focus();
    connectAllBut({ orders: { refreshPosFromLiveEvent: () => void calls.push('later') } });
    await renderPOS(false, false, true);
    assert.ok($('#memo'));
    assert.deepEqual(calls, ['later']);

    const waitedFor = renderPOS();
    // The awaited drawing replaces the page, while the background one started beside it steps back
    // and asks to be repeated, which adds the second 'later'.
    await Promise.all([waitedFor, renderPOS(false, false, true)]);
    assert.equal($('#memo'), null);
    assert.deepEqual(calls, ['later', 'later']);
  });

  test('waits for an empty search field, but the ticket gets new prices at once', async () => {
    state.posView = 'catalog';
    state.cartMeta.channel = 'pickup';
    state.cart = [{ item_id: 1, name: 'Kopi susu', quantity: 1, unitPrice: 20, variant_ids: [], toppings: [] }];
    await renderPOS();
    // Makes the register believe that the cashier is typing, so the catalog itself has to wait.
    connectAllBut({ orders: { posLiveInputFocused: () => true } });
    $<HTMLInputElement>('#pos-search')!.value = 'gas';
    service.answers['/api/resources/items'] = { data: [{ id: 1, name: 'Kopi susu', sell_price: 26 }] };
    beginCacheGeneration();
    // The ticket's line goes from 20 to 26 although the search text stays where it is.
    await priceBehindSearch();
    assert.equal(state.cart[0]!.unitPrice, 26);
    assert.match($('#toast-stack')!.textContent!, /New price on this ticket: Kopi susu/);
    // The new price must appear twice in the ticket, not just once.
    assert.match($('#cart-panel')!.textContent!, /Rp26.*Rp26/s);
    assert.equal($<HTMLInputElement>('#pos-search')!.value, 'gas');
  });

  test('still learns what others have ordered when the cashier presses something while that is read', async () => {
    await renderPOS();
    connectAllBut({ orders: { refreshPosFromLiveEvent: () => void calls.push('later') } });
    // Marks that others have ordered; the background drawing begun next is meant to fetch that.
    beginCacheGenerationKeeping([]);
    const reading = renderPOS(false, false, true);
    // The cashier's own drawing overtakes the one in the background and uses loaded data, so it
    // can't contain the new order. The 'later' makes sure that the order is still fetched.
    await renderPOS(false, true);
    await reading;
    assert.deepEqual(calls, ['later']);
    await renderPOS();
    await renderPOS(false, true);
    // Still one entry: after a full drawing there is nothing left to fetch, so the last redraw
    // puts nothing off.
    assert.deepEqual(calls, ['later'], 'what is up to date');
  });

  test('comes up to date behind an open product, also where sales begin with the menu', async () => {
    inFloor({ tables: [{ id: 1, active: 1 }] });
    behaves({ business_model: 'quick_service' });
    state.posView = 'sale';
    await renderPOS();
    // The form stands for a product that the cashier has open; the refresh must leave it on the
    // page.
    $('.cashier-catalog')!.insertAdjacentHTML('beforeend', '<form id="cashier-product-editor"></form>');
    await refreshShownView();
    assert.ok($('#cashier-product-editor'));
    $('#cashier-product-editor')!.remove();
  });

  test('stays where the next goods were scanned, or are being chosen, while a new order begins by itself', async () => {
    // Two ways in which the next order can begin: a line already on the ticket, or a product form
    // still open.
    const begun: [what: string, begin: () => void][] = [
      ['scanned', () => state.cart.push({ item_id: 1, name: 'Kabel', quantity: 1 } as never)],
      ['being chosen', () => $('#main-content')!.insertAdjacentHTML('beforeend', '<form id="cashier-product-editor">')],
    ];
    for (const [what, begin] of begun) {
      state.cart = [];
      state.posView = 'catalog';
      await renderPOS();
      location.hash = '#pos';
      state.posView = 'sale';
      // Not awaited, so that `begin` runs while this drawing is under way. Both the view and the
      // address must then return to the catalog.
      const drawn = renderPOS();
      begin();
      await drawn;
      assert.deepEqual([title(), state.posView, location.hash], ['Menu', 'catalog', '#pos/catalog'], what);
      $('#cashier-product-editor')?.remove();
    }

    // Whoever goes back from there with goods on the ticket gets where they want.
    state.cart = [{ item_id: 1, name: 'Kabel', quantity: 1 } as never];
    await renderPOS();
    location.hash = '#pos';
    state.posView = 'sale';
    await renderPOS();
    assert.deepEqual([state.posView, location.hash], ['sale', '#pos']);
    assert.notEqual(title(), 'Menu');
  });

  test('leaves the cashier in the field that they write in', async () => {
    state.cartMeta.channel = 'pickup';
    await renderPOS();
    const field = $<HTMLInputElement>('#cashier-pickup-code')!;
    field.focus();
    field.value = 'Tanpa gula';
    field.dispatchEvent(new Event('input'));
    // The selection from 2 to 5 is checked below along with the text, because a replaced field
    // would otherwise lose both.
    field.setSelectionRange(2, 5);
    // Where the frame isn't on the page, all of it is drawn anew.
    $('.cashier-worktop')!.remove();
    await renderPOS();
    const { id, value, selectionStart, selectionEnd } = document.activeElement as HTMLInputElement;
    assert.deepEqual([id, value, selectionStart, selectionEnd], ['cashier-pickup-code', 'Tanpa gula', 2, 5]);
    // Proves that the focused field is a new element, so focus, text and selection were carried
    // over and not merely left alone.
    assert.equal(field.isConnected, false);
  });

  test('sells nothing to a table whose bill was only looked at', async () => {
    await renderPOS();
    const bill = state.posData!.orders[0]!;
    // The view in the state is already the catalog while the address still names another one. As
    // long as the two differ, the bill has to stay.
    Object.assign(state, { posView: 'catalog', cashierTableOrder: bill, order: bill });
    state.cartMeta.table_id = '11';
    // Somebody opens it while the menu is still being drawn.
    for (const elsewhere of ['#pos/tables', '#pos/sale']) {
      location.hash = elsewhere;
      await renderPOS();
      assert.equal(state.cashierTableOrder, bill, elsewhere);
    }
    location.hash = '#pos/catalog';
    await renderPOS();
    // Once the address agrees, table, order and bill are cleared together, so that new goods don't
    // land on that table.
    assert.deepEqual([state.cartMeta.table_id, state.order, state.cashierTableOrder], ['', null, null]);
    assert.equal(state.cartMeta.sales_type_id, 9);
    location.hash = '';
  });

  test('has the ticket priced that comes back with the catalog', async () => {
    service.answers['/api/orders/preview'] = { data: { subtotal: 18_000, grand_total: 19_800 } };
    const previews = () => service.asked.filter(path => path === '/api/orders/preview').length;
    // Waits longer than `settled`, so that a preview has time to be asked for; otherwise the count
    // of 0 for an empty ticket would prove little.
    const priced = () => new Promise(done => setTimeout(done, 120));
    Object.assign(state, { posView: 'catalog', cart: [] });
    await renderPOS();
    await priced();
    assert.equal(previews(), 0);
    state.cart.push({ item_id: 1, name: 'Kopi', quantity: 1, unitPrice: 18_000 });
    await renderPOS();
    await priced();
    assert.equal(previews(), 1);
    assert.match($('#cart-panel')!.textContent!, /Rp19\.800/);
  });

  test('keeps the lines of a sales type as a ticket of their own', async t => {
    globalThis.NalvoTicketDrafts = drafts;
    // Drafts lie in the local storage and the module on the global object; both must go, or later
    // tests would find them.
    t.after(() => {
      localStorage.clear();
      globalThis.NalvoTicketDrafts = undefined;
    });
    service.answers['/api/sales-types'] = {
      data: [9, 10].map(id => ({ id, name: `Type ${id}`, channel: 'dine_in', active: 1, status: 'active' })),
    };
    await renderPOS();
    state.cart = [{ name: 'Kopi', quantity: 1, unitPrice: 1 }];
    const field = $<HTMLSelectElement>('#cashier-sales-type')!;
    field.value = '10';
    // Setting the value from code fires no event, so the change has to be sent by hand.
    field.dispatchEvent(new Event('change'));
    await settled();
    // The line is kept with its old sales type 9, while the ticket on the screen is empty and has
    // type 10.
    const kept = cashierSavedDrafts().map(({ cart, meta }) => [cart[0]!.name, meta.sales_type_id]);
    assert.deepEqual([kept, state.cart, state.cartMeta.sales_type_id], [[['Kopi', 9]], [], 10]);
  });

  describe('on the tablet', () => {
    // Set on the root element for this group only and removed afterwards, since other tests expect
    // the register without the tablet.
    before(() => document.documentElement.setAttribute('data-pos-bridge-host', 'android'));
    after(() => document.documentElement.removeAttribute('data-pos-bridge-host'));

    test('comes with the access check when the register starts; its catalog follows', async () => {
      const { data: cashierProfile } = service.answers['/api/cashier-profile'] as { data: object };
      const { data: posLayout } = service.answers['/api/pos-tables'] as { data: object };
      // With profile, floor and sales types in the access reply, the first drawing needs just that
      // one request.
      const cashierStartup = { cashierProfile, posLayout, salesTypes: [], floorOrders: [] };
      service.answers['/api/pos-access'] = { bootstrap: service.boot, cashierStartup };
      await renderPOS();
      assert.equal(title(), 'New order');
      assert.deepEqual(service.asked, [
        '/api/pos-access?navigation=1&cashier_options=0&cashier_startup=1&cashier_floor=1',
      ]);
      // The prefix '/api/resources/' has 15 characters, so the slice leaves the name of the list
      // and its query.
      const lists = () => service.asked.filter(path => path.startsWith('/api/resources/')).map(path => path.slice(15));
      // Looks again every 20 ms, at most 50 times, and stops as soon as six lists were asked for.
      for (let turn = 0; turn < 50 && lists().length < 6; turn++) await settled();
      assert.deepEqual(lists(), ['reservations', 'items?view=pos-menu', 'options', 'variants', 'categories', 'fees']);
    });

    test('shows the combos that were still on their way when it was drawn again', async () => {
      const details = service.answers['/api/catalog/combo-details']!;
      let answer = () => {};
      // Keeps the combos on their way until the register has been drawn a second time.
      const wait = new Promise<void>(done => {
        answer = done;
      });
      service.answers['/api/catalog/combo-details'] = () => wait.then(() => details);
      state.posView = 'catalog';
      await renderPOS();
      await settled();
      await renderPOS(false, true);
      answer();
      // The held reply belongs to the first drawing, yet its combos must reach the data that the
      // second one left in place.
      for (let tries = 0; tries < 50 && !state.posData!.combos.length; tries++) await settled();
      assert.equal(state.posData!.combos.length, 1);
    });

    test('has just its reservations read anew where the rest is known', async () => {
      Object.assign(state, { posView: 'catalog' });
      await renderPOS();
      await settled();
      state.posView = 'reservations';
      // Drops only the saved reservations of outlet 7; everything else stays known and must not be
      // asked for again.
      delete state.cache['reservations:7:'];
      // Empties the list in place, so that only the requests of the next drawing are compared.
      service.asked.length = 0;
      await renderPOS();
      assert.equal(state.posData!.reservationsScreenOnly, true);
      // Sorted because the requests may go out in any order; only which ones were made matters.
      assert.deepEqual(service.asked.sort(), [
        '/api/pos-access?navigation=1&cashier_options=0',
        '/api/reservation-availability',
        '/api/resources/reservations',
      ]);
    });
  });
});
