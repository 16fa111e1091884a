/*
 * Runs unplaced tickets through saving, resuming, placing and discarding, with the service's
 * answers given by each test. A ticket goes from the shared `state` into a draft in localStorage
 * and comes back by the draft's id; the id and revision linked in `state` decide whether a save
 * updates that draft or makes another. Calling `beginTicket` drops the ticket in hand together
 * with that link, so tests call it between saving and resuming. Another window is played by
 * writing to the store directly, which leaves the link in `state` out of date. Since `state` and
 * the browser's storage outlive a test, both are set anew before the next.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, MAIN_PAGE, refused, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../../tools/testing/register-data';
import { sessionOf } from '../../../../tools/testing/session';
import { draw, html, raw } from '../../../shared/page/html';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import { selectCashierTable } from '../channel/ticket-table';
import { cartOrderPayload, contactOf } from '../placing/order-payload';
import { placeSeparately, submitOrder } from '../placing/order-placement';
import { beginTicket, leaveTicket } from '../ticket-in-hand';
import { holdCurrentTicket } from './hold-ticket';
import { setTicketAside } from './new-ticket';
import * as store from './pos-ticket-drafts';
import { resumeCashierDraft, resumeInterruptedPlacement } from './resume-draft';
import { cashierServiceDrafts } from './service-drafts';
import {
  cashierSavedDrafts,
  endPlacement,
  keepTicketWhileSent,
  preservePendingTicketOnPageHide,
  saveCurrentTicketDraft,
  ticketDraftScope,
} from './ticket-draft';

/**
 * Has the id that `startTicket` puts in the header; the name comes up again where drafts are
 * listed under their channel.
 */
const salesTypes = [{ id: 9, name: 'Makan di sini', channel: 'dine_in', active: 1, status: 'active', fee_ids: [] }];

describe('unplaced tickets', () => {
  usePage(MAIN_PAGE);
  before(() => {
    // The drafts find their store through this global. Without it, `cashierSavedDrafts` gives an
    // empty list and `keepTicketWhileSent` returns before it keeps anything.
    globalThis.NalvoTicketDrafts = store;
  });
  beforeEach(() => {
    connectSubsystems();
    // Reading drafts needs both a signed-in user and an outlet; with either missing the list is
    // empty.
    Object.assign(state, { boot: sessionOf({ permissions: { orders: { create: true } } }), storeId: 7, route: 'pos' });
    state.posData = registerData({ salesTypes: salesTypes as never });
    localStorage.clear();
    // A view that is open already would be drawn again, beyond the end of its test.
    location.hash = '';
    // Must come before `startTicket`, which it would otherwise undo, and which itself leaves an
    // old draft link in place.
    beginTicket();
    startTicket();
    $('#toast-stack')!.textContent = '';
  });
  after(() => {
    // `emptyCartMeta` covers only the header, so the draft link, the bill and the order are
    // cleared by name.
    const draft = {
      cartDraftId: null,
      cartDraftRevision: null,
      cartDraftScope: null,
      editingOrderId: null,
      order: null,
    };
    Object.assign(state, { cart: [], cartMeta: emptyCartMeta(), ...draft });
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard', posData: null });
    globalThis.NalvoTicketDrafts = undefined;
  });

  // Fills in lines and header but touches neither the draft link nor the bill. After a save it
  // therefore changes the same ticket, and only after `beginTicket` does it make a new one.
  function startTicket(table_id = '11'): void {
    state.cart = [{ item_id: 1, name: 'Kopi susu', quantity: 2, unitPrice: 18_000, toppings: [], notes: 'panas' }];
    state.cartMeta = { ...emptyCartMeta(), sales_type_id: 9, table_id, notes: 'Cepat' };
  }

  /** Another window of this register saves the same draft. */
  function changeElsewhere(): void {
    // Takes the newest draft with its current revision, so the store accepts the save and `state`
    // is left with an older revision. The doubled cart, two lines instead of one, shows later
    // which version is in hand.
    const { id, revision, cart, meta } = cashierSavedDrafts()[0]!;
    store.save(localStorage, ticketDraftScope(), { cart: [...cart, ...cart], meta }, { id, revision });
  }

  test('come back as they were: the same order, to the byte', async t => {
    answerRequests(t, { 'GET /api/orders': { data: [savedOrder({ status: 'paid' })] } });
    // Compared as text, so the order of the keys counts as well as their values.
    const text = JSON.stringify(cartOrderPayload());
    assert.ok(saveCurrentTicketDraft());
    // The first save linked the draft in `state`, so this one updates it: one draft at revision 2,
    // not two drafts.
    assert.ok(saveCurrentTicketDraft());
    const { id, revision } = cashierSavedDrafts()[0]!;
    assert.equal(revision, 2);
    beginTicket();
    startTicket('12');
    assert.ok(await resumeCashierDraft(id));
    assert.equal(JSON.stringify(cartOrderPayload()), text);
    assert.equal(location.hash, '#pos/catalog');
    // The ticket for table 12 was in hand and unsaved when the other came back; it has become the
    // second draft.
    assert.equal(cashierSavedDrafts().length, 2);

    // Saving an empty ticket discards its draft: the one for table 11 goes, table 12's stays, and
    // the link is cleared.
    state.cart = [];
    assert.ok(saveCurrentTicketDraft());
    const kept = cashierSavedDrafts().map(({ meta }) => meta.table_id);
    assert.deepEqual([kept, state.cartDraftId], [['12'], null]);
  });

  test('come back with the address of their bill, which may never have got the one that was typed', async t => {
    const delivery = { customer_name: 'Wira', address: 'Jl. Mawar 6' };
    const bill = savedOrder({ channel: 'delivery', delivery });
    answerRequests(t, { [`GET /api/orders/${bill.id}`]: { data: bill } });
    // The typed address differs from the bill's, so the last assertion tells which of them won.
    Object.assign(state.cartMeta, {
      channel: 'delivery',
      delivery: contactOf({ ...delivery, address: 'Jl. Baru 22' }),
    });
    state.editingOrderId = bill.id;
    assert.ok(saveCurrentTicketDraft());
    const { id } = cashierSavedDrafts()[0]!;
    beginTicket();
    assert.ok(await resumeCashierDraft(id));
    assert.equal(state.cartMeta.delivery.address, 'Jl. Mawar 6');
  });

  test('come back in the next window when theirs was closed while they were being sent', async t => {
    answerRequests(t, { 'GET /api/orders': { data: [] } });
    // Leaves what a closed window leaves: localStorage, with the draft and the mark that it was
    // being sent, but no session storage and no ticket in hand.
    const closeWindow = () => {
      sessionStorage.clear();
      state.cart = [];
      beginTicket();
    };
    keepTicketWhileSent();
    closeWindow();
    await resumeInterruptedPlacement();
    assert.equal(state.cart.length, 1);
    assert.match(toasts()[0]!, /being sent when the page closed/);

    // That was told once, and one whose window heard of it never is.
    closeWindow();
    await resumeInterruptedPlacement();
    startTicket('12');
    keepTicketWhileSent();
    // Called without an id, it takes the one in the page's storage and removes the mark from both
    // storages. The draft itself stays, but nothing counts as interrupted any more.
    endPlacement();
    closeWindow();
    await resumeInterruptedPlacement();
    assert.deepEqual([state.cart, toasts().length], [[], 1]);
  });

  test('stay with the window that still waits for their answer', async t => {
    answerRequests(t, { 'GET /api/orders': { data: [] } });
    const held = new Map<string, Promise<unknown>>();
    // Plays the two ways locks are asked for. With two arguments the callback holds the lock until
    // its promise ends; with three the work runs at once and gets null if the name is taken.
    const request = async (name: string, ...[options, work]: unknown[]) => {
      if (work) return (work as (lock: object | null) => unknown)(held.has(name) ? null : {});
      held.set(name, (options as () => Promise<unknown>)());
      await held.get(name);
      held.delete(name);
    };
    // Has to be there before `keepTicketWhileSent`, which is what takes the lock.
    Object.defineProperty(navigator, 'locks', { configurable: true, value: { request } });
    t.after(() => Reflect.deleteProperty(navigator, 'locks'));
    keepTicketWhileSent();
    const { id } = cashierSavedDrafts()[0]!;
    beginTicket();
    // These locks know no owner, so the one this page holds looks like another window's.
    await resumeInterruptedPlacement();
    assert.deepEqual([state.cart, toasts()], [[], []]);
    assert.ok(!(await resumeCashierDraft(id)));
    assert.match(toasts()[0]!, /still being sent in another window/);
    endPlacement(id);
    // Ending the wait only resolves a promise; the name is freed in the steps that follow it,
    // which have run by the time of `setImmediate`.
    await new Promise(setImmediate);
    assert.ok(await resumeCashierDraft(id));
  });

  test('that another window has ordered or discarded go only when their cashier leaves them and says so', async t => {
    answerRequests(t, {});
    const asked: string[] = [];
    let answer = false;
    globalThis.confirm = text => {
      asked.push(text!);
      return answer;
    };
    t.after(() => Reflect.deleteProperty(globalThis, 'confirm'));
    const removeElsewhere = () => {
      // Goes past `state`, which still links the draft. The emptied list stays in localStorage,
      // and that tells a removed ticket from cleared storage.
      const { id, revision } = cashierSavedDrafts()[0]!;
      store.remove(localStorage, ticketDraftScope(), id, revision);
    };
    saveCurrentTicketDraft();
    removeElsewhere();
    // Hiding the page, ordering and holding don't leave the ticket, so none of them may ask or
    // drop its line.
    preservePendingTicketOnPageHide();
    await submitOrder();
    await holdCurrentTicket();
    assert.deepEqual([state.cart.length, asked.length], [1, 0]);
    // Even its own table asks, as does table 12. Both times the answer is no, so the ticket stays
    // at table 11 after two questions.
    await selectCashierTable(11);
    await selectCashierTable(12);
    assert.deepEqual([state.cart.length, state.cartMeta.table_id, asked.length], [1, '11', 2]);
    assert.match(asked[0]!, /ordered or discarded in another window.*2 × Kopi susu/s);
    answer = true;
    $('#toast-stack')!.textContent = '';
    // The third question gets a yes: the ticket goes without becoming a draft again, and without a
    // message.
    assert.ok(setTicketAside());
    assert.deepEqual([state.cart, state.cartDraftId, cashierSavedDrafts(), toasts()], [[], null, [], []]);

    // Nobody has ordered what went with the browser's storage, or stands beside its table's other ticket.
    startTicket();
    saveCurrentTicketDraft();
    // Takes the whole list away, so the ticket doesn't count as gone elsewhere and is kept anew
    // without a question.
    localStorage.clear();
    assert.ok(leaveTicket());
    startTicket();
    // Table 11 has the draft that was just kept, so this second ticket can't be saved and stays in
    // hand. The questions still number three.
    assert.ok(!leaveTicket());
    assert.deepEqual([cashierSavedDrafts().length, state.cart.length, asked.length], [1, 1, 3]);
  });

  test('that changed in another window are neither placed nor overwritten', async t => {
    const sent = answerRequests(t, { 'GET /api/orders': { data: [] } });
    saveCurrentTicketDraft();
    changeElsewhere();
    assert.ok(!saveCurrentTicketDraft());
    await submitOrder();
    await assert.rejects(placeSeparately(cartOrderPayload()), /changed in another window/);
    await holdCurrentTicket();
    // Nothing reached the service, and the failed hold left its setting off.
    assert.deepEqual([sent, state.cart.length, state.cartMeta.hold_all_items], [[], 1, false]);
    // Several attempts failed, and all of them gave the same message.
    assert.deepEqual(new Set(toasts()), new Set([toasts()[0]!]));
    assert.match(toasts()[0]!, /changed in another window/);

    const { id } = cashierSavedDrafts()[0]!;
    // The first answer keeps the single line in hand; the second lets in the other window's two.
    const answers = [false, true];
    globalThis.confirm = () => answers.shift()!;
    t.after(() => Reflect.deleteProperty(globalThis, 'confirm'));
    assert.ok(!(await resumeCashierDraft(id)));
    assert.equal(state.cart.length, 1);
    assert.ok(await resumeCashierDraft(id));
    assert.equal(state.cart.length, 2);
  });

  test('that change while they are placed and paid leave the next ticket alone', async t => {
    state.boot!.permissions.payments = { create: true };
    answerRequests(t, {
      'POST /api/orders': () => {
        // Falls between the save before placing and the removal after it. The removal then comes
        // with an old revision and fails, though the order exists.
        changeElsewhere();
        return { data: savedOrder() };
      },
      'GET /api/cashier-profile': { data: {} },
    });
    saveCurrentTicketDraft();
    await submitOrder({ checkout: true });
    assert.match(toasts()[0]!, /Do not place that draft again/);
    // The draft left behind must not stay linked, or this ticket would be saved against its
    // outdated revision.
    startTicket('12');
    assert.ok(saveCurrentTicketDraft());
  });

  test('stay out of the way of closed bills, and of choices that were made since', async t => {
    state.editingOrderId = 101;
    saveCurrentTicketDraft();
    beginTicket();
    const { id } = cashierSavedDrafts()[0]!;
    answerRequests(t, { 'GET /api/orders/101': { data: savedOrder({ status: 'paid' }) } });
    assert.ok(!(await resumeCashierDraft(id)));
    assert.match($('#modal-root')!.textContent!, /closed bill.*2 × Kopi susu/s);
    assert.equal($('#open-draft-bill'), null);
    // A Wi-Fi's login page says nothing about the bill, which would be there twice.
    answerRequests(t, { 'GET /api/orders/101': new Response('<html>', { status: 404 }) });
    assert.ok(!(await resumeCashierDraft(id)));
    assert.equal($('#go-on-with-draft'), null);
    // Nor does one stay for good whose bill the service no longer has.
    answerRequests(t, { 'GET /api/orders/101': refused(404, 'NOT_FOUND', 'This order was not found.') });
    assert.ok(!(await resumeCashierDraft(id)));
    // The status is 404 both times; the service's own error code is what makes ordering anew
    // possible here.
    assert.match($('#modal-root')!.textContent!, /was not found.*Discard ticket.*Order anew/s);
    closeModal();

    // They can be ordered all the same, and aren't for that bill any more.
    answerRequests(t, { 'GET /api/orders/101': { data: savedOrder({ status: 'paid' }) } });
    assert.ok(!(await resumeCashierDraft(id)));
    $('#go-on-with-draft')!.click();
    assert.deepEqual([state.cart.length, state.editingOrderId], [1, null]);
    // A bill made on this device, which the mapping below ties to the service's 101. Drafts are
    // read with 101, except while a register database is in use.
    state.editingOrderId = -7;
    saveCurrentTicketDraft();
    beginTicket();
    state.offlineMode.mappings = { orders: { '-7': 101 } };
    t.after(() => delete state.offlineMode.mappings);
    connectAllBut({ offline: { localFirstEnabled: () => true } });
    assert.equal(cashierSavedDrafts()[0]!.editingOrderId, -7, 'a register database keeps its own ids');
    connectSubsystems();

    answerRequests(t, { 'GET /api/orders/101': { data: savedOrder() } });
    // Not awaited, so that leaving the ticket overtakes it: the late answer changes nothing and
    // gives false. Asked again, the same draft opens on bill 101.
    const late = resumeCashierDraft(id);
    leaveTicket();
    assert.equal(await late, false);
    assert.ok(await resumeCashierDraft(id));
    assert.deepEqual([state.editingOrderId, state.order!.id], [101, 101]);
  });

  test('go to the bill that their guests have by now, unless that has other prices', async t => {
    // The ticket has sales type 9. A bill with 9 takes its lines under id 101; one with 8 leaves
    // it to become a new order, without a bill id.
    for (const [sales_type_id, expected] of [
      [9, ['Add to the bill', 101]],
      [8, ['Order anew', null]],
    ] as const) {
      startTicket();
      saveCurrentTicketDraft();
      const { id } = cashierSavedDrafts()[0]!;
      beginTicket();
      const bill = savedOrder({ table_id: 11, table_ids: [11], sales_type_id });
      answerRequests(t, { 'GET /api/orders': { data: [bill] } });
      assert.ok(!(await resumeCashierDraft(id)));
      const goOn = $('#go-on-with-draft')!;
      goOn.click();
      const { cart, editingOrderId, cartMeta } = state;
      assert.deepEqual([goOn.textContent, editingOrderId], expected);
      assert.deepEqual([cart[0]!.notes, cartMeta.notes, cartMeta.table_id], ['panas', 'Cepat', '11']);
      assert.ok(saveCurrentTicketDraft());
      // `beforeEach` doesn't run between the rounds, and a draft left at table 11 would be in the
      // way of the next ticket there.
      localStorage.clear();
      beginTicket();
    }
  });

  test('find that bill with a register database, too, which lists only the newest of many', async t => {
    // An empty page out of two proves nothing about the table's bill, which is found among the
    // orders in `state.posData` instead.
    const newest = async () => ({ data: [], meta: { page_count: 2 } }) as never;
    connectAllBut({ offline: { localFirstEnabled: () => true, readInteractiveLocalPosData: newest } });
    answerRequests(t, {});
    state.posData!.orders = [savedOrder({ table_id: 11, table_ids: [11], sales_type_id: 9 })];
    saveCurrentTicketDraft();
    const { id } = cashierSavedDrafts()[0]!;
    beginTicket();
    assert.ok(!(await resumeCashierDraft(id)));
    assert.equal($('#go-on-with-draft')!.textContent, 'Add to the bill');
  });

  test('without a table are listed under their sales channel', () => {
    saveCurrentTicketDraft();
    beginTicket();
    // The kept draft has a table, so it isn't listed here.
    assert.equal(cashierServiceDrafts(), null);
    startTicket('');
    saveCurrentTicketDraft();
    draw($('#toast-stack')!, html`${raw(cashierServiceDrafts())}`);
    const card = $('#toast-stack [data-pos-resume-draft]')!;
    // Counts quantities, not lines: one line of 2 makes 2 items.
    assert.match(card.textContent!, /Unplaced · Makan di sini\s+Cepat\s+2 items/);
    // The list follows the channel of the ticket in hand, so the draft drops out of it.
    state.cartMeta.channel = 'pickup';
    assert.equal(cashierServiceDrafts(), null);
  });

  test('that cannot be read are left alone, and the ticket stays', () => {
    // The store can't read this, so reading gives no tickets and saving is refused. The text must
    // stay exactly as it is, since writing over it would destroy whatever it keeps.
    const foreign = '{"version":2,"drafts":[]}';
    localStorage.setItem(ticketDraftScope(), foreign);
    assert.deepEqual(cashierSavedDrafts(), []);
    assert.ok(!saveCurrentTicketDraft());
    assert.match(toasts()[0]!, /Your current items have been kept/);
    assert.deepEqual([localStorage.getItem(ticketDraftScope()), state.cart.length], [foreign, 1]);
  });
});
