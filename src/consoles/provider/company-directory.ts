/*
 * Shows the client companies as a table that can be searched, filtered and exported. After a load,
 * showCompanies hands the companies to the search and draws; later changes of the filters need
 * only renderCompanies. Table and export both go through filteredCompanies, which reads the filter
 * fields anew each time, so the file holds the same companies as the screen.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { ProviderCompany } from '../../shared/requests/service/consoles/provider';
import { csvOfTexts, downloadFile } from '../../shared/screen/csv';
import { type Column, type DataTable, dataTable } from '../../shared/screen/data-table';
import { rowSearch } from '../../shared/screen/row-search';
import { businessFormat, companyName, companyState, companyStores, STATE_LABELS } from './companies';
import { state } from './console-state';
import { toast } from './provider-dialog';
import { $, counted, dateOnly, statusPill } from './provider-helpers';

/** A company at its place in the list. */
interface Listed {
  /**
   * The place is the number in the filtered list, counted from 1, and not a property of the
   * company.
   */
  company: ProviderCompany;
  place: number;
}

const COLUMNS: Column<Listed>[] = [
  { title: 'No.', className: 'place', cell: ({ place }) => html`${place}` },
  {
    title: 'Company / store',
    cell: ({ company }) => html`<strong>${companyName(company)}</strong><small>${sizeOf(company)}</small>`,
  },
  {
    title: 'Code',
    cell: ({ company }) => {
      const codes = companyStores(company).map(({ public_id }) => public_id);
      return html`<strong>${company.public_id}</strong><small>${codes.join(', ') || 'No stores'}</small>`;
    },
  },
  { title: 'Business format', cell: ({ company }) => html`${businessFormat(company.business_type)}` },
  { title: 'Registered', cell: ({ company }) => html`${dateOnly(company.create_time)}` },
  { title: 'Service status', cell: ({ company }) => statePill(company) },
  { title: 'Operation', className: 'row-actions', cell: ({ company }) => actionsOf(company) },
];

function sizeOf(company: ProviderCompany): string {
  // Outlets are counted from those loaded, whereas the number of users comes with the company and
  // is 0 when missing.
  return `${counted(companyStores(company).length, 'store', 'stores')} · ${company.user_count ?? 0} users`;
}

function statePill(company: ProviderCompany): Markup {
  const key = companyState(company);
  // Suspended and shut down look alike in colour; only the label tells them apart.
  return statusPill(STATE_LABELS[key], key === 'active' ? 'good' : 'danger');
}

function actionsOf({ id, status }: ProviderCompany): Markup {
  // Looks at the raw status, as showStatus does, so the button and the dialog it opens agree. A
  // company that was shut down gets "Suspend".
  const change =
    status === 'suspended'
      ? html`<button type="button" data-company-status="${id}">Reactivate</button>`
      : html`<button type="button" class="danger" data-company-status="${id}">Suspend</button>`;
  return html`<button type="button" data-company-details="${id}">Details</button>${raw(change)}`;
}

/**
 * The text that is searched includes the names and codes of the outlets, so "dago-01" finds the
 * company that owns that outlet.
 */
const search = rowSearch<ProviderCompany>(company => {
  const stores = companyStores(company).flatMap(({ name, public_id }) => [name, public_id]);
  return [company.brand_name, company.legal_name, company.public_id, ...stores].join(' ');
});

let table: DataTable<Listed> | undefined;

export function showCompanies(): void {
  // Created at the first call and kept, as this runs again after later loads.
  table ??= dataTable($('#companyTable'), {
    tr: String,
    columns: COLUMNS,
    // Rows are known by company and not by place, since the place of a company shifts with the
    // filters.
    id: ({ company }) => company.id,
    empty: html`<div class="empty"><strong>No companies match these filters.</strong></div>`,
  });
  // The search must have the new companies before the table is drawn, because drawing asks it for
  // the matches.
  search.begin(state.companies);
  renderCompanies();
}

export function filteredCompanies(): ProviderCompany[] {
  const [words, status, format] = ['#companySearch', '#companyStatus', '#companyFormat'].map(
    field => $<HTMLInputElement>(field).value,
  ) as [string, string, string];
  // An empty status or format lets every company through, and all filters must hold together. The
  // status field holds a key such as "shutdown", the format field a label such as "F&B".
  return search
    .find(words.trim().toLowerCase())
    .filter(
      company =>
        (!status || companyState(company) === status) && (!format || businessFormat(company.business_type) === format),
    );
}

export function renderCompanies(): void {
  const found = filteredCompanies();
  // Until showCompanies has made the table this draws no rows, though the count is still written.
  table?.show(found.map((company, index) => ({ company, place: index + 1 })));
  $('#companyCount').textContent = counted(found.length, 'entry', 'entries');
}

export function exportCompanies(): void {
  // The number of stores is the company's own store_count, left empty when there is none. The
  // status is written as its label.
  const rows = filteredCompanies().map(company => [
    ...[companyName(company), company.public_id, businessFormat(company.business_type)],
    ...[String(company.store_count ?? ''), STATE_LABELS[companyState(company)]],
  ]);
  const text = csvOfTexts([['Company', 'Code', 'Business format', 'Stores', 'Status'], ...rows]);
  downloadFile('kuvo-pos-provider-companies.csv', new Blob([text], { type: 'text/csv;charset=utf-8' }));
  toast('CSV downloaded.');
}
