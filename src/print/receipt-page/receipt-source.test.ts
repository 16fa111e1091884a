import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { endsWithin } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { receiptPageAddress, stage } from '../../shared/printing/print-hand-off';
import { receiptData } from '../document/receipt.fixture';
import { pageRequest, readDocument } from './receipt-source';
import { shownDocument } from './shown-document';

const CHANGES = { type: 'change' as const, changes: [{ line_id: 1 }, { line_id: 2 }] };

describe('what the receipt page prints', () => {
  usePage();
  const realFetch = globalThis.fetch;
  let asked: string[];

  beforeEach(() => {
    localStorage.clear();
    asked = [];
    globalThis.fetch = (async (address: string) => {
      asked.push(address);
      return Response.json({ data: receiptData('kitchen') });
    }) as never;
  });
  afterEach(() => {
    globalThis.fetch = realFetch;
  });
  const read = (search: string) => readDocument(pageRequest(search));

  test('the register and the page mean the same by an address', () => {
    const own = { routeId: 'a&b', kitchenNumber: 'K 1', printToken: 't' };
    const request = { orderId: -5, type: 'kitchen', lineIds: [1, 2], ...own };
    const address = receiptPageAddress({ ...request, offlineToken: 't', registerKitchen: true, autoprint: true });
    assert.equal(
      address,
      '/receipt.html?order=-5&type=kitchen&line_ids=1,2&route_id=a%26b&offline_token=t&register_kitchen=1&kitchen_number=K%201&autoprint=1&printToken=t',
    );
    const { search } = new URL(address, 'http://localhost');
    const { preview, popupPrint, posPreview, selectionToken, ...meant } = pageRequest(search);
    assert.deepEqual(meant, { ...request, offlineToken: 't', registerKitchen: true, autoprint: true });
    assert.deepEqual([preview, popupPrint, posPreview, selectionToken], [false, false, false, '']);
    assert.deepEqual([pageRequest('?type= Receipt ').type, pageRequest('').type], ['receipt', 'bill']);
  });

  test('is what the register left, which can be taken once', async () => {
    stage('data', 't', receiptData('bill'));
    stage('selection', 't', CHANGES);
    const address = '?order=5&offline_token=t&selection_token=t';
    const document = await read(address);
    assert.deepEqual([document!.data.document.type, document!.selection], ['bill', CHANGES]);
    assert.deepEqual([asked, localStorage.length], [[], 0]);
    await assert.rejects(read(address), { message: 'The kitchen changes could not be loaded.' });
    for (const broken of ['{', '[]', 'null', '5']) {
      localStorage.setItem('nalvo.offline-print.t', broken);
      await assert.rejects(read('?offline_token=t'), /saved offline print data could not be loaded/, broken);
      assert.equal(localStorage.length, 0);
    }
  });

  test('is what the service answers, when nothing was left', async () => {
    stage('selection', 't', CHANGES);
    await read('?order=5&type=kitchen&line_ids=1,2&route_id=p&offline_token=gone&selection_token=t');
    assert.deepEqual(asked, ['/api/orders/5/receipt?type=kitchen&line_ids=1,2&route_id=p&kitchen_revision=1']);
    assert.equal(await read('?type=bill'), undefined);
    globalThis.fetch = (async () => Response.json({ error: { message: 'No such order.' } }, { status: 404 })) as never;
    await assert.rejects(read('?order=6'), { message: 'No such order.' });
    globalThis.fetch = (async () => new Response('<html>', { status: 502 })) as never;
    await assert.rejects(read('?order=6'), { message: 'Request failed.' });
  });

  test('is no kitchen ticket without the dishes that it is for', async () => {
    const reply = receiptData('kitchen', { order: { lines: [] } });
    globalThis.fetch = (async () => Response.json({ data: reply })) as never;
    await assert.rejects(read('?order=5&type=kitchen&line_ids=1'), /no longer on this bill/);
    assert.ok(await read('?order=5&type=bill&line_ids=1'));
  });

  test('names an order as the kitchen does, too', async () => {
    const document = await read('?order=5&type=receipt&kitchen_number=OFF-1231-735B5C');
    assert.equal(document!.data.order.order_number, 'S-017 · OFF-1231-735B5C');
  });

  test('is asked for once more when its answer never comes, and then lets the next paper go', async t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    const stalled = ({ signal }: RequestInit) =>
      new Promise((_, fail) => signal!.addEventListener('abort', () => fail(signal!.reason)));
    for (const [answers, outcome] of [
      [1, 'kitchen'],
      [0, 'The connection was lost.'],
    ] as const) {
      let asked = 0;
      globalThis.fetch = ((_: string, options: RequestInit) =>
        ++asked > 1 && answers ? Response.json({ data: receiptData('kitchen') }) : stalled(options)) as never;
      const document = read('?order=5').then(
        found => found!.data.document.type,
        (failure: Error) => failure.message,
      );
      assert.equal(await endsWithin(t, 26_000, document), outcome);
      assert.equal(asked, 2);
    }
  });

  test('comes with the proof of a cashier nearby, where the register needs one', async t => {
    const headers: unknown[] = [];
    globalThis.fetch = (async (_address: string, options: RequestInit) => {
      headers.push((options.headers as Record<string, string>)['X-ZazaVevo-Cashier-Proof']);
      return Response.json({ data: receiptData('kitchen') });
    }) as never;
    const register = {
      KuvoCashierProof: async (method: string, url: string) => ({ 'X-ZazaVevo-Cashier-Proof': `${method} ${url}` }),
    };
    const { parent } = window;
    const showIn = (value: unknown) => Object.defineProperty(window, 'parent', { value, configurable: true });
    showIn(register);
    t.after(() => showIn(parent));
    await read('?order=5');
    register.KuvoCashierProof = () => Promise.reject(new Error('Locked.'));
    await assert.rejects(read('?order=5'), { message: 'Locked.' });
    assert.deepEqual(headers, ['GET /api/orders/5/receipt?type=bill']);
  });

  test('of kitchen changes, only those that its plan covers', () => {
    const of = (lineIds: number[]) => receiptData('kitchen', { document: { kitchen_revision_line_ids: lineIds } });
    assert.deepEqual(shownDocument(of([2, 3]), CHANGES, false).selection, {
      type: 'change',
      changes: [{ line_id: 2 }],
    });
    const none = { message: 'No kitchen changes match this printer plan.' };
    assert.throws(() => shownDocument(of([3]), CHANGES, false), none);
    assert.throws(() => shownDocument(of([2]), null, false), none);
  });
});
