/*
 * Builds the object through which the tender panel reads the payment and acts on it. The order,
 * methods, accounts and the map of wallets are taken from the dialog once, while the payer is
 * looked up again on each call. Most of the actions hand the same dialog on, so they work on its
 * state at the time they are called.
 */
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { controlIcon } from '../../frame/control-icons';
import { openCheckoutMember } from '../adjustments/member-dialog';
import type { TenderContext } from '../tender/panel';
import { leavePayment } from './leave-payment';
import { chooseCard, loadCards } from './member-card-charge';
import { clearMethod, selectMethod } from './method-selection';
import { syncPaymentMember } from './paying-member';
import type { PaymentDialog } from './payment-dialog';

/** What the tender panel may know of the payment, and do with it. */
export function tenderContext(dialog: PaymentDialog): TenderContext {
  const { order, methods, accounts, wallets, canReadMembers, members } = dialog;
  const ownMember = Number(order.member_id);
  return {
    order,
    tr,
    idr,
    number,
    methods,
    accounts,
    canReadMembers,
    icon: controlIcon,
    pointRules: state.posData?.offlineViews?.memberPrograms?.pointRules,
    // Goes through the dialog so that the payer of the moment counts; without one, it looks for
    // key 0.
    wallet: () => wallets.get(dialog.payer.id ?? 0),
    // The map's keys are numbers and its lookup converts nothing: an id that comes as the text
    // "12" has to become 12 first.
    walletForMember: id => wallets.get(Number(id)),
    primaryWallet: () => wallets.get(ownMember),
    // The register knows its members only once it has loaded their list.
    primaryMember: () =>
      state.posData?.members.find(({ id }) => Number(id) === ownMember) ?? wallets.get(ownMember)?.member,
    paymentMembers: members,
    select: key => selectMethod(dialog, key),
    clear: () => clearMethod(dialog),
    syncMember: () => syncPaymentMember(dialog),
    chooseMember: () => void openCheckoutMember(order),
    leaveUnpaid: () => leavePayment(order),
    loadCards: query => loadCards(dialog, query),
    chooseCard: (card, amount) => chooseCard(dialog, card, amount),
  };
}
