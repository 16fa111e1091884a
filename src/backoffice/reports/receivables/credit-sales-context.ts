import type { Member, PaymentMethod, ReceivableAccount, ReceivableTransaction } from '../../../shared/records';
import type { ReceivableList, StatementReply } from '../../../shared/requests/service/books';
import type { Services } from '../../../shared/screen/services';

/** What somebody has narrowed an outlet's accounts down to; it stays as long as the page is open. */
export interface CreditSalesFilter {
  q?: string;
  status?: string;
  page?: number;
  size?: number;
  statement?: StatementFilter;
}

export interface StatementFilter {
  tab: 'billing' | 'repayment' | 'all';
  /** Minutes of the outlet, as date-time inputs have them; empty for no end. */
  from: string;
  to: string;
  q: string;
  page: number;
  size: number;
}

/** What the page hands to the customers' accounts. */
export interface CreditSalesContext extends Pick<Services, 'tr' | 'api' | 'modal' | 'closeModal' | 'toast'> {
  host: HTMLElement;
  filters: CreditSalesFilter;
  language: string;
  /** To the cent: people pay debts exactly. */
  money: (amount: number | string | null | undefined) => string;
  date: Services['dateTime'];
  dateInput: Services['storeDateTimeInput'];
  epoch: Services['epochFromStoreDateTime'];
  storeId: number;
  userName: string;
  canCreate: boolean;
  canUpdate: boolean;
  canDelete: boolean;
  members: () => Promise<Member[]>;
  /** By which a debt can be repaid. */
  paymentMethods: () => Promise<PaymentMethod[]>;
  /** What the outlet calls a method, by its key. */
  methodName: (key: string) => string;
  viewOrder: (id: number) => Promise<unknown>;
  /** Opens the adjustment of what a customer owes. */
  adjust: (accountId: number) => Promise<unknown>;
  /** The outlet and the screen are still those for which it was made. */
  isCurrent: () => boolean;
  /** After a write: everything is read and drawn anew. */
  onSaved: () => Promise<unknown>;
}

/** What one drawing of the accounts keeps. */
export interface CreditSalesWorkspace {
  context: CreditSalesContext;
  tr: Services['tr'];
  list: ReceivableList;
  /** Rises with every read of a statement and every dialog: older replies come too late. */
  requestSequence: number;
  /** The statement in view. */
  account: ReceivableAccount | null;
  transactions: ReceivableTransaction[];
  /** The service has filtered and paged it, when it says how much there is in all. */
  summary: StatementReply['summary'] | null;
  isServerPaged: boolean;
}

/** Runs what a press began; what goes wrong is told. */
export function guarded({ context }: CreditSalesWorkspace, work: unknown): void {
  Promise.resolve(work).catch((failure: Error) => {
    if (context.isCurrent()) context.toast(failure.message, 'error');
  });
}
