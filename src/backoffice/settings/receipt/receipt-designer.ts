/*
 * Draws the form for the outlet's receipt details beside a print preview and saves what was
 * changed. The profile and the branding are read first; from then on the typed text lives in the
 * form's fields, and the profile to preview or save is put together from both whenever it is
 * needed. Text, switches and the social media picture wait for Save, whereas a logo is uploaded as
 * soon as it is chosen. Pictures are redrawn one tile at a time, so unsaved text stays in place.
 */
import type { ReceiptData, ReceiptProfile, TemplateFlags } from '../../../print';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { Company } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { documentSaver } from '../../../shared/screen/document-saver';
import { fieldIn, labelled, switchField, textArea, textField } from '../../../shared/screen/fields';
import { bindFormSheet } from '../../../shared/screen/form-sheet';
import { currentStore } from '../../../shell/current-outlet';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { sendChange } from '../../../shell/request/send-change';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { devices, workspace } from '../../../subsystems';
import { type Branding, readBranding, uploadLogo } from './logo-library';
import { imageFileToReceiptDataUrl } from './receipt-image';

type Layout = NonNullable<ReceiptProfile['layout']>;

const PREVIEW = 'designer-shared-print-preview';

/**
 * The first entry of each row is both the field's name in the form and the key in the layout, so
 * the form is drawn and read by this one list.
 */
const SWITCHES = [
  ['show_store_name', 'Hide / Show Store name', 'Show the outlet name beneath the logo.'],
  ['show_cashier', 'Hide / Show Cashier name', 'Show the cashier who completed the payment.'],
  ['show_payment_amount', 'Hide / Show Payment Amount', 'Show item prices, totals, and paid amounts.'],
  ['show_payment_date', 'Hide / Show Payment Date', 'Show checkout and payment timestamps.'],
] as const;

/** These belong to the receipts' print template, which the register's settings change too: the paper asks nobody else. */
const OF_TEMPLATE = [
  ['show_store_name', 'store_name'],
  ['show_cashier', 'cashier'],
] as const;

/** What receipts say of the outlet, beside the paper as it will come out. */
export async function renderReceiptDesigner(company: Company): Promise<void> {
  // The panel is looked up before the wait. If another page has replaced it by the time the
  // replies come, the check below finds it detached and draws nothing.
  const host = $('#settings-panel')!;
  const [profile, branding] = await Promise.all([readProfile(state.storeId), readBranding()]);
  if (host.isConnected) new ReceiptDesigner(host, company, profile, branding).start();
}

async function readProfile(storeId: typeof state.storeId): Promise<ReceiptProfile> {
  // The outlet is a parameter because a save reads again for the outlet its form was drawn for,
  // whichever is selected by then. Bypassing the cache matters there: an old copy would hide what
  // others have changed.
  const address = `/api/receipt-profile?store_id=${storeId}`;
  return (await api<ReplyTo<'GET /api/receipt-profile'>>(address, { cache: 'no-store' })).data;
}

/**
 * Keeps the profile and branding as last read or saved. Unsaved text is not copied into fields of
 * this class: design() fetches it from the form each time.
 */
class ReceiptDesigner {
  /**
   * A file field cannot be given the stored picture, so the picture is held here as a data
   * address, apart from the form. Empty means that there is none.
   */
  private socialQr: string;

  constructor(
    private readonly host: HTMLElement,
    private readonly company: Company,
    private profile: ReceiptProfile,
    private branding: Branding,
  ) {
    this.socialQr = this.layout.social_qr_data_url ?? '';
  }

  private get layout(): Layout {
    return this.profile.layout ?? {};
  }

  private get form(): HTMLFormElement {
    // Looked up anew at each use, so it works only after start() has drawn the form.
    return $<HTMLFormElement>('form', this.host)!;
  }

  start(): void {
    const mayChange = can('settings', 'update');
    draw(
      this.host,
      html`<div class="receipt-designer">
        <form class="card settings-sheet" novalidate>${raw(this.fields(mayChange))}</form>
        <aside class="card receipt-preview">
          <header><h2>${tr('Exact receipt preview')}</h2><p class="quiet">${tr('Changes use the same renderer as the POS and the physical printout.')}</p></header>
          ${raw(workspace.sharedPrintPreviewFrame(PREVIEW, 'Receipt designer print preview'))}
        </aside>
      </div>`,
    );
    // Typing and switching both fire input events, so the preview follows at once, without a save.
    this.form.addEventListener('input', () => this.preview());
    // Pressing Enter submits a form even if it has no button. This keeps the browser from loading
    // a new page also for users who may not save and whose form is not bound below.
    this.form.addEventListener('submit', event => event.preventDefault());
    if (mayChange) bindFormSheet(services, this.form, true, this.saver());
    this.form.addEventListener('change', ({ target }) => {
      const chooser = target as HTMLInputElement;
      if (chooser.name === 'social_qr') void this.takeSocialQr(chooser);
      if (chooser.name === 'logo') void this.takeLogo(chooser);
    });
    this.preview();
  }

  private fields(mayChange: boolean): Markup {
    const { layout } = this;
    const own = this.outletInfo();
    // An empty stored value falls back to the outlet's own, so the field shows what the receipt
    // will say. The number is cut to its local part, because +62 stands before the field.
    const phone = localPhone(layout.outlet_phone || own.outlet_phone);
    const field = (name: string, label: string, value: string, most: number) =>
      textField({
        name,
        label: tr(label),
        value,
        isName: true,
        placeholder: tr(label),
        more: html`maxlength="${most}"`,
      });
    // The two tiles hang on different permissions: the logo belongs to the stores, the social
    // media picture to the settings.
    const tile = (name: string, enabled: boolean) =>
      html`<label class="add-picture receipt-tile"><input type="file" class="unseen" name="${name}" accept="image/png,image/jpeg,image/webp"${!enabled && ' disabled'}><span data-tile="${name}">${raw(this.picture(name))}</span></label>`;
    const phoneField = html`<span class="field"><span class="unit">+62</span><input type="tel" name="outlet_phone" value="${phone}" maxlength="24" placeholder="${tr('Phone number')}" data-no-translate></span>`;
    return html`<section class="settings-part"><h2>${tr('Outlet Logo')}</h2>${raw(tile('logo', can('stores', 'update')))}</section>
      <section class="settings-part"><h2>${tr('Outlet Info')}</h2>
        ${raw(field('outlet_name', 'Outlet name', layout.outlet_name || own.outlet_name, 120))}
        ${raw(field('outlet_address', 'Street address', layout.outlet_address || own.outlet_address, 240))}
        ${raw(field('outlet_region', 'Province / City / District', layout.outlet_region || own.outlet_region, 180))}
        <div class="field-pair">${raw(field('outlet_postal_code', 'Postal code', layout.outlet_postal_code ?? '', 12))}${raw(labelled(tr('Phone number'), phoneField))}</div>
        ${raw(textArea({ name: 'outlet_description', label: tr('Description'), value: layout.outlet_description ?? '', isName: true, placeholder: tr('Please enter a description'), more: html`maxlength="240"` }))}
      </section>
      <section class="settings-part"><div><h2>${tr('Social Media QR Image')}</h2><p class="quiet">${tr('Please upload your social media or marketing promotion QR.')}</p></div>${raw(tile('social_qr', mayChange))}</section>
      <section class="settings-part">${raw(SWITCHES.map(([name, label, about]) => receiptDesignerSwitch(name, label, this.shows(name), about)))}</section>
      ${raw(mayChange && html`<footer><button type="submit" class="button primary">${tr('Save')}</button></footer>`)}`;
  }

  /** What receipts say as long as nothing else was typed for them. */
  private outletInfo() {
    // The texts are never undefined here, which lets design() trim and compare them without
    // checks. City and province are joined only as far as they exist: with just a province there
    // is no comma before it.
    const { name, address, city, province, phone } = currentStore() ?? {};
    return {
      outlet_name: name || this.company.brand_name || '',
      outlet_address: address || '',
      outlet_region: [city, province].filter(Boolean).join(', '),
      outlet_phone: localPhone(phone || ''),
    };
  }

  private get template(): TemplateFlags {
    // A profile without a lobby template gets the one that the devices subsystem derives from it,
    // so callers always have flags to read.
    return this.layout.templates?.lobby ?? devices.templatesOf(this.profile).lobby;
  }

  private shows(name: (typeof SWITCHES)[number][0]): boolean {
    const [, option] = OF_TEMPLATE.find(([own]) => own === name) ?? [];
    // The two kinds of switch treat a missing value in opposite ways. A template option that is
    // missing is off; a layout flag is on unless it is stored as false. With a lobby template of
    // just a logo, the store name is off even if the layout's show_store_name is true.
    return option ? !!this.template[option] : this.layout[name] !== false;
  }

  private picture(name: string): Markup {
    // The store's own logo comes first, and the company's stands in when there is none.
    const logo = this.branding?.store ?? this.branding?.company;
    const [address, label] = name === 'logo' ? [logo?.url, 'Outlet logo'] : [this.socialQr, 'Social media QR'];
    return address ? html`<img src="${address}" alt="${tr(label)}">` : html`<b aria-hidden="true">+</b>`;
  }

  /** Only the picture is drawn anew: what was typed beside it stays. */
  private showPicture(name: string): void {
    draw($(`[data-tile="${name}"]`, this.host)!, this.picture(name));
    this.preview();
  }

  /**
   * Builds the whole profile from the stored one and the form, without changing the stored one. It
   * runs at every input for the preview and again for a save, so both show the same result.
   */
  private design(): ReceiptProfile {
    const value = (name: string) => fieldIn(this.form, name).value.trim();
    // What the outlet says itself is not kept a second time: receipts follow when it is renamed.
    const own = this.outletInfo();
    // A field that still equals the outlet's own text gives an empty string, which later falls
    // back to that text. For an outlet named Kemang, an untouched name is stored empty and Kopi
    // Baru is stored as typed. A profile marked legacy_contact_override keeps the text even when
    // it is equal.
    const typed = (name: keyof typeof own) =>
      value(name) === own[name].trim() && !this.layout.legacy_contact_override ? '' : value(name);
    const shown = Object.fromEntries(SWITCHES.map(([name]) => [name, fieldIn(this.form, name).checked]));
    // The stored layout comes first, so that entries without a field here, such as the footer
    // text, survive. What the form knows is laid over it.
    const layout: Layout = {
      ...this.layout,
      outlet_name: typed('outlet_name'),
      outlet_address: typed('outlet_address'),
      // Nobody else fills this one in.
      outlet_region: value('outlet_region'),
      outlet_postal_code: value('outlet_postal_code'),
      outlet_phone: typed('outlet_phone'),
      outlet_description: value('outlet_description'),
      social_qr_data_url: this.socialQr,
      logo_scope: 'store',
      ...shown,
    };
    // Compared with what is stored, so templates are touched only for a switch that really moved.
    // Otherwise every save would write templates into profiles that have none.
    const changed = OF_TEMPLATE.filter(([name]) => shown[name] !== this.shows(name));
    if (changed.length) {
      const options = Object.fromEntries(changed.map(([name, option]) => [option, !!shown[name]]));
      const templates = layout.templates ?? devices.templatesOf(this.profile);
      // Other templates, such as the kitchen's, and the other options of the lobby are carried
      // over. With the cashier switched off, a lobby of logo, store_name and cashier keeps its
      // first two and gets cashier false.
      layout.templates = { ...templates, lobby: { ...this.template, ...options } };
    }
    return { ...this.profile, layout };
  }

  private preview(): void {
    const company = this.company as ReceiptData['company'];
    // The preview is given the unsaved design, with the branding as last read.
    const data = devices.sharedPrintPreviewData(this.design(), this.branding, company, 'receipt');
    devices.updateSharedPrintPreview($<HTMLIFrameElement>(`#${PREVIEW}`, this.host), data);
  }

  private saver(): () => Promise<void> {
    // Noted when the form is drawn: reading again and writing both stay with this outlet, even if
    // another is selected before the save is through.
    const { storeId } = state;
    return documentSaver(this.form, {
      stored: this.profile,
      // The printer has no fields in this form. It goes along as stored, so that the request
      // carries it unchanged.
      read: () => ({ layout: this.design().layout, printer: this.profile.printer }),
      readNow: () => readProfile(storeId),
      write: async fields => {
        const sent = { store_id: storeId, ...fields };
        const body = JSON.stringify(sent satisfies SentTo<'PUT /api/receipt-profile'>);
        const options = { method: 'PUT', body, before: this.profile };
        const { data } = await sendChange<ReplyTo<'PUT /api/receipt-profile'>>('/api/receipt-profile', options);
        // The reply is laid over the old profile. The next comparison in design() is then with
        // what was just saved, and not with what was first read.
        this.profile = { ...this.profile, ...data };
        toast(tr('Receipt settings saved.'));
        this.preview();
      },
      // Drawing anew reads profile and branding again, and is left out once the panel is no longer
      // in the page.
      redraw: () => this.host.isConnected && renderReceiptDesigner(this.company),
    });
  }

  private async takeSocialQr(chooser: HTMLInputElement): Promise<void> {
    const [file] = chooser.files ?? [];
    if (!file) return;
    try {
      // Kept in memory for now; it reaches the server with the next save. If the conversion fails,
      // the assignment does not happen and the earlier picture stays.
      this.socialQr = await imageFileToReceiptDataUrl(file);
      this.showPicture('social_qr');
    } catch (failure) {
      // Emptied so that choosing the same file again counts as a change.
      chooser.value = '';
      toast((failure as Error).message, 'error');
    }
  }

  private async takeLogo(chooser: HTMLInputElement): Promise<void> {
    const [file] = chooser.files ?? [];
    if (!file) return;
    try {
      // Sent at once, apart from the form's save. Uploads wait for one another, so this may also
      // wait for an earlier one.
      await uploadLogo('store', file);
      toast(tr('Outlet logo uploaded.'));
      // Read again because the upload's reply is not used here: the new address comes with the
      // branding. The success notice stands before it, so a failure to read does not hide that the
      // upload went through.
      this.branding = await readBranding();
      if (this.host.isConnected) this.showPicture('logo');
    } catch (failure) {
      toast((failure as Error).message, 'error');
    }
    // After success or failure alike, so that the same file can be chosen again.
    chooser.value = '';
  }
}

/** Without the country's number, which stands before the field. */
function localPhone(phone: string): string {
  // Takes off 62 at the start, with or without a plus, and the spaces behind it: +62 812 555
  // becomes 812 555. A number beginning with 0 stays as it is.
  return phone.replace(/^\+?62\s*/, '');
}

function receiptDesignerSwitch(name: string, label: string, on: boolean, about = ''): Markup {
  return switchField({ name, label: tr(label), on, ...(about && { hint: tr(about) }) });
}
