/*
 * Presses buttons and links through the dispatcher on a drawn main page and looks at calls, state,
 * address, notices and requests. Where a test wants to watch or steer a subsystem it connects
 * doubles for it, most of which write their name into `calls`, so the order of entries is the
 * order of the actions. Before each test the page, session, ticket and address are set up anew; a
 * test that changes a further global or flag sets it back itself.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, refused, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import type { CartLine } from '../../shared/records';
import { $ } from '../dom';
import { onSignInScreen, showOnly } from '../navigation/visible-screen';
import { api } from '../request/request';
import { emptyCartMeta, state } from '../state';
import { dispatchClick } from './click-dispatcher';

describe('a press', () => {
  usePage(MAIN_PAGE);
  const calls: string[] = [];
  // Writes its entry as soon as it is called and resolves to undefined, which the dispatcher
  // doesn't take for a refusal, as it would a false.
  const note = (call: string) => async () => void calls.push(call);
  // Tests with a `registerCatalog` of their own spread this in, so that redrawing the register
  // stays a mere note there too.
  const redraws = { renderPOS: note('draw') };

  beforeEach(() => {
    calls.length = 0;
    connectAllBut({ registerCatalog: redraws });
    drawMainPage();
    state.boot = sessionOf({ stores: [{}, { id: 8 }] });
    // Outlet 7 is the starting point; the test about another outlet's record moves from here to 8.
    Object.assign(state, { storeId: 7, route: 'pos', posView: 'tables', cart: [], cartMeta: emptyCartMeta() });
    state.posData = { reservations: [], orders: [], tables: [], salesTypes: [] } as never;
    location.hash = '';
  });
  after(() => {
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard', posView: 'sale', posData: null, cart: [] });
    Object.assign(state, { cartMeta: emptyCartMeta(), activeTab: {}, memberPickerReturn: null, cashierProfile: null });
  });

  /** Presses the first element of the markup, or the one inside it that is marked. */
  async function press(markup: string): Promise<Element> {
    const host = $('#main-content')!;
    host.innerHTML = markup;
    // Lets a test press a picture inside a button, or a button beside a field, without a selector
    // of its own.
    const target = host.querySelector('.pressed') ?? host.firstElementChild!;
    // The dispatcher reads just `target` and `detail`. With `detail` left out the press counts as
    // one by key, so the check for `pointer-events` applies.
    await dispatchClick({ target } as unknown as Event);
    // Read again after the press, since an action may have redrawn the content.
    return host.firstElementChild!;
  }

  test('acts for the button around it, in the order of the table, up to an action that is the last', async () => {
    connectAllBut({
      registerCatalog: { ...redraws, refreshCashierData: note('refresh') },
      framework: { recordUsage: (key, event) => void calls.push(`${event} ${key}`) },
      offline: { closeOfflineStatusPopover: () => void calls.push('close details') },
      ticket: { checkoutCurrentTicket: note('pay') },
    });
    // The press lands on the picture and the button around it is found. Paying is the first mark
    // in the markup, yet refreshing runs and paying doesn't: the table's order decides, and
    // refreshing ends the row of actions.
    await press('<button data-pos-pay data-pos-refresh data-menu-key="top"><svg class="pressed"></svg></button>');
    assert.deepEqual(calls.splice(0), ['close details', 'click top', 'refresh']);
    // A disabled button, a mark on something that is no button, and a button the pointer can't
    // reach: each press closes the offline details and does nothing more.
    await press('<button data-pos-pay disabled><svg class="pressed"></svg></button>');
    await press('<p data-pos-pay>Pay</p>');
    await press('<button data-pos-pay style="pointer-events: none"></button>');
    assert.deepEqual(calls.splice(0), ['close details', 'close details', 'close details']);
    // Inside the offline status itself the details stay open, so not even that call comes.
    await press('<div class="cashier-offline-status"><i class="pressed"></i></div>');
    assert.deepEqual(calls, []);
  });

  test('waits for an action before the next one, unless that runs in the background', async () => {
    // Writes its name one turn late, so an action that doesn't wait for it gets ahead.
    const slowly = (name: string) => async () => {
      await new Promise(setImmediate);
      calls.push(name);
    };
    connectAllBut({
      registerCatalog: redraws,
      workspace: { openTemporaryGuestQrGenerator: slowly('slow'), printCashierShift: slowly('background') },
      ticket: { newCashierTicket: note('next') },
    });
    // The first button's new ticket waits for the slow action. The second's doesn't wait for the
    // printing, so "next" stands there twice before "background" arrives.
    await press('<button data-open-temporary-guest-qr data-action="new-ticket"></button>');
    await press('<button data-shift-print data-action="new-ticket"></button>');
    assert.deepEqual(calls, ['slow', 'next', 'next']);
    await new Promise(setImmediate);
    assert.equal(calls.at(-1), 'background');
  });

  test('opens a dialog once, however often it is pressed while its figures are read', async () => {
    // Holds the resolver of the latest reading, so the test decides when the figures arrive.
    let answer = () => {};
    const read = () => {
      calls.push('open');
      return new Promise<void>(done => {
        answer = done;
      });
    };
    connectAllBut({ registerCatalog: redraws });
    globalThis.NalvoPosOperations = { closeShift: read } as unknown as typeof globalThis.NalvoPosOperations;
    const button = '<button data-shift-cash-end></button>';
    // Both presses are made before the first has its answer. Each draws a new button, so switching
    // off the pressed button wouldn't be enough to stop the second.
    const presses = [1, 2].map(() => press(button));
    assert.deepEqual(calls.splice(0), ['open']);
    answer();
    await Promise.all(presses);
    // Once the first reading has ended, the same press opens the dialog again.
    const another = press(button);
    assert.deepEqual(calls.splice(0), ['open']);
    answer();
    await another;
    // Taken away again, so that later tests don't meet this double.
    globalThis.NalvoPosOperations = undefined;
  });

  test('says what failed, and ends with an action that was refused', async () => {
    connectAllBut({
      registerCatalog: { ...redraws, addItem: () => Promise.reject(new Error('The menu is closed.')) },
      devices: { pulseCashDrawer: () => Promise.reject(new Error('The drawer is stuck.')) },
      ticket: { newCashierTicket: note('next') },
    });
    const button = '<button data-pos-drawer data-action="new-ticket"></button>';
    // Offline, the drawer's action refuses before it reaches the device: "The drawer is stuck." is
    // missing from the notices below. The missing "next" shows that the refusal also held back the
    // new ticket.
    state.offlineMode.active = true;
    await press(button);
    state.offlineMode.active = false;
    assert.deepEqual(calls, []);
    await press('<button data-add-item="5"></button>');
    // Gives the failed action a turn to show its message.
    await new Promise(setImmediate);
    assert.deepEqual(toasts(), [
      'Connect a local lobby printer before opening the cash drawer offline.',
      'The menu is closed.',
    ]);
  });

  test('on a link to a tab counts it, and routes only where the address stays the same', async () => {
    connectAllBut({
      framework: { recordUsage: (key, event) => void calls.push(`${event} ${key}`) },
      settings: { renderTeam: note('draw team') },
    });
    const link = '<a href="#team" data-menu-key="staff" data-route="team" data-open-tab="employees">Staff</a>';
    // Nothing follows the link here, since the dispatcher is called without a real click. The
    // press counts and remembers the tab, but draws nothing, because the address is still another
    // one.
    await press(link);
    // Leaves time for a routing put off by a timer, so that its absence means something.
    await new Promise(done => setTimeout(done, 5));
    assert.deepEqual([calls.splice(0), state.activeTab['team']], [['click staff'], 'employees']);
    // Now the address already names the tab. Following the link would change nothing, so the press
    // has to draw the view itself.
    location.hash = '#team/employees';
    await press(link);
    await new Promise(done => setTimeout(done, 5));
    assert.deepEqual(calls.slice(0, 2), ['click staff', 'draw team']);
  });

  test('types on the keys beside a number', async () => {
    // A lone 1 in the guest field gives way to the first digit, so 1 and 7 make 7, while 12 and 7
    // make 127. The count stays between 1 and 999. In the cash field the dots are dropped before
    // the digit is added and set anew afterwards: 15.0 becomes 150, then 1500, shown as 1.500.
    // Taking away its last digit leaves 0.
    const cases: [field: string, before: string, key: string, after: string][] = [
      ['cashier-guests', '1', 'data-pos-guest-key="7"', '7'],
      ['cashier-guests', '12', 'data-pos-guest-key="7"', '127'],
      ['cashier-guests', '999', 'data-pos-guest-key="9"', '999'],
      ['cashier-guests', '1', 'data-pos-guest-key="0"', '1'],
      ['cashier-guests', '1', 'data-pos-guest-back', '1'],
      ['cashier-guests', '42', 'data-pos-guest-back', '4'],
      ['cashier-opening-cash', '0', 'data-shift-cash-key="5"', '5'],
      ['cashier-opening-cash', '500000', 'data-shift-cash-key="0"', '5.000.000'],
      ['cashier-opening-cash', '15.0', 'data-shift-cash-key="0"', '1.500'],
      ['cashier-opening-cash', '5', 'data-shift-cash-back', '0'],
      ['cashier-opening-cash', '500', 'data-shift-cash-clear', '0'],
    ];
    for (const [field, before, key, expected] of cases) {
      await press(`<div><input id="${field}" value="${before}"><button class="pressed" ${key}></button></div>`);
      assert.equal($<HTMLInputElement>(`#${field}`)!.value, expected, `${before} ${key}`);
    }
    // Left by the last guest case, where 42 lost its 2; the cash cases after it don't touch the
    // count.
    assert.equal(state.cartMeta.guest_count, 4);

    // The field is drawn with a 1 both times. The first key replaces it with a typed 1, and the
    // second key adds to that and makes 12. So whether the 1 was typed can't be read from the
    // field.
    for (const digit of '12')
      await press(`<div><input id="cashier-guests" value="1"><button class="pressed" data-pos-guest-key="${digit}">`);
    assert.equal(state.cartMeta.guest_count, 12, 'the 1 was typed');
  });

  test('changes the quantity of a ticket line, down to its minimum and then away', async () => {
    state.cart = [{ name: 'Latte', quantity: 3, minimum: 2 } as CartLine, { name: 'Tea', quantity: 1 } as CartLine];
    const shown = () => state.cart.map(({ name, quantity }) => `${quantity} ${name}`);
    await press('<button data-cart-inc="0"></button>');
    await press('<button data-cart-inc="9"></button>');
    assert.deepEqual(shown(), ['4 Latte', '1 Tea']);
    // The marks are positions in the ticket, so Tea moves up to 0 once Latte is gone. After the
    // four presses it still has its quantity of 1.
    for (let times = 0; times < 4; times++) await press('<button data-cart-dec="0"></button>');
    assert.deepEqual([shown(), toasts()], [['1 Tea'], ['Product removed from ticket.']]);
  });

  test('on a member attaches them where the ticket waits for one', async t => {
    state.posView = 'catalog';
    // Opened from the ticket, the picker remembers where to return. The next press on a member
    // therefore attaches 31 and goes back to the catalog.
    await press('<button data-pos-member-picker></button>');
    assert.equal(location.hash, '#pos/members');
    await press('<button data-pos-member="31"></button>');
    assert.deepEqual([location.hash, state.cartMeta.member_id], ['#pos/catalog', '31']);
    const sent = answerRequests(t as TestContext, {});
    // Nobody is waiting for a member any more, so the same kind of press just selects 32 to look
    // at, and the ticket keeps 31.
    await press('<button data-pos-member="32"></button>');
    assert.deepEqual([state.cartMeta.member_id, state.cashierSelectedMemberId], ['31', 32]);
    assert.equal(sent[0]?.request, 'GET /api/pos-access', 'the view is drawn again');
  });

  test('starts the bill of a reservation, or changes nothing and says what is missing', async () => {
    const salesTypes = [{ id: 4, channel: 'dine_in', active: 1, status: 'active' }];
    const reservations = [
      { id: 1, customer_name: 'Dewi', table_id: 12, table_names: ['A1', 'A2'], party_size: 5, member_id: 31 },
      { id: 2, customer_name: 'Budi' },
    ];
    state.posData = { reservations, salesTypes: [], tables: [{ id: 12 }] } as never;
    // Each id stops at another check: 3 isn't in the list, 2 has no table, and 1 has a table but
    // finds no sales type for dine-in. The notices come in that order.
    for (const id of [3, 2, 1]) await press(`<button data-start-reservation-bill="${id}"></button>`);
    assert.deepEqual(toasts(), [
      'Refresh reservations and try again.',
      'Assign a table before starting this bill. Its reservation in the back office has the tables.',
      'Configure an active dine-in Sales Type in back office.',
    ]);
    // A bill that can't start leaves the ticket and the address as they were, with nothing filled
    // in halfway.
    assert.deepEqual([state.cartMeta, location.hash], [emptyCartMeta(), '']);

    // Without tables there is none to assign, so the notice for reservation 2 points to where they
    // are made.
    state.posData = { reservations, salesTypes, tables: [] } as never;
    await press('<button data-start-reservation-bill="2"></button>');
    assert.match(toasts().at(-1)!, /^Assign a table .* in the back office under Tables\.$/);
    await press('<button data-start-reservation-bill="1"></button>');
    const { table_id, member_id, guest_count, sales_type_id, reservation_id } = state.cartMeta;
    // Table and member become text in the ticket, while guests, sales type and reservation stay
    // numbers. The party of 5 becomes the guest count, and 4 is the id of the active dine-in type.
    assert.deepEqual([table_id, member_id, guest_count, sales_type_id, reservation_id], ['12', '31', 5, 4, 1]);
    assert.deepEqual([location.hash, toasts().at(-1)], ['#pos/catalog', 'Dewi · A1, A2 · add items to one bill.']);
  });

  test('sends once, however often it comes, and again only after a failure', async t => {
    connectAllBut({ registerCatalog: redraws, orders: { viewOrder: note('view') } });
    const cases: [button: string, request: string][] = [
      ['data-set-kitchen-status="ready" data-order-id="9"', 'PATCH /api/kitchen/orders/9/status'],
      ['data-pos-reservation-status="confirmed" data-id="9"', 'PATCH /api/resources/reservations/9'],
      ['data-delivery-status="delivered" data-id="9"', 'PATCH /api/deliveries/9'],
    ];
    for (const [marks, request] of cases) {
      const sent = answerRequests(t as TestContext, { [request]: refused(409, 'LATE', 'Somebody was faster.') });
      // A refused step may have the list read anew.
      const times = () => sent.filter(one => one.request === request).length;
      // Not awaited, so the first request is still under way at the second press.
      const first = press(`<button ${marks}></button>`);
      const button = $('#main-content button')!;
      // Goes to the dispatcher directly, because `press` would draw a new button and lose whatever
      // state the first press left on this one.
      await dispatchClick({ target: button } as unknown as Event);
      await first;
      assert.equal(times(), 1, marks);
      // The refusal has arrived by now, so the button must work again and a second request goes
      // out.
      await dispatchClick({ target: button } as unknown as Event);
      assert.equal(times(), 2, marks);
    }
    // Six refusals with the same words leave a single notice.
    assert.deepEqual(toasts(), ['Somebody was faster.']);
  });

  test('that finds the session ended leads to the sign-in, and the ticket is kept', async t => {
    answerRequests(t as TestContext, { 'POST /api/orders': refused(401, 'AUTH_REQUIRED', 'Sign in to go on.') });
    let isPlacing = false;
    const submitOrder = async () => {
      isPlacing = true;
      // The action swallows the refusal, so the way to the sign-in can't depend on an error thrown
      // by it.
      await api('/api/orders', { method: 'POST', body: '{}' }).catch(() => undefined);
      // Keeps the action running for another turn after the refusal, to show whether the ticket is
      // kept too early.
      await new Promise(setImmediate);
      isPlacing = false;
    };
    // Holds whether the action had ended when the ticket was kept. The single true below means it
    // was kept once, and after the placing.
    const kept: boolean[] = [];
    connectAllBut({ ticket: { submitOrder, preservePendingTicketOnPageHide: () => void kept.push(!isPlacing) } });
    showOnly('app-shell');
    await press('<button id="review-order"></button>');
    assert.deepEqual([onSignInScreen(), kept], [true, [true]]);
  });

  test('on the record of another outlet goes there without taking the open ticket along', async () => {
    const edit = '<button data-edit-resource="vouchers" data-id="5" data-record-store="8"></button>';
    state.cart = [{ name: 'Latte', quantity: 1 } as CartLine];
    // An answer of false stands for a ticket that isn't given up: outlet and ticket stay, and no
    // editor opens.
    connectAllBut({ ticket: { leaveTicket: () => false } });
    await press(edit);
    assert.deepEqual([state.storeId, state.cart.length], [7, 1]);
    const opened: unknown[] = [];
    const openVoucherEditor = async (id?: number | null) => void opened.push(id);
    // With true the outlet changes to the record's store 8, and then voucher 5 opens there.
    connectAllBut({ ticket: { leaveTicket: () => true }, loyalty: { openVoucherEditor } });
    await press(edit);
    assert.deepEqual([state.storeId, opened], [8, [5]]);
  });

  test('on another sales channel leaves the bill that was open', async () => {
    state.posData = { salesTypes: [{ id: 6, channel: 'pickup', active: 1, status: 'active' }], tables: [] } as never;
    state.cartMeta.table_id = '12';
    state.order = { id: 31 } as never;
    // The old table and order have to go, or the pickup would be added to the bill of table 12.
    // The sales type 6 is found by its channel.
    await press('<button data-order-channel="pickup"></button>');
    const { channel, table_id, sales_type_id } = state.cartMeta;
    assert.deepEqual([channel, table_id, sales_type_id, state.order], ['pickup', '', 6, null]);
  });
});
