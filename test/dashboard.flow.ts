/*
 * Checks in the office pages that the dashboard is read as seldom as it should be and that a
 * chosen range holds. The first test records the GET requests a press on the menu causes and
 * compares their paths. The second picks days in the calendar, changes the outlet and exports,
 * comparing what the page shows before and after each step.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Locator } from 'playwright-core';
import { addDays } from '../src/shared/time/calendar-days';
import { openOffice } from './office';
import { useProgram } from './program';

describe('the dashboard', () => {
  const program = useProgram();

  test('is read anew by its menu entry, once, as other open pages are; what was typed there stays', async () => {
    const office = await openOffice(program, 'ratna');
    const entry = (address: string) => office.locator(`.main-nav a[href="${address}"]`).first();
    const reads: string[] = [];
    office.on('request', request => {
      if (request.method() === 'GET') reads.push(new URL(request.url()).pathname);
    });
    /** What the press has the page read. */
    const press = async (link: Locator, times = 1) => {
      // The one list is shared with the request listener, so it is emptied in place for each
      // press.
      reads.length = 0;
      // All clicks happen in one go inside the page, so the second one falls before the first read
      // can have been answered.
      await link.evaluate((link: HTMLElement, times) => {
        for (let time = 0; time < times; time++) link.click();
      }, times);
      // Right after the press the page may not be marked busy yet, and the wait below would pass
      // too early without this pause.
      await office.waitForTimeout(300);
      await office.locator('#main-content[aria-busy="false"]').waitFor();
      return reads.filter(path => /dashboard|items|combos/.test(path));
    };
    assert.deepEqual(await press(entry('#dashboard')), ['/api/dashboard']);
    assert.deepEqual(await press(entry('#dashboard'), 2), ['/api/dashboard'], 'whoever presses again waits no longer');
    await press(office.locator('.main-nav [data-open-tab="items"]'));
    // With both tabs open, pressing one reads that one alone: the items pressed just before must
    // not appear here.
    assert.deepEqual(await press(office.locator('.main-nav [data-open-tab="combos"]')), ['/api/resources/combos']);

    await press(entry('#classic/public-library'));
    await office.fill('#main-content [name="title"]', 'Menu 77');
    // Pressing the entry of the page one is already on must neither raise an exit element nor
    // empty the field.
    await press(entry('#classic/public-library'));
    assert.equal(await office.locator('[data-exit]').count(), 0);
    assert.equal(await office.inputValue('#main-content [name="title"]'), 'Menu 77');
  });

  test('shows a range that the calendar chose, and keeps it for another outlet', async () => {
    const office = await openOffice(program, 'ratna');
    const sales = office.locator('.metrics .metric > strong').first();
    const ofToday = await sales.innerText();
    await office.click('.range-fold > summary');
    await office.click('[data-dashboard-day="start"]');
    // The calendar opens with the focus on the start day, which is today as long as no range was
    // chosen, so the test needs no clock of its own.
    const today = (await office.locator('.calendar-day:focus').getAttribute('value'))!;
    // The hours stay: soon after midnight, two days would be less than one.
    for (const day of [addDays(today, -2), today]) await office.click(`.calendar-day[value="${day}"]`);
    await office.locator('.modal-foot button', { hasText: 'Apply' }).click();
    await office.locator('.calendar-dialog').waitFor({ state: 'detached' });
    await office.click('[data-dashboard-picker] [type="submit"]');
    // Marks such as 05-12 appear once the chart runs over days, so the new figures are there
    // before the sales are read.
    await office.locator('.chart-marks', { hasText: /\d\d-\d\d/ }).waitFor();
    assert.notEqual(await sales.innerText(), ofToday);

    const range = await office.locator('.range-fold > summary').innerText();
    await office.selectOption('[data-dashboard-outlet]', '2');
    // Choosing an option doesn't set its selected attribute, so this waits until the page has
    // drawn the box anew. Options of a closed box don't count as visible, hence attached.
    await office.locator('[data-dashboard-outlet]:enabled option[value="2"][selected]').waitFor({ state: 'attached' });
    assert.equal(await office.inputValue('#store-switcher'), '2');
    assert.equal(await office.locator('.range-fold > summary').innerText(), range);

    await office.click('[data-dashboard-view="statistics"]');
    // The wait starts before the click, or a quick download could be missed.
    const download = office.waitForEvent('download');
    await office.click('[data-dashboard-export="pdf"]');
    assert.match((await download).suggestedFilename(), /\.pdf$/);
  });
});
