import type { Order } from '../../../shared/records';

/** What the cashier had entered when the payment of a bill was left; texts as the form held them. */
export interface TenderChoice {
  methodKey?: string;
  amount?: string;
  /** What was still to pay then. */
  due?: number;
  /** What had been paid by then. */
  paid?: number;
  points?: string;
  keepTip?: boolean;
  memberId?: string;
  cardId?: string;
  accountId?: string;
}

type Bill = Pick<Order, 'id' | 'store_id'>;

const choices = new Map<string, TenderChoice>();

export function rememberedChoice(bill: Bill): TenderChoice | undefined {
  return choices.get(keyOf(bill));
}

/** Lays the given fields over what is known of the bill. */
export function rememberChoice(bill: Bill, choice: TenderChoice): void {
  choices.set(keyOf(bill), { ...rememberedChoice(bill), ...choice });
}

export function clearDraft(bill: Bill): void {
  choices.delete(keyOf(bill));
}

function keyOf({ store_id, id }: Bill): string {
  return `${store_id}:${id}`;
}
