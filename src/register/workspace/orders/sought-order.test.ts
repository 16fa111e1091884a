/*
 * Tests how the orders view finds the page of a sought bill. The history is an array cut into
 * pages of eight, and each read serves whichever page `state` names at that moment, so the search
 * moves through it as through a real list. Counting the reads shows that the search ends and how
 * fast. `state` is shared by the tests, which is why its fields are set back after each one.
 */
import assert from 'node:assert/strict';
import { afterEach, test } from 'node:test';
import { answerRequests } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { savedOrder } from '../../../../tools/testing/register-data';
import { sessionOf } from '../../../../tools/testing/session';
import type { OrderHistoryPage } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { state } from '../../../shell/state';
import { openBillAnywhere } from './order-list-choice';
import { leaveSought, seekInOrders, turnToSought } from './sought-order';

usePage('<main id="main-content"></main>');
connectSubsystems();

/** 60 orders, the newest first, eight a page. */
const ORDERS = Array.from({ length: 60 }, (_, place) =>
  savedOrder({ id: 100 - place, create_time: 1_000_000 - place }),
);

/**
 * The page number is taken when the function is called, so `read` has to call it anew each time.
 * 60 orders make 8 pages, as 7.5 is rounded up, and the last holds four.
 */
function pageInHand(orders = ORDERS): OrderHistoryPage {
  const page = state.cashierOrderPage;
  const page_count = Math.ceil(orders.length / 8);
  const meta = { page, page_count, date: 'all', cashiers: [], statuses: [], channels: [] };
  return { data: orders.slice((page - 1) * 8, page * 8), meta };
}

// Seeking changes the day, page, selection and filters; left as they are, they would alter where
// the next test starts.
afterEach(() => {
  Object.assign(state, {
    cashierOrderDate: 'latest',
    cashierOrderPage: 1,
    cashierSelectedOrderId: null,
    cashierOrderPayment: 'all',
    posView: 'sale',
  });
});

test('the orders view turns to the page of the bill that was just paid, however old it is', async () => {
  // The places are chosen at the edges: the first and last of page 1, the first of page 2, one in
  // the middle and the very last order.
  for (const place of [0, 7, 8, 30, 59]) {
    seekInOrders(ORDERS[place]!);
    let reads = 0;
    // Place 30 takes two reads. It lies 23 behind the end of page 1, which spans 7, so the guess
    // is 4 pages on, at page 5. That page begins at place 32, so the search steps back one to page
    // 4.
    const read = async () => {
      reads++;
      return pageInHand();
    };
    const shown = await turnToSought(pageInHand(), read);
    assert.ok(shown!.data.includes(ORDERS[place]!), `place ${place}`);
    assert.equal(state.cashierOrderPage, Math.floor(place / 8) + 1);
    assert.ok(reads <= 4, `${reads} reads`);
  }
  // Another drawing took the place of this one: that one finds it.
  seekInOrders(ORDERS[30]!);
  // A read that gives undefined ends the search but keeps the bill sought. The next call therefore
  // still finds it, starting from the page that the first one had reached.
  assert.equal(await turnToSought(pageInHand(), async () => undefined), undefined);
  assert.ok((await turnToSought(pageInHand(), async () => pageInHand()))!.data.includes(ORDERS[30]!));
  // The cashier turns the pages from here on.
  state.cashierOrderPage = 3;
  // The bill was found, so it is no longer sought: page 3 is handed back as it is, and any read
  // would fail the test.
  assert.equal((await turnToSought(pageInHand(), async () => assert.fail()))!.meta!.page, 3);
});

test('a bill that is read for long turns no view to which somebody has gone on', async t => {
  Object.assign(state, { boot: sessionOf(), storeId: 7, posData: null, cashierOrderSearch: '' });
  t.after(() => Object.assign(state, { boot: null, storeId: null }));
  answerRequests(t, {
    'GET /api/orders/101': () => {
      // The hash changes while the request is being answered, just as if the cashier had gone to
      // another view before the reply arrived.
      location.hash = '#pos/catalog';
      return { data: savedOrder({ status: 'paid' }) };
    },
  });
  await openBillAnywhere(101);
  assert.deepEqual([location.hash, state.cashierOrderSearch], ['#pos/catalog', '']);
});

test('a bill from hours ago is found in few reads, behind a rush as well as behind a quiet hour', async () => {
  // Each function gives the time between an order and the next newer one. In "a rush now" the 400
  // newest are 1 apart and the older ones 30, so the pace of page 1 says little about the rest.
  const paces = {
    even: () => 10,
    'a rush now': (n: number) => (n < 400 ? 1 : 30),
    'a rush then': (n: number) => (n < 90 ? 40 : 2),
  };
  for (const [pace, gap] of Object.entries(paces)) {
    let time = 1_000_000;
    const orders = Array.from({ length: 800 }, (_, n) => {
      time -= gap(n);
      return savedOrder({ id: 1000 - n, create_time: time });
    });
    // Places 100 and 700 lie on pages 13 and 88 of 100. In "a rush now" the first guess for place
    // 700 is 1,346 pages on, which is held to the last page; every third try takes the middle
    // instead.
    for (const place of [100, 700]) {
      state.cashierOrderPage = 1;
      seekInOrders(orders[place]!);
      let reads = 0;
      const shown = await turnToSought(pageInHand(orders), async () => {
        reads++;
        return pageInHand(orders);
      });
      assert.ok(shown!.data.includes(orders[place]!));
      assert.ok(reads <= 8, `${pace}, ${place}: ${reads} reads`);
    }
  }
});

test('a bill is found while others order and push it to the next page; one that is gone ends the search', async () => {
  for (const place of [9, 22, 30, 38, 59]) {
    for (const isGone of [false, true]) {
      const sought = ORDERS[place]!;
      // Copied because the reads below add orders to the array, which would otherwise change
      // `ORDERS` for the other tests.
      const orders = isGone ? ORDERS.filter(order => order !== sought) : [...ORDERS];
      state.cashierOrderPage = 1;
      seekInOrders(sought);
      let reads = 0;
      const shown = await turnToSought(pageInHand(orders), async () => {
        // Stops a search that would go on for ever, which matters most for the bill that is gone.
        assert.ok(++reads < 20);
        // Each read puts a newer order on top and moves the rest by one. Place 30 is on page 4 at
        // first, but at 32, and so on page 5, after two reads.
        orders.unshift(savedOrder({ id: 1000 + reads, create_time: 1_000_000 + reads }));
        return pageInHand(orders);
      });
      // For a bill that is gone the first page comes back, so the view still has something to
      // show.
      assert.equal(shown!.data.includes(sought), !isGone, `place ${place}`);
    }
  }
});

test('a bill that the list leaves out sends nobody to its last page; a forgotten filter leaves out none', async () => {
  state.cashierOrderPayment = 'unpaid';
  // Older than all 60 orders and not among them. The guess goes to page 8, nothing is left behind
  // that page, and the search gives up and returns to page 1.
  seekInOrders(savedOrder({ id: 5, create_time: 1 }));
  assert.equal(state.cashierOrderPayment, 'all');
  const shown = await turnToSought(pageInHand(), async () => pageInHand());
  assert.deepEqual([shown!.meta!.page, state.cashierOrderPage], [1, 1]);
  // In the orders view itself the filter counts as chosen and is kept, even though a bill is
  // sought.
  Object.assign(state, { posView: 'orders', cashierOrderPayment: 'unpaid' });
  seekInOrders(ORDERS[0]!);
  assert.equal(state.cashierOrderPayment, 'unpaid');
});

test('the page and the day of a bill that was paid late are left with the list; a day that was chosen stays', () => {
  // Months count from 0, so this is 4 May 2021, and noon keeps the day the same in time zones well
  // to either side.
  const oldBill = savedOrder({ id: 5, create_time: Date.UTC(2021, 4, 4, 12) });
  // Only the first case has the day changed by the search, and so only there is it set back. In
  // the second the cashier had already chosen that very day, and "all" contains it anyway.
  const cases: [chosen: string, shown: string, later: string][] = [
    ['latest', '2021-05-04', 'latest'],
    ['2021-05-04', '2021-05-04', '2021-05-04'],
    ['all', 'all', 'all'],
  ];
  for (const [chosen, shown, later] of cases) {
    state.cashierOrderDate = chosen;
    seekInOrders(oldBill);
    // Seeking twice is deliberate: the second call finds the day already set, and must not make it
    // pass for one that the cashier chose.
    seekInOrders(oldBill);
    assert.equal(state.cashierOrderDate, shown);
    // A page other than 1 is needed here to show that leaving sets it back.
    state.cashierOrderPage = 9;
    leaveSought();
    assert.deepEqual([state.cashierOrderDate, state.cashierOrderPage], [later, 1]);
  }
});
