/*
 * Draws the list of credit accounts with its search, status choice, pager and download, all worked
 * out in the browser from the list that render is handed. The frame is drawn once; after that, a
 * new filter, page or size is written into the filters shared through the context and only the
 * results section is redrawn. The table and the download take their accounts from the same filter
 * function, but the download leaves paging aside. Buttons in the rows carry an account's id in a
 * data attribute, which a click turns into opening its statement or its editor.
 */
import { Search } from 'lucide';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { patchContent } from '../../../shared/page/patch';
import type { ReceivableAccount } from '../../../shared/records';
import type { ReceivableList } from '../../../shared/requests/service/books';
import { downloadCsv } from '../../../shared/screen/csv';
import { type Column, tableMarkup } from '../../../shared/screen/data-table';
import { pageOf, rowsOf, sizedPager, sizeOf } from '../../../shared/screen/pager';
import { editor } from './credit-account-editor';
import { type CreditSalesWorkspace, guarded } from './credit-sales-context';
import { statement } from './credit-statement';

const STATUSES: Readonly<Record<string, string>> = { active: 'Active', suspended: 'Suspended', closed: 'Closed' };

/** Draws the outlet's accounts, and makes them work. */
export function render(workspace: CreditSalesWorkspace, list: ReceivableList): void {
  const { context, tr } = workspace;
  const { host, filters, isCurrent } = context;
  // A list can arrive after somebody has left the screen. Leaving here, before anything is stored
  // or drawn, keeps it from overwriting what the host shows by then.
  if (!isCurrent()) return;
  // The list must be stored before the frame is drawn, because the frame reads the summary from
  // the workspace and the rows read the accounts from it.
  workspace.list = list;
  draw(host, frame(workspace));
  const part = (selector: string) => host.querySelector<HTMLElement>(selector)!;
  const results = part('[data-results]');
  const showRows = () => patchContent(results, accountRows(workspace));
  // Page 1 is set first and the change is laid over it, so a change that names a page wins. {
  // status: 'closed' } ends on page 1, while { page: 3 } ends on page 3.
  const narrow = (change: typeof filters) => {
    Object.assign(filters, { page: 1 }, change);
    showRows();
  };

  // One listener serves both the search box and the status choice, since their name attributes, q
  // and status, are also the keys in the filters. Renaming a field in the frame would break its
  // filter.
  part('.list-filters').addEventListener('input', ({ target }) => {
    const { name, value } = target as HTMLInputElement;
    narrow({ [name]: value });
  });
  part('[data-download]').addEventListener('click', () => downloadAccounts(workspace));
  // The Add button is left out of the frame when the person may not create, so it may be absent
  // here.
  host.querySelector('[data-add]')?.addEventListener('click', () => editor(workspace));
  // Listeners sit on the results section and not on its controls: the section stays while its
  // contents are patched, so they need not be attached again after each redraw.
  results.addEventListener('change', ({ target }) => {
    if ((target as Element).matches('[data-size]')) narrow({ size: Number((target as HTMLSelectElement).value) });
  });
  results.addEventListener('click', ({ target }) => {
    // A click outside a button finds nothing and gives an empty object, so none of the branches
    // below runs.
    const { page, statement: shown, settings } = (target as Element).closest<HTMLElement>('button')?.dataset ?? {};
    if (page) narrow({ page: Number(page) });
    if (shown) guarded(workspace, statement(workspace, Number(shown)));
    // Data attributes hold text, so the ids are compared as text too. The lookup goes through the
    // whole list, not just the accounts the filters leave.
    if (settings)
      editor(
        workspace,
        list.accounts.find(({ id }) => String(id) === settings),
      );
  });
  showRows();

  function frame({ list: { summary } }: CreditSalesWorkspace): Markup {
    // A missing status counts as 'all', the same default that shownAccounts uses, so the choice on
    // screen agrees with the rows.
    const status = filters.status ?? 'all';
    const choices = { all: 'Status (View All)', ...STATUSES };
    return html`<header class="page-head">
        <div>
          <h1>${tr('Credit Sales')}</h1>
          <p>${tr('Remaining receivable')} <strong class="receivable-total">${context.money(summary?.total_receivable)}</strong></p>
          <p class="quiet">${tr('Across this outlet; customer credits are not deducted from other accounts.')}</p>
        </div>
        ${raw(context.canCreate && html`<div class="page-actions"><button type="button" class="button primary" data-add>+ ${tr('Add')}</button></div>`)}
      </header>
      <div class="list-filters" role="search">
        <label class="field search">${raw(icon(Search))}<input type="search" name="q" value="${filters.q}" placeholder="${tr('Search name or contact')}" aria-label="${tr('Search name or contact')}" autocomplete="off"></label>
        <label class="field"><select name="status" aria-label="${tr('Status')}">${raw(Object.entries(choices).map(([value, label]) => html`<option value="${value}"${value === status && ' selected'}>${tr(label)}</option>`))}</select></label>
        <button type="button" class="button list-download" data-download>${tr('Download')}</button>
      </div>
      <section class="card list-card" data-results></section>`;
  }
}

// Worked out once for each account.
const texts = new WeakMap<ReceivableAccount, string>();

/**
 * The text to search in is kept by account object, not by id. Accounts read afresh are new objects
 * and get new text, but an account changed in place would still be found by its old words. Missing
 * fields join as empty text.
 */
function textOf(account: ReceivableAccount): string {
  const { name, contact_name, phone, email, person_in_charge, member_name } = account;
  const text =
    texts.get(account) ?? [name, contact_name, phone, email, person_in_charge, member_name].join(' ').toLowerCase();
  texts.set(account, text);
  return text;
}

function shownAccounts({ context: { filters }, list }: CreditSalesWorkspace): ReceivableAccount[] {
  const { status = 'all', q = '' } = filters;
  // What was typed is matched as one piece, without regard to case. "ana 08" finds an account only
  // where those characters stand together in the joined text; spaces alone filter nothing.
  const words = q.trim().toLowerCase();
  return list.accounts.filter(
    account => (status === 'all' || account.status === status) && (!words || textOf(account).includes(words)),
  );
}

function accountRows(workspace: CreditSalesWorkspace): Markup {
  const { context, tr } = workspace;
  const accounts = shownAccounts(workspace);
  const size = sizeOf(context.filters.size);
  const place = pageOf(accounts.length, context.filters.page ?? 1, size);
  // The page that pageOf settles on is written back, so the filters and the pager agree after the
  // list has become shorter.
  context.filters.page = place.page;
  const table = tableMarkup(rowsOf(accounts, place), {
    tr,
    columns: columnsOf(workspace),
    id: ({ id }) => id,
    empty: html`<p class="empty">${tr('No records')}</p>`,
  });
  return html`<div class="list-table">${raw(table)}</div>${raw(sizedPager(tr, place, size))}`;
}

const COLOURS: Readonly<Record<string, string>> = { active: 'active', suspended: 'warn' };

function columnsOf({ context: { money, date, canUpdate }, tr }: CreditSalesWorkspace): Column<ReceivableAccount>[] {
  // A second, smaller line within a cell, made only when there is text for it.
  const below = (text: string | null | undefined) => raw(!!text && html`<small>${text}</small>`);
  return [
    {
      title: tr('Name'),
      cell: ({ id, name, account_type }) =>
        html`<button type="button" class="link-button" data-statement="${id}">${name}</button>${below(tr(account_type === 'business' ? 'Business' : 'Personal'))}`,
      isName: true,
    },
    { title: tr('Linked'), cell: row => html`${row.member_name || tr('Non-member')}`, isName: true },
    {
      title: tr('Contact details'),
      cell: ({ contact_name, phone, email }) => html`${contact_name || '—'}${below(phone || email)}`,
      isName: true,
      className: 'phone',
    },
    { title: tr('Person in charge'), cell: row => html`${row.person_in_charge || '—'}`, isName: true },
    {
      title: tr('Remaining arrears'),
      figure: true,
      // A balance below zero is in the customer's favour, so -5000 keeps its sign and gets the
      // credit note underneath; 0 and above get no note.
      cell: ({ balance }) =>
        html`<strong>${money(balance)}</strong>${below(balance < 0 ? tr('Customer credit') : null)}`,
    },
    { title: tr('Last repayment'), cell: row => html`${date(row.last_repayment_time)}` },
    {
      title: tr('Repayment amount'),
      figure: true,
      // Only null and undefined give the dash. A repayment of 0 is still shown as an amount.
      cell: ({ last_repayment_amount: amount }) => html`${amount == null ? '—' : money(amount)}`,
    },
    {
      title: tr('Status'),
      // A status without a label of its own is shown by its raw value.
      cell: ({ status }) => html`<span class="badge ${COLOURS[status]}">${tr(STATUSES[status] ?? status)}</span>`,
    },
    {
      title: tr('Settings'),
      cell: ({ id }) =>
        canUpdate
          ? html`<button type="button" class="link-button" data-settings="${id}">${tr('Settings')}</button>`
          : html`—`,
    },
  ];
}

/**
 * Takes all accounts that the current filters leave, on every page, and not just the rows in view.
 */
function downloadAccounts(workspace: CreditSalesWorkspace): void {
  const { tr } = workspace;
  // The ten headings stand in the same order as the ten values of each row below, so a column has
  // to be added or moved in both places.
  const heads = [
    ...['Name', 'Type', 'Linked member', 'Contact', 'Phone', 'Person in charge', 'Remaining arrears'],
    ...['Last repayment (UTC)', 'Repayment amount', 'Status'],
  ];
  // Values go out as they are held: type and status untranslated, the balance as a bare number.
  // Only the repayment time is converted, to ISO text in UTC as its heading says, or to empty text
  // when there is none.
  const rows = shownAccounts(workspace).map(row => [
    ...[row.name, row.account_type, row.member_name, row.contact_name, row.phone, row.person_in_charge, row.balance],
    row.last_repayment_time ? new Date(row.last_repayment_time).toISOString() : '',
    ...[row.last_repayment_amount, row.status],
  ]);
  downloadCsv('kuvo-pos-credit-accounts.csv', [heads.map(tr), ...rows]);
}
