/*
 * Draws the company's settings form and keeps it in step with what is typed and saved. The path of
 * the public page is previewed on every change and can be made from the brand name. Saving goes
 * through `companySaver`, which gets a callback that writes the answer into the shared settings
 * data before the view is drawn again. The form has to be drawn first, because everything after
 * that looks up its fields.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { Company } from '../../shared/records';
import { fieldIn, labelled, textArea, textField } from '../../shared/screen/fields';
import { bindFormSheet } from '../../shared/screen/form-sheet';
import { $ } from '../../shell/dom';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { catalogTerms } from '../../shell/texts/business-texts';
import { tr } from '../../shell/texts/language';
import { landingSlug } from '../../shell/texts/name-text';
import { businessTypeField, companySaver, legalTypeField, takeCompany } from './merchant-profile';
import { renderSettingsView, type SettingsData } from './settings-views';

const LEGAL_TYPES = ['PT', 'CV', 'TK', 'UD', 'OTHER'];

/** Who the company is, with its public page. */
export function drawCompanyForm(panel: HTMLElement, data: SettingsData): void {
  draw(panel, companyForm(data.company));
  const form = $<HTMLFormElement>('form', panel)!;
  const path = fieldIn(form, 'landing_page_slug');
  // Shows the full address for the path typed, without outer spaces, or a hint while it is empty.
  // `textContent` keeps what is typed from being read as markup.
  const preview = () => {
    const typed = path.value.trim();
    $('[data-landing-preview]', form)!.textContent = typed
      ? `${landingBase()}${typed}`
      : tr('Set a path to publish the company landing page.');
  };
  path.addEventListener('input', preview);
  // A value set in code fires no `input` event, so the preview is called by hand. The focus moves
  // to the path so that it can be corrected at once.
  $('[data-generate-path]', form)!.addEventListener('click', () => {
    path.value = landingSlug(fieldIn(form, 'brand_name').value);
    preview();
    path.focus();
  });
  // Shows the stored path, or the hint, before anything is typed.
  preview();
  // The company is changed in place, so that whoever holds `data` sees the saved values. The title
  // of the menu tab is worked out after `takeCompany` has run, and it is skipped where there is no
  // such tab.
  const saved = async (saved: Company) => {
    Object.assign(data.company, saved);
    takeCompany(saved);
    const menuTab = $('[data-settings-tab="customer-menu"]');
    if (menuTab) menuTab.textContent = tr(catalogTerms().customer);
    // Somebody may have gone on to another tab.
    if (form.isConnected) await renderSettingsView('company', data);
  };
  bindFormSheet(services, form, true, companySaver(form, data.company, { done: tr('Company profile saved.'), saved }));
}

/**
 * A function and not a constant, so `state.boot` is looked at when the address is needed and not
 * when the module loads. Without a public address there, the page's own origin is used.
 */
const landingBase = (): string => `${state.boot?.public_base_url ?? location.origin}/landing-page/`;

function companyForm(company: Company): Markup {
  const { website_url = '', landing_page_slug } = company;
  // A missing value becomes an empty field instead of the word "null" or "undefined". `more` is
  // passed on only when it is given.
  const field = (name: keyof Company, label: string, type?: string, more?: Markup) =>
    textField(
      { name, label: tr(label), value: String(company[name] ?? ''), isName: true, ...(more && { more }) },
      type,
    );
  // `noopener` gives the opened page no handle on this one, and `noreferrer` doesn't tell it where
  // the visit came from.
  const link = (address: string, label: string) =>
    html`<a class="button" href="${address}" target="_blank" rel="noopener noreferrer">${tr(label)}</a>`;
  // The base address is only text in front of the field, so the form sends the path alone. The
  // form is `novalidate`, so the browser doesn't enforce the 3 to 80 characters by itself on
  // submit.
  const path = html`<span class="field with-base"><span class="unit" data-no-translate>${landingBase()}</span><input name="landing_page_slug" value="${landing_page_slug ?? ''}" minlength="3" maxlength="80" autocapitalize="off" spellcheck="false" placeholder="kopi-senja" data-no-translate></span>`;
  // The two links use the stored values, not what is being typed, and each is left out while its
  // value is missing. Encoding keeps the path within one segment of the address.
  return html`<form class="card settings-sheet wide" novalidate>
    <section class="settings-part">
      <div class="part-head">
        <div><h2>${tr('Company profile')}</h2><p class="quiet">${tr('Legal, brand, website, public landing page, industry, and Indonesian tax identity')}</p></div>
        <div class="page-actions">${raw(isWebAddress(website_url) && link(website_url, 'Open company website ↗'))}${raw(!!landing_page_slug && link(`/landing-page/${encodeURIComponent(landing_page_slug)}`, 'Open landing page ↗'))}</div>
      </div>
      <div class="settings-grid">
        ${raw(legalTypeField(company, LEGAL_TYPES))}
        ${raw(businessTypeField(company, tr('F&B uses “Menu”; other businesses use “Items”.')))}
        ${raw(field('legal_name', 'Legal name'))}${raw(field('brand_name', 'Brand name'))}
        ${raw(field('npwp_number', 'NPWP number'))}${raw(field('npwp_name', 'NPWP name'))}
        ${raw(field('phone', 'Phone'))}
        ${raw(textField({ name: 'website_url', label: tr('Company website'), value: website_url, isName: true, placeholder: 'https://kopisenja.example', hint: tr('Use the full website address beginning with http:// or https://.'), more: html`maxlength="2048" spellcheck="false"` }, 'url'))}
      </div>
      ${raw(labelled(tr('Custom landing page path'), path))}
      <p class="landing-preview"><span data-landing-preview aria-live="polite" data-no-translate></span> <button type="button" class="button" data-generate-path>${tr('Generate from brand name')}</button></p>
      ${raw(textArea({ name: 'npwp_address', label: tr('NPWP address'), value: company.npwp_address ?? '', isName: true }))}
    </section>
    <footer><button type="submit" class="button primary">${tr('Save company')}</button></footer>
  </form>`;
}

/** A stored address may hold a script. */
function isWebAddress(address: string): boolean {
  return /^https?:\/\//i.test(address);
}
