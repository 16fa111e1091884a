/*
 * Plays days without a network against a demo service that knows its own bills, prices and
 * versions. A test sets up bills at the service, copies them to the register with begin, saves
 * changes with queue, and then runs syncOfflineOrders with a fetch that loses, delays or refuses
 * some of the answers. It compares what the service holds, read directly, with what is left on the
 * device and what the cashier is offered. The order of the steps matters: changes are replayed in
 * the order of their saving, and fetch wrappers stack, so one that is put on later sees a request
 * first.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { useNewBusiness } from '../../../tools/testing/demo-service';
import { toasts } from '../../../tools/testing/main-page';
import { useOfflineChanges } from '../../../tools/testing/offline-changes';
import { DEVICE_ID } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import { repriceLocalOrder } from '../../register/ticket/prices/local-pricing-lines';
import type { Boot, Order, OrderPayload, PosData, Refusal, RegisterShift, RemedyName } from '../../shared/records';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import '../database/local-pos-store.script';
import * as offline from '../index';
import { changedBills } from '../status/changed-bills';
import { offlineStatusControlMarkup } from '../status/offline-status-markup';
import { readRefusals } from '../status/refused-work';
import { REMEDIES } from '../status/remedies';
import type { Subject } from './bill-conflict';
import { syncOfflineOrders } from './saved-order-replay';

/**
 * Taken once at load, after the store script has set it. The cleanup deletes the global, so each
 * test gets it back from here.
 */
const { KuvoLocalPos } = globalThis;
const NOTES = 'nalvo.pos.refused-work.v1';

describe('a day without a network, for a service that knows its own figures and versions only', () => {
  usePage('<div id="toast-stack"></div>');
  const business = useNewBusiness();
  // The queue helper saves a change on the device and also applies it to the register's copy of
  // the bill. Tests therefore read state.posData right after it to get the new total, line ids and
  // version.
  const { device, queue } = useOfflineChanges();
  const { fetch } = globalThis;
  // Tax is off, so that a bill's total is simply price times quantity, and the sums in the tests
  // can be done by hand.
  const sell = async (name: string, sell_price: number) =>
    (await business.ask('POST /api/resources/items', { store_id: 1, name, sell_price, tax_mode: 'off' })).data;
  /** The service tells what came first by its time. */
  const later = () => new Promise(goOn => setTimeout(goOn, 50));
  // The pause after the deletion makes sure that whatever the tablet saves next carries a later
  // time than the deletion itself.
  const remove = async (id: number) => {
    await business.ask(`DELETE /api/resources/items/${id}`);
    await later();
  };
  // Asks the service directly and not through the global fetch. An assertion can thus see the true
  // bill while a test has that fetch failing.
  const read = async (id: number) => (await business.ask(`GET /api/orders/${id}`)).data as Order;
  const place = async (...lines: [item_id: number, quantity: number][]) => {
    const asked = lines.map(([item_id, quantity]) => ({ item_id, quantity, toppings: [] }));
    const { data } = await business.ask('POST /api/orders', { store_id: 1, channel: 'dine_in', lines: asked });
    return data as Order;
  };
  /** The tablet as it was when the network went. */
  const begin = async (items: object[], orders: Order[]) => {
    // Has to run before anything is queued: it gives the register its session, its outlet and its
    // data.
    const boot = (await business.ask('GET /api/bootstrap')) as unknown as Boot;
    // The bills are cloned, as saved changes alter the register's copy, while tests go on using
    // the original's ids and version.
    Object.assign(state, {
      boot,
      storeId: 1,
      posData: registerData({ items, orders: structuredClone(orders) } as never),
    });
    // Without offers the register reckons plain prices; the one test that needs an offer sets it
    // after this.
    state.posData!.offlineViews!.promotions = [];
    state.offlineMode.active = true;
  };
  // The guest hands over 500 more than is due, so each cash payment has a change of 500. For
  // 20,000 the tendered amount is 20,500; a test on changed prices checks that the 500 survives
  // when the booked amount is corrected.
  const pay = (id: number, amount: number) =>
    queue(`POST /api/orders/${id}/payments`, { method_key: 'cash', amount, tendered_amount: amount + 500 });

  /** Where the screen has less than the whole of it. */
  let outlet: PosData | null | undefined;
  let takenBack: object[];
  beforeEach(() => {
    outlet = undefined;
    takenBack = [];
    globalThis.KuvoLocalPos = KuvoLocalPos;
    // The parts of the app around offline mode are replaced. Reading the outlet gives the
    // register's own data unless a test sets outlet, and null there stands for a reading without a
    // result. Line prices are approved without a question.
    connectDoubles({
      offline,
      registerCatalog: { posData: async () => (outlet === undefined ? state.posData! : outlet) },
      ticket: {
        cartOrderPayload: () => ({ lines: [] }) as never,
        repriceLocalOrder,
        approveLinePrice: async () => '',
        approvalCancelled: () => false,
        // push answers the new length, which is above zero, so the ticket reports that it took the
        // dishes, and takenBack keeps them for the assertions.
        takeBackToTicket: back => takenBack.push(back) > 0,
      },
    });
    // Stands for a healthy network. Tests wrap this function and put the wrapped one back when the
    // network is to work again.
    globalThis.fetch = (url, options) => {
      const headers = Object.fromEntries(new Headers(options?.headers));
      return business.fetch(String(url), { ...options, headers });
    };
  });
  afterEach(() => {
    globalThis.fetch = fetch;
    Reflect.deleteProperty(globalThis, 'KuvoLocalPos');
  });

  // The bill starts with 2 coffees and 1 cake, and a line of 3 cakes is added. The first change
  // leaves 1 coffee, the second takes off the old cake, and the third sets the added line to 2.
  // That makes 20,000 + 2 × 30,000 = 80,000.
  test('dishes that were added, changed and taken off one after the other are paid for', async () => {
    const [coffee, cake] = [await sell('Coffee', 20_000), await sell('Cake', 30_000)];
    const bill = await place([coffee.id, 2], [cake.id, 1]);
    await begin([coffee, cake], [bill]);
    const now = () => state.posData!.orders.find(({ id }) => id === bill.id)!;
    // Sends the whole list of lines with one quantity replaced. The ids and the version come from
    // the register's copy, so after a local change they may be ones that the service has not given
    // out; the replay has to translate them.
    const change = async (place: number, quantity: number) => {
      const lines = now().lines.map(({ id, quantity: before }, index) => ({
        id,
        quantity: index === place ? quantity : before,
      }));
      await queue(`PATCH /api/orders/${bill.id}/lines`, { lines, expected_update_time: now().update_time });
    };
    await queue(`POST /api/orders/${bill.id}/lines`, { lines: [{ item_id: cake.id, quantity: 3, toppings: [] }] });
    await change(0, 1);
    // Quantity 0 takes the line off the register's copy, which moves the added cakes up to index 1
    // for the next change.
    await change(1, 0);
    // One that nobody at the service has heard of by this name.
    await change(1, 2);
    await pay(bill.id, 80_000);
    // Five changes are saved: one addition, three changes of quantity and the payment. Nothing is
    // owed on the register's copy before any of them is sent.
    assert.deepEqual([now().outstanding ?? 0, device.mutations.length], [0, 5]);

    const result = await syncOfflineOrders({ force: true });
    // The quantities 1 and 2 at the service show that the added line was found under its new id,
    // and the old cake line is gone. No bill is named as changed, since the amount taken fits.
    assert.deepEqual([result.synced, result.failed, result.pending], [5, 0, 0]);
    const { status, paid_total, lines } = await read(bill.id);
    assert.deepEqual([status, paid_total, lines.map(({ quantity }) => quantity)], ['completed', 80_000, [1, 2]]);
    assert.deepEqual(changedBills(), []);
  });

  test('a change that the service fails at each time is named, and the rest goes on once it is set aside', async () => {
    const tea = await sell('Tea', 20_000);
    const [first, second] = [await place([tea.id, 1]), await place([tea.id, 1])];
    await begin([tea], [first, second]);
    await queue(`POST /api/orders/${first.id}/lines`, { lines: [{ item_id: tea.id, quantity: 2, toppings: [] }] });
    await pay(second.id, 20_000);
    const { fetch: send } = globalThis;
    // A status of 0 lets the requests through again, which heals the service later in the test
    // without putting fetch back.
    let status = 500;
    globalThis.fetch = async (url, options) =>
      status && String(url).endsWith(`/${first.id}/lines`) ? Response.json({}, { status }) : send(url, options);
    // Runs add up over the calls: after two failed runs nobody is asked, and the third in the next
    // call names the change.
    const remediesAfter = async (runs: number) => {
      for (let run = 0; run < runs; run++) await syncOfflineOrders({ force: true });
      await readRefusals();
      return (state.offlineMode.refusals ?? []).map(({ bill, remedies }) => [bill?.id, remedies]);
    };
    assert.deepEqual(await remediesAfter(2), []);
    assert.deepEqual(await remediesAfter(1), [[first.id, ['aside']]]);
    // Until it is set aside the failing change holds up the payment for the second bill, and the
    // register stays offline.
    assert.deepEqual([state.offlineMode.active, (await read(second.id)).paid_total], [true, 0]);

    const button = document.createElement('button');
    button.dataset['entryId'] = state.offlineMode.refusals![0]!.entryId;
    await offline.seeToRefusal('aside', button);
    // Checked once right after setting aside and once after two more failing runs: the offer has
    // to stay the same and not fall back to setting aside.
    for (const runs of [0, 2]) assert.deepEqual(await remediesAfter(runs), [[first.id, ['ticket', 'give-up']]]);
    // The register is back on live data and the second bill is paid, although the change that was
    // set aside still waits on the device.
    assert.deepEqual([state.offlineMode.active, (await read(second.id)).status], [false, 'completed']);
    status = 0;
    await syncOfflineOrders({ force: true });
    // Setting aside drops nothing. Once the service recovers, the two teas arrive: 20,000 + 2 ×
    // 20,000 = 60,000.
    assert.deepEqual([(await read(first.id)).grand_total, device.mutations], [60_000, []]);
  });

  // The opening of the second shift is saved behind the close of the first. If it overtook the
  // close, the service would see two open shifts for one cashier.
  test('the next shift waits for the end of the one before, also where that was set aside', async () => {
    await begin([], []);
    const { data: shift } = await business.ask('POST /api/register-shifts', { store_id: 1, opening_cash: 0 });
    // The close is saved against the register's own list of shifts, so the shift that was opened
    // directly at the service has to be entered there.
    state.posData!.offlineViews!.registerShifts = [shift];
    await queue(`PATCH /api/register-shifts/${shift.id}/close`, { counted_cash: 0 });
    await later();
    await queue('POST /api/register-shifts', { store_id: 1, opening_cash: 500_000 });
    const { fetch: send } = globalThis;
    // Only closes fail. The opening would get through if it were sent, which is what makes the
    // count of two waiting changes below meaningful.
    globalThis.fetch = async (url, options) =>
      String(url).endsWith('/close') ? Response.json({}, { status: 500 }) : send(url, options);
    for (let run = 0; run < 3; run++) await syncOfflineOrders({ force: true });
    await readRefusals();
    const button = document.createElement('button');
    button.dataset['entryId'] = state.offlineMode.refusals![0]!.entryId;
    await offline.seeToRefusal('aside', button);
    // Setting the close aside does not free the opening: both are still on the device.
    assert.equal(device.mutations.length, 2);
    globalThis.fetch = send;
    for (let run = 0; run < 2; run++) await syncOfflineOrders({ force: true });
    const { data: shifts } = await business.ask('GET /api/register-shifts?store_id=1&limit=2');
    // Ends the second shift at the service. The list was read before that, so the assertion still
    // sees the new shift open and the old one ended.
    await business.ask(`PATCH /api/register-shifts/${shifts[0].id}/close`, { counted_cash: 500_000 });
    assert.deepEqual(
      [device.mutations, shifts.map((row: RegisterShift) => [row.opening_cash, !!row.end_time])],
      [
        [],
        [
          [500_000, false],
          [0, true],
        ],
      ],
    );
  });

  // Drops the change that was queued last, as if somebody had given it up, and leaves the
  // register's copy of the bill as it is.
  const forget = () => globalThis.POSBridge!.resolveOfflineMutation(device.mutations.at(-1)!.mutationId);

  /** The first try at this address gets no answer, be it done or not, and from then on the service fails at it. */
  const failAt = (address: string, done = true) => {
    // Wraps whatever fetch is in place at the time of the call. Reads pass, so the register can
    // still look for traces of its work. With done, the first write reaches the service and its
    // answer is lost; without it, a 503 comes back and nothing is booked. Each later write gets a
    // 500 and does not reach the service.
    const { fetch: send } = globalThis;
    let tries = 0;
    globalThis.fetch = async (url, options) => {
      if (options?.method === 'GET' || !String(url).endsWith(address)) return send(url, options);
      if (tries++) return Response.json({}, { status: 500 });
      if (!done) return Response.json({}, { status: 503 });
      await send(url, options);
      throw new TypeError('Failed to fetch');
    };
  };

  /** What the register offers for the newest of what somebody has to see to; answers what it asks before. */
  const press = async (remedy: RemedyName) => {
    const button = document.createElement('button');
    button.dataset['entryId'] = state.offlineMode.refusals!.at(-1)!.entryId;
    const pressed = offline.seeToRefusal(remedy, button);
    await new Promise(goOn => setTimeout(goOn, 50));
    const question = $('[role="alertdialog"]')?.textContent;
    $('[data-answer="yes"]')?.click();
    await pressed;
    return question;
  };

  /** Of each kind of saved work: its address, what is saved, and how often the service has it. */
  const KINDS: Record<string, (bill: Order, item: number) => Promise<[address: string, count: () => Promise<number>]>> =
    {
      // The count is the difference to the number of entries before the sync, so entries that were
      // there already do not disturb it. Queueing saves on the device alone and leaves that number
      // as it was.
      async expense() {
        const entry = { store_id: 1, entry_type: 'expenditure', amount: 5000, payment_method_key: 'cash', memo: 'Ice' };
        await queue('POST /api/pos/bookkeeping/entries', entry);
        const read = async () => (await business.ask('GET /api/pos/bookkeeping?store_id=1')).data.entries.length;
        const before = await read();
        return ['/bookkeeping/entries', async () => (await read()) - before];
      },
      // One gift is worth one point, so the member's balance tells how often the service has
      // booked it. The member is also entered at the register, whose data was loaded before the
      // member was made.
      async gift() {
        const phone = `${Date.now()}`;
        const { data: member } = await business.ask('POST /api/resources/members', { name: 'Rini', phone });
        state.posData!.members = [member];
        const gift = { store_id: 1, type: 'points', points: 1, reason: 'Sorry', request_id: crypto.randomUUID() };
        await queue(`POST /api/members/${member.id}/gifts`, gift);
        return [
          '/gifts',
          async () => Number(business.service.records.get('members', member.id)!['points_balance'] ?? 0),
        ];
      },
      // Half of a bill of 20,000. A second booking of the same money would still fit the bill and
      // show up as a count of 2, where a payment of the whole would hide it behind a refusal.
      async payment({ id }) {
        await pay(id, 10_000);
        return [`/${id}/payments`, async () => (await read(id)).payments.length];
      },
      // The bill starts with one line, which is taken off the count.
      async dishes({ id }, item_id) {
        await queue(`POST /api/orders/${id}/lines`, { lines: [{ item_id, quantity: 1, toppings: [] }] });
        return [`/${id}/lines`, async () => (await read(id)).lines.length - 1];
      },
      // The second order is placed at the service directly, like one from another register, and
      // taken off the count as well. The bill then has a line that looks just like the saved one,
      // so finding it there proves nothing.
      async 'same dishes'(bill, item_id) {
        const found = await KINDS['dishes']!(bill, item_id);
        await business.ask(`POST /api/orders/${bill.id}/lines`, { lines: [{ item_id, quantity: 1, toppings: [] }] });
        return [found[0], async () => (await found[1]()) - 1];
      },
      // Two equal payments are saved and the first is dropped before the sync. The second must be
      // judged by its own traces and not by those of the one that is gone.
      async 'payment like one that was given up'(bill, item_id) {
        await KINDS['payment']!(bill, item_id);
        await forget();
        return KINDS['payment']!(bill, item_id);
      },
      async 'dishes like some that were given up'(bill, item_id) {
        await KINDS['dishes']!(bill, item_id);
        await forget();
        return KINDS['dishes']!(bill, item_id);
      },
      // A shift can end once, so the count is 1 or 0 depending on whether it has an end time.
      async 'end of a shift'() {
        const { data: shift } = await business.ask('POST /api/register-shifts', { store_id: 1, opening_cash: 0 });
        state.posData!.offlineViews!.registerShifts = [shift];
        await queue(`PATCH /api/register-shifts/${shift.id}/close`, { counted_cash: 0 });
        const read = async () => (await business.ask('GET /api/register-shifts?store_id=1&limit=1')).data[0];
        return ['/close', async () => ((await read()).end_time ? 1 : 0)];
      },
    };

  // Each row holds the kind of work, whether the service did it at the first try, and the one
  // remedy that the register has to offer. Work that can be recognised at the service or repeated
  // without harm may be set aside; where neither is certain, a person has to decide.
  for (const [kind, done, way] of [
    ['expense', true, 'give-up'],
    ['expense', false, 'give-up'],
    ['gift', true, 'aside'],
    // Guests who share a bill pay alike: only a person can tell.
    ['payment', true, 'give-up'],
    ['payment', false, 'aside'],
    ['dishes', true, 'give-up'],
    ['dishes', false, 'aside'],
    // Another register has ordered the same: only a person can tell.
    ['same dishes', false, 'give-up'],
    ['payment like one that was given up', true, 'give-up'],
    ['dishes like some that were given up', true, 'give-up'],
    ['end of a shift', true, 'aside'],
  ] as const)
    test(`whoever stands there frees the rest of a failing ${kind} that ${done ? 'was done' : 'may have been done'}`, async () => {
      const tea = await sell('Tea', 20_000);
      const [bill, other] = [await place([tea.id, 1]), await place([tea.id, 1])];
      await begin([tea], [bill, other]);
      const [address, count] = await KINDS[kind]!(bill, tea.id);
      await later();
      // Money for another bill, saved last. It has nothing to do with the failing work and shows
      // whether the queue behind that is freed.
      await pay(other.id, 20_000);
      const { fetch: send } = globalThis;
      failAt(address, done);
      // The first run ends without a usable answer, and the runs after it meet the status 500.
      // Four runs are enough for the change to be named.
      for (let run = 0; run < 4; run++) await syncOfflineOrders({ force: true });
      await readRefusals();
      assert.deepEqual(
        state.offlineMode.refusals?.map(({ remedies }) => remedies),
        [[way]],
      );
      // The fallback text covers remedies that ask nothing. If a question does appear, it has to
      // warn that the work may have been made already.
      assert.match((await press(way)) ?? 'may have been made already', /may have been made already/);
      // Pressing the remedy is enough to send the other payment; no further run is needed here.
      // The failing work itself has not been done a second time.
      assert.deepEqual([(await read(other.id)).status, await count()], ['completed', done ? 1 : 0]);
      globalThis.fetch = send;
      for (let run = 0; run < 2; run++) await syncOfflineOrders({ force: true });
      // With the service well again, work that was set aside is sent and ends at 1. Given up, it
      // stays at what the first try did: an expense that was not booked ends at 0, one that was
      // booked at 1.
      assert.deepEqual([device.mutations, await count()], [[], done || way === 'aside' ? 1 : 0]);
    });

  for (const [kind, done, way] of [
    ['expense', true, 'give-up'],
    ['payment', false, 'give-up'],
    ['dishes', true, 'give-up'],
    ['gift', false, 'aside'],
    ['end of a shift', true, 'aside'],
  ] as const)
    test(`an outage of an hour asks nobody anything, but a lone ${kind} without an answer is named after twenty minutes`, async t => {
      const tea = await sell('Tea', 20_000);
      const [bill, other] = [await place([tea.id, 1]), await place([tea.id, 1])];
      await begin([tea], [bill, other]);
      const [address, count] = await KINDS[kind]!(bill, tea.id);
      await later();
      await pay(other.id, 20_000);
      const { fetch: send } = globalThis;
      let [isOut, minute] = [true, 1];
      // The clock is under the test's control: minute 61 reads as 3,660,000 milliseconds. The
      // twenty minutes are thus counted without waiting for them.
      t.mock.method(performance, 'now', () => minute * 60_000);
      globalThis.fetch = async (url, options) => {
        const isIt = options?.method !== 'GET' && String(url).endsWith(address);
        // A busy service may still say that it is well.
        if (isOut && !isIt)
          return Response.json({ ok: true }, { status: String(url).startsWith('/health') ? 200 : 503 });
        if (!isIt) return send(url, options);
        // After the outage the service may get the same work at several tries, each time with an
        // answer that settles nothing. The count of 1 further down shows that it is still booked
        // once.
        if (!isOut && done) await send(url, options);
        // Three answers that leave the outcome open take turns: a lost connection when the minute
        // divides by 3, a 504 at a remainder of 1, and at 2 a conflict saying that the operation
        // is in progress.
        if (minute % 3 === 0) throw new TypeError('Failed to fetch');
        const error = { code: 'OFFLINE_OPERATION_IN_PROGRESS' };
        return minute % 3 === 1 ? new Response('', { status: 504 }) : Response.json({ error }, { status: 409 });
      };
      const offeredAfter = async (minutes: number) => {
        // The loop counts up the same minute that the clock reads, so each run is one minute after
        // the last. The end is fixed before the loop starts.
        for (const end = minute + minutes; minute < end; minute++) await syncOfflineOrders({ force: true });
        await readRefusals();
        return (state.offlineMode.refusals ?? []).map(({ remedies }) => remedies);
      };
      assert.deepEqual(await offeredAfter(60), []);
      isOut = false;
      // The hour of outage covers minutes 1 to 60 and does not count, as nothing else got through
      // either. The first run after it is at minute 61. Twenty runs reach minute 80 without a
      // question, and the next one, at 81, is twenty minutes after the first and names the work.
      assert.deepEqual([await offeredAfter(20), await offeredAfter(1)], [[], [[way]]]);
      await press(way);
      assert.deepEqual([(await read(other.id)).status, await count()], ['completed', done ? 1 : 0]);
      globalThis.fetch = send;
      for (let run = 0; run < 2; run++) await syncOfflineOrders({ force: true });
      // What was set aside arrives now, and what was given up stays as the service had it: an
      // unanswered payment that was not booked ends at 0.
      assert.deepEqual([device.mutations, await count()], [[], done || way === 'aside' ? 1 : 0]);
    });

  // Two troubles meet: a payment that is refused and lets others pass, and behind it work that
  // fails without a clear answer. Freeing the second must also give the first another try, for
  // every kind of saved work in the table.
  for (const kind of Object.keys(KINDS))
    test(`money that was refused before a failing ${kind}, which the service has, is booked once somebody frees the rest`, async () => {
      const tea = await sell('Tea', 20_000);
      const [paid, bill] = [await place([tea.id, 1]), await place([tea.id, 1])];
      await begin([tea], [paid, bill]);
      await pay(paid.id, 20_000);
      await later();
      const [address, count] = await KINDS[kind]!(bill, tea.id);
      failAt(address);
      // Taken after failAt, so this is already the failing fetch. Putting it back below lifts the
      // refusal of the payment, while the other address goes on answering with 500.
      const { fetch: send } = globalThis;
      globalThis.fetch = async (url, options) =>
        String(url).endsWith(`/${paid.id}/payments`)
          ? Response.json({ error: {} }, { status: 409 })
          : send(url, options);
      for (let run = 0; run < 4; run++) await syncOfflineOrders({ force: true });
      await readRefusals();
      globalThis.fetch = send;
      // The last refusal is the failing work, as it was saved after the payment. Its first remedy
      // is pressed, whichever that is for the kind.
      await press(state.offlineMode.refusals!.at(-1)!.remedies![0]!);
      assert.deepEqual([(await read(paid.id)).status, await count()], ['completed', 1]);
    });

  test('money waits until the service names its bill: somebody in between may answer with nothing', async () => {
    const tea = await sell('Tea', 20_000);
    const bill = await place([tea.id, 1]);
    await begin([tea], [bill]);
    await pay(bill.id, 20_000);
    const { fetch: send } = globalThis;
    // An empty answer with status 200, such as a login page or a proxy between tablet and service
    // may give. Taking it for a booking would delete the payment from the device while the service
    // has no money.
    globalThis.fetch = async (url, options) =>
      String(url).endsWith('/payments') ? Response.json({}) : send(url, options);
    await syncOfflineOrders({ force: true });
    globalThis.fetch = send;
    await syncOfflineOrders({ force: true });
    assert.equal((await read(bill.id)).status, 'completed');
  });

  // The expense is turned away each time. The payment is booked at its first try but the answer is
  // lost, its second try meets the same page, and its third gets through. The dishes wait behind
  // both and have to arrive as well.
  test('what a firewall turns away for its words is refused alone; what may have been done before waits', async () => {
    const tea = await sell('Tea', 20_000);
    const [bill, other] = [await place([tea.id, 1]), await place([tea.id, 1])];
    await begin([tea], [bill, other]);
    await queue('POST /api/pos/bookkeeping/entries', { entry_type: 'expenditure', amount: 1, memo: 'Ice' });
    await pay(bill.id, 5000);
    await queue(`POST /api/orders/${other.id}/lines`, { lines: [{ item_id: tea.id, quantity: 1, toppings: [] }] });
    const { fetch: send } = globalThis;
    const page = () => new Response('<html>', { status: 403 });
    let tries = 0;
    globalThis.fetch = async (url, options) => {
      if (String(url).endsWith('/entries')) return page();
      if (!String(url).endsWith('/payments')) return send(url, options);
      tries += 1;
      // Here the page must not count as a refusal of the payment: the first try may have booked
      // it, so it stays in its place and is sent again.
      if (tries === 2) return page();
      const reply = await send(url, options);
      if (tries === 1) throw new TypeError('Failed to fetch');
      return reply;
    };
    for (let run = 0; run < 5; run++) await syncOfflineOrders({ force: true });
    // The 5,000 are on the bill once, although the payment reached the service more than once. The
    // expense alone is left on the device.
    assert.deepEqual([(await read(bill.id)).paid_total, (await read(other.id)).lines.length], [5000, 2]);
    assert.deepEqual(
      device.mutations.map(({ request }) => request.path),
      ['/api/pos/bookkeeping/entries'],
    );
  });

  // Two guests leave equal work on one bill. The first one's is accepted, and its trace on the
  // bill must not be mistaken for the second one's.
  for (const kind of ['payment', 'dishes'])
    for (const first of [500, 503])
      test(`after another guest's ${kind}, what the service fails at is set aside, and there later: ${first}`, async () => {
        const tea = await sell('Tea', 20_000);
        const bill = await place([tea.id, 1]);
        await begin([tea], [bill]);
        await KINDS[kind]!(bill, tea.id);
        await later();
        const [address, count] = await KINDS[kind]!(bill, tea.id);
        const { fetch: send } = globalThis;
        let tries = 0;
        globalThis.fetch = async (url, options) => {
          // Reads and other addresses pass, and so does the first write to this address. The
          // counter goes up only when the first two conditions fail, so the second guest's first
          // try finds tries at 2 and gets the status of this round; later ones get 500.
          const isTaken = options?.method === 'GET' || !String(url).endsWith(address) || !tries++;
          return isTaken ? send(url, options) : Response.json({}, { status: tries === 2 ? first : 500 });
        };
        await syncOfflineOrders({ force: true });
        // The app has started anew.
        state.offlineMode.mappings = {};
        for (let run = 0; run < 3; run++) await syncOfflineOrders({ force: true });
        await readRefusals();
        // Setting aside is the one offer: the register knows that the failing work is not the
        // equal one that it sent before, even with its mappings gone.
        assert.deepEqual(state.offlineMode.refusals![0]!.remedies, ['aside']);
        await press('aside');
        globalThis.fetch = send;
        for (let run = 0; run < 2; run++) await syncOfflineOrders({ force: true });
        // Both arrive in the end. Two payments of 10,000 fill the bill of 20,000, or two lines
        // stand beside the first one.
        assert.deepEqual([device.mutations, await count()], [[], 2]);
      });

  // Three failures each, but only two of them are a plain 500. A gateway's 504, whether it comes
  // first or last, must not complete the three that would name the change.
  for (const meets of [
    [504, 500, 500],
    [500, 500, 504],
  ])
    test(`an expense that meets ${meets} asks nobody anything, and is booked then`, async () => {
      await begin([], []);
      const [address, count] = await KINDS['expense']!(undefined as never, 0);
      const { fetch: send } = globalThis;
      const answers = [...meets];
      globalThis.fetch = async (url, options) => {
        // Writes to the address use up the answers one by one. When none is left, shift gives
        // undefined and the request goes through.
        const status = options?.method !== 'GET' && String(url).endsWith(address) && answers.shift();
        return status ? Response.json({}, { status }) : send(url, options);
      };
      for (const _ of meets) await syncOfflineOrders({ force: true });
      await readRefusals();
      // The empty list of answers proves that each run really tried to send the expense, so the
      // missing question is not due to a pause.
      assert.deepEqual([answers, state.offlineMode.refusals ?? []], [[], []]);
      await syncOfflineOrders({ force: true });
      assert.deepEqual([device.mutations, await count()], [[], 1]);
    });

  test('a payment that a tablet sent as its network went can only be given up, too', async () => {
    const tea = await sell('Tea', 20_000);
    const bill = await place([tea.id, 1]);
    await begin([tea], [bill]);
    const [address] = await KINDS['payment']!(bill, tea.id);
    failAt(address);
    // Hides the browser's own value behind one on the navigator object, and deleting that brings
    // the real one back. The register could take a failure without a network for a request that
    // never left; here it did leave, and the service has booked it.
    Object.defineProperty(navigator, 'onLine', { value: false, configurable: true });
    await syncOfflineOrders({ force: true });
    Reflect.deleteProperty(navigator, 'onLine');
    for (let run = 0; run < 3; run++) await syncOfflineOrders({ force: true });
    await readRefusals();
    // Setting aside would send the payment again later, so it must not be offered for money that
    // may be booked.
    assert.deepEqual(state.offlineMode.refusals![0]!.remedies, ['give-up']);
  });

  test('money that was refused before dishes, whose arrival only the bill tells, is booked', async () => {
    const tea = await sell('Tea', 20_000);
    const [paid, bill] = [await place([tea.id, 1]), await place([tea.id, 1])];
    await begin([tea], [paid, bill]);
    await pay(paid.id, 20_000);
    const lines = [{ item_id: tea.id, quantity: 1, toppings: [] }];
    // The note and the saved change are tied together by the same id, and the known line ids tell
    // which dishes were on the bill before. Any equal line beyond those may be the unheard
    // addition.
    const sent = { clientId: crypto.randomUUID(), capturedAt: Date.now(), key: JSON.stringify({ lines }), sent: true };
    offline.noteUnheardAddition({ ...sent, known: bill.lines.map(({ id }) => id) });
    await later();
    await queue(`POST /api/orders/${bill.id}/lines`, { lines }, { operationId: sent.clientId });
    failAt(`/${bill.id}/lines`);
    const { fetch: send } = globalThis;
    globalThis.fetch = async (url, options) =>
      String(url).endsWith(`/${paid.id}/payments`) ? Response.json({ error: {} }, { status: 409 }) : send(url, options);
    for (let run = 0; run < 2; run++) await syncOfflineOrders({ force: true });
    // This fetch was taken after failAt, so the dishes still fail. The refused payment gets
    // through now, because the register finds the dishes on the bill and no longer waits for an
    // answer about them.
    globalThis.fetch = send;
    for (let run = 0; run < 2; run++) await syncOfflineOrders({ force: true });
    assert.deepEqual([(await read(paid.id)).status, (await read(bill.id)).lines.length], ['completed', 2]);
  });

  /** The service does it, and the register doesn't hear of that: its network goes, or the app ends. */
  const lose = async (address: string, end: 'network' | 'app') => {
    const { fetch: send } = globalThis;
    let kept: string | null = null;
    globalThis.fetch = async (url, options) => {
      if (options?.method === 'GET' || !String(url).endsWith(address)) return send(url, options);
      await send(url, options);
      // The notes are copied when the service is done and before the failure is thrown. That is
      // all that an app which ends at this moment would find when it starts again.
      kept = localStorage.getItem(NOTES);
      Object.defineProperty(navigator, 'onLine', { value: false, configurable: true });
      throw new TypeError('Failed to fetch');
    };
    await syncOfflineOrders({ force: true });
    Reflect.deleteProperty(navigator, 'onLine');
    // Undoes what the register wrote while it handled the failure. What remains is what it had
    // noted before sending, so that note has to be enough to tell that the expense was on its way.
    if (end === 'app') localStorage.setItem(NOTES, kept ?? '{}');
    globalThis.fetch = send;
  };

  for (const end of ['network', 'app'] as const)
    test(`an expense that was on its way as the ${end} went can only be given up, too`, async () => {
      await begin([], []);
      const [address, count] = await KINDS['expense']!({} as Order, 0);
      await lose(address, end);
      const { fetch: send } = globalThis;
      globalThis.fetch = async (url, options) =>
        String(url).endsWith(address) ? Response.json({}, { status: 500 }) : send(url, options);
      for (let run = 0; run < 3; run++) await syncOfflineOrders({ force: true });
      await readRefusals();
      // Both endings give the same offer: the expense is at the service already, and sending it
      // again is not proposed.
      assert.deepEqual([state.offlineMode.refusals![0]!.remedies, await count()], [['give-up'], 1]);
    });

  test('half a bill that was paid without an answer is booked beside the other half, though no bill can be read', async () => {
    const tea = await sell('Tea', 20_000);
    const bill = await place([tea.id, 1]);
    await begin([tea], [bill]);
    await pay(bill.id, 10_000);
    const { fetch: send } = globalThis;
    // Everything fails with 503, so the first try books nothing, but the register can't be sure of
    // that.
    globalThis.fetch = async () => Response.json({}, { status: 503 });
    await syncOfflineOrders({ force: true });
    // The same person, at another register.
    await business.ask(`POST /api/orders/${bill.id}/payments`, { method_key: 'cash', amount: 10_000 });
    // Reading this bill fails from now on. The register can't compare payments, and even if it
    // could, the equal one from the other register would mislead it.
    globalThis.fetch = async (url, options) =>
      String(url).endsWith(`/orders/${bill.id}`) ? Response.json({}, { status: 500 }) : send(url, options);
    await syncOfflineOrders({ force: true });
    // Two payments of 10,000 make up the bill of 20,000. Taking the other register's money for the
    // saved one would have lost half.
    assert.deepEqual([(await read(bill.id)).payments.length, device.mutations], [2, []]);
  });

  // The number says how often the tip fails after the outage is over. With 0 the loop below is
  // skipped; with 9 the tip fails well beyond the three times that name a change elsewhere.
  for (const [end, failures] of [
    ['ends well', 0],
    ['leaves one change that fails for long', 9],
  ] as const)
    test(`after an outage that ${end}, each bill has its tip and its payment, and the shift its cash`, async () => {
      const tea = await sell('Tea', 20_000);
      const [first, second] = [await place([tea.id, 1]), await place([tea.id, 1])];
      await begin([tea], [first, second]);
      const { data: shift } = await business.ask('POST /api/register-shifts', { store_id: 1, opening_cash: 0 });
      state.posData!.offlineViews!.registerShifts = [shift];
      await later();
      // The tip raises the first bill from 20,000 to 23,000. The payment of 23,000 depends on it:
      // sent first, it would be more than the service knows to be due.
      const tip = { action: 'charges', additional_fee: 0, tip: 3000, expected_update_time: first.update_time };
      await queue(`PATCH /api/orders/${first.id}/checkout-adjustments`, tip);
      await pay(first.id, 23_000);
      await pay(second.id, 20_000);
      await later();
      // The drawer holds 23,000 + 20,000 = 43,000. The close is saved last, and has to arrive
      // after both payments if the service is to expect the same sum.
      await queue(`PATCH /api/register-shifts/${shift.id}/close`, { counted_cash: 43_000 });

      const { fetch: send } = globalThis;
      let [isOut, left] = [true, failures as number];
      globalThis.fetch = async (url, options) => {
        // The counter goes down only for the tip and only after the outage, as the outage is
        // tested first.
        const fails = isOut || (String(url).endsWith('/checkout-adjustments') && left-- > 0);
        return fails ? Response.json({}, { status: 500 }) : send(url, options);
      };
      const sync = () => syncOfflineOrders({ force: true });
      // While everything fails, a 500 counts as a network failure and not against the change that
      // happened to be sent.
      for (let run = 0; run < 7; run++) assert.equal((await sync()).networkFailed, true);
      isOut = false;
      while (left > 0) {
        await sync();
        // Nobody is asked for that money again.
        const bill = state.posData!.orders.find(({ id }) => id === first.id)!;
        // All four changes stay and the register keeps showing the bill as paid. Returning to live
        // data here would show it as open and invite a second payment.
        assert.deepEqual([state.offlineMode.active, bill.status, device.mutations.length], [true, 'paid', 4]);
      }
      // The tip gets through at last, and this one run sends everything behind it too.
      await sync();
      const { status, grand_total, paid_total } = await read(first.id);
      const { data: shifts } = await business.ask('GET /api/register-shifts?store_id=1&limit=1');
      assert.deepEqual(
        [status, grand_total, paid_total, shifts[0].expected_cash, device.mutations],
        ['completed', 23_000, 23_000, 43_000, []],
      );
    });

  // The register's form has fewer fields than the service keeps for a delivery. A correction that
  // replaced the whole record would wipe the postal code, the service's note and the fee of
  // 15,000.
  test('of a delivery that knows more than is typed, each correction arrives, and its fee stays', async () => {
    const tea = await sell('Tea', 20_000);
    const { id } = await place([tea.id, 1]);
    const typed = { customer_name: 'Rani', customer_phone: '0812', address: 'Jalan Kali 7', province: '', city: '' };
    const { records } = business.service;
    const known = { postal_code: '10310', delivery_fee: 15_000, notes: 'Ring twice' };
    const order = { channel: 'delivery', delivery: { ...typed, ...known }, fee_total: 15_000, grand_total: 35_000 };
    // Written straight into the service's records, past its own rules, to get a bill of 20,000 +
    // 15,000 = 35,000 with details that the form does not show.
    records.change('orders', records.get('orders', id)!, order);
    const bill = await read(id);
    await begin([tea], [bill]);
    const now = () => state.posData!.orders.find(order => order.id === id)!;
    const address = `/api/orders/${id}`;
    // Sends what the form would send: all typed fields, with the corrected ones replaced, but
    // nothing of the postal code or the fee. Each correction carries the version that the
    // register's copy has at that time.
    const correct = (fields: object, notes = '') => {
      const seen = { expected_update_time: now().update_time, channel: 'delivery', table_id: null };
      return queue(`PATCH ${address}`, { ...seen, notes, delivery: { ...typed, ...fields } });
    };
    await correct({ customer_phone: '0813' });
    await correct({ customer_phone: '0813', address: 'Jalan Baru 1' });
    // A version before this one has saved all that the bill knew.
    Object.assign((device.mutations.at(-1)!.optimistic!['was'] as Subject).fields['delivery']!, known);
    await correct({ customer_phone: '0813', address: 'Jalan Baru 1' }, 'Cepat');
    await queue(`POST ${address}/lines`, { lines: [{ item_id: tea.id, quantity: 1, toppings: [] }] });
    // 35,000 plus one tea of 20,000. The fee is still part of the register's total after three
    // corrections.
    assert.equal(now().grand_total, 55_000);
    const charges = { action: 'charges', additional_fee: 0, tip: 3000, expected_update_time: now().update_time };
    await queue(`PATCH ${address}/checkout-adjustments`, charges);

    const sent: Record<string, unknown>[] = [];
    const { fetch: send } = globalThis;
    globalThis.fetch = (url, options) => {
      if (options?.body) sent.push(JSON.parse(String(options.body)));
      return send(url, options);
    };
    const { failed, pending } = await syncOfflineOrders({ force: true });
    // The delivery fee is kept apart from the additional fee. The last body sent is the one for
    // the tip, and it must not have turned the 15,000 into an additional fee.
    assert.deepEqual([failed, pending, sent.at(-1)!['additional_fee']], [0, 0, 0]);
    const { delivery, notes, manual_tip_total } = await read(id);
    assert.deepEqual(
      [delivery?.customer_phone, delivery?.address, notes, manual_tip_total],
      ['0813', 'Jalan Baru 1', 'Cepat', 3000],
    );
  });

  // The first bill is 2 × 10,000 and loses 10 percent, so 18,000 is due and 2,000 was taken too
  // much. The second rises from 40,000 to 45,000, and the two payments of 10,000 and 30,000 leave
  // 5,000 open.
  test('cash at a price that the office has changed since is booked, and its bill is named', async () => {
    const [tea, soup] = [await sell('Tea', 10_000), await sell('Soup', 40_000)];
    await begin([tea, soup], []);
    // These bills are made after begin, so the register's list is filled by hand on the next line,
    // before the office changes the prices.
    const [cheaper, dearer] = [await place([tea.id, 2]), await place([soup.id, 1])];
    state.posData!.orders = structuredClone([cheaper, dearer]);
    await pay(cheaper.id, 20_000);
    await pay(dearer.id, 10_000);
    await pay(dearer.id, 30_000);
    const adjust = (id: number, action: object) => business.ask(`PATCH /api/orders/${id}/checkout-adjustments`, action);
    await adjust(cheaper.id, { action: 'manual_discount', percent: 10 });
    await adjust(dearer.id, { action: 'charges', additional_fee: 5_000, tip: 0 });

    assert.equal((await syncOfflineOrders({ force: true })).pending, 0);
    const paid = [await read(cheaper.id), await read(dearer.id)];
    // The change of 500 stays as the guest got it, although the first payment is booked with
    // 18,000 and not 20,000.
    assert.deepEqual(
      paid.map(({ paid_total, outstanding, payments }) => [paid_total, outstanding, payments[0]!.change_amount]),
      [
        [18_000, 0, 500],
        [40_000, 5_000, 500],
      ],
    );
    assert.deepEqual(
      changedBills().map(({ bill, over, due }) => [bill.id, over, due]),
      [
        [dearer.id, 0, 5_000],
        [cheaper.id, 2_000, 0],
      ],
    );
  });

  // The service turns the payment of 20,000 down, as only 18,000 is due, and the register sends a
  // corrected one. The close behind it has to take that into account.
  test('a payment that was put right is a new change, and the shift after it still counts it', async () => {
    const tea = await sell('Tea', 10_000);
    const bill = await place([tea.id, 2]);
    await begin([tea], [bill]);
    const { data: shift } = await business.ask('POST /api/register-shifts', { store_id: 1, opening_cash: 0 });
    state.posData!.offlineViews!.registerShifts = [shift];
    await later();
    await pay(bill.id, 20_000);
    await later();
    await queue(`PATCH /api/register-shifts/${shift.id}/close`, { counted_cash: 18_000 });
    await business.ask(`PATCH /api/orders/${bill.id}/checkout-adjustments`, { action: 'manual_discount', percent: 10 });

    const sent: (string | null)[][] = [];
    const { fetch: send } = globalThis;
    globalThis.fetch = (url, options) => {
      const headers = new Headers(options?.headers);
      // Collects the two marks by which the service knows saved work. Requests without an
      // operation id, such as reads, are left out.
      const [name, sequence] = ['Operation-Id', 'Sequence'].map(mark => headers.get(`X-Nalvo-Offline-${mark}`));
      if (name) sent.push([name, sequence!]);
      return send(url, options);
    };
    const { synced, failed, pending } = await syncOfflineOrders({ force: true });
    assert.deepEqual([synced, failed, pending], [2, 0, 0]);
    // Three different ids and three different sequence numbers: the refused payment, the corrected
    // one and the close. Reusing an id could bring back the old refusal. The result above still
    // counts two changes, as the correction replaces the first try.
    for (const place of [0, 1]) assert.equal(new Set(sent.map(marks => marks[place])).size, 3);
    const { data: closed } = await business.ask('GET /api/register-shifts?store_id=1&limit=1');
    // Opening cash of 0 plus the 18,000 booked. A close that the service took for earlier than the
    // corrected payment would leave this at 0.
    assert.equal(closed[0].expected_cash, 18_000);
  });

  test('a transfer for a bill that costs less by now goes out without cash that was handed over', async () => {
    const tea = await sell('Tea', 20_000);
    const bill = await place([tea.id, 1]);
    await begin([tea], [bill]);
    // The register's test data gets a second method here, since the payment is saved for a method
    // that the register must know.
    state.posData!.paymentMethods!.methods.push({
      key: 'transfer',
      name: 'Transfer',
      type: 'transfer',
      enabled: 1,
    } as never);
    await queue(`POST /api/orders/${bill.id}/payments`, { method_key: 'transfer', amount: 20_000 });
    await business.ask(`PATCH /api/orders/${bill.id}/checkout-adjustments`, { action: 'manual_discount', percent: 10 });
    const sent: object[] = [];
    const { fetch: send } = globalThis;
    globalThis.fetch = (url, options) => {
      if (String(url).endsWith('/payments')) sent.push(JSON.parse(String(options!.body)));
      return send(url, options);
    };
    assert.equal((await syncOfflineOrders({ force: true })).pending, 0);
    // The comparison is strict and covers all fields of the body. A correction that added a
    // tendered amount, as cash has one, would fail here.
    assert.deepEqual(sent.at(-1), { method_key: 'transfer', amount: 18_000 });
  });

  test('what was taken beyond a lower price is named, though the answer to its booking was lost', async () => {
    const tea = await sell('Tea', 10_000);
    const bill = await place([tea.id, 2]);
    await begin([tea], [bill]);
    await pay(bill.id, 20_000);
    await business.ask(`PATCH /api/orders/${bill.id}/checkout-adjustments`, { action: 'manual_discount', percent: 10 });
    const { fetch: send } = globalThis;
    globalThis.fetch = async (url, options) => {
      const reply = await send(url, options);
      // The refusal of 20,000 gets through, and only the answer to a successful booking is lost.
      // The register thus knows that it corrected the amount, but not that the 18,000 arrived.
      if (reply.ok && String(url).endsWith('/payments')) throw new TypeError('Failed to fetch');
      return reply;
    };
    assert.equal((await syncOfflineOrders({ force: true })).networkFailed, true);
    globalThis.fetch = send;
    assert.equal((await syncOfflineOrders({ force: true })).pending, 0);
    assert.deepEqual(
      changedBills().flatMap(({ bill: { id, amount }, over }) => (id === bill.id ? [[amount, over]] : [])),
      [[20_000, 2_000]],
    );
  });

  // Here the amount is not corrected by the register. The bill falls from 75,000 to 25,000 because
  // dishes were taken off, not because of a price, and a person has to say whether the guests had
  // them.
  test('cash for a bill that others have made smaller waits for a person, and is booked once the bill is put right', async () => {
    const rice = await sell('Rice', 25_000);
    const [smaller, other] = [await place([rice.id, 3]), await place([rice.id, 1])];
    await begin([rice], [smaller, other]);
    await pay(smaller.id, 75_000);
    await pay(other.id, 25_000);
    const lines = (quantity: number) => ({ lines: [{ id: smaller.lines[0]!.id, quantity }] });
    // Another register sets the three portions to one, directly at the service. The tablet's copy
    // still shows three.
    await business.ask(`PATCH /api/orders/${smaller.id}/lines`, lines(1));

    // The refused payment stays behind, and the one for the other bill goes past it in the same
    // run.
    assert.deepEqual(
      [(await syncOfflineOrders({ force: true })).failed, (await read(other.id)).status],
      [1, 'completed'],
    );
    // With three portions on the bill again, 75,000 is due, and the next run books the waiting
    // payment without anybody pressing a remedy.
    await business.ask(`PATCH /api/orders/${smaller.id}/lines`, lines(3));
    assert.equal((await syncOfflineOrders({ force: true })).pending, 0);
    const { status, payments } = await read(smaller.id);
    assert.deepEqual([status, payments.length], ['completed', 1]);
  });

  // The bill ends with 1 coffee and 2 cakes. Dishes that the service already has must be matched
  // to their line and not ordered again, even when they had to wait for several runs.
  test('unheard dishes that wait behind refused ones stand on the bill once', async () => {
    const [coffee, cake, gone] = [await sell('Coffee', 20_000), await sell('Cake', 30_000), await sell('Gone', 10_000)];
    const [bill, others] = [await place([coffee.id, 1]), [await place([coffee.id, 1]), await place([coffee.id, 1])]];
    await begin([coffee, cake, gone], [bill, ...others]);
    await remove(gone.id);
    const address = `/api/orders/${bill.id}/lines`;
    const refused = { lines: [{ item_id: gone.id, quantity: 1, toppings: [] }] };
    await queue(`POST ${address}`, refused);

    const lines = [{ item_id: cake.id, quantity: 3, toppings: [] }];
    const sent = { clientId: crypto.randomUUID(), capturedAt: Date.now(), key: JSON.stringify({ lines }), sent: true };
    offline.noteUnheardAddition({ ...sent, known: bill.lines.map(({ id }) => id) });
    // The cakes reach the service by this direct request, as the first try did whose answer the
    // register missed. The change queued next carries the id of the noted addition.
    await business.ask(`POST ${address}`, { lines });
    await later();
    await queue(`POST ${address}`, { lines }, { operationId: sent.clientId });
    const now = state.posData!.orders.find(({ id }) => id === bill.id)!;
    // The line has the id that the register gave it. The change of quantity therefore depends on
    // the addition before it being recognised first.
    const { id } = now.lines.find(({ item_id }) => item_id === cake.id)!;
    await queue(`PATCH ${address}`, { lines: [{ id, quantity: 2 }], expected_update_time: now.update_time });
    // Each payment gets past the waiting bill in a run of its own. That moves the sequence on,
    // while the dishes of the first bill stay where they are.
    for (const { id } of others) {
      await pay(id, 20_000);
      assert.equal((await syncOfflineOrders({ force: true })).failed, 1);
    }

    // The smallest sequence is the refused dish. Taking it off the device is what frees the cakes
    // and their change behind it.
    const [first] = device.mutations.toSorted((a, b) => a.sequence - b.sequence);
    await globalThis.POSBridge!.resolveOfflineMutation(first!.mutationId);
    const { failed, pending } = await syncOfflineOrders({ force: true });
    assert.deepEqual([failed, pending], [0, 0]);
    // The cakes are one line with quantity 2. A second booking would have left another line of 3.
    assert.deepEqual(
      (await read(bill.id)).lines.map(({ quantity }) => quantity),
      [1, 2],
    );
  });

  test('what others have passed while it waited for a refused change goes out once that is given up', async () => {
    const [coffee, gone] = [await sell('Coffee', 20_000), await sell('Gone', 10_000)];
    const [bill, other] = [await place([coffee.id, 1]), await place([coffee.id, 1])];
    await begin([coffee, gone], [bill, other]);
    await remove(gone.id);
    // Two additions to one bill: the first is refused because its dish is gone, and the second
    // waits behind it, though it would be accepted.
    for (const item_id of [gone.id, coffee.id])
      await queue(`POST /api/orders/${bill.id}/lines`, { lines: [{ item_id, quantity: 1, toppings: [] }] });
    await pay(other.id, 20_000);
    assert.equal((await syncOfflineOrders({ force: true })).failed, 1);
    await globalThis.POSBridge!.resolveOfflineMutation(device.mutations[0]!.mutationId);
    // One change is sent and none is left. Its place in the sequence has been passed by the
    // payment for the other bill, which must not keep it back.
    const { synced, failed, pending } = await syncOfflineOrders({ force: true });
    assert.deepEqual([synced, failed, pending], [1, 0, 0]);
  });

  test('money for an order that the service refuses for good can be given back, and its dishes ordered anew', async () => {
    const bread = await sell('Bread', 20_000);
    await begin([bread], []);
    await remove(bread.id);
    const clientId = crypto.randomUUID();
    const capturedAt = Date.now();
    const lines = [{ item_id: bread.id, quantity: 1, toppings: [] }];
    const _offline = { device_id: DEVICE_ID, client_id: clientId, captured_at: capturedAt };
    const payload = { store_id: 1, channel: 'dine_in', lines, _offline };
    // An order made on the device has a negative id, derived from its time of saving, until the
    // service gives it one of its own. The payment below is addressed to this id.
    const localOrder = savedOrder({ id: -capturedAt * 1000, store_id: 1, grand_total: 20_000, outstanding: 20_000 });
    state.posData!.orders = [structuredClone(localOrder)];
    await globalThis.POSBridge!.enqueueOfflineOrder({ clientId, capturedAt, payload, localOrder, storeId: 1 } as never);
    await pay(localOrder.id, 20_000);
    assert.equal((await syncOfflineOrders({ force: true })).failed, 1);
    // The sequence is part of the test: the money goes back first, and only then are the dishes
    // offered for a new ticket. The list of refusals is read anew for each remedy.
    for (const remedy of ['give-back', 'ticket'] as const) {
      await readRefusals();
      const button = document.createElement('button');
      button.dataset['entryId'] = state.offlineMode.refusals![0]!.entryId;
      assert.ok(state.offlineMode.refusals![0]!.remedies!.includes(remedy));
      const done = offline.seeToRefusal(remedy, button);
      await new Promise(goOn => setTimeout(goOn, 20));
      // One click path serves both remedies; when no question is open, nothing is clicked.
      $('[data-answer="yes"]')?.click();
      await done;
    }
    assert.deepEqual([takenBack.length, device.orders.length, device.mutations.length], [1, 0, 0]);
  });

  test('money that the service may have booked after all is looked for before it is given back', async () => {
    const rice = await sell('Rice', 25_000);
    const bill = await place([rice.id, 3]);
    await begin([rice], [bill]);
    await pay(bill.id, 75_000);
    const lines = (quantity: number) => ({ lines: [{ id: bill.lines[0]!.id, quantity }] });
    await business.ask(`PATCH /api/orders/${bill.id}/lines`, lines(1));
    assert.equal((await syncOfflineOrders({ force: true })).failed, 1);
    // The bill is put right, so the next try books the money. Every answer is lost then, and the
    // register is left with a refusal that may no longer be true.
    await business.ask(`PATCH /api/orders/${bill.id}/lines`, lines(3));
    const { fetch: send } = globalThis;
    globalThis.fetch = async (url, options) => {
      await send(url, options);
      throw new TypeError('Failed to fetch');
    };
    assert.equal((await syncOfflineOrders({ force: true })).networkFailed, true);
    await readRefusals();
    const button = document.createElement('button');
    button.dataset['entryId'] = state.offlineMode.refusals![0]!.entryId;
    const giveBack = async () => {
      const done = offline.seeToRefusal('give-back', button);
      await new Promise(goOn => setTimeout(goOn, 50));
      $('[data-answer="yes"]')?.click();
      await done;
    };
    // The search for the money gets no answer either, so nothing is given back: the change stays
    // on the device, although the service has the bill completed.
    await giveBack();
    assert.deepEqual([device.mutations.length, (await read(bill.id)).status], [1, 'completed']);
    globalThis.fetch = send;
    // Now the bill can be read and shows the payment. The change is removed without money going
    // back, and the service still has exactly one payment.
    await giveBack();
    assert.deepEqual([device.mutations.length, (await read(bill.id)).payments.length], [0, 1]);
    assert.equal($('[role="alertdialog"]'), null);
  });

  test('money that goes out again while somebody is asked about giving it back is either given back or booked', async () => {
    const rice = await sell('Rice', 25_000);
    const [bill, other] = [await place([rice.id, 3]), await place([rice.id, 1])];
    await begin([rice], [bill, other]);
    await pay(bill.id, 75_000);
    await pay(other.id, 25_000);
    const lines = (quantity: number) => ({ lines: [{ id: bill.lines[0]!.id, quantity }] });
    const change = (quantity: number) => business.ask(`PATCH /api/orders/${bill.id}/lines`, lines(quantity));
    await change(1);
    assert.equal((await syncOfflineOrders({ force: true })).failed, 1);
    // Opens the question, lets something happen while it is on the screen, and then agrees. The
    // result is the number of changes left on the device and of payments at the service.
    const giveBack = async (meanwhile: () => Promise<unknown>) => {
      await readRefusals();
      const button = document.createElement('button');
      button.dataset['entryId'] = state.offlineMode.refusals![0]!.entryId;
      const done = offline.seeToRefusal('give-back', button);
      await new Promise(goOn => setTimeout(goOn, 20));
      await meanwhile();
      $('[data-answer="yes"]')?.click();
      await done;
      return [device.mutations.length, (await read(bill.id)).payments.length];
    };
    // The saved payment is copied before it is given back, so that the other two cases can start
    // from it again.
    const kept = structuredClone(device.mutations);
    // The bill is still too small, so the sync during the question is refused once more. The money
    // is given back, and neither side keeps it.
    assert.deepEqual(await giveBack(() => syncOfflineOrders({ force: true })), [0, 0]);

    device.mutations.push(...kept);
    const { fetch: send } = globalThis;
    // Puts the bill right and sends the money while every answer is lost. The service books it,
    // and the register can't know.
    const lose = async () => {
      await change(3);
      globalThis.fetch = async (url, options) => {
        await send(url, options);
        throw new TypeError('Failed to fetch');
      };
      await syncOfflineOrders({ force: true });
    };
    // Agreeing to the question does not help here: the money may be booked, so the change stays
    // until that is known.
    assert.deepEqual(await giveBack(lose), [1, 1]);
    globalThis.fetch = send;
    // The sync that runs during the question settles the payment. The answer given afterwards
    // finds nothing to give back, and the cashier is told.
    assert.deepEqual(await giveBack(() => syncOfflineOrders({ force: true })), [0, 1]);
    assert.match(toasts().join(), /has booked this money after all/);
  });

  test('money that may be booked on a bill made here is found there after a restart, too', async () => {
    const bread = await sell('Bread', 20_000);
    await begin([bread], []);
    const [clientId, capturedAt] = [crypto.randomUUID(), Date.now()];
    const lines = [{ item_id: bread.id, quantity: 1, toppings: [] }];
    const _offline = { device_id: DEVICE_ID, client_id: clientId, captured_at: capturedAt };
    const payload = { store_id: 1, channel: 'dine_in', lines, _offline };
    const own = { id: -capturedAt * 1000, store_id: 1, offline_client_id: clientId, grand_total: 20_000 };
    const localOrder = savedOrder({ ...own, outstanding: 20_000 });
    state.posData!.orders = [structuredClone(localOrder)];
    await globalThis.POSBridge!.enqueueOfflineOrder({ clientId, capturedAt, payload, localOrder, storeId: 1 } as never);
    await pay(localOrder.id, 20_000);
    const { fetch: send } = globalThis;
    // Runs one sync in which only payments are handled differently. With takes the service gets
    // them and the caller decides what becomes of the reply; without it they are refused with 403.
    // The normal fetch is back when the run ends, also after a failure.
    const syncWith = (answer: (reply: Promise<Response>) => Promise<Response>, takes: boolean) => {
      globalThis.fetch = (url, options) => {
        if (!String(url).endsWith('/payments')) return send(url, options);
        return answer(takes ? send(url, options) : Promise.resolve(Response.json({ error: {} }, { status: 403 })));
      };
      return syncOfflineOrders({ force: true }).finally(() => {
        globalThis.fetch = send;
      });
    };
    assert.equal((await syncWith(reply => reply, false)).failed, 1);
    // Kept before the mappings are cleared below: it holds the id that the service gave to the
    // bill, which the last assertion needs.
    const { orders } = state.offlineMode.mappings!;
    await syncWith(reply => reply.then(() => Promise.reject(new TypeError('Failed to fetch'))), true);
    // A restart loses the link from the local bill to the one at the service. The next run has to
    // find it again before it can see that the payment arrived.
    state.offlineMode.mappings = {};
    const { failed, pending } = await syncOfflineOrders({ force: true });
    assert.deepEqual([failed, pending], [0, 0]);
    assert.equal((await read(orders![localOrder.id]!)).payments.length, 1);
  });

  test('money that was refused, and then got no answer, is booked beside as much from another register', async () => {
    const tea = await sell('Tea', 20_000);
    const bill = await place([tea.id, 1]);
    await begin([tea], [bill]);
    await pay(bill.id, 10_000);
    const { fetch: send } = globalThis;
    // Neither try books anything: the first is a clear refusal, and the second leaves the outcome
    // open. After that an equal payment on the bill proves nothing about this one.
    for (const status of [403, 503]) {
      globalThis.fetch = async (url, options) =>
        String(url).endsWith('/payments') ? Response.json({}, { status }) : send(url, options);
      await syncOfflineOrders({ force: true });
    }
    globalThis.fetch = send;
    await business.ask(`POST /api/orders/${bill.id}/payments`, { method_key: 'cash', amount: 10_000 });
    await syncOfflineOrders({ force: true });
    assert.deepEqual([(await read(bill.id)).payments.length, device.mutations], [2, []]);
  });

  test('money for a top-up that the service refuses for good can be given back', async () => {
    await begin([], []);
    const card = { id: 51, eligible: true, active: true, prepaid_enabled: true, balance: 0 };
    // The member exists at the register alone. The service has no record with this id, so the
    // top-up is refused however often it is sent.
    state.posData!.members = [{ id: 987_654, name: 'Rini', member_cards: [card] }] as never;
    await queue('POST /api/members/987654/topups', { amount: 100_000 });
    assert.equal((await syncOfflineOrders({ force: true })).failed, 1);
    await readRefusals();
    const [{ entryId, remedies, what }] = state.offlineMode.refusals as [Refusal];
    assert.deepEqual(remedies, ['give-back']);
    // The space after the currency is matched loosely, since the formatting of numbers may put a
    // non-breaking one there or none.
    assert.match(what!, /^Top-up: Rini · Rp\s?100\.000$/);
    const button = document.createElement('button');
    button.dataset['entryId'] = entryId;
    const done = offline.seeToRefusal('give-back', button);
    await new Promise(goOn => setTimeout(goOn, 20));
    $('[data-answer="yes"]')!.click();
    await done;
    assert.equal(device.mutations.length, 0);
  });

  test("dishes from a waiter's tablet that the service refuses for good can be ordered anew at the main register", async () => {
    const [coffee, gone] = [await sell('Coffee', 20_000), await sell('Gone', 10_000)];
    const bill = await place([coffee.id, 1]);
    await begin([coffee, gone], [bill]);
    await remove(gone.id);
    await queue(`POST /api/orders/${bill.id}/lines`, { lines: [{ item_id: gone.id, quantity: 1, toppings: [] }] });
    assert.equal((await syncOfflineOrders({ force: true })).failed, 1);
    // Marks the saved change as one that came from another tablet. The offer must be the same as
    // for the register's own dishes.
    device.mutations[0]!.lan = { command: { deviceId: 'waiter' } };
    await readRefusals();
    const [{ entryId, remedies }] = state.offlineMode.refusals as [Refusal];
    assert.deepEqual(remedies, ['ticket', 'give-up']);
    const button = document.createElement('button');
    button.dataset['entryId'] = entryId;
    // First the question is answered with no, which must leave the change in place, or the ticket
    // remedy after it would have nothing to take back.
    const asked = offline.seeToRefusal('give-up', button);
    await new Promise(goOn => setTimeout(goOn, 20));
    assert.match($('[role="alertdialog"]')!.textContent, /The kitchen may have its items/);
    $('[data-answer="no"]')!.click();
    await asked;
    await offline.seeToRefusal('ticket', button);
    assert.deepEqual([takenBack.length, device.mutations.length], [1, 0]);
  });

  test('a refused order goes back to a ticket at the table where its guests sit now, with all that they have', async t => {
    const [coffee, gone] = [await sell('Coffee', 20_000), await sell('Gone', 10_000)];
    await remove(gone.id);
    await begin([coffee, gone], []);
    const ordered = (...ids: number[]) => ids.map(item_id => ({ item_id, quantity: 1, toppings: [], variant_ids: [] }));
    const [clientId, capturedAt] = [crypto.randomUUID(), Date.now()];
    const _offline = { device_id: DEVICE_ID, client_id: clientId, captured_at: capturedAt };
    const payload = { store_id: 1, channel: 'dine_in', lines: ordered(gone.id, coffee.id), _offline };
    // The lines on the register's copy get the negative ids -1 and -2, as the service has not
    // numbered them.
    const made = payload.lines.map((line, place) => ({ ...line, id: -place - 1, unit_price: 10_000 }));
    const localOrder = savedOrder({ id: -capturedAt * 1000, store_id: 1, lines: made } as never);
    state.posData!.orders = [structuredClone(localOrder)];
    await globalThis.POSBridge!.enqueueOfflineOrder({ clientId, capturedAt, payload, localOrder, storeId: 1 } as never);
    await queue(`POST /api/orders/${localOrder.id}/lines`, { lines: ordered(coffee.id) });
    // The first line is the deleted dish, the second the coffee ordered with it, and the third the
    // coffee added later. The second is taken off and the third raised to 4.
    const [, second, third] = state.posData!.orders[0]!.lines;
    const lines = [
      { id: second!.id, quantity: 0 },
      { id: third!.id, quantity: 4 },
    ];
    await queue(`PATCH /api/orders/${localOrder.id}/lines`, { lines });
    // The guests have moved and left a note since the order was saved. The ticket must use these
    // and not the order's first payload, which has neither.
    Object.assign(state.posData!.orders[0]!, { table_id: 7, notes: 'By the window' });
    // A stand for the split script: the source stays as it is, and the new bill has no more than
    // the local id that it is given.
    const offlinePreview = (source: Order, _data: unknown, _asked: unknown, { localId }: { localId: number }) => ({
      source,
      separated: savedOrder({ id: localId, store_id: 1 }),
    });
    globalThis.NalvoCheckoutSplit = { offlinePreview } as never;
    t.after(() => Reflect.deleteProperty(globalThis, 'NalvoCheckoutSplit'));
    await queue(`POST /api/orders/${localOrder.id}/split`, {});
    // Goes to whichever bill is first in the list after the split. It has to come back with the
    // rest, since the whole chain hangs on an order that the service refuses.
    await queue(`POST /api/orders/${state.posData!.orders[0]!.id}/lines`, { lines: ordered(coffee.id) });
    assert.equal((await syncOfflineOrders({ force: true })).failed, 1);
    await readRefusals();
    await press('ticket');
    const [{ header, lines: back }] = takenBack as [{ header: OrderPayload; lines: OrderPayload['lines'] }];
    // The deleted dish once, the later coffee with its changed quantity of 4, and the coffee from
    // after the split. The coffee that was taken off does not return. The header gives the table
    // as text.
    assert.deepEqual(
      [header.table_id, header.notes, ...back.map(({ item_id, quantity }) => [item_id, quantity])],
      ['7', 'By the window', [gone.id, 1], [coffee.id, 4], [coffee.id, 1]],
    );
    // Everything that depended on the order is gone from the device and from the screen, the
    // split-off bill included.
    assert.deepEqual([device.mutations, state.posData!.orders], [[], []]);
  });

  test('work that was refused in another outlet is no other employee’s', async () => {
    await begin([], []);
    state.offlineMode.active = false;
    const own = state.boot!.user.id;
    // Puts one refused change on the device, with the outlet and the employee varied, and tells
    // whether the status blames another employee for it. Offline mode is off, so the display rests
    // on the count of failures.
    const isCalledAnothers = async (entry: object) => {
      const request = { method: 'PATCH', path: '/api/orders/7', body: {} };
      device.mutations = [{ mutationId: 'm', sequence: 1, request, refused: 'No.', ...entry } as never];
      state.offlineMode.status = { failedMutations: 1 } as never;
      await readRefusals();
      return String(offlineStatusControlMarkup()).includes('another employee');
    };
    assert.equal(await isCalledAnothers({ storeId: 1, userId: own + 1 }), true);
    // The employee is the same and only the outlet differs, so the change is their own even though
    // it does not belong to the register shown.
    assert.equal(await isCalledAnothers({ storeId: 2, userId: own }), false);
    assert.equal(await isCalledAnothers({ storeId: 1, userId: own }), false, 'its reason is lost');
  });

  test('whoever gives up a change reads what the kitchen may have of it', () => {
    const question = (request: string, body = {}) => {
      const [method, path] = request.split(' ');
      const change = { request: { method, path, body } };
      // The question is asked directly, with just the fields that it reads, so no bill, device or
      // service takes part.
      return REMEDIES['give-up'].question!({ kind: 'mutation', id: 'm', change } as never, []);
    };
    // New dishes, changed dishes and a cancelled bill each concern the kitchen, while moving a
    // bill to another table does not. The endings of the texts tell these cases apart.
    assert.match(question('POST /api/orders/7/lines'), /nobody will get them\.$/);
    assert.match(question('PATCH /api/orders/7/lines'), /this change is off\.$/);
    assert.match(question('PATCH /api/orders/7/status', { status: 'cancelled' }), /this change is off\.$/);
    assert.match(question('PATCH /api/orders/7', { table_id: 2 }), /as the service has it\.$/);
  });

  test('a dish that is sold out, and paid for, tells what helps: the office puts that right, and it is sent again', async () => {
    const soup = await sell('Soup', 40_000);
    const bill = await place([soup.id, 1]);
    await begin([soup], [bill]);
    const offer = (is_for_sale: boolean) => business.ask(`PATCH /api/resources/items/${soup.id}`, { is_for_sale });
    await offer(false);
    await later();
    await queue(`POST /api/orders/${bill.id}/lines`, { lines: [{ item_id: soup.id, quantity: 1, toppings: [] }] });
    const advice = async () => {
      assert.ok((await syncOfflineOrders({ force: true })).failed);
      await readRefusals();
      return /put its stock right in the office/.test(String(offlineStatusControlMarkup()));
    };
    // While nothing is paid the dish can go back to a ticket, and the advice about the office
    // would be beside the point.
    assert.equal(await advice(), false, 'it can go back to a ticket');
    // Two soups at 40,000. The payment rests on the refused dish, which closes the way back to a
    // ticket and makes the advice appear.
    await pay(bill.id, 80_000);
    assert.equal(await advice(), true);
    // The office offers the soup again. The same saved change is then accepted and the payment
    // behind it follows, without a remedy being pressed.
    await offer(true);
    assert.equal((await syncOfflineOrders({ force: true })).pending, 0);
    assert.equal((await read(bill.id)).paid_total, 80_000);
  });

  // Noodles are taxed at 10 percent and come to 22,000; bread is untaxed at 20,000. A custom item
  // is taxed, so it can replace the noodles at the same price, but would make the bread 2,000
  // dearer than what its guests paid.
  test('a dish that the office has deleted is sold as a custom item, unless its guests would owe a rest', async () => {
    const tax = { store_id: 1, name: 'PB1', fee_type: 'tax', calculation: 'percentage', value: 10, is_global: true };
    const { data: fee } = await business.ask('POST /api/resources/fees', {
      ...tax,
      enabled: true,
      apply_scope: 'taxable_items',
    });
    const made = async (name: string, tax_mode: string) => {
      const item = { store_id: 1, name, sell_price: 20_000, tax_mode };
      return (await business.ask('POST /api/resources/items', item)).data;
    };
    const items = [await made('Noodles', 'on'), await made('Bread', 'off')];
    const chips = await made('Chips', 'off');
    // The offer runs all day on each weekday, so the result does not depend on when the test runs.
    // It brings the chips from 20,000 down to 16,000.
    await business.ask('POST /api/promotions', {
      store_id: 1,
      name: 'Noon',
      scope: 'item',
      marketing_plan: 'item_percentage',
      discount_type: 'percentage',
      value: 20,
      item_selection: 'selected',
      item_ids: [chips.id],
      weekdays: '0,1,2,3,4,5,6',
      start_time: '00:00',
      end_time: '23:59',
      auto_apply: true,
      applies_outlet: true,
      enabled: true,
    });
    const bills = [await place([items[0].id, 1], [chips.id, 1]), await place([items[0].id, 1])];
    await begin([...items, chips], bills);
    Object.assign(state.posData!, { fees: [fee] });
    state.posData!.offlineViews!.promotions = (await business.ask('GET /api/promotions?store_id=1')).data;
    for (const { id } of items) await remove(id);
    // Adds a dish that the office has deleted and pays the total that the register then shows, so
    // both changes wait for the same remedy.
    const order = async ({ id }: Order, item: { id: number }) => {
      await queue(`POST /api/orders/${id}/lines`, { lines: [{ item_id: item.id, quantity: 1, toppings: [] }] });
      await pay(id, state.posData!.orders.find(bill => bill.id === id)!.grand_total);
    };
    await order(bills[0]!, items[0]);
    await order(bills[1]!, items[1]);
    // Two additions are refused, and the two payments that count on them fail with them.
    assert.equal((await syncOfflineOrders({ force: true })).failed, 4);
    // What a register reads of the service has no offers, and the floor alone no fees.
    delete state.posData!.offlineViews!.promotions;
    // The reading of the outlet still has the tax, while the register's own data loses it on the
    // next line. The price of the custom item must be reckoned with the former.
    outlet = { ...state.posData! };
    state.posData!.fees = [];
    const press = async (remedy: RemedyName, place: number) => {
      await readRefusals();
      const button = document.createElement('button');
      const offered = state.offlineMode.refusals!.filter(({ remedies }) => remedies!.includes(remedy));
      button.dataset['entryId'] = offered[place]!.entryId;
      await offline.seeToRefusal(remedy, button);
      return offered.length;
    };
    // Both dishes are offered as custom items. The price is tested only when the remedy is
    // pressed.
    assert.equal(await press('custom', 0), 2);
    const sold = await read(bills[0]!.id);
    assert.deepEqual([sold.status, sold.lines[2]!.item_name], ['completed', 'Noodles']);
    // A change meanwhile overtakes the reading.
    state.posData!.fees = outlet.fees;
    outlet = null;
    // The noodles are settled, so the bread is now the first one offered.
    await press('custom', 0);
    // The bill has noodles for 22,000. Bread as sold makes 42,000, as a taxed custom item 44,000,
    // so the register declines and the service's bill keeps its one line.
    assert.match(toasts().join(), /would come to Rp\s?44\.000 instead of Rp\s?42\.000/);
    assert.equal((await read(bills[1]!.id)).lines.length, 1);
  });
});
