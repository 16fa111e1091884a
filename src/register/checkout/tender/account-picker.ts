/*
 * Opens a picker with two tabs of receivable accounts and puts the chosen one into the tender
 * panel. A press on a tab only redraws the list, while a press on an account takes the payment
 * method, stores the account's id, closes the picker and renders the panel.
 */
import { alertLine } from '../../../shared/checkout/adjust-panel';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { ReceivableAccount } from '../../../shared/records';
import { choose } from './choosing';
import { type TenderPanel, write } from './panel';
import { openPicker } from './tender-picker';

type AccountType = NonNullable<ReceivableAccount['account_type']>;

const TABS: [AccountType, string][] = [
  ['business', 'Business'],
  ['individual', 'Credit Sales'],
];

/** Lets the cashier choose who pays later. */
export function chooseAccount(panel: TenderPanel, methodKey: string): void {
  const { accounts, tr, idr } = panel.context;
  // An account without a type counts as individual, so it shows under "Credit Sales".
  const ofType = (type: AccountType) => accounts.filter(({ account_type }) => (account_type ?? 'individual') === type);
  // Missing credit, null or undefined, reads as unlimited, while 0 is a real amount and is shown
  // as one.
  const row = ({ id, name, available_credit: credit }: ReceivableAccount): Markup =>
    html`<button type="button" class="button" data-account="${id}"><span data-no-translate>${name}</span>
      <small>${credit == null ? `${tr('Available balance')}: ${tr('unlimited')}` : idr(credit)}</small></button>`;
  const tab = ([type, label]: (typeof TABS)[number]) =>
    html`<button type="button" data-account-type="${type}">${tr(label)}</button>`;
  const picker = openPicker(
    'Credit Sales',
    html`<div class="tabs" role="group">${raw(TABS.map(tab))}</div><div class="picker-list" data-accounts></div>${raw(alertLine)}`,
    tr,
  );

  const { root } = picker;
  const showType = (type: AccountType) => {
    for (const button of root.querySelectorAll<HTMLElement>('[data-account-type]'))
      button.classList.toggle('active', button.dataset['accountType'] === type);
    const rows = ofType(type).map(row);
    const none = html`<p class="empty quiet">${tr('Select an account.')}</p>`;
    draw(root.querySelector('[data-accounts]')!, rows.length ? html`${raw(rows)}` : none);
  };
  // Starts with the business accounts if there is at least one, otherwise with the individual
  // ones, even when that list is empty too.
  showType(ofType('business').length ? 'business' : 'individual');
  // Listening at the root keeps working when the rows are replaced, and `closest` finds the button
  // when the name inside it is pressed.
  root.addEventListener('click', event => {
    const button = (event.target as Element).closest<HTMLElement>('[data-account-type], [data-account]');
    if (!button) return;
    const { accountType, account } = button.dataset;
    if (accountType) {
      showType(accountType as AccountType);
      return;
    }
    choose(panel, methodKey);
    write(panel, 'receivable_account_id', account!);
    picker.close();
    // Comes last, so that the panel is drawn with both the method and the account in place.
    panel.render();
  });
}
