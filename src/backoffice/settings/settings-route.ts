/*
 * Draws the settings page of the open outlet and saves each change on its first tab.
 * `renderSettings` reads everything together, lays the rules that count over the plain settings,
 * draws the cards and binds their fields; the other tabs are handed to `renderSettingsView` with
 * the data already read. Each field carries its setting's name in `data-setting`, which is how
 * `bindSettings` finds it and `saveSetting` knows where it goes. Saves run one after another, for
 * the outlet that was open when the page was bound.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { Fee } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { complaintAbout, isWrong } from '../../shared/screen/field-complaint';
import {
  amountField,
  amountIn,
  bindFields,
  percentField,
  selectField,
  showFieldError,
  textField,
} from '../../shared/screen/fields';
import { currentStore, currentTimeZone } from '../../shell/current-outlet';
import { leaveSheet } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { resource } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { catalogTerms } from '../../shell/texts/business-texts';
import { tr } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';
import { timeZoneSummary } from '../../shell/texts/time-zones';
import { framework } from '../../subsystems';
import { changeCountingRule, isCountingRule, readCountingRules, settingsOf } from './counting-rules';
import { companyAddress } from './merchant-profile';
import { feeValue, outletFees } from './sales-types';
import { renderSettingsView, type SettingsData } from './settings-views';

/**
 * Keyed by scope and key joined with a dot, such as `sales.tax_enabled`. The values are not
 * checked here, so each reader decides how to treat them.
 */
type Settings = Readonly<Record<string, unknown>>;

/**
 * An overview of how the outlet and its company are set up, in tabs. What is changed on the first one is saved at once.
 * Drawn anew, such as after a table was saved, it stays on its tab.
 */
export async function renderSettings(force = false, chosen?: 'sales'): Promise<void> {
  // Has to be taken before the first wait, since it notes the page that is open now.
  const isHere = notePage();
  // Everything is read side by side, and if one read fails, the whole call rejects before anything
  // is drawn.
  const [own, rules, { data: company }, fees, tables, tableGroups] = await Promise.all([
    framework.classicSettings(force),
    readCountingRules(),
    api<ReplyTo<'GET /api/company'>>(companyAddress()),
    outletFees(force),
    resource('tables', force),
    resource('table-groups', force),
  ]);
  // The person may have gone elsewhere during the reads; drawing now would overwrite that other
  // page.
  if (!isHere()) return;
  // The order matters: the later entries win, so where a setting also exists as a rule, the page
  // shows the rule. A plain 10 for `member.earn_percent` gives way to the 5 worked out from the
  // points rules.
  const stored = { ...own, ...settingsOf(rules) };
  const host = $('#main-content')!;
  // Must be read before `draw` replaces the tabs. An explicit choice goes first, then the tab that
  // was active, then the first one, as when coming from another page.
  const open = chosen ?? $('[data-settings-tab].active', host)?.dataset['settingsTab'] ?? 'sales';
  draw(
    host,
    html`${raw(framework.pageHead(tr('Configuration'), tr('Settings'), tr('Fine-tune sales, loyalty, company details, and guest ordering.')))}
      ${raw(tabRow())}
      <section id="settings-panel" class="settings-cards">
        ${raw(salesRules(stored))}${raw(memberPoints(stored))}${raw(feeCard(fees))}${raw(guestOrders(stored))}
      </section>`,
  );
  bindSettings(host);
  // The button is drawn only for those who may change outlets, so it can be missing.
  $('[data-change-zone]', host)?.addEventListener('click', () => {
    void framework.openResourceModal('stores', currentStore()?.id);
  });
  // The other tabs work with these lists until the page is drawn anew; switching between them does
  // not read them again.
  const data: SettingsData = { company, tables, tableGroups };
  for (const tab of $$('[data-settings-tab]', host))
    tab.addEventListener('click', () =>
      leaveSheet(() => {
        const view = tab.dataset['settingsTab']!;
        // The first tab is read afresh on each click and named outright, because the tab being
        // left is still the active one at this moment.
        const drawn = view === 'sales' ? renderSettings(true, view) : renderSettingsView(view, data);
        // Nobody awaits the click, so a failure is reported here or it would go unheard.
        drawn.catch((failure: Error) => toast(failure.message, 'error'));
      }),
    );
  // The page is always drawn with the first tab open, and the view then replaces the cards if
  // another one is due.
  if (open !== 'sales') await renderSettingsView(open, data);
}

/**
 * Marks the first tab as open whatever is wanted; `renderSettingsView` moves the mark afterwards.
 * The integrations tab is there only for those who may change outlets.
 */
function tabRow(): Markup {
  const tabs = [
    ['sales', 'Sales & loyalty'],
    ['tables', 'Tables & QR'],
    ['customer-menu', catalogTerms().customer],
    ['receipt', 'Receipt & printer'],
    ['company', 'Company & NPWP'],
    ...(can('stores', 'update') ? [['integrations', 'Open API']] : []),
    ['audit', 'Audit trail'],
  ] as const;
  const buttons = tabs.map(
    ([view, label], place) =>
      html`<button type="button" data-settings-tab="${view}" aria-pressed="${String(place === 0)}" class="${place === 0 && 'active'}">${tr(label!)}</button>`,
  );
  return html`<div class="tabs section-tabs">${raw(buttons)}</div>`;
}

/**
 * Translates the title and the text below it, so callers pass them in English and must not
 * translate them before.
 */
function card(title: string, about: string, content: Markup, action?: Markup): Markup {
  return html`<section class="card settings-card"><header class="part-head"><div><h2>${tr(title)}</h2><p class="quiet">${tr(about)}</p></div>${raw(action)}</header>${raw(content)}</section>`;
}

/**
 * The closing time is only shown: it is disabled and has no `data-setting`, so it is never saved
 * from here. An empty time counts as missing and shows as 23:59. Without a stored order, the first
 * choice applies, the discount before tax.
 */
function salesRules(stored: Settings): Markup {
  const orders = [
    { value: 'discount_before_tax', label: tr('Discount before tax and other fees') },
    { value: 'tax_before_discount', label: tr('Discount after tax and other fees') },
  ];
  const zone = currentTimeZone();
  const order = 'sales.calculation_order';
  return card(
    'Sales rules',
    'Calculation and closing behaviour',
    html`${raw(selectField({ name: order, label: tr('Calculation order'), value: (stored[order] as string) ?? orders[0]!.value, more: html`data-setting="${order}"` }, orders))}
      ${raw(textField({ name: 'daily_closing_time', label: tr('Daily closing time'), value: currentStore()?.daily_closing_time || '23:59', disabled: true }, 'time'))}
      ${raw(toggle(stored, 'sales.tax_enabled', 'Tax calculation enabled'))}
      ${raw(toggle(stored, 'sales.email_midnight_orders', 'Email sales at midnight'))}
      ${raw(toggle(stored, 'sales.customer_tipping_enabled', 'Offer optional tips at customer checkout', false))}
      ${raw(toggle(stored, 'sales.reservations_enabled', 'Accept customer reservations'))}
      <p class="quiet">${tr('Reservations can be created by guests or staff, confirmed from Online Store → Reservations, and assigned to a table when needed.')}</p>
      <div class="settings-status"><span><strong>${tr('Store time zone')}</strong><small data-no-translate>${zone} · ${timeZoneSummary(zone)}</small></span>
        ${raw(can('stores', 'update') && html`<button type="button" class="button" data-change-zone>${tr('Change time zone')}</button>`)}</div>`,
  );
}

function memberPoints(stored: Settings): Markup {
  // The initial figure stands in only for a missing value; a stored 0 is shown as 0.
  const figure = (field: typeof amountField, name: string, label: string, initial: number) =>
    field({ name, label: tr(label), value: (stored[name] as string) ?? initial, more: html`data-setting="${name}"` });
  return card(
    'Member points',
    'Reward and redemption rules',
    html`${raw(toggle(stored, 'member.points_earning_enabled', 'Points earned on purchase'))}
      ${raw(toggle(stored, 'member.points_redemption_enabled', 'Points can pay'))}
      ${raw(figure(percentField, 'member.earn_percent', 'Earn percentage', 10))}
      ${raw(figure(amountField, 'member.point_value', 'Rupiah per point', 1))}`,
  );
}

/**
 * Without fees, a hint takes the place of the list. The button to add one appears only for those
 * who may create fees.
 */
function feeCard(fees: readonly Fee[]): Markup {
  const rows = fees.map(
    fee => html`<li>
      <span class="method-mark" aria-hidden="true">${fee.fee_type === 'tax' ? '%' : '+'}</span>
      <span><strong data-no-translate>${fee.name}</strong><small>${titleCase(fee.calculation)} · ${titleCase(fee.apply_scope)}</small></span>
      <b>${feeValue(fee)}</b>
    </li>`,
  );
  const add = html`<button type="button" class="button with-sign" data-new-resource="fees">${raw(framework.signed('＋', tr('Add fee')))}</button>`;
  const none = framework.empty(tr('No fees'), tr('Add tax, service, tips, or other fees.'));
  const list = rows.length ? html`<ul class="fee-rows">${raw(rows)}</ul>` : none;
  return card('Tax & fees', 'Applied automatically at checkout', list, can('fees', 'create') ? add : undefined);
}

function guestOrders(stored: Settings): Markup {
  return card(
    'QR ordering',
    'Let guests order from the table',
    html`${raw(toggle(stored, 'qr.customer_ordering_enabled', 'Customer QR ordering'))}
      <p class="quiet">${tr('Each table has a unique QR link pointing to this store and table. Use the Tables & QR tab to preview or print codes.')}</p>`,
  );
}

/**
 * A stored `false` stays off, because only a missing value falls back to `initial`. Most switches
 * start on; tipping passes `false` and starts off.
 */
function toggle(stored: Settings, name: string, label: string, initial = true): Markup {
  return framework.settingToggle(name, label, stored[name] ?? initial);
}

/** A choice that could not be saved shows again what is stored; a typed text stays, so that nobody types it twice. */
function bindSettings(host: HTMLElement): void {
  // The host outlives them, and a step of a counter would be taken once for each visit.
  for (const part of $$<HTMLElement>('.settings-card', host)) bindFields(part);
  // One after another: on a slow line, the first choice could arrive after the last, and some are parts of one document.
  let sent = Promise.resolve();
  // Kept from the time of drawing: a save may wait its turn while the person changes to another
  // outlet, and it must still go to this one.
  const { storeId } = state;
  for (const control of $$<HTMLInputElement>('[data-setting]', host)) {
    const isSwitch = control.type === 'checkbox';
    // A switch gives a boolean, a field marked as a number gives its amount, and anything else
    // gives its text as typed.
    const chosenValue = () => {
      if (isSwitch) return control.checked;
      return control.dataset['number'] ? amountIn(control) : control.value;
    };
    // What the service is known to have. It moves on only after a successful save, so it serves
    // both to skip needless requests and to go back after a refusal.
    let saved = chosenValue();
    // A wrong entry gets its complaint and never enters the queue; a right one is lined up behind
    // the saves under way.
    control.addEventListener('change', () => {
      if (isWrong(control)) showFieldError(control, complaintAbout(control, tr));
      else sent = sent.then(save);
    });
    const save = async () => {
      // Read when the turn comes, not when the change happened. A switch turned off and on again
      // while it waits equals `saved` by then, and nothing is sent.
      const chosen = chosenValue();
      if (chosen === saved) return;
      if (await saveSetting(control.dataset['setting']!, chosen, storeId)) saved = chosen;
      else if (isSwitch) control.checked = saved as boolean;
      else if (control.matches('select')) control.value = saved as string;
    };
  }
}

/** Whether it was saved, which the person is told. Some stand for a rule that is kept elsewhere: that one counts. */
async function saveSetting(name: string, value: unknown, storeId: number | null): Promise<boolean> {
  // Settings that stand for no rule need one request only, and `framework` sees to it.
  if (!isCountingRule(name)) return framework.saveSetting(name, value, storeId);
  const [scope = '', key = ''] = name.split('.');
  // A failure becomes a message and `false` instead of a rejection, because a rejected link in the
  // queue of `bindSettings` would skip each save behind it.
  try {
    // The setting goes first, and its refusal keeps the rule from being touched. If only the rule
    // fails, the result is `false` as well, so the switch goes back to what the rule says.
    await framework.saveClassicSetting(scope, key, value, storeId);
    await changeCountingRule(name, value, storeId);
    return true;
  } catch (failure) {
    toast((failure as Error).message, 'error');
    return false;
  }
}
