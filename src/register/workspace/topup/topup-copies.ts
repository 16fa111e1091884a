import { html, type Markup, raw } from '../../../shared/page/html';
import type { CashierProfile } from '../../../shared/records';
import { currentStore } from '../../../shell/current-outlet';
import { toast } from '../../../shell/dialogs/notices';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { printFooterCss } from '../../../shell/texts/print-footer';
import { dateTime } from '../../../shell/texts/store-time';
import { devices } from '../../../subsystems';
import type { TopupReply } from './topup';

/** Prints a copy for the customer and one for the till, where the outlet wants them. */
export function printTopupCopies(reply: TopupReply | null | undefined, profile: CashierProfile | null): void {
  if (!profile?.print_rules?.print_two_topup_copies || !reply) return;
  const popup = window.open('', 'nalvo-topup', 'popup,width=420,height=680');
  if (popup) devices.writePrintPopup(popup, copies(reply));
  else toast(tr('Allow pop-ups to print top-up copies.'), 'error');
}

function copies({ plan, transaction }: TopupReply): Markup {
  const copy = (name: string) => html`<section>
      <h1>${currentStore()?.name}</h1>
      <h2>${tr(name)}</h2>
      <p>${tr('Top up')} #${transaction.id}</p>
      <p>${dateTime(Date.now())}</p>
      <p>${tr('Paid')}: ${idr(plan.pay_amount ?? 0)}</p>
      <p>${tr('Credit')}: ${idr(plan.credit_amount ?? 0)}</p>
    </section>`;
  const footer = printFooterCss();
  return html`<!doctype html>
    <title>${tr('Top up')}</title>
    <style>
      body { margin: 0; font: 14px monospace; }
      section { box-sizing: border-box; min-height: ${footer}; padding-bottom: ${footer}; }
      section:not(:last-child) { break-after: page; }
    </style>
    ${raw(['Customer copy', 'Cashier copy'].map(copy))}`;
}
