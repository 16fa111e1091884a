/*
 * Lists the tiles beside the payment and what each does when pressed. Some open a dialog that
 * changes the bill, one prints it, one refunds, and the last three choose a way to pay. Whether a
 * tile is off is worked out from the payment's terms, while pressing it gets the whole dialog. The
 * tiles that change the price share one lock, and several add a permission or setting of their
 * own.
 */
import type { PrintNotice } from '../../../print';
import type { PaymentType } from '../../../shared/records';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { print } from '../../../subsystems';
import { canSplitPlacedOrder } from '../../ticket/placed-order-rules';
import { openPlacedOrderSplit } from '../../workspace/bill/split-bill';
import { openCheckoutCharges } from '../adjustments/charges-dialog';
import { openCheckoutCode } from '../adjustments/code-dialog';
import { openCheckoutLineDiscount, openCheckoutWholeDiscount } from '../adjustments/discount-dialogs';
import { openCheckoutDiscounts } from '../adjustments/discount-removal';
import { openCheckoutMember } from '../adjustments/member-dialog';
import { openCheckoutPromotions } from '../adjustments/promotions-dialog';
import { refundFromPayment } from '../refunds/payment-refund';
import { selectMethod } from './method-selection';
import type { PaymentDialog } from './payment-dialog';
import type { PaymentTerms } from './payment-terms';

/** A tile of the payment: what it does to the bill, or how it lets the bill be paid. */
interface PaymentAction {
  name: string;
  label: string;
  icon: string;
  tone?: 'danger' | 'info' | 'orange' | 'gold';
  /**
   * Left out where the terms alone never turn the tile off.
   */
  isOff?: (terms: PaymentTerms) => boolean;
  run: (dialog: PaymentDialog) => unknown;
}

/**
 * The terms are adjustable only while nothing is paid on the bill and the user may update orders.
 */
const isLocked = ({ adjustable }: PaymentTerms) => !adjustable;
/**
 * Takes the first method of the type, in the order of the dialog's list; where there is none, the
 * press does nothing.
 */
const payBy = (type: PaymentType) => (dialog: PaymentDialog) => {
  const method = dialog.methods.find(method => method.type === type);
  if (!method) return;
  // A tender keeps its own choice, so the key goes through it instead of straight to the form.
  if (dialog.tender) dialog.tender.chooseKey(method.key);
  else selectMethod(dialog, method.key);
};
/**
 * Gets the type first and the terms later, so that it fits where a tile expects its check.
 */
const hasNo = (type: PaymentType) => (terms: PaymentTerms) => !terms.methods.some(method => method.type === type);

/** The tile says that the bill is on its way to the printer, as long as the payment is open and nothing else is heard. */
function printBill({ order, form }: PaymentDialog): void {
  const caption = $('[data-payment-action="print"] span', form)!;
  // Set before printing starts, so that a notice that comes during the call isn't overwritten by
  // it.
  caption.textContent = `✓ ${tr('Sent to printer')}`;
  const takeBack = () => {
    caption.textContent = tr('Print bill');
  };
  // Any notice takes the caption back, whatever its kind.
  const notify: PrintNotice = (message, kind) => {
    toast(message, kind);
    takeBack();
  };
  const preview = print.openReceipt(order.id, 'bill', true, null, [], { orderSnapshot: order, notify });
  // A preview means that the bill is shown and not sent, so the caption goes back at once.
  if (preview) takeBack();
}

/** In the order in which the checkout's layout expects them. */
export const PAYMENT_ACTIONS: PaymentAction[] = [
  {
    name: 'print',
    label: 'Print bill',
    icon: 'print',
    run: printBill,
  },
  {
    name: 'split',
    label: 'Split bill/table',
    icon: 'split',
    // Besides the lock, the bill itself must allow a split.
    isOff: terms => isLocked(terms) || !canSplitPlacedOrder(terms.order),
    run: ({ order }) => openPlacedOrderSplit(order.id),
  },
  {
    name: 'refund',
    label: 'Refund payment',
    icon: 'refund',
    tone: 'danger',
    // Not under the shared lock, as a refund needs money on the bill: one payment with the status
    // paid, a connection, and the right to update payments.
    isOff: ({ order }) =>
      state.offlineMode.active || !can('payments', 'update') || !order.payments.some(({ status }) => status === 'paid'),
    run: ({ order }) => refundFromPayment(order),
  },
  {
    name: 'fee',
    label: 'Additional fee',
    icon: 'fee',
    tone: 'info',
    isOff: isLocked,
    run: ({ order }) => openCheckoutCharges(order),
  },
  {
    name: 'clear-discount',
    label: 'Remove discounts',
    icon: 'delete',
    tone: 'danger',
    isOff: isLocked,
    run: ({ order }) => openCheckoutDiscounts(order),
  },
  {
    name: 'tip',
    label: 'Tip',
    icon: 'tip',
    tone: 'info',
    isOff: isLocked,
    run: ({ order }) => openCheckoutCharges(order, 'tip'),
  },
  {
    name: 'member-price',
    label: 'Member price',
    icon: 'member-price',
    tone: 'orange',
    // Member prices start from a choice of member, which needs the right to read members.
    isOff: terms => isLocked(terms) || !terms.canReadMembers,
    run: ({ order }) => openCheckoutMember(order),
  },
  {
    name: 'whole-discount',
    label: 'Discount all',
    icon: 'discount-all',
    tone: 'orange',
    // Without sales settings the rule is missing, and the tile is off.
    isOff: terms => isLocked(terms) || !terms.options.salesSettings?.rules.discount_all_enabled,
    run: ({ order, options }) => openCheckoutWholeDiscount(order, options.salesSettings),
  },
  {
    name: 'line-discount',
    label: 'Partial discount',
    icon: 'partial-discount',
    tone: 'orange',
    isOff: isLocked,
    run: ({ order }) => openCheckoutLineDiscount(order),
  },
  {
    name: 'promo',
    label: 'Promo',
    icon: 'promo',
    tone: 'orange',
    isOff: isLocked,
    run: ({ order }) => openCheckoutPromotions(order),
  },
  {
    name: 'coupon',
    label: 'Coupon',
    icon: 'coupon',
    tone: 'orange',
    isOff: isLocked,
    run: ({ order }) => openCheckoutCode(order),
  },
  {
    name: 'voucher',
    label: 'Voucher',
    icon: 'voucher',
    tone: 'orange',
    isOff: terms => isLocked(terms) || !can('vouchers'),
    run: ({ order }) => openCheckoutCode(order, 'voucher'),
  },
  {
    name: 'credit',
    label: 'Credit transaction',
    icon: 'credit',
    tone: 'gold',
    // Credit needs an account to book on, and the form makes that choice required, so the method
    // alone isn't enough.
    isOff: terms => hasNo('credit')(terms) || !terms.accounts.length,
    run: payBy('credit'),
  },
  // Its state follows the member who pays.
  { name: 'points', label: 'Points', icon: 'points', tone: 'gold', run: payBy('points') },
  { name: 'free', label: 'Complimentary', icon: 'free', tone: 'gold', isOff: hasNo('free'), run: payBy('free') },
];
