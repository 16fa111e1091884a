/*
 * Runs posData against a test service that answers from a table of addresses and notes what was
 * asked. Tests overwrite answers, hold one back or empty the cache, then compare the record that
 * comes out and the list of requests. That list grows with each load, so a test that counts a
 * second load clears it first. The outer cases load as a browser does; the inner group marks the
 * document as the Android host.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { refused } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { useRegisterService } from '../../../tools/testing/register-service';
import { beginCacheGeneration, beginCacheGenerationKeeping } from '../../shell/request/request-cache';
import { page, state } from '../../shell/state';
import { posData } from './pos-data';

/**
 * Needs the real setTimeout, which is why the test with mocked timers steps with setImmediate
 * instead.
 */
const settled = () => new Promise(done => setTimeout(done, 20));

describe("the register's data", () => {
  usePage('<main id="main-content"></main>');
  const service = useRegisterService();
  // Whatever is handed over for the device's copy lands here, so a test can tell that nothing was.
  const kept: unknown[] = [];
  const opening = (access: object | null = null, force = false) => posData(force, false, access, true);

  beforeEach(() => {
    kept.length = 0;
    connectAllBut({ offline: { persistOfflineSnapshot: async data => !!kept.push(data) } });
    // A load left over from the test before now fails isOpening, which compares this number with
    // the one it began with.
    page.posRenderRequest += 1;
  });

  /** Lets a read wait until the test says so. */
  function hold(path: string): () => void {
    const answer = service.answers[path]!;
    // The promise below runs its callback at once, so release is the real resolver by the time
    // hold returns.
    let release = () => {};
    const wait = new Promise<void>(done => {
      release = done;
    });
    service.answers[path] = async () => {
      await wait;
      return answer;
    };
    // Puts the plain answer back before the waiting read goes on, so later reads of the address
    // get it directly.
    return () => {
      service.answers[path] = answer;
      release();
    };
  }

  test('begins with the floor; the catalog joins it in the same record', async () => {
    const release = hold('/api/resources/items');
    const data = (await opening())!;
    assert.equal(data.screenDataOnly, true);
    assert.deepEqual([data.tables.length, data.orders.length, data.items.length], [1, 1, 0]);
    assert.equal(state.cartMeta.sales_type_id, 9);
    assert.ok(!service.asked.includes('/api/orders'));
    // Stands for an order placed while the items are still held back. The catalog must join
    // without replacing this list, or bill 102 would vanish from the register.
    const placed = [{ id: 102 } as never, ...data.orders];
    data.orders = placed;
    release();
    // The rest is written into the record already handed out, so the loop watches that same object
    // instead of awaiting a second result.
    while (data.screenDataOnly) await settled();
    assert.equal(data.orders, placed);
    assert.deepEqual(
      data.items.map(item => [item.name, item.effective_sell_price, item.menu_access_allowed]),
      [
        ['Kopi susu', 20, true],
        ['Es teler', 25, false],
      ],
    );
    assert.equal(data.combos[0]!.details_pending, true);
  });

  test('is dropped once the outlet, the person or the view changed', async () => {
    // Each of these happens while the tables are held back, so the load begins in one context and
    // ends in another. It must then resolve with null, not reject.
    const changes = [
      () => (state.storeId = 8),
      () => (state.boot = { ...service.boot, user: { ...service.boot.user, id: 4 } }),
      () => (state.cache = {}),
      () => (state.posView = 'catalog'),
      () => (page.posRenderRequest += 1),
    ];
    for (const change of changes) {
      // Undoes the changes of the round before. The fresh cache also sends the read of the tables
      // to the service again, where it is held.
      Object.assign(state, { storeId: 7, boot: service.boot, posView: 'tables', cache: {} });
      const release = hold('/api/pos-tables');
      const data = opening();
      await settled();
      change();
      release();
      // The source text of the change serves as the message, and so names the case that failed.
      assert.equal(await data, null, String(change));
    }
  });

  test('leaves out what the person may not read', async () => {
    state.boot = { ...service.boot, permissions: { pos: { read: true } } };
    const data = (await posData(true, true))!;
    const asked = service.asked.map(path => path.replace('/api/', ''));
    // Sorted, because the order in which parallel requests go out doesn't matter here.
    assert.deepEqual(asked.sort(), ['attendance/me', 'cashier-profile', 'pos-tables']);
    // Members that may not be read count as complete: there is nothing more to wait for.
    assert.deepEqual([data.items, data.orders, data.salesSettings, data.membersComplete], [[], [], null, true]);
  });

  test('asks for what hangs on the items at once, and again only for what is missing', async () => {
    state.posView = 'catalog';
    const itemFees = { data: [{ fee_id: 5, item_id: 1 }], tax_enabled: 1 };
    // Both extras are asked for, but the reply brings just the fees. So readItemLinks takes these
    // from it and sends one more request, for the toppings alone.
    service.answers['/api/catalog/item-barcodes'] = { data: [{ barcode: '7', item_id: 1 }], item_fees: itemFees };
    const data = (await opening())!;
    const links = service.asked.filter(path => path.includes('/catalog/item-'));
    assert.deepEqual(links, ['/api/catalog/item-barcodes?pos_fees=1&pos_toppings=1', '/api/catalog/item-toppings']);
    assert.deepEqual([data.itemFees, data.itemBarcodes.length, data.catalogComplete], [itemFees, 1, true]);
    assert.deepEqual(data.combos[0], {
      id: 3,
      name: 'Paket pagi',
      sell_price: 40,
      items: [{ id: 31, item_id: 1 }],
      barcodes: [],
      fee_ids: [5],
    });

    // From here on the cache is filled: a second opening asks for nothing but the cashier options,
    // and its items are the very same array.
    service.asked.length = 0;
    state.posData = data;
    const again = (await opening())!;
    assert.deepEqual(service.asked, ['/api/cashier-options']);
    assert.equal(again.items, data.items);
    // Writes a price into a row that was handed out. It no longer agrees with the service's row,
    // so the next opening must make a new object instead of returning the altered one.
    Object.assign(data.items[0]!, { sell_price: 21 });
    assert.notEqual((await opening())!.items[0], data.items[0]);
  });

  test("in a browser, asks once more for a list that the service can't give now: there is no copy of the outlet", async () => {
    const reads = ['/api/features/operation_reasons', '/api/resources/fees'];
    for (const path of reads) {
      const answer = service.answers[path]!;
      // Restores the regular answer before refusing, so the first request gets the 503 and the
      // repeat succeeds.
      service.answers[path] = () => {
        service.answers[path] = answer;
        return refused(503, 'X', 'Busy.');
      };
    }
    assert.ok(await posData(true));
  });

  test('in a browser, asks once more for a list whose answer does not come, and goes on with that', async t => {
    // With setImmediate left real, the load can still move on while the clock stands.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    const path = '/api/resources/categories';
    const answer = service.answers[path]!;
    service.answers[path] = () => {
      service.answers[path] = answer;
      // A promise that never settles: nothing but a timeout can get the load past this read.
      return new Promise(() => {});
    };
    const data = posData(true);
    // Lets the request go out and its timeout be set first; a clock moved before that would have
    // nothing to fire.
    for (let step = 0; step < 5; step++) await new Promise(setImmediate);
    t.mock.timers.tick(10_000);
    assert.ok(await data);
  });

  test('has the open orders once each, in as large pages as the service offers', async () => {
    const order = (id: number, fields = {}) => ({ id, ...fields });
    // Bill 1 is on both pages and bill 9 is closed. The later copy of bill 1 wins but keeps the
    // first place, which gives 1, 2, 3. The cursor decides whether to go on, not page_count: page
    // 1 claims a single page and is followed by another, page 2 claims seven and is the last.
    const pages: Record<string, object> = {
      '1': { data: [order(1), order(2), order(9, { closed_time: 5 })], meta: { next_cursor: 'c', page_count: 1 } },
      '2': { data: [order(3), order(1, { newer: true })], meta: { next_cursor: null, page_count: 7 } },
    };
    const asked = () =>
      service.asked.filter(path => path.startsWith('/api/orders')).map(path => path.split('pos-floor&')[1]);
    // The large summary page of 800 is refused, so the read starts over with pages of 400 and
    // without the summary.
    service.answers['/api/orders'] = (query: URLSearchParams) =>
      query.has('summary') ? refused(400, 'INVALID_ORDER_PAGINATION') : pages[query.get('page')!];
    const data = (await opening({ workingFloorPageSize: 400, workingFloorSummaryPageSize: 800 }))!;
    assert.deepEqual(data.orders, [order(1, { newer: true }), order(2), order(3)]);
    assert.equal(data.ordersComplete, false);
    assert.deepEqual(asked(), [
      'page=1&page_size=800&summary=1',
      'page=1&page_size=400',
      'page=2&page_size=400&cursor=c',
    ]);

    // A summary size without a floor size is not used, and a floor size of 401 is not taken
    // either: both end at 100. The sizes 101 here and 400 above are taken as they are.
    for (const [sizes, size] of [
      [{ workingFloorSummaryPageSize: 400 }, 100],
      [{ workingFloorPageSize: 401 }, 100],
      [{ workingFloorPageSize: 101 }, 101],
    ] as const) {
      // Without emptying both, the open orders of the round before could answer and no request
      // would be seen.
      Object.assign(state, { cache: {}, posData: null });
      service.asked.length = 0;
      service.answers['/api/orders'] = { data: [] };
      await opening(sizes);
      assert.deepEqual(asked(), [`page=1&page_size=${size}`]);
    }
  });

  test('has the open orders also where the outlet served at its counter a moment ago', async () => {
    state.posView = 'sale';
    // These kept values describe an outlet that sells at its counter. If readOrders went by them,
    // it could settle for the orders known already. When they point to the catalog, floorOf waits
    // for the profile and layout of this load instead.
    state.cache = {
      'cashierProfile:7': { behavior: { business_model: 'quick_service' } },
      'posLayout:7': { tables: [{ id: 12, active: 1 }], table_groups: [] },
    };
    service.answers['/api/orders'] = { data: [{ id: 1 }] };
    assert.deepEqual((await opening())!.orders, [{ id: 1 }]);
  });

  test('never fails whoever waits for all of it, though others order meanwhile', async () => {
    const release = hold('/api/orders');
    const data = posData(true);
    await settled();
    // Begins a new cache generation while the orders are on their way. In allOrders, isCurrent
    // looks at the outlet alone, so this doesn't end the read for those who wait.
    beginCacheGeneration();
    release();
    await assert.doesNotReject(data);
  });

  test('still knows whose tables are taken when the menu opens while others order', async () => {
    state.posView = 'tables';
    service.answers['/api/orders'] = { data: [{ id: 1 }] };
    // Leaves bill 1 in the register's data, where knownOrders looks last, after both kept lists.
    state.posData = await opening();
    state.posView = 'catalog';
    beginCacheGenerationKeeping([]);
    assert.deepEqual((await opening())!.orders, [{ id: 1 }]);
  });

  test('has the newest paid bills only for a copy that needs them, with the dishes that the last copy knew', async () => {
    const open = { id: 3, status: 'open', update_time: 9 };
    const paid = (id: number) => ({ id, status: 'paid', paid_total: 50 });
    const lines = [{ id: 31, quantity: 2 }];
    const asked = () => service.asked.filter(path => path.startsWith('/api/orders')).length;
    service.answers['/api/orders'] = (query: URLSearchParams) => {
      // Answers both flows, and fails the test when the other one isn't for paid bills in pages of
      // 50.
      if (query.get('flow') === 'open') return { data: [open] };
      assert.deepEqual([query.get('flow'), query.get('page_size')], ['paid', '50']);
      return { data: query.get('page') === '1' ? [paid(2), paid(1)] : [] };
    };
    // A device without a register database gets the paid pages; one that has it doesn't, as
    // keepsPaidBills decides.
    const tablet = (hasDatabase: boolean) =>
      connectAllBut({ offline: { offlineBridgeAvailable: () => true, localFirstSupported: () => hasDatabase } });
    state.offlineMode.snapshot = { posData: { orders: [{ ...paid(1), update_time: 5, lines }] } } as never;

    tablet(false);
    // Bill 3 is open and stays as it came. Bill 2 is in no earlier copy and gets update_time 0.
    // Bill 1 takes its lines and update_time 5 from the last copy, with the fields of the list
    // laid over them.
    const whole = [open, { ...paid(2), update_time: 0 }, { ...paid(1), update_time: 5, lines }];
    assert.deepEqual((await posData(true, true))!.orders, whole);
    // The menu opens with what is known by then: the copy that follows from it must not lose them.
    state.posView = 'catalog';
    assert.deepEqual((await opening())!.orders, whole);
    // One request for the open bills and two for the paid pages; opening the menu added none.
    assert.equal(asked(), 3);
    tablet(true);
    assert.deepEqual((await posData(true, true))!.orders, [open]);
    // The fourth request is for the open bills: with a database, no paid page is asked for.
    assert.equal(asked(), 4);
  });

  describe('on the tablet', () => {
    before(() => document.documentElement.setAttribute('data-pos-bridge-host', 'android'));
    // The attribute sits on the document itself, so it has to go when the group ends.
    after(() => document.documentElement.removeAttribute('data-pos-bridge-host'));

    // Bill 6 has a closed_time and is filtered out of floorOrders, which leaves one order on the
    // floor.
    const startup = {
      cashierProfile: { behavior: {}, printers: {}, print_rules: {} },
      posLayout: { tables: [{ id: 12, active: 1 }], table_groups: [] },
      salesTypes: [],
      floorOrders: [{ id: 5 }, { id: 6, closed_time: 1 }],
    };

    test('a register that starts draws its floor from what the access check brought', async () => {
      // What the last view read besides may still be on its way.
      await settled();
      service.asked.length = 0;
      const reservations = [{ id: 3, table_id: 12 }];
      service.answers['/api/resources/reservations'] = { data: reservations };
      const data = (await opening({ startup }))!;
      state.posData = data;
      assert.deepEqual([data.screenDataOnly, data.tables[0]!.id, data.orders.length], [true, 12, 1]);
      // Reservations join the record after the floor is handed out. Fifty tries of 20 ms give them
      // about a second; then the checks below fail instead of the test hanging.
      for (let tries = 0; tries < 50 && !data.reservations.length; tries++) await settled();
      // Profile, tables, sales types and orders came with the access check, so none of them is
      // asked for.
      assert.deepEqual(service.asked, ['/api/temporary-guest-qr/config', '/api/resources/reservations']);
      assert.deepEqual(data.reservations, reservations);
      assert.deepEqual(kept, []);
    });

    test('a read that fails on the way is sent once more', async () => {
      let tries = 0;
      const { data } = service.answers['/api/sales-types'] as { data: object[] };
      // The counter is 0 at the first call, which is refused with 503, and 1 at the second, which
      // gets the data.
      service.answers['/api/sales-types'] = () => (tries++ ? { data } : refused(503, ''));
      assert.deepEqual((await opening())!.salesTypes, data);
      assert.equal(tries, 2);
      // With the sales types still kept, the refusal below would never be met.
      state.cache = {};
      service.answers['/api/sales-types'] = () => refused(400, 'WRONG');
      await assert.rejects(opening(), { code: 'WRONG' });
    });

    test('the orders open with what was on the screen before', async () => {
      const known = (await posData(true, true))!;
      const { cache, storeId, boot } = state;
      // Outlet, person and cache have to match the current state, and offline has to be false, or
      // shownBefore takes nothing over from this data.
      page.posViewDataContext = { data: known, cache, storeId: storeId!, userId: boot!.user.id, offline: false };
      Object.assign(state, { posView: 'orders', posData: known });
      service.asked.length = 0;
      const data = (await opening())!;
      assert.equal(data.ordersScreenOnly, true);
      assert.deepEqual([data.items, data.orders, data.ordersComplete], [known.items, known.orders, true]);
      assert.deepEqual(service.asked, []);

      beginCacheGenerationKeeping([]);
      assert.equal((await opening())!.items, known.items, 'others have ordered');

      // A payment was taken: bills are still moved to tables and split here.
      beginCacheGeneration();
      // The tables are checked for outlet and person alone, so they outlast a new generation that
      // the catalog may not.
      assert.deepEqual((await opening())!.tables, known.tables);
      // Without a context there are no known tables, and readTables has to get them.
      page.posViewDataContext = null;
      beginCacheGeneration();
      assert.deepEqual((await opening())!.tables, known.tables, 'the register starts with its orders');
    });
  });
});
