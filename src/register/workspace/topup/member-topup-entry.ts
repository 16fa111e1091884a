/*
 * Opens the top-up dialog for a member's card and books what the dialog submits. It reads the
 * wallet and the cashier profile and hands them to the global `NalvoMemberTopup`, together with
 * the shell's tools and a `submit` function. That function sends the top-up, notes it with
 * `offline`, opens the drawer if needed, prints and refreshes. The map `unheard` links one opening
 * to the next: a top-up without a clear answer leaves a note there, and the next opening for that
 * member warns of it.
 */
import type { CashierProfile, MemberWallet } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { closeModal, modal, noteDialog } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { pressAgainText, sendChange } from '../../../shell/request/send-change';
import { SAME_FOR_MS, underRequestId } from '../../../shell/request/unheard-requests';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { devices, framework, loyalty, offline } from '../../../subsystems';
import { openDrawer } from '../../checkout/payment/payment-drawer';
import { controlIcon } from '../../frame/control-icons';
import { refreshMemberActions } from '../members/members-view';
import type { TopupInput, TopupReply } from './topup';
import { printTopupCopies } from './topup-copies';

/** By member: a top-up that may have been booked, but nobody has heard of it. */
const unheard = new Map<number, { card: number; sentAt: number }>();

/** Puts money onto a member's card. From the wallet, "Cancel" leads back there. */
export async function openPosMemberTopup(
  memberId: number,
  cardId: number | null = null,
  fromWallet = false,
): Promise<void> {
  if (!can('payments', 'create')) return toast(tr('You do not have permission to record payments.'), 'error');
  if (state.offlineMode.active) return toast(tr('Connect to the server before topping up a member card.'), 'error');
  // Kept from the start, so that the wallet, the profile and the booking all belong to one outlet.
  const storeId = state.storeId!;
  // Noted before the reads; if it no longer holds once they are done, the top-up isn't opened.
  const stillHere = noteDialog();
  const [wallet, profile] = await Promise.all([readWallet(memberId, storeId), readProfile(storeId)]);
  if (!stillHere()) return;
  // Does nothing while the script that sets this global hasn't run.
  globalThis.NalvoMemberTopup?.open({
    wallet,
    // One that this tablet issued a moment ago has another id at the service.
    cardId: state.offlineMode.mappings?.member_card_accounts?.[String(cardId)] ?? cardId,
    methods: wallet.payment_methods ?? [],
    warning: aboutUnheard(memberId, wallet),
    modal,
    closeModal,
    toast,
    tr,
    money: idr,
    icon: controlIcon,
    onBack: fromWallet ? () => loyalty.openMemberWallet(memberId) : null,
    submit: topupSender(memberId, storeId, wallet, profile),
    printCopies: profile?.print_rules?.print_two_topup_copies ? reply => printTopupCopies(reply, profile) : undefined,
  });
}

/** Some views of the register, and the office, do without it. */
async function readProfile(storeId: number | string): Promise<CashierProfile | null> {
  if (state.cashierProfile) return state.cashierProfile;
  // A failed read gives `null` and the top-up goes on; without a profile the dialog just gets no
  // `printCopies`.
  const read = api<ReplyTo<'GET /api/cashier-profile'>>(`/api/cashier-profile?store_id=${storeId}`);
  return read.then(
    ({ data }) => data,
    () => null,
  );
}

/**
 * Unlike the profile, a failure here reaches the caller, since without a wallet there is no card
 * to top up.
 */
async function readWallet(memberId: number, storeId: number | string): Promise<MemberWallet> {
  const { data } = await api<ReplyTo<'GET /api/members/{id}/wallet'>>(
    `/api/members/${memberId}/wallet?store_id=${storeId}`,
  );
  return data;
}

/**
 * Warns only while the note is no older than `SAME_FOR_MS` and its card is still in the wallet.
 * The amount is the balance just read, such as Rp70.000, so the cashier can see whether the money
 * arrived.
 */
function aboutUnheard(memberId: number, { cards }: MemberWallet): string | null {
  const last = unheard.get(memberId);
  const card = cards.find(({ id }) => id === last?.card);
  if (!last || !card || Date.now() - last.sentAt > SAME_FOR_MS) return null;
  const text = tr(
    'The top-up before may have been recorded: the card now holds {amount}. If you send the same again, it counts once.',
  );
  return text.replace('{amount}', idr(card.balance));
}

function topupSender(
  memberId: number,
  storeId: number | string,
  { payment_methods: methods = [] }: MemberWallet,
  profile: CashierProfile | null,
): (input: TopupInput) => Promise<TopupReply> {
  // The dialog's own id is for pages that don't know what was sent before it opened.
  return async ({ request_id: _ofDialog, ...input }) => {
    // Checked at each submission, because the outlet can change while the dialog is open.
    if (state.storeId !== storeId) throw new Error(tr('The outlet changed. Open the top-up again.'));
    const url = `/api/members/${memberId}/topups`;
    const send = (request_id: string) => {
      const sent: SentTo<'POST /api/members/{id}/topups'> = { store_id: storeId, ...input, request_id };
      return sendChange<ReplyTo<'POST /api/members/{id}/topups'>>(url, {
        method: 'POST',
        body: JSON.stringify(sent),
        lookFirst: pressAgainText(),
      });
    };
    // Set before sending, so the note exists however the request ends. There is one per member,
    // and a later top-up replaces it.
    unheard.set(memberId, { card: input.member_card_account_id, sentAt: Date.now() });
    // The id hangs on the address and the input: the same input after a lost reply goes out under
    // the same id, while another amount or card gets its own.
    const named = underRequestId(url, JSON.stringify(input), send);
    const reply = await named.catch(failure => {
      // A refusal is a clear answer, so there is nothing to warn of. Any other failure leaves the
      // note in place.
      if (isRefusal(failure)) unheard.delete(memberId);
      throw failure;
    });
    unheard.delete(memberId);
    const { pay_amount, credit_amount } = reply.data.plan;
    const { payment_method_key: key } = input;
    const method = methods.find(method => method.key === key);
    // Passes the type of the method, such as `transfer` for a method with the key `qris`; a key
    // without a matching method is passed as it is.
    offline.noteTopup(pay_amount, credit_amount, method?.type ?? key);
    if (devices.shouldOpenPaymentDrawer(profile, method)) openDrawer(profile);
    // Printing comes before the refresh, and the dialog gets its reply once both have ended, even
    // if they failed.
    await follow('Top-up receipt printing failed.', () => printTopupCopies(reply.data, profile));
    await follow('Top-up balance refresh failed.', () => refresh(memberId));
    return reply.data;
  };
}

/** What comes after the money never makes a failure of it. */
async function follow(warning: string, work: () => unknown): Promise<void> {
  try {
    await work();
  } catch (failure) {
    console.warn(warning, failure);
  }
}

async function refresh(memberId: number): Promise<void> {
  // Comes before any list is drawn, so that the lists don't show balances cached before the
  // booking.
  beginCacheGeneration();
  if (state.route === 'pos') return refreshMemberActions(memberId);
  // Whoever has paid doesn't wait for a long list.
  const list = () => (state.route === 'customers' ? framework.renderCustomers(true) : framework.renderClassic(true));
  // Left to run by itself; `follow` catches its failure, which would otherwise be an unhandled
  // rejection.
  void follow('Top-up balance refresh failed.', list);
}
