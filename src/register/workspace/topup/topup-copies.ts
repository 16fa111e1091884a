/*
 * Puts a finished top-up on paper as two copies, if the cashier's print rules ask for them. Where
 * the POS bridge is available the slips go one by one to its printer, and what failed is
 * remembered by the reply object; elsewhere both copies go into one pop-up page. Both ways share
 * the same text lines. To resume, the same reply object has to be passed again, since a rebuilt
 * one would start with both copies.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { CashierProfile } from '../../../shared/records';
import { currentStore } from '../../../shell/current-outlet';
import { toast } from '../../../shell/dialogs/notices';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { printFooterCss } from '../../../shell/texts/print-footer';
import { dateTime } from '../../../shell/texts/store-time';
import { devices } from '../../../subsystems';
import type { ReportLine } from '../shift-report/shift-report-lines';
import type { TopupReply } from './topup';

const COPIES = ['Customer copy', 'Cashier copy'];

/** The copies that found no paper, by their top-up. */
const unprinted = new WeakMap<TopupReply, readonly string[]>();
/**
 * Replies whose slips are printing now. A second request in that time is dropped; otherwise two
 * runs would work through the same list and print copies twice.
 */
const atPrinter = new WeakSet<TopupReply>();

/** Prints a copy for the customer and one for the till, where the outlet wants them; the next time, what found no paper. */
export function printTopupCopies(reply: TopupReply | null | undefined, profile: CashierProfile | null): void {
  if (!profile?.print_rules?.print_two_topup_copies || !reply) return;
  if (globalThis.POSBridge?.isAvailable) {
    if (atPrinter.has(reply)) return;
    atPrinter.add(reply);
    // Nobody waits for the printer: the money is taken.
    printSlips(reply, profile)
      .catch((failure: Error) => toast(failure.message, 'error'))
      .finally(() => atPrinter.delete(reply));
    return;
  }
  // The fixed window name reuses a pop-up that is still open; a blocked one comes back as null.
  const popup = window.open('', 'nalvo-topup', 'popup,width=420,height=680');
  if (popup) devices.writePrintPopup(popup, copies(reply));
  else toast(tr('Allow pop-ups to print top-up copies.'), 'error');
}

/** A tablet has no other window to print from. */
async function printSlips(reply: TopupReply, profile: CashierProfile): Promise<void> {
  const centred = (text: string, bold = false): ReportLine => ({ text, align: 'center', bold });
  const wanted = unprinted.get(reply) ?? COPIES;
  for (const [index, name] of wanted.entries()) {
    // Noted before printing, so a throw leaves this copy and those after it: a failure at index 1
    // leaves the cashier copy alone.
    unprinted.set(reply, wanted.slice(index));
    const lines = [centred(currentStore()?.name ?? '', true), centred(tr(name)), ...linesOf(reply)];
    await globalThis.NalvoPosOperations?.printSlip(lines, profile);
  }
  // Reached when no slip failed; a later request then prints both copies again.
  unprinted.delete(reply);
}

function linesOf({ plan, transaction }: TopupReply): string[] {
  return [
    `${tr('Top up')} #${transaction.id}`,
    dateTime(Date.now()),
    `${tr('Paid')}: ${idr(plan.pay_amount ?? 0)}`,
    `${tr('Credit')}: ${idr(plan.credit_amount ?? 0)}`,
  ];
}

function copies(reply: TopupReply): Markup {
  const copy = (name: string) => html`<section>
      <h1>${currentStore()?.name}</h1>
      <h2>${tr(name)}</h2>
      ${raw(linesOf(reply).map(line => html`<p>${line}</p>`))}
    </section>`;
  const footer = printFooterCss();
  return html`<!doctype html>
    <title>${tr('Top up')}</title>
    <style>
      body { margin: 0; font: 14px monospace; }
      section { box-sizing: border-box; min-height: ${footer}; padding-bottom: ${footer}; }
      section:not(:last-child) { break-after: page; }
    </style>
    ${raw(COPIES.map(copy))}`;
}
