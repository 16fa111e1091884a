import { field } from '../../../shared/checkout/payment-form';
import { money } from '../../../shared/money/money';
import { pointValue } from '../../../shared/money/points';
import type { Markup } from '../../../shared/page/html';
import type {
  Member,
  MemberWallet,
  Order,
  PaymentMethod,
  PointRules,
  ReceivableAccount,
} from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { amountIn, writeAmount } from '../../../shared/screen/fields';
import type { CardRow } from './member-cards';
import type { MethodGroups } from './method-groups';

/** What the payment dialog tells the tender panel about one bill, and what the panel tells the dialog. */
export interface TenderContext {
  order: Order;
  tr: (text: string) => string;
  idr: (amount: number | null | undefined) => string;
  /** Points as the cashier's language writes them. */
  number: (value: number) => string;
  icon?: (name: string) => Markup;

  /** What this cashier may take. */
  methods: readonly PaymentMethod[];
  /** Customers who may pay later. */
  accounts: readonly ReceivableAccount[];
  pointRules?: PointRules | null | undefined;

  /** The wallet of the member who pays now. */
  wallet: () => MemberWallet | null | undefined;
  walletForMember?: (id: number) => MemberWallet | null | undefined;
  /** Those of the bill's own member. */
  primaryWallet: () => MemberWallet | null | undefined;
  primaryMember: () => Member | null | undefined;
  canReadMembers?: boolean;
  paymentMembers: readonly { id: number; name?: string | undefined }[];

  /** A method was chosen. */
  select: (key: string) => void;
  /** No method is chosen any more. */
  clear: () => void;
  /** Another member pays. */
  syncMember: () => void;
  /** Opens the dialog that puts a member on the bill. */
  chooseMember: () => void;
  leaveUnpaid: () => void;
  loadCards: (query: string) => Promise<CardRow[]>;
  /** Puts a card to use; fails with a message for the cashier. */
  chooseCard: (card: CardRow, amount: number) => Promise<unknown>;
}

/** The panel of one payment form. */
export interface TenderPanel {
  readonly form: HTMLFormElement;
  readonly context: TenderContext;
  readonly due: number;
  readonly groups: MethodGroups;
  method: PaymentMethod | null;
  /** The change stays here as a tip. */
  keepTip: boolean;
  /** Brings the panel in step with the form. */
  render: () => void;
  /** What a tile of the method does. */
  chooseKey: (key: string) => void;
}

export function read({ form }: TenderPanel, name: string): string {
  const source = field(form, name);
  return (source?.dataset['number'] ? amountIn(source) : source?.value) ?? '';
}

export function write({ form }: TenderPanel, name: string, value: string | number): void {
  const target = field(form, name);
  if (target?.dataset['number']) writeAmount(target, value);
  else if (target) target.value = String(value);
}

export function enabledMethod(
  { context }: TenderPanel,
  matches: (method: PaymentMethod) => boolean,
): PaymentMethod | null {
  return context.methods.find(method => method.enabled && matches(method)) ?? null;
}

/** What the chosen card holds, or the chosen customer may still owe, where one pays. */
export function heldByPayer(panel: TenderPanel): number | undefined {
  const { method, context } = panel;
  if (method?.type === 'credit')
    return rowById(context.accounts, read(panel, 'receivable_account_id'))?.available_credit ?? undefined;
  if (method?.type !== 'member_card') return undefined;
  const id = Number(read(panel, 'member_card_account_id'));
  const card = context.wallet()?.cards.find(card => Number(card.id) === id);
  return card && (Number(card.balance) || 0);
}

/** What one point of the paying member is worth. */
export function pointWorth({ context }: TenderPanel): number {
  return pointValue(context.wallet()?.point_rules ?? context.pointRules);
}

/** What is left to pay in money. */
export function openAmount(panel: TenderPanel, points: string | number = read(panel, 'points_used')): number {
  return money(Math.max(0, panel.due - Number(points) * pointWorth(panel)));
}
