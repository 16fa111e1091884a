/*
 * Finds member cards for a payment and charges the one chosen. `loadCards` lists them, and
 * `chooseCard` reads the owner's wallet afresh before it relies on the balance. An owner already
 * on the bill is entered in the open form. Anybody else is first added at the service, which may
 * change the price, so the payment opens again with the new bill or the former member is put back.
 * The `dialog` is shared and changed along the way, and `isCurrent` is asked again after waits,
 * since the cashier may have left.
 */
import { field, setAmount } from '../../../shared/checkout/payment-form';
import { isOff } from '../../../shared/flags';
import { covers } from '../../../shared/money/money';
import type { Member, MemberCardAccount, Order } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { ask } from '../../../shared/screen/layer';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { showBill } from '../../ticket/open-bill';
import { takeNewerBill } from '../../workspace/bill/current-bill';
import { applyCheckoutAdjustment } from '../adjustments/apply-adjustment';
import { priceAtService } from '../adjustments/price-at-service';
import type { CardRow } from '../tender/member-cards';
import { selectMethod } from './method-selection';
import { reopenPayment } from './open-payment';
import { syncPaymentMember } from './paying-member';
import type { PaymentDialog } from './payment-dialog';

const LONGEST_QUERY = 120;
const UNAVAILABLE = 'Card unavailable at this outlet';

/** The cards that a search finds; without the service, those that the register knows. The bill's own come first. */
export async function loadCards(dialog: PaymentDialog, query: string): Promise<CardRow[]> {
  const { canReadMembers, order, wallets } = dialog;
  if (!canReadMembers) return [];
  const known = state.posData?.members ?? [];
  const members = state.offlineMode.active ? known : await findMembers(Number(order.store_id), query);
  // Cards on the member's own row go first, then those of a wallet read during this payment; a
  // member with neither has none.
  const cardsOf = (member: Member) => member.member_cards ?? wallets.get(Number(member.id))?.cards ?? [];
  const isOnBill = (member: Member) => dialog.members.some(({ id }) => sameId(id, member.id));
  // Two filters rather than a sort: within each group the order of the search stays.
  const sorted = [...members.filter(isOnBill), ...members.filter(member => !isOnBill(member))];
  return globalThis.NalvoCheckoutTender!.cardRows(sorted.map(member => ({ ...member, member_cards: cardsOf(member) })));
}

/** The register remembers whom the search has found. */
async function findMembers(store: number, query: string): Promise<Member[]> {
  const search = new URLSearchParams({ store_id: String(store), query: query.slice(0, LONGEST_QUERY) });
  const { data: found } = await api<ReplyTo<'GET /api/members/card-search'>>(`/api/members/card-search?${search}`);
  const known = new Map((state.posData?.members ?? []).map(member => [Number(member.id), member]));
  // Fields that the search returns win, and those that it leaves out stay as the register knew
  // them.
  const merged = found.map(member => ({ ...known.get(Number(member.id)), ...member }));
  for (const member of merged) known.set(Number(member.id), member);
  if (state.posData) state.posData.members = [...known.values()];
  return merged;
}

/** Has a card pay, whose owner joins the bill when nobody has paid yet. Fails with a message for the cashier. */
export async function chooseCard(dialog: PaymentDialog, { id, member_id }: CardRow, amount: number): Promise<void> {
  const { order, form, wallets, members, adjustable, methods, isCurrent } = dialog;
  const owner = Number(member_id);
  const url = `/api/members/${owner}/wallet?store_id=${order.store_id || state.storeId}`;
  const { data: wallet } = await api<ReplyTo<'GET /api/members/{id}/wallet'>>(url);
  // Left during the read: there is nobody to show an error to, so this ends without one.
  if (!form.isConnected) return;
  wallets.set(owner, wallet);
  if (
    !canPay(
      wallet.cards.find(card => sameId(card.id, id)),
      amount,
    )
  )
    throw new Error(tr(UNAVAILABLE));

  // Adding the owner changes the bill itself, which is why it is refused when the bill is no
  // longer `adjustable`.
  if (!members.some(member => member.id === owner)) {
    if (!adjustable) throw new Error(tr('Choose a member attached to this table bill.'));
    const bill = await priceAtService(order, { action: 'member', member_id: owner }, isCurrent);
    if (!bill) return;
    if (isCurrent()) {
      showBill(bill);
      beginCacheGeneration();
    }
    // `keepsFormerPrice` runs even when the payment was left, because it also undoes the change
    // then. `isCurrent` is asked after it, as the question may have stood for a while.
    if (!(await keepsFormerPrice(dialog, bill)) && isCurrent()) await reopenPayment(bill, { feesCurrent: true });
    return;
  }
  // The member has to be set and synced first: the card is then looked for among the cards that
  // `dialog.payer` can pay with.
  field(form, 'member_id')!.value = String(owner);
  syncPaymentMember(dialog);
  const card = dialog.payer.payable.find(card => sameId(card.id, id));
  const method = methods.find(({ type }) => type === 'member_card');
  if (!card || !method) throw new Error(tr(UNAVAILABLE));
  dialog.payer.card = card;
  field(form, 'member_card_account_id')!.value = String(card.id);
  selectMethod(dialog, method.key);
  setAmount(form, amount);
  dialog.tender?.setMethod(method.key);
  dialog.tender?.render();
}

/** Only the service can tell what the bill costs with the card's owner. Who won't pay more gets back what it was. */
async function keepsFormerPrice({ order, isCurrent }: PaymentDialog, bill: Order): Promise<boolean> {
  const { grand_total, member_id } = order;
  // A bill that costs the same or less needs no consent. From 36,000 to 40,000 the former total
  // doesn't cover the new one, so the cashier is asked.
  if (covers(Number(grand_total), Number(bill.grand_total))) return false;
  const question = {
    host: $('#modal-root')!,
    tr,
    title: tr('The bill costs more with this card'),
    text: `${tr('Amount due')}: ${idr(grand_total)} → ${idr(bill.grand_total)}. ${tr('The card’s owner becomes the bill’s member, and the discount that it has now goes.')}`,
    yes: tr('Use this card'),
    no: tr('Keep the discount'),
  };
  if (isCurrent() && (await ask(question))) return false;
  // The draft goes before the payment opens again, or the declined card would be its starting
  // point.
  globalThis.NalvoCheckoutTender?.clearDraft(bill);
  // A bill that had no member gives null here, which takes the card's owner off again.
  const former = { action: 'member', member_id: Number(member_id) || null } as const;
  // When the adjustment yields nothing, this is false, and the caller opens the payment with the
  // new bill instead.
  if (isCurrent()) return !!(await applyCheckoutAdjustment(bill, former, tr('The discount stays.')));
  // Who has left the payment has agreed to nothing, and isn't brought back to it.
  await priceAtService(bill, former, () => true).then(
    now => now && takeNewerBill(now),
    ({ message }: Error) => toast(message, 'error'),
  );
  // True also when putting the member back failed: the cashier reads the error, and the payment
  // stays closed.
  return true;
}

/**
 * A card that the wallet doesn't list arrives as undefined and is refused like one that is frozen
 * or switched off.
 */
function canPay(card: MemberCardAccount | undefined, amount: number): boolean {
  if (!card?.eligible || !card.prepaid_enabled || isOff(card.active) || card.frozen) return false;
  // The balance may be used up exactly: 50,000 pays 50,000, but not 50,001.
  return covers(Number(card.balance), amount);
}
