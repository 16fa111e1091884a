import type { AccountRequests } from './accounts';
import type { ApprovalRequests } from './approvals';
import type { BoardRequests } from './boards';
import type { BookRequests } from './books';
import type { CatalogRequests } from './catalog';
import type { ConsoleRequests } from './consoles';
import type { DocumentRequests } from './documents';
import type { GuestRequestRequests } from './guest-requests';
import type { GuestRequests } from './guests';
import type { HardwareRequests } from './hardware';
import type { InventoryRequests } from './inventory';
import type { LocalRegisterRequests } from './local-register';
import type { LoyaltyRequests } from './loyalty';
import type { MigrationRequests } from './migration';
import type { OrderLibraryRequests } from './order-library';
import type { OrderRequests } from './orders';
import type { OutletRequests } from './outlet';
import type { PrintingRequests } from './printing';
import type { RecordRequests } from './records';
import type { RegisterRequests } from './registers';
import type { ReportRequests } from './reports';
import type { SettingsRequests } from './settings';
import type { ShiftRequests } from './shifts';
import type { SiteRequests } from './site';
import type { StaffRequests } from './staff';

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
  extends AccountRequests,
    ApprovalRequests,
    BoardRequests,
    BookRequests,
    CatalogRequests,
    ConsoleRequests,
    DocumentRequests,
    GuestRequestRequests,
    GuestRequests,
    HardwareRequests,
    InventoryRequests,
    LocalRegisterRequests,
    LoyaltyRequests,
    MigrationRequests,
    OrderLibraryRequests,
    OrderRequests,
    OutletRequests,
    PrintingRequests,
    RecordRequests,
    RegisterRequests,
    ReportRequests,
    SettingsRequests,
    ShiftRequests,
    SiteRequests,
    StaffRequests {}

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

/** What the service answers at such an address. */
export type ReplyAt<Method extends string, Path extends string> =
  RequestAt<Method, Path> extends infer Request extends ServiceRequest ? ReplyTo<Request> : object;

/** The request to an address as routes write it: "/api/orders/:id{\\d+}/pay" is "/api/orders/{id}/pay" here. */
export type RequestAt<Method extends string, Path extends string> = `${Method} ${AddressOf<Path>}` extends infer Request
  ? Request extends ServiceRequest
    ? Request
    : unknown
  : never;
type AddressOf<Path extends string> = Path extends `${infer Before}:${infer Name}/${infer After}`
  ? `${Before}{${NameOf<Name>}}/${AddressOf<After>}`
  : Path extends `${infer Before}:${infer Name}`
    ? `${Before}{${NameOf<Name>}}`
    : Path;
type NameOf<Name> = Name extends `${infer Plain}{${string}` ? Plain : Name;
