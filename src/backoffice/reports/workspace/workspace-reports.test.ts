/*
 * Runs the report screens in a simulated page: several outlets and materials, the picker by
 * itself, and attendance. `reportPage` supplies a context that records what was asked, and each
 * test sets `page.reply` to decide what comes back. The tests then work the form as a person would
 * and check the last query and the text on the screen. Most of them turn on one rule: an unset
 * list means everybody, also those who come later, while an empty list is refused.
 */
import assert from 'node:assert/strict';
import { describe, it } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { reportOf, reportPage } from '../../../../tools/testing/report-screen';
import { draw, html, raw } from '../../../shared/page/html';
import type { Store } from '../../../shared/records';
import './workspace-report-picker.script';
import { render as renderHandover } from '../operations/handover-reports';
import { markup, mount, setRows } from './workspace-report-picker';
import { render, supports } from './workspace-reports';

/**
 * `setImmediate` fires after the promise callbacks already waiting, so a read that is answered at
 * once has been drawn by then.
 */
const settled = () => new Promise(resolve => setImmediate(resolve));
/**
 * Despite its type this gives null when nothing matches, which one test below relies on to show
 * that something is absent.
 */
const $ = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
const texts = (selector: string) => [...document.querySelectorAll(selector)].map(({ textContent }) => textContent);
/**
 * A dispatched event reaches the form's own listener. It has to be cancelable for `preventDefault`
 * to have an effect.
 */
const submit = async () => {
  $('form').dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
  await settled();
};
/**
 * Setting `checked` in code fires no event, so `change` is sent by hand, and it bubbles to reach
 * the listener on the form.
 */
const tick = (box: HTMLInputElement, on: boolean) => {
  box.checked = on;
  box.dispatchEvent(new Event('change', { bubbles: true }));
};

/**
 * The third outlet belongs to another company, so its id must not turn up in a query.
 */
const stores = [
  { id: 7, company_id: 1, name: 'Menteng' },
  { id: 8, company_id: 1, name: 'Kemang' },
  { id: 9, company_id: 2, name: 'Elsewhere' },
] as Store[];

describe('reports of several outlets and of materials', () => {
  usePage('<main id="main-content"></main>');

  it('opens what the person may read', async () => {
    // "constructor" exists on every plain object by inheritance, so it shows that only a family's
    // own key counts.
    assert.deepEqual(['materials', 'constructor', undefined].map(supports), [true, false, false]);
    // No kind is given, so the first tab that the rights allow is opened. The refused right takes
    // one tab out of the links, and asking for that tab by name is an error.
    const page = reportPage({ stores, group: 'materials', can: right => right !== 'ingredients' });
    await render(page.context);
    assert.match(page.asked[0]!.pathname, /materials\/suppliers$/);
    assert.deepEqual(texts('.report-kinds a'), ['Supplier Summary', 'Inventory Report']);
    await assert.rejects(render({ ...page.context, kind: 'ingredients' }), /permission/);
  });

  it('asks for the outlets of the company, and for none without one', async () => {
    const page = reportPage({ stores, group: 'multi-outlet', kind: 'items' });
    // Only "Tea" has a parent, so it alone is offered as a subcategory.
    const categories = [
      { id: 1, name: 'Drinks', parent_category_id: null },
      { id: 2, name: 'Tea', parent_category_id: 1 },
    ];
    page.reply = () => reportOf({ options: { categories }, page: 3 });
    await render(page.context);
    assert.equal(page.last('store_ids'), '7,8');
    assert.deepEqual(texts('[name="subcategory"] option'), ['Subcategory (View All)', 'Tea']);
    // Rows are numbered across pages: with 20 to a page, the third one starts at 2 × 20 + 1 = 41.
    assert.deepEqual([texts('tbody .row-number')[0], texts('tfoot td')[2]], ['41', 'Rp9']);
    $<HTMLSelectElement>('[name="subcategory"]').value = '2';
    await submit();
    // This reply never comes, so the form is sent before the service has filled its choices. The
    // subcategory chosen earlier must survive that.
    page.reply = () => new Promise(() => {});
    void render(page.context);
    await submit();
    assert.equal(page.last('subcategory'), '2');
    $('[data-picker-clear]').click();
    await submit();
    assert.match($('.report-status').textContent!, /Choose at least one outlet/);
    // Two openings and two submits make four requests; the submit with no outlet ticked added
    // none.
    assert.equal(page.asked.length, 4);
    assert.ok($<HTMLButtonElement>('[data-report-export]').disabled);
    tick($<HTMLInputElement>('[value="8"]'), true);
    await submit();
    assert.equal(page.last('store_ids'), '8');
  });

  // With every box ticked the filter goes back to unset, so outlet 10 joins by itself. Once 8 is
  // unticked the filter holds just 7 and 10, and outlet 11 stays out.
  it('takes a new outlet in for whoever looks at all, and leaves a choice alone', async () => {
    const opened = [...stores, { id: 10, company_id: 1, name: 'Blok M' } as Store];
    const page = reportPage({ stores, group: 'multi-outlet', kind: 'daily' });
    const ask = async (outlets: Store[]) => {
      await render({ ...page.context, stores: outlets });
      return page.last('store_ids');
    };
    await ask(stores);
    await submit();
    assert.equal(await ask(opened), '7,8,10');
    assert.ok($<HTMLInputElement>('[value="10"]').checked);
    tick($<HTMLInputElement>('[value="8"]'), false);
    await submit();
    assert.equal(await ask([...opened, { id: 11, company_id: 1, name: 'Senen' } as Store]), '7,10');
  });

  // The second reply no longer lists the category. The filter still sends it, and the select shows
  // a dash instead of silently falling back to all.
  it('says what became of a category that is gone', async () => {
    const page = reportPage({ stores, group: 'multi-outlet', kind: 'items' });
    const categories = [{ id: 1, name: 'Drinks', parent_category_id: null }];
    page.reply = () => reportOf({ options: { categories } });
    await render(page.context);
    $<HTMLSelectElement>('[name="category"]').value = '1';
    await submit();
    page.reply = () => reportOf();
    await render(page.context);
    assert.equal(page.last('category'), '1');
    assert.equal($<HTMLSelectElement>('[name="category"]').selectedOptions[0]!.textContent, '—');
  });

  it('leaves the newer table standing when an older read fails', async () => {
    const page = reportPage({ stores, group: 'materials', kind: 'inventory' });
    await render(page.context);
    // Keeps the `reject` of the first read, so that the test can let it fail after the second one
    // has been drawn.
    let fail = (_: Error) => {};
    page.reply = () => new Promise((_, reject) => (fail = reject));
    $('[data-report-page="2"]').click();
    page.reply = () => reportOf({ rows: [{ name: 'Newer' }] });
    await submit();
    fail(new Error('Too late'));
    await settled();
    assert.match($('tbody').textContent!, /Newer/);
    assert.doesNotMatch($('.report-status').textContent!, /Too late/);
  });
});

describe('a list of outlets or employees to tick', () => {
  usePage('<main id="main-content"></main>');

  it('tells rows of the same name apart, and finds them by that', () => {
    // The first two names differ only in case and have no place, so they must be told apart by
    // number. The third has a city to show.
    const rows = [
      { id: 1, name: 'Central' },
      { id: 2, name: 'central' },
      { id: 3, name: 'Kota', city: 'Bogor' },
    ];
    // There are no texts for "ko", so the English ones are used, and the search for "OUTLET" below
    // depends on that. An empty list shows its note at once.
    draw($('#main-content'), html`<form>${raw(markup('store_ids', [], [], 'ko'))}</form>`);
    assert.ok(!$('[data-picker-empty]').hidden);
    mount($('form'));
    // No `input` event is sent, so it is `setRows` that has to apply the search to the new rows,
    // without regard to case or outer spaces.
    $<HTMLInputElement>('[data-picker-search]').value = ' OUTLET #2 ';
    setRows($('form'), 'store_ids', rows, [1, 3], 'ko');
    assert.deepEqual(texts('.picker-row:not([hidden])'), ['central#2']);
    assert.deepEqual(texts('.picker-row small'), ['Bogor']);
    // Rows 1 and 3 are ticked but hidden by the search, and both places that show the count still
    // say 2.
    assert.deepEqual(texts('[data-picker-count]'), ['2', '2']);
  });
});

describe('the report of attendance', () => {
  usePage('<main id="main-content"></main>');
  const employees = [
    { id: 1, name: 'Sari' },
    { id: 2, name: 'Joko' },
    { id: 3, name: 'Wulan' },
  ];

  it('names employees only when some are left out', async () => {
    const page = reportPage({ kind: 'attendance' });
    page.reply = () => reportOf({ options: { employees }, handover_details: [5] });
    await renderHandover(page.context);
    // Nobody is left out, so no ids are sent. The summary names the first employee and counts the
    // other two.
    assert.equal(page.last('employee_ids'), null);
    assert.match($('[data-employees-chosen]').textContent!, /× Sari\s*\+ 2/);
    assert.equal($('[data-saved-handover="5"]').textContent, '1');
    assert.equal($('[data-report-totals]'), null);
    await submit();
    assert.equal(page.last('employee_ids'), null);
    $('[data-employee-remove="1"]').click();
    await submit();
    assert.equal(page.last('employee_ids'), '2,3');
    $('[data-employees-clear]').click();
    await submit();
    assert.match($('.report-status').textContent!, /Choose at least one employee/);
    // The opening, the first submit and the one after the removal make three; the submit with
    // nobody chosen asked nothing.
    assert.equal(page.asked.length, 3);
    // Without a report there would be nobody to choose.
    await renderHandover(page.context);
    assert.equal(page.last('employee_ids'), null);
  });

  it('takes everybody in, whoever comes later, and before the list of them is there', async () => {
    const page = reportPage({ kind: 'attendance', userId: 4 });
    // The first read fails, so there are no boxes at the first submit. That must not be taken for
    // a choice of nobody.
    page.reply = () => Promise.reject(new Error('No line.'));
    await renderHandover(page.context);
    page.reply = () => reportOf({ options: { employees: employees.slice(0, 2) } });
    await submit();
    assert.doesNotMatch($('.report-status').textContent!, /Choose/);
    await submit();
    // Both employees were ticked at the last submit, which meant everybody, so the third is now
    // taken in: one named and two more.
    page.reply = () => reportOf({ options: { employees } });
    await renderHandover(page.context);
    assert.equal(page.last('employee_ids'), null);
    assert.match($('[data-employees-chosen]').textContent!, /\+ 2/);
  });
});
