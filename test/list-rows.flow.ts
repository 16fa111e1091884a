import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { openOffice } from './office';
import { eventually, useProgram } from './program';

/** A laptop whose window has little room, a desktop, and a phone. */
const WINDOWS = [
  { width: 1366, height: 650 },
  { width: 1440, height: 900 },
  { width: 390, height: 844 },
];

/** Longer than the pause after which a new list begins to grow. */
const LULL_MS = 300;

describe('lists that grow as they come into view', () => {
  const program = useProgram();
  let windows: Page[];
  before(async () => {
    // Of one browser, which reads and compiles each script once. Tabs behind another get a frame a second: no list grows.
    const first = await program.window({});
    const another = async () => {
      const [page] = await Promise.all([
        first.waitForEvent('popup'),
        first.evaluate(() => void open('about:blank', '', 'popup')),
      ]);
      return page;
    };
    windows = [first, await another(), await another()];
    for (const [index, page] of windows.entries()) await page.setViewportSize(WINDOWS[index]!);
  });

  /** Every row of the page's lists, down to their end; and how many there are, where the page says so. */
  const rowsOn = (page: Page) =>
    page.evaluate(async lull => {
      // Lists follow a scroll with the next frame, and what they draw then is there before this goes on.
      const frame = () => new Promise(requestAnimationFrame);
      const drawn = async () => {
        for (let frames = 0; frames < 2; frames++) await frame();
        await new Promise(done => setTimeout(done));
      };
      const seen = new Set<string>();
      let twice = '';
      // A list that has just begun grows only after a lull, which this page's own clock tells.
      if (document.querySelector('main tr[data-row]')) await new Promise(done => setTimeout(done, lull));
      // Some tables keep only the rows in view, between two spaces: they are read from their top on.
      const scrolled = [...document.querySelectorAll('main .list-table')].filter(({ scrollTop }) => scrollTop);
      for (const table of scrolled) table.scrollTop = 0;
      await drawn();
      for (let before = -1; before < seen.size; ) {
        before = seen.size;
        for (const [table, body] of document.querySelectorAll('main tbody').entries()) {
          const rows = [...body.querySelectorAll<HTMLElement>('tr[data-row]')];
          const names = rows.map(({ dataset }) => `${table}/${dataset['row']}`);
          twice ||= names.find((name, place) => names.indexOf(name) < place) ?? '';
          for (const name of names) seen.add(name);
          rows.at(-1)?.scrollIntoView();
        }
        await drawn();
      }
      const isPaged = document.querySelector('main .pager, main [data-page]');
      const said = !isPaged && document.querySelector('main .list-filters .count')?.textContent?.match(/^\d+/)?.[0];
      return { ids: [...seen].sort(), twice, said: said ? Number(said) : seen.size };
    }, LULL_MS);

  /** What is wrong with the lists of a page, and how many rows they have. */
  async function lookAt(): Promise<{ faults: string[]; count: number }> {
    const seen = await Promise.all(windows.map(rowsOn));
    const wanted = seen[0]!.ids.join();
    const faults = seen.flatMap(({ ids, twice, said }, index) => {
      const isRight = !twice && said === ids.length && ids.join() === wanted;
      return isRight ? [] : [`${WINDOWS[index]!.width} wide: ${ids.length} rows, ${said} wanted, twice: ${twice}`];
    });
    return { faults, count: seen[0]!.ids.length };
  }

  /** Opens each place in all windows; answers how many of them list something. */
  async function walk(places: string[], open: (page: Page, place: string) => Promise<unknown>): Promise<number> {
    let lists = 0;
    for (const place of places) {
      await Promise.all(windows.map(page => open(page, place)));
      let count = 0;
      const faults = async () => {
        const found = await lookAt();
        count = found.count;
        return found.faults.map(fault => `${place} ${fault}`);
      };
      await eventually(faults, []);
      if (count) lists++;
    }
    return lists;
  }

  test('of the office show each row once, whatever the window', async () => {
    for (const page of windows) await openOffice(program, 'ratna', page);
    const places = await windows[0]!.evaluate(() =>
      [...document.querySelectorAll('nav a[href^="#"]')].map(link => link.getAttribute('href')!),
    );
    const lists = await walk([...new Set(places)], (page, place) =>
      page.evaluate(async hash => {
        const isThere = new Promise(done => addEventListener('hashchange', () => setTimeout(done), { once: true }));
        if (location.hash !== hash) {
          location.hash = hash;
          await isThere;
        }
        const main = document.querySelector('#main-content')!;
        while (main.getAttribute('aria-busy') !== 'false') await new Promise(done => setTimeout(done, 20));
      }, place),
    );
    assert.ok(lists > 25, `${lists} lists`);
  });

  test("of the platform's staff do so as well", async () => {
    const data = { email: 'bagas@kuvo.example', password: 'kopi-nusantara' };
    for (const page of windows) {
      await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
      await page.goto(`${program.sandbox.browserUrl}/provider-operations.html`);
      await page.locator('#companyTotal', { hasText: /\d/ }).waitFor();
    }
    const views = await windows[0]!.evaluate(() =>
      [...document.querySelectorAll<HTMLElement>('#providerNav [data-view]')].map(({ dataset }) => dataset['view']!),
    );
    const lists = await walk(views, (page, view) =>
      page.locator(`#providerNav [data-view="${view}"]`).dispatchEvent('click'),
    );
    assert.ok(lists > 2, `${lists} lists`);
  });
});
