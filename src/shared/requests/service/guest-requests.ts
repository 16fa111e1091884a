import type { QrRequest } from '../../../orders/live/qr-requests';
import type { ReceiptData } from '../../../print/document/receipt-data';
import type { InboxNotice } from '../../../register/workspace/operations/register-inbox';
import type { PrintedDocument, PrintedPicture } from './printing';

/** What guests order and ask for with their phones, as the register answers it. */
export interface GuestRequestRequests {
  'GET /api/qr-approvals': { query: 'store_id'; reply: { data: QrRequest[] } };
  'PATCH /api/qr-approvals/{id}': {
    sent: { status: 'approved' | 'rejected' };
    /** The order that came of it. */
    reply: { data: { order_id?: number | null } };
  };
  /** Which orders need no cashier; it goes back whole, with what no screen shows. */
  'GET /api/qr-approvals/settings': { query: 'store_id'; reply: { data: { [setting: string]: unknown } } };
  /** Approved requests whose documents nobody has printed, and what sums up those that wait. */
  'GET /api/qr-approvals/approved-prints': {
    query: 'store_id' | 'qr_revision';
    reply: { data: number[]; qr_revision?: { count: number; latest_id: number } };
  };
  /** Each document is given to one register. */
  'POST /api/qr-approvals/{id}/cashier-print': {
    sent: { store_id: number; approved_documents: true };
    reply: { data: ReceiptData[] };
  };
  'POST /api/qr-approvals/{id}/cashier-print-lan': {
    sent: PrintedPicture & PrintedDocument & { claim_token: string };
    reply: object;
  };

  'GET /api/pos-inbox': { query: 'store_id' | 'kind' | 'status'; reply: { data: InboxNotice[] } };
  'PATCH /api/pos-inbox/{id}/acknowledge': { reply: object };
}
