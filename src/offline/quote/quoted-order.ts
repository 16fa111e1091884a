import { money, readAmount, sum } from '../../shared/money/money';
import { lineAmount } from '../../shared/prices/line-amount';
import { NO_BENEFIT } from '../../shared/prices/member-benefit';
import type {
  Calculation,
  CardBenefit,
  ItemDiscount,
  LocalPricingLine,
  LocalPricingRequest,
  PosData,
  PricedHeader,
  SalesRules,
} from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { DEFAULT_TIME_ZONE } from '../../shared/time/wall-clock';

/** A line while discounts are taken off it. */
export interface QuotedLine extends LocalPricingLine {
  /** What it costs. */
  base: number;
  /** What the member's card, the birthday and the cashier take off. */
  discount: number;
  /** What promotions take off. */
  promo: number;
}

export interface QuotedOrder {
  lines: QuotedLine[];
  /** The positions of the lines that may be discounted. */
  eligible: number[];
  subtotal: number;
  data: Partial<PosData>;
  rules: SalesRules;
  header: PricedHeader;
  benefit: CardBenefit;
  dateOfBirth: string;
  at: number;
  timeZone: string;
}

/** What one reason takes off the order. */
export interface QuotedDiscount {
  kind: 'member' | 'partial' | 'whole' | 'birthday' | 'promotion' | 'code';
  name: string;
  calculation: Calculation;
  /** The amount when missing. */
  value?: number;
  amount: number;
  /** How it grows where discounts also cover charges; some don't. */
  onCharges?: ItemDiscount | null;
}

/** Reads the order into a record of its own. Fails when it has a line that can't be priced. */
export function readOrder({
  lines,
  data = {},
  meta: header = {},
  benefit = NO_BENEFIT,
  member,
  at = Date.now(),
  timezone,
}: LocalPricingRequest): QuotedOrder {
  if (header.voucher_code || header.coupon_code)
    throw refusal('This offer needs an online eligibility check before it can be redeemed.');
  if (!lines.length) throw refusal('Add at least one item.');
  const quoted = lines.map(readLine);
  return {
    lines: quoted,
    eligible: [...quoted.keys()].filter(index => !quoted[index]!.is_non_discounted),
    subtotal: money(sum(quoted.map(({ base }) => base))),
    data,
    rules: data.salesSettings?.rules ?? {},
    header,
    benefit,
    dateOfBirth: member?.date_of_birth ?? '',
    at,
    timeZone: timezone || DEFAULT_TIME_ZONE,
  };
}

function readLine(line: LocalPricingLine): QuotedLine {
  const [price, quantity] = [Number(line.unit_price), Number(line.quantity)];
  if (!(Number.isFinite(price * quantity) && price >= 0 && quantity > 0))
    throw refusal('Review the item price and quantity.');
  if (line.is_non_discounted && (line.is_gift || Number(line.manual_discount_percent ?? 0) > 0))
    throw refusal('This item does not allow a discount or gift.');
  return { ...line, base: lineAmount(line), discount: 0, promo: 0 };
}

/** What a line still costs. */
export function remaining({ base, discount, promo }: QuotedLine): number {
  return money(Math.max(0, base - discount - promo));
}

export function takeOff(line: QuotedLine, amount: number): void {
  line.discount = money(line.discount + amount);
}

export function total(discounts: readonly (QuotedDiscount | null)[]): number {
  return money(sum(discounts.map(discount => readAmount(discount?.amount))));
}

/** The service has to price this order, or somebody has to correct it. */
export function refusal(message: string): CodedError {
  return new CodedError('LOCAL_PRICE_REVIEW_REQUIRED', message);
}
