/*
 * Checks the rules of the migration centre on plain records, with neither a page nor a service:
 * when a plan may start, what a run offers, how its state is worded, what the markup shows and
 * where outlets go. Many tests are tables of cases in which one expected string covers several
 * results at once, so a failure shows the whole outcome. Runs are made from a bare minimum plus
 * the fields that matter to the case, and markup is mostly compared as text with its tags removed.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { MigrationRun, PlanTable, TableCheckpoint } from '../../shared/requests/service/migration/runs';
import { auditMarkup, isScannable } from './evidence';
import { newMigrationState } from './migration-state';
import { planDigests, planNotices, schemaCoverage } from './plan-markup';
import { migrationProgressMarkup, phaseOf } from './progress-block';
import { flagsOf, RUN_ACTIONS, type RunContext, statusOf, toneOf } from './run-actions';
import { followEnterprises, lacksOutlet, mappingRows, targetMappings } from './scope-rules';
import { startState } from './start';

/**
 * The least that a run needs. The extra fields are spread last, so they win; cases that don't set
 * an id can rely on "mig-1".
 */
const run = (more: Partial<MigrationRun> = {}): MigrationRun => ({ public_id: 'mig-1', create_time: 1, ...more });
/**
 * Tags are replaced by nothing, so neighbouring cells run together: schema, tables and rows come
 * out as "vorn_item2unavailable". Expressions below are written for that.
 */
const text = (markup: string) => markup.replace(/<[^>]+>/g, '').replace(/\s+/g, ' ');
const ready = { cutover_readiness: { status: 'ready' } };
const blocked = { cutover_readiness: { status: 'blocked' } };

describe('what an operator may do with a plan', () => {
  test('it starts only with its gates open, and says why it does not', () => {
    // Both gates open. Cases without a configuration of their own use this one.
    const open = { commit_enabled: true, cutover_gates_ready: true };
    const staging = { status: 'ready', run_mode: 'live_staging' } as const;
    // Its readiness is in order, so the missing transfer key is the only thing that can hold it
    // back.
    const portable = { status: 'ready', summary: { ...ready, offline_transfer: true } };
    // A leading check mark stands for "may start", so one string covers the permission and the
    // text. Staging may start with blocked mappings while the gates are open, but a final cutover
    // with the same blockers may not.
    const cases: [text: string, plan: Partial<MigrationRun> | null, config?: object][] = [
      ['BUILD A PLAN', null],
      ['PREPARING READ-ONLY PLAN', { status: 'previewing' }],
      ['PREVIEW INTERRUPTED', { status: 'failed', error: { code: 'DODAVIV_PREVIEW_INTERRUPTED' } }],
      ['PREVIEW FAILED', { status: 'failed' }],
      ['MIGRATION NEEDS ATTENTION', { status: 'failed', start_time: 5 }],
      ['MIGRATING', { status: 'running' }],
      ['PAUSED', { status: 'paused' }],
      ['✓ CUTOVER READY', { status: 'ready', summary: ready }],
      ['MAPPINGS NEED FIXES', { status: 'ready', summary: blocked }],
      ['FINAL SWITCH NOT READY', { status: 'ready', summary: ready }, { commit_enabled: true }],
      ['IMPORT DISABLED', { status: 'ready', summary: ready }, {}],
      ['✓ LIVE STAGING READY', { ...staging, summary: ready }],
      ['✓ STAGING READY · WORKFLOW GAPS REPORTED', { ...staging, summary: blocked }],
      ['MAPPINGS NEED FIXES', { ...staging, summary: blocked }, {}],
      ['TRANSFER KEY REQUIRED', portable],
      ['✓ CUTOVER READY', portable, { transfer_configured: true }],
      ['MAPPINGS NEED FIXES', { status: 'archived' }],
    ];
    // The default steps in only for an undefined configuration. The empty object in some cases
    // stays empty and means closed gates.
    for (const [expected, plan, config = open] of cases) {
      // Null is passed on as null, to reach the case without a plan.
      const { mayStart, text: shown } = startState(plan && run(plan), config, false);
      assert.equal(mayStart ? `✓ ${shown}` : shown, expected);
    }
    // A start that is already on its way goes before everything else: the same plan and gates
    // would otherwise ask for the transfer key.
    assert.deepEqual(startState(run(portable), open, true), { mayStart: false, text: 'QUEUEING MIGRATION' });
  });

  test('each run offers what its state allows', () => {
    // The plain situation, with nothing continued, nothing pending and the full console. Cases
    // override single fields of it.
    const context: RunContext = { continued: new Set(), pending: new Set(), isMigrationOnly: false };
    const live = { run_mode: 'live_staging', start_time: 5 } as const;
    // An open handover means that the outlets already trade while history is still coming over, so
    // the same status reads "live" and cancelling is no longer offered.
    const open = { operational_handover: { status: 'open' } };
    const gaps = { ...live, status: 'failed', staging_refreshable: true };
    // Each string holds the tone, the status and the labels of the offered actions. The start time
    // matters: a failed run without one can only be planned anew, while one that had started can
    // be resumed.
    const cases: [shown: string, run: Partial<MigrationRun>, context?: Partial<RunContext>][] = [
      ['warn previewing:', { status: 'previewing' }],
      ['warn ready: Cancel', { status: 'ready' }],
      ['warn running: Pause, Cancel, Go live', { ...live, status: 'running' }],
      ['warn running: Pause, Cancel', { ...live, status: 'running' }, { isMigrationOnly: true }],
      ['warn paused: Resume, Cancel, Go live, Export captured data', { ...live, status: 'paused' }],
      [
        'warn checking saved data…: Resume, Cancel',
        { ...live, status: 'paused' },
        { pending: new Set(['mig-1/resume']), isMigrationOnly: true },
      ],
      ['bad failed: Build a new read-only plan, Cancel, Clean staging', { status: 'failed' }],
      ['bad failed: Resume, Cancel, Clean staging, Go live, Export captured data', { status: 'failed', start_time: 5 }],
      [
        'warn captured · workflow warnings: Cancel, Clean staging, Resync & prepare export, Go live, Export captured data',
        gaps,
      ],
      [
        'warn captured · ready to go live: Resync & prepare export, Strict final cutover (optional), Go live, Export captured data',
        { ...live, status: 'completed' },
      ],
      ['warn captured · ready to go live:', { ...live, status: 'completed' }, { continued: new Set(['mig-1']) }],
      [
        'warn captured · ready to go live: Go live, User passwords, Staged activation, Export captured data',
        { status: 'completed', start_time: 5 },
      ],
      [
        'good activated: User passwords',
        { ...live, status: 'completed', summary: { activation: { status: 'activated' } } },
      ],
      [
        'good live · workflow warnings: User passwords',
        { ...gaps, summary: { activation: { status: 'activated', policy: 'gaps' } } },
      ],
      ['warn live · importing history: Pause, User passwords', { ...live, status: 'running', summary: open }],
      [
        'warn live · importing history: Pause',
        { ...live, status: 'running', summary: open },
        { isMigrationOnly: true },
      ],
      [
        'warn live · history paused: Resume, User passwords, Export captured data',
        { ...live, status: 'paused', summary: open },
      ],
      [
        'warn retired · tenant deleted: Remaining user passwords',
        { status: 'completed', summary: { retired_by_tenant_deletion: true } },
      ],
      ['warn cancelled: Clean staging', { status: 'cancelled' }],
    ];
    for (const [expected, more, session] of cases) {
      const one = run(more);
      // The flags are worked out once from the run and its context, then shared by the actions,
      // the tone and the wording, as the assertion needs all three to agree.
      const flags = flagsOf(one, { ...context, ...session });
      // The labels keep the order of RUN_ACTIONS, so moving an action there changes the expected
      // strings too.
      const actions = RUN_ACTIONS.filter(action => action.isShown(flags, one)).map(({ label }) => label);
      // Trimming removes the space after the colon when a run offers nothing, as in "warn
      // previewing:".
      assert.equal(`${toneOf(flags)} ${statusOf(one, flags)}: ${actions.join(', ')}`.trim(), expected);
    }
  });

  test('one phrase says where a run stands', () => {
    // Makes one checkpoint for each status given, so the number of arguments is the number of
    // tables that have reported.
    const tables = (...statuses: string[]): TableCheckpoint[] => statuses.map(status => ({ status, rows_read: 1 }));
    // Two tables are expected. One completed and one running is still mapping; only two completed
    // ones move the phrase on to verifying.
    const started = { status: 'running', start_time: 5, table_count: 2 };
    // The expressions are anchored at the start, so they pin down which phrase was chosen but
    // leave the rest of its wording free.
    const cases: [phrase: RegExp, run: Partial<MigrationRun>][] = [
      [/^Read-only preview did not finish/, { status: 'failed' }],
      [/^Stopped/, { status: 'failed', start_time: 5 }],
      [/^Capture verified/, { status: 'failed', start_time: 5, staging_refreshable: true }],
      [/^Plan ready/, { status: 'ready', run_mode: 'live_staging', summary: blocked }],
      [/^Needs attention/, { status: 'ready', summary: blocked }],
      [/^Starting migration/, started],
      [/^Reading and preserving/, { ...started, source_evidence_checkpoints: tables('running') }],
      [/^Mapping captured/, { ...started, checkpoints: tables('completed', 'running') }],
      [/^Verifying/, { ...started, checkpoints: tables('completed', 'completed') }],
      [/^Live — history/, { status: 'completed', summary: { operational_handover: { status: 'open' } } }],
    ];
    for (const [phrase, more] of cases) assert.match(phaseOf(run(more)), phrase);
    // Fourteen errors with the first two resolved leave twelve open, E2 to E13. The dot in each
    // code keeps a search for "E1." from matching "E11.".
    const errors = Array.from({ length: 14 }, (_, place) => ({ code: `E${place}.`, resolved: place < 2 }));
    const block = text(migrationProgressMarkup(run({ ...started, errors })));
    // Ten of the twelve are written out, E2 to E11, and the other two are only counted.
    assert.match(block, /E2\. · Review this failure.*E11\. .*2 more failures are retained/);
    // E1 is absent because it is resolved, E12 because it lies beyond the ten.
    assert.doesNotMatch(block, /E1\.|E12\./);
  });

  test('all that can be preserved is, though excluded tables stay behind', () => {
    // The source has 100 rows, of which 10 belong to an excluded table, so 90 is all that can be
    // preserved.
    const tables = [
      { migration_mode: 'native', selected_rows: 90 },
      { migration_mode: 'excluded', selected_rows: 10 },
    ] as PlanTable[];
    const saved = { source_row_count: 100, source_evidence_checkpoints: [{ status: 'completed', rows_read: 90 }] };
    const progress = (more: Partial<MigrationRun>) => text(migrationProgressMarkup(run({ start_time: 5, ...more })));
    assert.match(progress({ ...saved, tables }), /Source rows preserved: 90 \/ 90 /);
    // Without the tables nothing is known to be excluded, and the total falls back to the 100 rows
    // of the source.
    assert.match(progress(saved), /Source rows preserved: 90 \/ 100 /);
  });
});

describe('what an operator reads of a plan', () => {
  test('long lists are cut and say so, and what is unknown is no zero', () => {
    // One more than the 50 that are written out, so B49 is the last one shown and B50 is only
    // counted. The domain stands in the table's place, and its angle brackets test the escaping.
    const blockers = Array.from({ length: 51 }, (_, place) => ({ code: `B${place}.`, domain: '<i>' }));
    const notices = planNotices(
      run({
        summary: { cutover_readiness: { blockers } },
        warnings: ['Odd', { table: 't', expected_rows: 2, actual_rows: 1 }],
      }),
    );
    // One expression for everything also fixes the order: the count, the list, the remainder, then
    // the warnings, first the bare string and then the one with counts.
    assert.match(
      text(notices),
      /51 mapping or semantic gaps.*B49\..*1 additional findings.*REVIEW · Odd.*expected 2, read 1/,
    );
    // Looks at the markup itself: the text helper would strip an unescaped tag and hide the
    // failure.
    assert.doesNotMatch(notices, /B50\.|<i>/);
    const table = (source_schema: string, selected_rows: number | null): PlanTable => ({
      source_schema,
      source_table: 't',
      migration_mode: 'native',
      target_tables: [],
      date_column: null,
      selected_rows,
      status: 'ready',
    });
    // Covers a schema with one unknown count, a complete one, and a table whose schema isn't among
    // the listed ones.
    const coverage = text(
      schemaCoverage([table('vorn_item', 3), table('vorn_item', null), table('vorn_shop', 4), table('other', 9)]),
    );
    // The unlisted schema's table counts neither as a schema nor among the 3 tables. For vorn_item
    // the known 3 rows are not shown as a sum, vorn_job has zeros, and vorn_shop has 1 table with
    // 4 rows, run together as "14".
    assert.match(coverage, /2 \/ 8 schemas · 3 tables.*vorn_item2unavailable2.*vorn_job00.*vorn_shop14/);
    assert.match(text(planDigests(run())), /root mig-1 · parent none · staging only.*Unavailable/);
  });

  test('an audit measures and never approves', () => {
    // The state is a word that the code doesn't know, so it has to come through as it is. The
    // empty dimensions below test findings that carry nothing at all.
    const finding = { state: 'odd', metrics: { rows_examined: 7 }, blockers: ['A', 'B'] };
    // Fifty tables with five dimensions each make 250 findings, enough to go past the 200 that are
    // shown.
    const entries = Array.from({ length: 50 }, () => ({
      source_table: 't',
      dimensions: { a: finding, b: finding, c: {}, d: {}, e: {} },
    }));
    // Only one figure of the summary is given, so the others have to fall back without breaking
    // the markup.
    const shown = text(auditMarkup({ public_id: 'a', report: { summary: { tables_examined: 3 }, entries } }));
    assert.match(shown, /Tables3.*0 · review required.*odd7A, B.*50 table reports.*first 200 of 250.*REVIEW REQUIRED/);
    const plan = { plan_hash: 'h', status: 'paused' };
    // Only the first can be scanned. The others are held back in turn by a running status, a
    // missing plan hash and an offline transfer.
    const plans = [
      plan,
      { ...plan, status: 'running' },
      { status: 'ready' },
      { ...plan, summary: { offline_transfer: true } },
    ];
    assert.deepEqual(
      plans.map(one => isScannable(run(one))),
      [true, false, false, false],
    );
  });
});

describe('where the old outlets go', () => {
  // Company 1 has two outlets and company 2 has one. Only outlet 10 has a name, which an error
  // message below has to use.
  const tenants = {
    enterprises: [{ id: 1 }, { id: 2 }],
    shops: [
      { id: 10, enterprise_id: 1, shop_name: 'Dago' },
      { id: 11, enterprise_id: 1 },
      { id: 20, enterprise_id: 2 },
    ],
  };
  // Builds a new state on every call, because the tests change its sets and maps in place.
  const choice = () => {
    const state = newMigrationState();
    // The cast lets the inspection hold just the tenants, which are all that these tests give it.
    state.inspection = { tenants } as never;
    // The id decides whether an outlet may be merged into: 5, 6 and 7 may, 9 may not.
    const store = (id: number, company_id: number) => ({ id, company_id, name: `S${id}`, merge_eligible: id < 9 });
    // Outlets 5, 7 and 9 belong to company 50, and 6 belongs to 60, so a conflict between
    // companies can be set up.
    state.targets = { stores: [store(5, 50), store(6, 60), store(7, 50), store(9, 50)] };
    return state;
  };

  test('a company brings its outlets, but for those taken out before', () => {
    const state = choice();
    state.selectedEnterprises.add('1');
    followEnterprises(state);
    // Taking an outlet out means both steps: removing it from the selection, and noting it as
    // excluded so that it doesn't come back with its company.
    state.selectedShops.delete('11');
    state.excludedShops.add('11');
    state.selectedEnterprises.delete('1');
    followEnterprises(state);
    // Without its company no outlet stays selected, but the exclusion of 11 is kept for the next
    // step.
    assert.equal(state.selectedShops.size, 0);
    state.selectedEnterprises.add('1').add('2');
    followEnterprises(state);
    // Outlet 10 returns, 11 stays out, and 20 comes along with company 2.
    assert.deepEqual([...state.selectedShops], ['10', '20']);
    // Leaves company 2 chosen without any outlet, which the check has to notice although company 1
    // still has one.
    state.selectedShops.delete('20');
    assert.equal(lacksOutlet(state, mappingRows(state)), true);
  });

  test('merged outlets name their company, and all of one company go to the same', () => {
    const state = choice();
    state.selectedEnterprises.add('1');
    followEnterprises(state);
    const merge = (shop: string, storeId: string) => state.mappingChoices.set(shop, { action: 'merge', storeId });
    // Works the mappings out anew at each call, so every assertion sees the choices made just
    // before it. Each mapping becomes one phrase: source outlet, mode, target company, target
    // outlet.
    const mappings = () =>
      targetMappings(state, mappingRows(state)).map(
        one => `${one.source_shop_id} ${one.mapping_mode} ${one.target_company_id} ${one.target_store_id}`,
      );
    // Without any choice everything is created. The last entry has no source outlet, because it
    // stands for the company itself.
    assert.deepEqual(mappings(), ['10 create null null', '11 create null null', 'null create null null']);
    merge('10', '5');
    // Outlet 5 belongs to company 50, so the company's own entry changes to a merge into 50 too,
    // while outlet 11 is still created.
    assert.deepEqual(mappings(), ['10 merge 50 5', '11 create null null', 'null merge 50 null']);
    merge('11', '6');
    // Outlet 6 belongs to company 60, but outlet 10 already goes to 50, and one source company
    // can't be split between two.
    assert.throws(mappings, /must use the same Kuvo POS company/);
    // It has taken orders since.
    merge('10', '9');
    // Outlet 9 may not be merged into, so the choice counts as not made. Outlet 11 still points at
    // the other company, yet this message comes first.
    assert.throws(mappings, /Choose a Kuvo POS outlet for Dago\./);
    // The outlet id left over from an earlier merge has no effect once the action is to create.
    // The conflict is gone as well, since only outlet 11 is still merged.
    state.mappingChoices.set('10', { action: 'create', storeId: '5' });
    assert.equal(mappings()[0], '10 create null null');
  });
});
