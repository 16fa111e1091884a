/*
 * Lets staff preview or repeat the kitchen tickets of an existing order. If the register has its
 * own kitchen printer, the order goes straight to a preview. Otherwise the tickets come from the
 * server's print plan, or from the plans known on the device when the server can't be asked about
 * this order. One ticket opens at once; several are offered as cards, with a button that prints
 * them all. A cancelled order takes the same path but prints cancellation notices.
 */
import { html, type Markup } from '../../shared/page/html';
import type { Order, PosData } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import type { KitchenPrintJob } from '../../shared/requests/service/printing';
import { closeModal, modal, noteDialog } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { devices, offline } from '../../subsystems';
import { KITCHEN_CANCELLATION } from '../document/document-checks';
import { printCard, printCards } from '../order/print-card';
import { openReceipt } from '../order/print-entry';
import { kitchenLines, kitchenTickets } from './kitchen-tickets';

/** The tickets that an order would print now, by the plans that this register knows. */
function localKitchenReprintJobs(order: Order, data: PosData | undefined = offline.offlineData()): KitchenPrintJob[] {
  // The profile in the offline data wins; the one in `state` only stands in when that is missing.
  const profile = data?.cashierProfile ?? state.cashierProfile;
  return kitchenTickets(order, devices.kitchenPrinterRoutes(profile), data?.categories);
}

/** Offers the order's kitchen tickets once more. This doesn't place the order again. */
export async function openKitchenReprintMenu(order: Order): Promise<void> {
  // Decides the document type as well as the title: a cancelled order must not come out as a
  // ticket to cook from.
  const cancelled = order.status === 'cancelled';
  const type = cancelled ? KITCHEN_CANCELLATION : 'kitchen';
  const title = tr(cancelled ? 'Reprint kitchen cancellation' : 'Reprint kitchen ticket');
  const preview = {
    inPosPreview: true,
    previewTitle: title,
    previewOrderNumber: order.order_number,
    backOrderId: order.id,
    known: order,
  };
  // Needs no plan, so it returns before any request is made and passes the order along as it is
  // now.
  if (devices.registerKitchenPrinter()) {
    openReceipt(order.id, type, false, null, [], { ...preview, registerKitchen: true, orderSnapshot: order });
    return;
  }

  // Taken before the wait, so that a late answer doesn't open a preview or menu once the user has
  // moved on.
  const stillHere = noteDialog();
  const jobs = await reprintJobs(order);
  if (!stillHere()) return;
  const show = (job: KitchenPrintJob) =>
    openReceipt(order.id, type, false, null, job.line_ids, { ...preview, routeId: job.route_id });
  // Also reached when every item is on hold, as held lines get no ticket.
  if (!jobs.length)
    return toast(tr('No kitchen print plan matches these items. Check the kitchen printer settings.'), 'error');
  if (jobs.length === 1) {
    show(jobs[0]!);
    return;
  }

  modal({ title, subtitle: order.order_number, wide: true, body: menuBody(order, jobs), footer: menuButtons() });
  // Cards and jobs are matched by position only, so `menuBody` must keep the order of `jobs`.
  $$('.print-card').forEach((card, index) => {
    card.addEventListener('click', () => show(jobs[index]!));
  });
  $('#close-reprint-menu')!.addEventListener('click', () => closeModal());
  const printAll = $<HTMLButtonElement>('#reprint-all')!;
  printAll.addEventListener('click', () => {
    // Stops a second click from printing the whole set again.
    printAll.disabled = true;
    for (const { line_ids, route_id: routeId } of jobs)
      openReceipt(order.id, type, true, null, line_ids, { routeId, known: order });
    closeModal();
  });
}

async function reprintJobs(order: Order): Promise<KitchenPrintJob[]> {
  // An id below 1 or a pending order is treated as known only to this device, so its tickets are
  // worked out here.
  if (state.offlineMode.active || order.id < 1 || order.offline_pending) return localKitchenReprintJobs(order);
  const address = `/api/orders/${order.id}/kitchen-print-plan?manual=1&option_routes=1`;
  const { data } = await api<ReplyTo<'GET /api/orders/{id}/kitchen-print-plan'>>(address);
  return data?.jobs ?? [];
}

function menuBody(order: Order, jobs: KitchenPrintJob[]): Markup {
  // Both sides go through `Number`, so an id matches whether it is text or a number. An id without
  // a name is left out of the description but still printed.
  const names = new Map(kitchenLines(order).map(line => [Number(line.id), line.item_name]));
  const cards = jobs.map(({ plan_name, printer_name, segment_key, line_ids }) =>
    printCard({
      icon: 'K',
      title: plan_name || printer_name || tr('Kitchen ticket'),
      description: line_ids
        .map(id => names.get(Number(id)))
        .filter(Boolean)
        .join(', '),
      note: tr(segment_key === 'total' ? 'Total order' : 'Kitchen ticket'),
      action: tr('Preview →'),
      typed: true,
    }),
  );
  const hint =
    order.status === 'cancelled'
      ? 'Cancellation notice only — do not prepare these items.'
      : 'Preview a kitchen ticket, or reprint all tickets to their assigned kitchen printers. Held items stay on hold.';
  return printCards(cards, tr(hint));
}

/**
 * `openKitchenReprintMenu` finds both buttons by these ids and assumes they exist; renaming one
 * here makes it throw there.
 */
function menuButtons(): Markup {
  return html`<button type="button" class="button" id="close-reprint-menu">${tr('Close')}</button>
    <button type="button" class="button primary" id="reprint-all">${tr('Reprint all kitchen tickets')}</button>`;
}
