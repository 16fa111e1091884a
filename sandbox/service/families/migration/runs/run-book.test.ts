/*
 * Plans, starts, stops and renews migration runs through a `RunBook` and checks the records it
 * gives back. One in-memory service serves the whole suite, so runs stored by one test are still
 * there in the next. The run book takes its time from `now`, which moves on within a test only
 * where the test adds to it, so hours of work need no waiting. The usual path is to plan, step
 * past the preview, read the plan hash, start with it, then step and read again.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, test } from 'node:test';
import type { MigrationPlanRequest, MigrationRun } from '../../../../../src/shared/requests/service/migration/runs';
import { wallClock } from '../../../../../src/shared/time/wall-clock';
import { openService } from '../../../open-service';
import type { Service } from '../../../service';
import { OLD_COMPANIES } from './old-companies';
import { RunBook } from './run-book';
import type { StoredRun } from './run-record';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const nobody = { companies: [], stores: [], users: [], roles: [], resources: {}, tables: {} };

describe('migrations of the earlier system', () => {
  let service: Service;
  let close: () => void;
  let runs: RunBook;
  let now: number;
  before(async () => {
    ({ service, close } = await openService(':memory:', nobody));
  });
  after(() => close());
  beforeEach(() => {
    now = Date.now();
    // The copy shares the records of the service and replaces its clock. The arrow reads `now` at
    // every call, so a later addition counts at once.
    runs = new RunBook({ ...service, now: () => now });
  });

  // `more` comes last and so overrides any default, outlets and run mode included. A course that
  // no old company has fails in the destructuring.
  const request = (course: string, more: Partial<MigrationPlanRequest> = {}): MigrationPlanRequest => {
    const { id, shops } = OLD_COMPANIES.find(company => company.course === course)!;
    return {
      ...{
        enterprise_ids: [id],
        shop_ids: shops.map(shop => shop.id),
        run_mode: 'live_staging',
        include_lifetime: true,
      },
      range_start: null,
      range_end: null,
      range_start_local: null,
      range_end_local: null,
      timezone: 'Asia/Jakarta',
      target_mappings: [],
      ...more,
    };
  };
  // Looks the run up anew: commands are added to the stored run, and the one that `plan` gave back
  // may not show them.
  const read = ({ public_id }: StoredRun) => runs.read(runs.find(public_id));
  const translated = ({ checkpoints }: MigrationRun) =>
    checkpoints!.reduce((sum, { rows_read }) => sum + rows_read!, 0);
  /** Waits for its plan and starts that. */
  const started = (course: string) => {
    const run = runs.plan(request(course));
    // The preview has to be over first. Until then the record has no plan hash, and `start`
    // refuses without one.
    now += MINUTE;
    runs.start(run, read(run).plan_hash);
    return run;
  };

  test('a run that stops says where, and goes on from there', () => {
    const run = started('stops half-way');
    let [rows, status] = [0, ''];
    const watch = (until: string) => {
      // A thousand steps of 400 ms give the run 400 seconds, and the limit ends the loop if the
      // status never comes. `rows` outlives one watch, so the count may not fall across the resume
      // either.
      for (let reading = 0; reading < 1000 && status !== until; reading++) {
        now += 400;
        const record = read(run);
        assert.ok(translated(record) >= rows, `${translated(record)} rows after ${rows}`);
        [rows, status] = [translated(record), record.status!];
      }
      assert.equal(status, until);
    };
    watch('failed');
    assert.match(read(run).errors![0]!.source_table!, /^order_/);
    // A failed run does nothing until it is resumed, so a minute more must leave the count as it
    // was.
    now += MINUTE;
    assert.equal(translated(read(run)), rows);
    runs.resume(runs.find(run.public_id));
    watch('completed');
    assert.equal(rows, read(run).source_row_count);
    assert.equal(read(run).errors![0]!.resolved, true);
  });

  test('only the reviewed plan starts, and only once', () => {
    const run = runs.plan(request('goes through'));
    now += MINUTE;
    const { plan_hash } = read(run);
    assert.throws(() => runs.start(run, 'another'), { code: 'DODAVIV_PLAN_HASH_MISMATCH' });
    assert.deepEqual(runs.start(run, plan_hash), { status: 'queued' });
    // This is 3000 ms, just what a worker takes to pick up a queued run. `standingAt` says queued
    // only before that moment, so the run is already running, with no work done yet.
    now += MINUTE / 20;
    assert.deepEqual(runs.start(runs.find(run.public_id), plan_hash), { status: 'running', already_started: true });
    assert.throws(() => runs.resume(runs.find(run.public_id)), { code: 'DODAVIV_RESUME_INVALID' });
    assert.equal(runs.continuationOf(request('goes through')).run_public_id, run.public_id);
  });

  test('only the same choice goes on, and a next cycle reaches up to now', () => {
    const wanted = (window: Partial<MigrationPlanRequest> = {}) =>
      request('goes through', { shop_ids: [OLD_COMPANIES[0]!.shops[0]!.id], ...window });
    // The window opens three days before the clock's present time, so calling this later moves its
    // beginning too.
    const trial = (range_end: number) => ({ include_lifetime: false, range_start: now - 3 * DAY, range_end });
    const take = (window: Partial<MigrationPlanRequest>) => {
      const run = runs.plan(wanted(window));
      now += MINUTE;
      runs.start(run, read(run).plan_hash);
      now += 20 * MINUTE;
      return run;
    };
    // The elements are evaluated from left to right: `start` keeps the time before `take` moves
    // the clock on by 21 minutes.
    const [start, run] = [now, take(trial(now))];
    assert.equal(runs.continuationOf(wanted()).found, false);
    // The beginning is put back to that of the first run, and only the end has moved on. Both
    // windows reached up to the present when they were asked for, so they are the same choice.
    const again = { ...trial(0), range_start: start - 3 * DAY, range_end: now };
    assert.equal(runs.continuationOf(wanted(again)).run_public_id, run.public_id);
    const next = runs.resync(runs.find(run.public_id), 'final_cutover');
    assert.equal(next.scope.range_end, now);
    // This end lies two days back. It was chosen, so the next cycle must keep it instead of moving
    // it to now.
    const chosen = take(trial(now - 2 * DAY));
    assert.equal(runs.resync(runs.find(chosen.public_id), 'full_refresh').scope.range_end, chosen.scope.range_end);
  });

  test('an outlet takes over one other, while it is empty', () => {
    const store = service.records.create('stores', { name: 'Dago', company_id: 1 });
    const [one, other] = OLD_COMPANIES.flatMap(({ id, shops }) => shops.map(shop => ({ ...shop, company: id })));
    const into = (shops: (typeof one)[]) => ({
      target_mappings: shops.map(shop => ({
        source_enterprise_id: shop!.company,
        source_shop_id: shop!.id,
        mapping_mode: 'merge' as const,
        target_company_id: 1,
        target_store_id: store.id,
      })),
    });
    assert.throws(() => runs.plan(request('goes through', into([one, other]))), { code: 'DODAVIV_TARGET_TAKEN' });
    runs.plan(request('goes through', into([one])));
    // Once the store carries the id of an outlet, that outlet may be planned into it again, but no
    // other.
    service.records.change('stores', store, { migrated_shop_id: one!.id });
    runs.plan(request('goes through', into([one])));
    assert.throws(() => runs.plan(request('goes through', into([other]))), { code: 'DODAVIV_TARGET_TAKEN' });
  });

  test('the window is meant in the zone that was typed', () => {
    const month = wallClock(now, 'Asia/Jakarta').slice(0, 7);
    const plan = (timezone: string, hours = ['00:00', '06:00']) => {
      const [range_start_local, range_end_local] = hours.map(hour => `${month}-01T${hour}`) as [string, string];
      const window = { include_lifetime: false, range_start_local, range_end_local, timezone };
      return runs.plan(request('goes through', window));
    };
    const monthsOfOrders = (run: StoredRun) => {
      // The selected rows are null during the preview, and the filter below would then count no
      // table at all.
      now += MINUTE;
      const orders = read(run).tables!.filter(table => table.source_table.startsWith('order_header'));
      return orders.filter(({ selected_rows }) => selected_rows).length;
    };
    // The first hour of a month in Makassar still belongs to the month before in Jakarta, whose tables these are.
    assert.equal(monthsOfOrders(plan('Asia/Makassar')) - monthsOfOrders(plan('Asia/Jakarta')), 1);
    assert.throws(() => plan('Asia/Jakarta', ['06:00', '05:00']), { code: 'DODAVIV_RANGE_INVALID' });
    assert.throws(() => plan('Mars'), { code: 'DODAVIV_TIMEZONE_INVALID' });
  });

  test('gaps in the workflow let staged data go on, and keep a final cutover back', () => {
    const staged = started('has workflow gaps');
    now += 10 * MINUTE;
    // All tables have a checkpoint, unlike in a run that stops half-way: the work is done and only
    // the gaps make it failed.
    const { status, staging_refreshable, checkpoints, table_count } = read(staged);
    assert.deepEqual([status, staging_refreshable, checkpoints!.length], ['failed', true, table_count]);
    const cutover = runs.plan(request('has workflow gaps', { run_mode: 'initial_cutover' }));
    now += MINUTE;
    assert.throws(() => runs.start(cutover, read(cutover).plan_hash), { code: 'DODAVIV_CUTOVER_BLOCKED' });
    // A failed preview leaves no start time, which tells it from a run that failed at work.
    const failed = runs.plan(request('fails in its preview'));
    now += MINUTE;
    assert.deepEqual([read(failed).status, read(failed).start_time], ['failed', null]);
  });
});
