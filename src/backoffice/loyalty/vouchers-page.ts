/*
 * Shows the outlet's vouchers in a table with a search field, and edits one voucher in a dialog
 * that asks for its name and amount. Rows and buttons are drawn according to the user's
 * permissions, and clicks in the table are read from the data attributes of the pressed button.
 * The dialog looks its voucher up in the list, checks the fields, and after saving redraws the
 * page if one that depends on vouchers is open. Page and dialog both note their place before they
 * wait and give up if it was taken meanwhile.
 */
import { Search } from 'lucide';
import { draw, html, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import type { SentTo } from '../../shared/requests/service';
import { amountIn, fieldIn, moneyText } from '../../shared/screen/fields';
import { type Complaint, formDialog } from '../../shared/screen/form-dialog';
import { currentStore } from '../../shell/current-outlet';
import { noteOpening } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { route } from '../../shell/navigation/router';
import { can } from '../../shell/permissions';
import { resource } from '../../shell/request/request-cache';
import { formSaver } from '../../shell/request/save';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { language, languageText, tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { framework } from '../../subsystems';
import { couponModule } from './coupon-rows';
import { bindOfferSearch, perform } from './offer-pages';

/** The outlet's vouchers. */
export async function renderVouchers(force = false): Promise<void> {
  const isHere = notePage();
  // Loaded side by side, as the table needs both; if either fails, nothing is drawn and the caller
  // gets the error.
  const [module, vouchers] = await Promise.all([couponModule(), resource('vouchers', force)]);
  if (!isHere()) return;
  const w = module.copy(language());
  const label = w('Promotion Name');
  const add = html`<button type="button" class="button primary with-sign" data-add-voucher>${raw(framework.signed('＋', w('Add')))}</button>`;
  const table = module.voucherTable(vouchers, {
    language: language(),
    money: idr,
    mayEdit: can('vouchers', 'update'),
    mayDelete: can('vouchers', 'delete'),
  });
  const host = $('#main-content')!;
  draw(
    host,
    html`<h1 class="unseen">${tr('Vouchers')}</h1>
      <div class="offer-tools">
        <label class="field search">${raw(icon(Search))}<input type="search" data-offer-search placeholder="${label}" aria-label="${label}" autocomplete="off"></label>
        ${raw(can('vouchers', 'create') && add)}
      </div>
      <section data-vouchers>${raw(table)}</section>`,
  );
  bindOfferSearch(host);
  $('[data-add-voucher]', host)?.addEventListener('click', () => perform(openVoucherEditor()));
  const list = $('[data-vouchers]', host)!;
  closeLeftMenus(list);
  list.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest('button');
    // A click beside the buttons leaves both names undefined, so nothing below happens.
    const { editVoucher, deleteVoucher } = button?.dataset ?? {};
    // Closed by hand, since the press kept the focus in place and no focusout will close it.
    button?.closest('details')?.removeAttribute('open');
    if (editVoucher) perform(openVoucherEditor(Number(editVoucher)));
    if (deleteVoucher) perform(framework.deleteResource('vouchers', Number(deleteVoucher)));
  });
}

/** A row's menu goes when somebody turns to anything else. */
function closeLeftMenus(list: Element): void {
  list.addEventListener('focusout', event => {
    const { target, relatedTarget } = event as FocusEvent;
    const menu = (target as Element).closest('details');
    // relatedTarget is what gets the focus next. Going from the summary to a button of the same
    // menu keeps it open; null, when the focus goes nowhere, closes it.
    if (menu && !menu.contains(relatedTarget as Node | null)) menu.open = false;
  });
  // Safari gives a pressed button no focus: the menu would be gone before the click.
  list.addEventListener('mousedown', event => {
    // Preventing mousedown stops the change of focus but not the click that follows.
    if ((event.target as Element).closest('details button')) event.preventDefault();
  });
}

const LARGEST_PERCENTAGE = 99;

/** Asks for a voucher's name and amount. */
export async function openVoucherEditor(id: number | null = null): Promise<void> {
  // Noted before the list is read, so a slow answer doesn't open this dialog over a later one.
  const isCurrent = noteOpening();
  const rows = await resource('vouchers');
  if (!isCurrent()) return;
  const voucher = rows.find(row => row.id === id);
  // A null id means a new voucher and goes on with empty fields; an id that isn't in the list has
  // nothing to edit.
  if (id !== null && !voucher) {
    toast('Voucher not found.', 'error');
    return;
  }
  const isPercentage = voucher?.discount_type === 'percentage';
  // Cents stay where there are some.
  const hasCents = isPercentage || (!!voucher && !Number.isInteger(Number(voucher.value)));
  const nameLabel = languageText({ en: 'Name', id: 'Nama', 'zh-CN': '名称', ko: '이름', ja: '名称' });
  const unit = html`<span class="unit">${isPercentage ? '%' : 'Rp'}</span>`;
  formDialog(services, {
    id: 'voucher-form',
    title: tr('Voucher'),
    cancel: false,
    submit: tr('Save'),
    busy: tr('Saving…'),
    body: html`
      <span class="field"><input name="name" value="${voucher?.name}" maxlength="120" placeholder="${nameLabel}" aria-label="${tr('Voucher name')}" autocomplete="off" data-no-translate required></span>
      <span class="field money">${raw(unit)}<input name="value" value="${moneyText(voucher?.value)}" data-number="money" data-stored="${voucher?.value}" inputmode="${hasCents ? 'decimal' : 'numeric'}" placeholder="${tr('Amount')}" aria-label="${tr('Amount')}" autocomplete="off" required></span>`,
    check: form => complaintOf(form, hasCents, isPercentage),
    saver: form =>
      formSaver(form, {
        stored: voucher,
        known: rows,
        url: `/api/resources/vouchers?company_id=${currentStore()?.company_id ?? ''}`,
        list: () => resource('vouchers', true),
        // A change sends just the name and the amount. The fixed facts of newVoucher go along only
        // when there is no id, so an edit can't turn a percentage into a fixed amount.
        read: (form): SentTo<'POST /api/resources/vouchers'> => ({
          ...(id === null && newVoucher()),
          name: fieldIn(form, 'name').value.trim(),
          value: Number(amountIn(fieldIn(form, 'value'))),
        }),
        done: tr('Voucher saved.'),
      }),
    // The dialog may be opened from different pages, so only one of these two is drawn anew;
    // elsewhere nothing is.
    saved: () => {
      if (state.route === 'classic' && state.classicView === 'vouchers') perform(framework.renderClassic(true));
      else if (state.route === 'customers') perform(route(true));
    },
  });
}

/**
 * All that the dialog doesn't ask for. Percentages can therefore be edited here, but not made.
 */
function newVoucher(): SentTo<'POST /api/resources/vouchers'> {
  const company_id = currentStore()?.company_id;
  return { company_id, store_id: state.storeId, scope: 'order', discount_type: 'fixed', enabled: true };
}

/**
 * Gives the first complaint only, name before amount, or null when the form may be sent.
 */
function complaintOf(form: HTMLFormElement, hasCents: boolean, isPercentage: boolean): Complaint | null {
  if (!fieldIn(form, 'name').value.trim()) return { field: 'name', message: tr('Voucher name is required.') };
  const amount = Number(amountIn(fieldIn(form, 'value')));
  // Percentages may have decimals, and so may a fixed amount that was stored with some. Others,
  // new ones included, must be whole: 1500.5 is refused for a new voucher but can be kept on one
  // that already had it.
  const least = hasCents ? 0.01 : 1;
  // The number goes in after translation, so each language can place {x} where it needs it. The
  // last message has no {x} and leaves the bound out.
  const wrong = (message: string, bound = 0) => ({
    field: 'value',
    message: tr(message).replace('{x}', moneyText(bound)),
  });
  if (amount < least) return wrong('Enter {x} or more.', least);
  // Only percentages have an upper end; a fixed amount isn't limited here.
  if (isPercentage && amount > LARGEST_PERCENTAGE) return wrong('Enter {x} or less.', LARGEST_PERCENTAGE);
  // Counts in hundredths where decimals are allowed. Floating point makes 1.1 * 100 slightly more
  // than 110, so a tiny distance from a whole number passes, while 12.345 lies about half a step
  // off and is refused.
  const steps = hasCents ? amount * 100 : amount;
  return Math.abs(steps - Math.round(steps)) > 1e-6 ? wrong('Check what you entered here.') : null;
}
