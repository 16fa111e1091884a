/*
 * Builds the screen around the open settings tab: the header, the list of tabs, the line about
 * saving and the banner for an admin's approval. It only returns markup from the view, the session
 * and the state of saving; handlers are attached after drawing. The drawing code finds its places
 * by the ids, classes and data attributes written here, such as settings-panel and
 * data-settings-gate, so both sides must change together. Two questions shape most of the wording:
 * whether the person may edit settings directly, and whether the view is editable at present.
 */
import { ChevronLeft, LayoutDashboard, LockKeyhole, LogOut } from 'lucide';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { initials } from '../../shared/texts/initials';
import { androidPosHost } from '../../shell/android-host';
import { currentStore } from '../../shell/current-outlet';
import { posDirectEdit } from '../../shell/permissions';
import { page, state } from '../../shell/state';
import { languageText, tr } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';
import { posSettingsText } from '../../shell/texts/register-texts';
import { ticket } from '../../subsystems';
import { unsettledSave } from '../settings-autosave';
import type { SettingsTab, SettingsView } from './settings-tab';

/** The screen around the open tab. */
export function settingsFrame(
  tabs: readonly SettingsTab[],
  open: SettingsTab,
  view: SettingsView,
  content: Markup,
): Markup {
  // The id and class names inside carry behaviour: the panel is looked up to bind its fields, and
  // settings-view is what scrolls on a phone and bounds the search for the focused control.
  return ticket.cashierStage(
    'settings',
    html`<header class="cashier-worktop">
      ${raw(place(open))}
      <div class="worktop-title settings-title">
        <span class="eyebrow">${tr('Cashier app')}</span>
        <h1>${tr('Register settings')}</h1>
        <span id="register-clock" class="quiet" data-no-translate></span>
      </div>
      ${raw(ticket.worktopTools(html`${raw(person(view))}${raw(!androidPosHost() && backOffice())}`))}
    </header>
    <div class="settings-view">
      ${raw(tabList(tabs, open))}
      <div class="settings-main">
        <p class="settings-state quiet">${raw(tabNote(open))}${raw(saveStatus(open, view))}</p>
        ${raw(!posDirectEdit('settings') && gateBanner(view))}
        <div class="settings-panel cashier-settings-page" id="settings-panel" role="tabpanel">${raw(content)}</div>
      </div>
    </div>`,
  );
}

/**
 * An outlet's name is shown as entered and marked to be left untranslated. Only the words that
 * stand in for a missing outlet are translated.
 */
function outletName(otherwise: string): Markup {
  const store = currentStore();
  return store ? html`<span data-no-translate>${store.name}</span>` : html`${tr(otherwise)}`;
}

function place({ ofDevice }: SettingsTab): Markup {
  return html`<div class="settings-place">
    <button type="button" class="button icon-only" data-action="cashier-settings-back" aria-label="${tr('Back to cashier')}">${raw(icon(ChevronLeft))}</button>
    <div><strong>${raw(outletName('Kuvo POS'))}</strong><span class="quiet">${tr('Cashier settings')} · ${tr(ofDevice ? 'This POS device' : 'Store profile')}</span></div>
  </div>`;
}

function person({ editable }: SettingsView): Markup {
  const name = state.boot?.user.name;
  return html`<div class="settings-person">
    <span class="rail-avatar" data-no-translate>${initials(name)}</span>
    <div><strong data-no-translate>${name}</strong><span class="quiet">${roleLine(editable)}</span></div>
  </div>`;
}

function roleLine(editable: boolean): string {
  // Has to come before the look at editable: somebody with the direct right may have an editable
  // view too and would otherwise be described as approved by an admin.
  if (posDirectEdit('settings')) return tr('Settings manager');
  return editable
    ? languageText({ en: 'Admin-approved editing', id: 'Perubahan disetujui admin', 'zh-CN': '管理员已授权修改' })
    : languageText({
        en: 'Cashier · View settings',
        id: 'Kasir · Lihat pengaturan',
        'zh-CN': '收银员 · 查看设置',
      });
}

function backOffice(): Markup {
  return html`<button type="button" class="button" data-action="exit-register" aria-label="${tr('Back office')}">${raw(icon(LayoutDashboard))}<span>${tr('Back office')}</span></button>`;
}

function tabList(tabs: readonly SettingsTab[], open: SettingsTab): Markup {
  const user = state.boot?.user;
  const rows = tabs.map((tab, place) => {
    // The settings of this device stand between those of the outlet.
    const apart = place > 0 && !!tab.ofDevice !== !!tabs[place - 1]!.ofDevice;
    const marks = [apart && 'apart', tab === open && 'active'].filter(Boolean).join(' ');
    // The open tab is recognised by identity, so it must be one of the objects in the list; an
    // equal copy would leave no tab selected.
    return html`<button type="button" role="tab" id="settings-tab-${tab.key}" class="${marks}" aria-selected="${String(tab === open)}" aria-controls="settings-panel" data-cashier-settings-tab="${tab.key}">${tr(tab.label)}</button>`;
  });
  return html`<nav class="card settings-tabs">
    <p class="quiet"><strong data-no-translate>${user?.name}</strong> ${titleCase(user?.role)}</p>
    <div role="tablist" aria-orientation="vertical" aria-label="${tr('Register settings')}">${raw(rows)}</div>
    <footer>
      <button type="button" class="button" id="register-sign-out" data-register-sign-out>${raw(icon(LogOut))}<span>${tr('Sign out')}</span></button>
      <button type="button" class="button icon-only" id="register-lock" data-register-lock aria-label="${tr('Lock screen')}">${raw(icon(LockKeyhole))}</button>
    </footer>
  </nav>`;
}

/**
 * A tab's own note takes the place of the outlet's name and the remark on audited changes.
 */
function tabNote({ note }: SettingsTab): Markup {
  if (note) return html`<span>${tr(note)}</span>`;
  return html`<span>${raw(outletName('Store'))} · ${tr('All store changes are audited.')}</span>`;
}

/**
 * The order of cases matters. Device tabs come first, as they have no outlet profile to save; then
 * editable views show the state of saving, a failed save outlasts the approval, and the rest say
 * how to get permission.
 */
function saveStatus({ key, ofDevice }: SettingsTab, { editable }: SettingsView): Markup {
  if (ofDevice) return html`<span>${tr('Device-local setup')}</span>`;
  const unsettled = unsettledSave();
  if (editable) {
    // A redraw can happen while a change is still on its way or has failed. Its message and tone
    // are then shown again; the saved text appears only when nothing is unsettled.
    const { message, tone } = unsettled ?? { message: tr('✓ Changes save automatically'), tone: 'saved' };
    return html`<span data-cashier-save-status data-tone="${tone}" role="status">${message}</span>`;
  }
  // The leave to change settings ended before the last change was stored.
  if (unsettled?.tone === 'error')
    return html`<span data-cashier-save-status data-tone="error" role="status">${tr('The last change was not saved: the admin approval had ended.')}</span>`;
  // The printers tab has wording of its own, because connecting a printer to this device needs no
  // approval while changing the outlet's print plans does.
  const text =
    key === 'printers'
      ? languageText({
          en: 'Connect printers on this POS. Use an admin PIN to edit outlet print plans.',
          id: 'Hubungkan printer di POS ini. Gunakan PIN admin untuk mengubah pengaturan cetak outlet.',
          'zh-CN': '可连接本机打印机。修改门店打印方案需要管理员 PIN。',
        })
      : languageText({
          en: 'Enter an admin PIN to make changes',
          id: 'Masukkan PIN admin untuk mengubah',
          'zh-CN': '输入管理员 PIN 后可修改',
        });
  return html`<span>${text}</span>`;
}

/**
 * Drawn only for people without the direct right to edit. They see either the way in or, once
 * approved, by whom and a button to end it.
 */
function gateBanner({ editable }: SettingsView): Markup {
  // The action ends up in data-settings-gate, where the drawing code looks for exactly unlock and
  // lock; another word would leave the button without a handler.
  const button = (action: string, label: string) =>
    html`<button type="button" class="button" data-settings-gate="${action}">${label}</button>`;
  if (!editable) {
    const enter = languageText({ en: 'Enter admin PIN', id: 'Masukkan PIN admin', 'zh-CN': '输入管理员 PIN' });
    return html`<div class="note settings-gate"><span>${posSettingsText()}</span>${raw(button('unlock', enter))}</div>`;
  }
  const name = page.posSettingsApproval?.admin_name ?? '';
  // The sentence is already in the chosen language and contains a person's name, so the element
  // around it is marked to be left untranslated.
  const approved = languageText({
    en: `Approved by ${name} · Editing unlocks for 5 minutes`,
    id: `Disetujui ${name} · Perubahan diizinkan selama 5 menit`,
    'zh-CN': `${name} 已授权 · 可修改 5 分钟`,
  });
  const lock = languageText({ en: 'Lock settings', id: 'Kunci pengaturan', 'zh-CN': '锁定设置' });
  return html`<div class="note settings-gate"><span data-no-translate>${approved}</span>${raw(button('lock', lock))}</div>`;
}
