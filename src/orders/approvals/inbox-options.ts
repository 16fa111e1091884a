import type { Services, Translate } from '../../shared/screen/services';
import type { QrRequest } from '../live/qr-requests';

/** What the register hands to its inbox of customers' orders. */
export interface InboxOptions extends Pick<Services, 'api' | 'toast' | 'modal' | 'closeModal'> {
  host: HTMLElement;
  storeId: number;
  /** Ends the inbox, and its reads with it. */
  signal?: AbortSignal | null;
  loadRequests?: (() => Promise<{ data?: QrRequest[] }>) | undefined;
  /** After every approval, rejection and change of the queue. */
  refresh: () => unknown;
  /** Offers the settings of automatic approval. */
  canManage?: boolean;
  noteOpening?: () => () => boolean;
  canReview?: boolean;
  /** The whole panel with its filters, in place of a fold. */
  expanded?: boolean;
  /** Reads only when asked. */
  pushOnly?: boolean;
  /** An approval is about to be sent. What this answers hears when no order came of it, and whether that is for sure. */
  noteApproval?: (requestId: number, request?: QrRequest) => (isRefused: boolean) => void;
  printKitchen?: (orderId: number, requestId: number) => Promise<unknown>;
  printApproved?: (storeId: number, requestId: number, behind?: Promise<unknown>) => unknown;
  onReviewed?: (requestId: number) => unknown;
  openOrder?: ((orderId: number) => unknown) | undefined;
  /** When an order of an earlier day was sent; nothing for today's. */
  earlierDay?: (time: number) => string;
  tr?: Translate;
}

/** The same with what was left out. */
export type Inbox = InboxOptions & Required<Pick<InboxOptions, 'canReview' | 'loadRequests' | 'tr'>>;

export function inboxOf(options: InboxOptions): Inbox {
  const { storeId, signal = null, api } = options;
  return {
    ...options,
    canReview: options.canReview ?? true,
    tr: options.tr ?? (text => String(text ?? '')),
    loadRequests: options.loadRequests ?? (() => api(`/api/qr-approvals?store_id=${storeId}`, { signal })),
  };
}
