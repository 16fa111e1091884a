/*
 * Checks the capture reckoning, the payload for a plan and the widget that prepares a source. The
 * first two are called directly. The widget runs on a page with a fake `request` that keeps each
 * call open until the test answers it, so a test decides in which order answers arrive and what
 * happens in between.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { RequestError } from '../../shared/requests/module-request';
import type { MigrationRun, PlanTable, TableCheckpoint } from '../../shared/requests/service/migration/runs';
import { captureStatus } from './capture-status';
import { type CaptureState, mount, type SourceController } from './migration2-source';
import { payload, type SourceChoice } from './source-payload';

/**
 * The builders share the schema `shop`, so a table and a checkpoint of the same name get the same
 * key in `captureStatus`.
 */
const table = (
  source_table: string,
  selected_rows: number,
  migration_mode: PlanTable['migration_mode'] = 'native',
) => ({
  source_schema: 'shop',
  source_table,
  selected_rows,
  migration_mode,
  target_tables: [],
  date_column: null,
  status: 'ready',
});
/**
 * A whole checkpoint by default; `more` comes last and can spoil single fields.
 */
const saved = (source_table: string, rows_read: number, more: TableCheckpoint = {}) => ({
  source_schema: 'shop',
  source_table,
  rows_read,
  rows_failed: 0,
  status: 'completed',
  update_time: 1,
  ...more,
});
const run = (public_id: string, more: Partial<MigrationRun> = {}): MigrationRun => ({
  public_id,
  create_time: 1,
  status: 'ready',
  run_mode: 'initial_cutover',
  ...more,
});

test('a capture is complete when every table of the plan is', () => {
  // The plan has 10 + 30 = 40 rows. The 99 of the excluded table must not show up in any total.
  const tables = [table('item', 10), table('order', 30), table('log', 99, 'excluded')];
  const of = (items: number, orders: TableCheckpoint, more: Partial<MigrationRun> = {}) => {
    const source_evidence_checkpoints = [saved('item', items), saved('order', 30, orders)];
    const { complete, percent, total, previewChanged } = captureStatus(
      run('a', { tables, source_evidence_checkpoints, ...more }),
    );
    return [complete, percent, total, previewChanged];
  };
  // Both parts are needed: `captureStatus` accepts the completion mark of the summary from a live
  // run.
  const finalized = { run_mode: 'live_staging', summary: { source_capture: { complete: true } } } as const;
  assert.deepEqual(of(10, {}), [true, 100, 40, false]);
  // All 40 rows are read, but one failed row keeps the table open, so the percentage is held at
  // 99.
  assert.deepEqual(of(10, { rows_failed: 1 }), [false, 99, 40, false]);
  // 12 + 30 = 42 rows against 40 planned: without the completion mark the difference keeps the
  // capture incomplete, and 105 percent is cut to 99.
  assert.deepEqual(of(12, {}), [false, 99, 40, false]);
  // The same 42 rows count as complete once the live capture is finalized. The total becomes what
  // was read, and the change since the preview is reported.
  assert.deepEqual(of(12, {}, finalized), [true, 100, 42, true]);
  assert.equal(captureStatus(run('a', { tables: [], ...finalized })).complete, false);
});

test('a plan is asked for only with a whole choice', () => {
  const shops = [
    { id: 1, enterprise_id: 7 },
    { id: 2, enterprise_id: 8 },
  ];
  // A valid choice by default, apart from the blank time zone, which has to fall back to
  // Asia/Jakarta.
  const choice = (enterprises: string[], chosen: string[], more: Partial<SourceChoice> = {}): SourceChoice => ({
    enterprises: new Set(enterprises),
    shops: new Set(chosen),
    lifetime: true,
    start: '',
    end: '',
    timezone: ' ',
    inspection: { tenants: { enterprises: [], shops } },
    ...more,
  });
  const { target_mappings, timezone } = payload(choice(['7'], ['1']));
  // One mapping for the chosen outlet and one whose outlet is null.
  assert.deepEqual(
    target_mappings.map(({ source_shop_id }) => source_shop_id),
    ['1', null],
  );
  assert.equal(timezone, 'Asia/Jakarta');
  // Outlet 9 isn't in the inspection, so the whole choice is refused, not just that outlet.
  assert.throws(() => payload(choice(['7'], ['1', '9'])), /Choose a company and its outlets/);
  // Company 8 is chosen, but the only chosen outlet belongs to company 7.
  assert.throws(() => payload(choice(['7', '8'], ['1'])), /at least one outlet for each/);
  // The end lies a month before the start.
  const window = { lifetime: false, start: '2026-02-01T00:00', end: '2026-01-01T00:00' };
  assert.throws(() => payload(choice(['7'], ['1'], window)), /valid history/);
});

describe('the preparation of a source', () => {
  usePage();
  // Open calls by method and path. A second call with the same key takes the place of the first,
  // so a test should answer one before it provokes the next.
  let waiting: Map<string, (data: unknown) => void>;
  let reported: CaptureState | undefined;
  let widget: SourceController;
  // Waits until the widget has made the call. The entry is removed before the answer goes out, so
  // that a repeated call is waited for anew and not mistaken for this one.
  const answer = async (request: string, data: unknown) => {
    await until(() => waiting.has(request));
    const done = waiting.get(request)!;
    waiting.delete(request);
    done(data);
  };
  const part = <Found extends HTMLElement>(name: string) => document.querySelector<Found>(`#mig2-capture-${name}`)!;
  beforeEach(async () => {
    waiting = new Map();
    // An `Error` given as the answer rejects the call; anything else resolves it.
    const request = <Data>(path: string, { method = 'GET' } = {}) =>
      new Promise<Data>((done, fail) =>
        waiting.set(`${method} ${path}`, data => (data instanceof Error ? fail(data) : done(data as Data))),
      );
    const host = document.createElement('div');
    document.body.replaceChildren(host);
    widget = mount(host, {
      request,
      onState: state => {
        reported = state;
      },
    });
    // Not awaited at once: the load can't end before the configuration is answered on the next
    // line.
    const loaded = widget.load();
    await answer('GET /config', { source_configured: true, enabled: true, commit_enabled: true });
    await loaded;
  });

  test('the newest selection is shown, and a failed preview makes way for its next', async () => {
    // Both selections are under way together, and the answer for `a` arrives after `b` was chosen,
    // so it must not be shown.
    const first = widget.select('a');
    widget.select('b');
    await answer('GET /runs/a', run('a'));
    // The failed preview names `c` as its retry, and the widget goes on to read that run by
    // itself.
    await answer('GET /runs/b', run('b', { status: 'failed', summary: { preview_retry: { run_public_id: 'c' } } }));
    await answer(
      'GET /runs/c',
      run('c', { tables: [table('item', 1)], source_evidence_checkpoints: [saved('item', 1)] }),
    );
    await first;
    assert.deepEqual(reported, { public_id: 'c', complete: true, editing: false });
    assert.deepEqual([widget.ready('c'), widget.ready('b'), widget.currentId()], [true, false, 'c']);
  });

  test('a plan of an earlier choice is dropped, and nothing starts twice', async () => {
    part('inspect').click();
    const tenants = { enterprises: [{ id: 7 }], shops: [{ id: 1, enterprise_id: 7 }] };
    await answer('POST /source/inspect', { object_counts: { schemas: 1, tables: 1, columns: 1 }, tenants });
    await until(() => part('companies').querySelector('input'));
    // Ticking the company takes its outlet along, as the next line shows.
    part('companies').querySelector('input')!.click();
    assert.equal(part('selection').textContent, '1 company · 1 outlet selected');
    part('build').click();
    await answer('POST /continuation', { found: true, status: 'ready', run_public_id: 'old' });
    // Any input in the form counts as a change of the selection, so the plan that is answered next
    // no longer fits and isn't shown.
    part('timezone').dispatchEvent(new Event('input'));
    await answer('POST /plans', run('new'));
    await until(() => part('message').textContent!.startsWith('Selection changed while'));
    assert.deepEqual(reported, { public_id: null, complete: false, editing: true });

    part('build').click();
    await until(() => waiting.has('POST /continuation'));
    // Another run is opened while the build is still asking for a continuation. The running plan
    // that is found may be announced, but must not push `other` off the screen.
    const chosen = widget.select('other', { force: true });
    await answer('GET /runs/other', run('other'));
    await chosen;
    await answer('POST /continuation', { found: true, status: 'running', run_public_id: 'old' });
    await answer('GET /runs/old', run('old'));
    await until(() => part('message').textContent!.startsWith('The new plan old is in the list'));
    assert.equal(reported.public_id, 'other');

    const selected = widget.select('new', { force: true });
    await answer('GET /runs/new', run('new', { scope: { enterprise_ids: ['7'], shop_ids: ['1'] } }));
    await selected;
    // Looks the button up at each press, since the controls may have been redrawn.
    const press = () => part('controls').querySelector('button')!.click();
    press();
    await until(() => waiting.has('POST /runs/new/capture'));
    // The host goes on reading meanwhile.
    const read = widget.load({ selected: 'new', force: true });
    // This answer has no scope. The selection taken from the earlier one has to stand, and the
    // button must stay disabled while the start is pending.
    await answer('GET /runs/new', run('new'));
    await read;
    assert.equal(part('selection').textContent, '1 company · 1 outlet selected');
    assert.ok(part('controls').querySelector('button')!.disabled);
    assert.match(part('controls').textContent!, /Starting source capture/);

    // From the moment of the choice, the button of the old run must be gone, before the new one
    // has been read.
    const other = widget.select('other', { force: true });
    assert.equal(part('controls').querySelector('button'), null);
    assert.match(part('plan').textContent!, /^Reading the chosen source capture/);
    await answer('GET /runs/other', run('other'));
    await other;
    assert.match(part('plan').textContent!, /Run: other/);
    // The late answer belongs to `new`: its companies and outlets are unticked although `other` is
    // shown.
    await answer('POST /runs/new/capture', {});
    await until(() => part('selection').textContent === '0 companies · 0 outlets selected');
  });

  test('a capture whose answer got lost is shown as it goes, and one that was refused says why', async () => {
    const selected = widget.select('a', { force: true });
    await answer('GET /runs/a', run('a'));
    await selected;
    const press = () => part('controls').querySelector('button')!.click();
    press();
    // An answer with a status is a refusal, so its message is shown and the button can be pressed
    // again.
    await answer('POST /runs/a/capture', new RequestError('The source is busy.', 409, undefined));
    await until(() => /Capture did not start: The source is busy/.test(part('progress').textContent!));
    press();
    // An error without a response leaves open whether the capture began, so the widget reads the
    // run to find out.
    await answer('POST /runs/a/capture', new TypeError('Source preparation failed.'));
    const running = run('a', { status: 'running', summary: { source_capture: { capture_only: true } } });
    // The run is read twice before the controls settle, and each reading needs its own answer.
    for (const _reading of [1, 2]) await answer('GET /runs/a', running);
    await until(() => part('controls').textContent === 'Pause source capture');
    assert.doesNotMatch(part('progress').textContent!, /did not start/);
  });
});
