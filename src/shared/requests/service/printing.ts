import type { ReceiptData } from '../../../print/document/receipt-data';
import type { KitchenCoverage } from '../../../print/tasks/kitchen-coverage';
import type { PrintTask } from '../../../print/tasks/print-task-rows';
import type { KitchenRevision } from '../../records';

/** A page that the service hands to a printer of the outlet: one bit a dot, in base64. */
export interface PrintedPicture {
  width: number;
  height: number;
  raster_base64: string;
  /** The plan that names the printer. */
  route_id?: string | null;
}

/** One kitchen ticket of a bill. */
export interface KitchenPrintJob {
  route_id: string;
  plan_name: string;
  printer_name: string;
  /** "combined", "total", or "line:" and the line's id. */
  segment_key: string;
  line_ids: number[];
}

/** What the kitchen is told of a bill that changed. */
export interface KitchenRevisionPlan {
  /** The outlet has kitchen plans at all. */
  enabled: boolean;
  jobs: KitchenRevisionJob[];
}

/** One ticket: the changes that a print plan takes. */
export interface KitchenRevisionJob {
  route_id: string;
  selection: KitchenRevision;
}

/** Which document a picture is of. */
export interface PrintedDocument {
  document_type?: string;
  store_id?: number;
  copy_index: number;
  footer_margin_mm: number;
  /** For a ticket that tells of changes. */
  kitchen_revision_line_ids?: number[];
}

/** Documents of orders, and what the service prints itself. */
export interface PrintingRequests {
  'GET /api/orders/{id}/receipt': {
    query: 'type' | 'line_ids' | 'route_id' | 'kitchen_revision';
    reply: { data: ReceiptData };
  };
  'POST /api/orders/{id}/receipt/print-lan': {
    sent: PrintedPicture & PrintedDocument & { claim_token?: string };
    reply: object;
  };
  'POST /api/orders/{id}/receipt/email': { sent: { email: string }; reply: { message?: string } };
  'GET /api/qr-approvals/print-jobs': {
    query: 'store_id' | 'history' | 'status' | 'limit';
    reply: {
      data: Omit<PrintTask, 'source'>[];
      meta: { counts: { pending: number; printing: number; failed: number } };
    };
  };
  'POST /api/qr-approvals/print-jobs/{id}/retry': {
    sent: { paper_checked: true };
    reply: object;
  };
  'GET /api/qr-approvals/print-routing': { query: 'store_id'; reply: KitchenCoverage };
}
