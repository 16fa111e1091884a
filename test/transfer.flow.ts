/*
 * Uploads migration packages through the console and checks which pieces travel and what becomes
 * of them. The first test sends a large file of zeros, breaks it off and resumes it in a new tab;
 * the second exports a real run, brings it in again and then sends it with one bit changed. The
 * page is signed in once and shared, and the first test replaces it with a new one.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, truncateSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { OLD_COMPANIES } from '../sandbox/service/families/migration/runs/old-companies';
import { useProgram } from './program';

const API = '/api/zorim/migrations';
/**
 * The size of one piece, 4 MiB. The progress value and the piece numbers expected below hold only
 * while the page cuts files at this size.
 */
const CHUNK = 4 * 1024 ** 2;

describe('merchants come over as a package', () => {
  const program = useProgram();
  const folder = mkdtempSync(join(tmpdir(), 'kuvo-packages-'));
  let page: Page;
  before(async () => {
    // The sandbox keeps uploaded pieces in the same place.
    Object.assign(process.env, { TMPDIR: folder, NALVO_MIGRATION_TRANSFER_SECRET: 'for this test' });
    page = await program.desktop();
    await page.goto(`${program.sandbox.browserUrl}/zorim`);
    await page.fill('#login-username', 'putri@kuvo.example');
    await page.fill('#login-password', 'kopi-nusantara');
    await page.click('#login-button');
    await openCentre();
  });
  // Takes the packages written here along with whatever else was put in the folder.
  after(() => rmSync(folder, { recursive: true }));

  async function openCentre(): Promise<void> {
    await page.click('[data-view="migration"]');
    await page.locator('#transfer-key-status', { hasText: 'Transfer key configured' }).waitFor();
  }

  async function upload(file: string): Promise<void> {
    await page.setInputFiles('#transfer-file', file);
    await page.click('#transfer-upload');
  }
  const message = (text: string) => page.locator('#transfer-message', { hasText: text }).waitFor();
  // Listening starts with the call, so it has to come before the upload. The returned array goes
  // on filling afterwards, in the order in which the requests are sent.
  const chunksSent = () => {
    const sent: number[] = [];
    page.on('request', request => {
      const [, index] = /\/chunks\/(\d+)$/.exec(request.url()) ?? [];
      if (index) sent.push(Number(index));
    });
    return sent;
  };

  test('a tab that was closed on the way costs only the piece that was on its way', async () => {
    const file = join(folder, 'large.nalvo-migration');
    writeFileSync(file, '');
    // Stretches the empty file to 40 MiB of zeros without writing them. It is no real package, so
    // the refusal at the end is the sign that all of it has arrived.
    truncateSync(file, 10 * CHUNK);
    // Pieces count from 0, so the fifth is cut off. Four of ten are through by then, which makes
    // the 40 on the progress bar.
    program.sandbox.addFault({ match: '^POST .*/chunks/4$', cut: 'before' });
    await upload(file);
    await message('Connection interrupted.');
    assert.equal(await page.locator('#transfer-progress').getAttribute('value'), '40');
    // The context outlives its page and keeps the cookies and the local storage, so the new tab
    // needs no second sign-in.
    const context = page.context();
    await page.close();
    program.sandbox.clearFaults();
    page = await context.newPage();
    await page.goto(`${program.sandbox.browserUrl}/zorim`);
    await openCentre();
    await message('An unfinished upload is saved.');
    let sent = chunksSent();
    await upload(file);
    await message('PACKAGE_AUTHENTICATION_FAILED');
    // Pieces 0 to 3 are not sent again; the one that was cut off is.
    assert.deepEqual(sent, [4, 5, 6, 7, 8, 9]);

    // Name, size and content stay the same and only the time of change differs, yet all ten pieces
    // have to go up this time.
    utimesSync(file, 1, 1);
    sent = chunksSent();
    // The message of the upload before reads the same, so the test first waits for the new request
    // and cannot pass on the old text.
    const isComplete = page.waitForRequest(/\/complete$/);
    await upload(file);
    await isComplete;
    await message('PACKAGE_AUTHENTICATION_FAILED');
    assert.equal(sent.length, 10);
  });

  test('a run is packed, uploaded and reviewed; one changed byte, and nothing is made of it', async () => {
    const run = await capturedRun();
    await page.click('#migration-refresh-runs');
    await page.click(`[data-transfer-export="${run}"]`);
    const download = page.waitForEvent('download');
    await page.click('text=Download .nalvo-migration');
    const bytes = readFileSync(await (await download).path());
    const file = join(folder, 'run.nalvo-migration');
    writeFileSync(file, bytes);
    await upload(file);
    await page.locator('#transfer-result', { hasText: 'Senja Lembayung · 2 outlets' }).waitFor();
    // The run that the upload made is the row that is not the exported one. Reading its key fails
    // if more than one such row is there.
    const installed = page.locator(`#migration-runs tbody tr:not([data-key="${run}"])`);
    const root = `root ${await installed.getAttribute('data-key')}`;
    await page.locator('#migration-plan-result', { hasText: root }).waitFor();
    await page.locator('#migration-commit:enabled').waitFor();

    // Flips the lowest bit of a single byte; the length stays as it was, so only a check of the
    // content can notice.
    bytes[100]! ^= 1;
    writeFileSync(file, bytes);
    await upload(file);
    await message('PACKAGE_AUTHENTICATION_FAILED');
    await Promise.all([
      page.locator('#toast', { hasText: 'refreshed' }).waitFor(),
      page.click('#migration-refresh-runs'),
    ]);
    // The exported run and the one installed from it. A third row would mean that the changed
    // package had left something behind, and the refresh before makes sure that the list is
    // current.
    assert.equal(await page.locator('#migration-runs tbody tr').count(), 2);
  });

  /** A day of a company whose migration goes through. */
  async function capturedRun(): Promise<string> {
    const { id, shops } = OLD_COMPANIES.find(({ course }) => course === 'goes through')!;
    const address = (path: string) => `${program.sandbox.browserUrl}${API}/${path}`;
    const send = async (path: string, data: object) =>
      (await (await page.request.post(address(path), { data })).json()).data;
    // From two days ago to one day ago, cut after the minutes: 16 characters are the date, the T
    // and hh:mm.
    const [start, end] = [2, 1].map(days => new Date(Date.now() - days * 24 * 3_600_000).toISOString().slice(0, 16));
    const { public_id } = await send('plans', {
      enterprise_ids: [id],
      shop_ids: shops.map(shop => shop.id),
      run_mode: 'live_staging',
      range_start_local: start,
      range_end_local: end,
      timezone: 'Asia/Jakarta',
      target_mappings: [],
    });
    // Asks every 300 ms until the run has exactly this status, and returns the run as it is then.
    const reached = async (status: string) => {
      for (;;) {
        const run = (await (await page.request.get(address(`runs/${public_id}`))).json()).data;
        if (run.status === status) return run;
        await page.waitForTimeout(300);
      }
    };
    // The capture has to name the hash of the plan, which is read from the run once it is ready.
    await send(`runs/${public_id}/capture`, { plan_hash: (await reached('ready')).plan_hash });
    await reached('completed');
    return public_id;
  }
});
