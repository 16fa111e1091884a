import type { BoardRequests } from './boards';
import type { GuestRequestRequests } from './guest-requests';
import type { GuestRequests } from './guests';
import type { LoyaltyRequests } from './loyalty';
import type { OrderLibraryRequests } from './order-library';
import type { OrderRequests } from './orders';
import type { PrintingRequests } from './printing';
import type { ShiftRequests } from './shifts';

/**
 * Everything that pages ask of the service: method and address, the names in its query, what is sent, and what comes
 * back. The stand-in's routes are held against it by their paths; pages name the request:
 *
 *     const { data } = await api<ReplyTo<'POST /api/register-shifts'>>('/api/register-shifts', {
 *       method: 'POST',
 *       body: JSON.stringify({ store_id, opening_cash } satisfies SentTo<'POST /api/register-shifts'>),
 *     });
 */
export interface ServiceRequests
  extends BoardRequests,
    GuestRequestRequests,
    GuestRequests,
    LoyaltyRequests,
    OrderLibraryRequests,
    OrderRequests,
    PrintingRequests,
    ShiftRequests {}

export type ServiceRequest = keyof ServiceRequests;
export type ReplyTo<Request extends ServiceRequest> = ServiceRequests[Request]['reply'];
export type SentTo<Request extends ServiceRequest> = ServiceRequests[Request] extends { sent: infer Sent }
  ? Sent
  : object;
export type QueryOf<Request extends ServiceRequest> = ServiceRequests[Request] extends {
  query: infer Names extends string;
}
  ? Names
  : never;
