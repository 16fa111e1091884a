/*
 * Drives uploads and exports through a small page, with `fetch` and `setTimeout` replaced. A
 * request is noted in `sent` and answered by whatever `answer` a test has set; a timer's delay is
 * noted in `waits` and then cut to zero, so retries take no real time. The first test calls
 * `transferRequest` directly, the upload group plays a service that takes ten bytes in five
 * pieces, and the packing group presses export buttons or resumes a job. The modules' own state,
 * such as `panel`, lives on from test to test.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import type {
  TransferChunkEvent,
  TransferExport,
  TransferImport,
  TransferUpload,
} from '../../shared/requests/service/migration/transfer';
import { bindExportButtons, resumeExport } from './export';
import { panel } from './panel';
import { BASE, transferRequest } from './request';
import { uploadPackage } from './upload';
import { pollVerification } from './verification';

const IDS = ['activity', 'message', 'result', 'export-status']
  .map(name => `<div id="transfer-${name}"></div>`)
  .join('');
/**
 * `element` casts without checking for null, so an id left out here would fail inside the panel's
 * code and not in an assertion.
 */
const BODY = `<section id="migration-transfer"><input id="transfer-file" type="file"><button id="transfer-upload"></button>
  <button id="transfer-stop"></button><progress id="transfer-progress"></progress><a id="transfer-log-link"></a>${IDS}</section>
  <table><tr><td id="row"></td></tr></table>`;

/**
 * 'nothing' makes `fetch` reject, as when a connection breaks, so the error carries no status.
 */
type Answer = { status: number; error?: object; data?: unknown; headers?: Record<string, string> } | 'nothing';

/** The service's side, as far as the panel hears of it. */
let answer: (path: string, body: unknown) => Answer;
/**
 * Method and path in the order of sending, noted before the answer is known, so failed attempts
 * count as well.
 */
let sent: string[];
/**
 * The delays the code asked for, in milliseconds.
 */
let waits: number[];

const message = () => document.getElementById('transfer-message')!.textContent;

beforeEach(() => {
  sent = [];
  waits = [];
  mock.method(globalThis, 'fetch', async (address: string, { body }: RequestInit = {}) => {
    // Without the common base, tests can compare short paths such as '/uploads/old'.
    const path = address.slice(BASE.length);
    sent.push(`${body ? 'POST' : 'GET'} ${path}`);
    // Records are sent as JSON text and parsed here; the bytes of a piece are a Blob and go
    // through as they are.
    const reply = answer(path, typeof body === 'string' ? JSON.parse(body) : body);
    if (reply === 'nothing') throw new TypeError('Failed to fetch');
    // What is left after status and headers, `data` or `error`, becomes the JSON body.
    const { status, headers = {}, ...rest } = reply;
    return new Response(JSON.stringify(rest), { status, headers });
  });
  // Taken before the replacement; otherwise the mock would call itself without end.
  const later = globalThis.setTimeout;
  mock.method(globalThis, 'setTimeout', (work: () => void, milliseconds: number) => {
    waits.push(milliseconds);
    // Still a real timer, so the work runs later and not within the call that set it.
    return later(work, 0);
  });
});
afterEach(() => mock.restoreAll());

test('what may be sent twice is sent until it arrives; the rest only waits where it was told to', async () => {
  // Without seconds there is no header, and the wait falls back to 10 s. The row below that uses
  // this also shows the bounds: 900 is cut to 60 s and 0 is raised to 1 s.
  const limited = (seconds?: string): Answer => ({ status: 429, headers: seconds ? { 'Retry-After': seconds } : {} });
  const bytes = new Blob(['1']);
  // Five attempts leave four pauses between them, doubling from 1000 to 8000, so the nine failures
  // of the second row are never used up. A POST to '/uploads' isn't repeated after a 503 or a
  // broken connection, but is after a 429.
  const cases: [path: string, body: object | undefined, answers: Answer[], waits: number[], outcome: string][] = [
    ['/config', undefined, ['nothing', 'nothing'], [1000, 2000], 'fine'],
    ['/config', undefined, Array(9).fill('nothing'), [1000, 2000, 4000, 8000], 'Request failed.'],
    ['/uploads/a/chunks/3', bytes, [{ status: 503 }, { status: 408 }], [1000, 2000], 'fine'],
    ['/uploads', {}, ['nothing'], [], 'Request failed.'],
    ['/uploads', {}, [{ status: 503 }], [], 'Request failed (503).'],
    ['/uploads', {}, [limited('7'), limited(), limited('900'), limited('0')], [7000, 10_000, 60_000, 1000], 'fine'],
    ['/config', undefined, [{ status: 401, error: { message: 'Sign in.' } }], [], 'Sign in.'],
  ];
  for (const [path, body, answers, expected, outcome] of cases) {
    // Emptied for each row, since `beforeEach` runs only once for the whole table.
    waits = [];
    // Takes the answers off the row one by one; when they run out, the request succeeds.
    answer = () => answers.shift() ?? { status: 200, data: 'fine' };
    // A rejection becomes its message, so success and failure compare as the same kind of string.
    const result = await transferRequest<string>(() => {}, path, body).catch((error: Error) => error.message);
    assert.deepEqual([result, waits], [outcome, expected], path);
  }
});

describe('uploading a package', () => {
  usePage(BODY);
  // The company is named like a tag, to show that names reach the page as text and not as an
  // element.
  const installed: TransferImport = {
    public_id: 'mig-2',
    rows: 9,
    images: 1,
    companies: [{ name: '<b>' }],
    outlets: [],
  };
  // The indexes of the pieces the service holds; this is what a resumed upload is told.
  let saved: Set<number>;
  let events: TransferChunkEvent[];
  let isComplete: boolean;
  /** Answers in place of the service, for as long as it gives something. */
  let trouble: (path: string) => Answer | undefined;

  // A receipt fits a file by name, size and time of change, so another `modified` makes this a
  // different file.
  const choose = (modified = 5) => {
    const file = new File(['0123456789'], 'run.nalvo-migration', { lastModified: modified });
    // `files` can't be assigned a plain array, so the property is defined over it, and
    // configurable because a test may choose again.
    Object.defineProperty(document.getElementById('transfer-file'), 'files', { value: [file], configurable: true });
  };
  // The last character is enough for an index, as ten bytes in pieces of two give only 0 to 4.
  const chunksSent = () => sent.filter(path => path.includes('/chunks/')).map(path => Number(path.slice(-1)));
  const receipt = () => localStorage.getItem(`nalvo-migration-upload:${location.origin}`);

  // Runs after the outer `beforeEach`, whose `fetch` looks up `answer` at each call and so finds
  // the one set here.
  beforeEach(() => {
    localStorage.clear();
    [saved, events, isComplete, trouble] = [new Set(), [], false, () => undefined];
    choose();
    answer = (path, body) => {
      // Comes first, so a request that meets trouble changes nothing in `saved`, `events` or
      // `isComplete`, unless the trouble does that itself.
      const fault = trouble(path);
      if (fault) return fault;
      // '/uploads/old/chunks/3' splits into an empty part, 'uploads', 'old', 'chunks' and '3';
      // plain '/uploads' has no id and opens 'new'.
      const [, , id = 'new', work, index] = path.split('/');
      if (work === 'chunks') saved.add(Number(index));
      if (work === 'events') events.push(...(body as { events: TransferChunkEvent[] }).events);
      if (work === 'events') return { status: 200, data: { recorded: (body as { events: unknown[] }).events.length } };
      if (work === 'complete') isComplete = true;
      // Every other path gets the whole state of the upload, with `import` only once '/complete'
      // was asked for.
      const data: TransferUpload = {
        upload_id: id,
        chunk_bytes: 2,
        completed_chunks: [...saved],
        received_bytes: saved.size * 2,
        ...(isComplete && { import: installed }),
      };
      return { status: 200, data };
    };
  });

  test('goes on where it stopped, and hands the run over once', async () => {
    const opened: string[] = [];
    const note = (event: Event) => opened.push((event as CustomEvent<{ public_id: string }>).detail.public_id);
    document.addEventListener('nalvo-transfer-ready', note);
    // The pause is set while piece 2 is being answered. That piece is still saved, and the stop
    // takes effect before piece 3.
    trouble = path => {
      if (path.endsWith('/chunks/2')) panel.paused = true;
      return undefined;
    };
    await uploadPackage();
    assert.deepEqual(chunksSent(), [0, 1, 2]);
    assert.match(message()!, /^Upload paused\./);
    trouble = () => undefined;
    await uploadPackage();
    // `sent` wasn't emptied between the two runs, so seeing 0 to 2 just once proves that they
    // weren't sent again.
    assert.deepEqual(chunksSent(), [0, 1, 2, 3, 4]);
    assert.deepEqual(opened, ['mig-2']);
    assert.equal(receipt(), null);
    assert.match(
      document.getElementById('transfer-result')!.textContent!,
      /9 source rows · 1 images\.\s+<b> · 0 outlets/,
    );
    document.removeEventListener('nalvo-transfer-ready', note);
  });

  test('a package that is ready leaves the next one its receipt', async () => {
    localStorage.setItem(`nalvo-migration-upload:${location.origin}`, '{"upload_id":"next"}');
    isComplete = true;
    // Polls another upload than the one in the receipt, so handing over must not remove it.
    await pollVerification('earlier');
    assert.match(message()!, /^The package is ready\./);
    assert.ok(receipt());
  });

  test('begins anew only for another file, or when the service has forgotten the upload', async () => {
    // In the first row the 500 is never heard: the receipt doesn't fit the changed file, so the
    // old upload isn't read. The same 500 for an unchanged file keeps the receipt.
    const cases: [what: string, reading: Answer, modified: number, isNew: boolean][] = [
      ['a file that was changed since', { status: 500 }, 6, true],
      ['forgotten', { status: 404 }, 5, true],
      ['gone', { status: 410 }, 5, true],
      ['signed out', { status: 401 }, 5, false],
      ['not allowed now', { status: 403 }, 5, false],
      ['a service in trouble', { status: 500 }, 5, false],
      ['no connection', 'nothing', 5, false],
    ];
    for (const [what, reading, modified, isNew] of cases) {
      const old = JSON.stringify({ upload_id: 'old', name: 'run.nalvo-migration', bytes: 10, modified: 5 });
      localStorage.setItem(`nalvo-migration-upload:${location.origin}`, old);
      sent = [];
      trouble = path => {
        if (path === '/uploads/old') return reading;
        // Refusing the pieces keeps a new upload from completing; a completed one would have
        // removed the receipt that is examined below.
        return path.includes('/chunks/') ? { status: 409 } : undefined;
      };
      choose(modified);
      await uploadPackage();
      assert.equal(sent.includes('POST /uploads'), isNew, what);
      assert.equal(JSON.parse(receipt()!).upload_id, isNew ? 'new' : 'old', what);
      assert.match(message()!, / Select Upload and verify to resume\.$/);
    }
  });

  test('a piece that fails waits while others go on, unless sending more would do harm', async () => {
    const actions = () => events.map(({ chunk_index, action, code }) => `${chunk_index} ${action} ${code}`);
    // The service keeps piece 1 while the browser sees only broken connections.
    trouble = path => {
      // Saved, though nobody hears of it.
      if (path.endsWith('/chunks/1')) saved.add(1);
      return path.endsWith('/chunks/1') ? 'nothing' : undefined;
    };
    await uploadPackage();
    // Piece 1 is tried five times and then put off. It isn't sent a sixth time, because the
    // service lists it as saved by then.
    assert.deepEqual(chunksSent(), [0, 1, 1, 1, 1, 1, 2, 3, 4]);
    assert.deepEqual(actions(), [
      '1 deferred_for_retry UPLOAD_NETWORK_ERROR',
      '1 recovered_from_server_checkpoint UPLOAD_CHUNK_RECOVERED',
    ]);
    assert.ok(isComplete);

    // Starts over within the same test; the first upload was completed and its receipt removed, so
    // this one opens a new session.
    [saved, events, isComplete, sent] = [new Set(), [], false, []];
    trouble = path =>
      path.endsWith('/chunks/1') ? { status: 500, error: { code: 'DISK_FULL', message: 'No room.' } } : undefined;
    await uploadPackage();
    assert.deepEqual(actions(), ['1 stopped_unsafe_to_skip DISK_FULL']);
    assert.equal(message(), 'No room. Select Upload and verify to resume.');
    // Piece 2 would have followed if the failure had only been put off, as in the first half.
    assert.ok(!chunksSent().includes(2));
  });

  test('three failures in a row stop it, and what happened is told once the service answers again', async () => {
    // The events can't get through either, so they have to be kept until the second run.
    trouble = path => (/chunks|events/.test(path) ? 'nothing' : undefined);
    await uploadPackage();
    // Each piece is tried five times, so the repeats are folded before comparing; 3 and 4 must be
    // missing.
    assert.deepEqual([...new Set(chunksSent())], [0, 1, 2]);
    assert.match(message()!, /^Three consecutive chunks failed\./);
    trouble = () => undefined;
    await uploadPackage();
    // The events of the first run arrive in the second, each once and in order.
    assert.deepEqual(
      events.map(({ chunk_index }) => chunk_index),
      [0, 1, 2],
    );
    assert.ok(isComplete);
  });
});

describe('packing a run', () => {
  usePage(BODY);

  test('is asked for once, however often its button is drawn meanwhile', async () => {
    let letGo = () => {};
    // Holds back every request until `letGo` is called, which gives time to draw the button again
    // while the first is under way.
    const held = new Promise<void>(done => {
      letGo = done;
    });
    // One state for each reading of the job, so the third finds it ready.
    const states = ['queued', 'building', 'ready'];
    answer = path => {
      const artifact = { rows: 12, bytes: 3 * 1024 ** 2 };
      const data: Partial<TransferExport> =
        path === '/exports' ? { export_job_id: 'job' } : { status: states.shift()!, artifact };
      return { status: 200, data };
    };
    // This is the mock from `beforeEach`; wrapping it keeps the notes in `sent`.
    const reply = globalThis.fetch;
    mock.method(globalThis, 'fetch', async (...request: Parameters<typeof fetch>) => {
      await held;
      return reply(...request);
    });
    document.getElementById('migration-transfer')!.scrollIntoView = () => {};
    const row = document.getElementById('row')!;
    // Puts a fresh button in place of the old one and binds it, as when a table of runs is drawn
    // anew.
    const drawn = () => {
      const button = document.createElement('button');
      button.dataset['transferExport'] = 'mig-1';
      row.replaceChildren(button);
      bindExportButtons();
      return button;
    };
    drawn().click();
    const again = drawn();
    assert.ok(again.disabled);
    // A disabled button ignores `click()`, so the handler is called directly to show that it also
    // refuses a second request by itself.
    again.onclick!(new MouseEvent('click') as PointerEvent);
    letGo();
    const status = () => document.getElementById('transfer-export-status')!.textContent!;
    await until(() => status().includes('Encrypted package ready. 12 rows · 3.0 MB'));
    assert.equal(sent.filter(path => path === 'POST /exports').length, 1);
    assert.equal(again.disabled, false);
    assert.equal(sessionStorage.getItem('nalvo-migration-export'), 'job');
  });

  test('is followed again after a reload, with what its log said', async () => {
    // The second row has no message and must be dropped: the two rows awaited below are the first
    // one and the new failure.
    const rows = [{ at: 1, message: 'Export queued.' }, { at: 2 }];
    sessionStorage.setItem('nalvo-migration-export-log', JSON.stringify({ id: 'job', rows }));
    // Module state survives from the test before; null stands for a page that has just loaded.
    panel.exportId = null;
    answer = () => ({ status: 200, data: { status: 'failed', error: { code: 'NO_ROOM', message: 'Free some.' } } });
    resumeExport();
    await until(() => panel.exportLog.length === 2);
    assert.deepEqual(
      panel.exportLog.map(row => row.message),
      ['Export stopped · NO_ROOM · Free some.', 'Export queued.'],
    );
  });

  test('the one that was pressed last is offered, and says whose it is', async () => {
    // For each run, the function that lets its answer go, so the test decides which arrives first.
    const replies = new Map<string, () => void>();
    // Takes the place of the shared mock, so `answer` and `sent` play no part in this test.
    mock.method(globalThis, 'fetch', async (address: string, { body }: RequestInit = {}) => {
      const { run_public_id: run } = body ? JSON.parse(body as string) : { run_public_id: '' };
      if (run) await new Promise<void>(done => replies.set(run, done));
      // The run's id serves as the job's id too; a reading without a body finds it at the end of
      // its address.
      const data = { status: 'ready', export_job_id: run || address.split('/').at(-1) };
      return Response.json({ data });
    });
    document.getElementById('row')!.innerHTML = ['senja', 'lentera']
      .map(id => `<button data-transfer-export="${id}" data-merchants="The ${id}"></button>`)
      .join('');
    bindExportButtons();
    const status = () => document.getElementById('transfer-export-status')!.textContent!;
    const buttons = [...document.querySelectorAll<HTMLButtonElement>('#row button')];
    for (const button of buttons) button.click();
    // Both requests must be waiting before either is answered, or the order wouldn't be the test's
    // to choose.
    await until(() => replies.size === 2);
    // The run pressed last is answered first, so the late answer for the other has a chance to
    // push it aside.
    replies.get('lentera')!();
    await until(() => status().startsWith('The lentera lentera'));
    replies.get('senja')!();
    // The button coming back shows that the late answer has been dealt with; checking sooner would
    // prove nothing.
    await until(() => !buttons[0]!.disabled);
    assert.match(status(), /^The lentera lentera/);
  });
});
