/*
 * Draws the sales rules of the selected outlet as a form and saves them. The rules are read,
 * turned into switches and fields, and read back from the form under the same names, with one rule
 * shown as its opposite in both directions. After a save the outlet's closing time in the shared
 * state is brought up to date and the page is drawn again from the server.
 */
import { idr } from '../../shared/money/rupiah';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { SalesRules, SalesSettings } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { documentSaver } from '../../shared/screen/document-saver';
import { choiceField, fieldIn, switchField, textField } from '../../shared/screen/fields';
import { bindFormSheet, sheetIsSaved } from '../../shared/screen/form-sheet';
import { currentStore } from '../../shell/current-outlet';
import { $ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { save } from '../../shell/request/save';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';
import { dateTime } from '../../shell/texts/store-time';
import { framework } from '../../subsystems';

/**
 * The name serves as key in the rules and as name of the form's control, so both sides must use
 * the same one.
 */
type Switch = readonly [name: keyof SalesRules, label: string, about: string];

const CHARGES: readonly Switch[] = [
  ['tax_enabled', 'Opening Tax', 'When enabled, configured tax rules are calculated when an item is sold.'],
  ['extra_fee_enabled', 'Extra Fee', 'When enabled, configured service charges, tips, and other fees are calculated.'],
  [
    'tax_on_item',
    'Tax on Item',
    'Item prices already include tax; tax is reported but is not added again to the total.',
  ],
  [
    // Stored as its opposite.
    'tax_before_discount',
    'Discount before tax and other fees',
    'On (default): discount the item subtotal before tax and extra fees. Off: percentage discounts apply to the full total including tax and extra fees.',
  ],
  [
    'exclude_delivery_from_tax',
    'Delivery fees are not involved in tax calculation',
    'Exclude delivery charges from the taxable amount. Turn off to tax delivery fees.',
  ],
];
const SETTLEMENT: Switch = [
  'daily_settlement_enabled',
  'Enable daily settlement',
  'Create one immutable sales summary for each business day after the configured cutoff.',
];
const DISCOUNT: Switch = [
  'discount_all_enabled',
  'Discount All',
  'Allow cashiers to apply a percentage discount to all discountable items in an order.',
];
const MAIL: Switch = [
  'member_balance_email_enabled',
  'Email notification of member balance change',
  'Automatically email members when a top-up, purchase, void or refund changes their balance. Requires a member email address and configured email delivery.',
];
/**
 * Reading the form goes by this list, while drawing goes by the groups above. A switch needs both:
 * one that is missing here would be shown but not sent, and one that is missing in the sheet has
 * no control to read.
 */
const SWITCHES = [...CHARGES, SETTLEMENT, DISCOUNT, MAIL];

/** By which rules an outlet's orders are counted, and when its business day ends. */
export async function renderSalesSettings(force = false): Promise<void> {
  const isHere = notePage();
  // Noted once, so that reading, reading again before a save, and writing all concern the outlet
  // for which the form was drawn.
  const { storeId } = state;
  // Used for the first drawing and again by the saver. A new read puts the time into the address,
  // so that a cached reply cannot pass for the present state.
  const readSettings = async (isNew: boolean) => {
    const query = new URLSearchParams({ store_id: String(storeId), _: isNew ? String(Date.now()) : '' });
    return (await api<ReplyTo<'GET /api/sales-settings'>>(`/api/sales-settings?${query}`)).data;
  };
  const data = await readSettings(force);
  // The user may have gone to another page during the request, and drawing now would replace it.
  if (!isHere()) return;
  const mayChange = can('settings', 'update');
  const host = $('#main-content')!;
  draw(host, html`${raw(framework.classicHead('sales-settings'))}${raw(sheet(data))}`);
  // The button is missing for users without permission for fees, hence the optional call. The tab
  // is noted before the address changes, so that the choice is already in the state when the
  // navigation begins.
  $('[data-manage-fees]', host)?.addEventListener('click', () => {
    state.activeTab['catalog'] = 'fees';
    location.hash = 'catalog';
  });
  const form = $<HTMLFormElement>('form', host)!;
  // The saver gets the rules as first read, a way to read the form and a way to ask the server for
  // the present rules. Day and time are named as belonging together because they make one cutoff:
  // 01:00 today and 01:00 on the next day are a whole day apart, so neither means much without the
  // other.
  const saver = documentSaver(form, {
    stored: data.rules,
    read: rulesIn,
    readNow: async () => (await readSettings(true)).rules,
    together: [['closing_day', 'daily_closing_time']],
    async write(rules) {
      // The rules go out as a whole together with the outlet's number, and not as single changed
      // fields.
      const saved = await save<ReplyTo<'PUT /api/sales-settings'>['data']>('/api/sales-settings', {
        method: 'PUT',
        fields: { store_id: storeId, rules } satisfies SentTo<'PUT /api/sales-settings'>,
        done: tr('Sales settings saved.'),
      });
      // The shell holds its own record of the outlet. The closing time is written there too, so
      // that code using that record has the new cutoff without loading the session again. If the
      // reply brings no time, the old one stays.
      const outlet = currentStore();
      const time = saved?.rules.daily_closing_time;
      if (outlet && time) outlet.daily_closing_time = time;
      // Marked as saved before the page is drawn anew, so that the form is not taken for one with
      // unsaved changes when it is replaced.
      sheetIsSaved(form);
      await framework.renderClassic(true);
    },
  });
  // Bound for users without the permission as well: mayChange tells the sheet whether it may be
  // edited.
  bindFormSheet(services, form, mayChange, saver);
}

/**
 * Builds the form from one reply, with no requests and no listeners of its own. The control names
 * given here are the ones that rulesIn looks for.
 */
function sheet({ rules, store, last_settlement }: SalesSettings): Markup {
  const line = ([name, label, about]: Switch) => {
    // This rule is stored as tax before discount but shown as discount before tax, so a stored
    // true draws the switch off. A missing value draws it on, which is the default its text
    // promises, whereas a missing value for the other switches means off.
    const on = name === 'tax_before_discount' ? rules[name] !== true : !!rules[name];
    return switchField({ name, label: tr(label), hint: tr(about), on });
  };
  const days = [
    { value: 'today', label: tr('Today') },
    { value: 'next_day', label: tr('Next Day') },
  ];
  // Used for the sentence about the time zone alone; the form does not send it.
  const zone = store?.timezone ?? 'Asia/Jakarta';
  return html`<form class="card settings-sheet" novalidate>
    <section class="settings-part">
      ${raw(partHead('Tax and extra fees', html`${tr('These rules are applied by the server to cashier, QR, delivery, and integration orders.')}`))}
      ${raw(CHARGES.map(line))}
      <div class="settings-note"><p class="quiet">${tr('Rates are configured per outlet; no tax or surcharge rate is applied unless you create and enable a rule.')}</p>
      ${raw(can('fees') && html`<button type="button" class="button" data-manage-fees>${tr('Manage tax & surcharge rates')}</button>`)}</div>
    </section>
    <section class="settings-part">
      ${raw(partHead('Daily closing', html`${tr('The selected outlet time zone is')} <span data-no-translate>${zone}</span>.`))}
      <div class="settings-row">
        ${raw(choiceField({ name: 'closing_day', label: tr('Daily closing day'), value: rules.closing_day, hint: tr('Choose whether the cutoff belongs to the same calendar day or the following day.') }, days))}
        ${raw(textField({ name: 'daily_closing_time', label: tr('Closing time'), value: rules.daily_closing_time ?? '', required: true }, 'time'))}
      </div>
      ${raw(line(SETTLEMENT))}
      ${raw(settlement(last_settlement))}
    </section>
    <section class="settings-part">
      ${raw(partHead('Whole-order discount', html`${tr('Controls the Discount action on the cashier ticket.')}`))}
      ${raw(line(DISCOUNT))}
    </section>
    <section class="settings-part">
      ${raw(partHead('Tip'))}
      <div class="settings-note"><p class="quiet">${tr('Offer optional tips at customer checkout')}</p>
      <a class="button" href="#settings">${tr('Settings')}</a></div>
    </section>
    <section class="settings-part">${raw(partHead('Member notifications'))}${raw(line(MAIL))}</section>
    <footer>
      <p class="quiet">${tr('Saving changes updates checkout behavior for this outlet immediately.')}</p>
      <button type="submit" class="button primary">${tr('Save sales settings')}</button>
    </footer>
  </form>`;
}

/**
 * Title and text are treated differently: the title is translated here, while the text arrives as
 * finished markup, since it may contain parts that must not be translated. Without it no empty
 * paragraph is left behind.
 */
function partHead(title: string, about?: Markup): Markup {
  return html`<div><h2>${tr(title)}</h2>${raw(about && html`<p class="quiet">${raw(about)}</p>`)}</div>`;
}

/**
 * Both outcomes use the same line, so the sheet looks alike before and after the first settlement.
 */
function settlement(last: SalesSettings['last_settlement']): Markup {
  const line = (title: string, about: Markup, badge: string, tone: string) =>
    html`<div class="settings-status"><span><strong>${tr(title)}</strong><small>${raw(about)}</small></span><span class="badge ${tone}">${tr(badge)}</span></div>`;
  // No settlement yet is an ordinary state and not an error: a new outlet waits for its first
  // cutoff.
  if (!last) {
    const about = tr('The first automatic summary will be created after the next eligible cutoff.');
    return line('Settlement history', html`${about}`, 'Waiting', '');
  }
  // The business date is shown as the server sent it, apart from the time of settlement, which can
  // fall on the following day.
  const { business_date, order_count, grand_total, settled_time } = last;
  const about = html`<span data-no-translate>${business_date}</span> · ${number(order_count)} ${tr('orders')} · ${idr(grand_total)} · ${dateTime(settled_time)}`;
  return line('Last settlement', about, 'Recorded', 'good');
}

/**
 * The way back from sheet(): it reads each control by its name and returns a complete set of
 * rules, whether or not anything was changed.
 */
function rulesIn(form: HTMLFormElement): SalesRules {
  const switches = SWITCHES.map(([name]) => {
    const { checked } = fieldIn(form, name);
    // Turned round again, to undo what the sheet did. A stored true is drawn as off, and off is
    // read as true, so saving an untouched form does not flip the rule.
    return [name, name === 'tax_before_discount' ? !checked : checked];
  });
  // The choices share one name, so the form hands back a list of them, and its value is that of
  // the checked one.
  const closingDay = (form.elements.namedItem('closing_day') as RadioNodeList).value;
  // Object.fromEntries forgets which keys it was given, so the cast is needed, and the compiler
  // will not notice a missing rule. A new rule has to be added to the switches above or named
  // here.
  return {
    ...Object.fromEntries(switches),
    closing_day: closingDay,
    daily_closing_time: fieldIn(form, 'daily_closing_time').value,
  } as SalesRules;
}
