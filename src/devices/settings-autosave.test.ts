/*
 * Drives `saveCashierSettings` against a mocked `fetch` that keeps one outlet's profile in memory,
 * so each test can check both what was stored and what the register shows. A save first changes
 * the profile in `state`, then waits its turn, reads the newest profile with a GET and sends the
 * merged result with a PUT. The tests put outcomes into `service.next` to hold back, lose or
 * refuse those PUTs, and then compare `service.stored`, the status text and the toasts. Page,
 * session and profile are shared module state, so they are set afresh before each test.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../tools/testing/doubles';
import { MAIN_PAGE, refused, toasts } from '../../tools/testing/main-page';
import { usePage } from '../../tools/testing/page-globals';
import { sessionOf } from '../../tools/testing/session';
import { deepCopy } from '../shared/deep-copy';
import { draw, html } from '../shared/page/html';
import type { CashierProfile, PrintPlan } from '../shared/records';
import { $ } from '../shell/dom';
import { page, state } from '../shell/state';
import { keepCashierProfile } from './cashier-profile';
import { saveCashierSettings } from './settings-autosave';

const plan = (id: string): PrintPlan => ({ id, name: id, type: 'lan' });

/**
 * Builds a new object on each call, because the service and the register must each own a copy.
 * With a shared one, a change made on the register would show up in `stored` without any request.
 */
const profile = (): CashierProfile => ({
  store_id: 7,
  behavior: { quick_modes: {}, auto_lock: false },
  printers: { devices: [], lobby: [plan('front')], kitchen: [], label: [] },
  print_rules: {},
});

/** A service that other registers write to as well; what it answers can be held back. */
function serve(t: TestContext) {
  // `puts` records a body as soon as it arrives, so it also counts those that are refused or lost
  // later; `stored` changes only when a PUT gets through.
  const service = {
    stored: profile(),
    puts: [] as CashierProfile[],
    /** What the next PUTs come to, before they are stored. */
    next: [] as (() => unknown)[],
  };
  t.mock.method(globalThis, 'fetch', async (_url: string, { method = 'GET', body, signal }: RequestInit = {}) => {
    if (method !== 'GET') {
      const sent = JSON.parse(String(body)) as CashierProfile;
      service.puts.push(sent);
      // Rejects the way a real `fetch` does when its signal aborts. Without it, an answer that is
      // held back would also hold back the caller's time limit.
      const givenUp = new Promise((_, fail) => {
        signal?.addEventListener('abort', () => fail(new DOMException('Aborted', 'AbortError')));
      });
      // Each PUT uses up one entry of `next`, while GETs leave the list alone. An entry may throw,
      // wait or give a `Response`; with none left the outcome is undefined and the PUT is stored.
      const outcome = await Promise.race([service.next.shift()?.(), givenUp]);
      if (outcome instanceof Response) return outcome;
      // The copy is shallow: a sent `behavior` or `printers` replaces the stored one whole. A save
      // built on an old read would therefore wipe out what others had added, which is what these
      // tests look for.
      Object.assign(service.stored, sent);
    }
    return Response.json({ data: service.stored });
  });
  return service;
}

const quickMode = (name: 'sold_out' | 'reservations' | 'seasonal', on = true) =>
  saveCashierSettings({
    notify: false,
    // Runs more than once: on the profile in `state` straight away, and again on the newest one
    // read from the service. Spreading the modes already there means that each call sets its own
    // name and keeps the rest.
    change: ({ behavior }) => {
      behavior.quick_modes = { ...behavior.quick_modes, [name]: on };
    },
  });

const status = () => $('[data-cashier-save-status]')!.textContent;

describe("saving the outlet's register settings", () => {
  const person = 1;
  usePage(`${MAIN_PAGE}<main id="main-content"></main>`);
  beforeEach(() => {
    connectAllBut({ devices: { renderCashierSettings: async () => undefined } });
    // The page is set up once for the whole suite, so toasts of an earlier test would otherwise be
    // counted in the next.
    draw($('#toast-stack')!, html``);
    draw($('#main-content')!, html`<span data-cashier-save-status></span>`);
    state.boot = sessionOf({
      user: { id: person },
      permissions: { settings: { update: true }, pos: { read: true } },
    });
    // A refused change is redrawn only on route `pos` with view `settings`; the last test counts
    // those redraws and depends on both values.
    Object.assign(state, { storeId: 7, route: 'pos', posView: 'settings', cache: {}, posData: null });
    page.posSettingsApproval = null;
    keepCashierProfile(profile());
  });

  test('three quick choices are all stored, one after the other, while the first answer is held back', async t => {
    const service = serve(t as TestContext);
    // Gets its real function only when the first PUT reaches the service. Called before that it
    // would do nothing, and the save would stay held back.
    let answer = () => {};
    service.next = [() => new Promise<void>(resolve => (answer = resolve))];
    const saves = [quickMode('sold_out'), quickMode('reservations'), quickMode('seasonal')];
    // The PUT comes after a queued start and a GET, so it takes several turns of the event loop.
    // Waiting on a timer lets those finish, where a fixed number of awaits would tie the test to
    // their count.
    while (!service.puts.length) await new Promise(done => setTimeout(done));
    assert.equal(service.puts.length, 1);
    assert.equal(status(), 'Saving…');
    // A read on its way takes nothing back either.
    keepCashierProfile(profile());
    const all = { sold_out: true, reservations: true, seasonal: true };
    assert.deepEqual(state.cashierProfile!.behavior.quick_modes, all);
    answer();
    assert.deepEqual(await Promise.all(saves), [true, true, true]);
    assert.deepEqual(service.stored.behavior.quick_modes, all);
    assert.deepEqual(state.cashierProfile!.behavior.quick_modes, all);
    assert.equal(status(), '✓ Saved automatically');
  });

  test('what other registers and dialogs have stored stays', async t => {
    const service = serve(t as TestContext);
    // Both values are put straight into the service, so the profile in `state` knows nothing of
    // them. They survive only if each save starts from a fresh GET.
    service.stored.printers.kitchen.push(plan('grill'));
    service.stored.behavior.quick_order = true;
    const lock = saveCashierSettings({ change: ({ behavior }) => Object.assign(behavior, { auto_lock: true }) });
    // The push runs on the printers just read, which already hold `grill`, so the kitchen ends as
    // `grill`, `bar`. Applied to the register's own copy it would have sent `bar` alone.
    const dialog = saveCashierSettings({ updatePrinters: ({ kitchen }) => kitchen.push(plan('bar')) });
    await Promise.all([lock, dialog]);
    assert.deepEqual(
      service.stored.printers.kitchen.map(({ id }) => id),
      ['grill', 'bar'],
    );
    assert.deepEqual(service.stored.behavior, { quick_modes: {}, auto_lock: true, quick_order: true });
    // Both saves announce themselves, yet the stack is expected to show the text once.
    assert.deepEqual(toasts(), ['Settings saved.']);
  });

  test('what was lost once goes out again by itself, and over what others have stored meanwhile', async t => {
    const service = serve(t as TestContext);
    // Another register stores `quick_order` in the very moment the PUT is lost. The second attempt
    // must read the profile again, as resending the first body would drop that value.
    const lose = () => {
      service.stored.behavior.quick_order = true;
      throw new TypeError('Failed to fetch');
    };
    service.next = [lose];
    assert.equal(await quickMode('sold_out'), true);
    assert.deepEqual(service.stored.behavior, { quick_modes: { sold_out: true }, auto_lock: false, quick_order: true });
    assert.equal(status(), '✓ Saved automatically');
  });

  test('what never arrived goes with the next save; what was refused does not', async t => {
    const service = serve(t as TestContext);
    const errors: string[] = [];
    const rule = (name: string, value: unknown) =>
      saveCashierSettings({
        change: ({ print_rules }) => Object.assign(print_rules, { [name]: value }),
        onError: message => errors.push(message),
      });
    const away = () => refused(503, 'AWAY', 'Away.');
    // Four PUTs in order: the first save uses both 503s, its own try and the repeat; the second
    // save gets through; the value 900 meets the 422 and is not repeated. The save after that
    // finds the list empty and is stored.
    service.next = [away, away, () => undefined, () => refused(422, 'BAD', 'Bad value.')];
    // Both begin before either is sent, so the second save's list of due changes holds both rules.
    // That is how `auto_void_bill` is stored although its own save comes to false.
    const [first, second] = [rule('auto_void_bill', true), rule('paper_footer_mm', 30)];
    assert.deepEqual([await first, await second], [false, true]);
    assert.equal(status(), '✓ Saved automatically');
    assert.equal(await rule('paper_footer_mm', 900), false);
    assert.equal(status(), 'Save failed · try again');
    assert.equal(await rule('ticket_print_preview', true), true);
    // The footer stays at 30: the refused 900 was forgotten, so the last save did not carry it
    // along.
    const stored = { auto_void_bill: true, paper_footer_mm: 30, ticket_print_preview: true };
    assert.deepEqual(service.stored.print_rules, stored);
    assert.deepEqual(errors, ['Away.', 'Bad value.']);
  });

  test("a save reaches its own outlet, and leaves the next one's settings alone", async t => {
    const service = serve(t as TestContext);
    const save = quickMode('sold_out');
    const other = { ...profile(), store_id: 8 };
    // The copy keeps `other` apart from the state. Were they one object, a stray write would
    // change both sides and the comparison below would still hold.
    Object.assign(state, { storeId: 8, cache: {}, cashierProfile: deepCopy(other) });
    draw($('#main-content')!, html`<span data-cashier-save-status>untouched</span>`);
    assert.equal(await save, true);
    assert.equal(service.puts[0]!.store_id, 7);
    assert.deepEqual(state.cashierProfile, other);
    assert.equal(status(), 'untouched');
  });

  test("an admin's leave that ends while a save waits takes the change back, and says why", async t => {
    const service = serve(t as TestContext);
    const drawn: boolean[] = [];
    connectAllBut({ devices: { renderCashierSettings: async (force = false) => void drawn.push(force) } });
    state.boot = sessionOf({ user: { id: person, role: 'staff' } });
    const footer = () =>
      saveCashierSettings({ change: row => Object.assign(row.print_rules, { paper_footer_mm: 20 }) });
    const refusal = 'View settings · Admin PIN required to make changes';
    assert.equal(await footer(), false);
    // The approval is there when the save begins and gone before its queued part runs, so the
    // change has already been laid over the profile when it fails.
    page.posSettingsApproval = { token: 'T', store_id: 7, user_id: person, expires_time: Date.now() + 60_000 } as never;
    const save = footer();
    page.posSettingsApproval = null;
    assert.equal(await save, false);
    // No PUT went out. The first attempt redraws without force, since its change was never taken;
    // the second forces it, because a change already shown has to be taken back.
    assert.deepEqual([service.puts, toasts(), drawn], [[], [refusal], [false, true]]);
    // A change still waiting would be laid over this fresh profile again, so an undefined footer
    // proves that it was forgotten.
    keepCashierProfile(profile());
    assert.equal(state.cashierProfile!.print_rules.paper_footer_mm, undefined);
  });
});
