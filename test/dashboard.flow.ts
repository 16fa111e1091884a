import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { addDays } from '../src/shared/time/calendar-days';
import { openOffice } from './office';
import { useProgram } from './program';

describe('the dashboard', () => {
  const program = useProgram();

  test('shows a range that the calendar chose, and keeps it for another outlet', async () => {
    const office = await openOffice(program, 'ratna');
    const sales = office.locator('.metrics .metric > strong').first();
    const ofToday = await sales.innerText();
    await office.click('.range-fold > summary');
    await office.click('[data-dashboard-day="start"]');
    const today = (await office.locator('.calendar-day:focus').getAttribute('value'))!;
    // The hours stay: soon after midnight, two days would be less than one.
    for (const day of [addDays(today, -2), today]) await office.click(`.calendar-day[value="${day}"]`);
    await office.locator('.modal-foot button', { hasText: 'Apply' }).click();
    await office.locator('.calendar-dialog').waitFor({ state: 'detached' });
    await office.click('[data-dashboard-picker] [type="submit"]');
    await office.locator('.chart-marks', { hasText: /\d\d-\d\d/ }).waitFor();
    assert.notEqual(await sales.innerText(), ofToday);

    const range = await office.locator('.range-fold > summary').innerText();
    await office.selectOption('[data-dashboard-outlet]', '2');
    await office.locator('[data-dashboard-outlet]:enabled option[value="2"][selected]').waitFor({ state: 'attached' });
    assert.equal(await office.inputValue('#store-switcher'), '2');
    assert.equal(await office.locator('.range-fold > summary').innerText(), range);

    await office.click('[data-dashboard-view="statistics"]');
    const download = office.waitForEvent('download');
    await office.click('[data-dashboard-export="pdf"]');
    assert.match((await download).suggestedFilename(), /\.pdf$/);
  });
});
