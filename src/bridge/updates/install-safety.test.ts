/*
 * Checks which conditions hold an update back, and how far. Each entry in CASES brings about one
 * condition on a register that is otherwise left alone, and a loop makes a test of it that expects
 * exactly that reason and the matching answers from the three checks in install-safety. The groups
 * go from strict to mild: interrupted fails all three checks, endangered still allows preparing,
 * and noticed rules out only the idle check. Separate tests cover refused work, the PIN dialog and
 * the sign-in screen.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { usePage } from '../../../tools/testing/page-globals';
import { $ } from '../../shell/dom';
import { page, state } from '../../shell/state';
import { nativeAppUpdate } from './app-update-state';
import { forgetRegister, leaveRegisterAlone, REGISTER_PAGE } from './idle-register.fixture';
import { nativeAppUpdateCanPrepare, nativeAppUpdateIdle, nativeAppUpdateSaleSafe } from './install-safety';
import { nativeAppUpdateAuthReady } from './register-idleness';
import { SELF_UPDATE_WAITS_FOR, waitReasons } from './wait-reasons';

describe('an update', () => {
  usePage(REGISTER_PAGE);
  beforeEach(() => {
    connectAllBut({});
    leaveRegisterAlone();
  });
  after(() => {
    globalThis.NalvoPrint = undefined;
    forgetRegister();
  });

  const show = (markup: string) => {
    $('#extras')!.innerHTML = markup;
  };
  // Returns a function instead of changing the state at once, because CASES is built while tests
  // are being registered, before beforeEach resets the register.
  const inOffline = (change: Partial<typeof state.offlineMode>) => () => Object.assign(state.offlineMode, change);
  const inState = (change: Partial<typeof state>) => () => Object.assign(state, change);

  /** For what an installation waits even when somebody asks for it, what also keeps it from being safe, and the rest. */
  const CASES: Record<string, Record<string, () => unknown>> = {
    interrupted: {
      'an order is being placed': inState({ submittingOrder: true }),
      'checkout is opening': inState({ checkoutOpening: true }),
      'a change is on its way to the service': inState({ posPendingWrites: 1 }),
      'a customer order is being printed': () => page.qrPrintPending.add('1:5'),
      'something is being printed': () => {
        globalThis.NalvoPrint = { list: () => [{ status: 'sent' }, { status: 'pending' }] } as never;
      },
      'the ticket has products': inState({ cart: [{}] as never }),
      'a placed bill is being added to': inState({ editingOrderId: 4 }),
      'a table bill is open': inState({ cashierTableOrder: {} as never }),
      'a table bill is being changed': inState({ cashierTableEdit: {} as never }),
      'an order is open': inState({ order: { status: 'open' } as never }),
      'a product is being chosen': () => show('<section id="cashier-product-editor"></section>'),
      'a dialog is open': () => $('#modal-root')!.append('Dialog', document.createElement('p')),
      'Android permissions are being asked for': () => show('<dialog id="pos-bridge-modal-root"></dialog>'),
      'the register is locked': () => show('<div id="pos-lock-screen"></div>'),
      'the page is being refreshed': inState({ posRefreshing: true }),
    },
    endangered: {
      'saved work is being sent': inOffline({ syncing: true }),
      'saved work is not sent yet': inOffline({ status: { pendingOrders: '1' } }),
      'the main register has saved work': inOffline({ status: { lanPending: true } }),
      'saved work cannot be read': inOffline({ status: { storageError: 'full' } }),
    },
    noticed: {
      'this screen is in use': inState({ posView: 'orders' }),
      'somebody used the register a moment ago': () => {
        // One second short of the two minutes after which the register counts as left alone.
        nativeAppUpdate.lastInteraction = Date.now() - 119_000;
      },
    },
  };

  test('finds a register that is left alone ready for everything', () => {
    // A completed order may stay on display; the same field with the status "open" holds an update
    // back.
    state.order = { status: 'completed' } as never;
    assert.deepEqual(waitReasons(SELF_UPDATE_WAITS_FOR), []);
    assert.ok(nativeAppUpdateCanPrepare() && nativeAppUpdateSaleSafe() && nativeAppUpdateIdle());
  });

  test('doesn’t wait for what the service has refused', () => {
    // Refused work is counted among the pending operations: 2 pending less 1 order and 1 mutation
    // leaves 0 to send, while 3 pending leaves 1.
    state.offlineMode.status = { pendingOperations: 2, failedOrders: 1, failedMutations: 1 };
    assert.deepEqual(waitReasons(SELF_UPDATE_WAITS_FOR), []);
    state.offlineMode.status.pendingOperations = 3;
    assert.deepEqual(waitReasons(SELF_UPDATE_WAITS_FOR), ['saved work is not sent yet']);
  });

  for (const [kind, reasons] of Object.entries(CASES))
    for (const [reason, happen] of Object.entries(reasons))
      test(`waits while ${reason}`, () => {
        // leaveRegisterAlone doesn't reset the print list, so the printing case would otherwise
        // add its reason to the cases after it.
        globalThis.NalvoPrint = undefined;
        happen();
        assert.deepEqual(waitReasons(SELF_UPDATE_WAITS_FOR), [reason]);
        const answers = [nativeAppUpdateCanPrepare(), nativeAppUpdateSaleSafe(), nativeAppUpdateIdle()];
        // An open bill gives [false, false, false], unsent work [true, false, false], and a recent
        // touch [true, true, false].
        assert.deepEqual(answers, [kind !== 'interrupted', kind === 'noticed', false]);
      });

  test('waits for an admin’s PIN, whose question lies above all dialogs', () => {
    // This lies outside #modal-root, so it has to be found by its own markup.
    show('<dialog class="admin-pin"></dialog>');
    assert.deepEqual(waitReasons(SELF_UPDATE_WAITS_FOR), ['a dialog is open']);
  });

  test('may come on the sign-in screen unless somebody is signing in', () => {
    state.boot = null;
    const screen = $('#auth-screen')!;
    const idle = (fields: string) => {
      // The second form is hidden, so its old value mustn't count as somebody signing in.
      screen.innerHTML = `<form>${fields}</form><form class="hidden"><input value="Old"></form>`;
      screen.classList.remove('hidden');
      return nativeAppUpdateAuthReady();
    };
    // An unticked checkbox, a hidden field with a value and an empty text field leave the screen
    // ready; a half-typed address doesn't.
    assert.deepEqual(
      ['<input type="checkbox"><input type="hidden" value="1"><input>', '<input value="sari@">'].map(idle),
      [true, false],
    );
    idle('<input id="email">');
    // The field is still empty, but having the focus is enough to make the update wait.
    $('#email')!.focus();
    assert.equal(nativeAppUpdateAuthReady(), false);
    screen.classList.add('hidden');
    assert.equal(nativeAppUpdateAuthReady(), false);
  });
});
