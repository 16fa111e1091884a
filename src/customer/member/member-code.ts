/*
 * Takes the emailed code, signs the member in, reads the menu again and leads on to where the
 * guest was heading. On signup it also asks for the card chosen earlier, which waits in
 * state.pendingCardTypeId. Signing in and reading the menu can fail separately, so the result of
 * the first is kept between presses of the button.
 */
import { html, raw } from '../../shared/page/html';
import { isRefusal } from '../../shared/requests/refusal';
import type { GuestReply, GuestSent } from '../../shared/requests/service/guests';
import { textField } from '../../shared/screen/fields';
import { tr } from '../frame/language';
import { modal } from '../frame/menu-dialog';
import { refreshMenuSession } from '../frame/menu-reading';
import { failureText, request } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { toast } from '../frame/notices';
import { storePath, visit } from '../frame/visit';
import { reviewCart, showMemberAccount, showMemberAccountActions } from '../parts';
import { withButtonOff } from './busy-button';
import type { ReturnTarget } from './identity-choice';
import { memberLogin } from './member-login';
import { memberSignup } from './member-signup';
import { onActions, onSubmit } from './sheet-actions';

/** Asks for the code that went to an address, and signs its owner in. */
export function memberCode(email: string, returnTo: ReturnTarget, mode: 'login' | 'signup'): void {
  const code = { name: 'otp', label: 'Six-digit code', required: true };
  const six = html`inputmode="numeric" autocomplete="one-time-code" pattern="[0-9]{6}" minlength="6" maxlength="6" autofocus`;
  modal(html`<form class="sheet-body member-code">
    <p class="eyebrow">Check your inbox</p>
    <h2>Enter your membership code</h2>
    <p><span>We sent a six-digit code to</span> <b data-no-translate>${email}</b>.</p>
    ${raw(textField({ ...code, more: six }))}
    <div class="sheet-foot two-buttons">
      <button type="button" class="button" data-member="back">Back</button>
      <button class="button primary">Verify and continue</button>
    </div>
  </form>`);
  // Back returns to the dialog that asked for the code, with the same returnTo.
  onActions({ back: () => (mode === 'signup' ? memberSignup(returnTo) : memberLogin(returnTo)) });
  /** A code works once: when only the menu is missing, the next press reads that. */
  let signedIn: SignIn | undefined;
  const form = onSubmit((_form, button) =>
    withButtonOff(button, async () => {
      // The assignment happens only if signIn succeeds. After a wrong code signedIn is still
      // undefined, and the next press sends what is in the field by then.
      signedIn ??= await signIn(email, new FormData(form).get('otp') as string, mode);
      // Has to come before the check of the cards, which needs a menu read after the card was
      // asked for.
      await refreshMenuSession();
      const { warning, lostCard } = signedIn;
      // Suppose the request for card type 7 got no answer. If the new menu lists a card with
      // card_type_id 7, it did arrive, and the warning is dropped.
      const hasCard = state.data?.member_cards?.some(({ card_type_id }) => card_type_id === lostCard);
      if (warning && !hasCard)
        toast(`${tr('Membership created, but the optional card was not added:')} ${tr(warning)}`, 'error');
      else toast(tr('Membership sign-in complete.'));
      if (form.isConnected) await goOn(returnTo);
    }),
  );
}

interface SignIn {
  /** Why the member has no card. */
  warning?: string;
  /** It was asked for without an answer: the menu tells whether the member has it. */
  lostCard?: number;
}

/**
 * Rejects only if the code isn't accepted or its request fails. A failure over the card comes back
 * as a warning instead, since the member is signed in by then.
 */
async function signIn(email: string, otp: string, mode: 'login' | 'signup'): Promise<SignIn> {
  const post = <Path extends '/members/verify-code' | '/members/card'>(path: Path, body: GuestSent<`POST ${Path}`>) =>
    request<GuestReply<`POST ${Path}`>>(storePath(path), { method: 'POST', body: JSON.stringify(body) });
  const { member } = await post('/members/verify-code', { email, otp });
  // Somebody else may have chosen one, and left before their code came.
  const card_type_id = mode === 'signup' ? state.pendingCardTypeId : null;
  state.member = member;
  // Cleared before the card is asked for, so that a failed request doesn't leave the choice behind
  // for the next person who signs in.
  state.pendingCardTypeId = null;
  if (card_type_id === null) return {};
  try {
    await post('/members/card', { card_type_id });
    return {};
  } catch (failure) {
    // A refusal is a definite no. After any other failure the card may have been added all the
    // same, so its type is passed on to be looked up in the menu.
    return { warning: failureText(failure), ...(!isRefusal(failure) && { lostCard: card_type_id }) };
  }
}

/**
 * An order under way goes first, then the coupon the guest came for. A checkout with an empty cart
 * is treated like any other visit.
 */
async function goOn(returnTo: ReturnTarget): Promise<void> {
  if (returnTo === 'checkout' && state.cart.length) await reviewCart();
  else if (visit.coupon !== null) await showMemberAccountActions();
  else await showMemberAccount();
}
