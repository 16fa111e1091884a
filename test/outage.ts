/*
 * Lets a cashier work on a tablet without a network, then brings the network back while the
 * service fails at chosen changes, and compares what the service has in the end with what was
 * pressed. A counter carries the tablet, the cashier, the cash reckoned for the drawer and the
 * present trouble. The pressing helpers keep the drawer up to date, and a route on the tablet
 * looks up the trouble at each request. Tests hand the counter on, so each has to leave a begun
 * shift and no trouble behind.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout } from 'node:timers/promises';
import type { Frame, Request } from 'playwright-core';
import type { Order, PosData, RegisterShift, ShiftSummary } from '../src/shared/records';
import { cashOf } from '../src/shared/shifts/drawer-cash';
import { PATIENCE } from '../tools/testing/until';
import { printAtOnce } from './printed-at-once';
import { eventually, type Program, type Tablet, useProgram } from './program';
import { askService, chooseProduct, type openRegister, payInCash, placeOrder, serviceRows, signIn } from './register';

/**
 * Taken from the front. Without failures three are used: one opens the tablet, and two rows change
 * the cashier for good. The others are there for tablets opened after a failed test.
 */
const PEOPLE = ['hendra', 'bagus', 'dewi', 'sari', 'ratna'];
const ESPRESSO = 5;
const TIP = 3000;
/** A register waits less for an answer. */
const LATE_MS = 14_000;
/** This often a tablet tries in ten minutes. */
const TRIES_IN_TEN_MINUTES = 7;

/** A cashier at a tablet. */
interface Counter extends Tablet {
  program: Program;
  /**
   * The user id of the person signed in. Shifts and expected cash are looked up by it, so it has
   * to change together with the person.
   */
  operator: number;
  /** What the drawer has. */
  drawer: number;
  person: string;
  /** Who comes next. */
  others: string[];
  /**
   * Looked up at each request, so setting or clearing it counts from the next request on.
   */
  trouble?: Trouble | undefined;
}

/** What happens to a change each time it comes to the service, until that is well again. */
interface Trouble {
  /** Found in the address of its request or, where a register database sends it, in the body. */
  change: RegExp;
  /** Or it is done, and nobody hears of it: the answer takes too long, or gets lost, which saves the wait. */
  meets: number | 'late' | 'lost';
  /** On its first try, each change meets that instead. */
  first?: number | 'lost';
  /**
   * Names of the changes that have been tried. Without this set no try counts as a first one, and
   * `first` has no effect.
   */
  tried?: Set<string>;
  /**
   * Requests that met the trouble, reads left out. The tests wait on it to be sure that the
   * service was really tried.
   */
  times: number;
}

/** Guests sit there, and have ordered two dishes each. */
type Bills = [Order, Order];

/**
 * One test. Its steps run in the order work, meanwhile, arrived, end, and `named` decides whether
 * the trouble is lifted before the rest arrives or stays while somebody sets the change aside.
 */
interface Row extends Pick<Trouble, 'change' | 'meets'> {
  title: string;
  /** What the drawer has beyond what is booked, since it was set aside. */
  unbooked?: number;
  /**
   * At least so many synchronizations, and as many failed changes, come before the test goes on.
   * It is three when left out.
   */
  tries?: number;
  /** What the cashier does without a network. */
  work(counter: Counter, bills: Bills): Promise<void>;
  /** It fails for ever: the register names it so, and somebody sets it aside. */
  named?: RegExp;
  /** What happens after so many tries. */
  meanwhile?(counter: Counter, bills: Bills): Promise<unknown>;
  /** What the service has in the end. */
  arrived(counter: Counter, bills: Bills): Promise<unknown[]>;
  expected: unknown[];
  /** What is done about it then, while the service still fails at it. */
  end?(counter: Counter, bills: Bills): Promise<unknown>;
}

/**
 * These run in this order after the evenings, on the same tablet as long as nothing fails, so a
 * row starts with the shift and the drawer that the one before left.
 */
const ROWS: Row[] = [
  {
    title: 'an expense that is answered too late is booked once, and the payment behind it too',
    ...{ change: /bookkeeping\/entries/, meets: 'late' },
    // The expense goes first, so the payment waits in line behind it. Only the first try is
    // answered late; later ones reach the service too and lose their answer, so a booking that
    // isn't recognized as the same would be counted twice.
    async work(counter, [bill]) {
      await spend(counter, 'Gas');
      await takeCash(counter, bill);
    },
    arrived: async (counter, [bill]) => [await expenses(counter, 'Gas'), await statusOf(counter, bill)],
    expected: [1, 'completed'],
  },
  {
    title: 'a split whose answers get lost keeps nobody from paying both parts',
    ...{ change: /\/split/, meets: 'lost' },
    async work(counter, [shared, other]) {
      await openPayment(counter.register, shared);
      await splitOff(counter.register);
      // Pays the part just split off, which the checkout shows now. The rest of that bill is paid
      // by the next step.
      await payHere(counter);
      await takeCash(counter, shared);
      await takeCash(counter, other);
    },
    async arrived(counter, [shared, other]) {
      const bills = await serviceRows<Order>(counter.program, '/api/orders');
      // The id of the new part isn't known here, so it is found by its note. If the split were
      // done twice, there would be one status too many in the result.
      const parts = bills.filter(({ notes }) => notes === `Split from ${shared.order_number}`);
      return [...parts.map(({ status }) => status), await statusOf(counter, shared), await statusOf(counter, other)];
    },
    expected: ['completed', 'completed', 'completed'],
  },
  {
    title: 'the next shift begins behind one whose end fails',
    ...{ change: /\/close/, meets: 503 },
    async work(counter, [bill]) {
      await takeCash(counter, bill);
      await endShift(counter);
      await startShift(counter, 500_000);
    },
    async arrived(counter, [bill]) {
      // The newest shift comes first. A variance of 0 shows that the payment was booked into the
      // shift whose closing count included it, and an end time of null that the next shift is
      // still running.
      const [next, before] = await shifts(counter);
      return [await statusOf(counter, bill), before?.cash_variance, next?.opening_cash, next?.end_time];
    },
    expected: ['completed', 0, 500_000, null],
  },
  {
    title: 'a dish that fails is there beside the same one from another register',
    ...{ change: /\/lines/, meets: 503 },
    async work(counter, [bill, other]) {
      await orderEspresso(counter.register, bill);
      await takeCash(counter, other);
    },
    // Goes to the service through the program and not through the tablet, as another register
    // would, so the tablet's trouble doesn't touch it.
    async meanwhile({ program }, [{ id }]) {
      const lines = [{ item_id: ESPRESSO, quantity: 1, variant_ids: [] }];
      await askService(program, 'POST', `/api/orders/${id}/lines`, { lines });
    },
    async arrived(counter, [bill, other]) {
      const { lines } = await read(counter, bill);
      const cups = lines.filter(({ item_id }) => item_id === ESPRESSO);
      // One Espresso from the seating, one from the tablet and one from the other register make 1
      // + 1 + 1 = 3. Quantities are added up, so it doesn't matter whether they share a line.
      return [cups.reduce((sum, { quantity }) => sum + Number(quantity), 0), await statusOf(counter, other)];
    },
    expected: [3, 'completed'],
  },
  {
    title: 'all arrives after ten minutes in which everything fails',
    ...{ change: /./, meets: 500, tries: TRIES_IN_TEN_MINUTES },
    // The pattern fits whatever is asked, so reads fail along with the changes. The work spans two
    // shifts, and their order has to survive the wait.
    async work(counter, [tipped, other]) {
      await spend(counter, 'Ice');
      await takeCash(counter, tipped, TIP);
      await takeCash(counter, other);
      await endShift(counter);
      await startShift(counter, 300_000);
    },
    async meanwhile({ register }) {
      // A service that fails is no refusal: after all these tries the changes must still be
      // waiting to be sent, with none put before the cashier.
      assert.equal(await register.evaluate(() => globalThis.operations.offline.refusedCount()), 0);
    },
    async arrived(counter, [tipped, other]) {
      const [next, before] = await shifts(counter);
      const { status, tip_total } = await read(counter, tipped);
      return [status, Number(tip_total), await statusOf(counter, other), before?.cash_variance, next?.opening_cash];
    },
    expected: ['completed', TIP, 'completed', 0, 300_000],
  },
  {
    title: 'a tip that fails for ever holds up the rest until it is set aside, and nobody pays twice',
    ...{ change: /checkout-adjustments/, meets: 500, named: /Charges changed/, unbooked: TIP },
    async work(counter, [tipped, other]) {
      await takeCash(counter, tipped, TIP);
      await takeCash(counter, other);
    },
    // Asked through the register's own api while the payment is still held up behind the tip. It
    // has to count the payment waiting on the tablet, or the bill would look unpaid and be taken
    // twice.
    async meanwhile(counter, [tipped]) {
      const due = await counter.register.evaluate(async id => {
        const { api } = globalThis.operations;
        return (await api<{ data: Order }>(`/api/orders/${id}`)).data.outstanding;
      }, tipped.id);
      assert.equal(due, 0);
    },
    async arrived(counter, [tipped, other]) {
      const { status, payments } = await read(counter, tipped);
      return [status, payments.length, await statusOf(counter, other)];
    },
    expected: ['completed', 1, 'completed'],
    // After the tip is given up, the register tells that the bill costs less at the service. That
    // notice is pressed away as well, so that the next row doesn't meet it.
    async end({ register }) {
      await giveUp(register, /Charges changed/);
      await pressFor(register, /costs less at the service/, 'Seen');
    },
  },
  {
    title: 'an expense that was set aside is booked once, though its answer gets lost and it fails for ever',
    ...{ change: /bookkeeping\/entries/, meets: 500, named: /Bookkeeping entry: Rice/, unbooked: -25_000 },
    async work(counter, [bill]) {
      await spend(counter, 'Rice');
      await takeCash(counter, bill);
    },
    arrived: async (counter, [bill]) => [await statusOf(counter, bill)],
    expected: ['completed'],
    // The expense is set aside by now, but still tried. First the service books it and the answer
    // gets lost, then it fails again, so the tablet can't know that it is booked. Giving it up
    // must leave that one booking in place and let the later payment through.
    async end(counter, [, other]) {
      const meet = async (meets: Trouble['meets']) => {
        const trouble: Trouble = { change: /bookkeeping\/entries/, meets, times: 0 };
        counter.trouble = trouble;
        // A synchronization needn't send this change, so it is repeated until the trouble was met
        // at least once.
        while (!trouble.times) await synchronize(counter.register);
      };
      await meet('lost');
      await takeCash(counter, other);
      await meet(500);
      await press(counter, [[/Bookkeeping entry: Rice/, 'Give up this change']]);
      await eventually(() => statusOf(counter, other), 'completed');
      assert.equal(await expenses(counter, 'Rice'), 1);
      // The row put the 25,000 back into the reckoning while the expense was unbooked. Now that
      // the service has it, the sum comes off again.
      counter.drawer -= 25_000;
    },
  },
  {
    title: 'an expense that fails for ever keeps nobody out once it is set aside',
    ...{ change: /bookkeeping\/entries/, meets: 500, named: /Bookkeeping entry: Salt/, unbooked: -25_000 },
    async work(counter, [bill]) {
      await spend(counter, 'Salt');
      await takeCash(counter, bill);
    },
    // With a number as trouble the request is answered on the way and doesn't get to the service,
    // hence 0 bookings.
    arrived: async (counter, [bill]) => [await expenses(counter, 'Salt'), await statusOf(counter, bill)],
    expected: [0, 'completed'],
    end: changeCashier,
  },
  {
    title: 'an unpaid order that fails for ever keeps nobody out once it is set aside',
    ...{ change: /\/api\/orders /, meets: 500, named: /Tubruk/ },
    // Address and body are tested as one text with a space between them. The space in the pattern
    // therefore ends the address: a new order fits, while /api/orders/12/payments does not.
    async work(counter, [bill]) {
      await placeOrder(counter.register, 'never arrives');
      await takeCash(counter, bill);
    },
    arrived: async (counter, [bill]) => [await statusOf(counter, bill)],
    expected: ['completed'],
    end: changeCashier,
  },
];

/** A button in the register's status, and what it is about. */
type Press = [named: RegExp, button: string];

/** The first try of each change gets no answer, and from then on the service fails at it. */
interface Evening {
  first: 'lost' | 503;
  /** What frees the rest. */
  ways: Press[];
  /** What would keep the next cashier out. */
  left: Press[];
  /** What the service has in the end: of the expense, the dishes, the payment, the order and the end of the shift. */
  has: number[];
}

const WAYS_OUT: Press[] = [
  [/Bookkeeping entry: Tea/, 'Give up this change'],
  [/Tubruk/, 'Set aside'],
  [/Register shift/, 'Set aside'],
];
/**
 * After a lost answer the service already has the expense, the dish and the payment, so giving
 * them up on the tablet leaves 1 expense, 2 + 1 = 3 dishes and 1 payment. After a 503 it has none
 * of them: 0, 2 and 0. The order and the end of the shift are merely set aside in both evenings,
 * so they arrive once the service is well, which gives 1 and 1.
 */
const EVENINGS: Evening[] = [
  {
    first: 'lost',
    ways: [...WAYS_OUT, [/Items added: Espresso/, 'Give up this change'], [/Payment/, 'Give up this change']],
    left: [],
    has: [1, 3, 1, 1, 1],
  },
  {
    first: 503,
    ways: [...WAYS_OUT, [/Items added: Espresso/, 'Set aside'], [/Payment/, 'Set aside']],
    left: [
      [/Items added: Espresso/, 'Give up this change'],
      [/Payment/, 'Give the money back'],
    ],
    has: [0, 2, 0, 1, 1],
  },
];

/** The cashier wants to go home, but the service fails at nearly all that was done without a network. */
async function endEvening(counter: Counter, { first, ways, left, has }: Evening): Promise<void> {
  const { device, register, program, person } = counter;
  // Guests are seated while there is a network, because the tablet has to hear of their bills from
  // the service.
  const [fed, payer] = await seatGuests(counter);
  const [last] = await seatGuests(counter);
  await device.locator('#no-network').check();
  // The memo and the note below carry the kind of first try, so that the two evenings don't count
  // each other's work.
  await spend(counter, `Tea ${first}`);
  await orderEspresso(register, fed);
  await takeCash(counter, payer);
  const note = `until ${first}`;
  await placeOrder(register, note);
  await endShift(counter);
  // Stands last in line and isn't hit by the trouble itself, so its arrival shows that the presses
  // have freed the rest.
  await takeCash(counter, last);

  const change = new RegExp(`/entries|/${fed.id}/lines|/${payer.id}/payments|/api/orders |/close`);
  // Names the bills by id, to let the last payment through. The set of tried changes is what makes
  // `first` apply to each of them once.
  counter.trouble = { change, meets: 500, first, tried: new Set(), times: 0 };
  await device.locator('#no-network').uncheck();
  await press(counter, ways);
  await eventually(() => statusOf(counter, last), 'completed');
  await press(counter, left);
  // The next person is only named here and not taken off the list. Getting in while the service
  // still fails shows that nothing on the tablet holds the change up.
  await changePerson(counter, counter.others[0]);

  counter.trouble = undefined;
  await changePerson(counter, person);
  // What still waits and what was refused, after one more try. It has to come down to 0 for the
  // cashier who did the work, now that the service is well.
  const kept = async () => {
    await synchronize(register);
    return register.evaluate(() => {
      const { offline } = globalThis.operations;
      return offline.offlinePendingCount() + offline.refusedCount();
    });
  };
  await eventually(kept, 0);
  const count = async () => {
    const [dishes, { payments }] = [(await read(counter, fed)).lines, await read(counter, payer)];
    const orders = (await serviceRows<Order>(program, '/api/orders')).filter(({ notes }) => notes === note);
    // The shift that was ended is still the newest, because the next one begins only after this
    // count.
    const [shift] = await shifts(counter);
    return [
      await expenses(counter, `Tea ${first}`),
      dishes.length,
      payments.length,
      orders.length,
      shift?.end_time ? 1 : 0,
    ];
  };
  await eventually(count, has);
  await beginShift(counter);
}

/** Presses what the register's status offers for each of these, as soon as it does. */
async function press({ register }: Counter, ways: Press[]): Promise<void> {
  // A copy, since the lists of an evening are shared constants and this one is emptied.
  const left = [...ways];
  // Runs in the page. It holds once the refusals have been read, or when there is nothing to read:
  // none is counted and the first change in line was tried fewer than three times. Looking for
  // buttons earlier could miss one that is about to appear.
  const hasRead = () => {
    const { offline, state } = globalThis.operations;
    const { firstInLine: { tries = 0 } = {}, refusals } = state.offlineMode;
    return !!refusals || (tries < 3 && !offline.refusedCount());
  };
  const pressOffered = async () => {
    await synchronize(register);
    await register.waitForFunction(hasRead);
    // Goes over a copy, because what was pressed is removed from the list inside the loop.
    for (const way of [...left]) {
      const [named, button] = way;
      const notice = register.locator('.offline-refusal', { hasText: named });
      // Hidden buttons count too, as the status may be closed. `pressFor` opens it.
      if (!(await notice.getByRole('button', { name: button, includeHidden: true }).count())) continue;
      await pressFor(register, named, button);
      // Setting aside happens at once; the other buttons ask for a confirmation first.
      if (button !== 'Set aside') await register.locator('[data-answer="yes"]').click();
      left.splice(left.indexOf(way), 1);
    }
    return left;
  };
  await eventually(pressOffered, []);
}

/** While a tablet sends a day's work, the service fails at one of its changes, or at all. */
export function outage(open: typeof openRegister): void {
  const program = useProgram();
  // A copy for this run, since names are taken off it.
  const people = [...PEOPLE];
  let counter: Counter | undefined;

  /** The next row goes on at the same tablet, unless this one fails. */
  async function atCounter(work: (counter: Counter) => Promise<void>): Promise<void> {
    const here = counter ?? (await openCounter(program, open, people));
    // Forgotten until the work is done. If it throws, the tablet is closed and the next test opens
    // a new one with another person, instead of going on from a half-finished state.
    counter = undefined;
    try {
      await work(here);
      counter = here;
    } finally {
      if (!counter) await here.device.context().close();
    }
  }

  for (const evening of EVENINGS)
    test(`an evening of failures for ever, after a try that met ${evening.first}, ends with a press for each`, () =>
      atCounter(counter => endEvening(counter, evening)));

  for (const row of ROWS) {
    const { title, work, meanwhile, arrived, expected, change, meets, tries = 3 } = row;
    const { named, unbooked = 0, end } = row;
    test(title, () =>
      atCounter(async counter => {
        const { device, register } = counter;
        const bills = await seatGuests(counter);
        await device.locator('#no-network').check();
        await work(counter, bills);
        // In place before the network returns, so that not even the first request slips past it.
        const trouble: Trouble = { change, meets, times: 0 };
        counter.trouble = trouble;
        await device.locator('#no-network').uncheck();
        // Needs both enough rounds and enough failures, because a round may send nothing that
        // fits. With seven tries, seven rounds that met the trouble five times are not enough.
        for (let press = 0; press < tries || trouble.times < tries; press++) await synchronize(register);
        await meanwhile?.(counter, bills);
        // A named change goes on failing while the rest has to arrive without it. Otherwise the
        // service gets well, and everything is sent.
        if (named) await setAside(counter, named);
        else {
          counter.trouble = undefined;
          await sendAll(register);
        }
        await eventually(() => arrived(counter, bills), expected);
        // Brings the reckoning to what the service can know. From 100,000 an expense of 25,000
        // leaves 75,000; unbooked it counts as -25,000, and 75,000 + 25,000 is 100,000 again.
        counter.drawer -= unbooked;
        await eventually(() => expectedCash(counter), counter.drawer);
        await register.waitForFunction(() => !globalThis.operations.state.offlineMode.active);
        // Still under the trouble for a named row, so it is cleared only afterwards, for the next
        // test.
        await end?.(counter, bills);
        counter.trouble = undefined;
      }),
    );
  }
}

/** What the service fails at for ever is named, and somebody says that the rest shall go on. */
const setAside = ({ register }: Counter, named: RegExp): Promise<void> => pressFor(register, named, 'Set aside');

/** It is refused work like any other from then on. */
async function giveUp(register: Frame, named: RegExp): Promise<void> {
  await pressFor(register, named, 'Give up this change');
  await register.locator('[data-answer="yes"]').click();
  await register.locator('.offline-refusal', { hasText: named }).waitFor({ state: 'detached' });
}

/** In the register's status, which closes whenever the page in view is drawn anew. */
async function pressFor(register: Frame, named: RegExp, button: string | RegExp): Promise<void> {
  const press = register.locator('.offline-refusal', { hasText: named }).getByRole('button', { name: button });
  // The status is pressed only while the button can't be seen, since pressing it again would close
  // it. The look is repeated, because a redraw may close it in between.
  await eventually(async () => {
    const status = register.locator('[data-offline-status-toggle]');
    if (!(await press.isVisible()) && (await status.isVisible())) await status.click();
    return press.count();
  }, 1);
  await press.click();
}

/** The next one gets in, and begins a shift. */
async function changeCashier(counter: Counter): Promise<void> {
  await endShift(counter);
  await changePerson(counter);
  await beginShift(counter);
}

/**
 * Without a person the next one is taken off the list for good. A person who is given leaves the
 * list as it is.
 */
async function changePerson(counter: Counter, person = counter.others.shift()!): Promise<void> {
  const { program, register } = counter;
  await showFloor(register);
  const isLocal = () => register.evaluate(() => globalThis.operations.offline.localFirstEnabled());
  const wasLocal = await isLocal();
  await register.getByRole('link', { name: 'Cashier settings' }).click();
  const question = register.getByRole('dialog').getByRole('button', { name: 'Sign out' });
  // The end of the shift may still be on its way, and goes first.
  await eventually(async () => {
    // The button can vanish or be covered while the register is busy, so a press is given up after
    // half a second and the loop looks again.
    const press = register.getByRole('button', { name: 'Sign out' });
    // The question may come meanwhile.
    if (!(await question.isVisible())) await press.click({ timeout: 500 }).catch(() => undefined);
    return question.isVisible();
  }, true);
  await question.click();
  await register.locator('#login-form').waitFor();
  await signIn(program, register, person);
  counter.person = person;
  // Until then, the device has the one of the cashier before.
  const hasOwnCopy = async () => {
    // There has to be a copy, and it has to belong to the user now signed in. One that was left by
    // somebody else doesn't count.
    const { snapshotAvailable, userId } = await globalThis.POSBridge!.getOfflineModeStatus();
    return snapshotAvailable === true && Number(userId) === globalThis.operations.state.boot?.user.id;
  };
  // An evaluation that throws, as it does when the page is replaced under it, counts as not yet.
  await eventually(() => register.evaluate(hasOwnCopy).catch(() => false), true);
  // The register must work in the same way as before the change of person, or the rest of the test
  // would go another way through it.
  await eventually(isLocal, wasLocal);
  counter.operator = await register.evaluate(() => globalThis.operations.state.boot!.user.id);
}

const beginShift = (counter: Counter): Promise<void> => startShift(counter, 100_000);

async function openCounter(program: Program, open: typeof openRegister, others: string[]): Promise<Counter> {
  // This is the list of the whole run and not a copy, so a person taken here or at a change of
  // cashier isn't used again by a later tablet.
  const person = others.shift()!;
  const { device, register } = await open(program, person);
  await printAtOnce(device);
  const operator = await register.evaluate(() => globalThis.operations.state.boot!.user.id);
  const counter: Counter = { program, device, register, operator, drawer: 0, person, others };
  // Stands between the tablet and the service as long as the tablet is open. What doesn't fit the
  // trouble goes on untouched. A number is answered right here, without the service; for "late"
  // and "lost" the service does the work first, and then the answer is held back or dropped.
  await device.route(/\/(api|auth)\//, async route => {
    const { trouble } = counter;
    const request = route.request();
    const isRead = request.method() === 'GET';
    const isIt = trouble?.change.test(`${request.url()} ${request.postData()}`);
    if (!trouble || !isIt) return route.fallback();
    // Reads meet the trouble as well but aren't counted, so the number tells how often a change
    // was tried.
    if (!isRead) trouble.times++;
    const error = { code: 'INTERNAL_ERROR', message: 'The service failed.' };
    const meets = (isFirstTry(trouble, request) && trouble.first) || trouble.meets;
    if (typeof meets === 'number') return route.fulfill({ status: meets, json: { error } });
    // One wait is enough to show a late answer. Later tries are cut off after the service has done
    // them, which saves the time.
    const isLate = meets === 'late' && trouble.times === 1;
    const response = await route.fetch();
    if (!isLate) return route.abort();
    await setTimeout(LATE_MS);
    // Nobody waits for it any more.
    await route.fulfill({ response }).catch(() => undefined);
  });
  await beginShift(counter);
  return counter;
}

function isFirstTry({ tried }: Trouble, request: Request): boolean {
  // The name is the id in the body, or else the one in the header, so it stays the same when a
  // change is sent again. Requests that carry neither share one name, and just the first of them
  // counts as a first try.
  const [, name = request.headers()['x-nalvo-offline-operation-id'] ?? ''] =
    /"(?:operation_id|client_id)":"([\da-f-]{36})"/.exec(request.postData() ?? '') ?? [];
  if (!tried || tried.has(name)) return false;
  // Asking is also remembering: a second call for the same request would say no, so the route asks
  // once for each request.
  tried.add(name);
  return true;
}

async function seatGuests({ program, register }: Counter): Promise<Bills> {
  const open = (await serviceRows<Order>(program, '/api/orders')).filter(({ closed_time }) => !closed_time);
  const taken = open.flatMap(({ table_ids }) => table_ids ?? []);
  const tables = await serviceRows<PosData['tables'][number]>(program, '/api/resources/tables');
  // A table with a bill that isn't closed is left out, because each test needs bills that nobody
  // else adds to.
  const free = tables.filter(({ id, active }) => active && !taken.includes(id));
  const lines = [1, ESPRESSO].map(item_id => ({ item_id, quantity: 1, variant_ids: [] }));
  // Each call without an argument takes another table off the list, so two free ones are needed.
  const seat = ({ id: table_id }: { id: number } = free.shift()!) => {
    const order = { store_id: 1, channel: 'dine_in', sales_type_id: 1, table_id, lines };
    return askService<Order>(program, 'POST', '/api/orders', order);
  };
  const bills: Bills = [await seat(), await seat()];
  await showFloor(register);
  // After an outage a register hears of others a little later, and the cashier sees it when the floor is drawn.
  const catchUp = async () => {
    const { offline } = globalThis.operations;
    if (offline.localFirstEnabled()) await offline.catchUpLocalRegister();
  };
  // Both tables have to look occupied on the tablet before the network goes, or the cashier
  // couldn't open these bills there.
  const areSeen = async () => {
    await register.evaluate(catchUp);
    const seen = bills.map(bill => tableOf(register, bill).getByText('Occupied').count());
    return (await Promise.all(seen)).every(Boolean);
  };
  await eventually(areSeen, true);
  return bills;
}

// What the service has

const read = ({ program }: Counter, { id }: Order) => askService<Order>(program, 'GET', `/api/orders/${id}`);

const statusOf = async (counter: Counter, bill: Order) => (await read(counter, bill)).status;

async function expenses({ program }: Counter, memo: string): Promise<number> {
  type Books = { entries: { memo?: string }[] };
  const { entries } = await askService<Books>(program, 'GET', '/api/pos/bookkeeping?store_id=1');
  return entries.filter(entry => entry.memo === memo).length;
}

/** The cashier's own, the newest first. */
async function shifts({ program, operator }: Counter): Promise<RegisterShift[]> {
  const path = '/api/register-shifts?store_id=1&operator_id=all&limit=50';
  const all = await askService<RegisterShift[]>(program, 'GET', path);
  // Asked for everybody and narrowed here, which keeps the service's order. Callers take the first
  // one as the present shift and the second as the one before.
  return all.filter(({ operator_id }) => operator_id === operator);
}

/** What should be in the drawer. */
async function expectedCash(counter: Counter): Promise<number> {
  const [shift] = await shifts(counter);
  // Before a first shift the drawer counts as empty. Otherwise the sum comes from the program's
  // own reckoning over the shift's summary, to be held against the one kept from the presses.
  if (!shift) return 0;
  const path = `/api/register-shift-summary?store_id=1&operator_id=${counter.operator}&start_time=${shift.start_time}`;
  return cashOf(shift, await askService<ShiftSummary>(counter.program, 'GET', path), 0).expected_cash;
}

// What the cashier presses

async function showFloor(register: Frame): Promise<void> {
  await register.getByRole('link', { name: 'Cashier', exact: true }).click();
  await register.locator('.floor-table').first().waitFor();
}

/**
 * The name has to fit exactly, or A1 would also find A10.
 */
const tableOf = (register: Frame, { table_name }: Order) =>
  register.locator('.floor-table', { has: register.locator(`strong:text-is("${table_name}")`) });

async function openTable(register: Frame, bill: Order): Promise<void> {
  await showFloor(register);
  await tableOf(register, bill).click();
  await register.locator('.product-card').first().waitFor();
}

async function openPayment(register: Frame, bill: Order): Promise<void> {
  await openTable(register, bill);
  await register.getByRole('button', { name: 'Pay', exact: true }).click();
  await register.locator('#payment-form').waitFor();
}

async function takeCash(counter: Counter, bill: Order, tip = 0): Promise<void> {
  await openPayment(counter.register, bill);
  // The tip comes before the payment, so that the total read there includes it.
  if (tip) await addTip(counter.register, tip);
  await payHere(counter);
}

async function payHere(counter: Counter): Promise<void> {
  const { register } = counter;
  // Read before paying, because the bill goes away with the form. The drawer grows by the total,
  // whatever the guest hands over.
  counter.drawer += amountIn(await register.innerText('.checkout-reference-bill .total dd'));
  await payInCash(register);
  await register.locator('#payment-form').waitFor({ state: 'detached' });
}

/**
 * Keeps nothing but the digits: "Rp 25.000" gives 25000. It suits whole amounts, since a sign
 * would get lost and decimals would be read as further digits.
 */
const amountIn = (text: string) => Number(text.replace(/\D/g, ''));

async function addTip(register: Frame, tip: number): Promise<void> {
  const total = register.locator('.checkout-reference-bill .total dd');
  const before = amountIn(await total.innerText());
  await register.click('[data-checkout-action="tip"]');
  await register.click('[data-adjust-unit="fixed"]');
  for (const digit of `${tip}`) await register.click(`[data-adjust-key="${digit}"]`);
  await register.click('.checkout-adjust-confirm');
  // The new total has to be on the screen before anybody reads it for the drawer. A bill of 40,000
  // with a tip of 3,000 has to show 43,000.
  await eventually(async () => amountIn(await total.innerText()), before + tip);
}

async function splitOff(register: Frame): Promise<void> {
  await register.click('[data-checkout-action="split"]');
  // One of the two dishes is enough, and leaves something to pay on the bill it came from.
  await register.locator('.split-lines li').first().getByRole('checkbox').check();
  await register.click('.split-ticket [type="submit"]');
  // What is split off is a bill of its own, and is paid first.
  await register.locator('.bill-ticket-lines li:only-child').waitFor();
}

async function orderEspresso(register: Frame, bill: Order): Promise<void> {
  await openTable(register, bill);
  await chooseProduct(register, 'Espresso');
  // Some are asked for its label first.
  const add = register.getByRole('button', { name: /^Add (to order|item)$/ });
  const order = register.locator('#review-order:enabled');
  // Either the question or the filled order may come first, so whichever is there ends the wait.
  await add.or(order).first().waitFor();
  if (await add.isVisible()) await add.click();
  await order.click();
  await register.locator('.floor-table').first().waitFor();
}

async function showShift(register: Frame): Promise<void> {
  await showFloor(register);
  await register.evaluate(() => {
    location.hash = '#pos/shift';
  });
  // One button or the other shows up, depending on whether a shift is running.
  await register.locator('[data-shift-cash-start], [data-shift-cash-end]').first().waitFor();
}

async function startShift(counter: Counter, cash: number): Promise<void> {
  const { register } = counter;
  await showShift(register);
  for (const digit of `${cash}`) await register.locator(`[data-shift-cash-key="${digit}"]`).click();
  await register.locator('[data-shift-cash-start]').click();
  await register.locator('[data-shift-cash-start]').waitFor({ state: 'detached' });
  // Set and not added, since a new shift begins with what was counted into it.
  counter.drawer = cash;
}

/**
 * Counts exactly what the drawer should have, so the shift closes without a variance if the
 * service books the same. The last wait makes sure that the register is ready for the next shift.
 */
async function endShift({ register, drawer }: Counter): Promise<void> {
  await showShift(register);
  await register.locator('[data-shift-cash-end]:not([disabled])').click();
  for (const digit of `${drawer}`) await register.locator(`[data-rupiah-key="${digit}"]`).click();
  await register.getByRole('button', { name: 'Close shift' }).click();
  await register.locator('#pos-shift-handover').waitFor({ state: 'detached' });
  await register.locator('[data-shift-cash-start]').waitFor();
}

/** Pays for something out of the drawer. */
async function spend(counter: Counter, memo: string): Promise<void> {
  const { register } = counter;
  await register.evaluate(() => {
    location.hash = '#pos/bookkeeping';
  });
  const form = register.locator('.ledger-form');
  // The digits have to agree with the sum taken off the drawer at the end.
  for (const digit of '25000') await form.locator(`[data-rupiah-key="${digit}"]`).click();
  await form.locator('[name="payment_method_key"]').selectOption('cash');
  await form.locator('[name="account"]').selectOption('miscellaneous');
  await form.locator('[name="payer_name"]').fill('Toko Gas');
  await form.locator('[name="memo"]').fill(memo);
  await form.getByRole('button', { name: 'Confirm' }).click();
  await register.getByText('Expense recorded.').waitFor();
  counter.drawer -= 25_000;
}

/** As "Synchronize" does, wherever it stands. */
const synchronize = (register: Frame): Promise<void> =>
  register.evaluate(() => globalThis.operations.offline.syncSavedWorkNow(document.createElement('button')));

async function sendAll(register: Frame): Promise<void> {
  const left = () => register.evaluate(() => globalThis.operations.offline.offlinePendingCount());
  const end = performance.now() + PATIENCE;
  // Goes on until nothing waits or the patience is used up. The check after it then fails with the
  // number of changes left, instead of looping without end.
  while ((await left()) && performance.now() < end) await synchronize(register);
  assert.equal(await left(), 0);
}
