/*
 * Drives the catalog import dialog as a user would, by pressing its buttons and reading the page,
 * the toasts and the list of requests sent. Ordinary requests are answered from a table, while the
 * upload goes to a fake XMLHttpRequest that waits until the test answers it. That lets a test
 * close the dialog or press another button while a check or an import is still under way. The
 * function that answers is set when an upload is sent, so validation must have been pressed before
 * a test uses it.
 */
import assert from 'node:assert/strict';
import { after, afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, refused, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import type { ImportJob } from '../../../shared/requests/service/migration/workbooks';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { openCatalogImport } from './catalog-import';

const BASE = '/api/menu-import/items';
/** The test page's own takes no files of Node's. */
const { FormData: FileForm } = globalThis;
/**
 * Promise callbacks that are ready run before a timer does, so a short wait lets the dialog catch
 * up with an answer before the page is read.
 */
const settled = () => new Promise(done => setTimeout(done, 5));

describe('a menu from a workbook', () => {
  usePage(MAIN_PAGE);
  /** Ends the upload that is on its way. */
  let answerUpload: (status: number, body: object) => void;
  // Kept so that the real global, or its absence, can be put back after the last test.
  const upload = globalThis.XMLHttpRequest;

  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
    state.boot = sessionOf();
    state.storeId = state.boot.stores[0]!.id;
    globalThis.FormData = FileForm;
    // Has just what uploadMigration touches. The empty upload object is needed because a progress
    // handler is assigned to it. Sending does nothing but hand out answerUpload, which sets status
    // and response before calling onload, the order in which the handler reads them. Progress,
    // error and abort never fire here.
    globalThis.XMLHttpRequest = class {
      upload = {};
      status = 0;
      response: unknown;
      onload?: () => void;
      open() {}
      setRequestHeader() {}
      send() {
        answerUpload = (status, response) => {
          Object.assign(this, { status, response });
          this.onload!();
        };
      }
    } as never;
  });
  // An open dialog would otherwise still be on its way when the next test draws its page.
  afterEach(() => closeModal());
  after(() => {
    Object.assign(state, { boot: null, storeId: null });
    globalThis.XMLHttpRequest = upload;
  });

  const press = (step: string) => $(`[data-import="${step}"]`)!.click();
  const result = () => $('.import-result')!.textContent;
  // Units has no counts on purpose: of these two kinds, just one may appear in the summary.
  const validated: ImportJob = {
    id: '7',
    status: 'validated',
    preview: { total_rows: 2, sheets: ['Menu items'], summary: { 'Menu items': { created: 2 }, Units: {} } },
  };
  // Opens the dialog with a file and presses validate, then returns with the upload still
  // unanswered; the test has to call answerUpload itself. Entries in `more` come last, so they add
  // to the standard answers or replace them. The returned list keeps growing as further requests
  // are sent.
  async function open(t: unknown, more = {}): Promise<{ request: string }[]> {
    const sheets = [{ name: 'Menu items', allowed: true }];
    const sent = answerRequests(t as TestContext, {
      [`GET ${BASE}/spec`]: { data: { import_resource: 'items', sheets } },
      [`DELETE ${BASE}/7`]: null,
      'GET /api/bootstrap': refused(401, 'AUTH_REQUIRED'),
      ...more,
    });
    await openCatalogImport('items', new File(['x'], 'menu.xlsx'));
    press('validate');
    await settled();
    return sent;
  }
  // Leaves out the first request, the reading of the spec, which opening the dialog sends each
  // time.
  const requests = (sent: { request: string }[]) => sent.map(({ request }) => request).slice(1);

  test('shows what is wrong with it, and all that the service says of a file that it refuses', async t => {
    await open(t);
    const errors = Array.from({ length: 60 }, (_, row) => ({ sheet: 'Menu items', row, message: 'Wrong.' }));
    answerUpload(422, { error: { message: 'Too many rows.', details: errors } });
    await settled();
    // A refused upload shows all 60 details and keeps the validate button in view for another try.
    assert.deepEqual([$$('.import-issues li').length, $('[data-import="validate"]')!.hidden], [60, false]);
    press('validate');
    await settled();
    answerUpload(200, { data: { id: '7', status: 'invalid', errors, error_count: 120 } });
    await settled();
    // The same 60 errors in a finished but invalid job are cut to 50, the title takes the
    // service's count of 120, and nothing can be committed.
    assert.deepEqual([$$('.import-issues li').length, $('[data-import="commit"]')!.hidden], [50, true]);
    assert.match(result(), /^120 validation issue/);
  });

  test('an import that opens late stays away from the menu of another outlet', async t => {
    answerRequests(t, { [`GET ${BASE}/spec`]: { data: { import_resource: 'items', sheets: [] } } });
    const opening = openCatalogImport('items');
    // The outlet changes after the opening has begun but before its spec has been awaited, so the
    // dialog must notice on its return that it belongs elsewhere.
    state.storeId = 999;
    await opening;
    assert.equal($('#catalog-import'), null);
  });

  test('a check that ends after the dialog is given up', async t => {
    const sent = await open(t);
    closeModal();
    answerUpload(200, { data: validated });
    await settled();
    // The job exists on the service by the time the answer arrives, though nobody can commit it
    // any more, so it is deleted.
    assert.deepEqual(requests(sent), [`DELETE ${BASE}/7`]);
  });

  test('says that nothing was kept only when the service says so', async t => {
    // Taken in turn by the two commits. The first is an answer from the service, which settles
    // that nothing was kept; the second is a lost connection, after which the outcome is unknown.
    const fates = [refused(409, 'CHANGED', 'Validate again.'), new Error('lost')];
    const commit = () => {
      const fate = fates.shift();
      if (fate instanceof Response) return fate;
      throw fate;
    };
    const sent = await open(t, { [`POST ${BASE}/7/commit`]: commit });
    answerUpload(200, { data: validated });
    await settled();
    assert.deepEqual($$('.import-summary li').length, 1);
    press('commit');
    await settled();
    assert.match(result(), /Validate again\.No partial changes were kept\./);
    press('commit');
    await settled();
    assert.match(result(), /It may be imported already/);
    // After the lost answer, commit is hidden and validate is back, so the same job cannot simply
    // be sent again.
    const offered = ['commit', 'validate'].map(step => !$<HTMLButtonElement>(`[data-import="${step}"]`)!.hidden);
    assert.deepEqual(offered, [false, true], 'a new check tells what is there');
    closeModal();
    await settled();
    assert.equal(sent.at(-1)!.request, 'GET /api/bootstrap', 'the list is read anew');
  });

  test('an import goes on without its dialog, and tells how it ended', async t => {
    // Keeps the commit unanswered until the test calls it, so that cancel is pressed while the
    // import is running.
    let answer!: (reply: object) => void;
    const reply = new Promise<object>(done => {
      answer = done;
    });
    const sent = await open(t, { [`POST ${BASE}/7/commit`]: () => reply });
    answerUpload(200, { data: validated });
    await settled();
    press('commit');
    press('cancel');
    await settled();
    // No DELETE follows the cancel: a job that is being committed must not be removed.
    assert.deepEqual(requests(sent), [`POST ${BASE}/7/commit`]);
    answer({ data: { total_rows: 2, summary: {} } });
    await settled();
    assert.equal(toasts().at(-1), 'Import complete');
    assert.deepEqual(requests(sent).slice(1), ['GET /api/bootstrap']);
  });
});
