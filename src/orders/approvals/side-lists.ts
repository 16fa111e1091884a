/*
 * Draws two lists from rows it is handed: the customers who wait in the queue and the QR print
 * jobs. SIDE_LISTS pairs each address with the function that draws its rows, so address and markup
 * must be changed together. Nothing here asks the service or keeps state; the queue's buttons only
 * carry the id and the status that a press stands for.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { QueueEntry } from '../../shared/records';
import type { Translate } from '../../shared/screen/services';

/** A list below the customers' orders, which is read while it is open. */
export interface SideList {
  address: string;
  /**
   * With `never[]`, functions for different kinds of row fit one record. The compiler therefore
   * can't tell whether the rows came from the address beside the function; the caller must see to
   * that.
   */
  markup(rows: readonly never[], tr: Translate): Markup;
}

interface QrPrintJob {
  order_number: string;
  status: string;
  error?: string | null;
}

/** By the name of their fold. */
export const SIDE_LISTS: Readonly<Record<string, SideList>> = {
  queue: { address: '/api/features/queue_entries', markup: queueMarkup },
  printing: { address: '/api/qr-approvals/print-jobs', markup: jobsMarkup },
};

/** What can be done with who waits: the label, and what they are afterwards. */
const NEXT: Record<string, [label: string, status: string]> = {
  waiting: ['Call customer', 'called'],
  called: ['Mark seated', 'completed'],
};

function queueMarkup(rows: readonly QueueEntry[], tr: Translate): Markup {
  // Whoever has a status without an entry in NEXT is left out, which is why the lookup below can't
  // miss. `filter` gives a new array, so sorting leaves the caller's rows alone; equal times go by
  // the lower id.
  const waiting = rows
    .filter(({ status }) => Object.hasOwn(NEXT, status))
    .sort((a, b) => a.create_time - b.create_time || a.id - b.id);
  if (!waiting.length) return html`<p class="quiet">${tr('No waiting customers.')}</p>`;
  const entries = waiting.map(({ id, code, name, status }) => {
    const [label, next] = NEXT[status]!;
    // The button carries the status to come, not the present one: a row that is 'waiting' gets
    // "Call customer" and 'called'.
    return html`<li><span><strong data-no-translate>${code} · ${name}</strong> · ${tr(status)}</span>
      <button type="button" class="button" data-queue-status="${next}" data-id="${id}">${tr(label)}</button></li>`;
  });
  return html`<ul>${raw(entries)}</ul>`;
}

function jobsMarkup(rows: readonly QrPrintJob[], tr: Translate): Markup {
  if (!rows.length) return html`<p class="quiet">${tr('No QR print jobs waiting.')}</p>`;
  const jobs = rows.map(({ order_number, status, error }) => {
    const number = html`<strong data-no-translate>${order_number}</strong>`;
    if (status === 'failed')
      return html`<li><span>${raw(number)} · <span class="qr-job-error">${tr(error)}</span></span>
        <a class="button" href="#pos/print-tasks/failed">${tr('Print tasks')}</a></li>`;
    // Whatever is neither 'failed' nor 'printing' reads as queued, a status unknown here included.
    const text = status === 'printing' ? 'Sending to kitchen printer' : 'Queued · waiting for payment or printer';
    return html`<li><span>${raw(number)} · ${tr(text)}</span></li>`;
  });
  return html`<ul>${raw(jobs)}</ul>`;
}
