/*
 * Exercises printApprovedQrRequest and catchUpApprovedQrPrints against prepared replies and a
 * print queue that merely records what it is given. An approval is followed from its announcement
 * through the POST for its documents to the queue, and the POSTs sent show whether this register
 * asked for them. The tests share the recording array and the register's state.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { answerRequests } from '../../../tools/testing/main-page';
import { savedOrder } from '../../../tools/testing/register-data';
import { state } from '../../shell/state';
import { settled, useLiveRegister } from './live.fixture';
import { catchUpApprovedQrPrints, printApprovedQrRequest } from './qr-prints';

describe("an approved guest's order", () => {
  useLiveRegister();
  // Not emptied between tests, so the exact comparison below holds only while nothing has printed
  // before the first test.
  const printed: string[] = [];
  const enqueue = (id: number, type: string) => {
    printed.push(`${type} ${id}`);
    return '';
  };
  before(() => {
    globalThis.NalvoPrint = { enqueue } as unknown as typeof globalThis.NalvoPrint;
  });
  after(() => {
    globalThis.NalvoPrint = undefined;
  });

  const document = (type: string, store = 7) => ({ document: { type }, store: { id: store }, order: savedOrder() });

  test('prints once, however many tell of it, and only what is meant for this register', async t => {
    // Four rows give two prints: the kitchen document and the bill of store 8 are expected to be
    // left out.
    const rows = [document('bill'), document('kitchen'), document('bill', 8), document('checker')];
    const sent = answerRequests(t, {
      'POST /api/qr-approvals/4/cashier-print': { data: rows },
      'POST /api/qr-approvals/5/cashier-print': { data: [] },
      'GET /api/qr-approvals/approved-prints': { data: [4, 5], qr_revision: { count: 0, latest_id: 0 } },
    });
    // Of the two calls for request 4 just the first may print, and the third names another outlet,
    // hence true, false, false.
    const told = [printApprovedQrRequest(7, 4), printApprovedQrRequest(7, 4), printApprovedQrRequest(8, 4)];
    await catchUpApprovedQrPrints();
    assert.deepEqual(await Promise.all(told), [true, false, false]);
    assert.deepEqual(printed, ['bill 101', 'checker 101']);
    // Another register has the documents of 5, or they aren't ready: this one asks again later.
    await catchUpApprovedQrPrints();
    // Cutting 'POST /api/qr-approvals/4/cashier-print' at its slashes leaves the request's id at
    // index 3.
    const prints = sent.filter(({ request }) => request.startsWith('POST')).map(({ request }) => request.split('/')[3]);
    assert.deepEqual(prints, ['4', '5', '5']);
  });

  test('is left to others, or for later, where the browser’s dialog would wait behind another tab', async t => {
    const printer = { mode: 'system' };
    const sent = answerRequests(t, {
      'POST /api/qr-approvals/9/cashier-print': { data: [document('bill')] },
      'POST /api/qr-approvals/10/cashier-print': { data: [document('bill')] },
      'GET /api/receipt-profile': { data: { printer } },
    });
    const print = (hidden: boolean, request = 9) => {
      // Has to be configurable: it is defined anew on each call and deleted after the test.
      Object.defineProperty(globalThis.document, 'hidden', { value: hidden, configurable: true });
      return printApprovedQrRequest(7, request);
    };
    t.after(() => {
      Reflect.deleteProperty(globalThis.document, 'hidden');
      Object.assign(state, { cashierProfile: null });
    });
    assert.equal(await print(true), false);
    assert.ok(!sent.some(({ request }) => request.startsWith('POST')), 'another register can still have it');
    assert.equal(await print(false), true, 'somebody is back');

    // Drops what was cached under the system mode, so that the printer's new mode can be read.
    Object.assign(state, { cache: {} });
    printer.mode = 'lan';
    const label = [{ type: 'usb' }];
    const cashierProfile = { print_rules: { auto_item_label_after_place: true }, printers: { label } };
    Object.assign(state, { cashierProfile });
    assert.equal(await print(true, 10), false, 'its stickers have one');
    // Changes the object that the profile in state already holds, so request 10 can be tried again
    // without setting the profile anew.
    label[0]!.type = 'lan';
    assert.equal(await print(true, 10), true, 'without any dialog');
  });

  test('stays with whoever works in the outlet then', async t => {
    const sent = answerRequests(t, { 'POST /api/qr-approvals/6/cashier-print': { data: [document('bill')] } });
    const first = printApprovedQrRequest(7, 6);
    const second = printApprovedQrRequest(7, 8);
    // Moves the register while both calls are still pending; neither may then send its POST.
    state.storeId = 8;
    assert.deepEqual([await first, await second], [false, false]);
    await settled();
    assert.equal(sent.length, 0);
  });
});
