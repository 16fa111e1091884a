/*
 * Drives whole work boards through clicks, time and a replaced fetch, and checks single texts and
 * cards directly. The kitchen tests share one board that is started once; before each of them the
 * orders are reset and enough time passes for a read to bring them back. A test changes the
 * kitchen's own orders or sets answer to bend single replies, then compares the page with the
 * steps that were sent. The tests of several outlets start the board anew for each load instead.
 */
import assert from 'node:assert/strict';
import { after, afterEach, before, beforeEach, describe, mock, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import { usePage } from '../../../tools/testing/page-globals';
import { translateAsBrowsersDo } from '../../../tools/testing/translated-page';
import { SETTLED_AFTER_MS } from '../../shared/page/steady-list';
import { orderCard } from './board-cards';
import type { BoardOrder } from './board-orders';
import { boardTitle, copy, label, short } from './board-texts';
import { startWorkBoard } from './work-boards';

const line = { quantity: 2, item_name: 'Sate <Ayam>', toppings: [], ingredients: [] };
const order = (id: number, status = 'confirmed') => ({
  id,
  order_number: `SO-1-${id}`,
  status,
  channel: 'dine_in',
  create_time: Date.now(),
  lines: [line],
});
const stores = [
  { id: 1, name: 'Menteng' },
  { id: 2, name: 'Kemang' },
];

describe('the kitchen board', () => {
  usePage();
  let kitchens: Record<number, BoardOrder[]>;
  let sent: string[];
  // Asked first at every request: a promise replaces the usual reply, undefined lets it through.
  let answer: (address: string) => Promise<Response> | undefined;
  const card = (id: number) => document.querySelector<HTMLElement>(`[data-order="${id}"]`)!;
  const press = (id: number) => card(id).querySelector('button')!.click();
  const pass = async (ms: number) => {
    mock.timers.tick(ms);
    // Timers fire within the tick; the requests and drawing that follow from them need these turns
    // of the event loop.
    for (let turn = 0; turn < 5; turn++) await settled();
  };

  before(async () => {
    // The board reads its name from the body when it is made, so this has to come before
    // startWorkBoard.
    document.body.dataset['board'] = 'kitchen';
    mock.timers.enable({ apis: ['setTimeout', 'setInterval', 'Date'], now: Date.now() });
    mock.method(globalThis, 'fetch', async (address: string, { method, body }: RequestInit) => {
      const other = answer(address);
      if (other) return other;
      // A staff member whose work mode is the kitchen may stay; any other mode of theirs would
      // send the page elsewhere.
      if (address === '/api/bootstrap') return Response.json({ user: { role: 'staff', work_mode: 'kitchen' }, stores });
      if (method === 'PATCH') {
        const id = Number(address.split('/')[4]);
        const { status } = JSON.parse(String(body));
        sent.push(`${id} ${status}`);
        // Changes the kitchen's own order, so the next read shows the step as taken.
        for (const order of kitchens[1]!) if (order.id === id) order.status = status;
        return new Response(null, { status: 204 });
      }
      const store = Number(address.split('=')[1]);
      // A completed order leaves the list, and with it the board.
      return Response.json({ data: kitchens[store]!.filter(({ status }) => status !== 'completed') });
    });
    // kitchens, sent and answer have no value before this, and the board's first request already
    // needs them.
    reset();
    startWorkBoard();
    await pass(0);
  });
  const reset = () => {
    kitchens = { 1: [order(1), order(2, 'ready'), order(3, 'preparing')], 2: [order(9)] };
    sent = [];
    answer = () => undefined;
  };
  beforeEach(async () => {
    reset();
    // Long enough for the board's regular read to fetch the reset orders; the second wait lets the
    // cards they bring settle, as a press on a card that has just changed may not count.
    await pass(15_000);
    await pass(SETTLED_AFTER_MS);
  });
  // Lets go of a pointer that a test left down, which would otherwise hold back the cards in the
  // next one.
  afterEach(() => document.dispatchEvent(new Event('pointercancel')));
  after(() => {
    mock.timers.reset();
    mock.restoreAll();
  });

  test('a press is one step of the card that was pressed, however often and fast it comes', async () => {
    press(1);
    // The first press has already marked the order busy and disabled its button, before any reply.
    press(1);
    await pass(150);
    // The order is no longer busy here, yet its card has only just changed to the next step, so
    // this press must not send "ready".
    press(1);
    assert.deepEqual(sent, ['1 preparing']);
    await pass(SETTLED_AFTER_MS);
    press(1);
    await pass(150);
    assert.deepEqual(sent, ['1 preparing', '1 ready']);
    // The third card moves to where the second one was.
    press(2);
    await pass(150);
    assert.equal(card(2), null);
    // Order 3 has just moved under the finger, so this press sends nothing and the count stays at
    // 3.
    press(3);
    assert.equal(sent.length, 3);
  });

  test('what stays the same stays in its place, and nothing moves under a finger', async () => {
    const [first, third] = [card(1), card(3)];
    kitchens[1]!.splice(1, 1);
    await pass(12_000);
    document.dispatchEvent(new Event('pointerdown'));
    await pass(2900);
    // Order 2 is gone from the kitchen's list but keeps its card while the pointer is down; it
    // goes within 100 ms of the release.
    assert.ok(card(2));
    document.dispatchEvent(new Event('pointerup'));
    await pass(100);
    assert.equal(card(2), null);
    // The same elements, not equal ones: the cards around the gap were not drawn anew.
    assert.ok(card(1) === first && card(3) === third);

    const last = kitchens[1]!.pop()!;
    await pass(12_000);
    // The browser's own menu takes the release.
    document.dispatchEvent(new Event('pointerdown'));
    await pass(2900);
    assert.ok(card(last.id));
    // No release came, so the hold has to end by itself: the card is still there after 2.9 seconds
    // and gone by 3.1.
    await pass(200);
    assert.equal(card(last.id), null);
    kitchens[1]!.push(last);
    await pass(15_000);
  });

  test('a card tells how long its order waits, also when the browser has translated the page', async () => {
    translateAsBrowsersDo(document.body);
    // The board hands the age to the grid beside the card's version, so the text can change
    // without a new card.
    const age = () => card(1).querySelector('.age')!.textContent;
    const before = age();
    await pass(60_000);
    assert.notEqual(age(), before);

    kitchens[1] = [];
    await pass(15_000);
    const empty = document.querySelector('.empty')!;
    translateAsBrowsersDo(empty);
    // Another read with the same empty list has to keep this very element.
    await pass(15_000);
    assert.ok(empty.isConnected, 'the browser would translate it again and again');
  });

  test('a late reply for another outlet is not drawn, and a board without answers does not look live', async () => {
    const outlet = document.querySelector<HTMLSelectElement>('#board-store')!;
    let reply = (_response: Response) => {};
    // Keeps the reply for outlet 2 open, and reply becomes the function that lets it through.
    answer = address => (address.endsWith('=2') ? new Promise(done => (reply = done)) : undefined);
    for (const value of ['2', '1']) {
      outlet.value = value;
      outlet.dispatchEvent(new Event('change'));
    }
    await pass(0);
    // Outlet 1 was asked for later and has been drawn; this older read no longer has the newest
    // number and is dropped.
    reply(Response.json({ data: [order(9)] }));
    await pass(0);
    assert.ok(card(1) && !card(9));
    let lost = 1;
    // Only the first request fails; the repeat gets the usual reply.
    answer = () => (lost-- > 0 ? Promise.reject(new TypeError('network')) : undefined);
    await pass(15_000);
    assert.ok(!document.body.classList.contains('offline'), 'one lost reply is read once more');
    answer = () => Promise.reject(new TypeError('network'));
    await pass(15_000);
    // The last known orders stay on the board, marked as not live.
    assert.ok(document.body.classList.contains('offline') && card(1));
    // As long as the toast is shown: the offline mark outlasts it and goes only with a read that
    // succeeds.
    await pass(2_800);
    assert.ok(document.body.classList.contains('offline'));
    answer = () => undefined;
    await pass(15_000);
    assert.ok(!document.body.classList.contains('offline'));
  });

  test('a step that failed can be taken again', async () => {
    answer = address =>
      address.endsWith('/status')
        ? Promise.resolve(Response.json({ error: { message: 'Moved on' } }, { status: 409 }))
        : undefined;
    press(1);
    // Checked without waiting, because the card is drawn as busy within the click itself.
    assert.ok(card(1).querySelector('button')!.disabled);
    await pass(0);
    assert.equal(document.querySelector('#board-toast')!.textContent, 'Moved on');
    assert.ok(!card(1).querySelector('button')!.disabled);
  });

  test('what was added since the board was read is shown, and not called ready with the rest', async () => {
    // The kitchen's order gains a dish that the board has not read yet.
    kitchens[1]![2] = { ...order(3, 'preparing'), lines: [line, { ...line, item_name: 'Roti' }] } as BoardOrder;
    press(3);
    await pass(0);
    // A step to ready first reads the order again. Its lines differ, so nothing is sent and the
    // board is drawn with the new dish; the next press finds them equal and goes through.
    assert.deepEqual([sent, card(3).dataset['status']], [[], 'preparing']);
    assert.match(card(3).textContent!, /Roti/);
    press(3);
    await pass(0);
    assert.deepEqual(sent, ['3 ready']);
  });

  test('an order whose step arrived, but not its reply, asks for no second press', async () => {
    const toast = document.querySelector<HTMLElement>('#board-toast')!;
    await pass(3000);
    answer = address => {
      if (!address.endsWith('/status')) return undefined;
      // The step takes effect before the connection fails, so the read that follows finds
      // "preparing" where "confirmed" was pressed, and no toast appears.
      kitchens[1]![0]!.status = 'preparing';
      return Promise.reject(new TypeError('network'));
    };
    press(1);
    await pass(0);
    assert.deepEqual([toast.hidden, card(1).dataset['status']], [true, 'preparing']);
    // Here the step never arrives: order 3 is still "preparing" after the read, so the cook is
    // asked to press again.
    answer = address => (address.endsWith('/status') ? Promise.reject(new TypeError('network')) : undefined);
    press(3);
    await pass(0);
    assert.deepEqual([toast.hidden, toast.textContent], [false, 'Connection lost. Press again.']);
  });

  test('nor does it while the cook goes on with the next order on a slow line', async () => {
    await pass(3000);
    const late: (() => void)[] = [];
    answer = address => {
      // Taken when the read is asked for, not when it is let through, so each held reply shows the
      // kitchen as it was then.
      const rows = Response.json({ data: structuredClone(kitchens[1]) });
      if (!address.endsWith('/status')) return new Promise(done => late.push(() => done(rows)));
      if (!address.includes('/1/')) return undefined;
      kitchens[1]![0]!.status = 'preparing';
      return Promise.reject(new TypeError('network'));
    };
    press(1);
    await pass(0);
    press(3);
    await pass(0);
    // Before that one is called ready, its dishes are read.
    late[1]!();
    await pass(0);
    // Three reads are held by now: 0 follows the lost step of order 1, 1 compared the dishes of
    // order 3, and 2 follows its step. Read 0 is outdated, so order 1 goes on waiting for read 2
    // and stays disabled.
    late[0]!();
    await pass(0);
    assert.ok(card(1).querySelector('button')!.disabled);
    late[2]!();
    await pass(0);
    assert.deepEqual(
      [document.querySelector<HTMLElement>('#board-toast')!.hidden, card(1).dataset['status']],
      [true, 'preparing'],
    );
  });
});

describe('a board of several outlets', () => {
  usePage();

  test('begins in the one where its reader works, and after a reload in the one that it showed', async t => {
    const read: string[] = [];
    const session: { selected_store_id: number | null } = { selected_store_id: 2 };
    t.mock.method(globalThis, 'fetch', async (address: string) => {
      if (address !== '/api/bootstrap') read.push(address);
      // One reply serves both requests: the session uses user, stores and session, the list uses
      // data. An owner is held to no work mode, so the board stays open.
      return Response.json({ user: { role: 'owner' }, stores, session, data: [] });
    });
    document.body.dataset['board'] = 'delivery';
    const load = async () => {
      // Starting again on the same address stands for a reload, as the board writes its outlet
      // there.
      startWorkBoard();
      for (let turn = 0; turn < 5; turn++) await settled();
      return [document.querySelector<HTMLSelectElement>('#board-store')!.value, read.at(-1)];
    };
    assert.deepEqual(await load(), ['2', '/api/deliveries?store_id=2']);
    // In another tab, the office goes on to the next outlet.
    session.selected_store_id = 1;
    // The address still says 2 and goes before the session's 1.
    assert.deepEqual(await load(), ['2', '/api/deliveries?store_id=2']);
    session.selected_store_id = 2;
    // Each start draws the page anew, so the select has to be looked up again.
    const outlet = document.querySelector<HTMLSelectElement>('#board-store')!;
    outlet.value = '1';
    outlet.dispatchEvent(new Event('change'));
    assert.deepEqual(await load(), ['1', '/api/deliveries?store_id=1']);
    // It is no outlet of this person's any more.
    history.replaceState(null, '', '?store=7');
    // Outlet 7 is not in the list, so the choice passes on to the session's 2.
    assert.deepEqual(await load(), ['2', '/api/deliveries?store_id=2']);
    // Cooks choose no outlet when they sign in, which leads them to the board's plain address.
    session.selected_store_id = null;
    history.replaceState(null, '', location.pathname);
    // Neither address nor session names an outlet. The one stored by the last load gives 2; the
    // first of the list would have been 1.
    assert.deepEqual(await load(), ['2', '/api/deliveries?store_id=2']);
  });
});

test('boards speak five languages, of which two know every word', () => {
  assert.deepEqual(
    [copy('ko', 'ready'), label('ko', 'on_the_way'), short('ja', 'noPhone'), label('zh-CN', 'dine_in')],
    ['준비 완료', 'On The Way', 'No phone', '堂食'],
  );
  assert.equal(boardTitle('id', 'kitchen'), 'Layar dapur · Kuvo POS');
  assert.equal(boardTitle('ja', 'kitchen'), 'キッチン · Kuvo POS');
});

test('an order is called by what tells it apart, also when a register has split it', () => {
  const state = { board: 'kitchen', language: 'id', busy: false, late: false, mapSearch: '' } as const;
  // Cuts the heading out of the card and drops its small print, so only the part that stands out
  // is compared.
  const called = (order_number: string) =>
    /<h2>.*<\/h2>/
      .exec(orderCard({ ...order(5), order_number } as BoardOrder, state))![0]
      .replace(/<small>.*?<\/small>/g, '');
  // The telling part is the last in SO-1-5 but the second in OFF-A6DA-OFF-SPLIT.
  assert.deepEqual(['SO-1-5', 'OFF-A6DA-OFF-SPLIT'].map(called), ['<h2>5</h2>', '<h2>A6DA</h2>']);
});

test('a delivery leads to its pin only when that is known', () => {
  const delivery = { ...order(5, 'pending'), customer_name: 'Kevin', delivery_address: 'Jl. <b>', paid_total: 0 };
  const state = { board: 'delivery', language: 'id', busy: false, late: false, mapSearch: '/maps' } as const;
  const card = (place: object) => orderCard({ ...delivery, grand_total: 39_600, ...place } as BoardOrder, state);
  assert.match(card({ latitude: -6.2, longitude: 106.8 }), /href="\/maps\?api=1&amp;query=-6.2,106.8"/);
  // Coordinates that come as text give no link, even when they look like numbers.
  assert.doesNotMatch(card({ latitude: '-6.2', longitude: '106.8' }), /href/);
  // The link drops the spaces of the number, while the card shows it as it was entered.
  assert.match(card({ customer_phone: '+62 21 5550' }), /href="tel:\+62215550">\+62 21 5550</);
  // Also fixes the order on the card: phone, address, paid of total, then the next step. The s
  // flag lets the gaps run over line breaks.
  assert.match(card({}), /Tanpa telepon.*Jl\. &lt;b&gt;.*Rp0 \/ Rp39\.600.*Ambil tugas/s);
});
