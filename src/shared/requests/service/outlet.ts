import type { SalesOptions } from '../../../register/checkout/payment/payment-terms';
import type { TableLayout } from '../../../register/data/layout';
import type { TemporaryGuestQr } from '../../../register/workspace/guest-qr/guest-qr-code';
import type { GuestQrConfig, MemberCardType, ReservationAvailability } from '../../records';
import type { QrReadiness } from './settings';

/** The code with which a table's guests order: where it leads, and its picture as a data address. */
export interface TableQr {
  table: { name: string };
  url: string;
  data_url: string;
  compatibility?: QrReadiness;
}

/** What a register loads of its outlet beside the catalog, and the codes for its guests. */
export interface OutletRequests {
  'GET /api/cashier-options': {
    query: 'store_id';
    /** With the kinds of cards that the outlet gives out. Reports also take the payment methods as a bare list. */
    reply: { data: SalesOptions & { cards?: MemberCardType[] } };
  };
  'GET /api/pos-tables': { query: 'store_id'; reply: { data: TableLayout } };
  'GET /api/reservation-availability': {
    /** What is left at this moment; without one, what there is. */
    query: 'store_id' | 'time';
    reply: { data: ReservationAvailability };
  };
  /** The pictures that a tablet keeps. It fetches them anew when the revision is another. */
  'GET /api/pos-image-manifest': {
    query: 'store_id';
    reply: { data: { revision?: string | number; images?: (string | { url?: string })[] } };
  };

  'GET /api/tables/{id}/qr': { reply: { data: TableQr } };
  /** A workbook of the tables that the page shows. */
  'GET /api/tables/export': { query: 'store_id' | 'group' | 'type' | 'q'; reply: Blob };
  /** What guests can order at the tables of an area. */
  'GET /api/table-groups/{id}/items': { reply: { data: { item_id: number }[] } };
  'PUT /api/table-groups/{id}/items': { sent: { item_ids: number[] }; reply: null };

  'GET /api/temporary-guest-qr/config': { query: 'store_id'; reply: { data: GuestQrConfig } };
  'POST /api/temporary-guest-qr': {
    /** 0: until somebody revokes it. */
    sent: { store_id: number | null; duration_hours: number };
    reply: { data: TemporaryGuestQr };
  };
  'POST /api/temporary-guest-qr/{code}/revoke': { reply: object };
}
