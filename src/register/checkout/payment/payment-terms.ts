import type {
  CashierProfile,
  MemberWallet,
  OperationReason,
  Order,
  PaymentMethod,
  PaymentMethods,
  ReceivableAccount,
  SalesSettings,
} from '../../../shared/records';

/** The outlet's ways to pay, and its rules of selling. */
export interface SalesOptions {
  paymentMethods?: PaymentMethods | null;
  salesSettings?: SalesSettings | null;
}

/** Somebody on the bill whose card or points may pay. */
export interface PayingMember {
  id: number;
  name?: string | undefined;
}

/** All that the payment of one bill goes by. */
export interface PaymentTerms {
  readonly order: Order;
  /** So many people share what is left to pay. */
  readonly people: number;
  /** The device made the bill, and the service knows it only now. */
  readonly savedBill: boolean;
  /** The same cashier still has the same view of the same outlet open. */
  readonly isCurrent: () => boolean;

  readonly due: number;
  readonly profile: CashierProfile;
  readonly options: SalesOptions;
  /** How often the outlet's payment settings had been refreshed when the options were read. */
  readonly settingsRevision: number;
  /** What this cashier may take. */
  readonly methods: readonly PaymentMethod[];
  /** Who may pay later. */
  readonly accounts: readonly ReceivableAccount[];
  /** Why something is given away. */
  readonly reasons: readonly OperationReason[];

  readonly members: readonly PayingMember[];
  /** By member; null where the wallet couldn't be read. */
  readonly wallets: Map<number, MemberWallet | null>;
  readonly canReadMembers: boolean;
  /** Nobody has paid yet, and this cashier may change the price. */
  readonly adjustable: boolean;
}
