/*
 * Drives the centre's list, plan panel and dialogs against a fetch that leaves every request open
 * until the test answers it by name. The tests thereby choose the order in which replies arrive,
 * and can hold one back while the operator moves on. They then compare the page, state.migration
 * and the list of sent requests with what should have come of it. Listeners are bound once for all
 * tests, while the migration state, the fetch and the request lists are new for each.
 */
import assert from 'node:assert/strict';
import { afterEach, before, beforeEach, describe, test } from 'node:test';
import { migrationSheets, migration as panel } from '../../../sandbox/console/panels/migration';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { $ } from '../../consoles/shell/markup';
import { state, stopAllTimers } from '../../consoles/shell/state';
import type { MigrationRun } from '../../shared/requests/service/migration/runs';
import { openMigrationActivation } from './activation';
import { bindMigrationCenter } from './center';
import { runMigrationEvidence } from './evidence';
import { openMigrationGoLive } from './go-live';
import { newMigrationState } from './migration-state';
import { invalidateMigrationPlan, openMigrationRun } from './plan';
import { renderMigrationPlan } from './plan-view';
import { issueMigrationPassword, openMigrationAccounts } from './run-accounts';
import { buildResyncPlan } from './run-commands';
import { refreshMigrationRuns } from './runs';
import { renderMigrationRuns } from './runs-table';
import { loadMigration } from './source';
import { commitMigrationPlan } from './start';

/**
 * A run that is ready by default, with its id as its plan hash, so that runs with different ids
 * also have different plans. What is passed in wins over the defaults.
 */
const run = (public_id: string, more: Partial<MigrationRun> = {}): MigrationRun => ({
  public_id,
  create_time: 1,
  status: 'ready',
  plan_hash: public_id,
  run_mode: 'live_staging',
  tables: [],
  ...more,
});

describe('the migration centre, while replies take their time', () => {
  usePage(`${panel}${migrationSheets}<div id="toast"></div>`);
  /** Requests on their way, by "METHOD /path below the migrations"; each is answered once. */
  let waiting: Map<string, (data: unknown, status?: number) => void>;
  // Unlike the waiting map, this keeps answered requests too, so a test can show that something
  // was sent once or not at all.
  let sent: string[];
  // Hands over the answering function without calling it: a test can answer at once or hold the
  // reply for later. A second request of the same name would take the place of the first in the
  // map, so the first has to be fetched from here before that.
  const asked = async (request: string) => {
    await until(() => waiting.has(request));
    const answer = waiting.get(request)!;
    waiting.delete(request);
    return answer;
  };
  // For effects that must not happen: there is nothing to wait for, so the page just gets a moment
  // in which they would show.
  const settle = () => new Promise(done => setTimeout(done, 10));
  const toast = () => $('#toast')!.textContent;

  before(bindMigrationCenter);
  beforeEach(() => {
    waiting = new Map();
    sent = [];
    // The state object itself is kept, since the modules under test import that same object; only
    // its contents are exchanged.
    Object.assign(state, { view: 'migration', migration: newMigrationState() });
    globalThis.fetch = (url, { method = 'GET', signal } = {}) =>
      new Promise((done, fail) => {
        // Like the real fetch, a request that is given up fails with the reason of its signal.
        signal?.addEventListener('abort', () => fail(signal.reason));
        // "/api/zorim/migrations/runs?x=1" read with GET becomes "GET runs". The query is dropped,
        // so requests that differ in nothing else share a name.
        const request = `${method} ${String(url).split('?')[0]!.replace('/api/zorim/migrations/', '')}`;
        sent.push(request);
        // Below 400 the reply is wrapped as data, from 400 on as error, so a test passes just the
        // inner part.
        waiting.set(request, (data, status = 200) =>
          done(Response.json(status < 400 ? { data } : { error: data }, { status })),
        );
      });
  });

  afterEach(() => {
    // A reading or timer left over from one test would otherwise reach into the state of the next.
    state.migration.refreshController?.abort();
    stopAllTimers();
  });

  test('commands for two runs wait side by side, and none is sent twice', async () => {
    state.migration.runs = ['a', 'b'].map(id => run(id, { status: 'paused', start_time: 1 }));
    renderMigrationRuns();
    // Searches by the present label, so finding "Checking saved data…" also shows that the button
    // has changed its text.
    const button = (id: string, label: string) =>
      [...document.querySelectorAll<HTMLButtonElement>(`[data-key="${id}"] button`)].find(
        ({ textContent }) => textContent === label,
      );
    button('a', 'Resume')!.click();
    button('b', 'Resume')!.click();
    assert.ok(button('a', 'Checking saved data…')!.disabled && button('b', 'Checking saved data…')!.disabled);
    (await asked('POST runs/a/resume'))({});
    await until(() => button('a', 'Resume'));
    // The answer for one run must not unlock the other, whose request is still open.
    assert.ok(button('b', 'Checking saved data…')!.disabled);
    // The refusal is followed by a read of the run itself. Since that says it is running, the
    // operator gets this news instead of an error.
    (await asked('POST runs/b/resume'))({ code: 'DODAVIV_RESUME_INVALID', message: 'No.' }, 409);
    (await asked('GET runs/b'))(run('b', { status: 'running' }));
    await until(() => toast() === 'Migration is already running. Progress will continue updating.');
    assert.deepEqual(
      sent.filter(request => request.startsWith('POST')),
      ['POST runs/a/resume', 'POST runs/b/resume'],
    );
  });

  test('the run that was pressed last is shown, with its own evidence', async () => {
    // Neither opening is awaited, so both reads are open at once and can be answered in the
    // opposite order.
    openMigrationRun('a');
    openMigrationRun('b');
    (await asked('GET runs/b'))(run('b'));
    (await asked('GET runs/a'))(run('a'));
    (await asked('GET runs/b/evidence-audits'))([]);
    // The late reply for the first run has been given by now; the moment is for it to do its harm,
    // if it could.
    await settle();
    assert.equal(state.migration.plan!.public_id, 'b');
    const scan = runMigrationEvidence('full');
    // Another run takes the panel while the scan is still out. The audit of the former one must
    // reach neither the list of audits nor the result area.
    renderMigrationPlan(run('c'));
    (await asked('POST runs/b/evidence-audits'))({ public_id: 'audit of b' });
    await scan;
    assert.deepEqual(state.migration.evidenceAudits, []);
    assert.doesNotMatch($('#migration-evidence-result')!.textContent, /REVIEW REQUIRED/);
  });

  test('a scan shows its checks, which only the single read has', async () => {
    renderMigrationPlan(run('b'));
    const scan = runMigrationEvidence('sample');
    // The reply to the scan carries just an id. The entries come with the second request, which
    // reads that audit.
    (await asked('POST runs/b/evidence-audits'))({ public_id: 'audit' });
    const entries = [{ source_table: 'vorn_item', dimensions: { status: { state: 'odd' } } }];
    (await asked('GET evidence-audits/audit'))({ public_id: 'audit', report: { entries } });
    await scan;
    // Table, dimension and state stand in neighbouring elements, and textContent joins them
    // without spaces: "vorn_item", "status" and "odd".
    assert.match($('#migration-evidence-result')!.textContent, /vorn_itemstatusodd/);
  });

  test('nothing starts while another run is read, and a failed reading brings the one before back', async () => {
    const start = $<HTMLButtonElement>('#migration-commit')!;
    // Two things at once: whether the start button is locked, and which run the list marks as the
    // current one.
    const shown = () => [start.disabled, document.querySelector('#migration-runs .current')?.getAttribute('data-key')];
    Object.assign(state.migration, { runs: [run('a'), run('b')], config: { commit_enabled: true } });
    renderMigrationRuns();
    renderMigrationPlan(run('a', { summary: { cutover_readiness: { status: 'ready' } } }));
    assert.deepEqual(shown(), [false, 'a']);
    const opening = openMigrationRun('b');
    // Called directly, past the locked button, so the function itself has to refuse as well.
    await commitMigrationPlan();
    assert.deepEqual([shown(), $('#migration-plan-result')!.textContent], [[true, 'b'], 'Reading b…']);
    (await asked('GET runs/b'))({ message: 'Not now.' }, 503);
    await opening;
    assert.deepEqual(shown(), [false, 'a']);
    // One request in all: no start was sent, and the former run came back without being read
    // again.
    assert.deepEqual(sent, ['GET runs/b']);
  });

  test("somebody else's preview becomes no plan below a choice of one's own", async () => {
    const preview = run('lentera', { status: 'previewing' });
    const refresh = async () => {
      const reading = refreshMigrationRuns(false);
      (await asked('GET runs'))([preview]);
      return reading;
    };
    // A company chosen by the operator means a plan of their own is being prepared, so the
    // previewing run in the list is left alone.
    state.migration.selectedEnterprises.add('senja');
    await refresh();
    assert.equal(state.migration.plan, null);
    // After a reload, say.
    state.migration.selectedEnterprises.clear();
    // Not awaited yet, because the run itself is read on the way and that request has to be
    // answered first.
    const reading = refresh();
    (await asked('GET runs/lentera'))(preview);
    await reading;
    assert.equal(state.migration.plan!.public_id, 'lentera');
  });

  test('a plan that took long leaves the run that was opened meanwhile', async () => {
    state.migration.runs = [run('a', { status: 'completed', start_time: 1 }), run('b')];
    const building = buildResyncPlan('a', 'final_cutover');
    const late = await asked('POST runs/a/resync');
    // The operator opens another run while the new plan is still being built.
    openMigrationRun('b');
    (await asked('GET runs/b'))(run('b'));
    await until(() => state.migration.plan);
    late(run('new'));
    (await asked('GET runs'))([run('new'), run('a'), run('b')]);
    // After the list, the run on screen is read again, not the new one.
    (await asked('GET runs/b'))(run('b'));
    await building;
    assert.equal(state.migration.plan!.public_id, 'b');
    // The new plan stays out of the panel, so the message has to say where it can be found.
    assert.match(toast(), /^The new plan new is in the list/);
  });

  test('an installed package opens by itself only where nothing is under review', async () => {
    // The event is cancelable, and dispatchEvent returns false once a listener has called
    // preventDefault. That return value is what the test looks at.
    const ready = (isAsked: boolean) =>
      document.dispatchEvent(
        new CustomEvent('nalvo-transfer-ready', { detail: { public_id: 'new', isAsked }, cancelable: true }),
      );
    const reloaded = async () => {
      (await asked('GET config'))({});
      (await asked('GET runs'))([run('new'), run('b')]);
    };
    renderMigrationPlan(run('b'));
    // Cancelled, because a plan is on screen and nobody has asked for the new one.
    assert.equal(ready(false), false);
    await reloaded();
    (await asked('GET runs/b'))(run('b'));
    await settle();
    assert.equal(state.migration.plan!.public_id, 'b');
    // This time the operator has asked for it, so it opens although another plan is on screen.
    ready(true);
    await reloaded();
    (await asked('GET runs/b'))(run('b'));
    (await asked('GET runs/new'))(run('new'));
    await until(() => state.migration.plan!.public_id === 'new');
    // With nothing on screen, the package opens unasked and the event isn't cancelled.
    Object.assign(state.migration, newMigrationState());
    assert.equal(ready(false), true);
    await reloaded();
    const late = await asked('GET runs/new');
    let scrolls = 0;
    // Replaced before the held reply is given, so that it counts the scrolling which comes with
    // the plan's arrival.
    $('#migration-plan-panel')!.scrollIntoView = () => void scrolls++;
    late(run('new'));
    await until(() => state.migration.plan);
    assert.equal(scrolls, 1);
  });

  test('only the results that were accepted can be activated, and only they show afterwards', async () => {
    // The store below refers to this tuple by its key "t" and requests it active, which makes
    // "active" the accepted decision of the choice.
    const tuple = { tuple_key: 't', values: { status: 1 }, tenant_count: 1 };
    const readiness = {
      public_id: 'a',
      status: 'ready',
      acceptance: { status: 'accepted' },
      observed_status_tuples: { shop: [tuple] },
      tenant_intent: { stores: [{ status_tuple_key: 't', requested_active: true }] },
    };
    const opening = openMigrationActivation('a');
    (await asked('GET runs/a/activation'))(readiness);
    await opening;
    const execute = $<HTMLButtonElement>('#activation-execute')!;
    const choice = $<HTMLSelectElement>('[data-tuple-kind="shop"]')!;
    const choose = (value: string) => {
      choice.value = value;
      // It has to bubble, because the listener sits on the details area and not on the choice.
      choice.dispatchEvent(new Event('change', { bubbles: true }));
      return execute.disabled;
    };
    // The array is evaluated from left to right: the choice starts at the accepted "active",
    // "inactive" locks the button, and going back to "active" frees it.
    assert.deepEqual([choice.value, choose('inactive'), choose('active')], ['active', true, false]);
    execute.click();
    // Changed after the press. The activation goes on, since it compares accepted results and not
    // choices, but this decision must not show up as if it had been activated.
    choose('inactive');
    (await asked('GET runs/a/activation'))(readiness);
    (await asked('POST runs/a/activate'))({});
    (await asked('GET runs/a/activation'))({ ...readiness, status: 'activated' });
    // The final drawing starts from an empty area, so the old element leaves the page and the
    // choice has to be looked up again.
    await until(() => !choice.isConnected);
    assert.equal($<HTMLSelectElement>('[data-tuple-kind="shop"]')!.value, 'active');
    document.querySelector<HTMLDialogElement>('#migration-activation-dialog')!.close();
  });

  test('a staged activation stops at what a colleague has accepted, and keeps what is typed meanwhile', async () => {
    // The same readiness but for the accepted decision, so that one call can play the colleague
    // who changed it.
    const accepted = (requested_active: boolean) => ({
      public_id: 'a',
      status: 'ready',
      acceptance: { status: 'accepted' },
      staged_tenants: { companies: [{ target_company_id: 1, name: 'Senja' }] },
      observed_status_tuples: { shop: [{ tuple_key: 't', values: { status: 1 }, tenant_count: 1 }] },
      tenant_intent: { stores: [{ status_tuple_key: 't', requested_active }] },
    });
    const button = (name: string) => $<HTMLButtonElement>(`#activation-${name}`)!;
    const name = () => $<HTMLInputElement>('#activation-operator-name')!;
    const openFor = async (id: string) => {
      const opening = openMigrationActivation(id);
      (await asked(`GET runs/${id}/activation`))(accepted(true));
      await opening;
    };
    await openFor('a');
    button('execute').click();
    // The screen was drawn with true and this read says false, so the press ends without an
    // activation.
    (await asked('GET runs/a/activation'))(accepted(false));
    await until(() => !button('execute').disabled);
    assert.match(toast(), /^Other results were accepted meanwhile/);
    // An open modal dialog lies above the rest of the page, so the message can be seen only from
    // inside it.
    assert.ok($('dialog[open] #toast'), 'the dialog would lie over it');
    // The choice stood at the formerly accepted "active". That wasn't a decision of the operator's
    // own, so it follows the colleague's.
    assert.equal($<HTMLSelectElement>('[data-tuple-kind="shop"]')!.value, 'inactive');

    name().value = 'Galih';
    button('provision-operator').click();
    const provisioned = await asked('POST runs/a/operators');
    // Draws the form anew while the provisioning is still out. Both the typed name and the lock
    // have to outlast that.
    button('refresh').click();
    (await asked('GET runs/a/activation'))(accepted(false));
    await settle();
    assert.deepEqual([name().value, button('provision-operator').disabled], ['Galih', true]);
    provisioned({});
    (await asked('GET runs/a/activation'))(accepted(false));
    await until(() => !button('provision-operator').disabled);
    // The name was still the one that had been sent, so success empties it for the next
    // administrator.
    assert.equal(name().value, '');

    button('execute').click();
    const late = await asked('GET runs/a/activation');
    // The first run's check is held while the dialog moves on to the second, whose button must not
    // be locked by it.
    await openFor('b');
    assert.equal(button('execute').disabled, false);
    late(accepted(true));
    await settle();
    // Reads end in "/activation" and don't match. What is ruled out is the request that activates.
    assert.ok(sent.every(request => !request.endsWith('/activate')));
    document.querySelector<HTMLDialogElement>('#migration-activation-dialog')!.close();
  });

  test('a staged activation whose reply got lost is shown as done, and not offered again', async () => {
    const readiness = { public_id: 'a', status: 'ready', acceptance: { status: 'accepted' } };
    const opening = openMigrationActivation('a');
    (await asked('GET runs/a/activation'))(readiness);
    await opening;
    const execute = () => $<HTMLButtonElement>('#activation-execute')!;
    const artifact = () => $<HTMLInputElement>('#activation-review-artifact')!;
    artifact().value = 'Ticket 7';
    execute().click();
    // The check before the activation gets no real answer. The readiness is then read once more,
    // which fails too, and so is the list.
    (await asked('GET runs/a/activation'))({ message: 'Gateway.' }, 504);
    (await asked('GET runs/a/activation'))({ message: 'Gateway.' }, 504);
    (await asked('GET runs'))([]);
    await until(() => !execute().disabled);
    // With no newer data the form is drawn from the old, and what was typed is still there for a
    // second try.
    assert.equal(artifact().value, 'Ticket 7');
    execute().click();
    (await asked('GET runs/a/activation'))(readiness);
    // The activation itself got lost this time, while the next read shows that it was done.
    (await asked('POST runs/a/activate'))({ message: 'Gateway.' }, 504);
    (await asked('GET runs/a/activation'))({ ...readiness, status: 'activated', acceptance: { status: 'activated' } });
    (await asked('GET runs'))([run('a', { summary: { activation: { status: 'activated' } } })]);
    await until(() => state.migration.runs.length);
    await settle();
    // Locked because the run is activated, no longer because of a request: the button has its own
    // label back.
    assert.deepEqual([execute().disabled, execute().textContent], [true, 'Activate atomically']);
    document.querySelector<HTMLDialogElement>('#migration-activation-dialog')!.close();
  });

  test('a next cycle whose reply got lost is in the list, and no second one is offered', async () => {
    state.migration.runs = [run('a', { status: 'completed', start_time: 1 })];
    renderMigrationRuns();
    const resync = () => $<HTMLButtonElement>('[data-run="a"][data-run-action="full_refresh"]');
    assert.ok(resync());
    const pressed = buildResyncPlan('a', 'full_refresh');
    (await asked('POST runs/a/resync'))({ message: 'Gateway.' }, 504);
    // The list holds a run whose parent is the first one, which is how the lost reply turns out to
    // have been a success.
    (await asked('GET runs'))([run('b', { status: 'previewing', parent_public_id: 'a' }), ...state.migration.runs]);
    await pressed;
    // With its next cycle in the list, the completed run no longer offers to start one.
    assert.equal(resync(), null);
  });

  test('a plan of an earlier choice does not come back by itself', async () => {
    renderMigrationPlan(run('a', { status: 'previewing' }));
    // The operator has changed the choice, which drops the plan although its preview is still
    // under way on the server.
    invalidateMigrationPlan();
    const refresh = refreshMigrationRuns(false);
    // Both runs could be taken up. The dropped one is passed over, and the running one is read and
    // shown.
    (await asked('GET runs'))([run('a', { status: 'previewing' }), run('b', { status: 'running' })]);
    (await asked('GET runs/b'))(run('b', { status: 'running' }));
    await refresh;
    assert.equal(state.migration.plan!.public_id, 'b');
    assert.equal(sent.includes('GET runs/a'), false);
  });

  test('a run that a colleague has cleaned away leaves the panel', async () => {
    Object.assign(state.migration, { runs: [run('a')], config: { commit_enabled: true } });
    renderMigrationPlan(run('a', { summary: { cutover_readiness: { status: 'ready' } } }));
    const refresh = refreshMigrationRuns(true);
    (await asked('GET runs'))([]);
    // A run that is not found empties the panel and locks the start, and the refresh as a whole
    // still counts as a success.
    (await asked('GET runs/a'))({ message: 'This migration was not found.' }, 404);
    await refresh;
    assert.deepEqual(
      [state.migration.plan, $<HTMLButtonElement>('#migration-commit')!.disabled, toast()],
      [null, true, 'Migration runs refreshed.'],
    );
  });

  test('a second reading joins the first, and a forced one takes its place in silence', async () => {
    const polls = [refreshMigrationRuns(false), refreshMigrationRuns(false)];
    // The fake fetch notes a request as soon as it is called, so one entry shows that the second
    // call has joined the first.
    assert.deepEqual(sent, ['GET runs']);
    // Taken before the forced reading starts, which sends a request of the same name.
    const late = await asked('GET runs');
    const forced = refreshMigrationRuns(true);
    (await asked('GET runs'))([run('new')]);
    await forced;
    // The older reply comes last, with an older list, and must neither replace the new one nor say
    // anything.
    late([run('old')]);
    await Promise.all(polls);
    assert.deepEqual([state.migration.runs[0]!.public_id, toast()], ['new', 'Migration runs refreshed.']);
  });

  test('a run that has just started is watched, and its companies leave the choice for the next plan', async () => {
    Object.assign(state.migration, { runs: [run('a')], config: { commit_enabled: true } });
    // Two companies are chosen, but the plan covers just the first.
    for (const company of ['senja', 'lentera']) state.migration.selectedEnterprises.add(company);
    renderMigrationPlan(run('a', { scope: { enterprise_ids: ['senja'] } }));
    const poll = refreshMigrationRuns(false);
    // This list was asked for before the start and still shows the run as not started. It is
    // answered last, when it must not end the watching.
    const early = await asked('GET runs');
    const start = commitMigrationPlan();
    (await asked('POST runs/a/start'))({ status: 'queued' });
    (await asked('GET runs'))([run('a', { status: 'queued' })]);
    (await asked('GET runs/a'))(run('a', { status: 'queued' }));
    early([run('a')]);
    await Promise.all([poll, start]);
    assert.ok(state.timers.has('migration'));
    // The first company is part of the started run; the second one is left for the next plan.
    assert.deepEqual([...state.migration.selectedEnterprises], ['lentera']);
  });

  test('a plan that became ready while another view was open can be started as soon as the operator is back', async () => {
    const summary = { cutover_readiness: { status: 'ready' } };
    // The panel still shows the plan as previewing from before the operator went to another view.
    renderMigrationPlan(run('a', { status: 'previewing' }));
    const opening = loadMigration();
    (await asked('GET config'))({ commit_enabled: true });
    (await asked('GET targets'))([]);
    (await asked('GET runs'))([run('a', { summary })]);
    await opening;
    // The list tells that the run has changed, so it is read anew, and its readiness unlocks the
    // start.
    (await asked('GET runs/a'))(run('a', { summary }));
    await until(() => !$<HTMLButtonElement>('#migration-commit')!.disabled);
  });

  test('a password leaves the page with its dialog, and a late one never enters it', async () => {
    const account = { id: 7, name: 'Galih', role: 'staff', can_issue_password: true };
    const details = () => document.querySelector('#migration-accounts-details')!.textContent;
    const openFor = async (id: string) => {
      const opening = openMigrationAccounts(id);
      (await asked(`GET runs/${id}/accounts`))({ accounts: [account] });
      await opening;
    };
    // Presses and gives back the answering function, so the caller decides when the password
    // arrives.
    const issue = async (id: string) => {
      issueMigrationPassword('7');
      return asked(`POST runs/${id}/accounts/7/temporary-password`);
    };
    await openFor('a');
    (await issue('a'))({ temporary_password: 'first-secret' });
    await until(() => details().includes('first-secret'));
    document.querySelector<HTMLDialogElement>('#migration-accounts-dialog')!.close();
    // The dialog's close event comes a little later than the call, so the emptied text has to be
    // waited for.
    await until(() => !details().includes('first-secret'));
    assert.equal(state.migration.accounts, null);

    await openFor('a');
    const late = await issue('a');
    await openFor('b');
    // The password belongs to the first run, while the dialog now shows the second. It must get
    // neither into the text nor into the state.
    late({ temporary_password: 'late-secret' });
    await settle();
    assert.doesNotMatch(details(), /secret/);
    assert.equal(state.migration.accounts!.secret, null);
  });

  test('one password at a time, and one whose reply got lost has to be made again', async () => {
    const people = [7, 8].map(id => ({ id, name: `Person ${id}`, role: 'staff', can_issue_password: true }));
    // Looked up at each call, since the accounts are read and drawn again after a password has
    // been made.
    const buttons = () => [...document.querySelectorAll<HTMLButtonElement>('#migration-accounts-details [data-issue]')];
    const opening = openMigrationAccounts('a');
    (await asked('GET runs/a/accounts'))({ accounts: people });
    await opening;
    buttons()[0]!.click();
    (await asked('POST runs/a/accounts/7/temporary-password'))({ temporary_password: 'first-secret' });
    (await asked('GET runs/a/accounts'))({ accounts: people });
    await until(() => !buttons()[1]!.disabled);
    const details = () => $('#migration-accounts-details')!.textContent!;
    assert.match(details(), /first-secret/);
    // Starts the count anew, so that the last check covers the second round alone.
    sent = [];
    buttons()[0]!.click();
    assert.deepEqual(
      buttons().map(({ disabled }) => disabled),
      [true, true],
    );
    // Called past the locked button. It has to end without a request; one of its own would never
    // be answered here, and the wait would not end.
    await issueMigrationPassword('8');
    (await asked('POST runs/a/accounts/7/temporary-password'))({ message: 'Gateway.' }, 504);
    (await asked('GET runs/a/accounts'))({ accounts: people });
    await until(() => !buttons()[1]!.disabled);
    assert.match(toast(), /^Gateway\. The old password may have ended/);
    // After a lost reply the first password may have been replaced already, so it is no longer
    // shown as if it still worked.
    assert.doesNotMatch(details(), /first-secret/);
    assert.equal(sent.filter(request => request.startsWith('POST')).length, 1);
    document.querySelector<HTMLDialogElement>('#migration-accounts-dialog')!.close();
  });

  test('a go-live whose reply got lost is followed, and the list learns of it though the dialog is closed', async () => {
    const dialog = document.querySelector<HTMLDialogElement>('#migration-go-live-dialog')!;
    openMigrationGoLive('a');
    (await asked('GET runs/a/go-live'))({ status: 'ready', companies: [{ id: 1, name: 'Senja' }] });
    await until(() => $('#migration-go-live-now'));
    $('#migration-go-live-now')!.click();
    (await asked('POST runs/a/go-live'))({ message: 'Gateway.' }, 504);
    // The lost reply leads to a read instead of a second start. It finds a running job, which is
    // then followed.
    (await asked('GET runs/a/go-live'))({ activation_job: { status: 'running' } });
    const reading = await asked('GET runs/a/go-live');
    assert.match($('#migration-go-live-details')!.textContent!, /^Checking data and enabling outlets/);
    // Closed in the middle of the following. The readings go on until the run is live, so that the
    // list can be brought up to date.
    dialog.close();
    reading({ activation_job: { status: 'running' } });
    (await asked('GET runs/a/go-live'))({ status: 'activated' });
    (await asked('GET runs'))([run('a', { summary: { activation: { status: 'activated' } } })]);
    await until(() => state.migration.runs.length);
    assert.equal(sent.filter(request => request.startsWith('POST')).length, 1);
  });

  test("a late answer to one merchant's go-live leaves the dialog of another alone", async () => {
    const dialog = document.querySelector<HTMLDialogElement>('#migration-go-live-dialog')!;
    const details = () => $('#migration-go-live-details')!.textContent!;
    const openFor = async (id: string, name: string) => {
      openMigrationGoLive(id);
      (await asked(`GET runs/${id}/go-live`))({ status: 'ready', companies: [{ id: 1, name }] });
      await until(() => details().includes(name));
    };
    await openFor('a', 'Senja');
    $('#migration-go-live-now')!.click();
    const late = await asked('POST runs/a/go-live');
    dialog.close();
    await openFor('b', 'Fajar');
    // The answer for the first run arrives while the second one's dialog is open. It is followed
    // in the background, without drawing.
    late({ status: 'queued' });
    // The list still learns when the first one is live.
    (await asked('GET runs/a/go-live'))({ status: 'activated' });
    (await asked('GET runs'))([]);
    assert.match(details(), /Fajar/);
    $('#migration-go-live-now')!.click();
    (await asked('POST runs/b/go-live'))({ message: 'Try again in five minutes.' }, 503);
    // This time the read says that nothing has begun, so the message of the refusal is shown and
    // the button is offered again.
    (await asked('GET runs/b/go-live'))({ status: 'ready', companies: [{ id: 1, name: 'Fajar' }] });
    await until(() => details().startsWith('Try again in five minutes.'));
    assert.ok($('#migration-go-live-now'));
    dialog.close();
  });

  test('typed passwords and PINs go with the dialog, and when the page is hidden', async () => {
    const secrets = () => [
      ...document.querySelectorAll<HTMLInputElement>('#migration-activation-details [type="password"]'),
    ];
    const type = () => {
      for (const field of secrets()) field.value = '7070';
    };
    const opening = openMigrationActivation('a');
    (await asked('GET runs/a/activation'))({ public_id: 'a', staged_tenants: { companies: [{ name: 'Senja' }] } });
    await opening;
    // Keeps the elements themselves, so their values can still be looked at once they have left
    // the page.
    const fields = secrets();
    // The password and the PIN of the new administrator, and the same two for the test.
    assert.equal(fields.length, 4);
    type();
    // The browser's own property can't be assigned to, so one on the document itself is put before
    // it.
    Object.defineProperty(document, 'hidden', { value: true, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
    assert.ok(fields.every(({ value }) => !value));
    type();
    document.querySelector<HTMLDialogElement>('#migration-activation-dialog')!.close();
    await until(() => !secrets().length);
    // Both have to hold: the inputs have left the page, and their values were emptied as well.
    assert.ok(fields.every(({ value }) => !value));
    assert.equal(state.migration.activation, null);
  });

  test('going live is followed where it stands, and never begun again', async () => {
    const details = () => document.querySelector('#migration-go-live-details')!.textContent;
    const dialog = document.querySelector<HTMLDialogElement>('#migration-go-live-dialog')!;
    openMigrationGoLive('a');
    const late = await asked('GET runs/a/go-live');
    dialog.close();
    // The dialog was closed before this reply, so it must not fill the details area.
    late({ status: 'ready', companies: [{ id: 1, name: 'Senja' }] });
    await settle();
    assert.equal(details(), '');
    openMigrationGoLive('a');
    // A job is already running, so opening the dialog goes straight to following it.
    (await asked('GET runs/a/go-live'))({ activation_job: { status: 'running' } });
    const failed = { status: 'failed', error: { code: 'IMAGES', message: 'One is missing.' } };
    (await asked('GET runs/a/go-live'))({ activation_job: failed });
    // The code and the message of the failed job are joined into one line.
    await until(() => details() === 'IMAGES. One is missing.');
    // Opening the dialog and following the job send reads alone; a start would need a press.
    assert.ok(sent.every(request => request.startsWith('GET')));
    dialog.close();
  });
});
