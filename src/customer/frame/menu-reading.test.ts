/*
 * Plays a service that answers on command, to prove which replies reach the page and which are
 * dropped. A test starts a read, which adds an entry to `reads`, then settles that entry by hand
 * and looks at the page, `state` or the note above the dishes. An index in `reads` is thus the
 * order of asking, not of answering. The counters and the retry timer inside `menu-reading` live
 * on from test to test.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import type { PublicMenuReply } from '../../shared/records';
import { chooseCategory } from '../catalog/category-chips';
import { closeModal } from './menu-dialog';
import { init, isMenuOld, menuRequestUrl, refreshMenu, refreshMenuSession, tryAgainNow } from './menu-reading';
import { state } from './menu-state';
import { item, menuPage, smallMenu } from './small-menu.fixture';
import { visit } from './visit';

describe('reading the menu', () => {
  usePage(menuPage);
  let reads: { url: string; answer(reply: PublicMenuReply): void; deny(message: string): void; fail(): void }[] = [];
  const note = () => document.getElementById('customer-catalog-refresh')?.textContent;
  const names = () => [...document.querySelectorAll('.dish h3')].map(name => name.textContent);
  const menuOf = (name: string, price = 10_000) =>
    smallMenu({ combos: [], items: [item(1, name, { sell_price: price, display_price: price })] });

  beforeEach((t: unknown) => {
    reads = [];
    const fetch = (url: string) =>
      new Promise((answer, refuse) => {
        reads.push({
          url,
          answer: reply => answer(Response.json(reply)),
          deny: message => answer(Response.json({ error: { message } }, { status: 403 })),
          // A plain Error on purpose: `request` repeats a GET after a TypeError, and that second
          // fetch would shift the indexes in `reads`.
          fail: () => refuse(new Error('Failed to fetch')),
        });
      });
    (t as TestContext).mock.method(globalThis, 'fetch', fetch as typeof globalThis.fetch);
    localStorage.clear();
    Object.assign(state, {
      data: null,
      catalogStale: false,
      member: null,
      cart: [],
      customerTab: 'order',
      hasBegun: false,
    });
    Object.assign(visit, { storePublicId: 'shop', tableCode: null, guestQrToken: null });
  });

  test('names the table or the guest’s own code', () => {
    assert.equal(menuRequestUrl(), '/api/public/store/shop/menu?table=&lang=en');
    Object.assign(visit, { storePublicId: 'a/b', tableCode: 'A 1', guestQrToken: 'x' });
    // An empty table stays in the query, whereas `guest` is left out without a token. The path
    // writes the slash as %2F, the query a space as a plus.
    assert.equal(menuRequestUrl(), '/api/public/store/a%2Fb/menu?table=A+1&lang=en&guest=x');
  });

  test('a late reply doesn’t put an older menu back, nor one of another table', async () => {
    // The second read is answered first and applied. `isMenuOld` stays true, as the first is still
    // under way; when that one comes in, its lower number has it dropped.
    const [first, second] = [init(), refreshMenuSession()];
    reads[1]!.answer(menuOf('New'));
    await second;
    assert.ok(isMenuOld(), 'another one is on its way');
    reads[0]!.answer(menuOf('Old'));
    await first;
    assert.deepEqual([state.data!.items[0]!.name, isMenuOld()], ['New', false]);

    // The guest's key is taken as a read begins. The table changes while this one is out, so its
    // reply is thrown away and a fourth request goes out for B2.
    const moved = refreshMenuSession();
    visit.tableCode = 'B2';
    reads[2]!.answer(menuOf('Takeaway'));
    await until(() => reads.length === 4);
    reads[3]!.answer(menuOf('At the table'));
    await moved;
    assert.deepEqual(names(), ['At the table']);
  });

  test('a guest’s orders are followed, though another reading of the menu was faster', async t => {
    let followed = 0;
    const orders = { mount: async () => ++followed };
    Object.assign(globalThis, { NalvoCustomerOrders: orders });
    (t as TestContext).after(() => Object.assign(globalThis, { NalvoCustomerOrders: undefined }));
    // `refreshMenu` rather than `refreshMenuSession`, which would call `reconnect` on the stub,
    // and that has only `mount`. `init` gets no reply to apply here, yet must still mount the
    // orders.
    const [first, second] = [init(), refreshMenu()];
    reads[1]!.answer(menuOf('New'));
    await second;
    reads[0]!.answer(menuOf('Old'));
    await first;
    assert.equal(followed, 1);
  });

  test('a course comes with its first dish and goes with its last, beside the one that the guest looks at', async () => {
    // Skips the first two buttons, which stand for no category of the reply.
    const chips = () =>
      [...document.querySelectorAll('#guest-categories button')].map(chip => chip.textContent).slice(2);
    const [drinks, sets] = [1, 3].map(id => ({ id, name: id === 1 ? 'Drinks' : 'Sets', parent_category_id: null }));
    const read = async (...categories: unknown[]) => {
      const reading = refreshMenuSession();
      reads.pop()!.answer(smallMenu({ categories } as Partial<PublicMenuReply>));
      await reading;
      return [chips(), state.category];
    };
    assert.deepEqual(await read(drinks), [['Drinks'], 'all']);
    // Category 1 stays chosen while Sets joins it. The last reply no longer has it, so the choice
    // falls back to "all".
    chooseCategory('1');
    assert.deepEqual(await read(drinks, sets), [['Drinks', 'Sets'], '1']);
    assert.deepEqual(await read(sets), [['Sets'], 'all']);
  });

  test('asks who orders, but interrupts nobody who has begun on a slow line', async () => {
    for (const [hasBegun, customerTab] of [[false, 'order'] as const, [true, 'info'] as const]) {
      // Both rounds need a page with nothing saved: over a saved menu `init` would not call
      // `showCustomerTab` once the reply is there.
      Object.assign(state, { data: null });
      localStorage.clear();
      const read = init();
      // Set after the request has gone out and before its reply, as if the guest had pressed
      // something meanwhile.
      Object.assign(state, { hasBegun, customerTab });
      reads.pop()!.answer(menuOf('Tea'));
      await read;
      assert.deepEqual([!!document.querySelector('#guest-modal [role]'), state.customerTab], [!hasBegun, customerTab]);
      closeModal();
    }
  });

  test('without a service the menu seen last stands, and the cart follows the new prices', async () => {
    const first = init();
    reads[0]!.answer(menuOf('Tea'));
    await first;
    Object.assign(state, { data: null });
    // The saved copy is drawn before `init` first waits, so dish and note can be checked while
    // this read is unanswered.
    const second = init();
    assert.deepEqual(names(), ['Tea']);
    assert.equal(note(), 'Saved menu · Checking for updates…');
    reads[1]!.fail();
    await second;
    assert.equal(note(), 'Saved menu · Reconnecting in the background');
    const third = init();
    reads[2]!.deny('This outlet has closed.');
    await third;
    assert.equal(note(), 'This outlet has closed.');

    state.cart = [{ item_id: 1, name: 'Tea', option_id: null, optionName: '', variant_ids: [], variant_id: null }].map(
      line => ({ ...line, variantName: '', quantity: 2, minimum: 1, unitPrice: 10_000, toppings: [] }),
    );
    // `init` leaves the tab alone when it began with a saved menu, so this one must outlast the
    // reply.
    state.customerTab = 'info';
    tryAgainNow();
    reads[3]!.answer(menuOf('Tea', 12_000));
    // `tryAgainNow` hands back no promise, so the test watches the state instead.
    await until(() => !state.catalogStale);
    assert.equal(state.cart[0]!.unitPrice, 12_000);
    assert.equal(state.customerTab, 'info');
    assert.equal(note(), undefined);
    tryAgainNow();
    assert.equal(reads.length, 4, 'a fresh menu is left alone');
  });

  test('a read whose line is cut, or whose answer ends in the middle, is repeated once', async t => {
    // Two replies for each of the two reads: a rejected fetch, then Tea; a success with half its
    // JSON, which `request` also treats as a cut line, then Coffee.
    const replies = [
      () => Promise.reject(new TypeError('Failed to fetch')),
      async () => Response.json(menuOf('Tea')),
      async () => new Response('{"items": [{"na'),
      async () => Response.json(menuOf('Coffee')),
    ];
    t.mock.method(globalThis, 'fetch', () => replies.shift()!());
    await refreshMenuSession();
    assert.deepEqual(names(), ['Tea']);
    await refreshMenuSession();
    assert.deepEqual([names(), replies.length], [['Coffee'], 0]);
  });

  test('says so when the guest’s table or code is not known any more, or takes no orders', async () => {
    // The places build on each other, as `visit` keeps what a row doesn't name: the third still
    // has the code a3, and the fourth must set it to null before the guest's token counts.
    const places: [place: Partial<typeof visit>, reply: Partial<PublicMenuReply>, note: RegExp | undefined][] = [
      [{ tableCode: 'old' }, {}, /does not know this table/],
      [{ tableCode: 'a3' }, { table: { name: 'A3', code: 'a3' } }, undefined],
      [{}, { table: { name: 'A3', code: 'a3' }, ordering_rules: { dine_in_enabled: false } }, /no orders by phone/],
      [{ tableCode: null, guestQrToken: 'g' }, {}, /QR code is no longer valid/],
      [{ guestQrToken: 'g' }, { guest_qr_session: { expires_time: null } }, undefined],
      [{ guestQrToken: null }, {}, undefined],
    ];
    for (const [place, reply, expected] of places) {
      Object.assign(visit, place);
      const read = refreshMenuSession();
      reads.pop()!.answer(smallMenu({ table: null, ...reply }));
      await read;
      if (expected) assert.match(note()!, expected);
      else assert.equal(note(), undefined);
    }
  });

  test('with nothing saved, the page says what went wrong', async () => {
    const read = init();
    reads[0]!.fail();
    await read;
    assert.match(
      document.getElementById('guest-products')!.textContent!,
      /Menu unavailable\s*The outlet cannot be reached/,
    );
    // No saved menu is shown, so it is `isCutOff` that lets this call through. A refusal carries a
    // status and would leave that false.
    tryAgainNow();
    reads[1]!.answer(menuOf('Tea'));
    await until(() => !!state.data);
  });
});
