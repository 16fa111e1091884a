/*
 * Runs the console against its real page with a replaced fetch, and checks what ends up on the
 * screen or in a request. It covers loads that overlap, a refresh after a failure, the times of a
 * cleanup and the company filters. The tests share the page and the state and depend on their
 * order: the cleanup test uses the signed-in user that the refresh test has loaded.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { after, before, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, html } from '../../shared/page/html';
import type { ProviderCompany } from '../../shared/requests/service/consoles/provider';
import { changeCompany, changeOutlet, renderCleanupScope } from './cleanup-scope';
import { filteredCompanies } from './company-directory';
import { state } from './console-state';
import { init, loadData } from './provider-console';
import { previewCleanup } from './sales-cleanup';

const page = readFileSync('src/consoles/provider/provider-operations.html', 'utf8');
/**
 * Later fields win, so a test names only what matters to it. Without a status the company counts
 * as active.
 */
const company = (id: number, brand_name: string, more: Partial<ProviderCompany> = {}): ProviderCompany => ({
  id,
  brand_name,
  legal_name: '',
  public_id: `C-${id}`,
  create_time: 0,
  ...more,
});

describe("the provider's console", () => {
  // Only what is inside the body is put in the page.
  usePage(/<body[^>]*>([\s\S]*)<\/body>/.exec(page)![1]!);
  const realFetch = globalThis.fetch;
  /** Companies in the order in which they are asked for; each answers when it is called. */
  const answers: ((companies: ProviderCompany[]) => void)[] = [];

  before(() => {
    // Requests for companies stay open until the test calls their entry in "answers", which lets
    // it choose the order of the replies. Other requests get an empty list at once.
    globalThis.fetch = url =>
      String(url).endsWith('/companies')
        ? new Promise(done => answers.push(data => done(Response.json({ data }))))
        : Promise.resolve(Response.json({ data: [] }));
  });
  after(() => {
    globalThis.fetch = realFetch;
  });

  test('a slow load that began before a change does not undo it on the screen', async () => {
    // The second load is answered first. The late reply to the first has no status, so if it were
    // drawn, the company would read "Active" and the match below would fail.
    const loads = [loadData(), loadData()];
    answers[1]!([company(1, 'Senja', { status: 'suspended' })]);
    await loads[1];
    answers[0]!([company(1, 'Senja')]);
    await loads[0];
    assert.match(document.querySelector('#companyTable')!.textContent!, /Suspended.*Reactivate/);
    assert.equal(document.querySelector<HTMLButtonElement>('#refreshData')!.disabled, false);
  });

  test('a refresh asks anew who is signed in, and for which outlets', async () => {
    const usual = globalThis.fetch;
    const boot = { user: { name: 'Rani', role: 'admin_it_provider' }, stores: [{ id: 1 }, { id: 2 }] };
    let isCut = true;
    globalThis.fetch = async url => {
      // A rejected promise with a TypeError is how fetch reports a lost connection.
      if (isCut) throw new TypeError('Failed to fetch');
      return Response.json(String(url).endsWith('/bootstrap') ? boot : { data: [] });
    };
    const shown = () => [
      document.querySelector<HTMLElement>('#accessNotice')!.hidden,
      document.querySelector('#storeTotal')!.textContent,
    ];
    // init has to resolve even though the requests fail, and leave the notice visible.
    await init();
    assert.equal(shown()[0], false);
    isCut = false;
    await init();
    assert.deepEqual(shown(), [true, '2']);
    // The reply is built from this object at each request, so a third outlet can only show up if
    // init asks again.
    boot.stores.push({ id: 3 });
    await init();
    assert.deepEqual(shown(), [true, '3']);
    globalThis.fetch = usual;
  });

  test('a cleanup is previewed for the times on the screen, however old the page is', async t => {
    // Only the date is mocked; timers and promises run as usual. 05:00 UTC is 12:00 in Jakarta,
    // which is seven hours ahead.
    t.mock.timers.enable({ apis: ['Date'], now: Date.UTC(2027, 0, 1, 5) });
    const field = (id: string) => document.querySelector<HTMLInputElement>(`#${id}`)!;
    const times = () => ({ from_local: field('cleanupFrom').value, to_local: field('cleanupTo').value });
    state.stores = [{ id: 7, company_id: 2, name: 'Dago', public_id: 'dago-01', timezone: 'Asia/Jakarta' }];
    // No company is loaded yet, so the option is drawn by hand; changeCompany then fills the
    // outlets from state.stores.
    draw(field('cleanupCompany'), html`<option value="2" selected>Kirana</option>`);
    changeCompany();
    field('cleanupStore').value = '7';
    changeOutlet();
    const seen = times();
    assert.match(seen.to_local, /^2027-01-01T12:00/);
    let sent = {};
    const usual = globalThis.fetch;
    globalThis.fetch = async (_, options) => {
      sent = JSON.parse(String(options?.body));
      // The request is all that matters here, so an error reply ends the preview early.
      return Response.json({ message: 'Busy' }, { status: 503 });
    };
    // More than a day later, so times worked out again on sending would differ from those seen.
    // The ids are compared as text, as they come from form fields.
    t.mock.timers.setTime(Date.UTC(2027, 0, 2, 8, 30));
    await previewCleanup(document.querySelector<HTMLFormElement>('#salesCleanupForm')!);
    globalThis.fetch = usual;
    assert.deepEqual(sent, { company_id: '2', store_id: '7', ...seen });

    Object.assign(state.boot!, { session: { selected_store_id: 7 } });
    state.companies = [company(2, 'Kirana')];
    // The fields still hold what was suggested, so they move on to the new time: 08:30 UTC is
    // 15:30 in Jakarta.
    renderCleanupScope();
    assert.match(field('cleanupTo').value, /^2027-01-02T15:30/, '"Refresh" offers now');
    field('cleanupFrom').value = '2026-12-01T00:00';
    t.mock.timers.setTime(Date.UTC(2027, 0, 2, 9, 30));
    // An hour has passed, but the start was changed by hand, so the end stays at 15:30 and does
    // not become 16:30.
    renderCleanupScope();
    assert.match(field('cleanupTo').value, /^2027-01-02T15:30/, 'somebody has chosen');
  });

  test('a company is found by its outlets, its state and its format', async () => {
    state.stores = [{ id: 7, company_id: 2, name: 'Dago', public_id: 'dago-01' }];
    const load = loadData();
    // The newest request is the last entry, as earlier tests have left theirs in the list.
    answers.at(-1)!([
      company(1, 'Senja', { business_type: 'food_beverage', status: 'shutdown' }),
      company(2, 'Kirana', { business_type: 'beauty_wellness' }),
      company(3, 'Maju', { business_type: 'professional_services' }),
      company(4, 'Lentera'),
    ]);
    await load;
    // The first case also proves that blanks and capitals do not matter. Company 4 has neither
    // status nor type, so it is found as active and as "Other"; company 2 has a type of its own
    // and is not "Other".
    const cases: [field: string, value: string, found: number[]][] = [
      ['#companySearch', ' DAGO-01 ', [2]],
      ['#companyStatus', 'shutdown', [1]],
      ['#companyStatus', 'active', [2, 3, 4]],
      ['#companyFormat', 'F&B', [1]],
      ['#companyFormat', 'Services', [3]],
      ['#companyFormat', 'Other', [4]],
    ];
    for (const [field, value, found] of cases) {
      const input = document.querySelector<HTMLInputElement>(field)!;
      input.value = value;
      assert.deepEqual(
        filteredCompanies().map(({ id }) => id),
        found,
        value,
      );
      // Emptied again, because the filters work together and would narrow the next case.
      input.value = '';
    }
  });
});
