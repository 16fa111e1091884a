/*
 * Plays the members view through on a drawn page with a doubled service, from looking at a member
 * to giving one to the ticket and its bill, and searching the list. The tests move between views
 * by hand, setting the state and leaving the old view, and then read the outcome from the page,
 * the state, the address and the toasts. All of them share one state, which is set back before
 * each test; what a test changes beyond that it has to restore itself.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, refused, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { savedOrder } from '../../../../tools/testing/register-data';
import { useRegisterService } from '../../../../tools/testing/register-service';
import { until } from '../../../../tools/testing/until';
import { $, $$ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import { clearDraft, rememberChoice, rememberedChoice } from '../../checkout/tender/remembered-choice';
import { leaveView } from '../selected-bill';
import { keepCashierMembers } from './member-view-data';
import { chooseMember, openMemberPicker } from './members-view';
import { paintCashierMembers, renderCashierMembers } from './render-members';

describe('the members of the register', () => {
  usePage(MAIN_PAGE);
  useRegisterService();
  // Gives Anjani 1 and +628123450, Gita 2 and +628123451, Kirana 3 and +628123452. The searches
  // below rely on these last digits.
  const members = ['Anjani', 'Gita', 'Kirana'].map((name, place) => ({
    id: place + 1,
    name,
    phone: `+62812345${place}`,
  }));

  beforeEach(() => {
    drawMainPage();
    connectAllBut({});
    const [order, editingOrderId, cashierSelectedMemberId, memberPickerReturn] = [null, null, null, null];
    Object.assign(state, { order, editingOrderId, cashierSelectedMemberId, memberPickerReturn, cart: [] });
    // The ticket has to be a new object each time: members-view remembers by the object itself
    // whom a bill was given.
    Object.assign(state, { cartMeta: emptyCartMeta(), route: 'pos', posView: 'catalog' });
  });

  // The new view is in the state before the old one is left, since endMemberPicking keeps the
  // search for a member only while posView is 'members'.
  const goTo = (view: string) => {
    state.posView = view;
    leaveView();
  };
  // The list is kept under the store and user of the state; with other ids currentCashierMembers
  // would not return it, and chooseMember would load the view instead of painting it again.
  const show = () => {
    const data = { storeId: Number(state.storeId), userId: Number(state.boot!.user.id), members };
    keepCashierMembers(data);
    paintCashierMembers(data);
  };
  // First the name in the panel, or its text when it is empty, then the names of the marked tiles.
  // A single entry therefore means that no tile is marked.
  const shown = () => [
    $('.member-panel h2')?.textContent ?? $('.member-panel')!.textContent,
    ...$$('.member-tile.active strong').map(({ textContent }) => textContent),
  ];

  test('are marked as the ticket’s only where they are', async () => {
    // Gita is being looked at, but the ticket has no member, so the search must open with nobody
    // marked.
    state.cashierSelectedMemberId = 2;
    openMemberPicker();
    goTo('members');
    show();
    assert.deepEqual(shown(), ['Select a member']);
    assert.match($('#main-content')!.textContent!, /Choose member/);
    await chooseMember(3);
    assert.deepEqual([state.cartMeta.member_id, location.hash], ['3', '#pos/catalog']);
    goTo('catalog');
    openMemberPicker();
    goTo('members');
    show();
    // The second search starts from the ticket's member_id, which is Kirana's since the first.
    assert.deepEqual(shown(), ['Kirana', 'Kirana']);
  });

  test('are only looked at once the search for the ticket’s has been left', async () => {
    openMemberPicker();
    goTo('members');
    goTo('tables');
    goTo('members');
    show();
    // The way through the tables has ended the search, so this choice only selects Kirana and the
    // ticket's member stays empty.
    await chooseMember(3);
    assert.deepEqual([shown(), state.cartMeta.member_id], [['Kirana', 'Kirana'], '']);
  });

  test('change in the payment where a bill has one', async () => {
    const bill = savedOrder({ member_id: 1 });
    Object.assign(state, { order: bill, editingOrderId: bill.id });
    state.cartMeta.member_id = '1';
    openMemberPicker();
    goTo('members');
    await chooseMember(3);
    // The choice is turned down, yet the search is over and the catalog comes back: giveToTicket
    // answers false only while the ticket is being sent.
    assert.deepEqual([state.cartMeta.member_id, location.hash], ['1', '#pos/catalog']);
    assert.match(toasts().join(), /has a member already/);
  });

  test('are a bill’s at once, or join it with its next items', async t => {
    const bill = savedOrder({ member_id: null });
    const changed = { ...bill, member_id: 3, update_time: bill.update_time + 1 };
    const change = 'PATCH /api/orders/101/checkout-adjustments';
    // A lost connection rejects with a TypeError and leaves open whether the change arrived; the
    // 409 below is a clear refusal by the service.
    const cut = () => Promise.reject(new TypeError('Failed to fetch'));
    const withDish = { ...bill, update_time: bill.update_time + 1 };
    const ofGuest = { ...withDish, member_id: 1 };
    const faster = () => refused(409, '', 'Somebody was faster.');
    const attached = 'Member attached to the current order.';
    // Each row has the replies to the change in order, the bill as it reads when fetched again,
    // the expected toast, and the member then on the ticket and on the bill. A refusal with an
    // unchanged bill takes the ticket's member back. With a newer bill that has no member the
    // change is tried again, and one that a guest has joined keeps that guest. After a cut, the
    // fetched bill decides: member 3 on it counts as done, otherwise the member waits for the next
    // items.
    for (const [replies, now, said, member, onBill] of [
      [[{ data: changed }], bill, attached, '3', 3],
      [[faster], bill, 'Somebody was faster.', '', null],
      [[faster, { data: changed }], withDish, attached, '3', 3],
      [[faster], ofGuest, /has a member already/, '1', 1],
      [[cut], changed, attached, '3', 3],
      [[cut], bill, /^The member joins the bill with/, '3', null],
    ] as const) {
      const left = [...replies];
      const reply = () => {
        const next = left.shift()!;
        // Failing replies are functions, so that a rejection comes into being only when its
        // request is made and not while the table is built.
        return typeof next === 'function' ? next() : next;
      };
      answerRequests(t, { [change]: reply, 'GET /api/orders/101': { data: now } });
      // Several rows expect the same text, and a toast left from the row before would end the wait
      // too early.
      $('#toast-stack')!.textContent = '';
      Object.assign(state, { order: bill, editingOrderId: bill.id, cartMeta: emptyCartMeta() });
      openMemberPicker();
      goTo('members');
      await chooseMember(3);
      // chooseMember doesn't wait for the bill, so the toast is the sign that the change has been
      // settled.
      await until(() => toasts().some(text => (typeof said === 'string' ? text === said : said.test(text))));
      assert.deepEqual([state.cartMeta.member_id, state.order?.member_id], [member, onBill]);
    }
  });

  test('are left alone in the payment by whoever may not change bills', async t => {
    const { boot } = state;
    // The permissions are not among what beforeEach sets back, so they are restored here even when
    // the test fails.
    t.after(() => void Object.assign(state, { boot }));
    state.boot = { ...boot!, permissions: { ...boot!.permissions, orders: { read: true, create: true } } };
    // Without the right to update orders, neither text may point to the payment, as this user
    // can't change the member there.
    for (const [member_id, said] of [
      [null, 'The member joins the bill with its next items.'],
      [1, 'This bill has a member already.'],
    ] as const) {
      const bill = savedOrder({ member_id });
      Object.assign(state, { order: bill, editingOrderId: bill.id, cartMeta: emptyCartMeta() });
      openMemberPicker();
      goTo('members');
      await chooseMember(3);
      await until(() => toasts().includes(said));
    }
  });

  test('take the place of who was tapped by mistake on the same ticket, on the bill too', async t => {
    const change = 'PATCH /api/orders/101/checkout-adjustments';
    let bill = savedOrder({ member_id: null });
    const sent = answerRequests(t, {
      // Answers like a service that remembers: the bill takes the member of the latest request and
      // a later update_time, and the next round starts from that bill.
      [change]: () => {
        const { member_id } = sent.at(-1)!.body as { member_id: number };
        bill = { ...bill, member_id, update_time: bill.update_time + 1 };
        return { data: bill };
      },
    });
    const choose = async (id: number) => {
      openMemberPicker();
      goTo('members');
      await chooseMember(id);
    };
    Object.assign(state, { order: bill, editingOrderId: bill.id, cartMeta: emptyCartMeta() });
    // members-view clears the draft only through this global, so the real function is put there to
    // see the typed points go.
    globalThis.NalvoCheckoutTender = { clearDraft } as typeof globalThis.NalvoCheckoutTender;
    // Member 1 stands for the mistaken tap. Member 3 may follow although the bill then has a
    // member, because this ticket gave it that member itself.
    for (const id of [1, 3]) {
      rememberChoice(bill, { points: '20' });
      await choose(id);
      await until(() => state.order?.member_id === id);
      assert.equal(rememberedChoice(bill), undefined);
    }
    delete globalThis.NalvoCheckoutTender;
    answerRequests(t, { [change]: () => Promise.reject(new TypeError('Failed to fetch')) });
    await choose(1);
    // The ticket shows 1 at once and goes back to 3 when the change fails: a bill that already has
    // a member won't get another with its next items.
    await until(() => state.cartMeta.member_id === '3');
    // Another ticket of the same guests.
    state.cartMeta = { ...state.cartMeta };
    // The copy has the same content but is another object, so the earlier choices no longer count
    // for it and the bill's member 3 stays.
    await choose(1);
    assert.deepEqual([state.cartMeta.member_id, state.order?.member_id], ['3', 3]);
    assert.match(toasts().join(), /has a member already/);
  });

  test('can’t be topped up while a search hides them', () => {
    show();
    const field = $<HTMLInputElement>('#cashier-member-search')!;
    // Anjani is selected as the first of the list. A search that hides her empties the panel and
    // doesn't move on to the member found; 'an' is in both Anjani and Kirana, so she is back. The
    // numbers are typed in their local form with a gap, though they are stored with +62.
    for (const [typed, panel] of [
      ['gita', 'Select a member'],
      ['an', 'Anjani'],
      ['0812 3451', 'Select a member'],
      ['0812 3450', 'Anjani'],
      ['', 'Anjani'],
    ] as const) {
      field.value = typed;
      field.dispatchEvent(new Event('input'));
      assert.equal(shown()[0], panel);
    }
  });

  test('are found by their own texts after the register’s database has changed its list', async () => {
    const saved = [...members];
    // Hands out the same array at each load, so a change in place can't be noticed by comparing
    // lists.
    connectAllBut({
      offline: { localFirstEnabled: () => true, offlinePosData: async () => ({ ...state.posData!, members: saved }) },
    });
    const found = async (typed: string) => {
      await renderCashierMembers(false, () => true, null);
      const field = $<HTMLInputElement>('#cashier-member-search')!;
      field.value = typed;
      field.dispatchEvent(new Event('input'));
      return $$('.member-tile strong').map(({ textContent }) => textContent);
    };
    assert.deepEqual(await found('rina'), []);
    // Rina takes Anjani's place and the length stays 3, so neither place nor length tells that the
    // texts have changed.
    saved.splice(0, 1, { id: 4, name: 'Rina', phone: '+62812349' });
    assert.deepEqual(await found('rina'), ['Rina']);
    // Gita moves from the second place to the first, where a search text kept by place would still
    // be Rina's.
    saved.splice(0, 1);
    assert.deepEqual(await found('gita'), ['Gita']);
  });
});
