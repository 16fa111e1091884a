import assert from 'node:assert/strict';
import { after, beforeEach, describe, mock, test } from 'node:test';
import { drawMainPage, MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { $, $$ } from '../../shell/dom';
import { epochFromStoreDateTime, storeDateTimeInput } from '../../shell/texts/store-time';
import type { LibraryPage } from './library-state';
import { mount } from './order-library';

/**
 * Noon on 27 December in Jakarta, which is seven hours ahead of UTC.
 */
const NOW = Date.UTC(2026, 11, 27, 5);
/**
 * Each text checks something: "kiosk" has no label and must show as it is, "cashier" has one, and
 * "<b>" must come out as text and not as an element.
 */
const order = (id: number) => ({
  id,
  order_number: `SO-${id}`,
  channel: 'kiosk',
  source: 'cashier',
  table_names: '<b>',
});

describe('the order library', () => {
  usePage(MAIN_PAGE);
  let asked: { url: string; body: unknown }[];
  let answer: (url: string) => unknown;
  let said: string[];
  let user = 0;

  beforeEach(() => {
    connectSubsystems();
    drawMainPage();
    [asked, said] = [[], []];
    // Views are kept per user and outlet for as long as the module lives, so a new user gives each
    // test a fresh view.
    user++;
    answer = () => ({ data: [order(1), order(2)], meta: { page: 1, page_count: 1, total: 2 } });
    mock.method(Date, 'now', () => NOW);
  });
  after(() => mock.restoreAll());

  const page = (more: Partial<LibraryPage> = {}): LibraryPage => ({
    host: $('#main-content')!,
    storeId: 7,
    userId: user,
    canDelete: true,
    timezone: 'Asia/Jakarta',
    modal,
    closeModal,
    tr: String,
    toast: (text: string) => void said.push(text),
    dateInput: time => storeDateTimeInput(time, 'Asia/Jakarta'),
    dateEpoch: epochFromStoreDateTime,
    api: (async (url: string, { body }: { body?: string } = {}) => {
      // A GET has no body and is recorded with undefined, while a POST is recorded as the parsed
      // object.
      asked.push({ url, body: body && JSON.parse(body) });
      return answer(url);
    }) as LibraryPage['api'],
    isCurrent: () => true,
    ...more,
  });
  const query = () => new URLSearchParams(asked.at(-1)!.url.split('?')[1]);
  const tick = (box: HTMLInputElement) => {
    // Setting checked from code fires no event, so the change is sent by hand. It has to bubble to
    // reach listeners further up.
    box.checked = !box.checked;
    box.dispatchEvent(new Event('change', { bubbles: true }));
  };

  test('it opens on the last ninety days, and shows names as they are', async () => {
    await mount(page());
    // Ninety days before 27 December is 28 September. Its midnight in Jakarta is 17:00 UTC on the
    // 27th, and month 8 is September.
    assert.equal(Number(query().get('start')), Date.UTC(2026, 8, 27, 17));
    assert.equal(Number(query().get('end')), NOW + 60_000);
    assert.equal($('[data-library="range"]')!.textContent, '28-09 00:00~27-12 12:01');
    assert.match($('[data-row="1"]')!.textContent, /kiosk\s*Kuvo POS\s*<b>/);
  });

  test('ticked orders go to the recycle bin, and a slow list of before comes too late', async () => {
    await mount(page());
    const move = $<HTMLButtonElement>('[data-library="move"]')!;
    const all = $<HTMLInputElement>('[data-tick-all]')!;
    assert.ok(move.disabled);
    tick($$<HTMLInputElement>('[data-tick]')[0]!);
    assert.ok(!move.disabled && all.indeterminate);
    move.click();
    $('#dialog-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    await until(() => said.length);
    assert.deepEqual(asked[1]!.body, { store_id: 7, order_ids: [1], action: 'archive' });
    assert.deepEqual(said, ['Orders moved to Recycle Bin.']);

    let reply = (_data: unknown) => {};
    const { meta } = answer('') as { meta: object };
    answer = () => new Promise(done => (reply = done));
    const slow = mount(page());
    // mount runs up to its request before it returns, so reply already belongs to the slow load
    // here. The second mount then outdates that load, and order 4 must not replace order 3.
    const late = reply;
    answer = () => ({ data: [order(3)], meta });
    await mount(page());
    late({ data: [order(4)], meta });
    await slow;
    assert.ok($('[data-row="3"]'));
  });

  test('a range must end after it began, and stays once it is applied', async () => {
    await mount(page());
    $('[data-library="range"]')!.click();
    const form = $<HTMLFormElement>('#dialog-form')!;
    const apply = (start: string, end: string) => {
      for (const [name, value] of Object.entries({ start, end }))
        $<HTMLInputElement>(`[name="${name}"]`)!.value = value;
      form.dispatchEvent(new Event('submit', { cancelable: true }));
    };
    apply('2026-12-01T00:00', '2026-12-01T00:00');
    assert.ok(form.isConnected);
    assert.match(form.textContent, /End must be later than start\./);
    apply('2026-12-01T00:00', '2026-12-02T00:00');
    // Applying a range sends nothing itself: the second request is the reload that follows it.
    await until(() => asked.length === 2);
    await mount(page());
    // Midnight on 2 December in Jakarta, not the clock's 27 December: the applied end has outlived
    // a new mount.
    assert.equal(Number(query().get('end')), Date.UTC(2026, 11, 1, 17));
  });

  test('without the right to delete, nothing can be ticked', async () => {
    await mount(page({ canDelete: false }));
    assert.ok($$<HTMLInputElement>('.tick-box').every(box => box.disabled));
  });
});
