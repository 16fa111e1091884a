/*
 * Drives the whole screen against a fetch that answers only when a test says so. Each request
 * waits under its method and path until answer resolves it; read and nextRead do this for status
 * readings. Because setTimeout is mocked, polling moves on only when a test ticks the clock, so a
 * reply can be placed before, during or after a reading. The screen is bound once, and each test
 * starts a new visit on the same page and shared state.
 */
import assert from 'node:assert/strict';
import { before, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import type { Migration2Status, OperationalImport, TransferJob } from '../../shared/requests/service/migration/direct';
import { bindMigration2 } from './migration2';
import { state } from './view-state';

/**
 * A running job offers the pause button that the first test presses; other tests copy this one
 * with another id, source run or status.
 */
const job: TransferJob = {
  id: 'job',
  source_run_id: 'mig-1',
  receiver: 'https://pos.example',
  report_url: '/report.txt',
  status: 'running',
  phase: 'upload',
  updated: 1,
  events: [{ level: 'info', created: 1, message: 'Begun.' }],
};
/**
 * Two companies with one user each, so opening needs two separate choices and choosing for one is
 * not enough.
 */
const outlets: OperationalImport = {
  public_id: 'mig-2',
  status: 'ready',
  run_status: 'running',
  companies: [
    { id: 1, name: 'Senja' },
    { id: 2, name: 'Fajar' },
  ],
  users: [
    { id: 11, company_id: 1, name: 'Lestari' },
    { id: 22, company_id: 2, name: 'Yohana' },
  ],
};
const status: Migration2Status = {
  configured: true,
  reports_directory: '/reports',
  sources: [],
  pairs: [],
  jobs: [job],
  operational_imports: [outlets],
};

/** Timers stand still here. */
async function until(isThere: () => unknown): Promise<void> {
  // setImmediate is not mocked, so each turn lets pending promises go on. The limit turns a
  // condition that never comes true into an error that shows its source, instead of a test that
  // hangs.
  for (let turn = 0; !isThere(); turn++) {
    if (turn > 10_000) throw new Error(`This never came to be: ${isThere}`);
    await new Promise(setImmediate);
  }
}

describe('Migration 2.0, while its status is read again and again', () => {
  // bindMigration2 looks for this id and returns without binding when it is absent.
  usePage('<div id="zorim-migration2"></div>');
  /** What was asked, and how to answer it. */
  let waiting: Map<string, (reply: Response) => void>;
  let sent: string[];
  const $ = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
  const tell = (event: string) => document.dispatchEvent(new CustomEvent(`kuvo-migration2-${event}`));
  // Waits for the request to be made before answering it, so a test may call this early. Code 200
  // wraps the value as data, any other code as error.
  const answer = async (request: string, data: unknown, code = 200) => {
    await until(() => waiting.has(request));
    const done = waiting.get(request)!;
    waiting.delete(request);
    done(Response.json(code === 200 ? { data } : { error: data }, { status: code }));
  };
  // Waiting for loading to end also means that the next timer has been set, so a following tick of
  // 3000 has something to fire.
  const read = async (reply: unknown = status, code = 200) => {
    await answer('GET /migration2/config', reply, code);
    await until(() => !state.loading);
  };
  const nextRead = (reply?: unknown, code?: number) => {
    mock.timers.tick(3000);
    return read(reply, code);
  };
  before(() => {
    // The mock has to be in place before the first reading sets its timer. Only setTimeout is
    // named, which keeps the setImmediate in until alive.
    mock.timers.enable({ apis: ['setTimeout'] });
    bindMigration2();
  });
  beforeEach(async () => {
    // Ends the visit of the test before, with its timer, so the load below begins from a quiet
    // screen.
    tell('unload');
    waiting = new Map();
    sent = [];
    globalThis.fetch = (url, { method = 'GET' } = {}) => {
      const request = `${method} ${String(url).replace('/api/zorim', '')}`;
      sent.push(request);
      // There is one resolver for each method and path: a second identical request would replace
      // the first while that is unanswered. sent keeps both.
      return new Promise(done => waiting.set(request, done));
    };
    tell('load');
    await read();
  });

  test('what was pressed is not sent twice, and what was chosen or opened stays', async () => {
    // The button is looked up again at each use, whereas choice below is held as an element,
    // because the test has to prove that this very element survives the redraw.
    const pause = () => $<HTMLButtonElement>('[data-job-action="pause"]');
    $<HTMLDetailsElement>('[data-section="log of job"]').open = true;
    const choice = $<HTMLSelectElement>('[data-company="1"]');
    choice.value = '11';
    choice.dispatchEvent(new Event('change', { bubbles: true }));
    choice.focus();
    pause().click();
    // This reading arrives while the pause is still unanswered and changes both the job and the
    // outlets, so both lists are drawn with different content.
    await nextRead({
      ...status,
      jobs: [{ ...job, updated: 2 }],
      operational_imports: [{ ...outlets, run_status: 'paused' }],
    });
    assert.ok(pause().disabled);
    // The second press falls within the first request; the count at the end shows that it sent
    // nothing.
    pause().click();
    assert.deepEqual([choice.value, choice.isConnected, document.activeElement === choice], ['11', true, true]);
    assert.ok($<HTMLDetailsElement>('[data-section="log of job"]').open);
    await answer('POST /migration2/jobs/job/pause', {});
    // The answered pause asks for a reload, and that reading has to be answered before the button
    // is expected to be enabled again.
    await read();
    assert.ok(!pause().disabled);
    assert.equal(sent.filter(request => request.startsWith('POST')).length, 1);
  });

  test('outlets open only when every company has its administrator', async () => {
    $('[data-import-action="open"]').click();
    await until(() => $('#mig2-message').textContent === 'Choose an administrator for each company.');
    // The message alone would not prove it: nothing may have been posted either.
    assert.ok(!sent.some(request => request.startsWith('POST')));
  });

  test('a failure leaves what was shown, and is taken back when the status is there again', async () => {
    await nextRead({ message: 'Out of order.' }, 500);
    // The card is still there after the failed reading, since an error changes only the message.
    assert.deepEqual([$('#mig2-message').textContent, !!$('[data-key="job"]')], ['Out of order.', true]);
    await nextRead();
    assert.equal($('#mig2-message').textContent, 'Local status connection recovered.');
  });

  test('a transfer whose reply got lost is found, though the status was being read already', async () => {
    const source = { public_id: 'mig-9', rows: 1, status: 'completed', updated: 1 };
    await nextRead({ ...status, sources: [source] });
    $<HTMLInputElement>('#mig2-code').value = `MIG2.${'0'.repeat(36)}.${'x'.repeat(43)}`;
    $<HTMLInputElement>('#mig2-url').value = job.receiver;
    $('#mig2-giver').dispatchEvent(new Event('submit', { cancelable: true }));
    await until(() => waiting.has('POST /migration2/jobs'));
    // Starts a status reading while the POST is still open, so the look for the lost transfer
    // meets a reading that began too early.
    mock.timers.tick(3000);
    await answer('POST /migration2/jobs', { message: 'Gateway.' }, 504);
    const queued = { ...status, jobs: [{ ...job, id: 'new', source_run_id: 'mig-9' }, job] };
    // The first reply belongs to the reading already under way and cannot show the new job. The
    // second comes from a reading begun after the lost reply and does show it; one more reading
    // follows.
    for (const reply of [status, queued, queued]) await answer('GET /migration2/config', reply);
    await until(() => /^Transfer queued/.test($('#mig2-send-message').textContent!));
  });

  /** Sends a merchant without an answer, when nobody can look either. */
  const sendUnheard = async (public_id: string) => {
    // The source is returned to the caller, which must keep it in its later statuses so that the
    // merchant can still be chosen.
    const source = { public_id, rows: 1, status: 'completed', updated: 1 };
    await nextRead({ ...status, sources: [source] });
    $<HTMLSelectElement>('#mig2-source').value = public_id;
    $<HTMLInputElement>('#mig2-code').value = `MIG2.${'0'.repeat(36)}.${'x'.repeat(43)}`;
    $<HTMLInputElement>('#mig2-url').value = job.receiver;
    const press = () => $('#mig2-giver').dispatchEvent(new Event('submit', { cancelable: true }));
    press();
    await answer('POST /migration2/jobs', { message: 'Gateway.' }, 504);
    // The look after the lost reply fails as well, so the form knows neither that the transfer
    // exists nor that it does not.
    await answer('GET /migration2/config', { message: 'Gateway.' }, 504);
    await until(() => $('#mig2-send-message').textContent === 'Gateway.');
    return { source, press };
  };

  test('a transfer that nobody could look for is looked for before it is sent again', async () => {
    const { source, press } = await sendUnheard('mig-8');
    const queued = { ...status, sources: [source], jobs: [{ ...job, id: 'new', source_run_id: 'mig-8' }, job] };
    await nextRead(queued);
    press();
    // Pressing again leads to readings instead of a second POST, although the ordinary reading
    // before had already brought the job.
    for (const reply of [queued, queued]) await answer('GET /migration2/config', reply);
    await until(() => /^Transfer queued/.test($('#mig2-send-message').textContent!));
    assert.equal(sent.filter(request => request.startsWith('POST')).length, 1);
  });

  test('a merchant whose transfer is seen to be complete can be sent once more, also when its start got no answer', async () => {
    const { source, press } = await sendUnheard('mig-7');
    const done: TransferJob = { ...job, id: 'done', source_run_id: 'mig-7', status: 'completed' };
    const complete = { ...status, sources: [source], jobs: [done, job] };
    await nextRead(complete);
    press();
    // The order is the rule under test: the press first looks, finds the transfer completed, and
    // only then posts again.
    await answer('GET /migration2/config', complete);
    await answer('POST /migration2/jobs', {});
    await answer('GET /migration2/config', complete);
    await until(() => /^Transfer queued/.test($('#mig2-send-message').textContent!));
  });

  test('a pairing code leaves with its operator, and one that comes late is not shown', async () => {
    const code = $<HTMLTextAreaElement>('#mig2-new-code');
    $('#mig2-pair').click();
    await answer('POST /migration2/pairs', { pairing_code: 'MIG2.one', expires: 1 });
    await until(() => code.value === 'MIG2.one');
    await read();
    $('#mig2-pair').click();
    // The visit ends while the second pairing is unanswered; the first code has to vanish at once,
    // not at the next reading.
    tell('unload');
    assert.equal(code.value, '');
    await answer('POST /migration2/pairs', { pairing_code: 'MIG2.two', expires: 1 });
    await read();
    assert.equal(code.value, '');
    // More than three polling intervals pass without a request, which shows that the reading after
    // the late reply set no new timer.
    mock.timers.tick(10_000);
    assert.ok(!waiting.size);
  });
});
