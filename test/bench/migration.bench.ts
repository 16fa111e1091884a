/*
 * Times how long the migration view takes to show fresh data while one migration runs among fifty.
 * The runs are planned through the API, the last of them is started and opened, and refreshTimes
 * then works inside the page. It first collects real replies and afterwards plays them back
 * through a replaced fetch, so the time of the service isn't in the figure.
 */
import type { MigrationRun } from '../../src/shared/requests/service/migration/runs';
import { type Measure, milliseconds, percentile } from './measurement';

const RUNS = 50;
const API = '/api/zorim/migrations';

/** A migration of 220 tables goes on among fifty others, and somebody watches it. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage({ viewport: { width: 1440, height: 900 } });
  const address = (path: string) => `${sandbox.browserUrl}${path}`;
  const { email: username, password } = sandbox.accounts.find(account => account.email.startsWith('putri@'))!;
  await page.request.post(address('/api/zorim/login'), { data: { username, password } });
  const send = async <Data>(path: string, data: object): Promise<Data> =>
    (await (await page.request.post(address(`${API}/${path}`), { data })).json()).data;
  const scope = { enterprise_ids: ['70388'], shop_ids: ['81120', '81121', '81122'], include_lifetime: true };
  const request = { ...scope, run_mode: 'live_staging', timezone: 'Asia/Jakarta', target_mappings: [] };
  const plans: MigrationRun[] = [];
  // The plans are made one after another, so the last of the array is also the last one requested.
  for (let plan = 0; plan < RUNS; plan++) plans.push(await send<MigrationRun>('plans', request));
  const { public_id } = plans.at(-1)!;
  const read = async (): Promise<MigrationRun> =>
    (await (await page.request.get(address(`${API}/runs/${public_id}`))).json()).data;
  // The run is started only once its preview has ended, and the hash is read anew after that,
  // since the one in the first reply belongs to a plan still in the making.
  while ((await read()).status === 'previewing') await page.waitForTimeout(500);
  await send(`runs/${public_id}/start`, { plan_hash: (await read()).plan_hash });
  await page.goto(address('/zorim#migration'));
  await page.click(`[data-run="${public_id}"]`);
  await page.locator('#migration-plan-status', { hasText: 'RUNNING' }).waitFor();
  await page.locator('.plan-tables').waitFor();
  const samples = await page.evaluate(refreshTimes, { runs: `${API}/runs`, run: `${API}/runs/${public_id}` });
  await page.context().close();
  return [
    {
      what: `Read anew a migration of 220 tables among ${RUNS} runs`,
      figure: milliseconds(percentile(samples, 0.5)),
      target: '50 ms',
    },
  ];
};

/** From the replies to the frame that shows them, whatever the service takes. */
async function refreshTimes({ runs, run }: { runs: string; run: string }): Promise<number[]> {
  // Twelve pairs, a second apart, catch the run at different moments of its progress.
  const readings: [string, string][] = [];
  const read = async (path: string) => (await fetch(path)).text();
  for (let reading = 0; reading < 12; reading++) {
    readings.push([await read(runs), await read(run)]);
    await new Promise(done => setTimeout(done, 1000));
  }
  const samples: number[] = [];
  const notice = document.getElementById('toast')!;
  for (const [list, one] of readings) {
    const replies = [list, one].map(text => new Response(text));
    // Replies go out in the order of the calls, whatever their address: the list of runs first,
    // then the one run. A refresh that asks in another order, or a third time, would get the wrong
    // reply or none.
    globalThis.fetch = async () => replies.shift()!;
    // An empty notice makes the next message a change of its children even if its text is the same
    // as before. The observer has to watch before the click.
    notice.textContent = '';
    const isDone = new Promise<void>(done => {
      new MutationObserver((_changes, observer) => {
        observer.disconnect();
        done();
      }).observe(notice, { childList: true });
    });
    const from = performance.now();
    document.getElementById('migration-refresh-runs')!.click();
    await isDone;
    await frameDrawn();
    samples.push(performance.now() - from);
    await new Promise(done => setTimeout(done, 300));
  }
  // The first refresh is left out as a warm-up: 12 readings give 11 samples.
  return samples.slice(1);
}

export default measure;
