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
}

/** Sends a picture to the outlet's LAN printer. */
export function printPicture({ width, height, raster_base64 }: Fields): void {
  const device = { transport: 'tcp', host: '', port: 9100 } as const;
  try {
    const picture = { width: Number(width), height: Number(height), rasterBase64: String(raster_base64) };
    printedPieces(commandsFor({ device, ...picture, cut: true }));
  } catch {
    throw new ServiceError(422, 'INVALID_RASTER', 'The printer cannot print this picture.');
  }
}

/** The same for an order, which remembers it. */
export function recordPrint({ records }: Service, order: OrderRow, asked: Fields): void {
  printPicture(asked);
  const { document_type, route_id } = asked;
  const route = route_id ? String(route_id) : null;
  const output: PrintOutput = { printer_name: 'LAN', segment_key: 'combined', status: 'sent', route_id: route };
  records.create('print-jobs', {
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
