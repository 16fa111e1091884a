import type { SyncOperation } from '../../../offline/database/sync-operation';
import type { BirthdayBenefit, LocalRevision, Order, PointRules, PosData, Promotion, SalesRules } from '../../records';

/** What a register needs to price and bill by itself. */
export interface LocalPolicy extends Pick<PosData, 'fees' | 'seasonalPrices' | 'operationReasons'> {
  /** 1; a register that knows no other leaves the rest alone. */
  protocol: number;
  /** None: this outlet has no rules of its own. */
  rules: SalesRules | undefined;
  promotions: Promotion[];
  birthdayBenefit: BirthdayBenefit | null;
  /** None: the company gives no points. */
  pointRules: PointRules | undefined;
  revision: LocalRevision;
  /** Of the next change that this person makes on the device. */
  nextSequence: number;
}

/** Which records changed, each once; their new form is read where it always is. */
export interface ChangePage {
  /** So much is no longer known: only a whole new copy helps. */
  reset?: boolean;
  /** "$" for what changes as a whole. */
  changes?: { section: string; record_key: string | number }[];
  /** Goes back as it came, for the next page. */
  next?: object | null;
}

/** What registers with a database of their own ask for beside the outlet's records. */
export interface LocalRegisterRequests {
  'GET /api/pos/local-revision': { query: 'store_id'; reply: { data: LocalRevision } };
  'GET /api/pos/local-changes': {
    /** `scope` is "catalog" or "orders"; `since` and `until` are its revisions, `cursor` is JSON. */
    query: 'store_id' | 'scope' | 'since' | 'until' | 'cursor';
    reply: { data: ChangePage };
  };
  'GET /api/pos/local-policy': { query: 'store_id' | 'device_id'; reply: { data: LocalPolicy } };
  /** How far a register has caught up. */
  'POST /api/pos/local-ack': {
    sent: { store_id: number; device_id: string | undefined; revision: LocalRevision };
    reply: null;
  };
  /** A change that a register made by itself: what its own address would answer. */
  'POST /api/pos/local-command': {
    sent: SyncOperation;
    reply: { data: Partial<Order> & { source?: Order; separated?: Order } };
  };
}
