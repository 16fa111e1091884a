/*
 * Turns lines of an order into kitchen tickets, sends each as plain text to a network printer and
 * keeps how each one went. Tickets start as pending outputs; a shared step then prints whatever
 * isn't sent yet and sums up the job from the results. Trouble that a printer reports becomes a
 * status and an error on its output, so the remaining tickets still get their turn.
 */
import { buildDocument } from '../../src/print/document/compose-document';
import type { PrintSection } from '../../src/print/document/print-model';
import { kitchenTickets } from '../../src/print/kitchen/kitchen-tickets';
import type { Account } from './accounts';
import type { OrderRow } from './bills';
import { documentOf, kitchenOf } from './families/orders/order-printing';
import type { PrintJobRow, PrintOutput } from './print-jobs';
import type { Service } from './service';

/** Only a register reaches what hangs on its own cable. */
const NOT_ON_NETWORK = 'The service only reaches network printers. Print this from the order’s print menu.';

/** Prints lines of an order on the kitchen's printers, where no register does it, and notes that among the print tasks. */
export function printInKitchen(
  service: Service,
  order: OrderRow,
  lineIds: readonly number[],
  by: Account['user'],
): void {
  const { plans, categories, isAutomatic } = kitchenOf(service, order);
  if (!isAutomatic) return;
  const lines = order.lines.filter(({ id }) => lineIds.includes(id));
  // The tickets are made from a copy of the order that holds only the lines asked for; the order
  // itself keeps all of its lines.
  const outputs = kitchenTickets({ ...order, lines }, plans, categories).map(
    ({ route_id, printer_name, segment_key, line_ids }): PrintOutput => ({
      route_id,
      line_ids,
      printer_name: printer_name ?? '',
      segment_key: segment_key ?? 'combined',
      status: 'pending',
    }),
  );
  // Without this, an empty list would be noted as a job that was sent, as there is no failure in
  // it.
  if (!outputs.length) return;
  const { store_id, id: order_id, order_number } = order;
  const job = { store_id, order_id, order_number, type: 'kitchen', route_id: null };
  service.records.create('print-jobs', { ...job, ...printed(service, order, outputs, by) });
}

/** Prints what of a job isn't printed yet. */
export function printed(
  service: Service,
  order: OrderRow,
  outputs: readonly PrintOutput[],
  by: Account['user'],
): Pick<PrintJobRow, 'status' | 'error' | 'can_retry' | 'outputs'> {
  // Outputs that were sent pass through untouched. If the second of three failed, running the
  // saved outputs again prints only that one.
  const done = outputs.map(output => (output.status === 'sent' ? output : printOutput(service, order, output, by)));
  // One failure is enough to make the whole job failed and open to a retry; the first error found
  // speaks for it.
  const error = done.find(({ status }) => status === 'failed')?.error ?? null;
  return { status: error ? 'failed' : 'sent', error, can_retry: !!error, outputs: done };
}

/**
 * The error of an earlier try is taken off first, or a ticket that gets through now would still
 * carry it.
 */
function printOutput(
  service: Service,
  order: OrderRow,
  { error: _before, ...output }: PrintOutput,
  by: Account['user'],
): PrintOutput {
  // The plan is looked up by its route on every try. One that is gone has no type, and so fails
  // like a printer that isn't on the network.
  const plan = kitchenOf(service, order).plans.find(({ id }) => id === output.route_id);
  const { type, host = '', port = 9100, copies = 1 } = plan ?? {};
  if (type !== 'lan' || !host) return { ...output, status: 'failed', error: NOT_ON_NETWORK };
  const request = { type: 'kitchen', lineIds: output.line_ids, routeId: output.route_id };
  const text = textOf(buildDocument(documentOf(service, order, by, request)).sections);
  const trouble = service.printers.print(host, port, { text, copies, cut: true, footerMarginMm: 40 });
  return trouble ? { ...output, status: 'failed', error: trouble.message } : { ...output, status: 'sent' };
}

/** A ticket in the printer's own letters: there is no page here to draw it. */
function textOf(sections: readonly PrintSection[]): string {
  const texts = sections.flatMap((section): string[] => {
    if (section.type === 'rows') return section.rows.map(({ left, right }) => [left, right].filter(Boolean).join('  '));
    // Every line of the details is indented, not just the first, so that they stay under their
    // dish.
    if (section.type === 'items')
      return section.items.flatMap(({ name, details }) => [name, details ? details.replace(/^/gm, '  ') : '']);
    if (section.type === 'note') return [`${section.label} ${section.text}`];
    return section.type === 'rule' ? ['-'.repeat(32)] : [];
  });
  // Empty texts, such as those of items without details, are dropped here and leave no blank
  // lines.
  return `${texts.filter(Boolean).join('\n')}\n`;
}
