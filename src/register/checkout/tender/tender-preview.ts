import { type Amount, asShown, covers, money } from '../../../shared/money/money';
import type { PaymentMethod } from '../../../shared/records';

/** What the cashier has entered for one payment. */
export interface TenderEntry {
  /** Still to pay on the bill. */
  due: Amount;
  method?: PaymentMethod | null | undefined;
  /** Handed over in cash, else charged. */
  received?: Amount;
  points?: Amount;
  /** What one point pays. */
  pointValue?: Amount;
  /** The change stays here as a tip. */
  keepTip?: boolean;
  /** What the card that pays holds, or the customer may still owe. */
  held?: number | undefined;
}

/** What an entry means in money. */
export interface TenderPreview {
  due: number;
  received: number;
  pointsAmount: number;
  /** Put on the bill: without points, and without a tip kept from the change. */
  amount: number;
  change: number;
  tip: number;
}

/** Fails, with a message for the cashier, where an entry can't be a payment. */
export function preview(entry: TenderEntry): TenderPreview {
  const { method, points = 0, pointValue = 1, keepTip = false, held = Number.POSITIVE_INFINITY } = entry;
  const due = readMoney(entry.due);
  const nothing: TenderPreview = { due, received: 0, pointsAmount: 0, amount: 0, change: 0, tip: 0 };
  if (method?.type === 'free') return { ...nothing, received: due, amount: due };

  const entered = readMoney(entry.received);
  const [count, value] = [Number(points), Number(pointValue)];
  // Where points are worth nothing, everybody else still pays.
  if (!(count === 0 || (count > 0 && value > 0)) || !Number.isFinite(count + value)) throw invalidAmount();
  if (!method) return { ...nothing, received: entered };

  const pointsAmount = toMoney(count * value);
  if (!covers(due, pointsAmount)) throw new Error('Points exceed the remaining balance.');
  if (method.type === 'points') return { ...nothing, pointsAmount };

  const open = money(Math.max(0, due - pointsAmount));
  // Who can't pay all of it hears that, and not that it's more than the bill.
  const received = asShown(entered, entered > Math.round(held) ? open : Math.min(open, held));
  const isCash = method.type === 'cash';
  if (!isCash && !covers(open, received)) throw new Error('Payment exceeds the remaining balance.');

  const amount = Math.min(received, open);
  const over = isCash ? money(received - amount) : 0;
  const keepsTip = isCash && keepTip;
  if (keepsTip && !covers(amount + pointsAmount, due))
    throw new Error('Cannot keep change as tip on a partial payment.');
  return { due, received, pointsAmount, amount, change: keepsTip ? 0 : over, tip: keepsTip ? over : 0 };
}

function readMoney(value: Amount): number {
  const amount = toMoney(value);
  if (!(amount >= 0)) throw invalidAmount();
  return amount;
}

/** Not-a-number for what is no amount. */
function toMoney(value: Amount): number {
  try {
    return money(value);
  } catch {
    return Number.NaN;
  }
}

function invalidAmount(): Error {
  return new Error('Invalid payment amount.');
}
