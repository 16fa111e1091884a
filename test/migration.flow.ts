/*
 * Takes old companies through the migration centre, from the choice of a company to orders in the
 * outlets that came over. The tests share one signed-in page and its growing list of runs, so each
 * makes a new choice, and those that follow a run keep the id that start() returns to find its
 * row. Between them they cover staged and live runs, a pause, an outdated plan, a lost reply and a
 * failure half-way. Sales are made outside the centre's page, under the accounts that the
 * migration opened.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { type Course, OLD_COMPANIES } from '../sandbox/service/families/migration/runs/old-companies';
import { SETTLED_AFTER_MS } from '../src/shared/page/steady-list';
import { eventually, holdRequests, useProgram } from './program';

const PASSWORD = 'kopi-nusantara';

describe('merchants come over from the earlier system', () => {
  const program = useProgram();
  let page: Page;
  before(async () => {
    page = await openCentre('putri@kuvo.example');
  });

  async function openCentre(username: string): Promise<Page> {
    const centre = await program.desktop();
    await centre.goto(`${program.sandbox.browserUrl}/zorim`);
    await centre.fill('#login-username', username);
    await centre.fill('#login-password', PASSWORD);
    await centre.click('#login-button');
    await centre.click('[data-view="migration"]');
    // The adapter's name is filled in once the view has its data, so callers get a page that is
    // ready for a choice.
    await centre.locator('#migration-adapter', { hasText: 'vorn' }).waitFor();
    return centre;
  }

  /** A button that has only just come to its place takes no press. */
  const press = async (run: string, name: string) => {
    const button = rowOf(run).getByRole('button', { name, exact: true });
    // The pause counts from the moment the button is there; started earlier, it could run out
    // before the button has appeared.
    await button.waitFor();
    await page.waitForTimeout(SETTLED_AFTER_MS);
    await button.click();
  };
  const rowOf = (run: string) => page.locator(`#migration-runs tr[data-key="${run}"]`);
  const status = (text: string) => page.locator('#migration-plan-status', { hasText: text }).waitFor();
  const said = (text: string) => page.locator('#toast', { hasText: text }).waitFor();

  /** A short history, so that nobody waits for it. */
  async function choose(course: Course, isStaged = false): Promise<void> {
    // Companies are picked by how their migration will go, so a test names the course it needs and
    // not the company.
    const { name } = OLD_COMPANIES.find(company => company.course === course)!;
    await Promise.all([
      said('Every accessible DodaVIV application table was classified.'),
      page.click('#migration-inspect-source'),
    ]);
    await page.locator('#migration-enterprises').getByText(name).click();
    // The box is the reverse of the argument: ticked for a live run, cleared for a staged one.
    await page.setChecked('#migration-live-staging', !isStaged);
    // The range begins at midnight of the previous UTC day. At 15:00 UTC that is 39 hours back, so
    // the history is never shorter than a day.
    const yesterday = new Date(Date.now() - 24 * 3_600_000).toISOString();
    await page.fill('#migration-range-start', `${yesterday.slice(0, 10)}T00:00`);
  }

  /** Returns the run that the reviewed plan became. */
  async function start(): Promise<string> {
    await page.click('#migration-build-plan');
    // The commit button is enabled only when the plan is ready, and the press waits for that. The
    // listener for the message is already in place by then.
    await Promise.all([
      said('Migration queued from the exact reviewed plan.'),
      page.locator('#migration-commit:enabled').click(),
    ]);
    // The new run is the current row, and its key is the id by which rowOf() and press() find it
    // later.
    return (await page.locator('#migration-runs tr.current').getAttribute('data-key'))!;
  }

  test('staged outlets open as decided, and not before everything is', async () => {
    await choose('goes through', true);
    const run = await start();
    await status('COMPLETED');
    await press(run, 'Staged activation');
    const sheet = page.locator('#migration-activation-details');
    const fill = async (fields: Record<string, string>) => {
      for (const [name, value] of Object.entries(fields)) await page.fill(`#activation-${name}`, value);
    };
    // Builds the field names from a prefix: "operator" gives operator-password and operator-pin.
    // The "test" fields get the same values, as the proof is a sign-in with what the operator was
    // just given.
    const secrets = (of: string) => ({ [`${of}-password`]: 'rahasia-2026', [`${of}-pin`]: '7070' });
    await fill({ 'operator-name': 'Tari', 'operator-email': 'tari@senja.example', ...secrets('operator') });
    await page.click('#activation-provision-operator');
    await sheet.getByText('tari@senja.example · company').waitFor();
    await fill(secrets('test'));
    await page.click('#activation-test-operator-button');
    await sheet.getByText('1 current proof').waitFor();

    const decide = (tuple: string, result: string) => sheet.getByLabel(`Result for ${tuple}`).selectOption(result);
    await decide('enterprise_status=1 · audit_status=NULL', 'active');
    await decide('shop_status=1 · is_delete=0', 'active');
    // The confirmation contains the id of the run, so it cannot be a fixed text.
    await fill({ 'review-artifact': 'OPS-17', confirmation: `ACTIVATE ${run}` });
    // Two of the three tuples are decided so far. The acceptance must be refused until the last
    // one, shop_status=3, has its answer too.
    await Promise.all([
      said('Choose active or inactive for every shop status tuple.'),
      page.click('#activation-accept'),
    ]);
    await decide('shop_status=3 · is_delete=0', 'inactive');
    await Promise.all([said('Exact staged activation acceptance recorded.'), page.click('#activation-accept')]);
    await page.click('#activation-execute');
    await sheet.getByText('The accepted tenant status decisions are now live.').waitFor();
    await page.keyboard.press('Escape');
    // One outlet takes the order and the other refuses it, which shows that the decisions reached
    // the service and not just the sheet.
    assert.deepEqual(await salesOf('tari@senja.example', 'rahasia-2026'), { 'Senja Dago': 201, 'Senja Braga': 409 });
  });

  /** What the service answers to an order in each of the person's outlets. */
  async function salesOf(email: string, password: string): Promise<Record<string, number>> {
    const { request } = await program.window({});
    const address = (path: string) => `${program.sandbox.browserUrl}${path}`;
    await request.post(address('/auth/login'), { data: { email, password } });
    const { stores } = await (await request.get(address('/api/bootstrap'))).json();
    const answers: Record<string, number> = {};
    for (const { id, name } of stores) {
      // Orders the first item of the outlet; an outlet without items would make this throw instead
      // of giving an answer.
      const items = await (await request.get(address(`/api/resources/items?store_id=${id}`))).json();
      const lines = [{ item_id: items.data[0].id, quantity: 1 }];
      const order = { store_id: id, channel: 'pickup', lines };
      // Playwright does not throw on a refusal, so a 409 is recorded like a 201. Answers are kept
      // by outlet name, which therefore has to be unique within the company.
      answers[name] = (await request.post(address('/api/orders'), { data: order })).status();
    }
    return answers;
  }

  test('planned, started, left and taken up again, live, and somebody sells a coffee', async () => {
    await choose('goes through');
    const run = await start();
    await status('RUNNING');
    await press(run, 'Pause');
    await rowOf(run).getByText('paused').waitFor();
    // A reload forgets which run was open. The button that carries the run's own id opens it
    // again, and the status must then still be PAUSED.
    await page.reload();
    await page.click('[data-view="migration"]');
    await press(run, run);
    await status('PAUSED');
    await press(run, 'Resume');
    await status('COMPLETED');

    await press(run, 'Go live');
    await page.click('#migration-go-live-now');
    const galih = page.locator('#migration-accounts-dialog tr', { hasText: 'Galih Samudra' });
    await galih.getByText('Generate temporary password').click();
    // Read before the dialog closes, because closing removes the password from the page.
    const secret = await page.locator('#issued-temporary-password').textContent();
    await page.keyboard.press('Escape');
    await page.locator('#issued-temporary-password').waitFor({ state: 'detached' });
    await rowOf(run).getByText('activated').waitFor();
    await sellCoffee('galih@senja.example', secret!);
  });

  async function sellCoffee(email: string, secret: string): Promise<void> {
    const register = await program.desktop();
    await register.goto(`${program.sandbox.browserUrl}/app`);
    await register.fill('#login-form [name="email"]', email);
    await register.fill('#login-form [name="password"]', secret);
    await register.click('#login-form [type="submit"]');
    // A temporary password is good for getting in but not for working: the person has to set an
    // own one, typed twice, before the register appears.
    for (const field of ['password', 'confirm_password'])
      await register.fill(`#temporary-password-form [name=${field}]`, 'milik-sendiri');
    await register.click('#temporary-password-form [type=submit]');
    await register.locator('.register-shell').waitFor();
    await register.getByRole('button', { name: 'Take Away', exact: true }).click();
    await register.getByRole('button', { name: 'Add items' }).click();
    await register.locator('.product-card', { hasText: 'Coffee' }).first().click();
    await register.getByRole('button', { name: 'Pay', exact: true }).click();
    await register.click('[data-method-key="cash"]');
    await Promise.all([
      register.locator('#toast-stack').getByText('Payment').waitFor(),
      register.click('[data-checkout-key="pay"]'),
    ]);
  }

  test('a plan of an earlier choice neither appears nor starts', async () => {
    // Holds back the request for a plan, so that the choice can change while it is on its way. The
    // pattern ends at "plans" and leaves other requests alone, such as the refresh of the runs.
    const letGo = await holdRequests(page, 'POST', /\/migrations\/plans$/);
    await choose('has workflow gaps');
    await page.click('#migration-build-plan');
    await page.locator('#migration-shops label').first().click();
    letGo();
    await said('Selection changed while the plan was building.');
    // The next readings find it in the list, but leave it there.
    await Promise.all([said('Migration runs refreshed.'), page.click('#migration-refresh-runs')]);
    // This wait is over at once if nothing matches, so it means something only after the refresh
    // has been reported.
    await page.locator('#migration-runs').getByText('previewing').waitFor({ state: 'detached' });
    assert.match((await page.locator('#migration-plan-result').textContent())!, /Build a fresh plan for/);
    assert.ok(await page.locator('#migration-commit').isDisabled());
  });

  test('a start whose reply was lost is not made twice', async () => {
    await choose('has workflow gaps');
    // The service handles the start, but its reply is cut off, and just once: a second attempt
    // gets through. The page must then recognise the run it already has.
    program.sandbox.addFault({ match: '^POST /api/zorim/migrations/runs/.*/start$', cut: 'after', times: 1 });
    const rows = page.locator('#migration-runs tbody tr');
    // Earlier tests have left runs in the list, so the check is for exactly one more than now. Two
    // more would mean that the retry started another.
    const runs = await rows.count();
    await page.click('#migration-build-plan');
    await Promise.all([
      said('Migration queued from the exact reviewed plan.'),
      page.locator('#migration-commit:enabled').click(),
    ]);
    // The run moves on by itself, so either state may be the one on the page by now.
    await page.locator('#migration-commit-state', { hasText: /QUEUED|MIGRATING/ }).waitFor();
    assert.ok(await page.locator('#migration-commit').isDisabled());
    await eventually(() => rows.count(), runs + 1);
  });

  test('a run that stops says where, and its counts go on from there', async () => {
    await choose('stops half-way');
    const run = await start();
    const counts: number[] = [];
    const watch = async (until: string) => {
      const shown = page.locator('#migration-plan-status', { hasText: until });
      // isVisible() answers at once instead of waiting, which lets the loop take a reading every
      // 200 ms until the state appears.
      while (!(await shown.isVisible())) {
        const line = (await page.locator('.run-progress header p').textContent())!;
        // A line without a count reads as 0, and "1,234" becomes 1234. The zero is harmless at the
        // start, but after a higher count it would break the rising order checked below.
        const [, rows = '0'] = /Rows processed: ([\d,]+)/.exec(line) ?? [];
        counts.push(Number(rows.replaceAll(',', '')));
        await page.waitForTimeout(200);
      }
    };
    await watch('FAILED');
    await page.locator('.findings', { hasText: /SOURCE_CONNECTION_LOST · vorn_order\.order_/ }).waitFor();
    await press(run, 'Resume');
    await watch('COMPLETED');
    // Both watches write to one list, so a count that began again after the resume would show: 0,
    // 800, 0 sorts to 0, 0, 800 and differs. Equal neighbours pass. toSorted() returns a copy and
    // leaves the readings as they were taken.
    assert.deepEqual(
      counts,
      counts.toSorted((one, other) => one - other),
    );
  });
});
