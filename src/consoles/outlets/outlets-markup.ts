/*
 * Holds the markup of the view that creates an outlet: a status line, the form, and the notice
 * that follows success. The whole view is a constant that is built once when the module loads,
 * with an empty company list; the options are made separately once the companies are known. The
 * view's code finds its parts by field names, classes and data attributes, so renaming one here
 * breaks the lookup there.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { OutletCompany } from '../../shared/requests/service/consoles/outlets';

/**
 * One labelled input. The control's name is also the key under which its value is sent.
 */
interface Field {
  label: string;
  name: string;
  /** Attributes of the control. */
  more: Markup;
  /**
   * Either true or left out, so an optional field needs no entry.
   */
  required?: true;
}

/**
 * The extra attributes go into the tag unescaped, so they have to be markup already and not plain
 * text. A required field gets both the attribute and a class on its label.
 */
function field({ label, name, more, required }: Field): Markup {
  return html`<label class="labelled-field"><span class="${required && 'required'}">${label}</span>
    <span class="field"><input name="${name}" ${raw(more)}${required && ' required'}></span></label>`;
}

/**
 * The first option has an empty value, so the required select stays invalid until a company is
 * chosen. A company without a brand name is listed by its legal name.
 */
export function companyOptions(companies: OutletCompany[]): Markup {
  const rows = companies.map(({ id, brand_name, legal_name, status }) => {
    // Any status but "active" gets this addition; the company can still be chosen.
    const state = status === 'active' ? '' : ' · suspended';
    return html`<option value="${id}">${brand_name || legal_name}${state}</option>`;
  });
  return html`<option value="">Choose a company</option>${raw(rows)}`;
}

/**
 * Form and result start hidden: the form appears once the companies have been read, and the result
 * takes its place after a success. The currency input has no name, so form data leaves it out and
 * the sending code adds the currency itself. The values written here, such as the closing time
 * 23:59, are what a form reset returns to.
 */
export const VIEW = html`<header class="view-head"><div><span class="eyebrow">Zorim only</span><h1>Create outlet</h1>
      <p class="quiet">Adds an outlet to a company that is already on the service.</p></div></header>
  <p data-status role="status" aria-live="polite"></p>
  <form class="card new-outlet" hidden>
    <h2>Company and outlet details</h2>
    <label class="labelled-field"><span class="required">Existing company</span>
      <span class="field"><select name="company_id" required></select></span></label>
    ${raw(field({ label: 'Outlet name', name: 'name', more: html`maxlength="160" placeholder="Name of the new outlet" autocomplete="organization"`, required: true }))}
    <label class="labelled-field whole"><span>Address</span>
      <span class="field"><textarea name="address" rows="2" maxlength="1000" placeholder="Street, building and area" autocomplete="street-address"></textarea></span></label>
    ${raw(field({ label: 'Province', name: 'province', more: html`maxlength="120" autocomplete="address-level1"` }))}
    ${raw(field({ label: 'City', name: 'city', more: html`maxlength="120" autocomplete="address-level2"` }))}
    ${raw(field({ label: 'Outlet phone', name: 'phone', more: html`type="tel" maxlength="50" placeholder="+62…" autocomplete="tel"` }))}
    ${raw(field({ label: 'Outlet email', name: 'email', more: html`type="email" maxlength="160" autocomplete="email"` }))}
    ${raw(field({ label: 'Outlet time zone', name: 'timezone', more: html`maxlength="80" value="Asia/Jakarta" list="outlet-time-zones" autocomplete="off"`, required: true }))}
    <datalist id="outlet-time-zones"><option value="Asia/Jakarta"></option><option value="Asia/Makassar"></option><option value="Asia/Jayapura"></option></datalist>
    ${raw(field({ label: 'Daily closing time', name: 'daily_closing_time', more: html`type="time" value="23:59"`, required: true }))}
    <label class="labelled-field"><span>Currency</span><span class="field"><input value="IDR" readonly></span></label>
    <p class="note whole">The company's existing administrators can manage the new outlet. Assign other staff and configure its menu after creation.</p>
    <footer class="whole">
      <button class="button" type="button" data-clear>Clear form</button>
      <button class="button primary" type="submit">Create outlet</button>
    </footer>
  </form>
  <section class="card new-outlet-result" hidden>
    <h2>Outlet created</h2>
    <p><strong data-outlet></strong></p>
    <button class="button" type="button" data-another>Create another outlet</button>
  </section>`;
