/*
 * Edits the outlet's print templates beside a preview, and offers the bilingual item name switches
 * as a separate list. A loader fetches profile and branding, then hands them to an editor that
 * draws the options, listens for clicks and changes, and sends each change to be saved on its own.
 * A change shows at once, and the reply to the save replaces the whole profile, or a failure puts
 * the old value back. The chosen tab and preview type are kept in shared state, and late replies
 * for a screen or outlet that was left are not drawn.
 */
import type { ReceiptData, ReceiptProfile, TemplateName } from '../../print';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { ReplyTo } from '../../shared/requests/service';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { print, registerCatalog, ticket, workspace } from '../../subsystems';
import { tellSaveStatus } from '../settings-autosave';
import { sharedPrintPreviewData, updateSharedPrintPreview } from './print-preview-sample';
import { cashierSwitch } from './profile-controls';
import {
  type OptionValue,
  readReceiptProfile,
  saveTemplateOption,
  syncCheckerMode,
  type Templates,
  templatesOf,
} from './receipt-templates';
import { panelHead, settingRows } from './settings-card';
import type { SettingsTab, SettingsView } from './settings-tab';

/** The outlet's print templates, with the receipt page beside them showing what the printer will get. */
export const templatesTab: SettingsTab = {
  key: 'templates',
  label: 'Print template',
  content: () => html`<div id="cashier-templates" class="template-editor" aria-busy="true"></div>`,
  bind: (panel, view) => void loadCashierTemplates($('#cashier-templates', panel)!, view),
  follow: () => void shown?.follow(),
};

/**
 * The editor made last. It may outlive its screen; `follow` then finds that it is no longer here
 * and returns without a request.
 */
let shown: TemplateEditor | undefined;

/**
 * Gives both the order of the tabs and the names accepted from shared state.
 */
const TEMPLATES: readonly [name: TemplateName, label: string][] = [
  ['lobby', 'Lobby'],
  ['kitchen', 'Kitchen'],
  ['checker', 'Checker'],
];

const CHANNELS = [
  ['dine_in', 'Dine in'],
  ['pickup', 'Takeout'],
  ['delivery', 'Delivery'],
] as const;

const DOCUMENTS = [
  ['receipt', 'Paid receipt'],
  ['bill', 'Pre-payment bill'],
] as const;

/**
 * With steps of 25 from 100 the sizes are 75, 100, 125, 150, 175 and 200. The limits work by
 * disabling a button; saving does not check them again.
 */
const SMALLEST = 75;
const LARGEST = 200;
const STEP = 25;

async function loadCashierTemplates(host: HTMLElement, view: SettingsView): Promise<void> {
  // Either permission is enough to see the templates; what may be changed is decided separately by
  // `editable`.
  if (!can('pos') && !can('settings')) {
    draw(host, panelHead('', 'Print template', 'Ask a store manager to view or change print templates.'));
    return;
  }
  // The outlet is fixed at the start. If the user switches outlet or leaves the tab while the
  // requests run, `isHere` turns false and the answer is dropped.
  const { storeId } = state;
  const isHere = () => host.isConnected && state.storeId === storeId;
  try {
    // Both are needed for a preview, so one failed request fails the whole loading and its message
    // takes the editor's place.
    const [profile, branding] = await Promise.all([
      readReceiptProfile(storeId),
      registerCatalog.readPosPrintSettings<ReplyTo<'GET /api/branding'>>(`/api/branding?store_id=${storeId}`),
    ]);
    if (!isHere()) return;
    host.removeAttribute('aria-busy');
    shown = new TemplateEditor(host, view, { storeId, profile, branding: branding.data, isHere });
    shown.start();
  } catch (failure) {
    if (isHere()) draw(host, html`<p class="note warn" role="alert">${(failure as Error).message}</p>`);
  }
}

/**
 * What the editor works from. The profile is replaced after each save or refresh; the other
 * members stay as they were at loading.
 */
interface Loaded {
  storeId: number | null;
  profile: ReceiptProfile;
  branding: ReceiptData['logos'];
  isHere(): boolean;
}

class TemplateEditor {
  /**
   * The templates as shown, including a change still being saved. `take` replaces them together
   * with the loaded profile.
   */
  private templates: Templates;
  /**
   * True while a change is on its way: controls are drawn disabled, another save is refused and
   * `follow` leaves the editor alone.
   */
  private saving = false;

  constructor(
    private readonly host: HTMLElement,
    private readonly view: SettingsView,
    private readonly loaded: Loaded,
  ) {
    this.templates = templatesOf(loaded.profile);
  }

  start(): void {
    // Whether a checker is printed is a flag of the lobby template, not of the checker template.
    syncCheckerMode(this.loaded.storeId, this.templates.lobby.checker === true);
    // The frame is drawn here once, outside the parts that `draw` renews, so its loaded page stays
    // in place and gets new data by message.
    draw(
      this.host,
      html`<div class="template-options"></div>
        <aside class="template-preview card cashier-settings-card">
          <header></header>
          ${raw(workspace.sharedPrintPreviewFrame('cashier-template-preview'))}
        </aside>`,
    );
    // Listening on the host covers controls that are redrawn later. It also means `start` may run
    // once per host, or every change would be saved twice.
    this.host.addEventListener('click', event => this.press(event.target as Element));
    this.host.addEventListener('change', event => this.change(event.target as HTMLInputElement));
    this.draw();
  }

  /** Another register may have changed them. */
  async follow(): Promise<void> {
    const { storeId, isHere } = this.loaded;
    if (this.saving || !isHere()) return;
    // A failed refresh is passed over silently, and the editor keeps what it shows.
    const profile = await readReceiptProfile(storeId).catch(() => undefined);
    // `defaultValue` is the number last drawn. A different `value` means somebody is typing, and a
    // redraw would throw that away.
    const copies = $<HTMLInputElement>('#template-copies', this.host);
    const isTyping = !!copies && copies.value !== copies.defaultValue;
    // `saving` is asked again because a save may have begun during the request; its optimistic
    // value would be overwritten by the older answer.
    if (profile && !this.saving && !isTyping) this.take(profile);
  }

  private take(profile: ReceiptProfile): void {
    this.loaded.profile = profile;
    this.templates = templatesOf(profile);
    syncCheckerMode(this.loaded.storeId, this.templates.lobby.checker === true);
    this.draw();
  }

  private get name(): TemplateName {
    // Shared state holds a plain string, so it is looked up in the list; an unknown or missing
    // name gives the lobby.
    return TEMPLATES.find(([name]) => name === state.cashierTemplateDestination)?.[0] ?? 'lobby';
  }

  private get editable(): boolean {
    return ticket.posSettingsEditable() && !this.saving;
  }

  private draw(): void {
    if (!this.loaded.isHere()) return;
    const options = $('.template-options', this.host)!;
    // Redrawing removes the focused control, so its id is noted first and the new control with the
    // same id gets the focus back. Controls among the options therefore need stable ids.
    const focused = options.contains(document.activeElement) ? document.activeElement!.id : '';
    draw(options, this.options());
    if (focused) document.getElementById(focused)?.focus({ preventScroll: true });
    draw($('.template-preview header', this.host)!, this.previewChoice());
    this.preview();
  }

  private options(): Markup {
    const { name, editable } = this;
    const groups = workspace.cashierTemplateGroups[name].map(({ title, options }) => {
      const buttons = options.map(({ key, label }) => {
        // The keys come from the workspace's list and the cast only satisfies the type checker; a
        // flag missing from the template counts as off.
        const on = !!this.templates[name][key as 'logo'];
        return html`<label class="choice with-box"><input type="checkbox" id="template-${key}" data-template-option="${key}"${on && ' checked'}${!editable && ' disabled'}><span>${tr(label)}</span></label>`;
      });
      return html`<section class="card cashier-settings-card template-group"><h3>${tr(title)}</h3><div>${raw(buttons)}</div></section>`;
    });
    const label = TEMPLATES.find(([key]) => key === name)![1];
    return html`<nav class="tabs">${raw(TEMPLATES.map(([key, text]) => this.tab(key, text)))}</nav>
      <header class="panel-head"><p class="eyebrow">${tr('Print template')}</p><h2>${tr(label)}</h2></header>
      ${raw(this.fontSize())}
      ${raw(name === 'checker' && this.checkerSetup())}
      ${raw(groups)}`;
  }

  private tab(key: TemplateName, label: string): Markup {
    const active = key === this.name && html` class="active" aria-current="true"`;
    return html`<button type="button" id="template-tab-${key}" data-template-tab="${key}"${raw(active)}>${tr(label)}</button>`;
  }

  private fontSize(): Markup {
    // Each button carries the size it leads to, not a direction. At 75 the smaller button holds 50
    // but is disabled; at 100 the reset button is.
    const scale = Number(this.templates[this.name].font_scale);
    const button = (id: string, text: string, label: string, value: number, usable: boolean) =>
      html`<button type="button" class="button" id="font-${id}" data-font-scale="${value}" aria-label="${tr(label)}"${!(usable && this.editable) && ' disabled'}>${text}</button>`;
    return html`<section class="card cashier-settings-card font-size">
      <div><h3>${tr('Font size')}</h3><p class="quiet">${tr('Adjust text size for this template only.')}</p></div>
      ${raw(button('smaller', '−', 'Decrease font size', scale - STEP, scale > SMALLEST))}
      <output>${scale}%</output>
      ${raw(button('larger', '+', 'Increase font size', scale + STEP, scale < LARGEST))}
      ${raw(button('reset', tr('Reset'), 'Reset font size', 100, scale !== 100))}
    </section>`;
  }

  /**
   * The two controls belong to different templates: the switch is saved under `lobby`, the number
   * of copies under `checker`. Copies not yet set are shown as 1.
   */
  private checkerSetup(): Markup {
    const off = !this.editable && ' disabled';
    const text = 'Print the order type and items. Enable Show item prices to include prices on checker copies.';
    const copies = tr('Checker copies');
    return html`<section class="card cashier-settings-card template-group">
      <h3>${tr('Checker setup')}</h3><p class="quiet">${tr(text)}</p>
      <div><label class="choice with-box"><input type="checkbox" id="template-prints-checker" data-prints-checker${!!this.templates.lobby.checker && ' checked'}${off}><span>${tr('Print a checker when an order is placed')}</span></label>
        <label class="checker-copies"><span>${copies}</span><span class="field"><input type="number" inputmode="numeric" id="template-copies" min="1" max="3" value="${this.templates.checker.copies ?? 1}" data-checker-copies${off}></span></label></div>
    </section>`;
  }

  private previewChoice(): Markup {
    const heading = html`<h3>${tr('Exact print preview')}</h3>`;
    // A kitchen ticket has a single form, so there is a label in place of a list.
    if (this.name === 'kitchen') return html`${raw(heading)}<span class="quiet">${tr('Kitchen')}</span>`;
    const isChecker = this.name === 'checker';
    const [choices, chosen] = isChecker ? [CHANNELS, this.channel] : [DOCUMENTS, this.documentType];
    const rows = choices.map(
      ([value, label]) => html`<option value="${value}"${value === chosen && ' selected'}>${tr(label)}</option>`,
    );
    const label = tr(isChecker ? 'Preview order type' : 'Preview document type');
    return html`${raw(heading)}<span class="field"><select id="template-preview-choice" aria-label="${label}" data-always-open>${raw(rows)}</select></span>`;
  }

  private get channel(): string {
    return state.cashierCheckerPreviewChannel || 'dine_in';
  }

  private get documentType(): 'receipt' | 'bill' {
    return state.cashierTemplateDocumentType === 'bill' ? 'bill' : 'receipt';
  }

  /** The same profile that printing makes, so that paper, language and footer are the printer's own. */
  private preview(): void {
    const { name, loaded, templates } = this;
    // The lobby template serves two documents, so the chosen one decides; kitchen and checker are
    // document types themselves.
    const type = name === 'lobby' ? this.documentType : name;
    const cashierProfile = state.cashierProfile ?? this.view.profile;
    // Puts the shown templates over the loaded profile, so an option just clicked appears in the
    // preview before it is stored. The spreads leave the loaded profile itself unchanged.
    const saved = { ...loaded.profile, layout: { ...loaded.profile.layout, templates } };
    const plan = print.planOf(cashierProfile.printers, type, '');
    const profile = print.documentProfile(type, saved, cashierProfile, plan);
    const data = sharedPrintPreviewData(profile, loaded.branding, state.boot?.company, type);
    // The sample order is a dine-in one; the checker preview swaps in the chosen order type. This
    // reaches only the document made just now.
    if (name === 'checker') data.order.channel = this.channel;
    const frame = $<HTMLIFrameElement>('#cashier-template-preview', this.host)!;
    const titles = { checker: 'Checker preview', kitchen: 'Kitchen print preview', lobby: 'Receipt print preview' };
    frame.title = tr(titles[name]);
    updateSharedPrintPreview(frame, data);
  }

  private press(target: Element): void {
    // A click may land on an element inside the button, so the nearest button is sought. Clicks
    // elsewhere give an empty object and do nothing.
    const { templateTab, fontScale } = target.closest<HTMLElement>('button')?.dataset ?? {};
    if (fontScale) void this.save(this.name, 'font_scale', Number(fontScale));
    if (!templateTab) return;
    state.cashierTemplateDestination = templateTab;
    this.draw();
  }

  private change(control: HTMLInputElement): void {
    const { dataset, checked, value } = control;
    // An option's attribute holds its key and is tested by value. The two checker attributes are
    // written without a value, so their presence is what counts.
    if (dataset['templateOption']) void this.save(this.name, dataset['templateOption'], checked);
    else if ('printsChecker' in dataset) void this.save('lobby', 'checker', checked);
    else if ('checkerCopies' in dataset) void this.save('checker', 'copies', checkerCopies(value));
    else if (control.id === 'template-preview-choice') {
      if (this.name === 'checker') state.cashierCheckerPreviewChannel = value;
      else state.cashierTemplateDocumentType = value === 'bill' ? 'bill' : 'receipt';
      this.draw();
    }
  }

  private async save(name: TemplateName, key: string, value: OptionValue): Promise<void> {
    // Refuses a second change while one is being saved, so there is a single old value to return
    // to.
    if (!this.editable) return;
    const flags = this.templates[name] as Record<string, unknown>;
    const before = flags[key];
    flags[key] = value;
    // Set before drawing, so that this drawing already shows the controls disabled.
    this.saving = true;
    this.draw();
    try {
      const saved = await saveWithStatus(this.loaded.storeId, name, key, value);
      // Cleared before `take`, which redraws; otherwise the controls would come back disabled.
      this.saving = false;
      this.take(saved);
    } catch (failure) {
      // `flags` is still the object on screen, because `follow` does not replace the templates
      // during a save.
      flags[key] = before;
      this.saving = false;
      this.draw();
      if (this.loaded.isHere()) toast((failure as Error).message, 'error');
      // After a failure the stored profile may differ from what is shown, so it is read again.
      // `follow` would return at once if `saving` were still true.
      await this.follow();
    }
  }
}

/** Says at the top of the screen how it goes, as for all other settings. */
async function saveWithStatus(...change: Parameters<typeof saveTemplateOption>): Promise<ReceiptProfile> {
  tellSaveStatus(tr('Saving…'), 'saving');
  try {
    const saved = await saveTemplateOption(...change);
    const told = saved.offline_pending ? 'Saved on this POS. Awaiting synchronization.' : 'Saved automatically';
    tellSaveStatus(`✓ ${tr(told)}`, 'saved');
    return saved;
  } catch (failure) {
    tellSaveStatus(tr('Save failed'), 'error');
    throw failure;
  }
}

/** 1 to 3, whatever was typed. */
export function checkerCopies(typed: string): number {
  // "2.9" gives 2 and "9" gives 3. "0", an empty field and "abc" give 1 through `||`, since zero
  // and NaN are both falsy; "-4" is raised to 1 by `max`.
  return Math.min(3, Math.max(1, Math.trunc(Number(typed)) || 1));
}

/**
 * Only these two templates get a switch in this list; their names are also the keys under which
 * the change is saved.
 */
const WITH_NAMES = [
  ['lobby', 'Cashier receipts and bills'],
  ['kitchen', 'Kitchen tickets'],
] as const;

/** Whether documents name items in two languages, beside the print rules. */
export async function loadCashierItemNameSettings(host: HTMLElement): Promise<void> {
  const { storeId } = state;
  const isHere = () => host.isConnected && state.storeId === storeId;
  // Draws the whole list anew, so the boxes need new listeners each time. Each listener holds the
  // profile it was drawn from, which is what a failed save returns to.
  const show = (profile: ReceiptProfile, busy = false) => {
    if (!isHere()) return;
    const templates = templatesOf(profile);
    const off = busy || !ticket.posSettingsEditable();
    const rows = WITH_NAMES.map(([name, title]) =>
      cashierSwitch('item-names', name, title, 'Print bilingual item names', !!templates[name].bilingual, off),
    );
    const text = 'Print the item name and its saved name in another language. Each destination has its own switch.';
    const about = html`<p class="quiet">${tr(text)}</p>`;
    draw(host, settingRows([about, ...rows], 'Bilingual item names'));
    // The box's `name` is the key given to `cashierSwitch`, here the template's name.
    for (const box of $$<HTMLInputElement>('[data-setting]', host))
      box.addEventListener('change', () => save(profile, box.name as 'lobby' | 'kitchen', box.checked));
  };
  const save = async (profile: ReceiptProfile, name: 'lobby' | 'kitchen', on: boolean) => {
    const templates = templatesOf(profile);
    templates[name].bilingual = on;
    // Shows the new position at once with both switches disabled, so a second change cannot start
    // from a profile that is about to be replaced.
    show({ ...profile, layout: { ...profile.layout, templates } }, true);
    try {
      // The reply becomes the base for the next change, and drawing it brings the switches back
      // into use where settings may be edited.
      show(await saveWithStatus(storeId, name, 'bilingual', on));
    } catch (failure) {
      show(profile);
      toast((failure as Error).message, 'error');
    }
  };
  try {
    show(await readReceiptProfile(storeId));
  } catch (failure) {
    if (isHere()) draw(host, html`<p class="note warn" role="alert">${(failure as Error).message}</p>`);
  }
}
