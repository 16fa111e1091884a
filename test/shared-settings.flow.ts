/*
 * Loads the same settings view in two office pages, saves a different field from each, then opens
 * the view again to see that both values stayed. Both forms are loaded before the first save, so
 * the second one is sent from a form that still holds the old value of the other's field. The
 * tests share the two pages and so have to run one after another.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { goTo, openOffice, tellMore } from './office';
import { useProgram } from './program';

type Change = readonly [field: string, value: string | boolean];

describe('settings that two people change at once', () => {
  const program = useProgram();
  let one: Page;
  let other: Page;
  before(async () => {
    [one, other] = await Promise.all([openOffice(program, 'ratna'), openOffice(program, 'ratna')]);
    await Promise.all([tellMore(one), tellMore(other)]);
  });

  // Values are compared as the field shows them after loading again, so a text is written in the
  // field's own format, such as '45.000'.
  const pages: [view: string, theirs: Change, mine: Change][] = [
    ['sales-settings', ['discount_all_enabled', false], ['daily_closing_time', '03:30']],
    ['delivery-settings', ['area_km', '7'], ['minimum_order_amount', '45.000']],
    ['public-library', ['draft_enabled', false], ['show_queue', false]],
    ['payment-methods', ['[data-method="cash"] [data-receipt]', false], ['[data-method="cash"] [data-enabled]', false]],
    ['queue-settings', ['name', 'Meja teras'], ['note', 'Tunggu di teras']],
    ['reservation-settings', ['advance_days', '21'], ['end_time', '20:00']],
    ['point-settings', ['max_redemption_percent', '40'], ['earn_points', '3']],
    ['receipts', ['outlet_description', 'Buka malam'], ['outlet_postal_code', '10350']],
    ['receipts', ['show_store_name', false], ['show_cashier', false]],
    ['online-outlet', ['info_introduction', 'Dekat taman'], ['info_price_max', '95.000']],
    ['online-outlet', ['hero_title_en', 'Breakfast all day'], ['hero_badge_en', 'New']],
    ['merchant', ['phone', '0215550199'], ['city', 'Depok']],
  ];
  for (const [view, theirs, mine] of pages)
    test(`${view}: ${theirs[0]} and ${mine[0]} both stay`, async () => {
      // Some views come twice in a row, and the last check opens the view already showing. Going
      // by the dashboard leaves it before it is entered again.
      const open = async (page: Page) => {
        await goTo(page, 'dashboard');
        await page.locator('.dashboard-page, #main-content h1').first().waitFor();
        await goTo(page, `classic/${view}`);
        await fieldOn(page, mine[0]).waitFor({ state: 'attached' });
      };
      await Promise.all([open(one), open(other)]);
      for (const [page, [name, value]] of [
        [other, theirs],
        [one, mine],
      ] as const) {
        // A value that was there already would let the test pass without anything being saved.
        assert.notEqual(await fieldOn(page, name).evaluate(valueIn, typeof value), value, `${name} changes`);
        await fieldOn(page, name).evaluate(type, value);
        // Listening starts before the submit, or a quick reply could be missed.
        const saved = page.waitForResponse(reply => /^P(UT|ATCH)$/.test(reply.request().method()));
        await fieldOn(page, name).evaluate((field: HTMLInputElement) => field.form!.requestSubmit());
        assert.equal((await saved).status(), 200);
      }
      await open(one);
      for (const [name, value] of [theirs, mine])
        assert.equal(await fieldOn(one, name).evaluate(valueIn, typeof value), value, name);
    });
});

const fieldOn = (page: Page, name: string) =>
  page.locator(`#main-content ${name.startsWith('[') ? name : `[name="${name}"]`}`).first();

/** On the page. */
function type(element: Element, value: string | boolean): void {
  // Setting a property by script fires no events, so they are sent by hand. This runs in the
  // browser and can't use anything from the module around it.
  const field = element as HTMLInputElement;
  field.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  if (typeof value === 'boolean') field.checked = value;
  else field.value = value;
  for (const event of ['input', 'change']) field.dispatchEvent(new Event(event, { bubbles: true }));
}

function valueIn(element: Element, kind: string): string | boolean {
  const field = element as HTMLInputElement;
  return kind === 'boolean' ? field.checked : field.value;
}
