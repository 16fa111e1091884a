/*
 * Runs the viewer on the body of the debug page, with `fetch` replaced so that the tests decide
 * when each reply arrives. The replacement puts every request into `waiting`; `asked` takes one
 * out by its path and hands back the function that answers it. Both tests share one page, and the
 * second needs the viewer that the first has started.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { debugPageMarkup } from '../../../sandbox/console/debug-page';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { startViewer } from './database-viewer';

describe('the database viewer, while replies take their time', () => {
  usePage(/<body[^>]*>([\s\S]*)<\/body>/.exec(debugPageMarkup())![1]!);
  const realFetch = globalThis.fetch;
  const waiting: [request: string, answer: (data: unknown, status?: number) => void][] = [];
  // Waits until the request has been made and then removes it, so `waiting` holds only requests
  // that no test has claimed.
  const asked = async (request: string) => {
    const find = () => waiting.findIndex(([path]) => path === request);
    await until(() => find() >= 0);
    return waiting.splice(find(), 1)[0]![1];
  };
  const element = <Found extends HTMLElement>(id: string) => document.getElementById(id) as Found;
  const text = (id: string) => element(id).textContent;

  before(() => {
    // Prefix and query are cut off: `/api/debug/tables/items/rows?page=1` waits as
    // `tables/items/rows`. From status 400 on, the answer travels as `message` instead of `data`.
    globalThis.fetch = url =>
      new Promise(done =>
        waiting.push([
          String(url).replace('/api/debug/', '').split('?')[0]!,
          (data, status = 200) => done(Response.json(status < 400 ? { data } : { message: data }, { status })),
        ]),
      );
  });
  after(() => {
    globalThis.fetch = realFetch;
  });

  test('a table never stands under the count of another, and keeps its place when it is read again', async () => {
    const tables = ['items', 'orders'].map(name => ({ name, row_count: 158, columns: [], foreign_keys: [] }));
    const schema = { journal_mode: 'wal', database: 'pos', environment: 'test', tables, relations: [] };
    const page = { columns: [{ name: 'id' }], rows: [{ id: 1 }], page: 1, pages: 4, total: 158, direction: 'asc' };
    const next = element<HTMLButtonElement>('next-page');
    startViewer();
    (await asked('schema'))(schema);
    (await asked('tables/items/rows'))(page);
    await until(() => text('page-status') === 'Page 1 of 4');
    // Held across the refresh: this very cell must take the new text and still be in the page.
    const cell = document.querySelector('#data-grid td');
    element('refresh-schema').click();
    (await asked('schema'))(schema);
    (await asked('tables/items/rows'))({ ...page, rows: [{ id: 2 }] });
    await until(() => cell!.textContent === '2');
    assert.ok(cell!.isConnected);

    document.querySelector<HTMLElement>('[data-table-name="orders"]')!.click();
    // Checked before orders are answered, so the count of items must vanish at the choice, not at
    // the reply.
    assert.deepEqual([text('table-result-meta'), text('page-status'), next.disabled], ['', '', true]);
    (await asked('tables/orders/rows'))('Locked.', 500);
    await until(() => text('data-grid') === 'Locked.');
    assert.ok(next.disabled);
  });

  test('one statement runs at a time, also by its keys', async () => {
    const editor = element<HTMLTextAreaElement>('sql-editor');
    const press = () =>
      editor.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', ctrlKey: true, cancelable: true }));
    press();
    press();
    const answer = await asked('query');
    // The first request is already taken out, so anything left would come from the second press.
    assert.equal(waiting.length, 0);
    answer({ columns: [], rows: [], row_count: 0, duration_ms: 1 });
    await until(() => text('query-meta')!.startsWith('0'));
  });
});
