/*
 * Shows and saves the company behind the current outlet. The company is read afresh, drawn as one
 * form and sent back as a PATCH; the reply is then merged into the session, so that other screens
 * and the navigation show the new values without a reload. The saver, the address, the merge and
 * the two select fields are exported, so a form with only some of the company's fields can be
 * built from the same parts.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { Company } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { documentSaver } from '../../shared/screen/document-saver';
import { selectField, textField } from '../../shared/screen/fields';
import { bindFormSheet } from '../../shared/screen/form-sheet';
import { currentStore } from '../../shell/current-outlet';
import { $ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { showApp } from '../../shell/navigation/app-shell';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { save } from '../../shell/request/save';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { businessTypeOptions } from '../../shell/texts/business-texts';
import { tr } from '../../shell/texts/language';
import { framework } from '../../subsystems';

/**
 * The name is at once the key read from the company and the name of the form field, and so the key
 * that is sent back.
 */
type Field = readonly [name: keyof Company, label: string, type?: string];

const BRAND: readonly Field[] = [
  ['legal_name', 'Legal company name'],
  ['brand_name', 'Brand name'],
  ['email', 'Email', 'email'],
  ['phone', 'Phone'],
  ['website_url', 'Website', 'url'],
  ['province', 'Province'],
  ['city', 'City / regency'],
  ['district', 'District'],
  ['postal_code', 'Postal code'],
  ['npwp_address', 'Address'],
];
const TAX: readonly Field[] = [
  ['npwp_name', 'NPWP name'],
  ['npwp_number', 'NPWP number'],
  ['ktp_name', 'KTP name'],
  ['ktp_number', 'KTP / NIK number'],
  ['landing_page_slug', 'Custom landing path'],
];
const LEGAL_TYPES = ['PT', 'CV', 'TK', 'UD', 'Koperasi', 'Other'];

/** Who stands behind the outlets, for authorities and for guests. */
export async function renderMerchant(): Promise<void> {
  // Taken before the request. Taken after it, this would note whichever page is open by then, and
  // a late reply would be drawn over it.
  const isHere = notePage();
  const address = companyAddress();
  const { data: company } = await api<ReplyTo<'GET /api/company'>>(address);
  if (!isHere()) return;
  const host = $('#main-content')!;
  draw(host, html`${raw(framework.classicHead('merchant'))}${raw(sheet(company))}`);
  const form = $<HTMLFormElement>('form', host)!;
  const saver = companySaver(form, company, {
    done: tr('Merchant profile saved.'),
    saved: takeCompany,
    redraw: renderMerchant,
  });
  // Whoever may not update stores sees the same form, but the sheet is told that it can't be
  // saved.
  bindFormSheet(services, form, can('stores', 'update'), saver);
}

/** Saves a form that shows a part of the company. */
export function companySaver(
  form: HTMLFormElement,
  stored: Company,
  { done, saved, redraw }: { done: string; saved: (company: Company) => unknown; redraw?: () => unknown },
): () => Promise<void> {
  // Address and company are fixed when the saver is made. If another outlet is chosen while the
  // form is open, the save still goes to the company that the form shows.
  const address = companyAddress();
  const company_id = currentStore()?.company_id;
  // The saver gets a copy of the stored company, because takeCompany merges replies into known
  // objects in place and could otherwise change what the form is compared with.
  return documentSaver(form, {
    stored: { ...stored },
    // A legal type that nobody has chosen isn't one to send.
    read: form => ({
      ...Object.fromEntries([...new FormData(form)].filter(([name, value]) => name !== 'legal_type' || value)),
      company_id,
    }),
    // Asks past the browser's cache, as an old reply would say nothing about changes made
    // elsewhere since the form was drawn.
    readNow: async () => (await api<ReplyTo<'GET /api/company'>>(address, { cache: 'no-store' })).data,
    // The write is finished only when the caller has also taken in the reply. A failed PATCH
    // throws before that and leaves the session as it was.
    write: async fields => void (await saved(await save<Company>(address, { method: 'PATCH', fields, done }))),
    ...(redraw && { redraw }),
  });
}

/**
 * Without a current outlet the parameter stays empty.
 */
export const companyAddress = (): string => `/api/company?company_id=${currentStore()?.company_id ?? ''}`;

/** An outlet may belong to another company than the session's own. */
export function takeCompany(saved: Company): void {
  // Before a session exists the lists are empty and nothing is merged.
  const { company, companies = [], stores = [] } = state.boot ?? {};
  // The session's own company may appear again in the list as a separate object, so the loop goes
  // on after a match. The objects are changed in place, which lets everything that holds them see
  // the new values.
  for (const known of [company, ...companies]) if (known?.id === saved.id) Object.assign(known, saved);
  const { business_type } = saved;
  // Outlets carry the business type themselves, so those of this company are brought in line. A
  // reply without one leaves them alone.
  if (business_type)
    for (const outlet of stores) if (outlet.company_id === saved.id) outlet.business_type = business_type;
  // The words of the navigation follow the kind of business.
  showApp();
}

/** A stored type that this form doesn't offer stays what it is, and nobody becomes one without choosing it. */
export function legalTypeField(company: Company, types: readonly string[]): Markup {
  // A company without a legal type gets an empty choice at the top, and companySaver leaves that
  // out of what it sends. Once a type such as 'PT' is stored, the empty choice is no longer
  // offered.
  const none = company.legal_type ? [] : [{ value: '', label: tr('Select…') }];
  const choices = [...none, ...types.map(value => ({ value, label: value }))];
  return selectField({ name: 'legal_type', label: tr('Legal type'), value: company.legal_type ?? '' }, choices);
}

export function businessTypeField(company: Company, hint?: string): Markup {
  // A company without a business type is shown with 'fnb' selected, so the form then reads 'fnb'
  // even if nobody touched the field.
  return html`<label class="labelled-field"><span class="required">${tr('Business type')}</span><span class="field"><select name="business_type" required>${raw(businessTypeOptions(company.business_type ?? 'fnb'))}</select></span>${raw(hint && html`<small>${hint}</small>`)}</label>`;
}

function sheet(company: Company): Markup {
  const field = ([name, label, type]: Field) => {
    // Only the province is tied to the list of suggestions, by the id that the datalist further
    // down carries.
    const provinces = name === 'province' && html`list="company-provinces"`;
    // Web addresses may have up to 2048 characters, the other texts 200.
    const more = html`maxlength="${name === 'website_url' ? 2048 : 200}" ${raw(provinces)}`;
    return textField({ name, label: tr(label), value: String(company[name] ?? ''), isName: true, more }, type);
  };
  // If the regions aren't loaded, the list is empty and the province can still be typed freely.
  const regions = Object.keys(globalThis.ZavPOSRegions ?? {});
  return html`<form class="card settings-sheet wide" novalidate>
    <section class="settings-part">
      <div><h2>${tr('Merchant')}</h2><p class="quiet">${tr('Company and public brand details')}</p></div>
      <div class="settings-grid">${raw(legalTypeField(company, LEGAL_TYPES))}${raw(businessTypeField(company))}${raw(BRAND.map(field))}</div>
      <datalist id="company-provinces">${raw(regions.map(name => html`<option value="${name}"></option>`))}</datalist>
    </section>
    <section class="settings-part">
      <div><h2>${tr('NPWP and KTP')}</h2><p class="quiet">${tr('Optional Indonesian tax and identity information')}</p></div>
      <div class="settings-grid">${raw(TAX.map(field))}</div>
      <p class="quiet" data-no-translate>/landing-page/${company.landing_page_slug || 'your-company'}</p>
    </section>
    <footer><button type="submit" class="button primary">${tr('Save merchant profile')}</button></footer>
  </form>`;
}
