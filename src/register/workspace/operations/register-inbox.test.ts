/*
 * Runs the inbox against a fake service that records the addresses asked for and answers every
 * read with the same two notices, one pending and one acknowledged. `open` paints the page anew
 * and mounts the inbox, while the chosen kind and the history switch live on in the module between
 * calls. The tests probe just that, so their order and the user id matter.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { connectMainPage } from './operations-context';
import { acknowledgeInboxNotice, mountInbox, refreshInbox, toggleInboxHistory } from './register-inbox';

const ORDERS = '<div data-cashier-qr-view><b data-qr-count>3</b></div>';

describe("the register's messages", () => {
  usePage('<main></main>');
  const asked: string[] = [];
  const state = {
    storeId: 7,
    boot: { user: { id: 3 } },
    route: 'pos',
    posView: 'sale',
    offlineMode: { active: false },
  };
  const counted: unknown[] = [];
  let rights: string[] = [];

  const api = async (address: string) => {
    asked.push(address.replace('/api/pos-inbox', ''));
    // The tag in the message shows whether guests' text is escaped: no `i` element may come of it.
    const call = { id: 1, status: 'pending', table_name: 'A1', message: '<i>Sendok', create_time: 5 };
    return { data: [call, { ...call, id: 2, status: 'acknowledged', acknowledged_time: 6 }] };
  };
  const open = async (orders = ORDERS) => {
    // A new page element each time, so mountInbox finds no earlier section and starts over.
    document.querySelector('main')!.innerHTML =
      `<div class="cashier-message-page">${orders}<details data-pos-message-alerts></details></div>`;
    mountInbox({});
    await settled();
  };
  const settled = () => new Promise(turn => setTimeout(turn, 5));
  const chosen = () => document.querySelector<HTMLElement>('[data-kind].active')!.dataset['kind'];
  const rows = () =>
    [...document.querySelectorAll('.inbox-list li > :last-child')].map(({ textContent }) => textContent);

  beforeEach(() => {
    asked.length = 0;
    rights = ['payments', 'orders update'];
    const showGuestCalls = (kind: string, calls: unknown[]) => counted.push([kind, calls.length]);
    // Fixed numbers, whatever was counted: 2 for waiter calls shows a badge, 0 for payments hides
    // it.
    const waitingCalls = (kind: string) => (kind === 'waiter_call' ? 2 : 0);
    // A right must match in full: `orders update` does not grant plain `orders`, which
    // refreshInbox asks for.
    const can = (resource: string, action = '') => rights.includes([resource, action].filter(Boolean).join(' '));
    connectMainPage({
      state,
      api,
      sendChange: api,
      can,
      tr: String,
      dateTime: String,
      toast() {},
      showGuestCalls,
      waitingCalls,
    } as never);
  });

  test('begin with the orders, whose number stands in their tab, and remember another choice', async () => {
    await open();
    assert.equal(chosen(), 'qr_order');
    assert.ok(document.querySelector('[data-kind="qr_order"] [data-qr-count]'));
    assert.deepEqual(asked, []);
    await open('');
    assert.equal(chosen(), 'waiter_call');
    assert.deepEqual(asked, ['?store_id=7&kind=waiter_call&status=pending']);
    assert.equal(document.querySelector('.inbox-list i'), null);
    await open();
    assert.equal(chosen(), 'waiter_call');
  });

  test('are counted in every view, with one read of each kind', async () => {
    rights.push('orders');
    // On the messages page the list is already reading the waiter calls, so their count comes from
    // that reply and two reads remain, not three.
    for (const view of ['sale', 'messages']) {
      state.posView = view;
      await open('');
      asked.length = counted.length = 0;
      refreshInbox();
      await settled();
      assert.deepEqual(asked, [
        '?store_id=7&kind=waiter_call&status=pending',
        '?store_id=7&kind=payment_notice&status=pending',
      ]);
      assert.deepEqual(counted, [
        ['waiter_call', 2],
        ['payment_notice', 2],
      ]);
    }
    const shown = [...document.querySelectorAll<HTMLElement>('[data-calls]')].map(
      count => !count.hidden && count.textContent,
    );
    assert.deepEqual(shown, ['2', false]);
    state.offlineMode.active = true;
    refreshInbox();
    // Addresses are recorded at the moment of the call, so the unchanged 2 shows without waiting
    // that nothing was asked offline.
    assert.equal(asked.length, 2);
    state.offlineMode.active = false;
  });

  test('show the history until another person comes, and offer an answer to those who may give it', async () => {
    await open('');
    assert.deepEqual(rows(), ['Acknowledge', 'Acknowledged']);
    toggleInboxHistory();
    await settled();
    assert.match(asked.at(-1)!, /status=all/);
    await acknowledgeInboxNotice(document.querySelector('[data-notice-id="1"]')!);
    // sendChange is the same fake, so the answer is recorded too, followed by a new read that
    // keeps the history.
    assert.deepEqual(asked.slice(-2), ['/1/acknowledge', '?store_id=7&kind=waiter_call&status=all']);
    // Another person resets kind and history; without rights the button gives way to a badge and
    // the payments tab is gone.
    state.boot.user.id = 4;
    rights = [];
    await open('');
    assert.match(asked.at(-1)!, /status=pending/);
    assert.deepEqual(rows(), ['Pending', 'Acknowledged']);
    assert.equal(document.querySelector('[data-kind="payment_notice"]'), null);
  });
});
