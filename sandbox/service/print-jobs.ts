/*
 * Prints ready-made pictures on network printers and keeps a record of those that belong to an
 * order. recordPrint lets planOf choose the printer, hands the picture to printPicture and writes
 * the job only afterwards. A failure is thrown as a ServiceError and leaves no row, so each job
 * written here is 'sent' and can't be retried.
 */
import type { CashierProfile, PrintPlan } from '../../src/shared/records';
import { printedPieces } from '../printers/printed-paper';
import { commandsFor } from '../printers/printer-commands';
import type { OrderRow } from './bills';
import type { Row } from './demo/demo-business';
import type { Service } from './service';
import { ServiceError } from './service-error';
import type { Fields } from './store/records';

/** What the service printed itself, or still has to. */
export interface PrintJobRow extends Row {
  order_id: number;
  order_number: string;
  type: string;
  status: 'pending' | 'printing' | 'sent' | 'failed' | 'interrupted' | 'cancelled';
  awaiting_payment?: boolean;
  error: string | null;
  route_id: string | null;
  create_time: number;
  can_retry: boolean;
  outputs: PrintOutput[];
}

/** One ticket of a job. */
export interface PrintOutput {
  printer_name: string;
  segment_key: string;
  status: PrintJobRow['status'];
  error?: string;
  route_id: string | null;
  line_ids?: readonly number[];
}

/** Sends a picture to a LAN printer. Without one, it only has to be fit to print. */
export function printPicture(
  { printers }: Service,
  { width, height, raster_base64 }: Fields,
  { host = '', port = 9100 }: Partial<PrintPlan> = {},
): void {
  const job = { width: Number(width), height: Number(height), rasterBase64: String(raster_base64), cut: true };
  // A trial run whose result is dropped: a picture that can't be turned into commands gets a 422
  // before any printer is reached. Without a host, this is all that happens.
  try {
    printedPieces(commandsFor({ device: { transport: 'tcp', host, port }, ...job }));
  } catch {
    throw new ServiceError(422, 'INVALID_RASTER', 'The printer cannot print this picture.');
  }
  // An empty host makes `trouble` an empty string, so nothing is sent and nothing thrown. print
  // returns its trouble instead of throwing it, and that becomes a 502.
  const trouble = host && printers.print(host, port, { ...job, footerMarginMm: 40 });
  if (trouble) throw new ServiceError(502, trouble.code, trouble.message);
}

/** The plan that a kitchen route names, else the first that receipts can reach. */
function planOf({ records }: Service, storeId: number, route: string | null): PrintPlan | undefined {
  // A route is looked up by plan id among kitchen and label plans only. Receipts take the first
  // lobby plan of type 'lan', so an outlet with just the built-in counter printer has none, and
  // its picture is merely checked.
  const { printers } = records.get('cashier-profiles', storeId) as unknown as CashierProfile;
  const { lobby, kitchen, label } = printers;
  return route ? [...kitchen, ...label].find(({ id }) => id === route) : lobby.find(({ type }) => type === 'lan');
}

/** The same for an order, which remembers it. */
export function recordPrint(service: Service, order: OrderRow, asked: Fields): void {
  const { document_type, route_id } = asked;
  const route = route_id ? String(route_id) : null;
  const plan = planOf(service, order.store_id, route);
  // Has to stay before the job is created, because its errors are what keeps a failed print out of
  // the records.
  printPicture(service, asked, plan);
  const output: PrintOutput = {
    printer_name: plan?.name ?? 'LAN',
    segment_key: 'combined',
    status: 'sent',
    route_id: route,
  };
  service.records.create('print-jobs', {
    store_id: order.store_id,
    order_id: order.id,
    order_number: order.order_number,
    type: document_type,
    status: 'sent',
    error: null,
    route_id: route,
    can_retry: false,
    outputs: [output],
  });
}
