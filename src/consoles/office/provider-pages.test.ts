/*
 * Runs the provider's company page and status dialog in a simulated page with prepared answers in
 * place of the server. Each test starts with the subsystems connected, an empty main area and a
 * provider's session with an empty cache, so no list is left over from the test before. The first
 * test goes from the team page to the search, the second from the open dialog to the request it
 * sends.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { answerRequests, MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { draw, html } from '../../shared/page/html';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { settings } from '../../subsystems';
import { openCompanyStatus } from './company-status';

const DAY_MS = 86_400_000;
/**
 * Signed up 40 days ago unless a test says otherwise, so it does not count as new.
 */
const company = (id: number, brand_name: string, more: object = {}) => ({
  id,
  brand_name,
  legal_name: `PT ${brand_name}`,
  status: 'active',
  create_time: Date.now() - 40 * DAY_MS,
  store_count: 1,
  user_count: 2,
  ...more,
});

describe("the provider's pages in the back office", () => {
  usePage(MAIN_PAGE);
  beforeEach(() => {
    connectSubsystems();
    draw($('#app-shell')!, html`<main id="main-content"></main>`);
    const boot = sessionOf({ user: { role: 'admin_operation_provider' } });
    Object.assign(state, { boot, storeId: 7, cache: {} });
  });
  // The state is shared by the module, so it is handed back empty.
  after(() => Object.assign(state, { boot: null, storeId: null, cache: {} }));

  // Also matches the bold text of other columns, such as the access status; the search below
  // therefore keeps company names only.
  const shown = () => $$('#main-content tbody strong:first-child').map(({ textContent }) => textContent);

  test('its people see their clients first, and find them by what the records say', async t => {
    const data = [
      company(1, 'Kopi "Senja"', { create_time: Date.now() - 6 * DAY_MS }),
      company(2, 'Lentera', { status: 'shutdown', suspension_reason: 'Unpaid' }),
    ];
    answerRequests(t, {}, { 'GET /api/provider/companies': { data } });
    await settings.renderTeam();
    const page = $('#main-content')!.textContent!;
    // Of two companies one signed up six days ago, within the week, and one is shut down.
    assert.match(page, /Companies.*2.*1 new signups.*Shut down.*1/s);
    const row = $('[data-row="2"]')!.textContent!;
    assert.match(row, /Shut down\s*Unpaid/);
    const search = $<HTMLInputElement>('[data-list="search"]')!;
    const found = (text: string) => {
      // Setting a value from a script fires no event, so the search has to be told by hand.
      search.value = text;
      search.dispatchEvent(new Event('input', { bubbles: true }));
      return shown().filter(name => name === 'Lentera' || name?.startsWith('Kopi'));
    };
    // A field's name is in no record's values and must find nothing.
    assert.deepEqual(found('store_count'), []);
    // Case is ignored, and the quotation marks in the name match as typed.
    assert.deepEqual(found('"senja"'), ['Kopi "Senja"']);
  });

  test('a company is shut down with a reason only', async t => {
    const sent = answerRequests(
      t,
      { 'PATCH /api/provider/companies/1/status': { message: 'Company access suspended.' } },
      { 'GET /api/provider/companies': { data: [company(1, 'Senja')] } },
    );
    await openCompanyStatus(1);
    const submit = async () => {
      $('#company-status-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
      // Saving goes on after the event has returned; the pause lets it finish.
      await new Promise(done => setTimeout(done, 10));
    };
    await submit();
    // The empty reason stops the form before anything is sent.
    assert.equal(sent.length, 0);
    $<HTMLTextAreaElement>('#company-status-form textarea')!.value = 'Unpaid invoice';
    await submit();
    assert.deepEqual(sent[0]!.body, { status: 'suspended', reason: 'Unpaid invoice' });
    // A successful save closes the dialog.
    assert.equal($('#company-status-form'), null);
  });
});
