/*
 * Draws the page on which provider staff see the companies that use the platform. It reads the
 * companies, derives a chart and two figures from them, draws the frame of the page, and then
 * places a searchable table in the empty section of that frame. The cells, the figures and the
 * buttons work from the same records, with small shared tests for "new" and "shut". The buttons
 * only carry a company's id; what a click does is not decided here.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { ProviderCompany } from '../../shared/requests/service/consoles/provider';
import { listScreen } from '../../shared/screen/list-screen';
import { $ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';
import { dateTime } from '../../shell/texts/store-time';
import { framework, reports } from '../../subsystems';

/**
 * Seven days of 86,400,000 ms each, 604,800,000 ms in all.
 */
const WEEK_MS = 7 * 86_400_000;

/** The platform's clients, for its own staff in the back office. */
export async function renderProviderCompanies(force = false): Promise<void> {
  // Taken before the wait, so that a reply that comes after the person has moved on does not draw
  // over another page.
  const isHere = notePage();
  const companies = await clientCompanies(force);
  if (!isHere()) return;
  const title = tr('Client companies');
  const subtitle = tr('Who has signed up, and who may use the service.');
  // A company without a store count enters the chart with 0.
  const entries = companies.map(({ brand_name, store_count = 0 }) => ({ label: brand_name, value: store_count }));
  const chart = reports.barChart('Stores by company', 'Location footprint across the platform', entries, number);
  const host = $('#main-content')!;
  draw(
    host,
    html`${raw(framework.pageHead(tr('Provider operations'), title, subtitle))}
      ${raw(framework.tabRow('team', 'companies'))}
      ${raw(figures(companies))}
      ${raw(framework.insightGrid([chart]))}
      <section data-companies></section>`,
  );
  // Comes after the draw, because its host is a section of the markup just drawn. The searched
  // text is the plain values joined by line breaks, so a name with quotation marks is found as it
  // is typed.
  listScreen<ProviderCompany>({
    tr,
    host: $('[data-companies]', host)!,
    inCard: true,
    searchLabel: tr('Search company, brand, or email'),
    // Only what the record says is searched, not what its fields are called.
    searchText: company => Object.values(company).join('\n'),
    sought: String,
    // Tells the number of all companies, also while a search shows fewer.
    count: (_shown, all) => `${number(all)} ${tr('companies')}`,
    table: {
      tr,
      id: ({ id }) => id,
      empty: framework.empty(tr('No companies'), tr('New company signups will appear here.')),
      columns: [
        { title: tr('Company'), cell: nameCell },
        { title: tr('Signed up'), cell: signUpCell },
        {
          title: tr('Stores / users'),
          // Missing counts, null as well as undefined, are shown as 0.
          cell: ({ store_count, user_count }) =>
            html`<strong>${store_count ?? 0} ${tr('stores')}</strong><small>${user_count ?? 0} ${tr('users')}</small>`,
        },
        { title: tr('Access'), cell: accessCell },
      ],
      actions: ({ id, status }) =>
        status === 'suspended'
          ? html`<button type="button" data-company-status="${id}">${tr('Reactivate')}</button>`
          : html`<button type="button" class="danger" data-company-status="${id}">${tr('Shut down')}</button>`,
    },
  }).show(companies);
}

/**
 * The dialog for a company's status reads its record through this function too. The cast goes by
 * way of unknown, so the compiler does not check that the framework's type and this one agree.
 */
export function clientCompanies(force = false): Promise<ProviderCompany[]> {
  return framework.providerCompanyList(force) as Promise<unknown> as Promise<ProviderCompany[]>;
}

/**
 * Either status counts as shut, in the figures and in the access column.
 */
function isShut({ status }: ProviderCompany): boolean {
  return status === 'suspended' || status === 'shutdown';
}

/**
 * Exactly seven days ago is still new. The comparison needs a creation time in epoch milliseconds.
 */
function isNew({ create_time }: ProviderCompany): boolean {
  return create_time >= Date.now() - WEEK_MS;
}

/**
 * Counts over the full list, whatever is searched below. With two companies, one of them six days
 * old and one shut, the cards say 2, "1 new signups" and 1.
 */
function figures(companies: ProviderCompany[]): Markup {
  const signups = companies.filter(isNew).length;
  const card = (name: string, tag: string, count: number, line: string) =>
    html`<article class="card"><header><h2>${name}</h2><span class="badge">${tag}</span></header>
      <strong>${number(count)}</strong><p class="quiet">${line}</p></article>`;
  return html`<div class="company-figures">
    ${raw(card(tr('Companies'), tr('Live'), companies.length, `${signups} ${tr('new signups in 7 days')}`))}
    ${raw(card(tr('Shut down'), '—', companies.filter(isShut).length, tr('Company access suspended')))}
  </div>`;
}

/**
 * Names and addresses are data, so they are marked to be left untranslated; the sentence for a
 * missing address is interface text and is not. The dot appears only after a legal name.
 */
function nameCell({ brand_name, legal_name, email }: ProviderCompany): Markup {
  const contact = email ? html`<span data-no-translate>${email}</span>` : html`${tr('No email')}`;
  return html`<strong data-no-translate>${brand_name}</strong>
    <small>${raw(legal_name && html`<span data-no-translate>${legal_name}</span> · `)}${raw(contact)}</small>`;
}

function signUpCell(company: ProviderCompany): Markup {
  return html`${dateTime(company.create_time)} ${raw(isNew(company) && html`<span class="badge accent">${tr('New signup')}</span>`)}`;
}

/**
 * The reason was typed by a person and is kept out of translation like the names.
 */
function accessCell(company: ProviderCompany): Markup {
  return isShut(company)
    ? html`<strong class="shut">${tr('Shut down')}</strong><small data-no-translate>${company.suspension_reason}</small>`
    : html`<strong class="open">${tr('Active')}</strong><small>${tr('Company can sign in')}</small>`;
}
