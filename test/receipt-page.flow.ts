/*
 * Loads the receipt page in a browser and checks where its paper goes: to the app's bridge, to the
 * system's print dialog or to the print service. `surround` runs in the page before its own
 * scripts and notes jobs, dialogs and messages in `window.seen`. `open` puts the data into the
 * storage and then loads the page; `print` goes on to wait for the reply and hands back the notes.
 * An init script runs again on every navigation, so `seen` starts empty with each load and a test
 * reads only what came of the latest one.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { PrintJob } from '../src/bridge/bridge-records';
import { receiptData } from '../src/print/document/receipt.fixture';
import type { PrintProfile, ReceiptData } from '../src/print/document/receipt-data';
import type { PrinterDevice } from '../src/shared/records';
import { useProgram } from './program';

declare global {
  /** What the page asked the app to print, and how often it opened the system's dialog. */
  var seen: { jobs: PrintJob[]; dialogs: string[]; replies: unknown[] };
}

/** Stands in for the Android app, which accepts everything, and for the person at the print dialog. */
function surround(hasApp: boolean): void {
  // This function is sent to the browser as text, so it can use its argument and the browser's
  // globals but nothing else from this module.
  const replies: unknown[] = [];
  const seen = { jobs: [] as PrintJob[], dialogs: [] as string[], replies };
  Object.assign(window, { seen });
  // A page that is not in a frame is its own parent, so what it posts to its parent arrives at
  // this listener. Messages that a test sends to the page are noted here too.
  addEventListener('message', ({ data }) => replies.push(data));
  window.print = () => {
    // Pages are counted at the moment the dialog opens, because the page may change its content
    // again afterwards. An article inside a language sheet is no direct child of the stage, so it
    // does not count a second time.
    const pages = [...document.querySelectorAll('.language-print-sheet, #receipt-stage > article')];
    seen.dialogs.push(`${pages.length} pages`);
    // A browser fires this event when its dialog closes. Here it comes before `print()` returns,
    // as if the person had answered at once.
    dispatchEvent(new Event('afterprint'));
  };
  if (!hasApp) return;
  const bridge = {
    onmessage: null as ((message: { data: unknown }) => void) | null,
    // Every action is answered with success under the id it came with, but only the payload of
    // `printReceipt` is noted as a job.
    postMessage(text: string) {
      const { id, action, payload } = JSON.parse(text);
      if (action === 'printReceipt') seen.jobs.push(payload);
      // The answer comes a little later, never inside `postMessage` itself. By then the page must
      // have set `onmessage`, or this call throws.
      setTimeout(() => bridge.onmessage!({ data: { v: 1, id, ok: true, result: {} } }), 5);
    },
  };
  Object.assign(window, { __POSNativeBridge: bridge });
}

describe('the receipt page', () => {
  const program = useProgram();

  // The init script has to be registered before the first navigation. The login page is visited
  // only to be on the program's origin, since `open` writes to that origin's storage before it
  // loads the receipt.
  async function newPage(hasApp: boolean): Promise<Page> {
    const page = await program.desktop();
    await page.addInitScript(surround, hasApp);
    await page.goto(`${program.sandbox.browserUrl}/login`);
    return page;
  }

  /** Opens the page as a pop-up does: data in the storage, and a parent that hears the reply. */
  async function open(page: Page, data: ReceiptData, more = '&autoprint=1&printToken=job'): Promise<void> {
    // The last part of the key, `t`, is the `offline_token` in the address below; the two have to
    // agree for the page to find its data.
    await page.evaluate(text => localStorage.setItem('nalvo.offline-print.t', text), JSON.stringify(data));
    await page.goto(`${program.sandbox.browserUrl}/receipt.html?order=5&type=bill&offline_token=t${more}`);
  }

  /** What came of an automatic print. */
  async function print(page: Page, data: ReceiptData) {
    await open(page, data);
    await page.waitForFunction(() => globalThis.seen.replies.length);
    const { jobs, dialogs, replies } = await page.evaluate(() => globalThis.seen);
    // Exactly one reply may come, carrying the token from the address. A second reply or an error
    // fails every test that prints through here.
    assert.deepEqual(replies, [{ printToken: 'job', error: null }]);
    return { jobs, dialogs };
  }

  const on = (device: Partial<PrinterDevice>, more: PrintProfile = {}): PrintProfile => ({
    printer_device: device,
    ...more,
  });

  test('gives each kind of printer what it can print', async () => {
    const page = await newPage(true);
    // Prints one document and returns its first job. A label makes three jobs and the other types
    // used here one, which is checked before the first is picked.
    const job = async (profile: PrintProfile, type = 'bill') => {
      const { jobs } = await print(page, receiptData(type, { profile }));
      // A set has one, with its parts on it.
      assert.equal(jobs.length, type === 'label' ? 3 : 1);
      return jobs[0]!;
    };
    // A job without these bytes counts as empty, so a comparison of lengths fails with numbers
    // instead of throwing.
    const bytes = ({ dataBase64 = '' }: PrintJob) => Buffer.from(dataBase64, 'base64');

    const builtin = await job(on({ type: 'builtin' }, { printer: { copies: 2 } }));
    assert.deepEqual([builtin.width, builtin.copies, builtin.cut, builtin.footerMarginMm], [576, 2, true, 0]);
    const height = builtin.height!;
    // One bit for each dot: 576 dots make 72 bytes a row, so a picture of 100 rows has 7200 bytes.
    assert.equal(Buffer.from(builtin.rasterBase64!, 'base64').length, (height * 576) / 8);

    const usb = await job(on({ type: 'usb', device_id: '7' }));
    // The same picture costs 72 bytes a row, 2 bytes once and 8 for each band of up to 192 rows.
    // At 400 rows that is three bands: 2 + 28800 + 24 = 28826.
    assert.equal(bytes(usb).length, 2 + height * 72 + 8 * Math.ceil(height / 192));

    // A Bluetooth printer feeds 16 mm by itself when it cuts, which the picture leaves out.
    const bluetooth = { type: 'bluetooth', device_id: '66:32:8B:10:4A:01' } as const;
    const cut = await job(on(bluetooth));
    // At 8 rows to the millimetre, 16 mm are 128 rows.
    const shorter = height - 128;
    assert.equal(bytes(cut).length, 2 + shorter * 72 + 8 * Math.ceil(shorter / 192));
    assert.equal(cut.footerMarginMm, 16);
    // Without a cut there is no such feed, so the picture keeps its full height: as many bytes as
    // over USB, and no margin.
    const uncut = await job(on(bluetooth, { printer: { cut_paper: false } }));
    assert.deepEqual([bytes(uncut).length, uncut.footerMarginMm, uncut.cut], [bytes(usb).length, 0, false]);

    // The profile names no port, so 9100 has to come from the code under test. The height is the
    // full one, as for the built-in printer.
    const lan = await job({ printer: { mode: 'lan', host: '10.0.0.9' } });
    assert.deepEqual([lan.device, lan.height], [{ transport: 'tcp', host: '10.0.0.9', port: 9100 }, height]);

    const sticker = on({ type: 'lan', printer_language: 'tspl', sound_after_print: true });
    const label = await job(sticker, 'label');
    // Latin-1 turns each byte into one character, so the picture data after the text command
    // cannot upset the match.
    assert.match(bytes(label).toString('latin1'), /^SIZE 40 mm,30 mm\r\n/);
    // The profile asks for a sound, yet a label job carries neither sound nor cut.
    assert.deepEqual([label.cut, label.soundAfterPrint], [false, false]);
  });

  test('prints all tickets of one language before those of the next', async () => {
    const page = await newPage(true);
    const profile = on(
      { type: 'builtin' },
      {
        printer_route: { print_separately: true, print_total_order: true },
        print_rules: { print_two_language_copies: true, print_language_secondary: 'ja' },
      },
    );
    const { jobs } = await print(page, receiptData('kitchen', { profile }));
    const heights = jobs.map(({ height }) => height!);
    // Three tickets in two languages make six jobs: 0 to 2 in the first language, 3 to 5 in the
    // second.
    assert.equal(heights.length, 6);
    // The longest ticket leads each run of three. If the languages alternated, jobs 0 and 1 would
    // be the same ticket twice and job 3 would not begin a run.
    assert.ok(heights[0]! > heights[1]! && heights[3]! > heights[4]!);
    const preview = page.locator('#receipt-stage .language-print-sheet');
    assert.equal(await preview.count(), 3);
  });

  test('leaves what no printer can take to the system’s dialog, when somebody is there', async () => {
    const page = await newPage(true);
    const data = receiptData('bill', { profile: on({ type: 'builtin' }) });
    // Two hundred lines make the picture too long for a printer job. The repeated entry is one
    // object, which becomes separate lines once the data is written as JSON.
    data.order.lines = Array.from({ length: 200 }, () => data.order.lines![0]!);
    // `print` would not do here, since it insists on a reply without an error.
    await open(page, data);
    await page.waitForFunction(() => globalThis.seen.replies.length);
    const [reply] = (await page.evaluate(() => globalThis.seen)).replies as { error: string }[];
    assert.match(reply!.error, /Use Print with system to print the complete ticket/);
    // Without `autoprint` in the address somebody is taken to be at the screen, so the same ticket
    // ends in the dialog, and no part of it goes to the printer as a job.
    await open(page, data, '');
    await page.getByText('Print directly with Android').click();
    await page.waitForFunction(() => globalThis.seen.dialogs.length);
    assert.deepEqual((await page.evaluate(() => globalThis.seen)).jobs, []);
  });

  test('without the app it prints through the system, each language on a page, or through the service', async () => {
    const page = await newPage(false);
    const rules = { print_two_language_copies: true, print_language_secondary: 'ja' } as const;
    const bill = receiptData('bill', { profile: on({ type: 'usb' }, { print_rules: rules }) });
    assert.deepEqual((await print(page, bill)).dialogs, ['2 pages']);
    // Both languages are there while the dialog is open; afterwards one article is left on the
    // stage.
    assert.equal(await page.locator('#receipt-stage > article').count(), 1);

    const posted: Record<string, unknown>[] = [];
    // The pattern needs a slash right before `print-lan`, so it does not catch
    // `cashier-print-lan`, which gets its own route below.
    await page.route('**/print-lan', route => {
      posted.push({ address: new URL(route.request().url()).pathname, ...route.request().postDataJSON() });
      return route.fulfill({ json: {} });
    });
    const lan = { printer: { mode: 'lan', host: '10.0.0.9' }, print_rules: rules } as const;
    await print(page, receiptData('kitchen', { profile: { ...lan, printer_route: { id: 'bar' } } }));
    // One request for each language, in order, with `copy_index` 0 and then 1. The 5 in the path
    // is the `order` from the page's address.
    assert.deepEqual(
      posted.map(({ address, copy_index, document_type, route_id, store_id }) => [
        ...[address, copy_index, document_type, route_id, store_id],
      ]),
      [0, 1].map(copy => ['/api/orders/5/receipt/print-lan', copy, 'kitchen', 'bar', 7]),
    );
    // Emptied in place, because both route handlers push to this same array.
    posted.length = 0;
    await page.route('**/cashier-print-lan', route => {
      posted.push(route.request().postDataJSON());
      return route.fulfill({ json: {} });
    });
    // A document with a request and a claim goes to the cashier's address instead and has to bring
    // its token along. Without the language rules it is a single request.
    const document = { request_id: 8, claim_token: 'claim' };
    await print(page, receiptData('bill', { document, profile: { printer: lan.printer } }));
    assert.deepEqual(
      posted.map(({ claim_token }) => claim_token),
      ['claim'],
    );
  });

  test('lets the next paper go when the service never says what became of this one', async () => {
    const page = await newPage(false);
    // The clock has to be replaced before the page loads, so that the page's own timers run on it.
    await page.clock.install();
    // The handler only resolves the promise and never answers the route, so the request stays open
    // for good.
    const asked = new Promise(resolve => void page.route('**/print-lan', resolve));
    await open(page, receiptData('kitchen', { profile: { printer: { mode: 'lan', host: '10.0.0.9' } } }));
    // Time may jump only once the request is out; before that, the page's time limit might not be
    // running yet.
    await asked;
    await page.clock.fastForward(30_000);
    await page.waitForFunction(() => globalThis.seen.replies.length, undefined, { timeout: 5000 });
    const { replies } = await page.evaluate(() => globalThis.seen);
    assert.deepEqual(replies, [{ printToken: 'job', error: 'The connection was lost.' }]);
  });

  test('shows what another window of the program sends, and nobody else', async () => {
    const page = await newPage(false);
    await page.goto(`${program.sandbox.browserUrl}/receipt.html?preview=1&popupprint=1`);
    // The page first posts a message of its own. Waiting for it makes sure that the page has
    // started before anything is sent to it.
    await page.waitForFunction(() => globalThis.seen.replies.length);
    const message = { type: 'nalvo-print-preview', data: receiptData('bill') };
    await page.evaluate(data => {
      const { origin } = location;
      const stranger = document.body.appendChild(document.createElement('iframe')).contentWindow;
      // Each of these three is wrong in one way: a foreign origin, a window that is not the
      // parent, and a message without data. They are dispatched by hand because a real
      // `postMessage` lets nobody choose origin or source.
      dispatchEvent(new MessageEvent('message', { data, origin: 'https://elsewhere.example', source: parent }));
      dispatchEvent(new MessageEvent('message', { data, origin, source: stranger }));
      dispatchEvent(new MessageEvent('message', { data: { type: data.type }, origin, source: parent }));
    }, message);
    // Nothing tells when a message has been ignored, so a fixed pause gives a wrong preview the
    // time to appear.
    await page.waitForTimeout(400);
    assert.equal(await page.locator('article').count(), 0);
    // Registers send it twice.
    await page.evaluate(data => {
      // Sent by the page to itself, this has the right origin and, as the page is its own parent,
      // the right source.
      for (const _ of [1, 2]) postMessage(data, location.origin);
    }, message);
    await page.waitForFunction(() => globalThis.seen.dialogs.length);
    // A second dialog would open within this pause, so the count of one shows that the repeated
    // message did not print again.
    await page.waitForTimeout(400);
    assert.equal(await page.evaluate(() => globalThis.seen.dialogs.length), 1);
    assert.ok(await page.locator('#system-print').isHidden());
  });
});
